#include "ui/double_clicks.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QQuickWindow>
#include <QStyleHints>

DoubleClicks::DoubleClicks()
{
    qApp->installEventFilter(this);
}

// The popup or page to which an item belongs, or null.
static QQuickItem *panelAround(QQuickItem *item)
{
    while (item && !item->inherits("QQuickPopupItem") && !item->inherits("QQuickLoader"))
        item = item->parentItem();
    return item;
}

bool DoubleClicks::pressesAstray(const QQuickWindow &window, const QKeyEvent &key)
{
    const bool isSpace = key.key() == Qt::Key_Space;
    const bool presses = isSpace || key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    // A press comes as the question whether a shortcut may have it and, unless one had it, again as itself.
    if (key.type() == QEvent::KeyRelease || key.timestamp() == m_keyedAt)
        return presses && m_keyAstray;
    const QQuickItem *focused = window.activeFocusItem();
    if (key.isAutoRepeat())
        return presses && (m_keyAstray || m_keyedTo != focused);
    if (!presses) {
        m_keyedAt.reset();
        return false;
    }
    const quint64 interval = quint64(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    const bool again = m_keyedAt && key.timestamp() - *m_keyedAt < interval;
    // Where no button has the keyboard, Space writes, plays or closes a preview: that is meant for what the first has opened, and
    // Return thereafter for what Space has shown.
    const bool isMeant = isSpace && !(focused && focused->inherits("QQuickAbstractButton"));
    if (!again || isMeant)
        m_keyedTo = window.activeFocusItem();
    m_keyAstray = m_keyedTo != focused;
    m_keyedAt = isMeant ? std::nullopt : std::optional(key.timestamp());
    return m_keyAstray;
}

bool DoubleClicks::eventFilter(QObject *object, QEvent *event)
{
    if (event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease) {
        const auto *window = qobject_cast<QQuickWindow *>(object);
        const bool astray = window && pressesAstray(*window, *static_cast<QKeyEvent *>(event));
        if (astray)
            event->accept(); // or a shortcut would get it
        return astray;
    }
    const bool pressed = event->type() == QEvent::MouseButtonPress, released = event->type() == QEvent::MouseButtonRelease;
    const auto *window =
        pressed || released || event->type() == QEvent::MouseButtonDblClick ? qobject_cast<QQuickWindow *>(object) : nullptr;
    if (!window)
        return false;
    if (pressed) {
        const auto &press = *static_cast<QMouseEvent *>(event);
        const QStyleHints &hints = *QGuiApplication::styleHints();
        const bool again = press.timestamp() - m_pressedAt < quint64(hints.mouseDoubleClickInterval())
            && (press.position() - m_place).manhattanLength() < hints.mouseDoubleClickDistance();
        m_astray = again && m_inPanel && !(m_panel && m_panel->isVisible());
        m_pressedAt = press.timestamp();
        m_place = press.position();
    } else if (released && !m_astray) {
        m_panel = panelAround(window->mouseGrabberItem());
        m_inPanel = m_panel;
    }
    return m_astray;
}
