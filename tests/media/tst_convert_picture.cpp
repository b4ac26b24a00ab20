#include "base/files.h"
#include "media/engine.h"
#include "support/media_files.h"
#include "support/waited.h"

#include <QColorSpace>
#include <QTemporaryDir>
#include <QtEndian>

#include <gtest/gtest.h>

#include <array>

// Pictures that leave in another format.
class ConvertPicture : public testing::Test {
protected:
    static constexpr int any = std::numeric_limits<int>::max();

    QString path(const char *name) const { return folder.filePath(QString::fromUtf8(name)); }
    QImage converted(const QString &picture, PictureFormat format, int longestSide = any) const
    {
        const QString output = path("converted");
        Engine::convertPicture(picture, format, longestSide, output).waitForFinished();
        return QImage(output, format == PictureFormat::png ? "PNG" : "JPEG");
    }
    std::string refusalOf(const QString &picture) const
    {
        const std::string message = failureOf([&] {
            Engine::convertPicture(picture, PictureFormat::png, any, path("refused")).waitForFinished();
        }).toStdString();
        EXPECT_FALSE(QFile::exists(path("refused")));
        return message;
    }

    QTemporaryDir folder;
};

TEST_F(ConvertPicture, KeepsWhatIsSeenAndNothingElse)
{
    const QString turned = makePicture(path("turned.jpg"), {.size = {640, 480}, .orientation = 6});
    for (const PictureFormat format : {PictureFormat::png, PictureFormat::jpeg}) {
        const QImage small = converted(turned, format, 64);
        EXPECT_EQ(small.size(), QSize(48, 64));
        EXPECT_EQ(quartersOf(small), "brwg");
        EXPECT_EQ(converted(turned, format, 4096).size(), QSize(480, 640)); // never enlarged
    }

    // See-through parts stay so, or turn white.
    const QString seeThrough = makePicture(path("hole.png"), {.seeThrough = true});
    EXPECT_EQ(converted(seeThrough, PictureFormat::png).pixelColor(32, 24).alpha(), 0);
    EXPECT_GT(converted(seeThrough, PictureFormat::jpeg).pixelColor(32, 24).lightness(), 250);

    QImage secret(64, 48, QImage::Format_RGB32);
    secret.fill(QColor(0, 160, 0));
    secret.setColorSpace(QColorSpace::DisplayP3);
    secret.setText(u"parameters"_s, u"a private prompt"_s);
    ASSERT_TRUE(secret.save(path("secret.png")));
    const QImage png = converted(path("secret.png"), PictureFormat::png);
    EXPECT_EQ(png.colorSpace(), QColorSpace(QColorSpace::DisplayP3));
    EXPECT_EQ(png.pixelColor(9, 9), QColor(0, 160, 0));
    EXPECT_EQ(png.textKeys(), QStringList());
    const QImage jpeg = converted(path("secret.png"), PictureFormat::jpeg);
    EXPECT_FALSE(jpeg.colorSpace().isValid() && jpeg.colorSpace() != QColorSpace(QColorSpace::SRgb));
    EXPECT_GT(jpeg.pixelColor(9, 9).green(), 161); // the same green has another number there
    for (const char *name : {"secret.png", "converted"}) {
        const QByteArray bytes = Folder(folder.path()).read(QString::fromUtf8(name));
        EXPECT_EQ(bytes.contains("private"), name == std::string("secret.png"));
    }
}

TEST_F(ConvertPicture, RefusesWhatIsMoreThanOnePicture)
{
    const std::string refusal = "This image cannot be converted. Export Original to preserve animated or unsupported media.";
    const QStringList frames{u"-f"_s, u"lavfi"_s, u"-i"_s, u"testsrc=s=64x48:d=0.3:r=10"_s};
    for (const char *name : {"a.gif", "a.apng", "a.webp"}) {
        runFfmpeg(frames + QStringList{path(name)});
        EXPECT_EQ(refusalOf(path(name)), refusal) << name;
    }
    runFfmpeg(frames + QStringList{u"-frames:v"_s, u"1"_s, path("one.apng")});
    EXPECT_EQ(converted(path("one.apng"), PictureFormat::png).size(), QSize(64, 48));

    EXPECT_EQ(refusalOf(makeSound(path("a.wav"))), refusal);
    EXPECT_NE(refusalOf(path("missing.png")), "");

    ASSERT_TRUE(QFile::link(u"/dev/full"_s, path("refused")));
    EXPECT_EQ(refusalOf(path("one.apng")), FileError({}, ENOSPC).message().toStdString());
}

// What is missing would be blank in the copy, and the original may be deleted for it.
TEST_F(ConvertPicture, RefusesWhatIsNotAllThere)
{
    const Folder files(folder.path());
    const auto cut = [&](const char *name, double share) {
        const QByteArray bytes = files.read(QFileInfo(makePicture(path(name), {.size = {640, 480}})).fileName());
        files.write(QString::fromUtf8(name), bytes.first(qsizetype(double(bytes.size() - 2) * share)));
        return path(name);
    };
    EXPECT_EQ(refusalOf(cut("a.png", 0.6)), "Could not decode a.png.");
    for (const char *name : {"b.png", "b.jpg"}) // they lack an end that no pixel needs
        EXPECT_EQ(converted(cut(name, 1), PictureFormat::png).size(), QSize(640, 480)) << name;
}
