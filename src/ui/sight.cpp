/*
 * Joins the state of an item and of its window into one flag, worked out afresh on their signals
 * and on expose events, and announced only when it turns. When the item changes windows, the old
 * one is let go before the new one is watched.
 */
#include "ui/sight.h"

#include <QQuickWindow>

Sight::Sight(QObject *owner)
    : QObject(owner)
{
    for (QObject *object = owner; object && !m_item; object = object->parent())
        m_item = qobject_cast<QQuickItem *>(object);
    // With no item among the owner and its parents, nothing is watched and the flag stays false.
    if (!m_item)
        return;
    connect(m_item, &QQuickItem::visibleChanged, this, &Sight::update);
    connect(m_item, &QQuickItem::windowChanged, this, &Sight::follow);
    follow(m_item->window());
}

void Sight::follow(QQuickWindow *window)
{
    if (m_window) {
        m_window->removeEventFilter(this);
        m_window->disconnect(this);
    }
    m_window = window;
    if (window) {
        window->installEventFilter(this);
        connect(window, &QWindow::visibilityChanged, this, &Sight::update);
    }
    update();
}

bool Sight::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Expose)
        update();
    return false;
}

void Sight::update()
{
    const bool seen = m_item && m_item->isVisible() && m_window && m_window->isVisible() && m_window->isExposed()
        && m_window->visibility() != QWindow::Minimized;
    if (std::exchange(m_seen, seen) != seen)
        Q_EMIT seenChanged();
}
