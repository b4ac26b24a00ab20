#include "media/decoder/picture_reader.h"
#include "media/decoder/plain_png.h"
#include "media/foreign_file.h"
#include "support/media_files.h"

#include <QColorSpace>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

class PlainPng : public testing::Test {
protected:
    // The picture in a file that is written with these options of libvips.
    QString write(const QImage &picture, const char *options) const
    {
        const QString plain = folder.filePath(u"plain.png"_s), file = folder.filePath(u"a.png"_s);
        EXPECT_TRUE(picture.save(plain));
        EXPECT_EQ(QProcess::execute(u"vips"_s, {u"copy"_s, plain, file + QString::fromLatin1(options)}), 0);
        return file;
    }
    static QImage read(const QString &file) { return readPlainPng(ForeignFile(file)); }

    QTemporaryDir folder;
};

TEST_F(PlainPng, KeepsEveryPixelWhateverItsFilter)
{
    const QImage opaque = photo({301, 97}).convertToFormat(QImage::Format_RGB32);
    QImage clear = opaque.convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < clear.height(); ++y) {
        auto *row = reinterpret_cast<QRgb *>(clear.scanLine(y));
        for (int x = 0; x < clear.width(); ++x)
            row[x] = qRgba(qRed(row[x]), qGreen(row[x]), qBlue(row[x]), (x * y) & 255);
    }
    for (const char *options :
        {"[filter=none,strip]", "[filter=sub,strip]", "[filter=up,strip]", "[filter=avg,strip]", "[filter=paeth,strip]"}) {
        EXPECT_TRUE(read(write(opaque, options)).convertToFormat(opaque.format()) == opaque) << options;
        EXPECT_TRUE(read(write(clear, options)).convertToFormat(clear.format()) == clear) << options;
    }
}

TEST_F(PlainPng, LeavesOtherAndDamagedFilesToLibvips)
{
    QImage picture = photo({300, 200});
    EXPECT_TRUE(read(write(picture, "[interlace]")).isNull());
    EXPECT_TRUE(read(write(picture, "[palette]")).isNull());
    EXPECT_TRUE(read(makePicture(folder.filePath(u"deep.png"_s), {.bits = 16})).isNull());
    EXPECT_TRUE(read(makePicture(folder.filePath(u"a.jpg"_s))).isNull());
    picture.setColorSpace(QColorSpace::AdobeRgb);
    EXPECT_TRUE(read(write(picture, "")).isNull());

    const QString file = write(photo({300, 200}), "");
    QFile::resize(file, QFile(file).size() / 2);
    EXPECT_TRUE(read(file).isNull());
    EXPECT_EQ(readPicture(file, 300).size(), QSize(300, 200));
    for (const int length : {0, 7, 8, 20, 40}) {
        QFile::resize(file, length);
        EXPECT_TRUE(read(file).isNull()) << length;
    }
}
