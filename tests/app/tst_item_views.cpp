#include "app/window_test.h"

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
    std::string question() { return alerts.question().title.toStdString(); }
    std::string shown()
    {
        return asset(services.state.mode().id).filename().toStdString() + ' ' + central.position().toStdString();
    }

    WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    Alerts &alerts = services.alerts;
    CentralViewModel central{services};
    ItemDialogsViewModel dialogs{services.shell};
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

TEST_F(ItemViews, AskBeforeItemsGoToTheTrash)
{
    dialogs.askTrash();
    EXPECT_FALSE(alerts.asking());

    const QUuid a = add("a.png");
    const QUuid b = add("b.png");
    services.state.select({a, b, QUuid::createUuid()}, a);
    dialogs.askTrash();
    EXPECT_EQ(question(), "Move 2 items to Trash?");
    alerts.answer();
    EXPECT_FALSE(asset(a).deletedAt);
    EXPECT_EQ(services.state.selection().size(), 3);

    dialogs.askTrash();
    alerts.answer(1);
    EXPECT_TRUE(asset(a).deletedAt && asset(b).deletedAt);
    EXPECT_TRUE(services.state.selection().isEmpty());
}

TEST_F(ItemViews, AskWhereRestoredItemsReturnTo)
{
    const QUuid a = add("a.png");
    const QUuid b = add("b.png");
    services.curation.trash({a, b});
    services.store.requireLibrary().edit([&](Edit &edit) {
        SavedReference reference;
        reference.id = QUuid::createUuid();
        reference.assetIDs = {a};
        edit.insert(reference);
        for (int i = 0; i < 3; ++i) {
            ContactSheet sheet;
            sheet.id = QUuid::createUuid();
            sheet.assetIDs = {a, b};
            edit.insert(sheet);
        }
    });
    services.curation.askRestore({a, b});
    EXPECT_EQ(question(), "Restore 2 items?");
    EXPECT_EQ(alerts.question().message.toStdString(),
        "Before going to Trash, these were in 1 saved reference and 3 contact sheets. Restore Everywhere puts them back there "
        "too. Gallery Only takes them out of those, and removes a reference left with no images.");
    alerts.answer();
    EXPECT_TRUE(asset(a).deletedAt);

    services.curation.askRestore({a, b});
    alerts.answer(1);
    EXPECT_FALSE(asset(a).deletedAt);
    EXPECT_TRUE(services.store.tables().savedReferences.rows().isEmpty());
}

TEST_F(ItemViews, RenameFiles)
{
    const QUuid id = add("Mr. Smith.png");
    dialogs.askRename(id);
    EXPECT_EQ(dialogs.name(), "Mr. Smith");
    dialogs.rename(u"  "_s);
    EXPECT_FALSE(dialogs.isRenaming());
    EXPECT_EQ(asset(id).filename(), "Mr. Smith.png");

    dialogs.askRename(id);
    dialogs.rename(u"Anna"_s);
    EXPECT_TRUE(QTest::qWaitFor([&] { return asset(id).filename() == u"Anna.png"; }));

    add("taken.png");
    dialogs.askRename(id);
    dialogs.rename(u"taken"_s);
    EXPECT_TRUE(QTest::qWaitFor([&] { return alerts.asking(); }));
    EXPECT_EQ(alerts.question().message, "A file with this name already exists.");
}

TEST_F(WindowTest, GivesTheKeyboardToWhatItShowsOfAnItem)
{
    const QUuid a = addItem();
    const QUuid b = addItem();
    services.state.openAsset(a, {a, b});
    hand().item(u"1 of 2"_s);
    hand().key(Qt::Key_Right);
    hand().item(u"2 of 2"_s);

    session.root().gallery()->dialogs()->showPreview(a);
    hand().item(u"1.png"_s);
    hand().key(Qt::Key_Space);
    EXPECT_TRUE(vanishes(u"1.png"_s));

    session.root().gallery()->dialogs()->askRename(b);
    hand().item(u"Rename"_s);
    hand().type(u"c"_s);
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(QTest::qWaitFor([&] { return item(b).filename() == u"c.png"; }));
    EXPECT_TRUE(vanishes(u"Cancel"_s));

    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes(u"Back to Gallery"_s));
}

TEST_F(WindowTest, QuickClicksStepThroughAsManyItems)
{
    const QUuid a = addItem(), b = addItem(), c = addItem();
    services.state.openAsset(a, {a, b, c});
    hand().doubleClick(u"Next image · →"_s, [&] { hand().item(u"2 of 3"_s); });
    hand().item(u"3 of 3"_s);
}
