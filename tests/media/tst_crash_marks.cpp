#include "media/foreign_file.h"
#include "support/media_files.h"
#include "support/waited.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <csignal>
#include <thread>

// Each statement of EXPECT_EXIT is one run of the application.
TEST(CrashMarks, AFileCrashesOnlyOneRun)
{
    const QTemporaryDir folder;
    const QString marks = folder.filePath(u"marks"_s);
    const QString bad = makePicture(folder.filePath(u"bad.png"_s));
    const QString copy = folder.filePath(u"copy.png"_s);
    ASSERT_TRUE(QFile::copy(bad, copy));
    const QString good = makePicture(folder.filePath(u"good.png"_s), {.size = {9, 9}});

    EXPECT_EXIT(
        {
            keepCrashMarks(marks);
            {
                const ForeignFile finished(good);
            }
            const ForeignFile elsewhere(good);
            std::thread([&] {
                const ForeignFile file(bad);
                std::raise(SIGSEGV);
            }).join();
        },
        [](int status) { return status != 0; }, "");

    EXPECT_EXIT(
        {
            keepCrashMarks(marks);
            const ForeignFile file(good);
            std::fputs(qPrintable(failureOf([&] { const ForeignFile again(copy); })), stderr);
            std::exit(0);
        },
        testing::ExitedWithCode(0), "This file was skipped because Pelora closed unexpectedly while reading it.");
}
