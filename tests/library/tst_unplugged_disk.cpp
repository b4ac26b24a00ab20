// A disk is unplugged under an open library, and comes back.
#include "base/task.h"
#include "library/disk_test.h"
#include "library/syncs.h"
#include "model/request.h"

#include <atomic>
#include <thread>

namespace {

const std::string gone = DiskGone().message().toStdString();

class UnpluggedDisk : public DiskTest {
protected:
    // A moment in one process for which another one waits.
    void tell(const QString &moment) const { QDir(folder.path()).mkdir(moment); }
    void waitUntil(const QString &moment) const
    {
        while (!QFile::exists(folder.filePath(moment)))
            QThread::msleep(1);
    }
};

// Gives all these items files in another folder.
QCoro::Task<bool> moveTo(Library &library, QString folder, Rows<Asset> assets)
{
    QList<FileMove> moves;
    for (const Asset *asset : assets)
        moves.append({asset->localFilePath, folder + u'/' + asset->originalFilename});
    const std::function<Library::FindMoves()> find = [&] { return [&] { return moves; }; };
    const std::function<void()> save = [&] {
        library.edit([&](Edit &edit) {
            for (qsizetype i = 0; i < assets.size(); ++i)
                edit.set(assets[i], &Asset::localFilePath, moves[i].to);
        });
    };
    co_return co_await library.moveFiles(find, save);
}

QCoro::Task<> addPicture(
    Library &library, const QString &name, const std::function<void()> &whenSaved = [] {})
{
    const WorkFile file(library.workspace(), u"png"_s);
    library.workspace().write(file.name(), "picture");
    const auto files = [=] { return QList<ArrivingFile>{{file, [=] { return name; }}}; };
    return library.addFiles(files, [&library, whenSaved](const QStringList &paths) {
        library.edit([&](Edit &edit) { edit.insert(Asset({}, MediaType::image, paths.first(), {}, {})); });
        whenSaved();
    });
}

std::string refusalOf(Library &library)
{
    return failureOf([&] { library.edit([](Edit &edit) { edit.insert(Project(u"Refused"_s, {})); }); }).toStdString();
}

} // namespace

TEST_F(UnpluggedDisk, TakesNothingAlong)
{
    EXPECT_TRUE(withDisk([&](UnpluggableDisk &disk) {
        auto library = openLibrary(workspace());
        QStringList said;
        QObject::connect(library.get(), &Library::diskRefused, [&](const QString &message) { said.append(message); });
        const GenerationJob *job = library->edit([](Edit &edit) { return edit.insert(GenerationJob({}, GenerationRequest())); });
        for (const bool noticed : {true, false}) {
            // What was saved just before may not have reached the disk.
            const QString name = noticed ? u"Inbox/generated/a.png"_s : u"Inbox/generated/b.png"_s;
            waited(addPicture(*library, name));
            const Asset *asset = library->tables().assets.rows().first();
            library->edit([&](Edit &edit) { edit.set(asset, &Asset::rating, 5); });
            waited(library->editMany({}, insertMany));
            disk.unplug(noticed);

            const QByteArray handle = QByteArray(1000, 'h') + QByteArray::number(noticed);
            library->editOrHold([&](Edit &edit) { edit.set(job, &GenerationJob::remoteHandleData, std::optional(handle)); });
            EXPECT_EQ(refusalOf(*library), gone);
            EXPECT_EQ(refusalOf(*library), gone);
            EXPECT_EQ(library->read(job, &GenerationJob::remoteHandleData), handle);
            waited(library->findDisk());
            EXPECT_FALSE(library->hasDisk());

            disk.plugIn();
            expectDisk(*library);
            EXPECT_FALSE(library->holdsEdits());
            EXPECT_EQ(refusalOf(*library), "");
            waited(library->filesAtRest());
            EXPECT_EQ(library->workspace().read(name), "picture");
        }
        EXPECT_EQ(said, QStringList());
        const std::string before = contentsOf(*library);
        library.reset();
        QThreadPool::globalInstance()->waitForDone();
        disk.unplug(); // all of it is on the disk
        disk.plugIn();
        EXPECT_EQ(contentsOf(*openLibrary(workspace())), before);
    }).succeeded());
}

TEST_F(UnpluggedDisk, KeepsWhatWasEditedAfterASyncThatFailed)
{
    EXPECT_TRUE(withDisk([&](UnpluggableDisk &disk) {
        auto library = openLibrary(workspace());
        library->edit(insertMany);
        const Rows<Asset> assets = library->tables().assets.rows();
        for (const Asset *asset : assets) {
            QFile file(library->workspace().absolute(asset->localFilePath));
            ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write(asset->originalFilename.toUtf8()) > 0);
        }
        library->workspace().syncAll();

        const Syncs syncs(library->workspace());
        const auto failing = QObject::connect(library.get(), &Library::changed, [] { Syncs::lose(logFile, EIO); });
        EXPECT_TRUE(waited(moveTo(*library, u"A"_s, assets)));
        QObject::disconnect(failing);
        waited(library->filesAtRest());
        expectDisk(*library);
        waited(rateAll(*library, 1));
        const QString first = assets.first()->originalFilename;
        EXPECT_TRUE(waited(moveTo(*library, u"B"_s, {assets.first()})));
        library->edit([&](Edit &edit) { edit.set(assets.first(), &Asset::rating, 5); });
        waited(durable(*library));
        for (const bool again : {true, false}) {
            disk.unplug();
            if (again)
                EXPECT_FALSE(library->checkDisk());
            else
                library.reset();
            QThreadPool::globalInstance()->waitForDone();
            disk.plugIn();
            if (!again)
                library = openLibrary(workspace());
            expectDisk(*library);
            waited(library->filesAtRest());
            EXPECT_EQ(library->tables().assets.rows().size(), 1000);
            for (const Asset *asset : library->tables().assets.rows()) {
                const bool isFirst = asset->originalFilename == first;
                EXPECT_EQ(asset->localFilePath, (isFirst ? u"B/"_s : u"A/"_s) + asset->originalFilename);
                EXPECT_EQ(asset->rating, isFirst ? 5 : 1);
                EXPECT_EQ(library->workspace().read(asset->localFilePath), asset->originalFilename.toUtf8());
            }
        }
    }).succeeded());
}

// Once SQLite's log has been long, an edit changes nothing but its contents, and syncing it puts no new folder on the disk.
TEST_F(UnpluggedDisk, KeepsWhatWasMovedIntoAFolderThatItLacks)
{
    EXPECT_TRUE(withDisk([&](UnpluggableDisk &disk) {
        auto library = openLibrary(workspace());
        for (const QString &name : {u"a"_s, u"b"_s}) {
            const Asset *asset = library->edit([&](Edit &edit) { return edit.insert(newAsset(name)); });
            library->workspace().write(asset->localFilePath, "picture");
        }
        for (const bool opensAnew : {false, true}) {
            const QString project = opensAnew ? u"Oslo"_s : u"Rome"_s;
            library->edit([](Edit &edit) { edit.insert(Project(QString(5'000'000, u'x'), {})); });
            waitUntilQuiet(); // the log begins anew
            waited(durable(*library));
            {
                const Syncs syncs(library->workspace());
                Syncs::refuse({u""_s, u"Inbox"_s, u"Inbox/generated"_s, u"Rome"_s, u"Oslo"_s}); // the plug is quicker
                EXPECT_TRUE(waited(moveTo(*library, project, library->tables().assets.rows())));
                waited(library->filesAtRest());
                waited(durable(*library));
            }
            disk.unplug();
            if (opensAnew)
                library.reset();
            else
                EXPECT_FALSE(library->checkDisk());
            QThreadPool::globalInstance()->waitForDone();
            disk.plugIn();
            if (opensAnew)
                library = openLibrary(workspace());
            expectDisk(*library);
            waited(library->filesAtRest());
            for (const Asset *asset : library->tables().assets.rows()) {
                EXPECT_TRUE(asset->localFilePath.startsWith(project + u'/'));
                EXPECT_TRUE(library->workspace().exists(asset->localFilePath));
            }
        }
    }).succeeded());
}

TEST_F(UnpluggedDisk, LeavesAllOfALargeEditOrNothing)
{
    EXPECT_TRUE(withDisk([&](UnpluggableDisk &disk) {
        auto library = openLibrary(workspace());
        library->edit(insertMany);
        const Rows<Asset> assets = library->tables().assets.rows();
        for (int round = 1; round <= 6; ++round) {
            QCoro::Task<> rating = rateAll(*library, round);
            std::this_thread::sleep_for(std::chrono::milliseconds(3 * round));
            disk.unplug(round % 2);
            const bool failed = !failureOf(std::move(rating)).isEmpty();
            for (const Asset *asset : assets)
                EXPECT_EQ(asset->rating == round, !failed);
            EXPECT_FALSE(library->checkDisk());
            disk.plugIn();
            expectDisk(*library);
            EXPECT_EQ(failureOf(rateAll(*library, 10 * round)), QString());
        }
        const std::string before = contentsOf(*library);
        waited(durable(*library));
        disk.unplug();
        library.reset();
        QThreadPool::globalInstance()->waitForDone();
        disk.plugIn();
        EXPECT_EQ(contentsOf(*openLibrary(workspace())), before);
    }).succeeded());
}

TEST_F(UnpluggedDisk, WithALoosePlugIsNotCalledDamaged)
{
    EXPECT_TRUE(withDisk([&](UnpluggableDisk &disk) {
        openLibrary(workspace())->edit(insertMany);
        QThreadPool::globalInstance()->waitForDone(); // the rows are in the database
        auto library = openLibrary(workspace());
        library->workspace().syncAll();
        QStringList said;
        QObject::connect(library.get(), &Library::diskRefused, [&](const QString &message) { said.append(message); });
        for (const QString &file : {QString(libraryFile), u".pelora/workspace.lock"_s}) {
            disk.unplug();
            EXPECT_FALSE(library->checkDisk());

            disk.plugIn();
            const Syncs syncs{Folder(workspace())};
            std::atomic<bool> isGone = false;
            Syncs::atRead(file, [&] {
                disk.unplug();
                isGone = true;
            });
            EXPECT_TRUE(soon([&] { return isGone.load(); }));
            disk.plugIn();
            expectDisk(*library);
            EXPECT_EQ(said, QStringList());
            EXPECT_EQ(refusalOf(*library), ""); // nor changed elsewhere
        }

        library.reset();
        QThreadPool::globalInstance()->waitForDone();
        const Syncs syncs{Folder(workspace())};
        Syncs::atRead(libraryFile, [&] { disk.unplug(); });
        const Folder opened(workspace());
        EXPECT_EQ(
            failureOf([&] { WorkspaceMigration::requireWhole(opened); }), u"The disk of this workspace can’t be reached."_s);
    }).succeeded());
}

TEST_F(UnpluggedDisk, ThatWasUsedElsewhereIsNotOverwritten)
{
    const QString picture = u"Inbox/generated/there.png"_s;
    const auto rowsOf = [](const Library &library) {
        QStringList rows;
        for (const Project *project : library.tables().projects.rows())
            rows.append(project->name);
        for (const GenerationJob *job : library.tables().jobs.rows())
            rows.append(job->status + u' ' + job->detail);
        return rows.join(u'|').toStdString();
    };
    ChildProcess here = withDisk([&](UnpluggableDisk &disk) {
        auto library = openLibrary(workspace());
        const GenerationJob *job = library->edit([](Edit &edit) { return edit.insert(GenerationJob({}, GenerationRequest())); });
        waited(durable(*library));
        library->edit([&](Edit &edit) { edit.set(job, &GenerationJob::status, u"not on the disk yet"_s); });
        disk.unplug();
        library->editOrHold([&](Edit &edit) { edit.set(job, &GenerationJob::detail, u"held"_s); });
        EXPECT_EQ(refusalOf(*library), gone);
        tell(u"unplugged"_s);
        waitUntil(u"used"_s);
        disk.plugIn();
        expectDisk(*library);
        EXPECT_EQ(refusalOf(*library), ChangedElsewhere().message().toStdString());
        EXPECT_EQ(failureOf(addPicture(*library, u"Inbox/generated/here.png"_s)), ChangedElsewhere().message());
        EXPECT_TRUE(library->workspace().exists(picture));
        disk.unplug(); // the plug is loose
        disk.plugIn();
        EXPECT_EQ(rowsOf(*openLibrary(workspace())), "There|failed held");
    });
    waitUntil(u"unplugged"_s);
    EXPECT_TRUE(withDisk([&](UnpluggableDisk &) {
        const auto library = openLibrary(workspace());
        library->edit([&](Edit &edit) {
            edit.insert(Project(u"There"_s, {}));
            edit.set(library->tables().jobs.rows().first(), &GenerationJob::status, u"failed"_s);
        });
        // It ends before it has forgotten that the file was new.
        waited(addPicture(*library, picture, [&] {
            library->durable().waitForFinished();
            _exit(HasFailure());
        }));
    }).succeeded());
    tell(u"used"_s);
    EXPECT_TRUE(here.succeeded());
}

// Sticks of one name come to lie under the same path, and this process has used both.
TEST_F(UnpluggedDisk, IsNotTakenForAnotherOfItsName)
{
    EXPECT_TRUE(withDisk([&](UnpluggableDisk &disk) {
        UnpluggableDisk other(folder.filePath(u"other"_s), folder.filePath(u"disk"_s));
        openLibrary(workspace())->edit([](Edit &edit) { edit.insert(Project(u"There"_s, {})); });
        QThreadPool::globalInstance()->waitForDone();
        other.unplug();

        disk.plugIn();
        auto library = openLibrary(workspace());
        const Project *project = library->edit([](Edit &edit) { return edit.insert(Project(u"Here"_s, {})); });
        disk.unplug();
        EXPECT_FALSE(library->checkDisk());
        other.plugIn();
        expectDisk(*library);
        const auto rename = [&] { library->edit([&](Edit &edit) { edit.set(project, &Project::name, u"Renamed"_s); }); };
        EXPECT_EQ(failureOf(rename), ChangedElsewhere().message());

        // The window opens the other one as the first library ends. That is no change from elsewhere.
        const auto next = openLibrary(workspace());
        library.reset();
        EXPECT_EQ(next->tables().projects.rows().first()->name, u"There"_s);
        other.unplug();
        EXPECT_FALSE(next->checkDisk());
        other.plugIn();
        expectDisk(*next);
        EXPECT_EQ(refusalOf(*next), "");
    }).succeeded());
}
