#include "ui/fresh_layouts.h"

#include <QEvent>
#include <QGuiApplication>
#include <QQuickItem>
#include <QQuickWindow>

FreshLayouts::FreshLayouts()
{
    qApp->installEventFilter(this);
}

static void refresh(QQuickItem *item)
{
    if (item->inherits("QQuickLayout"))
        item->ensurePolished();
    for (QQuickItem *child : item->childItems())
        refresh(child);
}

// A window hears of its new size, of each frame and of the pointer, so of nearly all that moves something in it.
bool FreshLayouts::eventFilter(QObject *object, QEvent *event)
{
    if (event->type() == QEvent::DeferredDelete) {
        m_stale = m_stale || qobject_cast<QQuickItem *>(object);
    } else if (m_stale && object->isWindowType()) {
        m_stale = false;
        for (const QWindow *window : QGuiApplication::topLevelWindows()) {
            if (const auto *quick = qobject_cast<const QQuickWindow *>(window))
                refresh(quick->contentItem());
        }
    }
    return false;
}
