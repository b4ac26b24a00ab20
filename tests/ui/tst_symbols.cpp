#include "ui/symbols.h"

#include <gtest/gtest.h>

// A file that is missing, or that Qt can't read, would show as nothing or as a block.
TEST(Symbols, EachNameGivesAPicture)
{
    for (const SymbolPicture &picture : symbolPictures()) {
        const QImage image = drawSymbol(picture, 32, Qt::red);
        int inked = 0;
        for (int y = 0; y < image.height(); ++y) {
            for (int x = 0; x < image.width(); ++x)
                inked += qAlpha(image.pixel(x, y)) > 128 && qRed(image.pixel(x, y)) > 128;
        }
        EXPECT_GT(inked, 20) << picture.name;
        EXPECT_LT(inked, 32 * 32) << picture.name;
    }
}
