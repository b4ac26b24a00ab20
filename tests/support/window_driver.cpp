#include "support/window_driver.h"

#include <QAccessible>
#include <QTest>

#include <stdexcept>

static QQuickItem *search(QQuickItem *item, const QString &name)
{
    if (!item->isVisible() || item->opacity() == 0)
        return nullptr;
    // What lies on top comes last.
    const QList<QQuickItem *> children = item->childItems();
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        if (QQuickItem *found = search(*child, name))
            return found;
    }
    QAccessibleInterface *accessible = QAccessible::queryAccessibleInterface(item);
    return accessible && accessible->text(QAccessible::Name) == name ? item : nullptr;
}

WindowDriver::WindowDriver(QQuickWindow &window)
    : m_window(window)
{
    QAccessible::setActive(true); // or controls name themselves only when asked by a screen reader
}

QQuickItem *WindowDriver::find(const QString &name) const
{
    return search(m_window.contentItem(), name);
}

QQuickItem &WindowDriver::item(const QString &name) const
{
    QQuickItem *found = nullptr;
    if (!QTest::qWaitFor([&] { return (found = find(name)) != nullptr; }))
        throw std::runtime_error("The window shows no \"" + name.toStdString() + "\".");
    return *found;
}

QPoint WindowDriver::middle(const QString &name) const
{
    const QQuickItem &found = item(name);
    return found.mapToScene(found.boundingRect().center()).toPoint();
}

void WindowDriver::hover(const QString &name) const
{
    QTest::mouseMove(&m_window, middle(name));
}

void WindowDriver::press(const QString &name) const
{
    hover(name);
    QTest::mousePress(&m_window, Qt::LeftButton, {}, middle(name));
}

void WindowDriver::click(const QString &name, Qt::MouseButton button) const
{
    hover(name);
    QTest::mouseClick(&m_window, button, {}, middle(name));
}

void WindowDriver::key(Qt::Key key, Qt::KeyboardModifiers modifiers) const
{
    QTest::keyClick(&m_window, key, modifiers);
}

void WindowDriver::type(const QString &text) const
{
    for (const QChar character : text)
        QTest::keyClick(&m_window, character.toLatin1());
}
