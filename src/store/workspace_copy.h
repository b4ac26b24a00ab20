#pragma once

#include "base/files.h"

#include <atomic>
#include <stop_token>

// A copy of a workspace in a folder of its own, which opens like any workspace. Until all of it is on the disk the folder's name
// says that it is unfinished, and it goes with this object. Removing many files takes a while, so free it on a worker.
class WorkspaceCopy {
public:
    // The folder gets this name, with a number where that is taken.
    WorkspaceCopy(const Folder &workspace, const QString &destination, const QString &name);
    ~WorkspaceCopy();
    WorkspaceCopy(const WorkspaceCopy &) = delete;

    // Makes the copy and returns its folder's name. No edit may be made meanwhile, but other programs may write to the workspace.
    QString make(const std::stop_token &stop);

    double progress() const; // from 0 to 1; any thread may ask

private:
    void copyFiles(const Folder &copy, const std::stop_token &stop);
    bool copyFile(const Folder &copy, const QString &path, bool again, const std::stop_token &stop);

    const Folder m_workspace;
    const QString m_destination;
    const QString m_name;
    std::optional<Folder> m_folder; // the destination, once it is open
    QString m_unfinished;           // the name of the copy's folder until the copy is whole
    std::atomic<qint64> m_size = 0; // in bytes
    std::atomic<qint64> m_copied = 0;
};
