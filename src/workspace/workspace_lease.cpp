#include "workspace/workspace_lease.h"

#include <QFile>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>

#include <map>
#include <mutex>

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

WorkspaceLease::WorkspaceLease(const Folder &workspace)
{
    const std::scoped_lock guard(mutex);
    Descriptor file = openLockFile(workspace);
    struct stat status;
    if (!file.isOpen() || fstat(file, &status) != 0)
        throw PeloraError(u"Cannot lock this workspace. Check its folder permissions."_s);
    std::weak_ptr<const Descriptor> &held = heldLock(status);
    m_lock = held.lock();
    if (m_lock)
        return;

    if (flock(file, LOCK_EX | LOCK_NB) != 0)
        throw PeloraError(u"This workspace is open in another Pelora process. Close it there before opening, copying "
                          "or backing it up. Simultaneous access through cloud sync is not supported."_s);
    m_lock = std::make_shared<const Descriptor>(std::move(file));
    held = m_lock;
}

WorkspaceLease::~WorkspaceLease()
{
    const std::scoped_lock guard(mutex);
    if (m_lock.use_count() == 1)
        flock(*m_lock, LOCK_UN); // closing isn't enough while a child process is being started
    m_lock.reset();
}
