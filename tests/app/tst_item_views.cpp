#include "app/window_test.h"

#include <QAccessible>
#include <QSignalSpy>

namespace {

class ItemViews : public testing::Test {
protected:
    ItemViews() { waited(services.store.openWorkspace(folder.filePath(u"Pelora"_s))); }

    QUuid add(const QString &name)
    {
        Library &library = services.store.requireLibrary();
        const Asset asset(std::nullopt, MediaType::image, u"Inbox/"_s + name, name, {});
        library.workspace().write(asset.localFilePath, "x");
        library.edit([&](Edit &edit) { edit.insert(asset); });
        return asset.id;
    }
    const Asset &asset(const QUuid &id) { return *services.store.tables().assets.record(id); }
    std::string shown()
    {
        return asset(services.state.mode().id).filename().toStdString() + ' ' + central.position().toStdString();
    }

    WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    CentralViewModel central{services.shell};
};

} // namespace

TEST_F(ItemViews, StepThroughItemsAndLeadBack)
{
    const QUuid a = add("a.png");
    const QUuid b = add("b.png");
    const QUuid c = add("c.png");
    services.state.openAsset(a, {a, b, c});
    EXPECT_TRUE(central.isFullSize() && central.isFirst() && !central.isLast());
    EXPECT_EQ(central.returnTitle(), "Back to Gallery");
    EXPECT_EQ(shown(), "a.png 1 of 3");

    services.curation.trash({b});
    EXPECT_TRUE(central.press(Qt::Key_Right, Qt::KeypadModifier));
    EXPECT_EQ(shown(), "c.png 3 of 3");
    EXPECT_TRUE(central.press(Qt::Key_Down, Qt::NoModifier));
    EXPECT_EQ(shown(), "c.png 3 of 3");
    EXPECT_FALSE(central.press(Qt::Key_Left, Qt::ControlModifier));

    services.store.requireLibrary().edit([&](Edit &edit) { edit.remove(&asset(c)); });
    EXPECT_TRUE(central.isFullSize());
    EXPECT_TRUE(central.press(Qt::Key_Escape, Qt::NoModifier));
    EXPECT_FALSE(central.isFullSize());
}

TEST_F(ItemViews, OfWhatGoesToTheTrashGiveWayToTheNextItem)
{
    const QUuid a = add("a.png"), b = add("b.png"), c = add("c.png");
    services.state.openAsset(b, {a, b, c});
    services.curation.trash({b});
    EXPECT_EQ(shown(), "c.png 3 of 3");
    services.curation.trash({c});
    EXPECT_EQ(shown(), "a.png 1 of 3");
    services.curation.trash({a});
    EXPECT_FALSE(central.isFullSize());

    services.state.openAsset(b, {b});
    services.curation.setNotes(b, u"In the Trash"_s);
    EXPECT_EQ(shown(), "b.png 1 of 1");
}

TEST_F(WindowTest, GivesTheKeyboardToWhatItShowsOfAnItem)
{
    const QUuid a = addItem();
    const QUuid b = addItem();
    services.state.openAsset(a, {a, b});
    hand().item(u"1 of 2"_s);
    QSignalSpy said(&services.announcer, &Announcer::said);
    hand().key(Qt::Key_Right);
    hand().item(u"2 of 2"_s);
    const auto heard = [this] {
        return QAccessible::queryAccessibleInterface(session.window()->activeFocusItem())->text(QAccessible::Name);
    };
    EXPECT_EQ(heard(), u"2.png"_s);
    EXPECT_EQ(said.value(0), QVariantList{u"2.png"_s});

    session.root().gallery()->dialogs()->showPreview(a);
    hand().item(u"1.png"_s);
    EXPECT_TRUE(soon([&] { return heard() == u"1.png"; }));
    hand().key(Qt::Key_Space);
    EXPECT_TRUE(vanishes(u"1.png"_s));

    session.root().gallery()->dialogs()->askRename(b);
    hand().item(u"Rename"_s);
    hand().type(u"c"_s);
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(soon([&] { return item(b).filename() == u"c.png"; }));
    EXPECT_TRUE(vanishes(u"Cancel"_s));

    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes(u"Back to Gallery"_s));
}

TEST_F(WindowTest, OffersBelowAnItemOnlyWhatCanBeDoneWithIt)
{
    services.state.openAsset(addItem(), {});
    EXPECT_TRUE(hand().item(u"Use as Reference"_s).isEnabled());
    services.state.openAsset(addItem([](Asset &asset) { asset.mediaType = rawText(MediaType::video); }), {});
    EXPECT_FALSE(hand().item(u"Use as Reference"_s).isEnabled());
}

TEST_F(WindowTest, QuickClicksStepThroughAsManyItems)
{
    const QUuid a = addItem(), b = addItem(), c = addItem();
    services.state.openAsset(a, {a, b, c});
    hand().doubleClick(u"Next image · →"_s, [&] { hand().item(u"2 of 3"_s); });
    hand().item(u"3 of 3"_s);
}
