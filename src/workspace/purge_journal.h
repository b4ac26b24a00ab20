#pragma once

#include "base/files.h"

#include <functional>

// Files to delete after their records are gone. A database and a folder can't change in one step, so the paths are written
// down first, then the records deleted, then the files. What a crash or a failure leaves is deleted later.
// Every operation may run on any thread, one at a time.
class PurgeJournal {
public:
    // Whether a record of the library, in the Trash or not, names this file or thumbnail. Compare normalizedPath()s, both as they
    // are and withoutCase().
    using InUse = std::function<bool(const QString &path)>;

    explicit PurgeJournal(const Folder &workspace)
        : m_workspace(workspace)
    {
    }

    void stagePurge(const QStringList &paths) const; // on a full disk it makes room, also for deleting the records
    // Deletes what is staged and not in use. After a power failure no record of theirs may come back, so the library must be on
    // the disk before. Throws PeloraError when files are left, after having dealt with all of them.
    void retryPendingPurge(const InUse &inUse) const;

    QStringList pendingCleanupPaths() const;
    bool canCleanUp(const QString &path, const InUse &inUse) const;
    struct Leftovers {
        qsizetype count = 0;  // how many files could be deleted now
        bool areKept = false; // others stand in the journal that can't
    };
    Leftovers leftovers(const InUse &inUse) const; // throws PeloraError when the journal can't be read

private:
    QStringList readOrSetAside() const;

    Folder m_workspace;
};
