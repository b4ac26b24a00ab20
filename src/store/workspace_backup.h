#pragma once

#include "store/thumbnail_upkeep.h"
#include "store/workspace_copy.h"

#include <QDateTime>
#include <QThreadPool>
#include <QTimer>

// Copies the open workspace to a place that the user chooses. Until that ends nothing in the library can be changed, and what
// side files are given is written afterwards.
class WorkspaceBackup : public QObject {
    Q_OBJECT

public:
    // The store's side files must outlive this object.
    WorkspaceBackup(LibraryStore &store, ThumbnailUpkeep &thumbnails);
    ~WorkspaceBackup() override;

    // Makes a backup and returns its folder, which opens like any workspace.
    QCoro::Task<QString> backUp(QString destination, QDateTime now = QDateTime::currentDateTime());
    void cancel(); // ends the backup with Cancelled, and nothing stays of the copy

    bool isRunning() const { return m_running != nullptr; }
    double progress() const { return m_copy ? m_copy->progress() : 0; } // from 0 to 1

Q_SIGNALS:
    void progressChanged(); // also sent when the backup ends

private:
    void requireReady(const QString &destination) const;
    void begin();
    void end();

    LibraryStore &m_store;
    ThumbnailUpkeep &m_thumbnails;
    LibraryStore::Running m_running; // set while a backup runs
    std::stop_source m_stop;
    std::shared_ptr<WorkspaceCopy> m_copy;
    QThreadPool m_copier;
    QTimer m_timer;
    Lifetime m_whileAlive;
};
