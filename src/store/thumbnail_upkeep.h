#pragma once

#include "store/library_store.h"

#include <QThreadPool>

#include <stop_token>

struct ThumbnailItem;

// Draws thumbnails behind while a workspace is open, the newest items first: those that are missing, and once in the life of a
// workspace those of see-through pictures, which earlier versions drew without a checkerboard. What can't be drawn isn't tried
// again until its file changes, or another version of the application comes.
class ThumbnailUpkeep : public QObject {
    Q_OBJECT

public:
    explicit ThumbnailUpkeep(LibraryStore &store);
    ~ThumbnailUpkeep() override;

    void start();
    QCoro::Task<> stop(); // ends when no file is being touched any more

Q_SIGNALS:
    void ended();

private:
    void start(const QList<ThumbnailItem> &items);
    QCoro::Task<> run(std::weak_ptr<Library> opened, QList<ThumbnailItem> items, std::stop_token stop);

    LibraryStore &m_store;
    std::stop_source m_stop;
    int m_running = 0;
    QThreadPool m_worker;
    Lifetime m_whileAlive;
};
