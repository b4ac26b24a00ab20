#include "media/thumbnail_loader.h"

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
    auto request = std::make_shared<const Show>(std::move(show));
    {
        const std::scoped_lock lock(m_mutex);
        m_waiting.insert(inSight ? m_waiting.end() : m_waiting.begin(), {request, file, place});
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

    const QImage picture = ThumbnailCache::shared().image(next.file, next.place);
    const auto show = [request = next.request, picture] {
        if (const Request waiting = request.lock())
            (*waiting)(picture);
    };
    QMetaObject::invokeMethod(this, show, Qt::QueuedConnection);
}
