/*
 * Tests how sound files are turned into levels and a peak in decibels, and how levels are drawn.
 * The sound tests put files into the fixture's temporary folder and read them back through
 * Waveform, while the drawing test passes its levels in directly and checks single pixels.
 * GoogleTest builds a new fixture for each test, so file names can repeat between tests.
 */
#include "media/thumbnail.h"
#include "media/waveform.h"
#include "support/media_files.h"

#include <QImage>
#include <QTemporaryDir>

#include <gtest/gtest.h>

class WaveformOf : public testing::Test {
protected:
    QString path(const char *name) const { return folder.filePath(QString::fromUtf8(name)); }

    // A sound whose course over time t is a formula.
    QList<float> levels(const char *formula, double seconds, int count) const
    {
        // The inner quotes keep commas within a formula, as in lt(t,5), from ending the filter in
        // ffmpeg's syntax.
        const QString source = u"aevalsrc='%1':s=8000:d=%2"_s.arg(QLatin1String(formula)).arg(seconds);
        runFfmpeg({u"-f"_s, u"lavfi"_s, u"-i"_s, source, path("a.wav")});
        return Waveform::levels(path("a.wav"), count);
    }

    QTemporaryDir folder;
};

TEST_F(WaveformOf, FollowsTheLoudness)
{
    // Levels are relative to the loudest part, so 0.2 beside 0.8 gives 0.25. With 180 levels in 10
    // seconds, level 80 starts at 4.4 s and level 100 at 5.6 s, on either side of the change.
    const QList<float> found = levels("if(lt(t,5),0.8,0.2)*sin(3000*t)", 10, 180);
    ASSERT_EQ(found.size(), 180);
    EXPECT_NEAR(found.first(), 1, 0.01);
    EXPECT_NEAR(found[80], 1, 0.01);
    EXPECT_NEAR(found[100], 0.25, 0.01);
    EXPECT_NEAR(found.last(), 0.25, 0.01);
}

TEST_F(WaveformOf, DoesNotBlowUpWhatIsQuiet)
{
    EXPECT_EQ(std::ranges::max(levels("0", 1, 10)), 0);
    // Quiet sound is raised only so far: 0.02 becomes 0.4, twenty times as much, and not 1.
    EXPECT_NEAR(std::ranges::max(levels("0.02*sin(3000*t)", 1, 10)), 0.4, 0.01);
}

TEST_F(WaveformOf, ShortSoundsHaveFewerLevelsAndLongOnesAreDrawnWhole)
{
    // At 8000 samples a second this sound has 50 samples, too few for 120 levels.
    EXPECT_EQ(levels("0.5", 50.0 / 8000, 120).size(), 50);
    // Each level covers 12.5 s, so the change at 1200 s falls at level 96, between the two that
    // are checked.
    const QList<float> found = levels("gt(t,1200)", 1500, 120);
    ASSERT_EQ(found.size(), 120);
    EXPECT_EQ(std::tuple(found[0], found[94], found[97], found[119]), std::tuple(0, 0, 1, 1));
}

TEST_F(WaveformOf, ReadsTheSoundOfClipsAndManyChannels)
{
    EXPECT_EQ(Waveform::levels(makeClip(path("a.mp4")), 20).size(), 20);
    for (const char *name : {"a.wav", "a.flac", "a.ogg", "a.m4a"}) {
        const QList<float> found = Waveform::levels(makeSound(path(name), {.channels = 6}), 20);
        ASSERT_EQ(found.size(), 20) << name;
        EXPECT_GT(found[10], 0.8) << name;
    }
}

TEST_F(WaveformOf, TellsTheLoudestMomentOfAnyChannel)
{
    const auto peak = [this](const QString &formula, double seconds, const char *name = "a.wav") {
        const QString source = u"aevalsrc='%1':s=44100:d=%2"_s.arg(formula).arg(seconds);
        runFfmpeg({u"-f"_s, u"lavfi"_s, u"-i"_s, source, path(name)});
        return Waveform::peakDecibels(path(name));
    };
    EXPECT_EQ(peak("0", 1), -180);
    EXPECT_NEAR(peak("sgn(sin(3000*t))", 1), 0, 0.01);
    // This tone lies near 8.9 kHz and would be lost at a low sample rate. Half of full scale is 20
    // · log10(0.5), about -6 dB.
    EXPECT_NEAR(peak("0.5*sin(56000*t)", 1), -6, 0.1) << "high";
    EXPECT_NEAR(peak("0.5*sin(3000*t)|-0.5*sin(3000*t)", 1), -6, 0.1) << "mixed down it would be silent";
    EXPECT_NEAR(peak("0|0|0|0|0|0.1*sin(3000*t)", 1), -20, 0.1);
    EXPECT_NEAR(peak("0.5*gt(t,1209)", 1210), -6, 0.1) << "at the very end";
    EXPECT_NEAR(peak("0.5*sin(3000*t)", 1, "a.mp3"), -6, 1);

    // What is silent so far may be loud where the file is cut off.
    for (const char *name : {"b.m4a", "b.mp3"}) {
        peak("if(lt(t,5),0,0.5*sin(3000*t))", 10, name);
        QFile file(path(name));
        ASSERT_TRUE(file.resize(file.size() * 2 / 5));
        EXPECT_THROW(Waveform::peakDecibels(path(name)), PeloraError) << name;
    }
}

TEST_F(WaveformOf, DrawsBarsAroundTheMiddle)
{
    // Two bars share 700 - 2 · 28 = 644 pixels, 322 each. The second begins near 350 + 58 = 408,
    // so x = 500 lies within it.
    const QImage drawn = Waveform::picture({1, 0}, {700, 420});
    const QColor ground(22, 23, 28);
    EXPECT_EQ(drawn.pixelColor(5, 5), ground);
    // The first bar begins at 28 + 0.18 of 322 pixels; it is as high as the margins allow.
    EXPECT_EQ(drawn.pixelColor(80, 210), ground);
    EXPECT_EQ(drawn.pixelColor(90, 30), QColor(243, 93, 137));
    EXPECT_EQ(drawn.pixelColor(90, 390), QColor(243, 93, 137));
    EXPECT_EQ(drawn.pixelColor(90, 26), ground);
    // Silence is a thin line.
    EXPECT_EQ(drawn.pixelColor(500, 210), QColor(139, 124, 246));
    EXPECT_EQ(drawn.pixelColor(500, 213), ground);
}
