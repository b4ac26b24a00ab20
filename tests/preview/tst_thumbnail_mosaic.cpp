#include "support/media_files.h"
#include "ui/view_test.h"

#include <QTemporaryDir>

namespace {

class Mosaics : public ViewTest {
protected:
    Mosaics()
    {
        for (const QColor color : {Qt::red, Qt::green, Qt::blue, Qt::white}) {
            QImage picture(8, 8, QImage::Format_RGB32);
            picture.fill(color);
            const QString path = folder.filePath(u"%1.png"_s.arg(colors.size()));
            picture.save(path);
            colors.append(QUrl::fromLocalFile(path));
        }
    }
    // What the quarters show, read like a page: r, g, b, w or ?.
    std::string shows(const QList<QUrl> &urls, const std::string &expected) const
    {
        hand().item(u"Pictures"_s).setProperty("urls", QVariant::fromValue(urls));
        const auto quarters = [&] { return quartersOf(window->grabWindow().copy(0, 0, 120, 120)); };
        return soon([&] { return quarters() == expected; }) ? expected : quarters();
    }

    QTemporaryDir folder;
    QList<QUrl> colors;
};

} // namespace

TEST_F(Mosaics, ArrangeAsManyPicturesAsThereAre)
{
    show("ThumbnailMosaic { width: 120; height: 120; Accessible.role: Accessible.Graphic; Accessible.name: 'Pictures' }",
        "import Pelora.Preview");
    EXPECT_EQ(shows(colors.mid(1, 1), "gggg"), "gggg");
    EXPECT_EQ(shows(colors.first(2), "rgrg"), "rgrg");
    EXPECT_EQ(shows(colors.first(3), "rgrb"), "rgrb");
    EXPECT_EQ(shows(colors, "rgbw"), "rgbw");
    EXPECT_FALSE(hand().shows(u"+0"_s));
    EXPECT_EQ(shows(colors + colors.first(3), "rgbw"), "rgbw");
    EXPECT_TRUE(hand().shows(u"+3"_s));
}

TEST_F(Mosaics, OrStandInARow)
{
    show("ThumbnailRow { width: 120; height: 120; surroundings: 'black'; Accessible.role: Accessible.Graphic;"
         "Accessible.name: 'Pictures'; urls: [] }",
        "import Pelora.Preview");
    EXPECT_EQ(shows(colors.first(2), "rgrg"), "rgrg");
    EXPECT_EQ(shows(colors.mid(2, 1), "bbbb"), "bbbb");
}
