/*
 * Copies items from one workspace to another through the menus, then opens the target to see what
 * has arrived. Asking for the folder and answering are separate steps, and the tests act between
 * them by changing the selection or opening another workspace. Every message is closed before the
 * next step.
 */
#include "app/window_test.h"
#include "store/lookups.h"
#include "store/trash.h"

namespace {

class CopyingToWorkspace : public WindowTest {
protected:
    CopyingToWorkspace()
    {
        session.window()->resize(1360, 880);
        // Opened once so that the target exists, and before home, which has to be the current
        // workspace when a test begins.
        open(archive);
        open(home);
    }
    void open(const QString &workspace) { waited(services.workspaces.openWorkspace(workspace)); }
    void chooseInFileMenu()
    {
        session.root().inspector()->setVisible(false); // a part of it has the same name
        hand().click("File");
        hand().click("Copy to Workspace…");
    }
    void choose(const QString &workspace)
    {
        EXPECT_EQ(services.files.asking(), FileChooser::ForFolder);
        services.files.answer({QUrl::fromLocalFile(workspace)});
    }
    // Takes the message and closes it.
    std::string told(const QString &title)
    {
        hand().item(title);
        // Read while the question is still open, because the click on OK ends it.
        const QString message = services.alerts.question().message;
        hand().click("OK");
        EXPECT_TRUE(vanishes("OK"));
        return message.toStdString();
    }

    // Set before the constructor's body runs, while the first workspace is still open. After
    // open(archive) the store would name the other path.
    const QString home = services.store.workspacePath();
    const QString archive = folder.filePath(u"Archive"_s);
};

} // namespace

TEST_F(CopyingToWorkspace, KeepsItemsWhoseOriginalsAreDeletedThen)
{
    const QUuid project = services.projects.createProject(u"Boats"_s);
    const QUuid reference = addItem(), parent = addItem();
    const QUuid child = addItem([&](Asset &asset) {
        asset.projectID = project;
        asset.notes = u"For the cover"_s;
        asset.rating = 4;
    });
    const QUuid stranger = addItem();
    Library &library = *services.store.library();
    // The child was edited from the parent, and the parent was made with the reference, so copying
    // the child alone must bring three items. The stranger has no tie to them and stays behind.
    library.edit([&](Edit &edit) {
        const Generation made(parent, ImportedProvenance{.tool = u"Paint"_s, .prompt = u"A boat"_s}, Date::now());
        edit.insert(made);
        edit.insert(ReferenceAsset(made.id, reference, 0));
        edit.insert(Generation(child, ImportedProvenance{.tool = u"Paint"_s, .prompt = u"At night"_s}, Date::now()));
        edit.insert(AssetRelationship(parent, child, RelationshipType::editedFrom));
    });
    services.store.analyses().keep(SavedAnalysis{{5}, {.verdict = u"Too dark"_s}}, child);
    // Kept in memory, because the original file is deleted before the copy is compared with it.
    const QByteArray picture = library.workspace().read(item(child).localFilePath);

    hand().click("All Media");
    hand().click("At night", Qt::RightButton);
    hand().click("Copy to Workspace…");
    EXPECT_EQ(services.files.question().start, QUrl::fromLocalFile(folder.path()));
    services.state.select({stranger}, stranger); // what was chosen stays so
    choose(archive);
    EXPECT_TRUE(services.store.isBusy()); // so quitting asks first
    EXPECT_EQ(told("Copy complete"),
        "Copied 3 items, including references and parent history, to Archive’s Inbox. Items already present were skipped.");

    hand().click("At night");
    chooseInFileMenu();
    choose(archive);
    // All three items are there from the first time, so nothing is added.
    EXPECT_EQ(told("Copy complete"),
        "Copied 0 items, including references and parent history, to Archive’s Inbox. Items already present were skipped.");

    // Deletes the originals for good before the archive is opened, so the checks that follow can't
    // be met by anything left at home.
    services.curation.trash({reference, parent, child});
    waited(Trash(services.store).emptyTrash());
    open(archive);
    const Tables &tables = services.store.tables();
    hand().item("3 items");
    hand().item("At night");
    // A copy keeps its id, so the same lookup now finds it in the archive. Its project belongs to
    // the other workspace and isn't carried over.
    const Asset &copy = item(child);
    EXPECT_EQ(copy.projectID, std::nullopt);
    EXPECT_EQ(copy.notes, u"For the cover"_s);
    EXPECT_EQ(copy.rating, 4);
    EXPECT_EQ(services.store.library()->workspace().read(copy.localFilePath), picture);
    EXPECT_EQ(tables.generationIndex.first(child)->prompt, u"At night"_s);
    EXPECT_EQ(tables.parentEdges.first(child)->parentAssetID, parent);
    EXPECT_EQ(references(tables, *tables.generationIndex.first(parent)).first()->assetID, reference);
    EXPECT_EQ(services.store.analyses().entries[child].critique.verdict, u"Too dark"_s);
}

TEST_F(CopyingToWorkspace, IsOfferedWhenItCanBegin)
{
    // Fetches the menu afresh on each call, since the entry's state changes with the selection and
    // the running work.
    const auto entry = [&] {
        const QList<Choice> menu = services.commands.menu(Commands::File);
        return std::ranges::find(menu, u"Copy to Workspace…"_s, &Choice::title)->enabled;
    };
    EXPECT_FALSE(entry());
    const QUuid id = addItem();
    services.state.select({id}, id);
    EXPECT_TRUE(entry());
    for (const auto work : {LibraryStore::Work::Import, LibraryStore::Work::Export}) {
        // Held in a variable so that the work lasts until the end of the round.
        const auto running = services.store.begin(work);
        EXPECT_FALSE(entry());
    }
}

TEST_F(CopyingToWorkspace, StopsWhenAnotherWorkspaceIsOpenByThen)
{
    const QUuid id = addItem();
    services.state.select({id}, id);
    chooseInFileMenu();
    // Opened between the question and its answer, so the items asked about no longer belong to the
    // current workspace.
    open(folder.filePath(u"Third"_s));
    choose(archive);
    EXPECT_EQ(told("Pelora Studio"), "Nothing was copied, since another workspace has been opened meanwhile.");
    open(archive);
    EXPECT_TRUE(services.store.tables().assets.rows().isEmpty());
}
