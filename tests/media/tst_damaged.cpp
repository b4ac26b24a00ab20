#include "media/inspect.h"
#include "media/thumbnail.h"
#include "support/media_files.h"
#include "support/waited.h"

#include <QColorSpace>
#include <QFile>
#include <QTemporaryDir>
#include <QtEndian>

#include <gtest/gtest.h>

// Files that people really have: cut off by a full disk, changed on their way, or made to do harm.
class Damaged : public testing::Test {
protected:
    QString write(const QString &name, const QByteArray &bytes) const
    {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
        return file.fileName();
    }

    static QByteArray contents(const QString &path)
    {
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        return file.readAll();
    }

    // As PNG wants it.
    static quint32 checksumOf(const QByteArray &bytes)
    {
        quint32 sum = ~0U;
        for (const char byte : bytes) {
            sum ^= quint8(byte);
            for (int bit = 0; bit < 8; ++bit)
                sum = sum >> 1 ^ (sum & 1 ? 0xedb88320 : 0);
        }
        return ~sum;
    }

    // How many of the two steps of an import go well.
    static int steps(const QString &file)
    {
        int done = 0;
        failureOf([&] {
            const MediaType type = inspect(file).type;
            ++done;
            EXPECT_FALSE(thumbnail(file, type).isEmpty());
            ++done;
        });
        return done;
    }

    QTemporaryDir folder;
};

TEST_F(Damaged, NothingOfAFileIsTakenForGranted)
{
    QStringList files;
    for (const char *name : {"a.png", "a.jpg", "a.webp", "a.heic", "a.avif", "a.tif", "a.gif", "a.bmp"})
        files << makePicture(folder.filePath(QLatin1String(name)));
    for (const char *name : {"a.mp4", "a.mov", "a.mkv", "a.webm", "a.avi"})
        files << makeClip(folder.filePath(QLatin1String(name)), {.seconds = 0.3});
    for (const char *name : {"a.mp3", "a.wav", "a.m4a", "a.aac", "a.aiff", "a.flac", "a.ogg"})
        files << makeSound(folder.filePath(QLatin1String(name)), {.seconds = 0.3});
    for (const QString &file : files) {
        const QByteArray whole = contents(file);
        const QString name = u"damaged."_s + file.section(u'.', -1);
        ASSERT_EQ(steps(write(name, whole)), 2) << file.toStdString();
        for (const qsizetype size : {qsizetype(0), qsizetype(3), qsizetype(20)})
            EXPECT_LT(steps(write(name, whole.left(size))), 2) << file.toStdString() << " cut to " << size;
        steps(write(name, whole.left(whole.size() / 2)));
        quint32 place = 7;
        for (int i = 0; i < 12; ++i) {
            QByteArray changed = whole;
            for (int j = 0; j < 8; ++j) {
                place = place * 1664525 + 1013904223;
                changed[qsizetype(place >> 8) % changed.size()] = char(place);
            }
            steps(write(name, changed));
        }
        EXPECT_EQ(steps(file), 2) << file.toStdString() << " after the damaged ones";
    }
}

TEST_F(Damaged, TheDiskIsNotBlamed)
{
    const QByteArray whole = contents(makeClip(folder.filePath(u"a.mkv"_s), {.seconds = 0.3}));
    EXPECT_EQ(failureOf([&] { inspect(write(u"cut.mkv"_s, whole.left(300))); }), u"This file could not be read.");
}

TEST_F(Damaged, AProfileForOtherColoursIsIgnored)
{
    const QByteArray profile = "ICC_PROFILE" + QByteArray::fromHex("000101") + QColorSpace(QColorSpace::AdobeRgb).iccProfile();
    const quint16 length = qToBigEndian(quint16(profile.size() + 2));
    const QByteArray block = "\xff\xe2" + QByteArray(reinterpret_cast<const char *>(&length), 2) + profile;
    const auto withProfile = [&](const QString &file) { return write(u"unfit.jpg"_s, contents(file).insert(2, block)); };

    const QString grey = folder.filePath(u"grey.jpg"_s);
    for (const int side : {64, 1600}) { // the larger one shrinks while it is decoded
        QImage picture(side, side, QImage::Format_Grayscale8);
        picture.fill(100);
        picture.save(grey);
        const QImage drawn = QImage::fromData(thumbnail(withProfile(grey), MediaType::image));
        EXPECT_NEAR(drawn.pixelColor(9, 9).green(), 100, 3) << side;
    }
    const QString print = withProfile(makePicture(folder.filePath(u"print.jpg"_s), {.cmyk = true}));
    EXPECT_EQ(steps(print), 2);
}

TEST_F(Damaged, APictureThatClaimsToBeEnormousIsNotDrawn)
{
    constexpr quint32 side = 60'000;
    const auto bytesOf = [](auto number) { return QByteArray(reinterpret_cast<const char *>(&number), sizeof number); };
    const QByteArray wide = bytesOf(qToBigEndian(side));
    const QByteArray wideLittle = bytesOf(qToLittleEndian(side));
    const auto enlarged = [&](const char *name, const QByteArray &before, qsizetype skipped, const QByteArray &size) {
        const QString path = makePicture(folder.filePath(QLatin1String(name)));
        QByteArray bytes = contents(path);
        bytes.replace(bytes.indexOf(before) + before.size() + skipped, 2 * size.size(), size + size);
        if (before == "IHDR")
            bytes.replace(bytes.indexOf(before) + 17, 4, bytesOf(qToBigEndian(checksumOf(bytes.mid(bytes.indexOf(before), 17)))));
        return write(QLatin1String(name), bytes);
    };
    for (const QString &file : {
             enlarged("a.png", "IHDR", 0, wide),
             enlarged("a.jpg", "\xff\xc0", 3, wide.right(2)),
             enlarged("a.bmp", "BM", 16, wideLittle),
         })
        EXPECT_EQ(failureOf([&] { thumbnail(file, MediaType::image); }), u"Thumbnail could not be created.")
            << file.toStdString();
}
