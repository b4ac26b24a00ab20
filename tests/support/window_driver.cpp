#include "support/window_driver.h"

#include <QAccessible>
#include <QDropEvent>
#include <QMimeData>
#include <QSignalSpy>
#include <QTest>

#include <stdexcept>

static QQuickItem *search(QQuickItem *item, bool (*matches)(QQuickItem *, const QString &), const QString &name)
{
    if (!item->isVisible() || item->opacity() == 0)
        return nullptr;
    // What lies on top comes last.
    const QList<QQuickItem *> children = item->childItems();
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        if (QQuickItem *found = search(*child, matches, name))
            return found;
    }
    return matches(item, name) ? item : nullptr;
}

static bool isNamed(QQuickItem *item, const QString &name)
{
    QAccessibleInterface *accessible = QAccessible::queryAccessibleInterface(item);
    return accessible && accessible->text(QAccessible::Name) == name;
}

static bool isText(QQuickItem *item, const QString &text)
{
    return item->inherits("QQuickText") && item->property("text") == text;
}

WindowDriver::WindowDriver(QQuickWindow &window)
    : m_window(window)
{
    QAccessible::setActive(true); // or controls name themselves only when asked by a screen reader
    if (!QTest::qWaitForWindowExposed(&window))
        throw std::runtime_error("The window isn't on screen.");
}

QQuickItem *WindowDriver::find(const QString &name) const
{
    QQuickItem *named = search(m_window.contentItem(), isNamed, name);
    return named ? named : search(m_window.contentItem(), isText, name);
}

QQuickItem &WindowDriver::item(const QString &name) const
{
    QQuickItem *found = nullptr;
    QRectF place;
    const auto restsInSight = [&] {
        const QRectF before = place;
        // Items get their places as a frame is drawn.
        QSignalSpy drawn(&m_window, &QQuickWindow::frameSwapped);
        m_window.update();
        drawn.wait(100);
        found = find(name);
        place = found ? found->mapRectToScene(found->boundingRect()) : QRectF();
        return found && place == before;
    };
    if (!QTest::qWaitFor(restsInSight))
        throw std::runtime_error("The window shows no \"" + name.toStdString() + "\".");
    return *found;
}

QPoint WindowDriver::middle(const QString &name) const
{
    const QQuickItem &found = item(name);
    return found.mapRectToScene(found.boundingRect()).center().toPoint();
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

static constexpr auto anyCopy = Qt::CopyAction | Qt::MoveAction;

void WindowDriver::drag(const QList<QUrl> &files, const QString &name) const
{
    drag(files, middle(name));
}

void WindowDriver::drag(const QList<QUrl> &files, QPoint to) const
{
    QMimeData data;
    data.setUrls(files);
    QDragEnterEvent enter(to, anyCopy, &data, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&m_window, &enter);
    QDragMoveEvent move(to, anyCopy, &data, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&m_window, &move);
}

Qt::DropAction WindowDriver::drop(const QList<QUrl> &files, const QString &name) const
{
    drag(files, name);
    QMimeData data;
    data.setUrls(files);
    QDropEvent drop(middle(name), anyCopy, &data, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&m_window, &drop);
    return drop.isAccepted() ? drop.dropAction() : Qt::IgnoreAction;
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
