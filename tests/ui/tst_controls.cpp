#include "ui/choice.h"
#include "ui/choice_chip.h"
#include "ui/credit_mark.h"
#include "ui/double_clicks.h"
#include "ui/fresh_layouts.h"
#include "ui/isolated.h"
#include "ui/known_mouse.h"
#include "ui/popover_place.h"
#include "ui/view_test.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QTest>

namespace {

// What the controls under test get from C++, and where they note what happens.
class Notes : public QObject {
    Q_OBJECT
    Q_PROPERTY(QList<ChipChoice> ratios READ ratios CONSTANT)

public:
    int opened = 0;
    QStringList taken;

    Q_INVOKABLE void add(const QString &note) { taken << note; }
    QStringList take() { return std::exchange(taken, {}); }

    Q_INVOKABLE QList<Choice> longMenu()
    {
        QList<Choice> menu;
        for (int i = 1; i <= 60; ++i) {
            const QString title = u"Project %1"_s.arg(i);
            menu << Choice{.title = title, .action = [=, this] { add(title); }};
        }
        return menu;
    }
    Q_INVOKABLE QList<Choice> menu()
    {
        const QString newest = u"Opened %1"_s.arg(++opened);
        return {{.title = newest, .action = [=, this] { add(newest); }, .selected = true},
            {.title = u"Oldest"_s, .action = [this] { add(u"Oldest"_s); }},
            {.title = u"More"_s, .choices = {{.title = u"Rating"_s, .action = [this] { add(u"Rating"_s); }}}}};
    }
    QList<ChipChoice> ratios() const
    {
        return {{u"1:1"_s, u"Square"_s}, {u"16:9"_s, u"Wide"_s}, {u"21:9"_s, u"Cinema"_s, false}};
    }
};

class Controls : public ViewTest {
protected:
    Controls()
        : ViewTest(&notes)
    {
    }

    ~Controls() override { window.reset(); }

    Notes notes;
};

} // namespace

TEST_F(Controls, ARowShowsWhatTabLeadsTo)
{
    show("SidewaysFlickable { objectName: 'view'; width: 250; height: 30; contentWidth: row.width\n"
         "Row { id: row; Repeater { model: 4; PeloraButton { required property int index; width: 100; text: index } } } }\n"
         "PeloraButton { y: 100; text: 'below' }");
    const auto *view = window->findChild<QQuickItem *>(u"view"_s);
    const auto shown = [&] { return qRound(view->property("contentX").toReal()); };
    QList<int> places;
    for (int i = 0; i < 5; ++i) {
        hand().key(Qt::Key_Tab);
        places += shown();
    }
    EXPECT_EQ(places, (QList<int>{0, 0, 50, 150, 150}));

    const QPointF place(50, 15);
    for (const auto &[turns, expected] : {std::pair(1, 90), {100, 0}, {-100, 150}}) {
        QWheelEvent wheel(place, window->mapToGlobal(place), {}, {0, 120 * turns}, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(window.get(), &wheel);
        EXPECT_EQ(shown(), expected);
    }
}

TEST_F(Controls, AColumnShowsWhatTabLeadsTo)
{
    show("UprightFlickable { width: 300; height: 100; contentHeight: column.height\n"
         "Column { id: column; Repeater { model: 9; PeloraButton { required property int index; text: index } }\n"
         "PeloraTextArea { text: 'a' } PeloraButton { text: 'last' } } }");
    EXPECT_EQ(hand().tabFaults(), QStringList());
}

TEST_F(Controls, ButtonsTakeTheSizeOfTheViewAroundThem)
{
    show(R"(
        Column {
            PeloraButtonStyle.controlSize: PeloraButtonStyle.Mini
            PeloraButton { text: "Mini" }
            Item {
                width: 100; height: 40
                PeloraButtonStyle.controlSize: PeloraButtonStyle.Large
                PeloraButton { text: "Large" }
            }
            PeloraButton { text: "Tall"; height: 40 }
            PeloraButton { text: "Grow"; onClicked: parent.PeloraButtonStyle.controlSize = PeloraButtonStyle.Small }
        }
        PeloraButton { text: "Regular"; x: 300 })");
    EXPECT_EQ(hand().item("Mini").height(), 22);
    EXPECT_EQ(hand().item("Large").height(), 34);
    EXPECT_EQ(hand().item("Tall").height(), 40);
    EXPECT_EQ(hand().item("Regular").height(), 28);
    hand().click("Grow");
    EXPECT_EQ(hand().item("Mini").height(), 26);
    EXPECT_EQ(hand().item("Large").height(), 34);
}

TEST_F(Controls, OnlyTheLeftMouseButtonPresses)
{
    show(R"(
        Row {
            PeloraButton { text: "Face"; onClicked: window.notes.add(text) }
            PlainButton { text: "Plain"; onClicked: window.notes.add(text) }
            MenuRow { text: "Row"; onClicked: window.notes.add(text) }
        })");
    for (const QString name : {"Face", "Plain", "Row"}) {
        hand().click(name, Qt::RightButton);
        hand().click(name);
    }
    EXPECT_EQ(notes.take(), QStringList({"Face", "Plain", "Row"}));
}

TEST_F(Controls, ADragStaysWithItsSurfaceUntilItEnds)
{
    show(R"(DragSurface {
        width: 100; height: 100; follows: true
        onClicked: window.notes.add("clicked")
        onDraggedTo: place => window.notes.add("at " + place.x)
        onDropped: window.notes.add("dropped")
        onDragLost: window.notes.add("lost")
    })");
    const auto drag = [&] {
        QTest::mousePress(window.get(), Qt::LeftButton, {}, {50, 50});
        for (const int x : {52, 60, 300})
            QTest::mouseMove(window.get(), {x, 50});
    };
    const auto release = [&] { QTest::mouseRelease(window.get(), Qt::LeftButton, {}, {300, 50}); };
    drag();
    release();
    EXPECT_EQ(notes.take().join(u", "_s), "at 60, at 300, dropped");
    drag();
    QTest::keyClick(window.get(), Qt::Key_Escape);
    QTest::mouseMove(window.get(), {200, 50});
    release();
    EXPECT_EQ(notes.take().join(u", "_s), "at 60, at 300, lost");
    QTest::mouseClick(window.get(), Qt::LeftButton, {}, {50, 50});
    EXPECT_EQ(notes.take().join(u", "_s), "clicked");
}

TEST_F(Controls, MenusShowWhatHoldsWhenTheyOpen)
{
    show(R"(
        DropdownButton { text: "Sort"; x: 50; width: 250; onOpening: choices = window.notes.menu() })");
    hand().click("Sort");
    const QQuickItem &item = hand().item("Opened 1");
    EXPECT_GE(item.width(), 230);
    EXPECT_TRUE(item.property("ticked").toBool());
    EXPECT_FALSE(hand().item("Oldest").property("ticked").toBool());
    hand().click("Oldest");
    EXPECT_EQ(notes.take(), QStringList{"Oldest"});

    hand().click("Sort");
    hand().click("Opened 2");
    EXPECT_EQ(notes.take(), QStringList{"Opened 2"});

    // The second click closes it.
    hand().click("Sort");
    hand().item("Opened 3");
    hand().click("Sort");
    EXPECT_TRUE(soon([&] { return !hand().shows("Oldest"); }));
    EXPECT_EQ(notes.opened, 3);

    // With the keyboard alone, into a submenu.
    hand().key(Qt::Key_Tab);
    hand().key(Qt::Key_Return);
    hand().item("Opened 4");
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Down, Qt::Key_Right})
        hand().key(key);
    hand().item("Rating");
    hand().key(Qt::Key_Return);
    EXPECT_EQ(notes.take(), QStringList{"Rating"});
}

TEST_F(Controls, AMenuOutlivesTheCardAtWhichItWasOpened)
{
    show(R"(
        Loader {
            id: card
            sourceComponent: PeloraButton { text: "Card"; onClicked: menu.openAt(this, 0, 0, window.notes.menu()) }
        }
        PeloraButton { text: "Remove"; y: 200; onClicked: card.active = false }
        PeloraButton { text: "Another"; y: 300; onClicked: menu.openAtPointer(window.notes.menu()) }
        ChoiceMenu { id: menu })");
    hand().click("Card");
    hand().click("Oldest");
    hand().click("Remove");
    hand().click("Another");
    hand().click("Oldest");
    EXPECT_EQ(notes.take(), QStringList({"Oldest", "Oldest"}));
}

TEST_F(Controls, LongMenusScroll)
{
    show(R"(
        DropdownButton { text: "Project"; y: 350; onOpening: choices = window.notes.longMenu() })");
    hand().key(Qt::Key_Tab);
    hand().key(Qt::Key_Return);
    hand().item("Project 1");
    for (int i = 0; i < 60; ++i)
        hand().key(Qt::Key_Down);
    const QQuickItem &last = hand().item("Project 60");
    EXPECT_TRUE(soon([&] { return QRectF(0, 0, 600, 400).contains(last.mapRectToScene(last.boundingRect())); }));
    hand().key(Qt::Key_Return);
    EXPECT_EQ(notes.take(), QStringList{"Project 60"});
}

TEST_F(Controls, HoverWaitsWhileAMenuIsOpen)
{
    show(R"(
        DropdownButton { text: "Sort"; y: 300; onOpening: choices = window.notes.menu() }
        Item {
            width: 600; height: 100
            Accessible.role: Accessible.Pane; Accessible.name: "Card"
            QuietHover { onInsideChanged: window.notes.add(inside ? "in" : "out") }
        })");
    hand().hover("Card");
    EXPECT_EQ(notes.take(), QStringList{"in"});
    hand().click("Sort");
    EXPECT_EQ(notes.take(), QStringList{"out"});
    hand().item("Oldest");
    hand().hover("Card");
    hand().settles();
    EXPECT_EQ(notes.take(), QStringList());
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(soon([&] { return notes.taken == QStringList{"in"}; }));
}

TEST_F(Controls, ChipsOfferTheirValues)
{
    show(R"(
        ChoiceChip {
            text: "Ratio"; title: "Aspect ratio"; y: 200; x: 300; choices: window.notes.ratios; selection: "16:9"
            onChosen: value => { selection = value; window.notes.add(value) }
        })");
    hand().click("Ratio");
    EXPECT_TRUE(hand().item("Wide").property("checked").toBool());
    hand().click("Cinema"); // disabled
    hand().click("Wide");   // the same again counts, too
    EXPECT_EQ(notes.take(), QStringList{"16:9"});
    EXPECT_TRUE(soon([&] { return !hand().shows("Wide"); }));

    hand().click("Ratio");
    hand().item("Wide");
    hand().click("Ratio");
    EXPECT_TRUE(hand().vanishes("Wide"));

    hand().key(Qt::Key_Tab);
    hand().key(Qt::Key_Space);
    hand().item("Wide");
    EXPECT_TRUE(soon([&] { return hand().item("Wide").hasActiveFocus(); }));
    hand().key(Qt::Key_Up);
    hand().key(Qt::Key_Return);
    EXPECT_EQ(notes.take(), QStringList{"1:1"});
    EXPECT_TRUE(hand().vanishes("Wide"));

    // The button has the keyboard back, but only a key opens the list with a row that is lit.
    for (const bool byKey : {true, false}) {
        if (byKey)
            hand().key(Qt::Key_Space);
        else
            hand().click("Ratio");
        EXPECT_TRUE(soon([&] { return hand().item("Square").hasActiveFocus(); })) << byKey;
        EXPECT_EQ(hand().item("Square").property("visualFocus").toBool(), byKey);
        hand().key(Qt::Key_Escape);
        EXPECT_TRUE(hand().vanishes("Square"));
    }
}

TEST_F(Controls, ASegmentKeepsTheKeyboardWhenItIsChosen)
{
    show("SegmentedPicker { title: 'Ratio'; property int reads: 1; choices: reads ? window.notes.ratios : []; selection: '1:1'\n"
         "onChosen: value => { selection = value; ++reads } }");
    for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Right, Qt::Key_Space})
        hand().key(key);
    const QQuickItem *segment = window->activeFocusItem();
    EXPECT_EQ(segment->property("text"), u"Wide"_s);
    EXPECT_TRUE(segment->property("checked").toBool());
}

TEST_F(Controls, LayoutsGetOtherSizesRightAfterTheirItemsHaveGone)
{
    const FreshLayouts freshLayouts; // which the application has
    show("T.SplitView { id: view; objectName: 'view'; property var list: []; property real wide; anchors.fill: parent\n"
         "handle: Item { implicitWidth: 5 }\n"
         "ColumnLayout { T.SplitView.preferredWidth: view.wide; Repeater { model: view.list; PeloraText { text: 'x' } } }\n"
         "ColumnLayout { Repeater { model: view.list; PeloraText { text: 'x' } } } }",
        "import QtQuick.Layouts");
    auto *view = window->findChild<QQuickItem *>(u"view"_s);
    for (int i = 0; i < 30; ++i) {
        view->setProperty("list", QStringList{QString::number(i), u"b"_s});
        if (i % 4 < 2)
            view->setProperty("wide", 200 + i % 2 * 100);
        else
            window->resize(500 + i % 2 * 100, 400);
        EXPECT_TRUE(hand().settles());
    }
}

TEST_F(Controls, PopoversStayInsideTheWindow)
{
    show(R"(
        Repeater {
            model: ["Top", "Bottom"]
            PeloraButton {
                id: corner
                required property int index
                required property string modelData
                x: index * 540
                y: index * 370
                text: modelData
                onClicked: popover.open()
                Popover {
                    id: popover
                    Rectangle { implicitWidth: 250; implicitHeight: 900; Accessible.role: Accessible.Pane; Accessible.name: corner.text + " panel" }
                }
            }
        })");
    for (const QString name : {"Top", "Bottom"}) {
        hand().click(name);
        const QQuickItem &panel = hand().item(name + " panel");
        const QQuickItem &view = *panel.parentItem()->parentItem(); // which scrolls
        const QRectF place = view.mapRectToScene(view.boundingRect());
        EXPECT_TRUE(QRectF(0, 0, 600, 400).contains(place)) << name.toStdString();
        EXPECT_GT(place.height(), 300) << name.toStdString();
        hand().key(Qt::Key_Escape);
        EXPECT_TRUE(soon([&] { return !hand().shows(name + " panel"); }));
    }
}

TEST_F(Controls, KeysStayWithinAPopover)
{
    show(R"(
        Row {
            PeloraButton { text: "Before" }
            PeloraButton {
                text: "Open"
                onClicked: popover.open()
                Popover {
                    id: popover
                    Column { MenuRow { text: "First" } MenuRow { text: "Last" } }
                }
            }
            PeloraButton { text: "After" }
        })");
    hand().click("Open");
    hand().tabTo("Last");
    const auto reached = [&](Qt::Key key) {
        hand().click("First"); // keys lead back in after the pointer has been at work, too
        hand().key(key);
        return window->activeFocusItem()->property("text").toString();
    };
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Up, Qt::Key_Tab, Qt::Key_Backtab})
        EXPECT_EQ(reached(key), key == Qt::Key_Down || key == Qt::Key_Tab ? u"First"_s : u"Last"_s);
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(soon([&] { return !hand().shows("First"); }));
}

TEST_F(Controls, SheetsAnswerToReturnAndEscape)
{
    show(R"(
        PeloraButton { text: "New"; onClicked: sheet.open(); shortcut: "Return" }
        Sheet {
            id: sheet
            Column {
                PeloraField { placeholderText: "Name"; focus: true; onAccepted: window.notes.add("accepted") }
                PeloraButton { text: "Cancel"; shortcut: "Escape"; onClicked: { window.notes.add("cancel"); sheet.close() } }
                PeloraButton { text: "Create"; shortcut: "Return"; onClicked: { window.notes.add("create"); sheet.close() } }
            }
        })");
    for (const auto &[key, note] : {std::pair(Qt::Key_Return, "create"), std::pair(Qt::Key_Escape, "cancel")}) {
        hand().click("New");
        hand().click("Name");
        hand().type("a");
        hand().key(key);
        EXPECT_EQ(notes.take(), QStringList{note});
        EXPECT_TRUE(soon([&] { return !hand().shows("Name"); }));
    }
    // The button that has the keyboard comes first.
    hand().click("New");
    hand().click("Name");
    hand().key(Qt::Key_Tab);
    hand().key(Qt::Key_Return);
    EXPECT_EQ(notes.take(), QStringList{"cancel"});
}

TEST_F(Controls, ADoubleClickDoesNotAnswerTheSheetThatItOpens)
{
    show(R"(
        PeloraButton { anchors.centerIn: parent; text: "Delete"; onClicked: sheet.open() }
        Sheet {
            id: sheet
            PeloraButton { height: 200; text: "Delete for good"; onClicked: window.notes.add("deleted") }
        })");
    hand().doubleClick("Delete", [&] { hand().item("Delete for good"); });
    EXPECT_EQ(notes.take(), QStringList());
    hand().click("Delete for good");
    EXPECT_EQ(notes.take(), QStringList{"deleted"});
}

TEST_F(Controls, ADoubleClickOpensNothingOnThePageToWhichItLeads)
{
    const DoubleClicks doubleClicks; // which the application has
    show(R"(
        Item {
            id: pages
            property bool film: false
            Loader { visible: !pages.film; sourceComponent: PlainButton { text: "Film"; onClicked: pages.film = true } }
            Loader { visible: pages.film; sourceComponent: PlainButton { text: "Shot"; onClicked: window.notes.add("shot") } }
        })");
    hand().doubleClick("Film", [&] { hand().item("Shot"); });
    EXPECT_EQ(notes.take(), QStringList());
    hand().click("Shot");
    EXPECT_EQ(notes.take(), QStringList{"shot"});
}

TEST_F(Controls, ALongAlertKeepsItsTitleAndButtonsInSight)
{
    show(R"(
        Alert {
            visible: true; title: "Import"; message: "A file failed.\n".repeat(70)
            PeloraButton { text: "OK" }
        })");
    for (const QString name : {"Import", "OK"}) {
        const QQuickItem &item = hand().item(name);
        EXPECT_TRUE(QRectF(0, 0, 600, 400).contains(item.mapRectToScene(item.boundingRect()))) << name.toStdString();
    }
}

TEST_F(Controls, AFieldEditedInPlaceEndsOnce)
{
    show(R"(
        EditableField { text: "Harbour"; Accessible.name: "Title"; onEnded: window.notes.add(text) }
        PeloraField { y: 100; placeholderText: "Other" })");
    hand().click("Title");
    hand().key(Qt::Key_End);
    hand().type("s");
    // Its own menu takes the keyboard for a while.
    hand().click("Title", Qt::RightButton);
    hand().click("Select All");
    EXPECT_TRUE(soon([&] { return hand().item("Title").hasActiveFocus(); }));
    EXPECT_EQ(notes.take(), QStringList());
    hand().click("Other");
    EXPECT_EQ(notes.take(), QStringList{"Harbours"});
}

TEST_F(Controls, AFieldShowsHowATextBeginsThatNobodyWrites)
{
    show(R"(
        PeloraField { width: 100; placeholderText: "Walk" }
        PeloraField { y: 100; placeholderText: "Other" })");
    QQuickItem &field = hand().item("Walk");
    field.setProperty("text", "A long walk along the shore");
    EXPECT_EQ(field.property("cursorPosition").toInt(), 0);

    hand().click("Other");
    hand().key(Qt::Key_Backtab);
    hand().type("!");
    EXPECT_EQ(field.property("text").toString(), "A long walk along the shore!") << "who comes by a key goes on at the end";
    // Its own menu takes the keyboard for a while.
    QGuiApplication::clipboard()->setText("?");
    hand().click("Walk", Qt::RightButton);
    hand().click("Paste");
    EXPECT_TRUE(soon([&] { return field.hasActiveFocus(); }));
    hand().type("!");
    EXPECT_TRUE(field.property("text").toString().contains("?!"));
}

TEST_F(Controls, AMouseIsNoFingerOnATouchpad)
{
    // As many Wayland desktops have it: a touchpad, perhaps another later, and no mouse.
    QTest::createTouchDevice(QInputDevice::DeviceType::TouchPad);
    ASSERT_EQ(QPointingDevice::primaryPointingDevice()->pointerType(), QPointingDevice::PointerType::Finger);
    makeMouseKnown();
    QTest::createTouchDevice(QInputDevice::DeviceType::TouchPad);

    show(R"(
        PeloraField { width: 100; placeholderText: "Walk" }
        SidewaysFlickable { objectName: "row"; y: 100; width: 100; height: 30; contentWidth: 300 })");
    hand().click("Walk");
    hand().type("!");
    EXPECT_EQ(hand().item("Walk").property("text").toString(), "!");
    EXPECT_FALSE(hand().shows("Select All")) << "the text's menu";
    hand().click("Walk", Qt::RightButton);
    hand().click("Select All");

    const QPointF place(50, 115);
    QWheelEvent wheel(place, window->mapToGlobal(place), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(window.get(), &wheel);
    EXPECT_EQ(window->findChild<QQuickItem *>(u"row"_s)->property("contentX").toInt(), 60);
}

TEST_F(Controls, ANameFromRightToLeftBeginsAtTheLeftButNoParagraph)
{
    const QString name = u"فيلم الميناء"_s, story = u"كان يا ما كان"_s;
    show("PeloraText { width: 300; text: '" + name.toUtf8()
        + "' }\n"
          "PeloraText { y: 50; width: 300; text: '"
        + story.toUtf8() + "'; wrapMode: Text.Wrap }");
    const auto side = [&](const QString &text) { return hand().item(text).property("effectiveHorizontalAlignment").toInt(); };
    EXPECT_EQ(side(name), Qt::AlignLeft);
    EXPECT_EQ(side(story), Qt::AlignRight);
}

TEST_F(Controls, TipsExplainDisabledButtonsToo)
{
    show(R"(
        PeloraButton { text: "Cut Out"; tip: "Type what to keep first"; enabled: false })");
    hand().hover("Cut Out");
    EXPECT_TRUE(soon([&] { return hand().shows("Type what to keep first"); }));
}

TEST(Popovers, TurnToTheSideWithMoreRoom)
{
    const QSizeF window(600, 400);
    const QSizeF panel(200, 150);
    const struct {
        const char *what;
        QRectF item;
        Qt::Edge wanted;
        Qt::Edge edge;
        QRectF panel;
        QPointF tip;
    } cases[] = {
        {"room above", {250, 300, 100, 20}, Qt::TopEdge, Qt::TopEdge, {200, 141, 200, 150}, {100, 0}},
        {"none above", {250, 50, 100, 20}, Qt::TopEdge, Qt::BottomEdge, {200, 79, 200, 150}, {100, 0}},
        {"none below", {250, 300, 100, 20}, Qt::BottomEdge, Qt::TopEdge, {200, 141, 200, 150}, {100, 0}},
        {"in the corner", {0, 0, 40, 20}, Qt::BottomEdge, Qt::BottomEdge, {8, 29, 200, 150}, {12, 0}},
        {"room at the left", {400, 190, 100, 20}, Qt::LeftEdge, Qt::LeftEdge, {191, 125, 200, 150}, {0, 75}},
        {"none at the left", {50, 190, 100, 20}, Qt::LeftEdge, Qt::RightEdge, {159, 125, 200, 150}, {0, 75}},
        {"too little anywhere", {250, 150, 100, 130}, Qt::TopEdge, Qt::TopEdge, {200, 8, 200, 133}, {100, 0}},
    };
    for (const auto &[what, item, wanted, edge, place, tip] : cases) {
        const PopoverPlace shown = placePopover(item, panel, window, wanted);
        EXPECT_EQ(shown.edge, edge) << what;
        EXPECT_EQ(shown.panel, place) << what;
        EXPECT_EQ(shown.tip, tip) << what;
    }
}

TEST(Isolated, ANameFromRightToLeftTurnsNoLineRound)
{
    EXPECT_EQ(isolated("Anna"), "Anna");
    EXPECT_TRUE(u"1 · @أحمد"_s.isRightToLeft());
    EXPECT_FALSE((u"1 · @"_s + isolated("أحمد")).isRightToLeft());
}

TEST(CreditMark, ReplacesAmountsOnly)
{
    const CreditMark mark;
    const QString sign = u"<font color=\"#ff0000\">\U0001F152</font>&nbsp;"_s;
    const struct {
        const char *text;
        QString styled;
    } cases[] = {
        {"It costs 1 credit.", "It costs " + sign + "1."},
        {"1,250+ credits now, 12.5 credits later", sign + "1,250+ now, " + sign + "12.5 later"},
        {"12 Credits, credits, 3  credits, 4 creditsworth", "12 Credits, credits, 3  credits, 4 creditsworth"},
        {"fal.ai · ≈ $0.050", "fal.ai · ≈&nbsp;$0.050"},
        {"<img src=x> & 2 credits", "&lt;img src=x&gt; &amp; " + sign + "2"},
    };
    for (const auto &[text, styled] : cases)
        EXPECT_EQ(mark.styled(text, Qt::red), styled) << text;
}

#include "tst_controls.moc"
