/*
 * Checks which edits become undo steps and what undo and redo do to rows, links between rows, and
 * files. The fixture sets up assets with unnamed edits, which leave no step, so each test starts
 * with an empty history and counts its own steps. Undo and redo go through the library's history
 * and are waited for, while file work may still be under way afterwards; files() lets it finish
 * before it looks at the folder. Tests compare rows, step names or a full dump of the contents
 * before and after.
 */
#include "library/library_test.h"
#include "model/request.h"
#include "support/waited.h"

#include <QDirIterator>

namespace {

class LibraryHistoryTest : public LibraryTest {
protected:
    // Writes a file whose content is its name, then inserts the row without naming the edit, so
    // that undo can't take the asset away.
    const Asset *add(const QString &name)
    {
        const Asset asset = newAsset(name);
        library->workspace().write(asset.localFilePath, name.toUtf8());
        return library->edit([&](Edit &edit) { return edit.insert(asset); });
    }

    // Runs the file moves and the row edit as one operation. The first argument is a function that
    // returns the function giving the moves, and save makes the named edit that becomes the step.
    void move(const QList<FileMove> &moves, const std::function<void(Edit &)> &edit)
    {
        const auto save = [&] { library->edit(u"Rename Item"_s, edit); };
        EXPECT_TRUE(waited(library->moveFiles([&] { return [&] { return moves; }; }, save)));
    }
    void rename(const Asset *asset, const QString &path)
    {
        move({{asset->localFilePath, path}}, [&](Edit &edit) { edit.set(asset, &Asset::localFilePath, path); });
    }

    // Names of the steps that can be undone, oldest first.
    QStringList steps() const
    {
        QStringList names;
        for (const LibraryEdit &step : library->history().undo())
            names.append(step.name);
        return names;
    }

    // An error from the history passes through to the caller, which the tests of refused undos
    // rely on.
    void undo() { waited(library->history().apply(library, HistoryAction::undo)); }
    void redo() { waited(library->history().apply(library, HistoryAction::redo)); }

    QStringList files()
    {
        waited(library->moveFiles([] { return Library::FindMoves(); }, [] {})); // comes after the others
        QStringList paths;
        QDirIterator all(folder.path() + u"/Inbox"_s, QDir::Files, QDirIterator::Subdirectories);
        // "/Inbox/generated/" has 17 characters, so ".../Inbox/generated/new/a.png" becomes
        // "new/a.png".
        while (all.hasNext())
            paths.append(all.next().mid(folder.path().size() + 17));
        paths.sort();
        return paths;
    }
};

const auto path = [](const char *name) { return u"Inbox/generated/"_s + QString::fromLatin1(name); };

} // namespace

TEST_F(LibraryHistoryTest, TakesEveryRecordedEditBackAndMakesItAgain)
{
    const Asset *asset = add(u"a.png"_s);
    // Unnamed, so this setup isn't a step, yet its row is there for the last edit to remove.
    const QUuid reference = library->edit(
        [&](Edit &edit) { return edit.insert(SavedReference(u"fox"_s, u"Generic"_s, std::nullopt, {asset->id}, {}, {}))->id; });
    // Entry 0 is the state before the first step and entry n the state after step n; five edits
    // give six entries.
    std::vector<std::string> states{contentsOf(*library)};
    const auto edit = [&](const char *name, const std::function<void(Edit &)> &change) {
        library->edit(QString::fromLatin1(name), change);
        states.push_back(contentsOf(*library));
    };
    edit("Rating", [&](Edit &edit) { edit.set(asset, &Asset::rating, 3); });
    edit("Create Project", [&](Edit &edit) { edit.insert(Project(u"P"_s, u"P-1"_s)); });
    edit("Move Items", [&](Edit &edit) { edit.set(asset, &Asset::projectID, library->tables().projects.rows().first()->id); });
    // The asset lets go of the project in the same edit that removes it, so one undo must bring
    // back both the project and the link.
    edit("Delete Project", [&](Edit &edit) {
        edit.set(asset, &Asset::projectID, std::nullopt);
        edit.remove(library->tables().projects.rows().first());
    });
    edit("Restore", [&](Edit &edit) { edit.remove(library->tables().savedReferences.record(reference)); });

    // Walks back from the end: undoing step 5 must give states[4], and undoing step 1 must give
    // states[0].
    for (std::size_t step = states.size() - 1; step > 0; --step) {
        undo();
        EXPECT_EQ(contentsOf(*library), states[step - 1]) << "before step " << step;
    }
    // Undo with an empty list must do nothing, and in particular must not spoil the redos that
    // follow.
    undo(); // nothing is left
    for (std::size_t step = 1; step < states.size(); ++step) {
        redo();
        EXPECT_EQ(contentsOf(*library), states[step]) << "after step " << step;
    }
    EXPECT_EQ(steps().size(), 5);
    // Shows that the replayed edits reached the disk and not just the rows in memory.
    reopen();
    EXPECT_EQ(contentsOf(*library), states.back());
}

TEST_F(LibraryHistoryTest, OnlyNamedEditsThatChangeARecordedRowAreSteps)
{
    const Asset *asset = add(u"a.png"_s);
    // Three edits that leave no step: one without a name, one that sets the value already there,
    // and one that touches just a table the history doesn't record.
    library->edit([&](Edit &edit) { edit.set(asset, &Asset::rating, 2); });
    library->edit(u"Rating"_s, [&](Edit &edit) { edit.set(asset, &Asset::rating, 2); });
    library->edit(
        u"Links"_s, [&](Edit &edit) { edit.insert(AssetRelationship(asset->id, asset->id, RelationshipType::copiedFrom)); });
    EXPECT_EQ(steps(), QStringList());

    library->edit(u"Favorite"_s, [&](Edit &edit) { edit.set(asset, &Asset::favorite, true); });
    undo();
    library->edit(u"Rating"_s, [&](Edit &edit) { edit.set(asset, &Asset::rating, 2); });
    EXPECT_EQ(library->history().redo().size(), 1) << "an edit without changes keeps it";
    // An edit that throws is rolled back, so it too must leave the waiting redo alone.
    EXPECT_THROW(library->edit(u"Notes"_s,
                     [&](Edit &edit) {
                         edit.set(asset, &Asset::notes, u"x"_s);
                         throw PeloraError(u"No"_s);
                     }),
        PeloraError);
    EXPECT_EQ(library->history().redo().size(), 1);

    // An edit inside another one belongs to its step.
    library->edit(u"Outer"_s, [&](Edit &edit) {
        edit.set(asset, &Asset::rating, 4);
        library->edit(u"Inner"_s, [&](Edit &inner) { inner.set(asset, &Asset::favorite, true); });
    });
    EXPECT_EQ(steps(), QStringList(u"Outer"_s));
    // A real new step does clear the redo list, since the undone Favorite no longer follows from
    // the present state.
    EXPECT_TRUE(library->history().redo().empty());
    undo();
    EXPECT_FALSE(asset->favorite);

    // What the step doesn't record stays.
    const Project *project = library->edit([](Edit &edit) { return edit.insert(Project(u"P"_s, u"P-1"_s)); });
    // This step is limited to the assets table. Undo therefore takes the asset out of the project
    // but leaves the project's new date, though both were set in one edit.
    library->edit({u"Move Items"_s, LibraryTable::assets}, [&](Edit &edit) {
        edit.set(asset, &Asset::projectID, project->id);
        edit.set(project, &Project::updatedAt, Date{5});
    });
    undo();
    EXPECT_EQ(asset->projectID, std::nullopt);
    EXPECT_EQ(project->updatedAt, Date{5});
}

TEST_F(LibraryHistoryTest, EditsOfOneGestureAreOneStepUntilAnotherComesBetween)
{
    const Asset *asset = add(u"a.png"_s);
    // Saves the way a text field does while someone types: many small edits, tied together by the
    // gesture number.
    const auto type = [&](quint64 gesture, const QString &notes, bool favorite) {
        UndoStep step(u"Notes"_s);
        step.gesture = gesture;
        library->edit(step, [&](Edit &edit) {
            edit.set(asset, &Asset::notes, notes);
            edit.set(asset, &Asset::favorite, favorite);
        });
    };
    // Two ticks give two different numbers, so these are two gestures.
    const quint64 first = library->history().tick(), second = library->history().tick();
    type(first, u"a"_s, false);
    type(first, u"ab"_s, true); // concerns more of the row
    type(first, u"abc"_s, true);
    type(second, u"abcd"_s, true);
    library->edit(u"Rating"_s, [&](Edit &edit) { edit.set(asset, &Asset::rating, 3); });
    type(second, u"abcde"_s, true);
    // The three edits of the first gesture are one step. The second gesture has two, because
    // Rating came between and joining them across it would change the order.
    EXPECT_EQ(steps(), QStringList({u"Notes"_s, u"Notes"_s, u"Rating"_s, u"Notes"_s}));

    // These take back "abcde", the rating and "abcd", which leaves the end of the first gesture.
    undo();
    undo();
    undo();
    EXPECT_EQ(asset->notes, u"abc"_s);
    // Goes back to before the whole first gesture, including the favorite that only its second
    // edit brought in.
    undo();
    EXPECT_EQ(asset->notes, std::nullopt);
    EXPECT_FALSE(asset->favorite);
    redo();
    EXPECT_EQ(asset->notes, u"abc"_s);
    EXPECT_TRUE(asset->favorite);
}

TEST_F(LibraryHistoryTest, AnAddedAssetGoesToTheTrash)
{
    const Asset *asset = add(u"a.png"_s);
    // Adding the asset left no step, so the history is told about it afterwards.
    library->history().rememberAddedAssets({asset}, u"Import Media"_s);
    // Undo marks the row as deleted instead of removing it, so the asset pointer can still be used
    // here.
    undo();
    EXPECT_TRUE(asset->deletedAt);
    redo();
    EXPECT_FALSE(asset->deletedAt);
}

TEST_F(LibraryHistoryTest, AJobOutlivesTheStepInWhichItWasQueued)
{
    library->edit(u"Create Project"_s, [](Edit &edit) {
        const Project *project = edit.insert(Project(u"P"_s, u"P-1"_s));
        edit.insert(GenerationJob(project->id, GenerationRequest()));
    });
    // The project goes but the job stays, now without a project. Redo ties the same job to the
    // project again.
    undo();
    ASSERT_EQ(library->tables().jobs.rows().size(), 1);
    EXPECT_EQ(library->tables().jobs.rows().first()->projectID, std::nullopt);
    redo();
    EXPECT_TRUE(library->tables().jobs.rows().first()->projectID);
}

TEST_F(LibraryHistoryTest, RowsThatJoinedAProjectLeaveItAndComeBack)
{
    library->edit(u"Create Project"_s, [](Edit &edit) { edit.insert(Project(u"P"_s, u"P-1"_s)); });
    // Keeps the id and not the row, because undo removes the project's row.
    const QUuid project = library->tables().projects.rows().first()->id;
    const Asset *asset = add(u"a.png"_s);
    // These rows join after the step was recorded and by an unnamed edit, so undo must find them
    // itself and redo must remember them.
    const GenerationJob *job = library->edit([&](Edit &edit) {
        edit.set(asset, &Asset::projectID, project);
        return edit.insert(GenerationJob(project, GenerationRequest()));
    });
    // The second time shows that a redo leaves the step complete enough to be undone and redone
    // again.
    for (int time = 0; time < 2; ++time) {
        undo();
        EXPECT_TRUE(library->tables().projects.rows().isEmpty());
        EXPECT_FALSE(asset->projectID || job->projectID);
        redo();
        EXPECT_EQ(library->tables().projects.rows().first()->id, project);
        EXPECT_TRUE(asset->projectID == project && job->projectID == project);
    }
}

TEST_F(LibraryHistoryTest, KeepsAHundredStepsAndSixteenMegabytes)
{
    const Asset *asset = add(u"a.png"_s);
    const auto setNotes = [&](const QString &notes) {
        // Each step is named after the length of its notes, so a name tells which step is left.
        library->edit(QString::number(notes.size()), [&](Edit &edit) { edit.set(asset, &Asset::notes, notes); });
    };
    for (int i = 1; i <= 101; ++i)
        setNotes(QString(i, u'x'));
    EXPECT_EQ(steps().size(), 100);
    // Of 101 steps the one named "1" was dropped, so the oldest is "2".
    EXPECT_EQ(steps().first(), u"2"_s);
    // Big texts reach the size limit long before the count: after 10,485,760 and then 2,097,152
    // characters one step is left. The step to 17,825,792 characters is too big to be kept at all,
    // and the older one goes as well.
    setNotes(QString(10 << 20, u'x'));
    setNotes(QString(2 << 20, u'x'));
    EXPECT_EQ(steps().size(), 1);
    setNotes(QString(17 << 20, u'x'));
    EXPECT_EQ(steps().size(), 0);
}

TEST_F(LibraryHistoryTest, FilesGoWithTheirRows)
{
    const Asset *asset = add(u"a.png"_s);
    rename(asset, path("b.png"));
    undo(); // at once, while the old name may still be there
    // The row has its old path as soon as undo returns, whether or not the file has followed yet.
    EXPECT_EQ(asset->localFilePath, path("a.png"));
    redo();
    // After the waiting in files() there is one file under the final name, with no copy left under
    // the old one.
    EXPECT_EQ(files(), QStringList(u"b.png"_s));
}

TEST_F(LibraryHistoryTest, AMoveThatCannotBeTakenBackChangesNothing)
{
    const Asset *first = add(u"a.png"_s);
    const Asset *second = add(u"b.png"_s);
    move({{path("a.png"), path("new/a.png")}, {path("b.png"), path("new/b.png")}}, [&](Edit &edit) {
        edit.set(first, &Asset::localFilePath, path("new/a.png"));
        edit.set(second, &Asset::localFilePath, path("new/b.png"));
    });
    undo();
    redo();
    // Called just for its wait: the old names must be free before a foreign file is put in place
    // of one.
    files();
    library->workspace().write(path("b.png"), "somebody else's");
    try {
        undo();
        FAIL();
    } catch (const PeloraError &error) {
        EXPECT_EQ(error.message(), u"A file needed for Undo or Redo is missing, or its destination is occupied."_s);
    }
    // One blocked destination stops the whole step: a.png could have gone back, but neither row
    // nor file moves, the step stays, and the foreign file keeps its content.
    EXPECT_EQ(first->localFilePath, path("new/a.png"));
    EXPECT_EQ(steps().size(), 1);
    EXPECT_EQ(files(), QStringList({u"b.png"_s, u"new/a.png"_s, u"new/b.png"_s}));
    EXPECT_EQ(library->workspace().read(path("b.png")), "somebody else's");
}

TEST_F(LibraryHistoryTest, SaysThatABackupIsRunning)
{
    const Asset *asset = add(u"a.png"_s);
    library->edit(u"Favorite"_s, [&](Edit &edit) { edit.set(asset, &Asset::favorite, true); });
    library->setBackingUp(true);
    // The refusal comes before anything changes, so the step is still there and the same undo
    // works once the backup is over.
    EXPECT_EQ(failureOf([&] { undo(); }),
        u"Pelora is backing up this workspace. Please wait until the backup finishes before making changes."_s);
    library->setBackingUp(false);
    EXPECT_TRUE(asset->favorite);
    undo();
    EXPECT_FALSE(asset->favorite);
}

TEST_F(LibraryHistoryTest, AMissingThumbnailDoesNotStandInTheWay)
{
    const Asset *asset = add(u"a.png"_s);
    // No file is ever written for either thumbnail path.
    library->edit([&](Edit &edit) { edit.set(asset, &Asset::thumbnailFilePath, path("old.jpg")); });
    library->edit(u"Move Items"_s, [&](Edit &edit) { edit.set(asset, &Asset::thumbnailFilePath, path("new.jpg")); });
    undo();
    // Undo can't restore a path to a thumbnail that doesn't exist, so it leaves the field empty.
    // For a media file the same lack would refuse the undo.
    EXPECT_EQ(asset->thumbnailFilePath, std::nullopt);
}
