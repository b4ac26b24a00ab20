#pragma once

#include "base/folder_events.h"
#include "intake/seen_files.h"

#include <QHash>

#include <chrono>

// Looks through a watched folder for new files that are complete. It reads names, sizes and dates, and no contents.
class WatchedFolderScan {
public:
    WatchedFolderScan(std::chrono::milliseconds settle, int mostFolders)
        : m_settle(settle)
        , m_mostFolders(mostFolders)
    {
    }

    enum class State {
        Watched,
        Unwatched, // the system doesn't tell of every change in it
        Missing,
    };
    struct Result {
        State state = State::Missing;
        QList<SeenFiles::Stamp> ready;
        bool changing = false; // some file has just been changed
        bool open = false;     // some file is still being written, though it may not have changed for long
    };
    // Runs on a worker. It passes over workspaces that lie in the folder.
    Result scan(const QString &folder, const QString &workspace, const SeenFiles &seen, const FolderEvents::Watch &watch,
        const std::stop_token &stop);

private:
    bool hasSettled(const SeenFiles::Stamp &stamp);

    struct Waiting {
        SeenFiles::Stamp stamp;
        std::chrono::steady_clock::time_point since;
    };
    std::chrono::milliseconds m_settle; // how long a file must have stayed as it is
    int m_mostFolders;                  // which the system is asked to watch
    QHash<QString, Waiting> m_waiting;
};
