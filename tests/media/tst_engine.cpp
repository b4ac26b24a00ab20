#include "base/files.h"
#include "base/task.h"
#include "media/decoder/timeline_pictures.h"
#include "media/decoder/timeline_sound.h"
#include "media/engine.h"
#include "media/thumbnail.h"
#include "media/uploads.h"
#include "support/media_files.h"
#include "support/waited.h"

#include <QDir>
#include <QPainter>
#include <QProcess>
#include <QTemporaryDir>
#include <QtEndian>

#include <gtest/gtest.h>
#include <malloc.h>

#include <cmath>

using namespace std::chrono_literals;

// What the engine writes is judged by the ffmpeg and ffprobe commands.
class Engines : public testing::Test {
protected:
    using Numbers = std::vector<int>;

    QString path(const QString &name) const { return folder.filePath(name); }

    QString make(const QString &name, const QString &arguments) const
    {
        runFfmpeg(arguments.split(u' ', Qt::SkipEmptyParts) << path(name));
        return path(name);
    }

    // Each frame is a grey that tells its number, up to 50.
    static QString numbered(int frames, const QString &rate, const QString &size = "64x48", const QString &filters = {})
    {
        return QString("-f lavfi -i color=s=%1:r=%2,format=yuv444p,trim=end_frame=%3,geq=20+4*N:128:128%4 ")
            .arg(size, rate, QString::number(frames), filters);
    }
    static int numberOfGrey(int grey) { return int(std::lround((grey * 219 / 255. + 16 - 20) / 4)); }
    static Numbers range(int first, int last)
    {
        Numbers numbers(std::size_t(last - first + 1));
        std::iota(numbers.begin(), numbers.end(), first);
        return numbers;
    }

    // Silence, and then a tone.
    static QString toneFrom(double start, double seconds, int rate = 48'000)
    {
        return QString("-f lavfi -i aevalsrc=0.5*cos(3000*(t-%1))*gte(t\\,%1):s=%2:d=%3 ").arg(start).arg(rate).arg(seconds);
    }

    static QByteArray contents(const QString &path)
    {
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        return file.readAll();
    }
    QString write(const QString &name, const QByteArray &bytes) const
    {
        QFile file(path(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
        return file.fileName();
    }

    QList<QImage> framesIn(const QString &file, QSize size) const
    {
        const QByteArray bytes = contents(make("frames", "-i " + file + " -vsync passthrough -pix_fmt bgra -f rawvideo"));
        QList<QImage> frames;
        for (qsizetype at = 0; at < bytes.size(); at += size.width() * size.height() * 4)
            frames << QImage(
                reinterpret_cast<const uchar *>(bytes.data() + at), size.width(), size.height(), QImage::Format_RGB32)
                          .copy();
        return frames;
    }
    static Numbers numbersOf(const QList<QImage> &frames)
    {
        Numbers numbers;
        for (const QImage &frame : frames)
            numbers.push_back(numberOfGrey(qGreen(frame.pixel(frame.rect().center()))));
        return numbers;
    }

    // Of the first channel.
    std::vector<float> samplesIn(const QString &file) const
    {
        const QByteArray bytes = contents(make("samples", "-i " + file + " -af pan=mono|c0=c0 -f f32le"));
        const auto *first = reinterpret_cast<const float *>(bytes.data());
        return {first, first + bytes.size() / 4};
    }
    static double onsetIn(const std::vector<float> &samples, int rate, double after = 0)
    {
        const auto loud =
            std::find_if(samples.begin() + int(after * rate), samples.end(), [](float x) { return std::abs(x) > 0.2; });
        return double(loud - samples.begin()) / rate;
    }

    static std::string probed(const QString &file, const QString &entries)
    {
        QProcess ffprobe;
        ffprobe.start("ffprobe", {"-v", "error", "-of", "csv=p=0", "-show_entries", entries, file});
        ffprobe.waitForFinished(-1);
        return ffprobe.readAll().simplified().toStdString();
    }

    static MediaFacts factsOf(const QString &file) { return Engine::probe(file).result(); }
    static Timeline whole(const QString &file) { return timelineOf(file, factsOf(file)); }
    QString rendered(const Timeline &timeline) const
    {
        Engine::renderClip(timeline, output).waitForFinished();
        return output;
    }

    // The clips one after another, each overlapping the one before.
    static Timeline joined(const QStringList &files, int frameRate, MediaTime overlap = {})
    {
        Timeline timeline{.length = overlap, .size = factsOf(files.first()).size, .frameRate = frameRate};
        for (const QString &file : files) {
            const MediaFacts facts = factsOf(file);
            timeline.pictures.append({file, 0s, facts.length, timeline.length - overlap});
            if (facts.hasSound)
                timeline.sounds.append({file, 0s, facts.length, timeline.length - overlap});
            timeline.length = timeline.pictures.last().end();
        }
        return timeline;
    }

    QTemporaryDir folder;
    const QString output = path("output");
    const QString h264 = "-pix_fmt yuv420p -crf 10 ";
};

TEST_F(Engines, SeeksAreExactToTheFrame)
{
    struct Row {
        const char *name;
        int rate;
        QString coding;
    };
    for (const Row &row : {
             Row{"a.mp4", 30, h264 + "-g 12 -sc_threshold 0 -x264-params b-adapt=0"},
             Row{"open.mov", 24, h264 + "-g 12 -sc_threshold 0 -x264-params b-adapt=0:open-gop=1"},
             Row{"a.mkv", 30, h264 + "-g 12 -c:a aac"}, // in milliseconds, and its sound begins early
             Row{"a.webm", 30, "-pix_fmt yuv420p -lossless 1 -g 12 -cpu-used 8 -c:a libvorbis"},
             Row{"a.ts", 25, h264 + "-g 12 -c:v libx264"},
             Row{"a.mpg", 25, "-q:v 1 -bf 2"},
             Row{"a.avi", 25, "-q:v 1 -c:a pcm_s16le"},
         }) {
        SCOPED_TRACE(row.name);
        const QString file = make(row.name, numbered(50, QString::number(row.rate)) + toneFrom(1, 1.5) + row.coding);
        const MediaFacts facts = factsOf(file);
        EXPECT_NEAR(secondsOf(facts.length), 50. / row.rate, 0.045);
        EXPECT_NEAR(facts.frameRate, row.rate, 0.01);
        TimelinePictures pictures(timelineOf(file, facts), AV_PIX_FMT_BGRA, {32, 24}, PictureConverter::Quality::Best);
        const auto shown = [&] { return numbersOf({imageOf(pictures.picture())}).front(); };
        for (const int number : {37, 0, 49, 23, 24, 11, 12, 1, 47}) {
            for (const MediaTime into : {MediaTime(), MediaTime(30ms)}) {
                pictures.seek(mediaTime(number, row.rate) + into);
                EXPECT_NEAR(secondsOf(pictures.next().value()), double(number) / row.rate, 0.001);
                EXPECT_EQ(shown(), number);
            }
        }
        pictures.seek(1h);
        ASSERT_TRUE(pictures.next());
        EXPECT_EQ(shown(), 49);
        EXPECT_FALSE(pictures.next());

        pictures.seek(mediaTime(20, row.rate));
        Numbers rest;
        while (pictures.next())
            rest.push_back(shown());
        EXPECT_EQ(rest, range(20, 49));

        TimelineSound sound(timelineOf(file, facts), 48'000, 1);
        sound.seek(700ms);
        std::vector<float> samples(24'000);
        sound.read(samples);
        EXPECT_NEAR(onsetIn(samples, 48'000), 0.3, 0.003);
    }
}

TEST_F(Engines, SoundsAreMeasuredAndSoughtToTheSample)
{
    for (const char *name : {"a.wav", "a.flac", "a.mp3", "a.m4a", "a.ogg", "a.opus"}) {
        SCOPED_TRACE(name);
        const Timeline timeline = whole(make(name, toneFrom(3, 3.5)));
        EXPECT_EQ(nearestCount(timeline.length, 48'000), 168'000);
        TimelineSound sound(timeline, 48'000, 1);
        for (const double from : {2.5, 0.0, 2.9}) {
            sound.seek(mediaTime(from));
            std::vector<float> samples(200'000);
            EXPECT_EQ(sound.read(samples).size(), std::lround((3.5 - from) * 48'000));
            EXPECT_NEAR(onsetIn(samples, 48'000), 3 - from, 3. / 48'000) << from;
        }
    }
    // The header of a plain sound may promise more than there is.
    const QByteArray mp3 = contents(path("a.mp3"));
    EXPECT_NEAR(secondsOf(factsOf(write("a.mp3", mp3.left(mp3.size() / 2))).length), 1.75, 0.1);
}

TEST_F(Engines, PiecesAreShapedAndAddedUp)
{
    const QString mono = make("mono.wav", "-f lavfi -i aevalsrc=0.8:s=8000:d=1 -c:a pcm_f32le");
    const QString six = make("six.wav", "-f lavfi -i aevalsrc=0.5|0.25|1|1|1|1:s=16000:d=1 -c:a pcm_f32le");
    const Timeline timeline{
        .sounds = {{mono, 0s, 1s, 0s, 250ms, 500ms}, {six, 250ms, 2s, 500ms}, {mono, 0s, 1s, 2s, 0s, 0s, 0.5F}},
        .length = 2500ms};
    TimelineSound sound(timeline, 8000, 2, SoundConverter::Surround::FirstTwo);
    std::vector<float> mix;
    for (std::array<float, 666> block;;) {
        const std::span<float> read = sound.read(block);
        if (read.empty())
            break;
        mix.insert(mix.end(), read.begin(), read.end());
    }
    ASSERT_EQ(mix.size(), 2 * 20'000);
    for (const auto &[sample, left, right] :
        std::vector<std::tuple<std::size_t, double, double>>{{0, 0, 0}, {1000, 0.4, 0.4}, {3999, 0.8, 0.8}, {4000, 1.3, 1.05},
            {6000, 0.9, 0.65}, {8000, 0.5, 0.25}, {10'100, 0, 0}, {15'999, 0, 0}, {16'000, 0.4, 0.4}, {19'999, 0.4, 0.4}}) {
        EXPECT_NEAR(mix[2 * sample], left, 1e-4) << sample;
        EXPECT_NEAR(mix[2 * sample + 1], right, 1e-4) << sample;
    }
}

TEST_F(Engines, AClipsSoundKeepsItsGapsAndItsCentre)
{
    // Half a second of its packets is missing, and the tone is on the channel for speech alone.
    const QString filters = "-af aselect=not(between(t\\,0.25\\,0.75)),pan=5.1|FC=c0 ";
    const QString clip = make("a.mkv", numbered(50, "25") + toneFrom(1, 2) + filters + h264 + "-c:a pcm_s16le");
    TimelineSound sound(whole(clip), 44'100, 2);
    std::vector<float> samples(2 * 2 * 44'100);
    sound.read(samples);
    for (float &sample : samples)
        sample *= 2;
    EXPECT_NEAR(onsetIn(samples, 2 * 44'100), 1, 0.002);
}

TEST_F(Engines, ASoundHasTheBestFormOfItsPiecesAndTheirExactLength)
{
    const QString mono = make("mono.mp3", toneFrom(0.25, 1, 44'100));
    const QString stereo = make("stereo.m4a", toneFrom(0.5, 1) + "-ac 2");
    const QString fine = make("fine.wav", toneFrom(0, 1, 192'000));
    const auto form = [&](const QList<SoundPiece> &pieces) {
        Engine::renderSound(pieces, output).waitForFinished();
        return probed(output, "stream=codec_name,sample_rate,channels,duration_ts");
    };
    EXPECT_EQ(form({{mono, 100ms, 300ms}}), "aac,44100,1,8820");
    EXPECT_EQ(factsOf(output).length, 200ms);
    EXPECT_NEAR(onsetIn(samplesIn(output), 44'100), 0.15, 0.001);

    EXPECT_EQ(form({{stereo, 0s, 1s}, {mono, 0s, 1s, 1300ms}}), "aac,48000,2,110400");
    EXPECT_NEAR(onsetIn(samplesIn(output), 48'000, 1.1), 1.55, 0.001);

    // The file ends after a third of the piece: each fade gets half a second of it.
    EXPECT_EQ(form({{fine, 0s, 3s, 0s, 2s, 2s}}), "aac,96000,1,288000");
    const std::vector<float> samples = samplesIn(output);
    for (const auto &[time, level] : {std::pair(0.25, 0.25), {0.5, 0.5}, {0.75, 0.25}, {1.5, 0.0}})
        EXPECT_NEAR(*std::max_element(&samples[std::size_t(time * 96'000) - 200], &samples[std::size_t(time * 96'000) + 200]),
            level, 0.02);

    EXPECT_NO_THROW(form({}));
}

TEST_F(Engines, ATrimKeepsTheFramesAndTheSoundBetweenItsTimes)
{
    struct Row {
        const char *name;
        QString making;
        QSize size;
        Numbers frames;
    };
    for (const Row &row :
        {
            Row{"a.mp4", numbered(50, "25") + toneFrom(1, 2) + h264, {64, 48}, range(12, 37)},
            Row{"odd.mkv", numbered(50, "25", "63x47") + toneFrom(1, 2) + "-crf 10 -c:a flac", {64, 48}, range(12, 37)},
            Row{"wide.mp4", numbered(50, "25", "48x48", ",setsar=2") + toneFrom(1, 2) + h264, {96, 48}, range(12, 37)},
            Row{"uneven.mp4", numbered(50, "25", "64x48", ",select=lt(n\\,15)+gt(n\\,33)") + toneFrom(1, 2) + h264 + "-vsync vfr",
                {64, 48}, {12, 13, 14, 34, 35, 36, 37}},
        }) {
        SCOPED_TRACE(row.name);
        const QString file = make(row.name, row.making);
        const QByteArray before = contents(file);
        rendered(timelineOf(file, factsOf(file), 500ms, 1500ms));
        EXPECT_EQ(numbersOf(framesIn(output, row.size)), row.frames);
        EXPECT_NEAR(onsetIn(samplesIn(output), 48'000), 0.5, 0.001);
        const MediaFacts facts = factsOf(output);
        EXPECT_EQ(facts.length, 1s);
        EXPECT_EQ(facts.size, row.size);
        if (row.frames.size() > 20) {
            EXPECT_NEAR(facts.frameRate, 25, 0.01);
        }
        EXPECT_EQ(contents(file), before);
    }
    EXPECT_EQ(probed(output, "stream=codec_name,profile,pix_fmt,color_space"), "h264,High,yuv420p,bt709 aac,LC");
    EXPECT_LT(contents(output).indexOf("moov"), contents(output).indexOf("mdat"));

    rendered(timelineOf(path("a.mp4"), {.hasPictures = true, .size = {64, 48}}, 500ms, 1510ms));
    EXPECT_EQ(probed(output, "format=nb_streams"), "1");
    // As the file's head has it: not every version of ffprobe tells that.
    const QByteArray head = contents(output).mid(contents(output).indexOf("mvhd"), 24);
    EXPECT_EQ(qFromBigEndian<quint32>(head.constData() + 20) / double(qFromBigEndian<quint32>(head.constData() + 16)), 1.01);
}

TEST_F(Engines, AJoinFitsEveryClipIntoTheFirstAndKeepsTheSoundInStep)
{
    const QStringList files{
        make("short-sound.mp4", numbered(30, "30") + toneFrom(0, 0.4, 44'100) + h264),
        makeClip(path("turned.mov"), {.sound = false, .turned = 90}),
        make("slow.webm", numbered(15, "15", "128x96") + "-pix_fmt yuv420p -lossless 1 -cpu-used 8"),
        make("last.mkv", numbered(30, "30000/1001", "33x25") + toneFrom(0.5, 1) + "-crf 10 -c:a flac"),
    };
    Timeline timeline = joined(files, 30);
    // The last clip leaves out its first frame.
    timeline.pictures.last().from = timeline.sounds.last().from = mediaTime(1, 30);
    timeline.length = timeline.pictures.last().end();
    const QList<QImage> frames = framesIn(rendered(timeline), {64, 48});
    ASSERT_EQ(frames.size(), 119);
    EXPECT_EQ(numbersOf(frames.first(30)), range(0, 29));
    EXPECT_EQ(quartersOf(frames[59].copy(14, 0, 36, 48)), "brwg");
    EXPECT_LT(qGray(frames[59].pixel(6, 40)), 8);
    EXPECT_EQ(numbersOf(frames.sliced(60, 5)), (Numbers{0, 0, 1, 1, 2}));
    EXPECT_EQ(numbersOf(frames.last(29)), range(1, 29));
    EXPECT_NEAR(onsetIn(samplesIn(output), 48'000, 0.5), 3.5 - 1. / 30, 0.002);

    // The clip's colours were coded in the manner of small pictures, and are now those that the tags name.
    const QColor red = frames[59].pixelColor(45, 5);
    EXPECT_GT(red.red(), 243);
    EXPECT_LT(red.green(), 10);
}

TEST_F(Engines, OverlappingClipsFadeIntoEachOther)
{
    const auto plain = [&](const QString &color, const QString &seconds) {
        return make(color + ".mp4", "-f lavfi -i color=" + color + ":s=64x48:r=24:d=" + seconds + " " + h264);
    };
    // The middle clip is used up by its two overlaps.
    const Timeline timeline = joined({plain("white", "1.5"), plain("black", "1"), plain("gray", "1")}, 24, 500ms);
    const QList<QImage> frames = framesIn(rendered(timeline), {64, 48});
    ASSERT_EQ(frames.size(), 60);
    TimelinePictures played(timeline, AV_PIX_FMT_BGRA, {20, 15}, PictureConverter::Quality::Fast);
    for (const auto &[frame, grey] : {std::pair(42, 64), {24, 255}, {59, 128}, {27, 191}, {36, 0}, {30, 128}, {48, 128}}) {
        EXPECT_NEAR(qGreen(frames[frame].pixel(9, 9)), grey, 5) << frame;
        played.seek(mediaTime(frame, 24));
        EXPECT_EQ(played.next(), mediaTime(frame, 24));
        EXPECT_NEAR(qGreen(imageOf(played.picture()).pixel(9, 9)), grey, 5) << frame;
    }
    played.resize({40, 30});
    EXPECT_EQ(imageOf(played.picture()).size(), QSize(40, 30));
}

TEST_F(Engines, PicturesThatNeedNoChangeAreCopied)
{
    const QString turned = makeClip(path("turned.mov"), {.turned = 90});
    Timeline timeline = whole(turned);
    timeline.sounds = {{make("long.wav", toneFrom(0.5, 3)), 0s, timeline.length}};
    const QList<QImage> original = framesIn(turned, {48, 64});
    EXPECT_EQ(framesIn(rendered(timeline), {48, 64}), original);
    EXPECT_EQ(probed(output, "format=duration"), "1.000000");
    EXPECT_NEAR(onsetIn(samplesIn(output), 48'000), 0.5, 0.001);

    const QString first = makeClip(path("first.mp4"), {.framesPerSecond = 24});
    const QString second = make("second.mp4", numbered(12, "24") + toneFrom(0.25, 0.5) + "-pix_fmt yuv420p");
    const QString unlike = make("unlike.mp4", numbered(12, "24") + "-pix_fmt yuv420p -profile:v baseline");
    const QList<QImage> both = framesIn(first, {64, 48}) + framesIn(second, {64, 48});
    EXPECT_EQ(framesIn(rendered(joined({first, second, first, second}, 24)), {64, 48}), both + both);
    EXPECT_EQ(factsOf(output).length, 3s);
    EXPECT_NEAR(onsetIn(samplesIn(output), 48'000, 2.55), 2.75, 0.001);
    EXPECT_EQ(numbersOf(framesIn(rendered(joined({first, unlike}, 24)), {64, 48}).sliced(24)), range(0, 11));
}

TEST_F(Engines, APieceThatCantBeReadFailsTheEdit)
{
    const QString good = makeClip(path("good.mp4"));
    for (const QString extension : {"mp4", "mkv", "m4a"}) {
        SCOPED_TRACE(extension.toStdString());
        const bool isSound = extension == "m4a";
        const QString noise = isSound ? "anoisesrc=d=3" : "color=gray:s=64x48:d=3,noise=alls=60:allf=t";
        const QByteArray bytes = contents(make("whole." + extension, "-f lavfi -i " + noise + " -g 10 -movflags faststart"));
        const auto failure = [&](const QString &file, MediaTime to) {
            Timeline timeline = joined({good, good, good}, 24);
            if (isSound)
                timeline.sounds.append({file, 0s, to});
            else
                timeline.pictures = {{file, 0s, to}, {good, 0s, 3s - to, to}};
            const QString sentence = failureOf([&] { rendered(timeline); });
            EXPECT_EQ(QFile::exists(output), sentence.isEmpty());
            return sentence;
        };
        const QString cut = write("cut." + extension, bytes.left(bytes.size() / 2));
        EXPECT_EQ(factsOf(cut).length, 3s);
        EXPECT_EQ(failure(cut, 1s), "");
        EXPECT_EQ(failure(cut, 2900ms), "“cut." + extension + "” is damaged and can’t be read to its end.");
        if (extension != "mkv") { // where a hole can't be told from a pause
            const qsizetype third = bytes.size() / 3;
            EXPECT_NE(failure(write("holed." + extension, bytes.left(third) + QByteArray(third, '\xff') + bytes.mid(2 * third)),
                          2900ms),
                "");
        }
        EXPECT_NE(failure(path("missing." + extension), 1s), "");
    }
    // Neither copying nor a sound's edit takes the half for the whole.
    EXPECT_NE(failureOf([&] { rendered(whole(path("cut.mp4"))); }), "");
    EXPECT_NE(failureOf([&] { Engine::renderSound({{path("cut.m4a"), 0s, 3s}}, output).waitForFinished(); }), "");
}

TEST_F(Engines, AFullDiskOrAStopLeavesNoFile)
{
    const QString clip = makeClip(path("a.mp4"));
    const auto onFullDisk = [&](const std::function<QFuture<void>()> &work) {
        EXPECT_TRUE(QFile::link("/dev/full", output));
        return failureOf([&] { work().waitForFinished(); });
    };
    const QString full = FileError({}, ENOSPC).message();
    EXPECT_EQ(onFullDisk([&] { return Engine::renderClip(whole(clip), output); }), full);
    EXPECT_EQ(onFullDisk([&] { return Engine::renderSound({{clip, 0s, 1s}}, output); }), full);
    EXPECT_EQ(onFullDisk([&] { return Engine::captureFrame(clip, ClipFrame::last, output); }), full);
    ASSERT_FALSE(QFile::exists(output));

    std::stop_source stop;
    QFuture<void> endless = Engine::renderClip({{{clip, 0s, 1000h}}, {}, 1000h, {64, 48}, 24}, output, stop.get_token());
    EXPECT_TRUE(soon([&] { return QFile::exists(output); }));
    stop.request_stop();
    EXPECT_THROW(endless.waitForFinished(), Cancelled);
    EXPECT_FALSE(QFile::exists(output));
}

TEST_F(Engines, ALongTimelineTakesNoMoreMemoryThanAShortOne)
{
    const Timeline timeline = joined(QStringList(40, makeClip(path("a.mp4"))), 24, 250ms);
    TimelinePictures pictures(timeline, AV_PIX_FMT_YUV420P, timeline.size, PictureConverter::Quality::Best);
    TimelineSound sound(timeline, 48'000, 2);
    std::vector<float> samples(2 * 2000);
    std::size_t early = 0;
    std::size_t late = 0;
    while (const auto time = pictures.next()) {
        pictures.picture();
        sound.read(samples);
        std::size_t &most = *time < 5s ? early : late;
        most = std::max(most, mallinfo2().uordblks + mallinfo2().hblkhd);
    }
    EXPECT_LT(late, early + (2 << 20));
}

TEST_F(Engines, TheFirstOrLastFrameIsSavedUprightAndWhole)
{
    const auto captured = [&](const QString &clip, ClipFrame frame) {
        Engine::captureFrame(clip, frame, output).waitForFinished();
        return QImage(output, "PNG");
    };
    const QImage turned = captured(makeClip(path("turned.mov"), {.turned = 90}), ClipFrame::first);
    EXPECT_EQ(turned.size(), QSize(48, 64));
    EXPECT_EQ(quartersOf(turned), "brwg");

    const QString clip = make("a.mp4", numbered(50, "60", "63x47") + toneFrom(0, 3) + "-crf 10 -g 12");
    EXPECT_EQ(numbersOf({captured(clip, ClipFrame::first), captured(clip, ClipFrame::last)}), (Numbers{0, 49}));
    EXPECT_EQ(captured(clip, ClipFrame::last).size(), QSize(63, 47));

    const QByteArray bytes = contents(make("b.mp4", numbered(50, "25") + h264 + "-bf 0 -g 12 -movflags faststart"));
    EXPECT_EQ(numbersOf({captured(write("cut.mp4", bytes.chopped(5)), ClipFrame::last)}), Numbers{48});
    for (const QString extension : {"mp4", "mkv"}) {
        const QByteArray noise = contents(
            make("noise." + extension, "-f lavfi -i color=gray:s=64x48:d=3,noise=alls=60:allf=t -g 10 -movflags faststart"));
        const QString half = write("half." + extension, noise.left(noise.size() / 2));
        EXPECT_FALSE(captured(half, ClipFrame::first).isNull());
        EXPECT_EQ(failureOf([&] { captured(half, ClipFrame::last); }),
            "“half." + extension + "” is damaged and can’t be read to its end.");
        EXPECT_FALSE(QFile::exists(output));
    }
    EXPECT_EQ(failureOf([&] { captured(makeSound(path("sound.mp4")), ClipFrame::last); }), "“sound.mp4” has no picture.");
}

TEST_F(Engines, HighDynamicRangeKeepsItsColoursEverywhere)
{
    const QColor color(180, 60, 40);
    for (const QString curve : {"smpte2084", "arib-std-b67"}) {
        // zscale's figure is ordinary white for PQ. For HLG it is the screen's brightest, of which white is a fifth.
        const QString level = curve == "smpte2084" ? "npl=203" : "npl=1000";
        const QString dimmed = curve == "smpte2084" ? "" : "exposure=-2.3,";
        const QString clip = make("a.mp4",
            "-f lavfi -i color=" + color.name()
                + ":s=64x48:d=0.2,format=gbrp -vf zscale=tin=709:pin=709:t=linear:p=2020,format=gbrpf32," + dimmed
                + "zscale=t=" + curve + ":m=2020_ncl:r=tv:" + level
                + ",format=yuv420p10 -crf 10 -colorspace bt2020nc "
                  "-color_primaries bt2020 -color_trc "
                + curve);
        const QImage small = QImage::fromData(thumbnail(clip, MediaType::video));
        const QImage sent = framesIn(write("sent.mp4", ProviderHTTP::prepared({clip}).data), {64, 48}).first();
        const QImage trimmed = framesIn(rendered(whole(clip)), {64, 48}).first();
        for (const QImage &picture : {small, sent, trimmed}) {
            const QColor shown = picture.pixelColor(32, 24);
            EXPECT_NEAR(shown.red(), color.red(), 18) << curve.toStdString();
            EXPECT_NEAR(shown.green(), color.green(), 12) << curve.toStdString();
            EXPECT_NEAR(shown.blue(), color.blue(), 12) << curve.toStdString();
        }
        EXPECT_EQ(probed(path("sent.mp4"), "stream=color_transfer"), "bt709");
    }
}

TEST_F(Engines, AMaskCutsAPictureOutUprightAndWhole)
{
    const QString photo = makePicture(path("photo.jpg"), {.orientation = 6});
    QImage opaque(12, 16, QImage::Format_RGB32), seeThrough(12, 16, QImage::Format_ARGB32);
    for (QImage *mask : {&opaque, &seeThrough}) {
        mask->fill(mask == &opaque ? Qt::black : Qt::transparent);
        QPainter(mask).fillRect(0, 0, 12, 8, mask == &opaque ? Qt::white : Qt::darkRed);
        mask->save(path("mask.png"));
        Engine::cutOut(photo, path("mask.png"), output).waitForFinished();
        const QImage cut(output, "PNG");
        EXPECT_EQ(cut.size(), QSize(48, 64));
        EXPECT_GT(cut.pixelColor(4, 4).blue(), 200);
        EXPECT_EQ(cut.pixelColor(4, 4).alpha(), 255);
        EXPECT_EQ(cut.pixel(4, 60), 0U) << "what is hidden isn't in the file";
    }
    EXPECT_NE(failureOf([&] { Engine::cutOut(photo, write("no mask", "?"), output).waitForFinished(); }), "");
    EXPECT_FALSE(QFile::exists(output));
}
