#include "app/own_key_test.h"
#include "model/built_in_models.h"

namespace {

struct Remote {
    QueueProvider provider{pleasantOutputs};
};

class AudioComposerWindow : public OwnKeyTest<WindowTest, Remote> {
protected:
    void newAudio() { hand().key(Qt::Key_A, Qt::ControlModifier | Qt::ShiftModifier); }
    void undo() { hand().key(Qt::Key_Z, Qt::ControlModifier); }
    void awaitSound()
    {
        // An idle store alone proves nothing, since it can also be idle before the order has
        // reached the provider.
        EXPECT_TRUE(soon([&] { return !provider.jobs().isEmpty() && !services.store.isBusy(); }));
    }

    AudioDraft &draft = session.root().audioComposer()->draft();
    ComposerState &prompt = session.root().composer()->state();
};

} // namespace

TEST_F(AudioComposerWindow, ALineBecomesASoundThatPlays)
{
    newAudio();
    hand().type("Hello there");
    hand().key(Qt::Key_Return);
    awaitSound();
    ASSERT_EQ(services.store.tables().assets.rows().size(), 1);
    const Asset &sound = *services.store.tables().assets.rows().first();
    EXPECT_EQ(sound.type(), MediaType::audio);
    EXPECT_EQ(draft.liveText(), "Hello there");
    EXPECT_GT(provider.spent(), 0);
    services.state.inspect(sound);
    hand().click("Play");
    hand().item("Pause");
}

TEST_F(AudioComposerWindow, TheTextGoesAlongAndNoneIsLost)
{
    hand().key(Qt::Key_L, Qt::ControlModifier);
    hand().type("a fox");
    hand().click("Audio");
    // Nothing is clicked between the switch and this key, so the switch itself must leave the
    // keyboard in the text.
    hand().type("!");
    EXPECT_EQ(draft.liveText(), "a fox!");
    hand().click("Images and video");
    EXPECT_EQ(prompt.text(), "a fox!");
    // The text that was carried over counts as one undoable step: the prompt returns from "a fox!"
    // to its own earlier "a fox".
    undo();
    EXPECT_EQ(prompt.text(), "a fox");

    hand().click("Audio");
    EXPECT_EQ(draft.liveText(), "a fox");
    undo();
    EXPECT_EQ(draft.liveText(), "a fox!");

    hand().click("Music");
    draft.setModel(builtIn().minimaxMusic);
    hand().click("Lyrics");
    hand().type("la la la");
    // Clearing empties text and lyrics together, yet each field undoes its own part: first the
    // text, then, with the lyrics opened, the lyrics.
    hand().click("Clear the composer");
    EXPECT_EQ(draft.liveText(), "");
    EXPECT_EQ(draft.value("lyrics"), "");
    undo();
    EXPECT_EQ(draft.liveText(), "a fox!");
    hand().click("Lyrics");
    undo();
    EXPECT_EQ(draft.value("lyrics"), "la la la");
}

TEST_F(AudioComposerWindow, WhoeverWantsThePromptGetsIt)
{
    newAudio();
    hand().item("What the sound is like, or what a voice should say");
    for (const Qt::Key key : {Qt::Key_L, Qt::Key_G}) {
        newAudio();
        hand().key(key, Qt::ControlModifier);
        EXPECT_TRUE(vanishes("What the sound is like, or what a voice should say"));
        hand().type("x");
    }
    EXPECT_EQ(prompt.text(), "xx");
    EXPECT_EQ(draft.liveText(), "");
}

TEST_F(AudioComposerWindow, SettingsOfASoundComeBack)
{
    newAudio();
    hand().click("Sound Effect");
    hand().type("rain on a tin roof");
    // Remembered before the switch to Voice, so that the end can tell whether the model came back
    // along with the text.
    const QString model = draft.model().id;
    hand().key(Qt::Key_Return);
    awaitSound();
    hand().click("Clear the composer");
    hand().click("Voice");
    hand().key(Qt::Key_L, Qt::ControlModifier);
    services.state.inspect(*services.store.tables().assets.rows().first());
    hand().click("Reuse Settings");
    hand().type(", thunder");
    EXPECT_EQ(draft.model().id, model);
    EXPECT_EQ(draft.liveText(), "rain on a tin roof, thunder");
}

TEST_F(AudioComposerWindow, TabLeadsRoundIt)
{
    session.window()->resize(1000, 660);
    newAudio();
    for (const AudioKind kind : {AudioKind::voice, AudioKind::music, AudioKind::effect}) {
        for (const FalModel &model : models(kind)) {
            // Skips a model only if both are true: two settings and one extra text, for example,
            // are still walked through.
            if (model.settingList().size() < 3 && model.textList().isEmpty())
                continue;
            draft.setKind(kind);
            draft.setModel(model);
            draft.setText(u"x"_s);
            EXPECT_TRUE(soon([&] { return session.root().payment()->pricing().price(model.id).has_value(); }));
            hand().settles();
            EXPECT_EQ(hand().tabFaults().join(u'\n').toStdString(), "") << model.id.toStdString();
        }
    }
}
