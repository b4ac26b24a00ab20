#include "library/edit_log.h"

#include "workspace/schema_migration.h"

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

static bool isStillThere(const Folder &workspace, const std::optional<FileInfo> &opened)
{
    try {
        const auto file = workspace.info(libraryFile);
        return file && opened && file->device == opened->device && file->inode == opened->inode;
    } catch (const PeloraError &) {
        return false;
    }
}

bool EditLog::isInPlace() const
{
    const State state = now();
    return state.files && isStillThere(m_workspace, state.files->database);
}

// SQLite would go on writing into files that nobody finds again.
void EditLog::requireFiles(const State &state) const
{
    if (!state.files)
        throw DiskGone(state.error);
    struct stat status;
    if (fstat(*state.files->log, &status) != 0 || status.st_nlink == 0)
        throw PeloraError(u"The folder of this workspace is gone, so nothing can be saved in it."_s);
    if (!isStillThere(m_workspace, state.files->database))
        throw PeloraError(u"The library of this workspace was removed or replaced, so nothing can be saved in it."_s);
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
