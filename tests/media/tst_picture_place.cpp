#include "media/picture_file.h"
#include "media/picture_place.h"
#include "media/plain_jpeg.h"
#include "media/thumbnail.h"
#include "media/thumbnail_loader.h"
#include "support/media_files.h"
#include "support/playing.h"
#include "support/waited.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <csignal>

class Places : public testing::Test {
protected:
    QString picture(const PictureLook &look) { return makePicture(folder.filePath(u"a.png"_s), look); }

    QTemporaryDir folder;
};

TEST_F(Places, AreFilledFromTheMiddle)
{
    for (const QSize size : {QSize(400, 100), QSize(100, 400), QSize(500, 500), QSize(30, 20)}) {
        const QImage drawn = drawFor({.size = {120, 100}}, picture({.size = size}));
        EXPECT_EQ(drawn.size(), QSize(120, 100));
        EXPECT_FALSE(drawn.hasAlphaChannel());
        EXPECT_EQ(quartersOf(drawn), "rgbw") << size.width();
    }
    EXPECT_EQ(drawFor({.size = {120, 100}}, picture({.size = {3000, 2}})).size(), QSize(120, 100));
    EXPECT_TRUE(drawFor({.size = {120, 100}}, folder.filePath(u"missing.png"_s)).isNull());
}

TEST_F(Places, RoundTheirCorners)
{
    const QImage drawn = drawFor({.size = {240, 200}, .scale = 2, .topRadius = 8}, picture({.size = {240, 200}}));
    EXPECT_EQ(drawn.pixelColor(0, 0).alpha(), 0);
    EXPECT_EQ(drawn.pixelColor(239, 1).alpha(), 0);
    EXPECT_EQ(drawn.pixelColor(6, 6).alpha(), 255);
    EXPECT_EQ(drawn.pixelColor(0, 17).alpha(), 255);
    EXPECT_EQ(drawn.pixelColor(0, 199).alpha(), 255);
}

TEST_F(Places, FitWholePicturesOnSquares)
{
    const PicturePlace place{.fill = PicturePlace::Fitted, .size = {120, 100}};
    const QImage drawn = drawFor(place, picture({.size = {600, 300}, .seeThrough = true}));
    EXPECT_EQ(drawn.size(), QSize(120, 60));
    EXPECT_EQ(quartersOf(drawn), "rgbw");
    EXPECT_EQ(drawn.pixelColor(59, 29).alpha(), 255);
}

TEST_F(Places, MountWholePicturesBeforeABlurredCopy)
{
    const PicturePlace place{.fill = PicturePlace::Mounted, .size = {120, 100}};
    const QImage drawn = drawFor(place, picture({.size = {600, 300}}));
    EXPECT_EQ(drawn.size(), place.size);
    EXPECT_EQ(quartersOf(drawn.copy(6, 23, 108, 54)), "rgbw");
    const QColor corner = drawn.pixelColor(2, 2);
    EXPECT_GT(corner.red(), 120);
    EXPECT_LT(corner.red(), 200);
    EXPECT_LT(corner.green(), 60);
}

TEST_F(Places, TakeTheShortWayForThumbnailsOnly)
{
    const QString file = folder.filePath(u"a.jpg"_s);
    const auto takesShortWay = [&] { return !readPlainJpeg(file, [](QSize size) { return size; }).isNull(); };
    const auto write = [&](const QByteArray &bytes) {
        QFile out(file);
        EXPECT_TRUE(out.open(QFile::WriteOnly) && out.write(bytes) == bytes.size());
    };
    const PicturePlace place{.fill = PicturePlace::Fitted, .size = {120, 120}};

    const QByteArray whole = thumbnail(picture({.size = {1400, 700}}), MediaType::image);
    write(whole);
    EXPECT_TRUE(takesShortWay());
    EXPECT_EQ(drawFor(place, file).size(), QSize(120, 60));
    EXPECT_EQ(quartersOf(drawFor(place, file)), "rgbw");
    for (const qsizetype length : {qsizetype(0), qsizetype(2), qsizetype(200), whole.size() / 2}) {
        write(whole.first(length));
        EXPECT_FALSE(takesShortWay()) << length;
    }

    makePicture(file, {.size = {400, 200}, .orientation = 6});
    EXPECT_EQ(quartersOf(drawFor(place, file)), "brwg");
    makePicture(file, {.cmyk = true});
    EXPECT_FALSE(takesShortWay());
}

TEST_F(Places, DecodeAFileOnceWhileItIsHeld)
{
    const QString file = picture({.size = {2000, 1000}});
    OpenWatch watch(folder.path());
    const auto held = PictureFile::of(file);
    const auto read = [&](int side) { return held->read({side, side}, Qt::KeepAspectRatio, {}); };
    EXPECT_EQ(read(800).size(), QSize(2000, 1000));
    const int opens = watch.opens("a.png");
    for (const int side : {960, 1400, 4000, 100})
        EXPECT_EQ(quartersOf(read(side)), "rgbw");
    EXPECT_EQ(watch.opens("a.png"), opens);

    // A damaged one is tried again only when it has changed.
    QFile::resize(file, 40);
    EXPECT_TRUE(read(800).isNull());
    const int tries = watch.opens("a.png");
    EXPECT_TRUE(read(800).isNull());
    EXPECT_EQ(watch.opens("a.png"), tries);
    picture({});
    EXPECT_EQ(read(800).size(), QSize(64, 48));
}

TEST_F(Places, DecodeAJpegSmallUntilItIsEnlarged)
{
    PictureFile file(makePicture(folder.filePath("a.jpg"), {.size = {3200, 1600}}));
    EXPECT_EQ(file.read({800, 800}, Qt::KeepAspectRatio, {}).width(), 801);
    EXPECT_EQ(file.read({960, 960}, Qt::KeepAspectRatio, {}).width(), 3200);
}

TEST_F(Places, StopDecodingWhatNobodyWants)
{
    const QString path = picture({.size = {2000, 1000}});
    const PicturePlace place{.fill = PicturePlace::Fitted, .size = {800, 800}};
    ASSERT_FALSE(drawFor(place, path).isNull());
    // Helpers that stand still are as good as a decoder that takes for ever.
    const auto tellHelpers = [](int signal) {
        for (const QString &thread : QDir("/proc/self/task").entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
            QFile children("/proc/self/task/" + thread + "/children");
            for (const QByteArray &id : children.open(QFile::ReadOnly) ? children.readAll().split(' ') : QByteArrayList()) {
                if (id.toInt() > 0)
                    kill(id.toInt(), signal);
            }
        }
    };
    tellHelpers(SIGSTOP);
    const auto held = PictureFile::of(path);
    auto request = ThumbnailLoader::shared().load(path, place, true, [](const QImage &) { ADD_FAILURE(); });
    EXPECT_TRUE(soon([&] { return held.use_count() > 1; }));
    request.reset();
    EXPECT_TRUE(soon([&] { return held.use_count() == 1; }));
    tellHelpers(SIGCONT);
    EXPECT_EQ(quartersOf(drawFor(place, path)), "rgbw");
}
