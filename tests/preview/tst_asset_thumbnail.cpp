/*
 * Shows a thumbnail in a window and judges it by the colours of its four quarters in a grab of
 * that window. Setting the url starts the loading, so checks poll until the expected quarters
 * appear; a single grab is used where the picture has to be there at once or must not change.
 */
#include "media/file_news.h"
#include "media/thumbnail_cache.h"
#include "support/media_files.h"
#include "ui/symbols.h"
#include "ui/view_test.h"

#include <QTemporaryDir>

namespace {

class Thumbnails : public ViewTest {
protected:
    // A thumbnail of 120 by 120 points in the corner of the window.
    void showThumbnail(const QByteArray &properties = {})
    {
        show("AssetThumbnail { width: 120; height: 120; Accessible.role: Accessible.Graphic; Accessible.name: "
             "'Picture';"
                + properties + "}",
            "import Pelora.Preview");
    }
    void setFile(const QString &file) const { hand().item(u"Picture"_s).setProperty("url", QUrl::fromLocalFile(file)); }
    QImage frame() const { return window->grabWindow().copy(0, 0, 120, 120); }
    // Its quarters, read like a page: r, g, b, w or ?.
    std::string quarters() const { return quartersOf(frame()); }
    std::string quartersSoon(const std::string &expected) const
    {
        // After a time-out it gives what is there, so that a failed check prints it.
        return soon([&] { return quarters() == expected; }) ? expected : quarters();
    }
    QString path(const QString &name) const { return folder.filePath(name); }

    QTemporaryDir folder;
};

} // namespace

TEST_F(Thumbnails, FillTheirPlaceOrFitIntoIt)
{
    showThumbnail();
    setFile(makePicture(path("wide.png"), {.size = {240, 120}}));
    EXPECT_EQ(quartersSoon("rgbw"), "rgbw");
    // Filling cuts 60 points off either side, so the top centre is where green begins. Fitted, the
    // picture is 60 high and starts at 30, which leaves the window's colour here.
    EXPECT_EQ(frame().pixelColor(60, 4), QColor(Qt::green));
    hand().item("Picture").setProperty("fit", true);
    EXPECT_EQ(frame().pixelColor(60, 4), theme.window());
    EXPECT_TRUE(soon([&] { return quartersOf(frame().copy(0, 30, 120, 60)) == "rgbw"; }));
}

TEST_F(Thumbnails, DrawWhatIsCachedInTheFirstFrame)
{
    const QString first = makePicture(path("first.png"));
    const QString second = makePicture(path("second.png"));
    showThumbnail();
    setFile(first);
    EXPECT_EQ(quartersSoon("rgbw"), "rgbw");
    ThumbnailCache::shared().image(second, {.size = {120, 120}});
    setFile(second);
    EXPECT_EQ(quarters(), "rgbw");
}

TEST_F(Thumbnails, WaitForAFileThatIsBeingWritten)
{
    showThumbnail();
    setFile(path("new.png"));
    // No news is told of this file: the thumbnail has to look again by itself.
    QTest::qWait(200);
    EXPECT_NE(quarters(), "rgbw");
    makePicture(path("new.png"));
    EXPECT_EQ(quartersSoon("rgbw"), "rgbw");
}

TEST_F(Thumbnails, ShowASymbolWhereThereIsNoPicture)
{
    showThumbnail("type: 'video'");
    const SymbolShape &symbol = *findItem<SymbolShape>(window->contentItem());
    EXPECT_EQ(symbol.name(), "film");
    EXPECT_TRUE(symbol.isVisible());
    setFile(path("missing.png"));
    // While a file is being looked for, no symbol shows; it comes back once the file is given up.
    EXPECT_FALSE(symbol.isVisible());
    // What came late for another file changes nothing.
    setFile(makePicture(path("there.png")));
    EXPECT_EQ(quartersSoon("rgbw"), "rgbw");
    QTest::qWait(200);
    EXPECT_EQ(quarters(), "rgbw");

    setFile(path("missing.png"));
    EXPECT_TRUE(soon([&] { return symbol.isVisible(); }));
}

TEST_F(Thumbnails, ShowAFileThatIsBackOrWasWrittenAnew)
{
    const auto bringBack = [&](const QString &file) {
        setFile(file);
        // The file is written after it was found missing, so that the picture can't come from the
        // first search.
        EXPECT_TRUE(soon([&] { return hand().item("Picture").property("missing").toBool(); }));
        makePicture(file);
    };
    showThumbnail();
    bringBack(path("on a disk.png"));
    Q_EMIT FileNews::shared().diskBack();
    EXPECT_EQ(quartersSoon("rgbw"), "rgbw");

    const QString file = path("picture.png");
    bringBack(file);
    FileNews::shared().tell(file);
    EXPECT_EQ(quartersSoon("rgbw"), "rgbw");

    // Turned upside down, the rows rg and bw change places. The url stays the same, so the news
    // has to replace the old picture.
    QImage(file).mirrored().save(file);
    FileNews::shared().tell(file);
    EXPECT_EQ(quartersSoon("bwrg"), "bwrg");
}
