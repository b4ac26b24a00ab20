/*
 * Checks the helper processes that do the media work: that a crash or a kill costs only the
 * request at hand, that they run confined, that a stop request reaches them and that answers don't
 * get mixed up between threads. The helpers are observed from outside through /proc, which ties
 * these tests to Linux. An endless sound keeps one busy long enough to be caught at work.
 */
#include "base/task.h"
#include "media/inspect.h"
#include "media/media_process.h"
#include "media/thumbnail.h"
#include "media/waveform.h"
#include "support/media_files.h"
#include "support/waited.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <sys/prctl.h>

#include <csignal>
#include <thread>

class MediaProcesses : public testing::Test {
protected:
    QString path(const char *name) const { return folder.filePath(QString::fromUtf8(name)); }

    // Its header promises sound to the end of the file, which is far away and takes no room.
    QString endlessSound() const
    {
        QFile file(makeSound(path("endless.wav"), {.seconds = 0.1, .rate = 384'000, .channels = 8}));
        EXPECT_TRUE(file.open(QIODevice::ReadWrite));
        // The size field follows the four letters "data". Peeking leaves the position alone, so
        // the seek alone decides where the write lands.
        EXPECT_TRUE(file.seek(file.peek(200).indexOf("data") + 4));
        EXPECT_EQ(file.write("\xff\xff\xff\xff"), 4);
        EXPECT_TRUE(file.resize(qint64(1) << 40));
        return file.fileName();
    }

    // What the system tells of this program's helpers, by their ids.
    static QMap<QString, QByteArray> helpers()
    {
        QMap<QString, QByteArray> helpers;
        for (const QString &id : QDir(u"/proc"_s).entryList({u"[0-9]*"_s})) {
            QFile file(u"/proc/%1/status"_s.arg(id));
            // A process may end between the listing and this line. Its status is then empty and it
            // is passed over.
            const QByteArray status = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
            // The line is matched from break to break, so that parent 12 isn't found in 123. Only
            // direct children count.
            if (status.contains("\nPPid:\t" + QByteArray::number(getpid()) + '\n'))
                helpers.insert(id, status);
        }
        return helpers;
    }

    static bool hasOpen(const QString &helper, const QString &file)
    {
        const QFileInfoList open = QDir(u"/proc/%1/fd"_s.arg(helper)).entryInfoList();
        // The links in /proc name resolved paths, so callers pass a canonical one. A helper that
        // has ended has no entries and gives false.
        return std::ranges::any_of(open, [&](const QFileInfo &each) { return each.symLinkTarget() == file; });
    }

    // Whether one of them works on the file.
    static bool isWorkedOn(const QString &file)
    {
        return std::ranges::any_of(helpers().keys(), [&](const QString &id) { return hasOpen(id, file); });
    }

    // Kills this program's helpers, or only the one that has a file open. Returns whether there was any.
    static bool killHelpers(const QString &file = {})
    {
        bool killed = false;
        for (const QString &id : helpers().keys()) {
            if (file.isEmpty() || hasOpen(id, file))
                killed = kill(id.toInt(), SIGKILL) == 0;
        }
        return killed;
    }

    QTemporaryDir folder;
};

TEST_F(MediaProcesses, ACrashCostsOnlyItsFile)
{
    const QString sound = makeSound(path("a.wav"));
    // No level at all makes the process divide by zero.
    for (int i = 0; i < 3; ++i) {
        // Three rounds, each with a good request after the crash, show that a working process is
        // there again every time.
        EXPECT_EQ(failureOf([&] { Waveform::levels(sound, 0); }), u"This file could not be read.");
        EXPECT_EQ(Waveform::levels(sound, 10).size(), 10);
    }
}

TEST_F(MediaProcesses, AreConfined)
{
    // The call fails when the kernel was built without seccomp.
    if (prctl(PR_GET_SECCOMP) < 0)
        GTEST_SKIP() << "This system can't refuse system calls.";
    // Any request would do: it starts a helper, which is still there once the answer has come.
    inspect(makePicture(path("a.png")));
    const QMap<QString, QByteArray> helpers = this->helpers();
    ASSERT_EQ(helpers.size(), 1);
    // Mode 2 means that a filter decides on system calls.
    EXPECT_TRUE(helpers.first().contains("\nSeccomp:\t2\n")); // what tst_confinement.cpp tries out
    QFile limits(u"/proc/%1/limits"_s.arg(helpers.firstKey()));
    EXPECT_TRUE(limits.open(QFile::ReadOnly) && limits.readAll().contains("\nMax core file size        1 "));
}

TEST_F(MediaProcesses, AStopEndsTheWork)
{
    const QString endless = QFileInfo(endlessSound()).canonicalFilePath();
    std::stop_source source;
    // Waits until a helper has the file open, so the stop arrives in the middle of the work. The
    // thread's own token ends the loop if the work fails before that, as joining would otherwise
    // hang. The source is declared first because it must outlive the thread.
    const std::jthread stopping([&](const std::stop_token &ended) {
        while (!isWorkedOn(endless) && !ended.stop_requested())
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        source.request_stop();
    });
    EXPECT_THROW(Waveform::levels(endless, 120, source.get_token()), Cancelled);
    EXPECT_THROW(Waveform::levels(endless, 120, source.get_token()), Cancelled); // not even begun
}

TEST_F(MediaProcesses, OnlyWorkThatHasNotBegunIsAskedForAgain)
{
    const QString sound = makeSound(path("a.wav"));
    MediaProcess::keepSpare();
    // Leaves a helper behind for the kill below. The next request then meets a dead process before
    // its work has begun, and must still succeed.
    Waveform::levels(sound, 10);
    ASSERT_TRUE(killHelpers());
    EXPECT_EQ(Waveform::levels(sound, 10).size(), 10);

    const QString endless = QFileInfo(endlessSound()).canonicalFilePath();
    // Runs on another thread, as this one has to find and kill the helper meanwhile.
    const QFuture<QList<float>> levels = onWorker([=] { return Waveform::levels(endless, 10); });
    // Tried again until a helper has the file open, which proves that the work has begun. From
    // then on a kill must end in an error: asked for again, this sound would keep the next helper
    // busy as well.
    ASSERT_TRUE(soon([&] { return killHelpers(endless); }));
    EXPECT_EQ(failureOf([&] { levels.result(); }), u"This file could not be read.");
}

TEST_F(MediaProcesses, ManyThreadsGetTheirOwnAnswers)
{
    std::vector<std::jthread> threads;
    for (int i = 1; i <= 12; ++i) {
        // Each thread has a width of its own, from 10 to 120, so an answer meant for another one
        // is noticed.
        const QString file = makePicture(path(qPrintable(QString::number(i) + u".png"_s)), {.size = {i * 10, 20}});
        // Copies both, since the loop moves on while the thread runs.
        threads.emplace_back([file, i] {
            for (int turn = 0; turn < 10; ++turn) {
                EXPECT_EQ(inspect(file).width, i * 10);
                EXPECT_EQ(QImage::fromData(thumbnail(file, MediaType::image)).width(), i * 10);
            }
        });
    }
}
