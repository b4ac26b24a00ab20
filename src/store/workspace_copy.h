#pragma once

#include "base/unfinished_folder.h"

#include <atomic>
#include <stop_token>

// A copy of a workspace in a folder of its own, which opens like any workspace. Unless all of it got there, it goes with this
// object, so free that on a worker.
class WorkspaceCopy {
public:
    // The folder gets this name, with a number where that is taken.
    WorkspaceCopy(const Folder &workspace, const QString &destination, const QString &name);

    // Makes the copy and returns its folder's name. No edit may be made meanwhile, but other programs may write to the workspace.
    QString make(const std::stop_token &stop);

    double progress() const; // from 0 to 1; any thread may ask

private:
    void copyFiles(const Folder &copy, const std::stop_token &stop);
    bool copyFile(const Folder &copy, const QString &path, bool again, const std::stop_token &stop);

    const Folder m_workspace;
    const QString m_destination;
    const QString m_name;
    std::optional<UnfinishedFolder> m_copy;
    std::atomic<qint64> m_size = 0; // in bytes
    std::atomic<qint64> m_copied = 0;
};
