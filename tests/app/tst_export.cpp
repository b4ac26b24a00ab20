#include "app/window_test.h"

namespace {

class Exporting : public WindowTest {
protected:
    // Whether the sheet opens for as many items, and Escape closes it.
    void expectSheet(const QString &title)
    {
        hand().item(title);
        hand().key(Qt::Key_Escape);
        EXPECT_TRUE(vanishes(title)) << title.toStdString();
    }
};

} // namespace

TEST_F(Exporting, IsOfferedWhereverItemsAre)
{
    const QUuid a = addItem(), b = addItem();
    hand().key(Qt::Key_E, Qt::ControlModifier | Qt::ShiftModifier); // there is nothing to export
    services.state.select({a, b}, a);
    hand().key(Qt::Key_E, Qt::ControlModifier | Qt::ShiftModifier);
    expectSheet("Export 2 items");
    hand().click("Export");
    expectSheet("Export 2 items");

    services.state.inspect(item(a));
    services.curation.trash({b});
    hand().item("Export…").forceActiveFocus(); // at the foot of the inspector, which may be out of sight
    hand().key(Qt::Key_Return);
    expectSheet("Export 1 item");
    session.root().inspector()->setVisible(false);
    services.state.openAsset(a, {a});
    hand().click("Export…");
    expectSheet("Export 1 item");

    services.state.openContactSheet({ContactSheetSource::assets, {a, addItem()}});
    hand().click("Export Media…");
    expectSheet("Export 2 items");
}

TEST_F(Exporting, NeedsNoMouse)
{
    const QUuid a = addItem();
    services.state.select({a}, a);
    const Folder disk(folder.filePath(u"Disk"_s), true);
    hand().key(Qt::Key_E, Qt::ControlModifier | Qt::ShiftModifier);
    hand().item("Export 1 item");
    EXPECT_EQ(hand().tabFaults(), QStringList());
    while (services.files.asking() == FileChooser::Nothing) {
        hand().key(Qt::Key_Tab);
        if (session.window()->activeFocusItem()->property("text") == u"Choose Folder…"_s)
            hand().key(Qt::Key_Return);
    }
    services.files.answer({QUrl::fromLocalFile(disk.path())});
    hand().item("Disk");
    hand().key(Qt::Key_Backtab); // from the button, which Return would press again
    hand().key(Qt::Key_Return);
    hand().item("Export complete");
    ASSERT_EQ(disk.names({}).size(), 1);
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(vanishes("Export complete"));
}
