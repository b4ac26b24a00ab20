#pragma once

#include "base/descriptor.h"
#include "base/files.h"
#include "library/field_value.h"

#include <atomic>
#include <functional>
#include <mutex>

// The disk of a workspace was unplugged, or fails. A full one may tell of that only when something is to reach it.
class DiskGone : public PeloraError {
public:
    explicit DiskGone(int error = 0); // an errno
    const bool isFull;
};

// A statement that saves one row.
struct RowWrite {
    QByteArray statement;
    std::vector<FieldValue> values; // the first is the number of the row
    QUuid row;
};

// Whether the disk of an open library can be trusted, and what was saved there but may not have reached it, in the order of the
// commits. Every thread may use it.
//
// The system drops what it couldn't write to a disk, and tells of that only once: the next sync would succeed. So one that fails
// closes the log, like an unplugged disk, and nothing is saved or synced until open().
class EditLog {
public:
    explicit EditLog(const Folder &workspace); // before anything has opened the library

    // What SQLite has open: the database, and its own log, where every commit goes first.
    struct Files {
        std::shared_ptr<const Descriptor> database; // only to know it again
        std::shared_ptr<const Descriptor> log;

        void sync() const;
    };
    void open(const Files &files); // all that was unsynced is on the disk now
    void close(int error);         // for this errno
    bool isOpen() const;
    void onClosed(std::function<void(const QString &message)> tell); // on the thread that closes it

    void requireOpen() const;  // throws DiskGone
    void requireDisk();        // the same after a failure, which it looks into
    void requireFiles() const; // throws also if nobody would find again what is saved
    bool isInPlace() const;    // whether the library still stands in the workspace
    bool isReplaced() const;   // whether another stands there now
    bool isLogInPlace() const; // whether SQLite's log still bears its name
    bool isUnused() const;     // whether nothing has changed the library since SQLite's log was begun
    // If another library has surely taken the place of this one, sets SQLite's log aside, which would be taken for that one's. A
    // version with changes is kept whole, as "library.replaced-1.store".
    void leaveReplaced();

    void add(std::vector<RowWrite> writes); // what was committed just now
    std::vector<RowWrite> unsynced() const;
    bool isSynced() const;
    void sync(); // puts all that was committed until now on the disk

    std::atomic<int> pages = 0; // how long SQLite's log was after the last commit

private:
    struct State {
        std::optional<Files> files; // none while the log is closed
        int error = 0;              // why it is
        quint64 writes = 0;         // how many there have been
    };
    State now() const;
    void requireFiles(const State &state) const;
    void forget(quint64 synced);

    const Folder m_workspace;
    const bool m_hadChanges;    // a crash has left them in SQLite's log
    mutable std::mutex m_mutex; // for these
    State m_now;
    std::vector<RowWrite> m_unsynced;
    std::function<void(const QString &message)> m_onClosed;

    std::atomic<bool> m_isLeft = false; // to another library in this place

    std::atomic<quint64> m_asked = 0;        // how often sync() was called
    std::mutex m_syncing;                    // for these, and to have one sync at a time
    quint64 m_answered = 0;                  // how many of those calls have what they asked for
    std::weak_ptr<const Descriptor> m_found; // the file whose name is on the disk, too
};
