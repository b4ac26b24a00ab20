#pragma once

#include "media/picture_place.h"

#include <QObject>
#include <QThreadPool>

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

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
    // Shows what is ready, just before a frame is drawn. If something has come into sight with this frame, all that was asked for
    // with it is waited for, but only for as long as that is quicker than another frame.
    void finishFrame();

private:
    ThumbnailLoader();
    void work();
    void showDrawn();

    struct Waiting {
        std::weak_ptr<const Show> request;
        QString file;
        PicturePlace place;
        std::stop_token stop;
        int frame; // the one with which it was asked for
    };
    struct Drawn {
        std::weak_ptr<const Show> request;
        QImage picture;
    };
    std::mutex m_mutex;
    std::deque<Waiting> m_waiting; // the next one last
    std::vector<Drawn> m_drawn;
    int m_frame = 0;
    int m_missing = 0;        // pictures that were asked for with this frame
    bool m_isAwaited = false; // one of them is in sight
    std::condition_variable m_complete;
    QThreadPool m_workers;
};
