/*
 * Takes the sound composer from a typed draft to recorded jobs and checks prices, notices, the
 * spending question and the setting chips on the way. The fixture's helpers follow one order: a
 * kind and model are chosen, the price is fetched, a press runs the event loop until the order is
 * done, and the requests are read back from the job table. Draft, order and controls belong to one
 * AudioComposer, so what a test writes to the draft shows in the other two.
 */
#include "audio/audio_composer.h"
#include "composer/composer_test.h"
#include "model/built_in_models.h"
#include "shell/app_bus.h"
#include "support/locked_keyring.h"
#include "support/press_interval.h"

namespace {

// The sound composer of somebody who has credits, and a key of their own.
class AudioComposerTest : public ComposerTest {
protected:
    AudioComposerTest() { waited(studio.payment.account().refresh()); }
    // Runs before `audio` and the base's members are destroyed, so work still under way ends while
    // the objects it uses exist.
    ~AudioComposerTest() override { studio.runUntilIdle(); }

    // The kind goes first: a model that doesn't belong to the current kind gives way to that
    // kind's first model.
    void choose(AudioKind kind, const FalModel &model)
    {
        draft.setKind(kind);
        draft.setModel(model);
    }
    void awaitPrice(const FalModel &model) { waited(studio.payment.billing().refresh({model.id})); }
    void press()
    {
        order.generate();
        Studio::runUntil([this] { return !order.busy(); });
    }
    QList<GenerationRequest> ordered() const
    {
        QList<GenerationRequest> requests;
        for (const GenerationJob *job : store.tables().jobs.rows())
            requests.append(*requestOf(*store.library(), *job));
        return requests;
    }
    std::string notices() const
    {
        QStringList texts;
        for (const ComposerNotice &notice : order.notices())
            texts.append(notice.text);
        return texts.join(u'\n').toStdString();
    }

    // Has to stay above the three references, which are initialised from it in the order of
    // declaration.
    AudioComposer audio{services.shell, studio.payment, assistant, studio.jobs, composer};
    AudioDraft &draft = audio.draft();
    AudioOrderViewModel &order = *audio.order();
    AudioControlsViewModel &controls = *audio.controls();
    const BuiltInModels &known = builtIn();
};

} // namespace

TEST_F(AudioComposerTest, CreditsPayWhateverPayWithSays)
{
    // With `always` a second press on an unchanged draft adds no job; the next test sets `never`
    // and gets two.
    const PressInterval interval(PressInterval::always);
    // Picked on purpose: the request below has to name credits all the same.
    studio.payment.billing().setPicked(Billing::ownKey);
    const QUuid project = addProject(u"Rome"_s);
    state.setProjectID(project);
    choose(AudioKind::effect, known.soundEffect);
    awaitPrice(known.soundEffect);
    draft.updateLiveDraft(u"  rain @home\n"_s);
    EXPECT_EQ(order.price(), u"4 credits"_s);
    press();

    ASSERT_EQ(ordered().size(), 1);
    const GenerationRequest request = ordered().first();
    EXPECT_EQ(request.provider, ProviderID::credits);
    EXPECT_EQ(request.prompt, u"rain @home"_s);
    EXPECT_EQ(store.tables().jobs.rows().first()->projectID, project);
    EXPECT_EQ(state.message(),
        u"Making the sound effect with %1. It will appear in Rome when it is ready."_s.arg(known.soundEffect.name));
    EXPECT_EQ(draft.liveText(), u"  rain @home\n"_s);

    // Its text stays, and who presses twice by habit doesn't want another one.
    press();
    EXPECT_EQ(ordered().size(), 1);
    draft.updateLiveDraft(u"thunder"_s);
    press();
    EXPECT_EQ(ordered().size(), 2) << "that is another sound";
}

TEST_F(AudioComposerTest, MakesTheSameAgainWhenAskedAnew)
{
    const PressInterval interval(PressInterval::never);
    choose(AudioKind::effect, known.soundEffect);
    awaitPrice(known.soundEffect);
    draft.updateLiveDraft(u"rain"_s);
    press();
    press();
    EXPECT_EQ(ordered().size(), 2);
}

TEST_F(AudioComposerTest, SaysWhyNothingCanBeMade)
{
    EXPECT_FALSE(order.isReady());
    choose(AudioKind::music, known.minimaxMusic);
    draft.setText(u"slow"_s);
    EXPECT_FALSE(order.isReady());
    EXPECT_EQ(order.tip(), known.minimaxMusic.name + u" needs "_s + draft.missing()->label.toLower() + u'.');
    draft.set(draft.missing()->field, u"la"_s);
    EXPECT_TRUE(order.isReady());
    choose(AudioKind::music, known.lyria);
    // Exactly at the limit. An é is one character but two bytes in UTF-8, so counting bytes would
    // make this text twice too long.
    draft.setText(QString(*known.lyria.promptLimit, u'é'));
    EXPECT_TRUE(order.isReady());
    draft.updateLiveDraft(draft.liveText() + u' ');
    EXPECT_FALSE(order.isReady());
    draft.setText(draft.liveText());
    EXPECT_TRUE(QLatin1String(notices()).startsWith(known.lyria.name + u" takes up to "_s)) << notices();

    // A null price means that credits can't pay for the model, so the notice appears and the press
    // leaves no job.
    gateway.setPrice(known.dia.id, QJsonValue::Null);
    choose(AudioKind::voice, known.dia);
    draft.setText(u"Hello"_s);
    awaitPrice(known.dia);
    EXPECT_EQ(notices(), "Credits cannot pay for " + known.dia.name.toStdString() + " yet. Choose another model.");
    press();
    EXPECT_TRUE(ordered().isEmpty());
}

TEST_F(AudioComposerTest, AsksBeforeMuchIsSpent)
{
    gateway.setPrice(known.music.id, QJsonObject{{"credits", 501}});
    choose(AudioKind::music, known.music);
    draft.setText(u"slow"_s);
    awaitPrice(known.music);
    // Not press(): the question has to be read and answered before waiting for the order to end.
    order.generate();
    ASSERT_TRUE(services.alerts.asking());
    EXPECT_EQ(services.alerts.question().title, u"Use 501 credits?"_s);
    EXPECT_EQ(
        services.alerts.question().message, u"This sound costs more than 500 credits. A generation that fails costs nothing."_s);
    // Pressing again while the question is open must not get round it: a single 0 for an answer,
    // which declines, leaves no job.
    order.generate();
    services.alerts.answer(0);
    EXPECT_TRUE(ordered().isEmpty());
    order.generate();
    services.alerts.answer(1);
    Studio::runUntil([this] { return !order.busy(); });
    EXPECT_EQ(ordered().size(), 1);
}

TEST_F(AudioComposerTest, EachSettingHasItsControl)
{
    choose(AudioKind::voice, known.speech);
    EXPECT_FALSE(controls.voice().isEmpty());
    for (const AudioKind kind : {AudioKind::voice, AudioKind::music, AudioKind::effect}) {
        for (const FalModel &model : models(kind)) {
            choose(kind, model);
            // A voice has a control of its own and no chip, so has_value() takes 1 off: four
            // settings, one of them the voice, make three chips.
            EXPECT_EQ(controls.settings().size(), model.settingList().size() - AudioVoice::field(model).has_value())
                << model.id.toStdString();
            for (const SettingChip &chip : controls.settings()) {
                EXPECT_FALSE(chip.text.endsWith(u"· "_s)) << model.id.toStdString() << chip.text.toStdString();
                // Either the chip toggles or it has choices, not both and not neither.
                EXPECT_NE(chip.toggles, !chip.choices.isEmpty()) << model.id.toStdString() << chip.text.toStdString();
            }
        }
    }
    choose(AudioKind::music, known.music);
    const SettingChip &length = controls.settings().first();
    // The value is in milliseconds: 90000 / 1000 = 90 s, shown as 1 min 30 s.
    length.choose(u"90000"_s);
    EXPECT_EQ(controls.settings().first().shortText, u"1 min 30 s"_s);
    EXPECT_TRUE(controls.isClearable());
    controls.clear();
    EXPECT_FALSE(controls.isClearable());
}

TEST_F(AudioComposerTest, CountsTheLinesOfASong)
{
    const auto *const lyrics = [&]() -> const AudioExtraViewModel * {
        for (const QVariant &each : audio.words()->extras()) {
            const auto *extra = each.value<AudioExtraViewModel *>();
            if (extra->isLyrics())
                return extra;
        }
        return nullptr;
    }();
    ASSERT_TRUE(lyrics);
    for (const FalModel &model : models(AudioKind::music)) {
        if (!lyrics->isShown())
            choose(AudioKind::music, model);
    }
    // 30 s takes 4 lines and 12 s takes 2 without a note, and one line more brings it. Lengths
    // that are empty, zero or fractional bring none, even with 9 lines.
    const struct {
        const char *seconds;
        int lines;
        const char *note;
    } cases[] = {{"30", 5, "5 lines; about 4 fit in 30 s. Choose a longer length or shorten them."}, {"30", 4, ""}, {"18", 2, ""},
        {"12", 3, "3 lines; about 2 fit in 12 s. Choose a longer length or shorten them."}, {"12", 2, ""}, {"", 9, ""},
        {"0", 9, ""}, {"30.5", 9, ""}, {"+30", 4, ""}};
    for (const auto &[seconds, lines, note] : cases) {
        draft.set(u"duration"_s, QLatin1String(seconds));
        // The heading, the empty line and the last line break don't count: repeated(5) has to be
        // told as 5 lines.
        draft.set(u"lyrics"_s, u"[Verse]\n\n"_s + u"la\n"_s.repeated(lines));
        EXPECT_EQ(lyrics->note(), QLatin1String(note)) << seconds << ' ' << lines;
    }
}

TEST_F(AudioComposerTest, BeginsAnewWithEachWorkspace)
{
    choose(AudioKind::music, known.minimaxMusic);
    draft.setText(u"slow"_s);
    waited(services.workspaces.openWorkspace(folder.filePath(u"Other"_s)));
    EXPECT_EQ(draft.kind(), AudioKind::voice);
    EXPECT_EQ(draft.liveText(), QString());
    draft.setKind(AudioKind::music);
    EXPECT_EQ(draft.model(), models(AudioKind::music).first());
}

// Three presses come while the keyring is locked, the third with another text. After unlocking
// there has to be one job, and it carries the text of the first press.
TEST(AudioComposerWithALockedKeyring, BuysOnceHoweverOftenItIsPressed)
{
    const WorkspaceFolder folder;
    QueueProvider provider(pleasantOutputs);
    Outside outside = standIns(provider.hosts(), {});
    // Takes hold of `outside` before Payment is built from it, so the lock is in place from the
    // start.
    LockedKeyring keyring(outside);
    Services services(folder.filePath("settings"));
    Payment payment(services.shell, outside);
    Jobs jobs(services.shell, payment);
    Gallery gallery(services.shell, payment.billing(), jobs);
    Assistant assistant(services.shell, payment);
    Composer composer(services.shell, payment, assistant, gallery, jobs);
    AudioComposer audio(services.shell, payment, assistant, jobs, composer);
    waited(services.workspaces.openWorkspace(folder.filePath("Pelora")));

    audio.draft().updateLiveDraft(u"Hello"_s);
    audio.order()->generate();
    audio.order()->generate();
    audio.draft().updateLiveDraft(u"Hello there"_s);
    audio.order()->generate();
    keyring.unlock();
    Studio::runUntil([&] { return !audio.order()->busy() && !services.store.isBusy(); });
    ASSERT_EQ(provider.jobs().size(), 1);
    // The model's field may be `text` or `prompt`; the one that is missing gives an empty string,
    // so the sum is the text sent.
    EXPECT_EQ(provider.jobs().first().input.value(u"text").toString() + provider.jobs().first().input.value(u"prompt").toString(),
        u"Hello"_s);
    EXPECT_EQ(services.store.tables().assets.rows().first()->type(), MediaType::audio);
}
