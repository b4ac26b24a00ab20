#include "app/own_key_test.h"
#include "jobs/job_record.h"
#include "model/built_in_models.h"
#include "support/media_files.h"
#include "support/press_interval.h"
#include "ui/double_clicks.h"

namespace {

// Return, pressed twice.
class DoublePress : public OwnKeyTest<ToolSheetTest> {
protected:
    DoublePress()
    {
        provider.hold(true);
        FalModel editor = builtIn().fluxSchnell;
        editor.id = u"somebody/edit"_s;
        editor.name = u"Brush"_s;
        editor.category = u"image-to-image"_s;
        editor.imageInput = {FalModel::ImageInput::Kind::list, u"image_urls"_s, false};
        services.catalog.add(editor);
        services.store.requireLibrary().edit([&](Edit &edit) {
            const GenerationRequest request{.model = editor.id, .prompt = u"a fox"_s};
            edit.insert(Generation(fox, GenerationJob(std::nullopt, request), request, nullptr, 1, std::nullopt));
        });
    }

    void write(const QString &text)
    {
        hand().key(Qt::Key_L, Qt::ControlModifier);
        hand().type(text);
    }
    void writeSound(const QString &text)
    {
        hand().key(Qt::Key_A, Qt::ControlModifier | Qt::ShiftModifier);
        hand().type(text);
    }
    // The keyboard is in the text, where Return sends it.
    bool returnSends(const QString &text) const
    {
        return soon([&] { return session.window()->activeFocusItem()->property("text").toString() == text; });
    }
    bool isReady(const QString &button) const
    {
        return soon([&] { return hand().item(button).isEnabled(); });
    }
    // Everything that was ordered so far.
    qsizetype orders()
    {
        const auto isIdle = [this] {
            return !session.root().composer()->submit()->busy() && !session.root().audioComposer()->order()->busy();
        };
        EXPECT_TRUE(soon(isIdle));
        EXPECT_TRUE(hand().settles());
        return services.store.tables().jobs.rows().size();
    }

    const DoubleClicks doubleClicks;                 // which the application has
    const PressInterval apart{PressInterval::never}; // each press is one of its own, but for a doublePress()
    const QUuid fox = addItem([](Asset &asset) { asset.width = 1600, asset.height = 900; });
};

} // namespace

TEST_F(DoublePress, SendsNoTextThatGetsTheKeyboardBack)
{
    const QUuid yard = add(makeSound(path(u"Yard.wav"_s), {.seconds = 2}));
    const auto press = [&](const QString &closed) {
        hand().doublePress(Qt::Key_Return, [&] {
            EXPECT_TRUE(vanishes(closed));
            EXPECT_TRUE(returnSends(u"a fox"_s));
        });
    };
    for (const bool sound : {false, true}) {
        sound ? writeSound(u"a fox"_s) : write(u"a fox"_s);
        services.alerts.tell(u"The disk is full."_s);
        hand().item(u"The disk is full."_s);
        const qsizetype before = orders();
        press(u"The disk is full."_s);
        EXPECT_EQ(orders(), before);

        services.state.inspect(item(yard));
        hand().click(u"Split into Parts…"_s);
        EXPECT_TRUE(isReady(u"Split into Parts"_s));
        press(u"Split into Parts"_s);
        EXPECT_EQ(orders(), before + 1);
        const GenerationJob &last = *services.store.tables().jobs.rows().first();
        EXPECT_EQ(requestOf(services.store.requireLibrary(), last)->model, builtIn().splitParts.id);
    }

    write({});
    hand().key(Qt::Key_N, Qt::ControlModifier);
    hand().item(u"New Project"_s);
    hand().type(u"Rome"_s);
    press(u"New Project"_s);
    EXPECT_EQ(orders(), 2);
    hand().key(Qt::Key_Return);
    EXPECT_EQ(orders(), 3) << "a press of its own";
}

TEST_F(DoublePress, AnswersNothingThatItHasOpened)
{
    const auto press = [&](const QString &button, const std::function<void()> &opens) {
        hand().item(button).forceActiveFocus(Qt::TabFocusReason);
        hand().doublePress(Qt::Key_Return, opens);
        EXPECT_EQ(orders(), 0) << button.toStdString();
    };
    services.state.inspect(item(add(makeSound(path(u"Yard.wav"_s), {.seconds = 2}))));
    for (const auto &[opens, buys] :
        {std::pair(u"Clean Up…"_s, u"Clean Up Speech"_s), {u"Split into Parts…"_s, u"Split into Parts"_s}}) {
        press(opens, [&] { EXPECT_TRUE(isReady(buys)); });
        hand().key(Qt::Key_Escape);
        EXPECT_TRUE(vanishes(buys));
    }

    services.state.select({fox}, fox);
    press(u"Variation…"_s, [&] { EXPECT_TRUE(returnSends(u"a fox"_s)); });
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes(u"Describe the alternative you want"_s));

    press(u"Reuse Settings"_s, [&] { EXPECT_TRUE(returnSends(u"a fox"_s)); });
}

TEST_F(DoublePress, BuysOneVoice)
{
    writeSound(u"Hello"_s);
    hand().doublePress(Qt::Key_Return, [&] { EXPECT_EQ(orders(), 1); });
    EXPECT_EQ(orders(), 1);
}

TEST_F(DoublePress, ChoosesAReferenceAndSends)
{
    ComposerState &prompt = session.root().composer()->state();
    EXPECT_TRUE(prompt.models().useModel(false));
    prompt.edit([&](GenerationRequest &request) {
        request.referenceIDs = {fox};
        request.referenceBindings = {{.assetID = fox, .label = u"Hero"_s}};
    });
    write(u"in the snow, @"_s);
    hand().item(u"1 · @Hero"_s);
    hand().doublePress(Qt::Key_Return, [&] { EXPECT_EQ(prompt.text(), u"in the snow, @Hero "_s); });
    EXPECT_EQ(orders(), 1);
}
