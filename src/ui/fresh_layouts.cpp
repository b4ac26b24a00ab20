#include "ui/fresh_layouts.h"

#include <QEvent>
#include <QGuiApplication>
#include <QQuickItem>
#include <QQuickWindow>

#include <algorithm>

FreshLayouts::FreshLayouts(QObject *parent)
    : QObject(parent)
{
    qApp->installEventFilter(this);
}

// Only repeaters take items out of layouts. The other layouts are left alone: they count how often they are arranged for one
// frame, and give up after a few times.
static void refresh(QQuickItem *item)
{
    const QList<QQuickItem *> children = item->childItems();
    const auto repeats = [](const QQuickItem *child) { return child->inherits("QQuickRepeater"); };
    if (item->inherits("QQuickLayout") && std::ranges::any_of(children, repeats))
        item->ensurePolished();
    for (QQuickItem *child : item->childItems())
        refresh(child);
}

// What moves in a window does so with its size or with a frame.
bool FreshLayouts::eventFilter(QObject *object, QEvent *event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::DeferredDelete) {
        m_stale = m_stale || qobject_cast<QQuickItem *>(object);
    } else if (m_stale && (type == QEvent::Resize || type == QEvent::Expose || type == QEvent::UpdateRequest)) {
        m_stale = false;
        for (const QWindow *window : QGuiApplication::topLevelWindows()) {
            if (const auto *quick = qobject_cast<const QQuickWindow *>(window))
                refresh(quick->contentItem());
        }
    }
    return false;
}
