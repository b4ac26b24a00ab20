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
    const std::scoped_lock lock(m_mutex);
    m_waiting.clear();
}

ThumbnailLoader::Request ThumbnailLoader::load(const QString &file, const PicturePlace &place, bool inSight, Show show)
{
    std::stop_source stop;
    const Request request(new Show(std::move(show)), [stop](const Show *dropped) mutable {
        stop.request_stop();
        delete dropped;
    });
    {
        const std::scoped_lock lock(m_mutex);
        m_waiting.insert(inSight ? m_waiting.end() : m_waiting.begin(), {request, file, place, stop.get_token()});
    }
    m_workers.start([this] { work(); });
    return request;
}

void ThumbnailLoader::work()
{
    Waiting next;
    do {
        const std::scoped_lock lock(m_mutex);
        if (m_waiting.empty())
            return;
        next = std::move(m_waiting.back());
        m_waiting.pop_back();
    } while (next.request.expired());

    QImage picture;
    try {
        picture = ThumbnailCache::shared().image(next.file, next.place, next.stop);
    } catch (const Cancelled &) {
        return;
    }
    const auto show = [request = next.request, picture] {
        if (const Request waiting = request.lock())
            (*waiting)(picture);
    };
    QMetaObject::invokeMethod(this, show, Qt::QueuedConnection);
}
