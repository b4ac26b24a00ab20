#include "media/decoder/confinement.h"

#include <QFile>
#include <QTemporaryDir>

#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/ioprio.h>
#include <linux/sched.h>
#include <sys/file.h>
#include <sys/ipc.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <csignal>
#include <thread>

// A forked process is confined as pelora-media is, and then tries what somebody would who has taken over a decoder. It reports
// what worked.
TEST(Confinement, LeavesATakenOverDecoderOnlyReading)
{
    if (prctl(PR_GET_SECCOMP) < 0)
        GTEST_SKIP() << "This system can't refuse system calls.";
    const QTemporaryDir folder;
    QFile file(folder.filePath(u"a"_s));
    ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write("kept") == 4);
    file.close();
    const QByteArray names[] = {QFile::encodeName(file.fileName()), QFile::encodeName(folder.filePath(u"b"_s))};
    const char *const kept = names[0].constData();
    const char *const other = names[1].constData();
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    const pid_t application = getpid();

    const pid_t decoder = fork();
    if (decoder == 0) {
        const pid_t self = getpid();
        confine();
        const auto attempt = [&](const char *name, bool worked) {
            if (worked) [[maybe_unused]]
                const auto written = write(ends[1], name, strlen(name));
        };
        attempt("write ", open(kept, O_WRONLY) >= 0 || open(kept, O_RDONLY | O_TRUNC) >= 0);
        attempt("create ", open(other, O_WRONLY | O_CREAT, 0600) >= 0 || mkdir(other, 0700) == 0 || symlink(kept, other) == 0);
        attempt("remove ", unlink(kept) == 0 || rename(kept, other) == 0);
        attempt("connect ", socket(AF_INET, SOCK_STREAM, 0) >= 0 || socket(AF_UNIX, SOCK_STREAM, 0) >= 0);
        attempt("signal ", kill(application, 0) == 0 || fcntl(ends[0], F_SETOWN, application) == 0);
        attempt("start ", execl("/bin/true", "true", nullptr) == 0);
        // Here nothing but the refusal gives this error.
        const auto refused = [&](const char *name, int call, std::array<long, 4> arguments, int error = EPERM) {
            const auto [a, b, c, d] = arguments;
            const bool worked = syscall(call, a, b, c, d) != -1 || errno != error;
            if (getpid() != self)
                _exit(0);
            attempt(name, worked);
        };
#ifdef __x86_64__
        refused("fork ", SYS_fork, {});
        refused("vfork ", SYS_vfork, {});
#endif
        clone_args process{.exit_signal = SIGCHLD};
        refused("clone ", SYS_clone, {SIGCHLD});
        refused("clone3 ", SYS_clone3, {long(&process), sizeof process}, ENOSYS);
        const int handle = open(kept, O_RDONLY);
        struct flock lock = {}; // of the whole file, to read it
        refused("flock ", SYS_flock, {handle, LOCK_SH});
        for (const int command : {F_SETLK, F_SETLKW, F_OFD_SETLK, F_OFD_SETLKW})
            refused("lock ", SYS_fcntl, {handle, command, long(&lock)});
        refused("lease ", SYS_fcntl, {handle, F_SETLEASE, F_RDLCK});
        for (const auto &[which, who] : {std::pair(PRIO_PROCESS, application), {PRIO_PGRP, 0}, {PRIO_USER, 0}})
            refused("setpriority ", SYS_setpriority, {which, who, 0});
        for (const auto &[which, who] : {std::pair(IOPRIO_WHO_PROCESS, application), {IOPRIO_WHO_PGRP, 0}, {IOPRIO_WHO_USER, 0}})
            refused("ioprio ", SYS_ioprio_set, {which, who, 0});
        for (const int call : {SYS_sched_setparam, SYS_sched_setscheduler, SYS_sched_setaffinity, SYS_sched_setattr})
            refused("schedule ", call, {application});
        refused("shmctl ", SYS_shmctl, {-1, IPC_RMID});
        refused("semctl ", SYS_semctl, {-1, 0, IPC_RMID});
        refused("msgctl ", SYS_msgctl, {-1, IPC_RMID});
        refused("msgrcv ", SYS_msgrcv, {-1});
        refused("mq_unlink ", SYS_mq_unlink, {});
        // and what decoders need
        attempt("priority ", setpriority(PRIO_PROCESS, 0, 1) == 0 && syscall(SYS_ioprio_set, IOPRIO_WHO_PROCESS, 0, 0) == 0);
        char bytes[4];
        attempt("read ", read(open(kept, O_RDONLY), bytes, 4) == 4);
        std::thread([&] { attempt("thread", true); }).join();
        _exit(0);
    }
    close(ends[1]);
    QFile pipe;
    ASSERT_TRUE(pipe.open(ends[0], QFile::ReadOnly));
    EXPECT_EQ(pipe.readAll(), "priority read thread");
    close(ends[0]);
    waitpid(decoder, nullptr, 0);
}
