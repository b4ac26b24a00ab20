/*
 * Checks how the result of an edit is laid into marked areas of its original, and how parts are
 * cut out of upright pictures. Most tests write an original and a result into a temporary folder,
 * let the engine write the whole picture, and decode that to compare pixels. They hold it to
 * leaving everything outside the areas untouched in many formats, to soft edges inside them, to
 * right blending of see-through colours, and to clear refusals. The helpers reuse fixed file
 * names, so each call replaces the file of the one before.
 */
#include "media/engine.h"
#include "media/media_process.h"
#include "media/operations.h"
#include "support/media_files.h"
#include "support/waited.h"

#include <QColorSpace>
#include <QFile>
#include <QImageReader>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <cmath>

// Results of edits that are laid back into the marked areas of a picture.
class Confine : public testing::Test {
protected:
    QString path(const char *name) const { return folder.filePath(QString::fromUtf8(name)); }

    // Uses a format with alpha only for a see-through colour. A second call overwrites the first
    // result, so use one before making the next.
    QString result(QSize size, const QColor &colour = Qt::red) const
    {
        QImage image(size, colour.alpha() < 255 ? QImage::Format_ARGB32 : QImage::Format_RGB32);
        image.fill(colour);
        EXPECT_TRUE(image.save(path("result.png")));
        return path("result.png");
    }

    // Upright, with the colours as they stand in the file.
    static QImage decoded(const QString &file)
    {
        // Turning by the orientation tag matters because areas are shares of the upright picture.
        // The conversion gives four bytes a pixel, which areSameOutside() counts on.
        QImageReader reader(file);
        reader.setAutoTransform(true);
        return reader.read().convertToFormat(QImage::Format_RGBA8888);
    }

    // An empty piece means that the result stands for the whole original; otherwise it stands for
    // that rectangle of it, while the areas remain shares of the whole.
    QImage confined(const QString &original, const QString &result, const QList<QRectF> &areas, QRect piece = {}) const
    {
        Engine::confine(original, result, areas, piece, path("whole.png")).waitForFinished();
        return decoded(path("whole.png"));
    }

    // Whether two pictures are the same but for a part.
    static bool areSameOutside(const QImage &a, const QImage &b, const QRect &part)
    {
        bool same = a.size() == b.size();
        const auto equal = [&](int y, int from, int to) {
            return std::memcmp(a.constScanLine(y) + from * 4, b.constScanLine(y) + from * 4, std::size_t(to - from) * 4) == 0;
        };
        for (int y = 0; same && y < a.height(); ++y) {
            const bool crosses = part.top() <= y && y <= part.bottom();
            // QRect::right() is the last column inside, hence the 1 to get to the first one
            // outside.
            same = crosses ? equal(y, 0, part.left()) && equal(y, part.right() + 1, a.width()) : equal(y, 0, a.width());
        }
        return same;
    }

    QTemporaryDir folder;
};

TEST_F(Confine, LeavesEveryByteOutsideTheAreas)
{
    // Noise makes a pixel that was shifted, smoothed or compressed again show up as a difference.
    // The fixed start gives the same bytes on each run.
    const auto noise = [](QSize size, QImage::Format format) {
        QImage image(size, format);
        quint32 state = 1;
        for (int y = 0; y < size.height(); ++y) {
            for (uchar *byte = image.scanLine(y); byte < image.scanLine(y) + image.bytesPerLine(); ++byte)
                *byte = uchar((state = state * 1664525 + 1013904223) >> 24);
        }
        return image;
    };
    const auto saved = [&](const char *name, QImage image, const QColorSpace &colours = {}) {
        image.setColorSpace(colours);
        // This text must not travel into the output; the test searches the finished file for
        // "unreleased".
        image.setText(u"parameters"_s, u"an unreleased idea"_s);
        EXPECT_TRUE(image.save(path(name)));
        return path(name);
    };
    const auto shown = [&](const QString &print) { // Qt takes CMYK for other colours
        Engine::convertPicture(print, PictureFormat::png, 400, print + ".png").waitForFinished();
        return print + ".png";
    };
    const QString print = makePicture(path("print.jpg"), {.size = {400, 300}, .cmyk = true}), bare = path("bare.jpg");
    // Stripping drops the colour profile, so the two prints differ in that alone. The test needs
    // the vips command and fails here without it.
    ASSERT_EQ(QProcess::execute("vips", {"copy", print, bare + "[strip]"}), 0);

    const QColor red(255, 0, 0);
    const struct {
        const char *what;
        QString original;
        QColor inside;
        // What the untouched part is compared with. It is the original itself unless the case
        // names another file, as the two CMYK ones do.
        QString seen = original;
    } cases[] = {
        {"a phone's photo", makePicture(path("photo.jpg"), {.size = {4200, 3000}, .orientation = 6}), red},
        {"a tall PNG", saved("tall.png", noise({700, 4500}, QImage::Format_RGB32)), red},
        {"16 bits", makePicture(path("deep.png"), {.size = {400, 300}, .bits = 16}), red},
        {"Display P3", saved("p3.png", noise({400, 300}, QImage::Format_RGB32), QColorSpace::DisplayP3), {234, 51, 34}},
        {"see-through", saved("clear.png", noise({400, 300}, QImage::Format_RGBA8888)), red},
        {"grey", saved("grey.png", noise({400, 300}, QImage::Format_Grayscale8)), red},
        {"BMP", saved("a.bmp", noise({401, 300}, QImage::Format_RGB32)), red},
        {"CMYK", print, red, shown(print)},
        {"CMYK without a profile", bare, red, shown(bare)},
    };
    for (const auto &[what, original, inside, seen] : cases) {
        SCOPED_TRACE(what);
        const QImage before = decoded(seen);
        const QSize size = before.size();
        // The result has half the original's sides, so it has to be enlarged to fit. For the
        // phone's photo that is 1500 × 2100 for an upright 3000 × 4200.
        const QImage after = confined(original, result(size / 2), {{0.25, 0.5, 0.25, 0.25}});
        // Rounds outwards to whole pixels: in the BMP, 401 wide, the area runs from 100.25 to
        // 200.5 and so takes columns 100 to 200. Pixels it touches only partly may change.
        const QRect area =
            QRectF(size.width() * 0.25, size.height() * 0.5, size.width() * 0.25, size.height() * 0.25).toAlignedRect();
        EXPECT_TRUE(areSameOutside(before, after, area));
        const QColor centre = after.pixelColor(area.center());
        // The centre is far from the soft edges, so it shows the result alone. In Display P3 the
        // plain red of the result has other numbers, 234, 51, 34, because the colour is converted
        // rather than its values copied.
        for (const auto channel : {&QColor::red, &QColor::green, &QColor::blue, &QColor::alpha})
            EXPECT_NEAR((centre.*channel)(), (inside.*channel)(), 1);

        QFile file(path("whole.png"));
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        EXPECT_FALSE(file.readAll().contains("unreleased"));
        // The output must keep the colour space, or the same bytes would be shown as other
        // colours.
        EXPECT_EQ(QImage(file.fileName()).colorSpace(), QImage(seen).colorSpace());
    }
}

TEST_F(Confine, BringsTheResultInSoftly)
{
    QImage black(900, 600, QImage::Format_RGB32); // that makes 4 steps
    black.fill(Qt::black);
    ASSERT_TRUE(black.save(path("black.png")));
    // The areas cover x 90 to 270, y 60 to 180, and x 180 to 360, y 120 to 240. They overlap, so
    // the edge of one lies inside the other.
    const QImage whole = confined(path("black.png"), result({450, 300}, Qt::white), {{0.1, 0.1, 0.2, 0.2}, {0.2, 0.2, 0.2, 0.2}});
    const auto shades = [&](int x, int y) {
        QList<int> row;
        for (int i = 0; i < 7; ++i)
            row.append(whole.pixelColor(x + i, y).red());
        return row;
    };
    // The fade lies wholly inside the area. Column 90, its first, is still the original; then the
    // result's share grows by a quarter a pixel, 64, 128, 191, until column 94 is all white. The
    // right edge mirrors this, with 269 as the last column.
    EXPECT_EQ(shades(89, 100), (QList{0, 0, 64, 128, 191, 255, 255}));
    EXPECT_EQ(shades(264, 100), (QList{255, 255, 191, 128, 64, 0, 0}));
    // At column 180 the second area starts with a share of 0, but the first is at full strength
    // there. The stronger share has to win, or a dark seam would run through the overlap.
    EXPECT_EQ(shades(178, 150), QList<int>(7, 255)) << "the second area begins inside the first";

    // A piece is small, and so are its steps. What the model made of the rest of it doesn't show.
    const QImage piece = confined(path("black.png"), result({512, 512}, Qt::white), {{0.1, 0.1, 0.2, 0.2}}, {50, 40, 300, 300});
    EXPECT_EQ(piece.pixelColor(90, 100).red(), 0);
    EXPECT_EQ(piece.pixelColor(91, 100).red(), 128);
    EXPECT_EQ(piece.pixelColor(92, 100).red(), 255);
    EXPECT_EQ(piece.pixelColor(60, 50).red(), 0);
}

TEST_F(Confine, LaysSeeThroughColoursAsTheyAreSeen)
{
    const QList<QRectF> all{{0, 0, 1, 1}};
    QImage picture(300, 300, QImage::Format_ARGB32);
    picture.fill(QColor(0, 0, 0, 0));
    ASSERT_TRUE(picture.save(path("clear.png")));
    // Half of white over nothing is a see-through white, not grey.
    EXPECT_EQ(confined(path("clear.png"), result({300, 300}, Qt::white), all).pixelColor(1, 150), QColor(255, 255, 255, 128));

    picture = QImage(300, 300, QImage::Format_RGB32);
    picture.fill(Qt::white);
    ASSERT_TRUE(picture.save(path("white.png")));
    // An alpha of 51 is a fifth, so black over white leaves 255 × 0.8 = 204. The middle is read
    // because no fade reaches it.
    const QColor seen = confined(path("white.png"), result({300, 300}, QColor(0, 0, 0, 51)), all).pixelColor(150, 150);
    EXPECT_EQ(seen, QColor(204, 204, 204));
}

TEST_F(Confine, RefusesWhatCannotBeLaidBack)
{
    const QString original = makePicture(path("a.png"), {.size = {300, 200}});
    const QList<QRectF> areas{{0.2, 0.2, 0.5, 0.5}};
    const auto refusal = [&](const QString &file, const QString &made, const QString &output) {
        return failureOf([&] { Engine::confine(file, made, areas, {}, output).waitForFinished(); });
    };
    // The original is 300 × 200. A result 309 wide is 3 % too wide and refused, while 308, about
    // 2.7 %, still passes: small differences are fitted in.
    EXPECT_EQ(refusal(original, result({309, 200}), path("b.png")).left(48), "The model changed the picture’s shape, so its wo");
    EXPECT_EQ(refusal(original, result({308, 200}), path("b.png")), "");

    QFile damaged(path("damaged.png"));
    // The signature marks the file as a PNG, but nothing readable follows. It is flushed because
    // the file stays open here while the engine reads it by its path.
    ASSERT_TRUE(damaged.open(QIODevice::WriteOnly) && damaged.write("\x89PNG\r\n\x1a\n and no more") > 0 && damaged.flush());
    EXPECT_TRUE(refusal(damaged.fileName(), result({300, 200}), path("c.png")).startsWith("The original can’t be read"));
    // A failed run must not leave a file that could be taken for a result.
    EXPECT_FALSE(QFile::exists(path("c.png")));

    // Under Linux, writes to /dev/full fail for lack of space. The link gives it a name that ends
    // in .png.
    ASSERT_TRUE(QFile::link("/dev/full", path("full.png"))); // which writing fills
    EXPECT_TRUE(refusal(original, result({300, 200}), path("full.png")).contains("full"));
}

TEST_F(Confine, TakesPartsOfUprightPictures)
{
    const auto part = [](const QString &file, QRect rect, int longest) {
        return MediaProcess::run<Operations::picturePart>({}, file, rect, longest).picture;
    };
    for (const char *name : {"a.jpg", "a.png", "a.bmp"}) {
        // Compares the text; two plain char pointers would be compared by address. Only the JPEG
        // is turned, so its 800 × 600 pixels stand upright as 600 × 800, and the rectangles count
        // in the upright picture.
        const bool turned = name == std::string("a.jpg");
        const QString file = makePicture(path(name), {.size = {800, 600}, .orientation = turned ? 6 : 1});
        const QSize size = turned ? QSize(600, 800) : QSize(800, 600);
        // The limit of 4096 is above both sides, and the picture must not be enlarged to reach it.
        const QImage whole = part(file, QRect({}, size), 4096);
        EXPECT_EQ(whole.size(), size);
        // Lies around the centre, so it holds a bit of each quarter and must show the same four as
        // the whole. A rectangle taken before turning would miss that. Its longer side of 200 is
        // brought down to 100, which makes it 100 × 50.
        const QRect middle(size.width() / 2 - 100, size.height() / 2 - 50, 200, 100);
        EXPECT_EQ(quartersOf(part(file, middle, 100)), quartersOf(whole)) << name;
        EXPECT_EQ(part(file, middle, 100).size(), QSize(100, 50));
    }
}
