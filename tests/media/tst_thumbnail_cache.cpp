#include "media/thumbnail_cache.h"
#include "support/media_files.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <thread>

class Cache : public testing::Test {
protected:
    QString path(const QString &name) const { return folder.filePath(name); }

    QTemporaryDir folder;
    ThumbnailCache cache;
};

TEST_F(Cache, KeepsPicturesAboutAsLargeAsTheyAreDrawn)
{
    const QString file = makePicture(path(QStringLiteral("a.jpg")), {.size = {700, 525}});
    EXPECT_TRUE(cache.cached(file, 100).isNull());
    EXPECT_EQ(cache.image(file, 100).size(), QSize(128, 96));
    EXPECT_EQ(cache.cached(file, 128).size(), QSize(128, 96));
    EXPECT_TRUE(cache.cached(file, 300).isNull());
    EXPECT_EQ(cache.image(file, 300).size(), QSize(320, 240));
    // The larger one also serves the smaller tile.
    EXPECT_EQ(cache.cached(file, 100).size(), QSize(320, 240));
    EXPECT_TRUE(cache.image(path(QStringLiteral("missing.jpg")), 100).isNull());
}

TEST_F(Cache, ForgetsAFileThatWasWrittenAnew)
{
    const QString file = makePicture(path(QStringLiteral("a.png")), {.seeThrough = true});
    EXPECT_TRUE(cache.isSeeThrough(file));
    EXPECT_EQ(cache.image(file, 64).pixelColor(32, 24).alpha(), 0);
    makePicture(file);
    EXPECT_TRUE(cache.isSeeThrough(file));
    EXPECT_EQ(cache.image(file, 64).pixelColor(32, 24).alpha(), 0);
    cache.forget(file);
    EXPECT_FALSE(cache.isSeeThrough(file));
    EXPECT_EQ(cache.image(file, 64).pixelColor(32, 24).alpha(), 255);
}

TEST_F(Cache, StaysWithinItsMemoryUnderManyThreads)
{
    const QString picture = makePicture(path(QStringLiteral("a.jpg")), {.size = {1536, 1024}});
    QStringList files;
    for (int i = 0; i < 40; ++i) { // 240 MB
        files << path(QString::number(i) + QStringLiteral(".jpg"));
        ASSERT_TRUE(QFile::link(picture, files.last()));
    }
    {
        std::vector<std::jthread> threads;
        for (int first = 0; first < 8; ++first) {
            threads.emplace_back([&, first] {
                for (int i = 0; i < files.size(); ++i) {
                    const QString &file = files[(first * 5 + i) % files.size()];
                    EXPECT_EQ(cache.image(file, 1536).size(), QSize(1536, 1024));
                    if (i % 8 == 0)
                        cache.forget(file);
                }
            });
        }
    }
    qint64 kept = 0;
    for (const QString &file : files)
        kept += cache.cached(file, 1536).sizeInBytes();
    EXPECT_LE(kept, 100 << 20);
    EXPECT_GT(kept, 50 << 20);
    // What was used last stays.
    cache.image(files.first(), 1536);
    EXPECT_FALSE(cache.cached(files.first(), 1536).isNull());
}
