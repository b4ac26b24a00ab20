/*
 * Checks a draft of a sound on its own: what it remembers, when it reports a change and what
 * request it makes. Values are kept per kind and model, so a test can switch away, come back and
 * compare. The signal spy listens from the moment the draft exists, so its count starts at zero.
 */
#include "audio/audio_draft.h"
#include "model/audio_voice.h"
#include "model/built_in_models.h"

#include <QSignalSpy>

#include <gtest/gtest.h>

namespace {

using Options = QMap<QString, QString>;

struct AudioDraftTest : testing::Test {
    AudioDraft draft;
    QSignalSpy changes{&draft, &AudioDraft::changed};
    const BuiltInModels &known = builtIn();
};

} // namespace

TEST_F(AudioDraftTest, KeepsWhatWasSetForEachKindAndModel)
{
    EXPECT_EQ(draft.kind(), AudioKind::voice);
    const QString usual = draft.model().id;
    const QString voice = AudioVoice::field(draft.model()).value();
    const QString first = draft.value(voice);
    draft.set(voice, u"George"_s);
    draft.setModel(known.dia);
    draft.setText(u"[S1] Hello"_s);
    // George belongs to the other model; the same field is empty for this one.
    EXPECT_EQ(draft.value(voice), QString());

    draft.setKind(AudioKind::music);
    draft.setModel(known.minimaxMusic);
    draft.updateLiveValue(u"lyrics"_s, u"La la"_s);
    EXPECT_EQ(draft.options().value(u"lyrics"_s), u"La la"_s);
    draft.setModel(known.dia); // makes no music
    EXPECT_EQ(draft.model(), models(AudioKind::music).first());

    draft.setKind(AudioKind::voice);
    EXPECT_EQ(draft.model(), known.dia);
    EXPECT_EQ(draft.liveText(), u"[S1] Hello"_s);
    draft.setModel(models(AudioKind::voice).first());
    EXPECT_EQ(draft.model().id, usual);
    EXPECT_EQ(draft.value(voice), u"George"_s);

    // Resets the voice draft alone: the lyrics set under music are still there at the end.
    draft.clear();
    EXPECT_EQ(draft.value(voice), first);
    EXPECT_EQ(draft.liveText(), QString());
    EXPECT_TRUE(draft.isUntouched());
    draft.setKind(AudioKind::music);
    draft.setModel(known.minimaxMusic);
    EXPECT_EQ(draft.value(u"lyrics"_s), u"La la"_s);
}

TEST_F(AudioDraftTest, IsTouchedByAnythingThatDiffersFromItsStart)
{
    draft.setKind(AudioKind::effect);
    draft.setModel(known.soundEffect);
    const FalModel::Setting length = draft.model().settingList().first();
    EXPECT_TRUE(draft.isUntouched());
    // Writing out the default isn't a change.
    draft.set(length.field, length.defaultValue.value_or(QString()));
    EXPECT_TRUE(draft.isUntouched());
    draft.set(length.field, length.values.last());
    EXPECT_FALSE(draft.isUntouched());
    draft.set(length.field, {}); // the model decides
    EXPECT_TRUE(draft.isUntouched());
    EXPECT_FALSE(draft.options().contains(length.field));
    draft.updateLiveDraft(u" "_s);
    EXPECT_FALSE(draft.isUntouched());
}

TEST_F(AudioDraftTest, TellsOfTypingWhenItPauses)
{
    draft.updateLiveDraft(u" "_s);
    EXPECT_EQ(changes.size(), 0);
    draft.updateLiveDraft(u" R"_s); // Generate can be pressed now
    EXPECT_EQ(changes.size(), 1);
    for (const auto &text : {u" Ra"_s, u" Rai"_s, u" Rain"_s})
        draft.updateLiveDraft(text);
    // Three more edits are held back and reported together by one signal after the pause: 1
    // becomes 2, not 4.
    EXPECT_EQ(changes.size(), 1);
    ASSERT_TRUE(changes.wait());
    EXPECT_EQ(changes.size(), 2);
    EXPECT_EQ(draft.liveText(), u" Rain"_s);
    // Emptying the text is reported without waiting for a pause.
    draft.updateLiveDraft({});
    EXPECT_EQ(changes.size(), 3);
}

TEST_F(AudioDraftTest, MakesARequestWithEverySetting)
{
    draft.setKind(AudioKind::music);
    draft.setModel(known.minimaxMusic);
    draft.setText(u"  @home, calm\n"_s);
    ASSERT_TRUE(draft.missing());
    draft.set(draft.missing()->field, u"La la"_s);
    EXPECT_FALSE(draft.missing());

    const GenerationRequest request = draft.request();
    EXPECT_EQ(request.provider, ProviderID::credits);
    EXPECT_EQ(request.prompt, u"@home, calm"_s);
    EXPECT_EQ(request.plainPrompt, true);
    // A setting without a default may be absent: value() then gives an empty string, which is what
    // is expected here.
    for (const FalModel::Setting &setting : draft.model().settingList())
        EXPECT_EQ(request.options->value(setting.field), setting.defaultValue.value_or(QString()));

    AudioDraft other;
    other.set(u"kept"_s, u"as it was"_s);
    // A request for a model that the draft doesn't take leaves its text empty; loading the sound
    // request afterwards has to reproduce it whole.
    other.load({.model = known.nanoBanana2.id, .prompt = u"a fox"_s});
    EXPECT_EQ(other.liveText(), QString());
    other.load(request);
    EXPECT_EQ(other.request(), request);
}
