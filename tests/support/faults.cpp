#include "support/faults.h"

#include <QDir>
#include <QFile>
#include <QThreadPool>

#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sched.h>
#include <sys/fsuid.h>
#include <sys/mount.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <utility>

static bool anotherThreadRuns()
{
    const QDir threads(u"/proc/self/task"_s);
    return std::ranges::any_of(threads.entryList(QDir::Dirs | QDir::NoDotAndDotDot), [&](const QString &thread) {
        QFile status(threads.filePath(thread + u"/stat"_s));
        if (thread.toInt() == gettid() || !status.open(QFile::ReadOnly))
            return false;
        const QByteArray line = status.readAll();
        return line.mid(line.lastIndexOf(')') + 2, 1) != "S";
    });
}

// A lock that another thread holds at the fork stays held in the child for good. Threads still take one of GLib's while they
// end, after their pool has been waited for.
static int forkWhenQuiet()
{
    for (int turn = 0; turn < 2000 && anotherThreadRuns(); ++turn)
        usleep(1000);
    return fork();
}

ChildProcess::ChildProcess(const std::function<void()> &work)
    : m_process(forkWhenQuiet())
{
    if (m_process != 0)
        return;
    // The pool still counts on the parent's threads. Each takes one piece of work that nobody does; then it starts others.
    QThreadPool *pool = QThreadPool::globalInstance();
    pool->setExpiryTimeout(10);
    for (int i = 0; i < pool->maxThreadCount(); ++i)
        pool->start([] {});
    try {
        work();
    } catch (const std::exception &error) {
        ADD_FAILURE() << error.what();
    }
    fflush(stdout);
    _exit(testing::Test::HasFailure() ? 1 : 0);
}

void ChildProcess::kill()
{
    if (m_process > 0)
        ::kill(m_process, SIGKILL);
    succeeded();
}

bool ChildProcess::succeeded()
{
    int status = 0;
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

void limitDisk(const QString &folder, qint64 size)
{
    waitForOtherThreads();
    if (unshare(CLONE_NEWNS) != 0) {
        const QByteArray user = QByteArray::number(getuid());
        const QByteArray group = QByteArray::number(getgid());
        if (unshare(CLONE_NEWUSER | CLONE_NEWNS) == 0) {
            writeText("/proc/self/setgroups", "deny");
            writeText("/proc/self/uid_map", "0 " + user + " 1");
            writeText("/proc/self/gid_map", "0 " + group + " 1");
        }
    }
    mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr);
    const QByteArray options = "size=" + QByteArray::number(size);
    if (mount("tmpfs", QFile::encodeName(folder).constData(), "tmpfs", 0, options.constData()) == 0)
        return;
    std::signal(SIGXFSZ, SIG_IGN);
    const rlimit limit{rlim_t(size), RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &limit);
}

void refuseHardLinks()
{
    sock_filter filter[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_linkat, 0, 1),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EPERM),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
    };
    const sock_fprog program{std::size(filter), filter};
    if (prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) != 0 || prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) != 0)
        ADD_FAILURE() << "Hard links can't be refused";
}

constexpr unsigned nobody = 65534;

NoPrivileges::NoPrivileges()
    : m_user(unsigned(setfsuid(nobody)))
{
}

NoPrivileges::~NoPrivileges()
{
    setfsuid(m_user);
}
