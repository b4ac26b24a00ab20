#include "media/decoder/confinement.h"

#include <QFile>
#include <QTemporaryDir>

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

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
        // and what decoders need
        char bytes[4];
        attempt("read ", read(open(kept, O_RDONLY), bytes, 4) == 4);
        std::thread([&] { attempt("thread", true); }).join();
        _exit(0);
    }
    close(ends[1]);
    QFile pipe;
    ASSERT_TRUE(pipe.open(ends[0], QFile::ReadOnly));
    EXPECT_EQ(pipe.readAll(), "read thread");
    close(ends[0]);
    waitpid(decoder, nullptr, 0);
}
