/*
 * Each load() queues a request and starts one job, which takes whatever request is then at the
 * back of the queue. Finished pictures gather in m_drawn until showDrawn() hands them over, called
 * through the event loop or by finishFrame(), whichever comes first.
 */
#include "media/thumbnail_loader.h"

#include "base/error.h"
#include "media/thumbnail_cache.h"

#include <QCoreApplication>
#include <QPointer>

ThumbnailLoader &ThumbnailLoader::shared()
{
    static QPointer<ThumbnailLoader> loader;
    if (!loader) {
        loader = new ThumbnailLoader;
        loader->setParent(QCoreApplication::instance()); // and ends with it, before the decoders do
    }
    return *loader;
}

ThumbnailLoader::ThumbnailLoader()
{
    // One core is left to the window.
    m_workers.setMaxThreadCount(std::max(QThread::idealThreadCount() - 1, 2));
}

ThumbnailLoader::~ThumbnailLoader()
{
    // Jobs that haven't begun find an empty queue and return. The pool is the last member and so
    // is destroyed first, waiting for running jobs while the mutex still exists.
    const std::scoped_lock lock(m_mutex);
    m_waiting.clear();
}

ThumbnailLoader::Request ThumbnailLoader::load(const QString &file, const PicturePlace &place, bool inSight, Show show)
{
    std::stop_source stop;
    // The deleter runs when the last holder lets go, and stops a drawing that is under way. The
    // queue has only weak pointers, so it doesn't keep a request alive.
    const Request request(new Show(std::move(show)), [stop](const Show *dropped) mutable {
        stop.request_stop();
        delete dropped;
    });
    {
        const std::scoped_lock lock(m_mutex);
        m_waiting.insert(inSight ? m_waiting.end() : m_waiting.begin(), {request, file, place, stop.get_token(), m_frame});
        ++m_missing;
        m_isAwaited = m_isAwaited || inSight;
    }
    m_workers.start([this] { work(); });
    return request;
}

void ThumbnailLoader::work()
{
    std::unique_lock lock(m_mutex);
    if (m_waiting.empty())
        return;
    const Waiting next = std::move(m_waiting.back());
    m_waiting.pop_back();
    lock.unlock();

    QImage picture;
    try {
        if (!next.request.expired())
            picture = ThumbnailCache::shared().image(next.file, next.place, next.stop);
    } catch (const Cancelled &) { // nobody holds the request any more
    }
    lock.lock();
    m_drawn.push_back({next.request, picture});
    // Only the first picture of a batch posts a call; later ones are taken along by it.
    if (m_drawn.size() == 1)
        QMetaObject::invokeMethod(this, &ThumbnailLoader::showDrawn, Qt::QueuedConnection);
    // Dropped requests count down as well, or finishFrame() would wait for them in vain. One asked
    // for with frame 5 that ends during frame 6 leaves the new count alone.
    if (next.frame == m_frame && --m_missing == 0)
        m_complete.notify_one();
}

void ThumbnailLoader::showDrawn()
{
    std::unique_lock lock(m_mutex);
    const std::vector<Drawn> drawn = std::exchange(m_drawn, {});
    lock.unlock();
    // Called without the lock, so that a callback may call load() again.
    for (const auto &[request, picture] : drawn) {
        if (const Request waiting = request.lock())
            (*waiting)(picture);
    }
}

void ThumbnailLoader::finishFrame()
{
    constexpr std::chrono::milliseconds longest(8);
    std::unique_lock lock(m_mutex);
    if (std::exchange(m_isAwaited, false))
        m_complete.wait_for(lock, longest, [this] { return m_missing == 0; });
    m_missing = 0;
    ++m_frame;
    lock.unlock();
    showDrawn();
}
