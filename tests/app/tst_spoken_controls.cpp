/*
 * Checks what accessibility tells of controls: their role, whether they are chosen, and which one
 * has the keyboard. The tests open panels in the window or the settings, then query the accessible
 * interface of a named item or of the focused one. Much of it runs from tables, where a row gives
 * what to open and what should be heard. The rows share one window, so a panel has to be closed
 * before a row that needs another.
 */
#include "app/tool_sheet_test.h"
#include "model/built_in_models.h"
#include "support/media_files.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"

#include <QAccessible>

namespace {

// A base placed before ToolSheetTest, because the gateway's address is needed to build the
// session. The account starts with 12 credits.
struct Remote {
    Remote() { gateway.setAccount(StandInGateway::token(), 12 * StandInGateway::credit); }

    StandInGateway gateway;
};

// What a screen reader says of controls, and of what has the keyboard.
class SpokenControls : protected Remote, public ToolSheetTest {
protected:
    SpokenControls()
        : ToolSheetTest(standIns({}, gateway.address()))
    {
        session.window()->resize(1360, 880);
        // The balance comes from the gateway, so the refresh is awaited before a test looks at
        // anything that depends on it.
        waited(session.root().payment()->account().refresh());
    }

    // Check boxes and radio buttons report "checked", tabs "selected"; both are told as "chosen".
    // A picked tab thus gives "chosen PageTab", another one "PageTab". The control must not be
    // null.
    static std::string spoken(QAccessibleInterface *control)
    {
        const QAccessible::State state = control->state();
        return std::string(state.checked || state.selected ? "chosen " : "") + qAccessibleRoleString(control->role());
    }
    std::string spoken(const QString &name) const { return spoken(QAccessible::queryAccessibleInterface(&hand().item(name))); }
    // Null while nothing has the keyboard, which is why isFocused() tests it before asking for the
    // name.
    QAccessibleInterface *focused() const { return QAccessible::queryAccessibleInterface(session.window()->activeFocusItem()); }
    bool isFocused(const QString &name) const
    {
        return soon([&] { return focused() && focused()->text(QAccessible::Name) == name; });
    }
};

} // namespace

TEST_F(SpokenControls, TellWhatIsChosen)
{
    const QUuid picture = addItem();
    const QUuid clip = add(makeClip(path(u"walk.mp4"_s), {.seconds = 1}));
    const QUuid rain = add(makeSound(path(u"rain.wav"_s), {.seconds = 1}));
    add(makeSound(path(u"steps.wav"_s), {.seconds = 1}));
    // Returns a closure that the loop runs later, so the id and the action are captured by value;
    // the parameters are gone by then.
    const auto act = [this](const QUuid &id, const QString &action) {
        return [=, this] {
            services.state.select({id}, id);
            hand().click(action);
        };
    };
    const auto click = [this](const QString &name) { return [=, this] { hand().click(name); }; };
    // An empty function, which the loop skips: the control is looked for in what is already on
    // screen.
    const std::function<void()> no;
    // The order of the rows matters. One with last = false leaves its panel open for the row
    // below: "Filters" is opened to read "Media: Any", the next row reads "Media: Videos" in the
    // same panel, and only then does Escape close it.
    const struct {
        std::function<void()> open;
        QString control;
        std::string spoken;
        bool last = true; // in what was opened
    } cases[] = {
        {no, u"Gallery"_s, "chosen PageTab"},
        {no, u"Contact Sheets"_s, "PageTab"},
        {no, u"Images and video"_s, "chosen RadioButton"},
        {no, u"Command"_s, "RadioButton"},
        {click(u"Filters"_s), u"Media: Any"_s, "chosen RadioButton", false},
        {no, u"Media: Videos"_s, "RadioButton"},
        {click(u"Reference"_s), u"1.png"_s, "CheckBox", false},
        {click(u"1.png"_s), u"1.png"_s, "chosen CheckBox"},
        {act(picture, u"Upscale…"_s), u"Clarity Upscaler"_s, "RadioButton"},
        {act(clip, u"Add Sound…"_s), u"rain-001.wav"_s, "RadioButton", false},
        {click(u"rain-001.wav"_s), u"rain-001.wav"_s, "chosen RadioButton"},
        {act(rain, u"Add to Clip…"_s), u"walk-001.mp4"_s, "RadioButton"},
        {act(rain, u"Join…"_s), u"steps-001.wav"_s, "CheckBox", false},
        {click(u"steps-001.wav"_s), u"steps-001.wav"_s, "chosen CheckBox"},
    };
    for (const auto &[open, control, spoken, last] : cases) {
        if (open)
            open();
        // The row's own "spoken" hides the member function, hence "this->".
        EXPECT_EQ(this->spoken(control), spoken) << control.toStdString();
        if (last) {
            hand().key(Qt::Key_Escape);
            hand().settles();
        }
    }
}

TEST_F(SpokenControls, TellWhichModelsAreChosen)
{
    session.root().payment()->billing().setPicked(Billing::ownKey);
    // A copy of a built-in model under its own id and name, so that its row can be recognised
    // among the others.
    FalModel brush = builtIn().fluxSchnell;
    brush.id = u"somebody/brush"_s;
    brush.name = u"Brush"_s;
    services.catalog.add(brush);
    session.root().composer()->models()->picker()->setOpen(true);
    hand().item(u"Compare multiple models"_s);
    // The keyboard goes to the chosen model when the picker opens. While a single model is picked,
    // the rows are radio buttons; comparing turns them into check boxes.
    EXPECT_TRUE(soon([&] { return spoken(focused()) == "chosen RadioButton"; })) << spoken(focused());
    hand().click(u"Compare multiple models"_s);
    // The limit of 100 ends the loop if the row can't be reached with the arrow key.
    for (int row = 0; row < 100 && !focused()->text(QAccessible::Name).startsWith(brush.name); ++row)
        hand().key(Qt::Key_Down);
    EXPECT_EQ(spoken(focused()), "CheckBox");
    hand().key(Qt::Key_Return);
    EXPECT_EQ(spoken(focused()), "chosen CheckBox");
}

TEST_F(SpokenControls, TellWhichPackIsChosen)
{
    const WindowDriver settings(settingsOf(session));
    // Hides the member of the same name, which searches the main window; this one searches the
    // settings.
    const auto spoken = [&](const QString &name) {
        return SpokenControls::spoken(QAccessible::queryAccessibleInterface(&settings.item(name)));
    };
    EXPECT_EQ(spoken(u"500 credits, USD 5.00"_s), "chosen RadioButton");
    EXPECT_EQ(spoken(u"Workspace"_s), "PageTab");
    settings.click(u"Workspace"_s);
    EXPECT_EQ(spoken(u"Workspace"_s), "chosen PageTab");
}

TEST_F(SpokenControls, PanelsTakeTheKeyboardAndTellTheirTitles)
{
    const QUuid picture = add(makePicture(path(u"Fox.png"_s), {.size = {64, 36}}));
    services.state.select({picture}, picture);
    // What has the keyboard depends on how the panel was opened: after a click it is the panel
    // itself, known by its title, after Return on the button it is the control named in "first".
    const struct {
        QString button, title, first;
    } cases[] = {
        {u"Edit…"_s, u"Edit Image"_s, u"What should change? e.g. make the jacket red"_s},
        {u"Animate…"_s, u"Animate"_s, u"Describe the motion and the camera"_s},
        {u"Variation…"_s, u"Variation"_s, u"Describe the alternative you want"_s},
        {u"Upscale…"_s, u"Upscale"_s, u"SeedVR2"_s},
        {u"Cut Out…"_s, u"Cut Out"_s, u"What to keep"_s},
        {u"Shot Set…"_s, u"Shot Set"_s, u"Front"_s},
        {u"Analyze…"_s, u"Analyze & Fix"_s, u"Analyze"_s},
        {u"Filters"_s, u"Filters"_s, u"Favorites"_s},
        {u"Reference"_s, u"Attach References"_s, u"Done"_s},
    };
    for (const auto &[button, title, first] : cases) {
        hand().click(button);
        EXPECT_TRUE(isFocused(title)) << button.toStdString() << focused()->text(QAccessible::Name).toStdString();
        hand().key(Qt::Key_Escape);
        hand().settles();
        // Escape has closed the panel. The button now takes the keyboard as if by Tab, so that the
        // second opening comes entirely from keys.
        hand().item(button).forceActiveFocus(Qt::TabFocusReason);
        hand().key(Qt::Key_Return);
        EXPECT_TRUE(isFocused(first)) << button.toStdString() << focused()->text(QAccessible::Name).toStdString();
        const QAccessibleInterface *panel = focused();
        // Climbs from the focused control to the dialog around it. Without a dialog the walk ends
        // at null, and the expectation below fails instead of crashing.
        while (panel && panel->role() != QAccessible::Dialog)
            panel = panel->parent();
        EXPECT_TRUE(panel && panel->text(QAccessible::Name) == title) << button.toStdString();
        hand().key(Qt::Key_Escape);
        hand().settles();
    }
}
