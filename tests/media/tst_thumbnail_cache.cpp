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

TEST_F(Cache, KeepsPicturesAsTheyAreDrawn)
{
    const QString file = makePicture(path(u"a.jpg"_s), {.size = {700, 525}});
    const PicturePlace tile{.size = {240, 200}};
    EXPECT_TRUE(cache.closest(file, tile).isNull());
    EXPECT_EQ(cache.image(file, tile).size(), tile.size);
    EXPECT_EQ(cache.cached(file, tile).size(), tile.size);

    const PicturePlace larger{.size = {300, 250}};
    EXPECT_TRUE(cache.cached(file, larger).isNull());
    EXPECT_EQ(cache.closest(file, larger).size(), tile.size);
    EXPECT_TRUE(cache.closest(file, {.fill = PicturePlace::Fitted, .size = tile.size}).isNull());
    EXPECT_EQ(cache.image(file, larger).size(), larger.size);
    EXPECT_EQ(cache.cached(file, tile).size(), tile.size);
    EXPECT_TRUE(cache.image(path(u"missing.jpg"_s), tile).isNull());
}

TEST_F(Cache, ForgetsAFileThatWasWrittenAnew)
{
    const QString file = makePicture(path(u"a.png"_s), {.seeThrough = true});
    const PicturePlace tile{.size = {64, 48}};
    EXPECT_TRUE(cache.isSeeThrough(file));
    EXPECT_EQ(cache.image(file, tile).pixelColor(32, 24).alpha(), 0);
    makePicture(file);
    EXPECT_TRUE(cache.isSeeThrough(file));
    EXPECT_EQ(cache.image(file, tile).pixelColor(32, 24).alpha(), 0);
    cache.forget(file);
    EXPECT_FALSE(cache.isSeeThrough(file));
    EXPECT_EQ(cache.image(file, tile).pixelColor(32, 24).alpha(), 255);
}

TEST_F(Cache, StaysWithinItsMemoryUnderManyThreads)
{
    const QString picture = makePicture(path(u"a.jpg"_s), {.size = {1536, 1024}});
    const PicturePlace large{.size = {1536, 1024}};
    QStringList files;
    for (int i = 0; i < 40; ++i) { // 240 MB
        files << path(QString::number(i) + u".jpg"_s);
        ASSERT_TRUE(QFile::link(picture, files.last()));
    }
    {
        std::vector<std::jthread> threads;
        for (int first = 0; first < 8; ++first) {
            threads.emplace_back([&, first] {
                for (int i = 0; i < files.size(); ++i) {
                    const QString &file = files[(first * 5 + i) % files.size()];
                    EXPECT_EQ(cache.image(file, large).size(), QSize(1536, 1024));
                    if (i % 8 == 0)
                        cache.forget(file);
                }
            });
        }
    }
    qint64 kept = 0;
    for (const QString &file : files)
        kept += cache.cached(file, large).sizeInBytes();
    EXPECT_LE(kept, 36 << 20);
    EXPECT_GT(kept, 18 << 20);
    // What was used last stays.
    cache.image(files.first(), large);
    EXPECT_FALSE(cache.cached(files.first(), large).isNull());
    cache.shrink(10 << 20);
    EXPECT_FALSE(cache.cached(files.first(), large).isNull());
    for (const QString &file : files.sliced(1))
        EXPECT_TRUE(cache.cached(file, large).isNull());
}
