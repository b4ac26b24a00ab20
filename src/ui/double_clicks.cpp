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

bool DoubleClicks::returnsAstray(const QQuickWindow &window, const QKeyEvent &key)
{
    const bool isReturn = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    // A press comes as the question whether a shortcut may have it and, unless one had it, again as itself.
    if (key.type() == QEvent::KeyRelease || key.timestamp() == m_returnedAt)
        return isReturn && m_returnAstray;
    if (key.isAutoRepeat())
        return isReturn && (m_returnAstray || m_returnedTo != window.activeFocusItem());
    if (!isReturn) {
        m_returnedAt.reset();
        return false;
    }
    const quint64 interval = quint64(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    const bool again = m_returnedAt && key.timestamp() - *m_returnedAt < interval;
    if (!again)
        m_returnedTo = window.activeFocusItem();
    m_returnAstray = m_returnedTo != window.activeFocusItem();
    m_returnedAt = key.timestamp();
    return m_returnAstray;
}

bool DoubleClicks::eventFilter(QObject *object, QEvent *event)
{
    if (event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease) {
        const auto *window = qobject_cast<QQuickWindow *>(object);
        const bool astray = window && returnsAstray(*window, *static_cast<QKeyEvent *>(event));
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
