#pragma once

#include "library/library_test.h"
#include "support/faults.h"

// A test with a workspace on a disk that is unplugged.
class DiskTest : public testing::Test {
protected:
    void SetUp() override
    {
        if (!UnpluggableDisk::isAllowed())
            GTEST_SKIP() << "no disk can be had here";
        QDir(folder.path()).mkdir(u"disk"_s);
    }

    QString workspace() const { return folder.filePath(u"disk/Pelora"_s); }

    // Starts a process, since only that sees the disk. The next one finds there what this one has left.
    ChildProcess withDisk(const std::function<void(UnpluggableDisk &disk)> &work) const
    {
        return ChildProcess([&] {
            UnpluggableDisk disk(folder.filePath(u"contents"_s), folder.filePath(u"disk"_s));
            work(disk);
            QThreadPool::globalInstance()->waitForDone(); // libraries close there
        });
    }

    static void expectDisk(const Library &library)
    {
        EXPECT_TRUE(soon([&] { return library.hasDisk(); })) << "by itself";
    }

    QTemporaryDir folder;
};
