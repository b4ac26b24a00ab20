#include "../jobs/jobs_test.h"
#include "audio/sound_results.h"
#include "model/built_in_models.h"
#include "model/sound_request.h"
#include "store/lookups.h"
#include "support/media_files.h"

#include <QTest>

#include <cmath>
#include <span>

namespace {

// The models give back the files that a test names.
class SoundResults : public JobsTest {
protected:
    // The lambda reads m_outputs when a model is asked, not now. The member is built after the
    // base class, so it mustn't be called before this constructor has begun its body.
    SoundResults()
        : JobsTest([this](const QString &, const QJsonObject &) { return m_outputs; })
    {
        finishSounds(studio.services.shell, studio.jobs);
    }

    // What a formula sounds like over the time t. Several channels are parted by "|".
    QString sound(const QString &name, const QString &formula, double seconds)
    {
        // Commas separate filters in FFmpeg, so those in a formula such as if(gt(t,1.99),0.1,0)
        // are escaped.
        const QString source = u"aevalsrc=%1:s=48000:d=%2"_s.arg(QString(formula).replace(u',', u"\\,"_s)).arg(seconds);
        runFfmpeg({"-f", "lavfi", "-i", source, folder.filePath(name)});
        return folder.filePath(name);
    }
    void deliver(const QString &file, const QByteArray &type = "audio/wav", const QString &label = {})
    {
        QFile given(file);
        ASSERT_TRUE(given.open(QIODevice::ReadOnly));
        m_outputs.append({.bytes = given.readAll(), .contentType = type, .label = label});
    }
    QUuid add(const QString &file) { return waited(studio.services.import.importOne(file, {})); }
    Rows<Asset> made(const GenerationRequest &request) { return outputs(store.tables(), job(run(request))); }

    QString path(const Asset &asset) const { return store.library()->workspace().absolute(asset.localFilePath); }
    // How loud a sound is in the hundredth of a second around these moments, in hundredths of the loudest sine.
    std::vector<int> levels(const Asset &asset, const std::vector<double> &times) const
    {
        const QString raw = folder.filePath("raw");
        // Mixed down to one channel of 32-bit floats at 48,000 a second, so the bytes can be read
        // directly as samples.
        runFfmpeg({"-i", path(asset), "-ar", "48000", "-ac", "1", "-f", "f32le", raw});
        QFile file(raw);
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        const QByteArray bytes = file.readAll();
        const std::span samples(reinterpret_cast<const float *>(bytes.constData()), bytes.size() / sizeof(float));
        std::vector<int> found;
        for (const double time : times) {
            double sum = 0;
            // 480 samples are a hundredth of a second, with the moment in their middle. A moment
            // therefore needs at least 0.005 seconds of sound on either side.
            for (const float sample : samples.subspan(std::size_t(time * 48'000) - 240, 480))
                sum += sample * sample;
            // The squares of a sine of height A add up to 480 × A² / 2 = 240 × A², so the root
            // gives A back: 0.8 reads as 80.
            found.push_back(int(std::lround(100 * std::sqrt(sum / 240))));
        }
        return found;
    }
    static std::string names(const Rows<Asset> &assets)
    {
        QStringList names;
        for (const Asset *asset : assets)
            names.append(asset->filename());
        return names.join(u' ').toStdString();
    }

    QList<ModelOutput> m_outputs;
};

} // namespace

TEST_F(SoundResults, AreTheSoundOfAClipThatComesBack)
{
    const QUuid clip = add(makeClip(folder.filePath("clip.mp4"), {.seconds = 4}));
    deliver(makeClip(folder.filePath("back.mp4"), {.seconds = 4}), "video/mp4");
    const Rows<Asset> taken = made(soundRequest(clip, builtIn().clipFoley, "Steps", 4, {}));
    ASSERT_EQ(taken.size(), 1);
    EXPECT_EQ(taken.first()->filename(), "Steps-001.m4a");
    EXPECT_EQ(taken.first()->type(), MediaType::audio);
    EXPECT_NEAR(taken.first()->duration.value_or(0), 4, 0.1);

    // Now the model returns both the clip and a separate sound. The equal checksum below shows
    // that the separate file is taken unchanged, not a track cut from the clip.
    m_outputs.first().label = "video";
    const QString beside = sound("beside.wav", "sin(3000*t)", 4);
    deliver(beside, "audio/wav", "audio");
    const Rows<Asset> given = made(soundRequest(clip, builtIn().clipKling, "Rain", 4, {}));
    ASSERT_EQ(given.size(), 1);
    EXPECT_EQ(given.first()->checksum, sha256(beside));

    m_outputs.clear();
    deliver(makeClip(folder.filePath("mute.mp4"), {.seconds = 4, .sound = false}), "video/mp4");
    const QUuid mute = run(soundRequest(clip, builtIn().clipFoley, "Wind", 4, {}));
    EXPECT_EQ(job(mute).errorMessage, "The model gave back the clip with no sound in it.");
    // The failure comes after the model has answered, so its result has to stay within reach.
    EXPECT_TRUE(queue.hasRecoverableResult(mute)) << "it was paid for";
}

TEST_F(SoundResults, ArePartsUnderTheirNamesWithoutTheSilentOnes)
{
    const QUuid song = add(sound("Song.wav", "0.5*sin(3000*t)", 2));
    deliver(sound("vocals.wav", "0.5*sin(3000*t)", 2), "audio/wav", "vocals");
    // A height of 0.004 is about -48 dB, which counts as silent.
    deliver(sound("drums.wav", "0.004*sin(3000*t)", 2), "audio/wav", "drums");
    // The sine takes radians: 56000 / 2π is about 8,900 Hz. At a height of 0.3 this part has to
    // stay.
    deliver(sound("bass.wav", "0.3*sin(56000*t)", 2), "audio/wav", "bass"); // few can hear it
    // The two channels are opposite and would cancel out in a mix to mono, so silence can't be
    // judged from such a mix.
    deliver(sound("guitar.wav", "0.3*sin(3000*t)|-0.3*sin(3000*t)", 2), "audio/wav", "guitar");
    deliver(sound("piano.wav", "0", 2), "audio/wav", "piano");
    // Only the last hundredth of a second has a signal, and that is enough to stay: a part must be
    // silent throughout to be dropped.
    deliver(sound("other.wav", "if(gt(t,1.99),0.1,0)", 2), "audio/wav", "other");
    const GenerationRequest split = soundToolRequest(builtIn().splitParts, song, {}, {});
    EXPECT_EQ(
        names(made(split)), "Song-001-Bass-001.wav Song-001-Guitar-001.wav Song-001-Other-Parts-001.wav Song-001-Vocals-001.wav");
    EXPECT_EQ(notices, QStringList("Silent throughout, and left out: Drums, Piano."));

    m_outputs.clear();
    for (const char *part : {"vocals", "drums", "bass"})
        deliver(folder.filePath("piano.wav"), "audio/wav", part);
    // All three are silent, and the bass is the one kept. It gets 002 because the first split
    // already took 001.
    EXPECT_EQ(names(made(split)), "Song-001-Bass-002.wav") << "one always stays";

    m_outputs.clear();
    deliver(folder.filePath("vocals.wav"), "audio/wav", "target");
    deliver(folder.filePath("piano.wav"), "audio/wav", "residual");
    // The target is named after the start of the text, with runs of spaces made into one hyphen.
    // The remainder is kept although it is silent: here nothing is left out.
    EXPECT_EQ(names(made(soundToolRequest(builtIn().pullOut, song, "  a man  speaking loudly in the rain", {}))),
        "Song-001-a-man-speaking-loudly-001.wav Song-001-Everything-Else-001.wav");
    m_outputs = {m_outputs.first()};
    // A single output without a label is named after the tool.
    m_outputs.first().label.clear();
    EXPECT_EQ(names(made(soundToolRequest(builtIn().cleanUp, song, {}, {}))), "Song-001-Clean-Up-Speech-001.wav");
}

TEST_F(SoundResults, OfAnExtensionAreTheSoundItselfAndWhatWasAdded)
{
    const QString original = sound("Song.wav", "0.8*sin(3000*t)", 10);
    const QUuid song = add(original);
    // The model returns 15 seconds, longer than the original and at 0.2 instead of 0.8, so the
    // level tells which of the two is heard.
    deliver(sound("made.wav", "0.2*sin(5000*t)", 15));
    const auto extended = [&](const QUuid &id, const char *field) {
        // The qualifier is needed because the variable being declared hides the method of the same
        // name.
        const Rows<Asset> made = this->made(soundToolRequest(builtIn().extendSound, id, "On", {{field, "5"}}));
        EXPECT_EQ(made.size(), 1);
        return made.first();
    };
    const auto expectLevels = [&](const Asset *sound, const std::vector<double> &times, const std::vector<int> &expected) {
        const std::vector<int> found = levels(*sound, times);
        for (std::size_t i = 0; i < times.size(); ++i)
            EXPECT_NEAR(found[i], expected[i], 2) << "at " << times[i];
    };

    const Asset *after = extended(song, "extend_seconds_after");
    EXPECT_EQ(after->filename(), "Song-001-Extended-001.m4a");
    EXPECT_NEAR(after->duration.value_or(0), 15, 0.03);
    // In the middle of the seam both are at half their level.
    expectLevels(after, {0.1, 9.7, 9.875, 10.05, 14.9}, {80, 80, 41, 20, 20});

    const Asset *before = extended(song, "extend_seconds_before");
    EXPECT_NEAR(before->duration.value_or(0), 15, 0.03);
    // The original now begins at 5, so the middle of the seam lies at 5.125, as far inside the
    // original as 9.875 was from its end.
    expectLevels(before, {0.1, 4.95, 5.125, 5.3, 14.9}, {20, 20, 41, 80, 80});
    EXPECT_EQ(sha256(path(*store.tables().assets.record(song))), sha256(original)) << "it stays as it was";

    // Shorter than the usual seam, so the seam has to shrink to leave the start at full level. The
    // added part is cut to 5 seconds although the model returned 15.
    const QUuid click = add(sound("Click.wav", "0.8*sin(3000*t)", 0.1));
    const Asset *longer = extended(click, "extend_seconds_after");
    EXPECT_NEAR(longer->duration.value_or(0), 5.1, 0.03);
    expectLevels(longer, {0.02, 0.2, 5}, {80, 20, 20});

    const QUuid lost = enqueue(soundToolRequest(builtIn().extendSound, song, "On", {{"extend_seconds_after", "5"}}));
    // The file disappears after ordering and before the job runs, so there is no original left to
    // join; the job must fail and not deliver the added part alone.
    QFile::remove(path(*store.tables().assets.record(song)));
    studio.runUntilIdle();
    EXPECT_EQ(job(lost).status, "failed");
}
