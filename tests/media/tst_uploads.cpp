#include "base/task.h"
#include "media/inspect.h"
#include "media/operations.h"
#include "media/thumbnail.h"
#include "media/uploads.h"
#include "model/file_types.h"
#include "support/media_files.h"
#include "support/waited.h"

#include <QColorSpace>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

class Uploads : public testing::Test {
protected:
    QString path(const char *name) const { return folder.filePath(QString::fromUtf8(name)); }

    QString write(const char *name, const QByteArray &bytes) const
    {
        QFile file(path(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
        return file.fileName();
    }

    // What a server finds in an upload.
    MediaMetadata received(const PreparedReference &reference, const char *name) const
    {
        return inspect(write(name, reference.data));
    }

    // Noise can't be packed.
    QString noise(const char *name, QSize size) const
    {
        QImage image(size, QImage::Format_RGB32);
        quint32 state = 1;
        for (int y = 0; y < size.height(); ++y) {
            auto *row = reinterpret_cast<QRgb *>(image.scanLine(y));
            std::generate_n(row, size.width(), [&] { return state = state * 1664525 + 1013904223; });
        }
        EXPECT_TRUE(image.save(path(name)));
        return path(name);
    }

    QTemporaryDir folder;
};

static QByteArray png(const QString &file)
{
    return ProviderHTTP::compact({file}, std::numeric_limits<qint64>::max()).data;
}

TEST_F(Uploads, PicturesArePngUprightAndOfBoundedSize)
{
    const auto size = [](const QString &file) { return QImage::fromData(png(file), "PNG").size(); };
    EXPECT_EQ(size(makePicture(path("a.png"), {.size = {1024, 1024}})), QSize(1024, 1024));
    EXPECT_EQ(size(makePicture(path("a.jpg"), {.size = {6000, 3000}})), QSize(4096, 2048));
    EXPECT_EQ(size(makePicture(path("a.jpg"), {.size = {60, 30}, .orientation = 6})), QSize(30, 60));

    const QImage clear = QImage::fromData(png(makePicture(path("clear.webp"), {.seeThrough = true})), "PNG");
    EXPECT_EQ(clear.pixelColor(32, 24).alpha(), 0);

    const QString refusal = u"Cannot read a reference image."_s;
    for (const QString &file : {makeSound(path("a.wav")), makeClip(path("a.mp4")), path("missing.png")})
        EXPECT_EQ(failureOf([&] { png(file); }), refusal) << file.toStdString();
}

TEST_F(Uploads, PicturesKeepTheirColoursAndNothingElse)
{
    QImage picture(8, 8, QImage::Format_RGB32);
    picture.fill(QColor(200, 100, 100));
    picture.setColorSpace(QColorSpace::DisplayP3);
    picture.setText(u"parameters"_s, u"an unreleased idea"_s);
    ASSERT_TRUE(picture.save(path("a.png")));
    const QByteArray sent = png(path("a.png"));
    EXPECT_FALSE(sent.contains("unreleased"));
    const QImage received = QImage::fromData(sent, "PNG");
    EXPECT_EQ(received.colorSpace().primaries(), QColorSpace::Primaries::DciP3D65);
    EXPECT_EQ(received.pixelColor(4, 4), QColor(200, 100, 100));

    // Views show them in the screen's usual colours.
    picture.convertToColorSpace(QColorSpace::SRgb);
    const QColor shown = QImage::fromData(thumbnail(path("a.png"), MediaType::image), "JPEG").pixelColor(4, 4);
    EXPECT_NEAR(shown.red(), picture.pixelColor(4, 4).red(), 3);
    EXPECT_NEAR(shown.green(), picture.pixelColor(4, 4).green(), 3);
}

TEST_F(Uploads, APictureOverTheLimitIsAJpegOnWhite)
{
    const ReferenceInput picture{makePicture(path("a.png"), {.seeThrough = true})};
    const PreparedReference png = ProviderHTTP::prepared(picture);
    EXPECT_EQ(png.type, u"image/png");
    EXPECT_EQ(ProviderHTTP::compact(picture, png.data.size()), png);
    const PreparedReference jpeg = ProviderHTTP::compact(picture, png.data.size() / 2);
    EXPECT_EQ(jpeg.type, u"image/jpeg");
    EXPECT_GT(QImage::fromData(jpeg.data, "JPEG").pixelColor(32, 24).green(), 250);

    EXPECT_EQ(ProviderHTTP::prepared({noise("noise.png", {2000, 1500})}).type, u"image/jpeg");
}

TEST_F(Uploads, APictureIsPackedTightlyOnlyWhereThatMakesItFit)
{
    const QString file = path("landscape.png");
    ASSERT_TRUE(landscape(1, {800, 600}).save(file));
    const PreparedReference quick = ProviderHTTP::compact({file}, 8 << 20);
    const PreparedReference tight = ProviderHTTP::compact({file}, quick.data.size() - 1);
    EXPECT_EQ(tight.type, u"image/png");
    EXPECT_LT(tight.data.size(), quick.data.size());
    EXPECT_EQ(QImage::fromData(tight.data), QImage::fromData(quick.data));
}

TEST_F(Uploads, AFileIsPreparedOnceForAllWhoSendIt)
{
    const QString file = makePicture(path("a.png"));
    const auto prepare = [&] { return ProviderHTTP::prepared({file}); };
    QFuture<PreparedReference> both[] = {onWorker(prepare), onWorker(prepare)};
    const PreparedReference first = both[0].result();
    EXPECT_EQ(both[1].result().data.constData(), first.data.constData()); // the same memory
    EXPECT_EQ(prepare().data.constData(), first.data.constData());

    makePicture(file, {.size = {20, 10}});
    EXPECT_EQ(QImage::fromData(prepare().data).size(), QSize(20, 10));
}

TEST_F(Uploads, SoundsAreMp3AsTheyAreOrWav)
{
    QFile mp3(makeSound(path("a.MP3")));
    ASSERT_TRUE(mp3.open(QIODevice::ReadOnly));
    EXPECT_EQ(ProviderHTTP::prepared({mp3.fileName()}), (PreparedReference{mp3.readAll(), u"audio/mpeg"_s}));

    for (const char *name : {"a.wav", "a.m4a", "a.aac", "a.aiff", "a.flac", "a.caf"}) {
        const PreparedReference wav = ProviderHTTP::prepared({makeSound(path(name), {.rate = 22'050, .channels = 2})});
        EXPECT_EQ(wav.type, u"audio/wav") << name;
        EXPECT_NEAR(double(wav.data.size()), 44 + 22'050 * 2 * 2, 10'000) << name;
        // Form, channels, rate, bits.
        EXPECT_EQ(wav.data.mid(20, 8).toHex(), QByteArray("0100020022560000")) << name;
        EXPECT_EQ(wav.data.mid(34, 2).toHex(), QByteArray("1000")) << name;
        EXPECT_NEAR(received(wav, "received.wav").duration.value_or(0), 1, 0.1) << name;
    }
}

TEST_F(Uploads, EveryClipAndSoundThatCanBeImportedCanBeSent)
{
    // The ffmpeg command knows some by another name only, and can't encode AMR.
    const QMap<QString, QString> formats{{"qt", "mov"}, {"3gp", "mp4"}, {"3g2", "mp4"}};
    QStringList extensions = mediaExtensions();
    extensions.removeIf([](const QString &extension) { return fileType(extension)->kind == MediaType::image; });
    QStringList arguments{"-f", "lavfi", "-i", "testsrc=s=64x48:d=1,format=yuv420p", "-f", "lavfi", "-i", "sine=d=1"};
    for (const QString &extension : extensions) {
        if (formats.contains(extension))
            arguments << "-f" << formats[extension];
        if (extension != u"amr")
            arguments << (fileType(extension)->kind == MediaType::audio ? "-vn" : "-sn")
                      << folder.filePath("source." + extension);
    }
    runFfmpeg(arguments);
    write("source.amr", "#!AMR\n" + ('\x3c' + QByteArray(31, 0)).repeated(50));

    for (const QString &extension : extensions) {
        SCOPED_TRACE(extension.toStdString());
        const PreparedReference sent = ProviderHTTP::prepared({folder.filePath("source." + extension)});
        const MediaMetadata found = received(sent, qPrintable("received." + sent.extension()));
        EXPECT_EQ(found.type, fileType(extension)->kind);
        EXPECT_NEAR(found.duration.value_or(0), 1, 0.2);
    }
}

TEST_F(Uploads, LongSoundsAreRefusedAtOnce)
{
    // Ten minutes of two channels pack into little, and are over 100 MB as WAV.
    const QString silence = path("a.flac");
    runFfmpeg({u"-f"_s, u"lavfi"_s, u"-i"_s, u"anullsrc=r=44100:cl=stereo:d=600"_s, silence});
    const QString refusal = u"This sound is too long to send. Trim it first."_s;
    EXPECT_EQ(failureOf([&] { ProviderHTTP::prepared({silence}); }), refusal);

    QFile mp3(path("a.mp3"));
    ASSERT_TRUE(mp3.open(QIODevice::WriteOnly) && mp3.resize((48 << 20) + 1));
    EXPECT_EQ(failureOf([&] { ProviderHTTP::prepared({mp3.fileName()}); }), refusal);
    ASSERT_TRUE(mp3.resize(48 << 20));
    EXPECT_EQ(ProviderHTTP::prepared({mp3.fileName()}).data.size(), 48 << 20);
}

TEST_F(Uploads, ClipsAreMp4Within1280By720)
{
    struct Row {
        const char *name;
        ClipLook look;
        QSize sent;
        const char *shown = "rgbw";
    };
    for (const Row &row : {
             Row{"a.mp4", {.size = {64, 48}}, {64, 48}},
             Row{"b.mov", {.size = {1920, 1080}}, {1280, 720}},
             Row{"portrait.m4v", {.size = {1080, 1920}}, {404, 720}},
             Row{"turned.mov", {.size = {64, 48}, .turned = 90}, {48, 64}, "brwg"},
             Row{"odd.MP4", {.size = {63, 47}, .sound = false}, {62, 46}},
         }) {
        const PreparedReference clip = ProviderHTTP::prepared({makeClip(path(row.name), row.look)});
        EXPECT_EQ(clip.type, u"video/mp4") << row.name;
        const MediaMetadata found = received(clip, "received.mp4");
        EXPECT_EQ(QSize(int(found.width), int(found.height)), row.sent) << row.name;
        EXPECT_NEAR(found.duration.value_or(0), 1, 0.1) << row.name;
        EXPECT_EQ(quartersOf(QImage::fromData(thumbnail(path("received.mp4"), MediaType::video))), row.shown) << row.name;
        EXPECT_EQ(failureOf([&] { ProviderHTTP::soundTrack(path("received.mp4")); }).isEmpty(), row.look.sound) << row.name;
    }
    EXPECT_EQ(failureOf([&] { ProviderHTTP::prepared({makeSound(path("sound.mp4"))}); }), u"This clip cannot be sent.");
    // Copied or encoded anew, it has to fit.
    for (const char *name : {"a.mp4", "turned.mov"})
        EXPECT_EQ(failureOf([&] { Operations::clip(path(name), 5000); }), u"This clip is too long to send. Trim it first.")
            << name;
}

TEST_F(Uploads, TheSoundOfAClipIsM4a)
{
    for (const char *name : {"a.mp4", "a.mkv", "a.webm"}) { // AAC, which is copied, and others
        const QByteArray sound = ProviderHTTP::soundTrack(makeClip(path(name)));
        const MediaMetadata found = inspect(write("a.m4a", sound));
        EXPECT_EQ(found.type, MediaType::audio) << name;
        EXPECT_EQ(found.width, 0) << name;
        EXPECT_NEAR(found.duration.value_or(0), 1, 0.1) << name;
        EXPECT_EQ(sound.mid(4, 8), "ftypM4A ") << name;
    }
    const QString mute = makeClip(path("mute.mp4"), {.sound = false});
    EXPECT_EQ(failureOf([&] { ProviderHTTP::soundTrack(mute); }), u"The model gave back the clip with no sound in it.");
}
