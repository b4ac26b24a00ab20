/*
 * Brings about faults that tests need: a process that dies, a disk that is full or pulled out,
 * refused hard links and missing privileges. ChildProcess runs work in a fork and reports through
 * its exit code. The mounts, the file size limit and the system call filter stay with the process
 * that sets them, so such work belongs in a child. Changing the mounts also requires that the
 * process has a single thread left.
 */
#include "support/faults.h"

#include "base/descriptor.h"
#include "base/error.h"

#include <QDir>
#include <QFile>
#include <QProcess>
#include <QStandardPaths>
#include <QThreadPool>

#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/loop.h>
#include <linux/seccomp.h>
#include <sched.h>
#include <sys/fsuid.h>
#include <sys/ioctl.h>
#include <sys/mount.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <utility>

static bool anotherThreadRuns()
{
    const QDir threads(u"/proc/self/task"_s);
    return std::ranges::any_of(threads.entryList(QDir::Dirs | QDir::NoDotAndDotDot), [&](const QString &thread) {
        QFile status(threads.filePath(thread + u"/stat"_s));
        // The calling thread is running by nature, and one whose file can't be opened has ended
        // meanwhile; neither counts.
        if (thread.toInt() == gettid() || !status.open(QFile::ReadOnly))
            return false;
        const QByteArray line = status.readAll();
        // The state letter follows the thread's name, which stands in brackets and may contain
        // spaces and brackets itself. In "12 (a) b) S 1" only the last ')' leads to the S, two
        // characters further on.
        return line.mid(line.lastIndexOf(')') + 2, 1) != "S";
    });
}

void waitUntilQuiet()
{
    // Gives up after about two seconds and goes on even if a thread still runs.
    for (int turn = 0; turn < 2000 && anotherThreadRuns(); ++turn)
        usleep(1000);
}

// A lock that another thread holds at the fork stays held in the child for good. Threads still take one of GLib's while they
// end, after their pool has been waited for.
static int forkWhenQuiet()
{
    waitUntilQuiet();
    return fork();
}

ChildProcess::ChildProcess(const std::function<void()> &work)
    : m_process(forkWhenQuiet())
{
    // The parent returns here, also when the fork failed and gave -1, which succeeded() later
    // reports as false. The child goes on below and never leaves this constructor.
    if (m_process != 0)
        return;
    // The pool still counts on the parent's threads. Each takes one piece of work that nobody does; then it starts others.
    QThreadPool *pool = QThreadPool::globalInstance();
    // Idle threads of the child end after 10 ms. limitDisk() and UnpluggableDisk wait for that
    // before they change the mounts.
    pool->setExpiryTimeout(10);
    for (int i = 0; i < pool->maxThreadCount(); ++i)
        pool->start([] {});
    try {
        work();
    } catch (const std::exception &error) {
        ADD_FAILURE() << error.what();
    }
    // _exit() writes out no buffers and runs no exit handlers, which are the parent's business, so
    // the output is flushed by hand. A failure noted before the fork counts too, as the child has
    // a copy of it.
    fflush(stdout);
    _exit(testing::Test::HasFailure() ? 1 : 0);
}

void ChildProcess::kill()
{
    if (m_process > 0)
        ::kill(m_process, SIGKILL);
    // Called only to collect the ended child, so that no zombie stays; its result is of no
    // interest.
    succeeded();
}

bool ChildProcess::succeeded()
{
    int status = 0;
    // The number is good for one wait, since the system may give it to another process afterwards.
    // A second call therefore returns false, even after a success.
    const int process = std::exchange(m_process, 0);
    return process > 0 && waitpid(process, &status, 0) == process && status == 0;
}

static void writeText(const char *path, const QByteArray &text)
{
    QFile file(QString::fromLatin1(path));
    if (file.open(QFile::WriteOnly))
        file.write(text);
}

// Threads that run already don't see a new disk. Idle ones end by themselves.
static void waitForOtherThreads()
{
    const QDir threads(u"/proc/self/task"_s);
    for (int turn = 0; turn < 2000 && threads.entryList(QDir::Dirs | QDir::NoDotAndDotDot).size() > 1; ++turn)
        usleep(1000);
}

static bool haveOwnMounts()
{
    const bool own = unshare(CLONE_NEWNS) == 0;
    // A new namespace may still pass its mounts on to the one it came from. Making everything
    // below / private keeps the test's disks out of the rest of the system.
    mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr);
    return own;
}

void limitDisk(const QString &folder, qint64 size)
{
    waitForOtherThreads();
    if (!haveOwnMounts()) {
        // Without the right to mount, a user namespace of its own makes the process root inside
        // it. The IDs are read first, because after unshare() they are unmapped and read
        // differently.
        const QByteArray user = QByteArray::number(getuid());
        const QByteArray group = QByteArray::number(getgid());
        if (unshare(CLONE_NEWUSER | CLONE_NEWNS) == 0) {
            // The kernel lets an unprivileged process write gid_map only after setgroups has been
            // denied. In the maps, "0 1000 1" makes the outer ID 1000 appear as 0, for one ID.
            writeText("/proc/self/setgroups", "deny");
            writeText("/proc/self/uid_map", "0 " + user + " 1");
            writeText("/proc/self/gid_map", "0 " + group + " 1");
            mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr);
        }
    }
    const QByteArray options = "size=" + QByteArray::number(size);
    if (mount("tmpfs", QFile::encodeName(folder).constData(), "tmpfs", 0, options.constData()) == 0)
        return;
    // The last resort when nothing can be mounted. It limits each file and not their sum, and the
    // signal is ignored because it would end the process; the write then fails with an error
    // instead.
    std::signal(SIGXFSZ, SIG_IGN);
    const rlimit limit{rlim_t(size), RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &limit);
}

static Descriptor openLoop()
{
    const Descriptor control(open("/dev/loop-control", O_RDWR | O_CLOEXEC));
    const int number = control.isOpen() ? ioctl(control, LOOP_CTL_GET_FREE) : -1;
    return Descriptor(number < 0 ? -1 : open(("/dev/loop" + std::to_string(number)).c_str(), O_RDWR | O_CLOEXEC));
}

bool UnpluggableDisk::isAllowed()
{
    return getuid() == 0 && openLoop().isOpen() && !QStandardPaths::findExecutable(u"mkfs.ext4"_s, {u"/usr/sbin"_s}).isEmpty();
}

UnpluggableDisk::UnpluggableDisk(const QString &file, const QString &folder)
    : m_file(file)
    , m_folder(folder)
{
    // An existing file is used as it is, so a disk keeps its contents when it is opened again.
    if (!QFile::exists(file)) {
        QFile contents(file);
        if (!contents.open(QFile::WriteOnly) || !contents.resize(64 << 20)
            || QProcess::execute(u"/usr/sbin/mkfs.ext4"_s, {u"-q"_s, u"-m"_s, u"0"_s, file}) != 0)
            throw PeloraError(u"No disk could be made"_s);
    }
    waitForOtherThreads();
    haveOwnMounts();
    plugIn();
}

void UnpluggableDisk::plugIn()
{
    // Takes away a disk that was unplugged without notice. At the first call there may be none, so
    // the result is ignored.
    umount2(QFile::encodeName(m_folder).constData(), MNT_DETACH);
    const Descriptor file(open(QFile::encodeName(m_file).constData(), O_RDWR | O_CLOEXEC));
    // Another process may take the free number first.
    for (int attempt = 0; attempt < 1000; ++attempt) {
        const Descriptor loop = openLoop();
        loop_config config{};
        config.fd = unsigned(file);
        // The device is released when its last user is gone. Once mounted, the mount holds it
        // after this descriptor closes; if mounting fails, closing is enough to clean up.
        config.info.lo_flags = LO_FLAGS_AUTOCLEAR;
        if (!loop.isOpen() || ioctl(loop, LOOP_CONFIGURE, &config) != 0) {
            usleep(1000);
            continue;
        }
        m_device = std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(loop));
        if (mount(m_device.c_str(), QFile::encodeName(m_folder).constData(), "ext4", 0, nullptr) == 0)
            return;
    }
    throw PeloraError(u"The disk can't be plugged in: "_s + qt_error_string());
}

void UnpluggableDisk::unplug(bool noticed)
{
    const QByteArray folder = QFile::encodeName(m_folder);
    {
        // Both descriptors close at the end of this block, before the folder is detached; an open
        // one would keep the old disk in use.
        const Descriptor root(open(folder.constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
        constexpr unsigned long shutDown = _IOR('X', 125, __u32);
        __u32 withoutSaving = 2;
        // What the disk has taken by now is written at once. The system would do that at any later time, and so undo what another
        // process has saved there meanwhile.
        const Descriptor device(open(m_device.c_str(), O_RDONLY | O_CLOEXEC));
        if (ioctl(root, shutDown, &withoutSaving) != 0 || fsync(device) != 0)
            throw PeloraError(u"The disk can't be unplugged: "_s + qt_error_string());
    }
    // Without notice the dead disk stays mounted and access to it fails. With notice the mount
    // vanishes and the plain folder beneath appears.
    if (noticed)
        umount2(folder.constData(), MNT_DETACH);
}

void refuseHardLinks()
{
    // Loads the number of the system call. For linkat the jump moves on 0 steps, to the EPERM
    // answer; for any other it skips 1, to the permission.
    sock_filter filter[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_linkat, 0, 1),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EPERM),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
    };
    const sock_fprog program{std::size(filter), filter};
    // The first call must come first: without it a process lacking privileges may not install a
    // filter. Neither can be taken back, and child processes inherit both.
    if (prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) != 0 || prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) != 0)
        ADD_FAILURE() << "Hard links can't be refused";
}

constexpr unsigned nobody = 65534;

// setfsuid() returns the previous user, which the destructor puts back. It changes only the access
// to files, and only for the calling thread, so the object must be destroyed on the thread that
// made it.
NoPrivileges::NoPrivileges()
    : m_user(unsigned(setfsuid(nobody)))
{
}

NoPrivileges::~NoPrivileges()
{
    setfsuid(m_user);
}
