#include "shell/services.h"
#include "store/store_test.h"
#include "ui/view_test.h"

#include <QAccessible>
#include <QCoroFuture>
#include <QPromise>
#include <QSignalSpy>

namespace {

// The panel of an action on trial. What it orders ends when the test says so.
class TrialPanel : public ActionPanel {
public:
    void order(const QFuture<QString> &failure) { run(work(failure)); }

private:
    static QCoro::Task<> work(QFuture<QString> failure)
    {
        const QString text = co_await failure;
        if (!text.isEmpty())
            throw PeloraError(text);
    }
};

struct Studio {
    const WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    ActionPanels &panels = services.itemActions.panels();
};

// A window with the button of an action in it, as the inspector has them.
class ActionPanelsTest : public Studio, public ViewTest {
protected:
    ActionPanelsTest()
        : ViewTest(&panels)
    {
        waited(services.workspaces.openWorkspace(folder.filePath(u"Pelora"_s)));
        for (QUuid *id : {&a, &b}) {
            const Asset asset(
                std::nullopt, MediaType::image, u"Inbox/imported/%1.png"_s.arg(uuidText(QUuid::createUuid())), {}, {});
            *id = services.store.requireLibrary().edit([&](Edit &edit) { return edit.insert(asset)->id; });
        }
        const auto offer = [](const ItemTargets &) { return Choice{.title = u"Try…"_s}; };
        services.itemActions.add(ItemMenu::edit, ActionPlace::menu | ActionPlace::tool, offer,
            ItemActions::Panel{"Shots/TrialPanel", [this](const QUuid &itemID) {
                                   auto made = std::make_unique<TrialPanel>();
                                   panel = made.get();
                                   about = itemID;
                                   return made;
                               }});
        show("PeloraField { focus: true; placeholderText: 'before' }\n"
             "PeloraButton { id: button; x: 400; y: 200; text: 'Try…'\n"
             "  readonly property bool panelOpen: (window.notes as ActionPanels).action === 0\n"
             "  onPanelOpenChanged: { if (panelOpen) popover.openBeside(button); } }\n"
             "ActionPopover { id: popover; panels: window.notes as ActionPanels }",
            "import Pelora.Shell");
    }
    ~ActionPanelsTest() override { window.reset(); }

    void press(const QUuid &id)
    {
        const Asset &asset = *services.store.tables().assets.record(id);
        services.itemActions.press(0, {asset, {id}, ActionPlace::tool});
    }
    QString typed() const { return window->activeFocusItem()->property("text").toString(); }
    // Whether a screen reader comes to read this, since it has got the keyboard.
    bool isHeard(const QString &name) const
    {
        const auto heard = [&] {
            return QAccessible::queryAccessibleInterface(window->activeFocusItem())->text(QAccessible::Name);
        };
        return soon([&] { return heard() == name; });
    }
    bool closes() const { return hand().vanishes(u"What should change?"_s); }

    QUuid a, b;
    QPointer<TrialPanel> panel;
    QUuid about;
};

} // namespace

TEST_F(ActionPanelsTest, TakeTheKeyboardAndGiveItBack)
{
    const QQuickItem *before = window->activeFocusItem();
    press(a);
    hand().item(u"What should change?"_s);
    EXPECT_EQ(about, a);
    EXPECT_TRUE(isHeard(u"What should change?"_s)) << "its field waits for a click";
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(closes());
    EXPECT_EQ(window->activeFocusItem(), before);
    EXPECT_TRUE(soon([&] { return !panel; }));

    press(a); // after a key
    EXPECT_TRUE(isHeard(u"Warmer light"_s));
    hand().type(u"x"_s);
    EXPECT_EQ(typed(), "x");
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(closes());

    press(a);
    EXPECT_TRUE(isHeard(u"Warmer light"_s));
    EXPECT_EQ(typed(), "") << "each opening is new";
    hand().click(u"Done"_s);
    EXPECT_TRUE(closes());
}

TEST_F(ActionPanelsTest, CloseAtAClickBesideThem)
{
    press(a);
    hand().item(u"What should change?"_s);
    hand().click(u"before"_s);
    EXPECT_TRUE(closes());
    EXPECT_EQ(panels.action(), -1);
}

TEST_F(ActionPanelsTest, OpenFromTheMenuOfAnItem)
{
    press(a);
    hand().item(u"What should change?"_s);
    const QSignalSpy asked(&services.itemActions, &ItemActions::inspectorAsked);
    services.itemActions.menu({*services.store.tables().assets.record(b), {b}}).first().choose();
    EXPECT_EQ(about, b);
    EXPECT_EQ(services.state.inspectedID(), b);
    EXPECT_EQ(asked.count(), 1);
    EXPECT_TRUE(isHeard(u"What should change?"_s)) << "the panel of the other item has given way";
}

TEST_F(ActionPanelsTest, GoOnWithWhatWasOrderedWhenTheyClose)
{
    QPromise<QString> order;
    order.start();
    press(a);
    hand().item(u"What should change?"_s);
    panel->order(order.future());
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(closes());
    ASSERT_TRUE(panel && panel->busy());
    order.addResult(u"The disk is full."_s);
    order.finish();
    EXPECT_TRUE(soon([&] { return !panel; }));
    EXPECT_EQ(services.alerts.question().message, "The disk is full.");
}

TEST_F(ActionPanelsTest, LeaveThePanelOpenThatHasTakenTheirPlace)
{
    QPromise<QString> order;
    order.start();
    press(a);
    hand().item(u"What should change?"_s);
    const QPointer<TrialPanel> first = panel;
    first->order(order.future());
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(closes());
    press(b);
    hand().item(u"What should change?"_s);
    ASSERT_TRUE(first && first != panel);
    first->close(); // as a panel does when its order is placed
    EXPECT_GE(panels.action(), 0);
    order.addResult(QString());
    order.finish();
}
