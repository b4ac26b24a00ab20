/*
 * Runs inspect on real files made by the support code or by ffmpeg and checks the type, the size
 * as displayed, the duration and the MIME type it reports. Files it must not accept are checked by
 * the message of the error it throws. Each test works in a temporary folder of its own, and some
 * reuse files that they made a few lines earlier.
 */
#include "base/error.h"
#include "media/inspect.h"
#include "support/media_files.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <sys/stat.h>

class Inspect : public testing::Test {
protected:
    QString path(const char *name) const { return folder.filePath(QString::fromUtf8(name)); }

    std::string refusal(const QString &file) const
    {
        try {
            inspect(file);
            // Returned when nothing was thrown, so that a wrongly accepted file shows up in the
            // comparison. Errors of other types pass through and fail the test.
            return "accepted";
        } catch (const PeloraError &error) {
            return error.what();
        }
    }

    QTemporaryDir folder;
};

TEST_F(Inspect, KnowsPicturesByTheirContents)
{
    for (const char *name : {"a.png", "a.jpg", "a.webp", "a.heic", "a.avif", "a.tif", "a.gif", "a.bmp"}) {
        const MediaMetadata found = inspect(makePicture(path(name), {.size = {40, 30}}));
        EXPECT_EQ(found.type, MediaType::image) << name;
        EXPECT_EQ(QSize(int(found.width), int(found.height)), QSize(40, 30)) << name;
        EXPECT_EQ(found.duration, std::nullopt) << name;
        EXPECT_EQ(found.fileSize, QFile(path(name)).size()) << name;
        EXPECT_TRUE(found.mimeType.startsWith(u"image/")) << name;
    }
    // Whatever their name promises, brackets and all.
    for (const char *name : {"song.mp3", "plain", "cat[page=2].dat"}) {
        // Copies the PNG that the loop above made, so only the name differs.
        QFile::copy(path("a.png"), path(name));
        EXPECT_EQ(inspect(path(name)).type, MediaType::image) << name;
    }
    // The type comes from the contents, yet a name without an ending still gets the general MIME
    // type.
    EXPECT_EQ(inspect(path("plain")).mimeType, u"application/octet-stream"_s);
}

TEST_F(Inspect, ReportsSizesAsDisplayed)
{
    const QSize stored(40, 30);
    for (int orientation = 1; orientation <= 8; ++orientation) {
        const MediaMetadata found = inspect(makePicture(path("a.jpg"), {.size = stored, .orientation = orientation}));
        // Orientations 5 to 8 include a quarter turn, so 40 × 30 is shown as 30 × 40. The first
        // four only mirror or turn it upside down.
        EXPECT_EQ(QSize(int(found.width), int(found.height)), orientation < 5 ? stored : stored.transposed()) << orientation;
    }
    // The ending in capitals must still lead to the right MIME type.
    const MediaMetadata turned = inspect(makeClip(path("TURNED.MOV"), {.size = stored, .turned = 90}));
    EXPECT_EQ(turned.type, MediaType::video);
    EXPECT_EQ(QSize(int(turned.width), int(turned.height)), stored.transposed());
    EXPECT_EQ(turned.mimeType, u"video/quicktime"_s);
}

TEST_F(Inspect, MeasuresClipsAndSounds)
{
    for (const char *name : {"a.mp4", "a.mov", "a.m4v", "a.mkv", "a.webm", "a.avi"}) {
        const MediaMetadata found = inspect(makeClip(path(name), {.seconds = 0.5, .sound = false}));
        EXPECT_EQ(found.type, MediaType::video) << name;
        EXPECT_EQ(found.width, 64) << name;
        // A missing duration counts as 0, which lies outside the tolerance, so it fails the check
        // without throwing.
        EXPECT_NEAR(found.duration.value_or(0), 0.5, 0.05) << name;
    }
    for (const char *name : {"a.mp3", "a.wav", "a.m4a", "a.aac", "a.aiff", "a.flac", "a.caf", "a.ogg"}) {
        const MediaMetadata found = inspect(makeSound(path(name), {.seconds = 1.5}));
        EXPECT_EQ(found.type, MediaType::audio) << name;
        EXPECT_EQ(found.width, 0) << name;
        EXPECT_NEAR(found.duration.value_or(0), 1.5, 0.1) << name;
    }
}

TEST_F(Inspect, MeasuresWhatDoesNotSayItsLength)
{
    // As a browser records it.
    const QString clip = makeClip(path("a.webm"), {.seconds = 0.5});
    // In live mode the muxer writes no duration into the header, so the length has to be found
    // from the packets.
    runFfmpeg({u"-i"_s, clip, u"-c"_s, u"copy"_s, u"-live"_s, u"1"_s, path("live.webm")});
    EXPECT_NEAR(inspect(path("live.webm")).duration.value_or(0), 0.5, 0.05);

    // Either stream may end first, and the first packet needn't be at zero.
    for (const auto &[pictures, sound] : {std::pair(2.0, 0.5), std::pair(0.5, 2.0)}) {
        const QString sources = u"-f lavfi -i color=s=16x16:r=10:d=%1 -f lavfi -i sine=d=%2"_s.arg(pictures).arg(sound);
        // Times start at 7, so taking the last time for the length would give about 9 instead of
        // 2. The path is added after the split, so that a space in it can't break it in two.
        runFfmpeg((sources + u" -output_ts_offset 7 -live 1"_s).split(u' ') << path("uneven.webm"));
        EXPECT_NEAR(inspect(path("uneven.webm")).duration.value_or(0), 2, 0.05) << pictures;
    }
}

TEST_F(Inspect, MeasuresAClipWhoseLastPicturesStandLonger)
{
    // Of the 175 pictures, 0 to 49 and 174 are kept. Picture 49 thus stands from 1.96 to 6.96
    // seconds, and the last one adds 0.04. The tolerance of 0.01 is smaller than one picture, so
    // leaving out the last one's time would fail. The backslashes keep the commas from ending the
    // filter, and vfr keeps the gap from being filled.
    runFfmpeg(u"-f lavfi -i testsrc=r=25:d=7 -vf select=lt(n\\,50)+eq(n\\,174) -vsync vfr"_s.split(u' ') << path("a.mp4"));
    EXPECT_NEAR(inspect(path("a.mp4")).duration.value_or(0), 7, 0.01);
}

TEST_F(Inspect, ASoundWithACoverIsASound)
{
    for (const char *name : {"a.mp3", "a.m4a"}) {
        // FFmpeg presents an embedded cover as a video stream, so the mere presence of such a
        // stream must not make the file a video.
        const MediaMetadata found = inspect(makeSound(path(name), {.cover = true}));
        EXPECT_EQ(found.type, MediaType::audio) << name;
        EXPECT_EQ(found.width, 0) << name;
        EXPECT_EQ(found.height, 0) << name;
    }
}

TEST_F(Inspect, RefusesWhatIsNoMedia)
{
    QDir(folder.path()).mkdir(u"clip.mp4"_s);
    EXPECT_EQ(refusal(path("clip.mp4")), "Choose a media file, not a folder.");
    // Opening a pipe that nobody writes to would wait without end, so it has to be turned away
    // before it is opened.
    mkfifo(qPrintable(path("pipe.png")), 0600);
    EXPECT_EQ(refusal(path("pipe.png")), "Choose a media file, not a folder.");

    // The file closes when the lambda returns, so its bytes are on disk before inspect opens it.
    const auto write = [&](const char *name, const QByteArray &bytes) {
        QFile file(path(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
        return file.fileName();
    };
    // Formats of the libraries that are no business of a picture library, or could name other files.
    EXPECT_EQ(
        refusal(write("a.svg", "<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'/>")), "Unsupported media: a.svg");
    // Width, height and then the values: this is a matrix in the text format of libvips.
    EXPECT_EQ(refusal(write("a.txt", "2 1\n1 2\n")), "Unsupported media: a.txt");
    EXPECT_EQ(refusal(write("empty.png", "")), "Unsupported media: empty.png");
    // The signature and the start of the header chunk are there, but its fields are missing. It is
    // known as a picture and then fails to load, hence the other message.
    EXPECT_EQ(
        refusal(write("cut.png", QByteArray::fromHex("89504e470d0a1a0a0000000d49484452"))), "This image could not be read.");

    // The sound named by both lists exists and is good, so they are refused for what they are and
    // not because their target is missing.
    const QString sound = makeSound(path("a.wav"));
    EXPECT_EQ(
        refusal(write("list.mp4", "#EXTM3U\n#EXT-X-TARGETDURATION:9\n#EXTINF:9,\n" + sound.toUtf8() + "\n#EXT-X-ENDLIST\n")),
        "This file could not be read.");
    EXPECT_EQ(refusal(write("list.mp3", "ffconcat version 1.0\nfile a.wav\n")), "This file could not be read.");
    EXPECT_EQ(refusal(path("none.png")), "“none.png” is missing.");
}
