#include "ui/double_clicks.h"

#include <QGuiApplication>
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

bool DoubleClicks::eventFilter(QObject *object, QEvent *event)
{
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
