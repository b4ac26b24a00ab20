/*
 * Checks the copying of items from the open workspace into another one, the Archive that the
 * fixture sets up. Refusals are compared by their message, successes by the number of items
 * copied. Two tests then open the archive in the same store to see what has arrived, one of them
 * after the copier was destroyed in the middle of its work.
 */
#include "intake/copy_to_workspace.h"
#include "intake/files_test.h"
#include "store/store_test.h"

namespace {

class CopyToWorkspaceTest : public StoreTest {
protected:
    CopyToWorkspaceTest()
    {
        QDir(folder.path()).mkdir(u"Archive"_s);
        // Opening a library turns the empty folder into a workspace; a plain folder would be
        // refused as a destination.
        Library::open(archive);
    }
    QList<QUuid> addItems(int count)
    {
        QList<QUuid> ids;
        for (int i = 0; i < count; ++i)
            ids.append(addAsset(u"Inbox/generated/%1.png"_s.arg(i)));
        return ids;
    }
    std::string refused(const QList<QUuid> &ids, const QString &destination)
    {
        return failureOf(copies->copyToWorkspace(ids, destination)).toStdString();
    }

    const QString archive = folder.filePath(u"Archive"_s);
    // It is optional so that a test can destroy it while a copy is under way.
    std::optional<CopyToWorkspace> copies{std::in_place, store};
};

} // namespace

TEST_F(CopyToWorkspaceTest, WaitsForOtherWork)
{
    const QUuid id = addAsset();
    constexpr const char *busy = "Wait for imports, exports and generation jobs to finish before copying.";
    for (const auto work : {LibraryStore::Work::Import, LibraryStore::Work::Export, LibraryStore::Work::Job}) {
        // The work lasts as long as this object, so it ends with each turn of the loop. Even an
        // empty list is refused meanwhile.
        const auto running = store.begin(work);
        EXPECT_EQ(refused({}, archive), busy);
    }
    const GenerationJob *job = addJob(JobStatus::queued);
    EXPECT_EQ(refused({id}, archive), busy);
    store.library()->edit([&](Edit &edit) { edit.set(job, &GenerationJob::status, JobStatus::completed); });

    const auto local = store.begin(LibraryStore::Work::Local);
    // Local work doesn't stand in the way. With nothing to copy the destination isn't judged, so a
    // folder that doesn't exist gives 0 and no failure.
    EXPECT_EQ(waited(copies->copyToWorkspace({}, u"/nowhere"_s)), 0);
    EXPECT_EQ(waited(copies->copyToWorkspace({id}, archive)), 1);

    LibraryStore closed;
    EXPECT_EQ(failureOf(CopyToWorkspace(closed).copyToWorkspace({id}, archive)), "Workspace unavailable.");
}

TEST_F(CopyToWorkspaceTest, GoesIntoAnotherWorkspaceOnly)
{
    const QUuid id = addAsset();
    const QString link = folder.filePath(u"Link"_s);
    ASSERT_TRUE(QFile::link(store.workspacePath(), link));
    // A link and a roundabout path both lead to the open workspace and must be recognised as the
    // same place.
    for (const QString &same : {store.workspacePath(), link, archive + u"/../Pelora/."_s})
        EXPECT_EQ(refused({id}, same), "Choose a different workspace.");
    EXPECT_EQ(refused({id}, folder.path()), "Choose an existing Pelora workspace folder.");
    EXPECT_FALSE(store.exporting());
}

TEST_F(CopyToWorkspaceTest, KeepsItsDestinationFromBeingOpenedMeanwhile)
{
    const QList<QUuid> ids = addItems(20);
    // While the workers are held the opening can't finish, so the copy is surely asked for in the
    // middle of it.
    std::optional<HeldWorkers> held(std::in_place);
    QCoro::Task<> opening = store.openWorkspace(archive);
    EXPECT_EQ(refused(ids, archive), "Wait until the workspace is open before copying.");
    held.reset();
    waited(std::move(opening));
    open();

    QCoro::Task<int> copying = copies->copyToWorkspace(ids, archive);
    EXPECT_EQ(failureOf(store.openWorkspace(archive)),
        "Wait for exports, imports and generation jobs to finish before switching workspaces.");
    EXPECT_EQ(waited(std::move(copying)), 20);
    waited(store.openWorkspace(archive));
    EXPECT_EQ(store.library()->thread(), store.thread());
    EXPECT_EQ(store.tables().assets.rows().size(), 20);
}

TEST_F(CopyToWorkspaceTest, EndsWithTheApplication)
{
    copies->copyToWorkspace(addItems(100), archive);
    // Waits until the copy has begun to write, or is over already, so that the reset strikes in
    // the middle where it can.
    ASSERT_TRUE(soon([&] { return !QDir(archive + u'/' + workFolder).isEmpty() || !store.exporting(); }));
    copies.reset();
    EXPECT_TRUE(soon([&] { return !store.exporting(); }));
    waited(store.openWorkspace(archive));
    // Either nothing has arrived or the whole hundred; both leave no remainder.
    EXPECT_EQ(store.tables().assets.rows().size() % 100, 0);
    EXPECT_EQ(filesOnDisk(archive), filesInRows(store.tables()));
}
