#include "app/window_test.h"
#include "support/memory_secrets.h"
#include "support/queue_provider.h"
#include "support/stand_ins.h"

namespace {

// Held in a base that is listed ahead of WindowTest, so the provider already exists when the
// window's constructor arguments ask for its hosts, and it is destroyed only after the window.
struct Remote {
    QueueProvider provider;
};

// The window of somebody who has just installed the application: no gateway, and no key yet.
class FirstPicture : protected Remote, public WindowTest {
protected:
    FirstPicture()
        : WindowTest([this] {
            Outside outside = standIns(provider.hosts(), {});
            outside.keyring = [] { return std::make_unique<MemorySecrets>(); };
            return outside;
        }())
    {
    }

    // Everything that the user can see of it goes through the window: keys and clicks.
    void enterKey()
    {
        hand().key(Qt::Key_Comma, Qt::ControlModifier);
        const QWindowList windows = QGuiApplication::topLevelWindows();
        // The settings are a top-level window of their own, so they are looked up by their title
        // and get a separate driver.
        auto *settings = static_cast<QQuickWindow *>(*std::ranges::find(windows, u"Settings"_s, &QWindow::title));
        const WindowDriver there(*settings);
        there.click("fal.ai Key");
        there.click("fal.ai API key");
        there.type(QueueProvider::key());
        there.click("Save Key");
        // Finding this text before the window is closed confirms that the key has been saved.
        there.item("fal.ai key saved in keyring");
        settings->close();
        session.showWindow();
    }
    void write(const QString &prompt)
    {
        hand().key(Qt::Key_L, Qt::ControlModifier);
        hand().type(prompt);
    }
    void send()
    {
        hand().key(Qt::Key_Return);
        // An empty prompt means only that the composer has taken the order, not that the provider
        // accepts it: sendRefused() passes here as well. If the text stays, the composer's message
        // is printed as the reason.
        EXPECT_TRUE(soon([&] { return state.text().isEmpty(); })) << state.message().value_or(QString()).toStdString();
    }
    // An order that fails, though the next one wouldn't.
    void sendRefused()
    {
        provider.refuse(QueueProvider::Step::Submit, "Exhausted balance.");
        write("a red fox");
        send();
        // The refusal has to last until the store is idle. Lifted any earlier, it could let this
        // very order through.
        EXPECT_TRUE(soon([&] { return !services.store.isBusy(); }));
        provider.refuse(QueueProvider::Step::Submit, {});
    }
    // How often a text is shown.
    static int count(const QString &text, QQuickItem *in)
    {
        const bool shows = in->inherits("QQuickText") || in->inherits("QQuickTextEdit");
        // The item itself adds 0 or 1, then its children are searched. Hidden branches add
        // nothing, since isVisible() is also false below a hidden parent. The local variable hides
        // the function's name, hence the qualified call in the loop.
        int count = in->isVisible() && shows && in->property("text") == text;
        for (QQuickItem *child : in->childItems())
            count += FirstPicture::count(text, child);
        return count;
    }

    ComposerState &state = session.root().composer()->state();
};

} // namespace

TEST_F(FirstPicture, IsTypedAndSent)
{
    enterKey();
    // Holding the provider back keeps the first order unfinished, so that its card can be seen
    // generating and the second Return falls into that time.
    provider.hold(true);
    hand().key(Qt::Key_L, Qt::ControlModifier);
    hand().type("a red fox in the snow");
    hand().key(Qt::Key_Return);
    hand().item("Generating…");
    EXPECT_TRUE(session.root().composer()->state().text().isEmpty());
    hand().key(Qt::Key_Return); // held a little too long
    provider.hold(false);
    hand().item("a red fox in the snow");
    ASSERT_TRUE(soon([&] { return !services.store.isBusy(); }));

    // Return was pressed twice, but the second press found an empty prompt, so there is one job
    // and the price is paid once.
    ASSERT_EQ(provider.jobs().size(), 1);
    EXPECT_EQ(provider.jobs().first().input.value(u"prompt"), u"a red fox in the snow"_s);
    const Tables &tables = services.store.tables();
    ASSERT_EQ(tables.assets.rows().size(), 1);
    const Generation *generation = tables.generations.rows().first();
    EXPECT_EQ(generation->model, u"fal-ai/nano-banana-2"_s);
    EXPECT_EQ(provider.spent(), QueueProvider::price);
}

TEST_F(FirstPicture, IsTypedAfterAClickAnywhereInItsBox)
{
    write("a fox");
    QQuickItem &text = hand().item("Ask Pelora or describe what you want to create");
    const QRect lines = text.mapRectToScene(text.boundingRect()).toRect();
    // Each case is a spot around the line and the cursor position expected after a click there. "a
    // fox" has five characters, so spots to the left of the line give 0, and those below it or to
    // its right give 5.
    const struct {
        const char *where;
        QPoint place;
        int cursor;
    } cases[] = {{"on the mark", {lines.left() - 20, lines.center().y()}, 0},
        {"in the corner", {lines.left() - 32, lines.top() - 10}, 0}, {"below the text", {lines.left(), lines.bottom() + 8}, 5},
        {"before the mode", {lines.right() + 6, lines.center().y()}, 5},
        {"above the mode", {lines.right() + 40, lines.top() - 10}, 5}};
    for (const auto &[where, place, cursor] : cases) {
        // Without this the focus left by write() or by the case before would satisfy the check,
        // whatever the click did.
        text.setFocus(false);
        QTest::mouseClick(session.window(), Qt::LeftButton, {}, place);
        EXPECT_TRUE(text.hasActiveFocus()) << where;
        EXPECT_EQ(text.property("cursorPosition"), cursor) << where;
    }
    text.setFocus(false);
    hand().click("Audio");
    hand().click("Images and video");
    EXPECT_FALSE(text.hasActiveFocus()) << "that was for the buttons";
}

TEST_F(FirstPicture, TheNextPromptCanBeTypedAtOnce)
{
    enterKey();
    provider.hold(true);
    // Two items, so that the Left key further down has another one to move the selection to.
    const QUuid item = addItem();
    addItem();
    services.state.select({item}, item);
    write("a red fox");
    send();
    // Shift alone doesn't count as turning to something else: what is typed after it still reaches
    // the prompt.
    hand().key(Qt::Key_Shift);
    hand().type("3 foxes");
    EXPECT_EQ(state.text(), "3 foxes");

    // Any other key first, and it is the gallery that gets what is typed.
    send();
    EXPECT_EQ(services.state.selection(), QSet{item});
    hand().key(Qt::Key_Left);
    EXPECT_NE(services.state.selection(), QSet{item});
    hand().type("b");
    EXPECT_EQ(state.text(), "");

    // A field that the user has turned to meanwhile keeps the keyboard.
    write("a whale");
    hand().key(Qt::Key_F, Qt::ControlModifier);
    // Pressed through the object and not with Return, so that the order goes out while the search
    // field holds the keyboard.
    session.root().composer()->submit()->press();
    EXPECT_TRUE(soon([&] { return state.text().isEmpty(); }));
    hand().type("c");
    EXPECT_EQ(state.text(), "");
    EXPECT_EQ(services.state.filter().search, "c");
}

// Else the page would get the next letters, and Return would buy again what has just been refused.
TEST_F(FirstPicture, WhoSetsSomethingForTheNextPromptGoesOnWritingIt)
{
    enterKey();
    sendRefused();
    hand().click("Aspect ratio, Widescreen · 16:9");
    hand().click("Square · 1:1");
    // Each popup must be gone before the next key, or it could take the key that is meant for the
    // prompt.
    EXPECT_TRUE(vanishes("Square · 1:1"));
    hand().key(Qt::Key_Return);
    hand().click("Seed");
    hand().item("Any whole number");
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes("Any whole number"));
    hand().type("3 foxes");
    EXPECT_EQ(state.text(), "3 foxes");
    EXPECT_TRUE(soon([&] { return !services.store.isBusy(); }));
    // sendRefused() has lifted the refusal, so an order repeated by the Return above would have
    // gone through and left a job here.
    EXPECT_TRUE(provider.jobs().isEmpty());

    // The click goes 40 to the right of the text's edge, first at half its height and then 15
    // further down. The Space that follows shows whether the text got the keyboard, and write()
    // leaves a prompt for the next round to send.
    for (const int below : {0, 15}) {
        send();
        const QQuickItem &text = hand().item("Ask Pelora or describe what you want to create");
        QTest::mouseClick(session.window(), Qt::LeftButton, {}, text.mapToScene({40, text.height() / 2 + below}).toPoint());
        hand().key(Qt::Key_Space);
        EXPECT_EQ(state.text(), " ") << "a click there is for the text alone, " << below << " below its line, too";
        write("a blue fox");
    }
}

// Somebody who has left the prompt without knowing it: Return must not buy again what has just been refused.
TEST_F(FirstPicture, WhoWritesPastThePromptBuysNothing)
{
    enterKey();
    sendRefused();
    hand().key(Qt::Key_Escape);
    hand().type("a blue fox");
    hand().key(Qt::Key_Return);
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(soon([&] { return !services.store.isBusy(); }));
    EXPECT_TRUE(provider.jobs().isEmpty());

    // The counterpart: once Right has moved the keyboard to the card, Return does order again, and
    // the jobs go from none to one.
    hand().key(Qt::Key_Right); // to the card
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(soon([&] { return provider.jobs().size() == 1; }));
    EXPECT_TRUE(soon([&] { return !services.store.isBusy(); }));
}

TEST_F(FirstPicture, ItsCardGetsTheKeyboardUnlessSomethingIsSelected)
{
    enterKey();
    provider.hold(true);
    write("a red fox");
    send();
    hand().key(Qt::Key_Return); // for the prompt, which is empty
    EXPECT_TRUE(services.state.mode().isGallery());
    hand().key(Qt::Key_F, Qt::AltModifier);
    hand().item("New Project…");
    hand().key(Qt::Key_Escape); // closes only the menu
    EXPECT_TRUE(hand().vanishes("New Project…"));
    // This second Escape leaves the prompt. As nothing is selected, the new card then has the
    // keyboard, and Return opens its generation.
    hand().key(Qt::Key_Escape);
    hand().key(Qt::Key_Return);
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::generation);
}

TEST_F(FirstPicture, SaysOnceWhatItNeeds)
{
    const QString sentence = u"Add your fal.ai key under Settings → fal.ai Key."_s;
    write("a red fox");
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(soon([&] { return state.message() == sentence; }));
    hand().item(sentence);
    // The line above finds the sentence somewhere, while the count makes sure that it isn't
    // repeated elsewhere in the window.
    EXPECT_EQ(count(sentence, session.window()->contentItem()), 1);
    hand().click(sentence);
    const QList<Choice> tabs = services.settingsTabs.tabs();
    // Checked before enterKey(), which clicks the same tab itself and would hide whether the
    // sentence had led there.
    EXPECT_EQ(std::ranges::find(tabs, true, &Choice::selected)->title, "fal.ai Key");
    enterKey();
    EXPECT_TRUE(vanishes(sentence));
}

TEST_F(FirstPicture, EachKindOfModelIsShownFromItsTop)
{
    hand().click("Nano Banana 2");
    QQuickItem &list = hand().item("Models");
    const double most = list.property("contentHeight").toDouble() - list.height();
    ASSERT_GT(most, 0);
    // The end of the list is counted from originY, which needn't be 0 in a Qt list. With an origin
    // of -40, a content height of 900 and a height of 300, it lies at 560.
    list.setProperty("contentY", list.property("originY").toDouble() + most);
    hand().click("Text to Video");
    EXPECT_EQ(list.property("contentY"), list.property("originY"));
}

TEST_F(FirstPicture, ThePromptFollowsTheEditMenu)
{
    const auto choose = [this](const char *entry) {
        hand().click("Edit");
        hand().click(QString::fromLatin1(entry));
        return session.root().composer()->state().text().toStdString();
    };
    hand().key(Qt::Key_L, Qt::ControlModifier);
    hand().type("a fox");
    hand().key(Qt::Key_A, Qt::ControlModifier);
    EXPECT_EQ(choose("Cut"), "");
    EXPECT_EQ(choose("Undo"), "a fox");
    EXPECT_EQ(choose("Copy"), "a fox");
    // Moves to the end and drops any selection. With the whole text still selected, Paste would
    // replace it and give "a fox" once instead of twice.
    hand().key(Qt::Key_End, Qt::ControlModifier);
    EXPECT_EQ(choose("Paste"), "a foxa fox");
    EXPECT_EQ(choose("Undo"), "a fox");
    EXPECT_EQ(choose("Redo"), "a foxa fox");
}

TEST_F(WindowTest, ANoticeTakesNoMoreRoomThanItsText)
{
    session.window()->resize(1000, 660);
    ChosenModels &models = session.root().composer()->state().models();
    // Adds a video model that offers a single duration, so that choosing several of them must give
    // clips of different lengths. The name serves as the id too, so each call needs a name of its
    // own.
    const auto clipModel = [&](const QString &name, const QString &length) {
        const FalModel model{.id = name,
            .name = name,
            .output = MediaType::video,
            .hasPrompt = true,
            .settings = {{{.field = "duration", .label = "Duration", .values = {length}, .defaultValue = length}}}};
        services.catalog.add(model);
        return ComparisonModel{ProviderID::fal, model.option()};
    };
    models.chooseOnly(clipModel("Kling Video 3 Pro Image", "5"));
    models.selectModel(clipModel("Motion Pro of a Maker", "6"), true);
    const auto notice = [&](const QString &lengths) -> const QQuickItem & {
        return hand().item("Clips will differ in length: " + lengths);
    };
    notice("Kling Video 3 Pro Image 5 s · Motion Pro of a Maker 6 s.");
    // A third model makes the sentence longer while the notice is already there, so its height has
    // to follow the text.
    models.selectModel(clipModel("Cinema 3 with a very long name", "7"), true);
    const QQuickItem &text =
        notice("Kling Video 3 Pro Image 5 s · Motion Pro of a Maker 6 s · Cinema 3 with a very long name 7 s.");
    // Equal heights mean that the surrounding item neither keeps spare room nor cuts the text
    // short.
    EXPECT_EQ(text.parentItem()->height(), text.height());
}
