#include "base/task.h"
#include "media/inspect.h"
#include "media/thumbnail.h"
#include "media/waveform.h"
#include "support/media_files.h"
#include "support/waited.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <thread>

class MediaProcesses : public testing::Test {
protected:
    QString path(const char *name) const { return folder.filePath(QString::fromUtf8(name)); }

    QTemporaryDir folder;
};

TEST_F(MediaProcesses, ACrashCostsOnlyItsFile)
{
    const QString sound = makeSound(path("a.wav"));
    // No level at all makes the process divide by zero.
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(failureOf([&] { Waveform::levels(sound, 0); }), u"This file could not be read.");
        EXPECT_EQ(Waveform::levels(sound, 10).size(), 10);
    }
}

TEST_F(MediaProcesses, AStopEndsTheWork)
{
    // Its header promises sound to the end of the file, which is far away and takes no room.
    QFile endless(makeSound(path("a.wav"), {.seconds = 0.1, .rate = 384'000, .channels = 8}));
    ASSERT_TRUE(endless.open(QIODevice::ReadWrite));
    ASSERT_TRUE(endless.seek(endless.peek(200).indexOf("data") + 4));
    ASSERT_EQ(endless.write("\xff\xff\xff\xff"), 4);
    ASSERT_TRUE(endless.resize(qint64(1) << 40));
    std::stop_source source;
    const std::jthread stopping([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        source.request_stop();
    });
    EXPECT_THROW(Waveform::levels(endless.fileName(), 120, source.get_token()), Cancelled);
    EXPECT_THROW(Waveform::levels(endless.fileName(), 120, source.get_token()), Cancelled); // not even begun
}

TEST_F(MediaProcesses, ManyThreadsGetTheirOwnAnswers)
{
    std::vector<std::jthread> threads;
    for (int i = 1; i <= 12; ++i) {
        const QString file = makePicture(path(qPrintable(QString::number(i) + QStringLiteral(".png"))), {.size = {i * 10, 20}});
        threads.emplace_back([file, i] {
            for (int turn = 0; turn < 10; ++turn) {
                EXPECT_EQ(inspect(file).width, i * 10);
                EXPECT_EQ(QImage::fromData(thumbnail(file, MediaType::image)).width(), i * 10);
            }
        });
    }
}
