/*
 * Checks how the texts of a sound are rewritten by a language model, with a queue provider that
 * replies with whatever `answer` holds. The view model reads the current sound through one
 * callback and writes new texts through the other, so `sound` plays the part of the draft. A test
 * sets `answer`, calls improved() and compares `sound.texts`, the error and the charges in the
 * store. Texts are replaced only if the reply is usable and the sound hasn't changed since the
 * question.
 */
#include "../store/store_test.h"
#include "audio/improve_audio_view_model.h"
#include "billing/payment.h"
#include "model/built_in_models.h"
#include "shell/services.h"
#include "support/queue_provider.h"
#include "support/stand_ins.h"

namespace {

// The texts of a sound, which the language model answers as a test has told it to.
class ImproveAudioTest : public testing::Test {
protected:
    ImproveAudioTest()
    {
        waited(payment.billing().keysReady());
        waited(services.store.openWorkspace(folder.filePath(u"Pelora"_s)));
        QObject::connect(&improve, &ImproveAudioViewModel::improved, &improve, [this](const QString &text) { cost = text; });
    }

    // Ends as soon as the model has answered. `meanwhile` happens while the question is on its way.
    std::string improved(const std::function<void()> &meanwhile = [] {})
    {
        // The question is asked first, so that `meanwhile` changes the sound after the view model
        // has read it.
        improve.improve();
        meanwhile();
        runUntil([this] { return !improve.busy(); });
        return improve.error().toStdString();
    }

    QString answer;
    WorkspaceFolder folder;
    // Reads `answer` when a job is answered, not when the provider is built, so a test may change
    // it between two questions.
    QueueProvider provider{[this](const QString &, const QJsonObject &) { return QList{ModelOutput::answer(answer)}; }};
    Services services{folder.filePath(u"settings"_s)};
    Payment payment{services.shell, standIns(provider.hosts(), {})};
    Assistant assistant{services.shell, payment};
    ImproveAudioViewModel::Sound sound{
        {u"folk"_s, {{u"lyrics"_s, u"la"_s}}}, builtIn().minimaxMusic, {{u"duration"_s, u"30"_s}}, QUuid::createUuid()};
    ImproveAudioViewModel improve{
        payment, assistant, [this] { return sound; }, [this](const AudioPromptImprovement &texts) { sound.texts = texts; }};
    QString cost;
};

} // namespace

TEST_F(ImproveAudioTest, WritesEveryTextAnewAndTakesThatBack)
{
    const AudioPromptImprovement before = sound.texts, after{u"warm folk"_s, {{u"lyrics"_s, u"[Verse]\nla la"_s}}};
    answer = uR"({"text": "warm folk", "lyrics": "[Verse]\nla la"})"_s;
    EXPECT_EQ(improved(), "");
    EXPECT_EQ(sound.texts, after);
    EXPECT_EQ(cost, u"≈ $0.0005"_s);
    const QJsonObject sent = provider.jobs().first().input;
    // The texts go out under their names, and the system prompt learns the length from the sound's
    // `duration` option of 30.
    EXPECT_EQ(sent[u"prompt"].toString(), u"text:\nfolk\n\nlyrics:\nla"_s);
    EXPECT_TRUE(sent[u"system_prompt"].toString().contains(u"The song is 30 seconds long"_s));
    ASSERT_EQ(services.store.extraCharges().entries.size(), 1);
    const ExtraCharge charge = services.store.extraCharges().entries.first();
    EXPECT_EQ(charge.title, u"Improve Prompt with AI"_s);
    EXPECT_EQ(charge.detail, u"folk"_s);
    EXPECT_EQ(charge.projectID, sound.projectID);

    ASSERT_TRUE(improve.isUndoable());
    improve.undo();
    EXPECT_EQ(sound.texts, before);
    EXPECT_FALSE(improve.isUndoable());

    answer = uR"({"text": "slow folk"})"_s; // the lyrics aren't named, so they stay
    improved();
    EXPECT_EQ(sound.texts, (AudioPromptImprovement{u"slow folk"_s, before.extras}));
    // After forget() there is nothing to take back, so undo() leaves the text alone.
    improve.forget();
    improve.undo();
    EXPECT_EQ(sound.texts.text, u"slow folk"_s);
}

TEST_F(ImproveAudioTest, KeepsWhatIsTypedMeanwhile)
{
    const std::function<void()> changes[] = {
        [this] { sound.texts.text += u"!"_s; },
        [this] { sound.texts.extras[u"lyrics"_s] = u"la la la"_s; },
        [this] { sound.model = builtIn().murekaSong; },
    };
    answer = uR"({"text": "warm folk", "lyrics": "oh"})"_s;
    // The sound isn't reset between rounds: the text is typed over first, then the lyrics, then
    // only the model changes. In the last round the texts are the same as before the question, and
    // the answer is dropped all the same.
    for (const std::function<void()> &change : changes) {
        AudioPromptImprovement typed;
        EXPECT_EQ(improved([&] {
            change();
            typed = sound.texts;
        }),
            "");
        EXPECT_EQ(sound.texts, typed);
        EXPECT_FALSE(improve.isUndoable());
    }
    EXPECT_EQ(services.store.extraCharges().entries.size(), 3) << "each answer is paid for";
}

TEST_F(ImproveAudioTest, KeepsTheTextWhenTheAnswerIsNoUse)
{
    // In turn: no JSON, a blank text, a spoken text with other words than `folk`, and 30,000
    // characters.
    const std::tuple<FalModel, QString, std::string> cases[] = {
        {builtIn().minimaxMusic, u"warm folk"_s, "The rewrite came back in a form Pelora could not read. Try again."},
        {builtIn().minimaxMusic, uR"({"text": " "})"_s, "The rewrite came back empty. Try again."},
        {builtIn().speech, uR"({"text": "Good evening, and welcome."})"_s,
            "The rewrite changed what is said, so your text was kept as it was. Try again."},
        {builtIn().stableEffect, QString(30'000, u'a'),
            "The rewrite is too long for a prompt, so yours was kept as it was. Try Improve again."},
    };
    for (const auto &[model, reply, problem] : cases) {
        sound.model = model;
        answer = reply;
        EXPECT_EQ(improved(), problem);
        EXPECT_EQ(sound.texts.text, u"folk"_s);
        EXPECT_FALSE(improve.isUndoable());
    }
}

TEST_F(ImproveAudioTest, TellsOfTheWaitBehindOtherRequests)
{
    answer = uR"({"text": "warm folk"})"_s;
    provider.holdInQueue(true);
    // The waits belong in `meanwhile`, since improved() itself runs on until the answer is in. The
    // job is released only after the waiting title has been seen.
    improved([this] {
        runUntil([this] { return improve.workingTitle() == u"Waiting…"; });
        provider.holdInQueue(false);
        runUntil([this] { return improve.workingTitle() == u"Improving…"; });
    });
    EXPECT_EQ(sound.texts.text, u"warm folk"_s);
}
