#include "library/edit_log.h"

#include "base/database.h"
#include "workspace/foreign_log.h"
#include "workspace/schema_migration.h"
#include "workspace/side_file.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

static bool tellsOfFullDisk(int error)
{
    return error == ENOSPC || error == EDQUOT;
}

DiskGone::DiskGone(int error)
    : PeloraError(tellsOfFullDisk(error) ? FileError({}, error).message()
                                         : u"The disk of this workspace can’t be reached. The workspace opens again as soon "
                                           "as the disk is back."_s)
    , isFull(tellsOfFullDisk(error))
{
}

EditLog::EditLog(const Folder &workspace)
    : m_workspace(workspace)
    , m_hadChanges(workspace.isFile(libraryLog) && !logChangesNothing(workspace, workspace.absolute(libraryLog)))
{
}

void EditLog::Files::sync() const
{
    // A disk that goes at this very moment may let the first call succeed all the same. Reading tells.
    char byte = 0;
    if (fdatasync(*log) != 0 || pread(*log, &byte, 1, 0) < 0)
        throw FileError(u"Couldn’t save the library"_s, errno);
}

void EditLog::open(const Files &files)
{
    const std::scoped_lock lock(m_mutex);
    m_now.files = files;
    m_unsynced.clear();
}

void EditLog::close(int error)
{
    const std::scoped_lock lock(m_mutex);
    if (!m_now.files)
        return;
    m_now.files.reset();
    m_now.error = error;
    if (m_onClosed)
        m_onClosed(DiskGone(error).message());
}

bool EditLog::isOpen() const
{
    const std::scoped_lock lock(m_mutex);
    return m_now.files.has_value();
}

void EditLog::onClosed(std::function<void(const QString &message)> tell)
{
    const std::scoped_lock lock(m_mutex);
    m_onClosed = std::move(tell);
}

EditLog::State EditLog::now() const
{
    const std::scoped_lock lock(m_mutex);
    return m_now;
}

void EditLog::requireOpen() const
{
    if (const State state = now(); !state.files)
        throw DiskGone(state.error);
}

void EditLog::requireDisk()
{
    static constexpr int gone[] = {EIO, EROFS, ENXIO, ENODEV, ENOMEDIUM, ESTALE, ENOTCONN, ETIMEDOUT, EHOSTDOWN, EHOSTUNREACH};
    if (isOpen()) {
        const int error = m_workspace.writingError(u".pelora"_s);
        if (std::ranges::find(gone, error) != std::end(gone))
            close(error);
    }
    requireOpen();
}

namespace {

enum class Place { Kept, Empty, Taken };

// What became of the place of an open file.
Place placeOf(const Folder &workspace, const QString &name, const Descriptor &opened)
{
    try {
        struct stat status;
        const auto file = workspace.info(name);
        if (!file || fstat(opened, &status) != 0)
            return Place::Empty;
        return file->device == status.st_dev && file->inode == status.st_ino ? Place::Kept : Place::Taken;
    } catch (const PeloraError &) {
        return Place::Empty;
    }
}

} // namespace

bool EditLog::isInPlace() const
{
    const State state = now();
    return state.files && placeOf(m_workspace, libraryFile, *state.files->database) == Place::Kept;
}

bool EditLog::isReplaced() const
{
    const State state = now();
    return state.files && placeOf(m_workspace, libraryFile, *state.files->database) == Place::Taken;
}

bool EditLog::isLogInPlace() const
{
    const State state = now();
    return state.files && placeOf(m_workspace, libraryLog, *state.files->log) == Place::Kept;
}

// A path that leads to an open file, whatever bears its name now.
static QString opened(const Descriptor &file)
{
    return u"/proc/self/fd/%1"_s.arg(int(file));
}

bool EditLog::isUnused() const
{
    const State state = now();
    return state.files && placeOf(m_workspace, libraryFile, *state.files->database) == Place::Kept
        && logChangesNothing(m_workspace, opened(*state.files->log));
}

// What the log holds of this library is in no other file.
static void keepVersion(const Folder &workspace, const QString &library, const QString &log)
{
    NewFile copy = workspace.copy(library, u".pelora"_s);
    NewFile changes = workspace.copy(log, u".pelora"_s);
    const QString name =
        workspace.placeNumbered(copy, [](int number) { return u".pelora/library.replaced-%1.store"_s.arg(number); });
    workspace.place(changes, name + u"-wal"_s);
    Database(workspace.absolute(name), Database::Open::ToWrite).run("PRAGMA wal_checkpoint(TRUNCATE)"); // puts both into one file
}

void EditLog::leaveReplaced()
{
    const State state = now();
    if (m_isLeft || !isReplaced())
        return;
    // A disk may also number the same file anew, and then the log is its own. Nor does it go if the disk fails to tell.
    if (sha256(opened(*state.files->database)) != sha256(m_workspace.absolute(libraryFile))) {
        if (placeOf(m_workspace, libraryLog, *state.files->log) == Place::Kept)
            setAside(m_workspace, libraryLog, u"replaced"_s);
        if (m_hadChanges || state.writes > 0)
            keepVersion(m_workspace, opened(*state.files->database), opened(*state.files->log));
    }
    m_isLeft = true; // only now: after a failure, on a full disk say, the next call tries again
}

// SQLite would go on writing into files that nobody finds again.
void EditLog::requireFiles(const State &state) const
{
    if (!state.files)
        throw DiskGone(state.error);
    struct stat status;
    const bool hasLog = fstat(*state.files->log, &status) == 0 && status.st_nlink > 0;
    switch (placeOf(m_workspace, libraryFile, *state.files->database)) {
    case Place::Kept:
        if (hasLog)
            return;
        // Closing the library puts all that the log holds into it.
        throw PeloraError(u"Another program has removed a part of this workspace’s library. Quit Pelora and start it again to go "
                          "on. What you have done so far is kept."_s);
    case Place::Taken:
        throw PeloraError(u"This workspace was changed elsewhere. Open it again to go on."_s);
    case Place::Empty:
        break;
    }
    if (!hasLog)
        throw PeloraError(u"The folder of this workspace is gone, so nothing can be saved in it."_s);
    throw PeloraError(u"The library of this workspace was removed, so nothing can be saved in it."_s);
}

void EditLog::requireFiles() const
{
    requireFiles(now());
}

void EditLog::add(std::vector<RowWrite> writes)
{
    const std::scoped_lock lock(m_mutex);
    m_now.writes += writes.size();
    m_unsynced.insert(m_unsynced.end(), std::move_iterator(writes.begin()), std::move_iterator(writes.end()));
}

std::vector<RowWrite> EditLog::unsynced() const
{
    const std::scoped_lock lock(m_mutex);
    return m_unsynced;
}

bool EditLog::isSynced() const
{
    const std::scoped_lock lock(m_mutex);
    return m_unsynced.empty();
}

// The first writes, up to this number, have reached the disk.
void EditLog::forget(quint64 synced)
{
    std::vector<RowWrite> rest; // what it gets is freed without the lock
    const std::scoped_lock lock(m_mutex);
    const quint64 left = std::min<quint64>(m_now.writes - synced, m_unsynced.size());
    rest.assign(std::move_iterator(m_unsynced.end() - qsizetype(left)), std::move_iterator(m_unsynced.end()));
    m_unsynced.swap(rest);
}

void EditLog::sync()
{
    const quint64 asked = ++m_asked;
    const std::scoped_lock lock(m_syncing); // of two at a time, only one would hear of a failure
    if (m_answered >= asked)
        return;
    const quint64 answered = m_asked;
    const State state = now();
    requireFiles(state);
    try {
        state.files->sync();
        // SQLite's log counts only if it is found again, and the folders that lead to it may be new.
        if (m_found.lock() != state.files->log) {
            m_workspace.sync(u".pelora"_s);
            m_workspace.sync();
            m_found = state.files->log;
        }
    } catch (const FileError &error) {
        close(error.code);
        throw DiskGone(error.code);
    }
    forget(state.writes);
    m_answered = answered;
}
