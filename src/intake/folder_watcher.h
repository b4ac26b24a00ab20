#pragma once

#include "intake/known_files.h"
#include "intake/media_import.h"
#include "intake/watched_folder_scan.h"
#include "model/watched_folder.h"
#include "workspace/project_links.h"

class Settings;

// How long a FolderWatcher waits, in milliseconds, and how much it asks of the system. Tests are in a hurry.
struct WatchLimits {
    int first = 500;          // until it looks into a folder for the first time
    int event = 1000;         // after something has happened in a folder, since more follows as a rule
    int busy = 3000;          // while other work must not be disturbed
    int settle = 2000;        // until a file counts as complete
    int poll = 30'000;        // between two looks into a folder of which the system doesn't tell
    int mostFolders = 10'000; // one in another; with more, the folder is somebody's whole disk
};

// Brings new files from folders that the user has chosen into the open workspace, each once. Every workspace has folders of its
// own.
class FolderWatcher : public QObject, public ProjectLinks {
    Q_OBJECT

public:
    FolderWatcher(LibraryStore &store, Settings &settings, MediaImport &import, const WatchLimits &limits = {});
    ~FolderWatcher() override;

    const QList<WatchedFolder> &folders() const { return m_folders; } // in the order in which they were added
    const WatchedFolder *find(const QUuid &id) const;
    WatchedFolderScan::State state(const QUuid &id) const;
    const QString &lastImport() const { return m_lastImport; } // "3 new files from Downloads"; empty until something has come

    // Without a project, the folder's files go to the Inbox. Throws when the folder can't be watched.
    void add(const QString &path, const std::optional<QUuid> &projectID);
    void remove(const QUuid &id);
    void setProject(const std::optional<QUuid> &projectID, const QUuid &id);

    Projects projects() const override;
    void restoreProjects(const Projects &projects) override;

Q_SIGNALS:
    void changed();

private:
    struct Watch;

    void start();
    void persist();
    void watch(const WatchedFolder &folder);
    void schedule(Watch &watch, int delay);
    QCoro::Task<> sweepDue();
    QCoro::Task<> sweep(std::shared_ptr<Watch> watch);
    QCoro::Task<bool> takeIn(std::shared_ptr<Watch> watch, QList<SeenFiles::Stamp> files);
    struct Imported {
        QList<SeenFiles::File> done{};
        int count = 0;        // of new items
        bool complete = true; // else some files have to wait for a better moment
    };
    QCoro::Task<Imported> importWatched(std::shared_ptr<Watch> watch, QList<SeenFiles::Stamp> files);

    LibraryStore &m_store;
    Settings &m_settings;
    MediaImport &m_import;
    const WatchLimits m_limits;
    KnownFiles m_known;
    QString m_key;
    QList<WatchedFolder> m_folders;
    std::map<QUuid, std::shared_ptr<Watch>> m_watches;
    std::shared_ptr<std::optional<SeenFiles>> m_seen; // read by the first sweep, and only used by one sweep at a time
    bool m_sweeping = false;
    QString m_lastImport;
    QThreadPool m_workers;
    Lifetime m_whileAlive;
};
