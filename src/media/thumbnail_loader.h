#pragma once

#include "media/picture_place.h"

#include <QObject>
#include <QThreadPool>

#include <deque>
#include <functional>
#include <memory>
#include <mutex>

// Gets pictures from the shared ThumbnailCache for views, decoded on several threads: what is in sight first, and of that the
// newest request. It belongs to the main thread.
class ThumbnailLoader : public QObject {
public:
    static ThumbnailLoader &shared();
    ~ThumbnailLoader() override;

    // `show` gets the picture later, or a null one when the file can't be read. Once nobody holds the request any more it is
    // never called, and the work is spared or stopped.
    using Show = std::function<void(const QImage &picture)>;
    using Request = std::shared_ptr<const Show>;
    [[nodiscard]] Request load(const QString &file, const PicturePlace &place, bool inSight, Show show);

private:
    ThumbnailLoader();
    void work();

    struct Waiting {
        std::weak_ptr<const Show> request;
        QString file;
        PicturePlace place;
        std::stop_token stop;
    };
    std::mutex m_mutex;
    std::deque<Waiting> m_waiting; // the next one last
    QThreadPool m_workers;
};
