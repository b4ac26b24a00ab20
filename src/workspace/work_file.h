#pragma once

#include "base/files.h"

// Where files are made that the library is to get: on the workspace's disk, so that they reach their place by a new name alone.
// Opening the workspace empties the folder, and backups leave it out.
inline constexpr QLatin1String workFolder(".pelora/work");

// A name of its own in the work folder. Whatever stands there when the last copy of this object ends is removed, on a worker.
// Every operation may run on any thread.
class WorkFile {
public:
    // Chooses a name where nothing stands yet, for the caller to write to. An extension that isn't plain is left off.
    WorkFile(const Folder &workspace, const QString &extension);
    // The contents of a file that Pelora keeps in this workspace and never changes, such as a downloaded result. That file stays
    // where it is, and needs no more room on disks that know second names. For workers.
    static WorkFile withContentsOf(
        const Folder &workspace, const QString &keptFile, const QString &extension, const std::stop_token &stop = {});

    const Folder &workspace() const;
    const QString &name() const; // the file's path below the workspace
    QString path() const;        // its absolute path, for programs that write or read by name

    // Makes a file that was written in the work folder this one.
    void take(NewFile file, Folder::Sync sync = Folder::Sync::Now) const;
    void sync() const; // puts contents on the disk that were written by path()

private:
    struct State;
    std::shared_ptr<const State> m_state;
};
