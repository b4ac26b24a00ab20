/*
 * Drives the trash, restore and rename dialogs against a workspace of its own. A dialog model or
 * the curation service asks, the shared alerts hold the question, and the test answers it, then
 * reads the asset's record to see whether anything was written. The workspace must be open before
 * add() can use its library.
 */
#include "gallery/item_dialogs_view_model.h"
#include "shell/services.h"
#include "store/store_test.h"

namespace {

class ItemDialogs : public testing::Test {
protected:
    ItemDialogs() { waited(services.store.openWorkspace(folder.filePath(u"Pelora"_s))); }

    // Writes a real file beside the record, so that a rename has something on disk to act on.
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

    WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    Alerts &alerts = services.alerts;
    ItemDialogsViewModel dialogs{services.shell};
};

} // namespace

TEST_F(ItemDialogs, AskBeforeItemsGoToTheTrash)
{
    dialogs.askTrash();
    EXPECT_FALSE(alerts.asking());

    const QUuid a = add("a.png");
    const QUuid b = add("b.png");
    // The third id has no record, so the question counts 2 items while the selection keeps its 3.
    services.state.select({a, b, QUuid::createUuid()}, a);
    dialogs.askTrash();
    EXPECT_EQ(question(), "Move 2 items to Trash?");
    // Answering without an index declines: nothing is trashed and the selection stays. Index 1
    // below carries it out.
    alerts.answer();
    EXPECT_FALSE(asset(a).deletedAt);
    EXPECT_EQ(services.state.selection().size(), 3);

    dialogs.askTrash();
    alerts.answer(1);
    EXPECT_TRUE(asset(a).deletedAt && asset(b).deletedAt);
    EXPECT_TRUE(services.state.selection().isEmpty());
}

TEST_F(ItemDialogs, AskWhereRestoredItemsReturnTo)
{
    const QUuid a = add("a.png");
    const QUuid b = add("b.png");
    services.curation.trash({a, b});
    services.store.requireLibrary().edit([&](Edit &edit) {
        SavedReference reference;
        reference.id = QUuid::createUuid();
        reference.assetIDs = {a};
        edit.insert(reference);
        // Both items are in all three sheets, yet the message says 3 and not 6, because it counts
        // sheets rather than memberships.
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
    // Index 1 is Gallery Only here. The reference held just a, so it is left empty and is removed.
    alerts.answer(1);
    EXPECT_FALSE(asset(a).deletedAt);
    EXPECT_TRUE(services.store.tables().savedReferences.rows().isEmpty());
}

TEST_F(ItemDialogs, RenameFiles)
{
    const QUuid id = add("Mr. Smith.png");
    dialogs.askRename(id);
    EXPECT_EQ(dialogs.name(), "Mr. Smith");
    dialogs.rename(u"  "_s);
    EXPECT_FALSE(dialogs.isRenaming());
    EXPECT_EQ(asset(id).filename(), "Mr. Smith.png");

    dialogs.askRename(id);
    dialogs.rename(u"Anna"_s);
    EXPECT_TRUE(soon([&] { return asset(id).filename() == u"Anna.png"; }));

    add("taken.png");
    dialogs.askRename(id);
    // The name is given without its extension, so it becomes taken.png and collides with the file
    // just added.
    dialogs.rename(u"taken"_s);
    EXPECT_TRUE(soon([&] { return alerts.asking(); }));
    EXPECT_EQ(alerts.question().message, "A file with this name already exists.");
}
