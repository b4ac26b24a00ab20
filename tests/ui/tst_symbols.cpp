#include "ui/symbols.h"
#include "ui/theme.h"

#include <QGlyphRun>
#include <QPainterPath>
#include <QRawFont>
#include <QTextLayout>

#include <gtest/gtest.h>

// A name without its picture would show as letters, or as nothing.
TEST(Symbols, EachNameGivesOneGlyph)
{
    const PeloraTheme theme(QDBusConnection(QStringLiteral("none")));
    const Symbols symbols;
    QFont font(symbols.fontFamily());
    font.setPixelSize(24);
    for (const SymbolPicture &picture : symbolPictures()) {
        QTextLayout layout(symbols.ligature(QLatin1String(picture.name)), font);
        layout.beginLayout();
        layout.createLine();
        layout.endLayout();
        const QList<QGlyphRun> runs = layout.glyphRuns();
        ASSERT_EQ(runs.size(), 1) << picture.name;
        ASSERT_EQ(runs[0].glyphIndexes().size(), 1) << picture.name;
        EXPECT_EQ(runs[0].rawFont().familyName(), symbols.fontFamily()) << picture.name;
        EXPECT_FALSE(runs[0].rawFont().pathForGlyph(runs[0].glyphIndexes()[0]).isEmpty()) << picture.name;
    }
}
