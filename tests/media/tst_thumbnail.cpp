#include "media/thumbnail.h"
#include "media/transparency.h"
#include "media/waveform.h"
#include "support/media_files.h"
#include "support/waited.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

class Thumbnail : public testing::Test {
protected:
    QString path(const char *name) const { return folder.filePath(QString::fromUtf8(name)); }
    static QImage draw(const QString &file, MediaType type) { return QImage::fromData(thumbnail(file, type), "JPEG"); }

    QTemporaryDir folder;
};

TEST_F(Thumbnail, ShowsEveryKindOfPicture)
{
    const std::vector<std::pair<const char *, PictureLook>> pictures{{"a.png", {}}, {"deep.png", {.bits = 16}}, {"a.jpg", {}},
        {"a.webp", {}}, {"a.heic", {}}, {"a.avif", {}}, {"a.tif", {}}, {"deep.tif", {.bits = 16}}, {"a.gif", {}}, {"a.bmp", {}}};
    for (const auto &[name, look] : pictures)
        EXPECT_EQ(quartersOf(draw(makePicture(path(name), look), MediaType::image)), "rgbw") << name;
    // Print colours are duller; red and white keep their places.
    for (const char *name : {"print.jpg", "print.tif"}) {
        const std::string found = quartersOf(draw(makePicture(path(name), {.cmyk = true}), MediaType::image));
        EXPECT_EQ(found.front(), 'r') << name;
        EXPECT_EQ(found.back(), 'w') << name;
    }
}

TEST_F(Thumbnail, StandsUpright)
{
    const std::vector<const char *> shown{"rgbw", "grwb", "wbgr", "bwrg", "rbgw", "brwg", "wgbr", "gwrb"};
    for (int orientation = 1; orientation <= 8; ++orientation) {
        const QString file = makePicture(path("a.jpg"), {.orientation = orientation});
        EXPECT_EQ(quartersOf(draw(file, MediaType::image)), shown[std::size_t(orientation) - 1]) << orientation;
    }
    EXPECT_EQ(quartersOf(draw(makeClip(path("a.mov"), {.turned = 90}), MediaType::video)), "brwg");
    EXPECT_EQ(quartersOf(draw(makeClip(path("a.mp4"), {.turned = 270}), MediaType::video)), "gwrb");
}

TEST_F(Thumbnail, FitsInto700By700)
{
    EXPECT_EQ(draw(makePicture(path("a.jpg"), {.size = {4000, 3000}}), MediaType::image).size(), QSize(700, 525));
    EXPECT_EQ(
        draw(makePicture(path("a.jpg"), {.size = {4000, 3000}, .orientation = 6}), MediaType::image).size(), QSize(525, 700));
    EXPECT_EQ(draw(makePicture(path("a.png"), {.size = {3000, 2}}), MediaType::image).size(), QSize(700, 1));
    EXPECT_EQ(draw(makePicture(path("a.bmp"), {.size = {900, 1800}}), MediaType::image).size(), QSize(350, 700));
    EXPECT_EQ(draw(makeClip(path("a.mp4"), {.size = {1280, 720}}), MediaType::video).size(), QSize(700, 394));
    // It is decoded whole, into more memory than libvips likes to take.
    EXPECT_EQ(draw(makePicture(path("a.webp"), {.size = {7000, 5250}}), MediaType::image).size(), QSize(700, 525));
    // Nothing grows, and odd sizes stay.
    for (const char *name : {"odd.mp4", "odd.webm"}) {
        const QImage odd = draw(makeClip(path(name), {.size = {63, 47}, .sound = false}), MediaType::video);
        EXPECT_EQ(odd.size(), QSize(63, 47)) << name;
        EXPECT_EQ(quartersOf(odd), "rgbw") << name;
    }
}

TEST_F(Thumbnail, LaysWhatCanBeSeenThroughOnACheckerboard)
{
    for (const char *name : {"a.png", "a.webp", "a.avif"}) {
        const QString file = makePicture(path(name), {.seeThrough = true});
        EXPECT_TRUE(Transparency::found(file)) << name;
        const QImage drawn = draw(file, MediaType::image);
        EXPECT_EQ(quartersOf(drawn), "rgbw") << name;
        // The middle, in squares of 8 pixels counted from the lower left.
        EXPECT_NEAR(drawn.pixelColor(28, 28).red(), 204, 4) << name;
        EXPECT_NEAR(drawn.pixelColor(36, 28).red(), 245, 4) << name;
    }
    EXPECT_FALSE(Transparency::found(makePicture(path("opaque.png"))));
    EXPECT_FALSE(Transparency::found(path("missing.png")));
}

TEST(Transparency, CountsOnlyWhatIsVisible)
{
    QImage picture(200, 100, QImage::Format_ARGB32);
    picture.fill(QColor(0, 0, 0, 245));
    EXPECT_FALSE(Transparency::found(picture));
    picture.fill(QColor(0, 0, 0, 244));
    EXPECT_TRUE(Transparency::found(picture));
}

TEST(Transparency, SquaresGrowWithThePicture)
{
    const std::vector<std::pair<QSize, int>> squares{{{200, 100}, 8}, {{224, 10}, 8}, {{2800, 1000}, 100}};
    for (const auto &[size, square] : squares) {
        QImage clear(size, QImage::Format_ARGB32);
        clear.fill(Qt::transparent);
        const QImage drawn = Transparency::onSquares(clear);
        const int bottom = size.height() - 1;
        EXPECT_EQ(drawn.pixelColor(square - 1, bottom).red(), 245);
        EXPECT_EQ(drawn.pixelColor(square, bottom).red(), 204);
        EXPECT_EQ(drawn.pixelColor(0, bottom - square).red(), 204);
        EXPECT_FALSE(drawn.hasAlphaChannel());
    }
}

TEST_F(Thumbnail, SaysWhatHasNone)
{
    const auto refusal = [](const QString &file, MediaType type) { return failureOf([&] { thumbnail(file, type); }); };
    EXPECT_EQ(refusal(makeSound(path("a.wav")), MediaType::image), u"Thumbnail could not be created.");
    EXPECT_EQ(refusal(makeSound(path("a.mp4")), MediaType::video), u"Thumbnail could not be created.");
    EXPECT_EQ(refusal(makeClip(path("mute.mp4"), {.sound = false}), MediaType::audio), u"This file has no sound to draw.");
}
