#include "workspace/workspace_lease.h"

#include <QFile>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>

#include <map>
#include <mutex>

ChangedElsewhere::ChangedElsewhere()
    : PeloraError(u"This workspace was changed elsewhere while its disk was away. Open it again to go on."_s)
{
}

// Guards the list of held locks, and every taking and releasing: a lease asked for while the last one ends must not find the
// lock still held.
static std::mutex mutex;

// By the identity of the lock file: the workspace may be reached, or come to lie, under another path.
static std::weak_ptr<const Descriptor> &heldLock(const struct stat &file)
{
    static std::map<std::pair<dev_t, ino_t>, std::weak_ptr<const Descriptor>> locks;
    return locks[{file.st_dev, file.st_ino}];
}

static Descriptor openLockFile(const Folder &workspace)
{
    try {
        const QString folder = workspace.absolute(u".pelora"_s);
        // Closed in child processes, or a file manager started from here would keep the workspace after a crash.
        return Descriptor(open(QFile::encodeName(folder + u"/workspace.lock"_s).constData(),
            O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, S_IRUSR | S_IWUSR));
    } catch (const PeloraError &) {
        return Descriptor();
    }
}

[[noreturn]] static void refuseToLock()
{
    throw PeloraError(u"Cannot lock this workspace. Check its folder permissions."_s);
}

// Leaves a mark in the lock file. Returns whether it was there already, or nothing if the disk was just unplugged: then what is
// there stays as it is.
static std::optional<bool> leave(const QByteArray &mark, const Descriptor &file)
{
    QByteArray found(mark.size(), Qt::Uninitialized);
    const ssize_t read = pread(file, found.data(), size_t(found.size()), 0);
    if (read == found.size() && found == mark)
        return true;
    const ssize_t written = pwrite(file, mark.constData(), size_t(mark.size()), 0);
    // Without it, on a full disk, somebody else may seem to have been here. That is the safe error.
    if (written != mark.size() || fdatasync(file) != 0)
        qWarning("The workspace's lock can't be marked");
    return read < 0 && written < 0 ? std::nullopt : std::optional(false);
}

WorkspaceLease::WorkspaceLease(const Folder &workspace)
{
    take(workspace);
}

bool WorkspaceLease::renew(const Folder &workspace)
{
    release();
    const std::optional<bool> isKnown = take(workspace);
    if (!isKnown)
        refuseToLock();
    return *isKnown;
}

std::optional<bool> WorkspaceLease::take(const Folder &workspace)
{
    const std::scoped_lock guard(mutex);
    Descriptor file = openLockFile(workspace);
    struct stat status;
    if (!file.isOpen() || fstat(file, &status) != 0)
        refuseToLock();
    std::weak_ptr<const Descriptor> &held = heldLock(status);
    m_lock = held.lock();
    if (!m_lock) {
        if (flock(file, LOCK_EX | LOCK_NB) != 0)
            throw PeloraError(u"This workspace is open in another Pelora process. Close it there before opening, copying "
                              "or backing it up. Simultaneous access through cloud sync is not supported."_s);
        m_lock = std::make_shared<const Descriptor>(std::move(file));
        held = m_lock;
    }
    return leave(m_mark, *m_lock);
}

void WorkspaceLease::release()
{
    const std::scoped_lock guard(mutex);
    if (m_lock.use_count() == 1)
        flock(*m_lock, LOCK_UN); // closing isn't enough while a child process is being started
    m_lock.reset();
}
