#include "app/memory_at_rest.h"

#include "base/task.h"
#include "media/thumbnail_cache.h"

#include <QGuiApplication>

#include <malloc.h>

MemoryAtRest::MemoryAtRest()
{
    mallopt(M_ARENA_MAX, 2); // every thread would get a heap of its own, and what is free in it serves no other
    m_rest.setSingleShot(true);
    m_rest.callOnTimeout([] {
        onWorker([] {
            constexpr qint64 picturesKept = 12 << 20; // what is in sight stays with its views
            ThumbnailCache::shared().shrink(picturesKept);
            malloc_trim(0);
        });
    });
    m_rest.start(pause);
    qGuiApp->installEventFilter(this);
}

bool MemoryAtRest::eventFilter(QObject *watched, QEvent *event)
{
    if (watched->isWindowType() && event->isInputEvent()) // what moves under a resting pointer hears of that, too
        m_rest.start(pause);
    return false;
}
