/*
 * A picture is matched to the nearest image format that all of the given models accept, and pixel
 * sizes are turned into a width-to-height ratio.
 */
#include "model/image_format.h"

#include <gtest/gtest.h>

TEST(ImageFormats, AreChosenByShape)
{
    const ModelOption any, wide{.ratios = QStringList{"9:16", "16:9", "1:1"}}, upright{.ratios = QStringList{"9:16", "2:3"}};
    const auto closest = [](qint64 width, qint64 height, const QList<ModelOption> &models) {
        const ImageFormat *format = ImageFormat::closest(width, height, models);
        return format ? format->size : u"none"_s;
    };
    EXPECT_EQ(closest(4000, 3000, {any}), "1408x1056");
    EXPECT_EQ(closest(1080, 1350, {any}), "1024x1280");
    // 3000 by 2000 is 1.5, nearer to 16:9 (1.78) than to the square.
    EXPECT_EQ(closest(3000, 2000, {wide}), "1536x864");
    EXPECT_EQ(closest(3000, 2000, {wide, upright}), "864x1536");                         // the only one that both take
    EXPECT_EQ(closest(500, 500, {{.ratios = QStringList{"16:9", "9:16"}}}), "1536x864"); // a tie
    // Without a width there is no shape to match, and the square is the answer.
    EXPECT_EQ(closest(0, 500, {any}), "1024x1024");
    EXPECT_EQ(closest(500, 500, {{.ratios = QStringList{"7:5"}}}), "none");
}

TEST(ImageFormats, HaveAShapeIfTheyNamePixels)
{
    EXPECT_DOUBLE_EQ(shapeOf("1536x1024").value(), 1.5);
    for (const char *size : {"auto", "16:9", "landscape_16_9", "1024", "1024x0", "0x1024", "1x2x3"})
        EXPECT_EQ(shapeOf(size), std::nullopt) << size;
}
