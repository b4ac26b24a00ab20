#include "media/picture_place.h"
#include "media/plain_jpeg.h"
#include "media/thumbnail.h"
#include "support/media_files.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

class Places : public testing::Test {
protected:
    QString picture(const PictureLook &look) { return makePicture(folder.filePath(QStringLiteral("a.png")), look); }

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
    EXPECT_TRUE(drawFor({.size = {120, 100}}, folder.filePath(QStringLiteral("missing.png"))).isNull());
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
    const QString file = folder.filePath(QStringLiteral("a.jpg"));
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
