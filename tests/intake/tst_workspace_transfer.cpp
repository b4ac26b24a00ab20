#include "base/descriptor.h"
#include "intake/files_test.h"
#include "intake/workspace_transfer.h"
#include "store/lookups.h"
#include "store/projects.h"
#include "store/store_test.h"
#include "support/faults.h"
#include "support/full_disk.h"
#include "workspace/schema_migration.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <filesystem>

// Whatever the copy asks of the disk may be the last that it does.
static std::atomic<int> stepsLeft = -1; // below 0: nothing happens
static std::function<void()> strike;

static void step()
{
    if (stepsLeft >= 0 && stepsLeft-- == 0)
        strike();
}

extern "C" int fsync(int file)
{
    step();
    return int(syscall(SYS_fsync, file));
}

extern "C" int fdatasync(int file)
{
    step();
    return int(syscall(SYS_fdatasync, file));
}

extern "C" int renameat2(int folder, const char *name, int newFolder, const char *newName, unsigned flags) noexcept
{
    step();
    return int(syscall(SYS_renameat2, folder, name, newFolder, newName, flags));
}

namespace {

const auto reviewsFile = u".pelora/analyses.json"_s;
using Reviews = QMap<QUuid, SavedAnalysis>;

// All that is in a library.
Transfer everythingIn(const std::shared_ptr<Library> &library)
{
    const Folder &workspace = library->workspace();
    const Tables &tables = library->tables();
    const Reviews reviews = workspace.exists(reviewsFile) ? decodeJson<Reviews>(workspace.read(reviewsFile)) : Reviews();
    Transfer all{workspace, {}, {}, library};
    for (const Asset *asset : tables.assets.rows()) {
        Transfer::Item item{*asset, {}, {}, {}};
        for (const Generation *generation : tables.generationIndex.of(asset->id)) {
            Generation whole = *generation;
            whole.parametersJSON = library->read(generation, &Generation::parametersJSON);
            whole.recipeData = library->read(generation, &Generation::recipeData);
            item.generations.append(whole);
            for (const ReferenceAsset *reference : references(tables, *generation))
                item.references.append(*reference);
        }
        if (reviews.contains(asset->id))
            item.review = reviews[asset->id];
        all.items.append(item);
    }
    for (const AssetRelationship *link : tables.relationships.rows())
        all.links.append(*link);
    return all;
}

template<class Record>
QString textOf(const Record &record)
{
    QString text;
    forEachField<Record>([&](const auto &field) {
        if constexpr (requires { (record.*field.member).unsaved(); })
            text += QString::fromUtf8(encodeJson(*(record.*field.member).unsaved())) + u' ';
        else
            text += QString::fromUtf8(encodeJson(record.*field.member)) + u' ';
    });
    return text;
}

// The same, one line for each thing, with the contents of files in the place of their names. Equal for items and their copies.
std::string told(const std::shared_ptr<Library> &library)
{
    const Transfer all = everythingIn(library);
    QStringList lines;
    for (const Transfer::Item &item : all.items) {
        Asset asset = item.asset;
        asset.localFilePath = asset.filename() + u' ' + QString::fromUtf8(all.workspace.read(asset.localFilePath));
        if (asset.thumbnailFilePath)
            asset.thumbnailFilePath = QString::fromUtf8(all.workspace.read(*asset.thumbnailFilePath));
        asset.projectID.reset();
        asset.deletedAt.reset();
        lines.append(textOf(asset) + (item.review ? item.review->critique.verdict : QString()));
        for (const Generation &generation : item.generations)
            lines.append(textOf(generation));
        for (const ReferenceAsset &reference : item.references)
            lines.append(textOf(reference));
    }
    for (const AssetRelationship &link : all.links)
        lines.append(textOf(link));
    return inLines(lines);
}

// As the application does it: on a worker, while the event loop runs here.
QCoro::Task<int> copying(QString destination, const Transfer &transfer, std::stop_token stop = {})
{
    const QFuture<int> copying = onWorker([=, &transfer] { return transferInto(destination, transfer, stop); });
    co_return co_await copying;
}

class WorkspaceTransfer : public StoreTest {
protected:
    WorkspaceTransfer()
    {
        openArchive();
        QThreadPool::globalInstance()->waitForDone();
    }

    std::shared_ptr<Library> openArchive() const { return Library::open(archive); }
    Folder archiveFolder() const { return Folder(archive); }
    Descriptor archiveLock() const
    {
        const QByteArray file = QFile::encodeName(archive + u"/.pelora/workspace.lock"_s);
        return Descriptor(::open(file.constData(), O_RDONLY | O_CLOEXEC));
    }
    void editArchive(const std::function<void(Library &library, Edit &edit)> &change) const
    {
        const std::shared_ptr<Library> library = openArchive();
        library->edit([&](Edit &edit) { change(*library, edit); });
    }
    Transfer everything() const { return everythingIn(store.library()); }
    int copyAll() const { return waited(copying(archive, everything())); }
    std::string refusalOfAll() const { return failureOf(copying(archive, everything())).toStdString(); }

    const QString archive = folder.filePath(u"Archive"_s);
};

} // namespace

TEST_F(WorkspaceTransfer, BringsItemsWithAllThatBelongsToThem)
{
    const QUuid parent = addAsset(u"Inbox/generated/fox.png"_s);
    const QUuid reference = addAsset(u"Inbox/imported/fox.png"_s);
    const QUuid child = addAsset(u"Inbox/generated/den.png"_s);
    const QUuid project = Projects(store).createProject(u"Rome"_s);
    GenerationRequest request;
    request.prompt = u"A fox in its den"_s;
    GenerationJob job(std::nullopt, request);
    job.status = u"completed"_s;
    Generation made(child, job, request, nullptr, 5, 7);
    made.recipeData = std::optional(encodeJson(request));
    insert(made);
    insert(ReferenceAsset(made.id, reference, 0));
    insert(AssetRelationship(parent, child, RelationshipType::editedFrom));
    insert(AssetRelationship(QUuid::createUuid(), parent, RelationshipType::editedFrom)); // to one that is gone
    store.library()->edit([&](Edit &edit) {
        edit.set(&asset(child), &Asset::notes, u"Mine"_s);
        edit.set(&asset(child), &Asset::rating, 4);
        edit.set(&asset(parent), &Asset::projectID, project);
        edit.set(&asset(reference), &Asset::deletedAt, Date::now());
    });
    store.analyses().keep(Critique{.verdict = u"A fine den"_s}, child);
    store.analyses().flush();
    QFile::remove(path(*asset(reference).thumbnailFilePath));
    store.library()->edit([&](Edit &edit) { edit.set(&asset(reference), &Asset::thumbnailFilePath, std::nullopt); });
    // What the destination has of its own, and what is left there of an item that was deleted.
    const QUuid other = QUuid::createUuid();
    WorkspaceJSON::write(Reviews{{other, {{5}, {.verdict = u"Of the archive"_s}}}}, archiveFolder(), reviewsFile);
    editArchive([&](Library &, Edit &edit) {
        Generation left = made;
        left.prompt = u"Old"_s;
        edit.insert(left);
    });

    EXPECT_EQ(copyAll(), 3);
    EXPECT_EQ(flock(archiveLock(), LOCK_EX | LOCK_NB), 0) << "it is still open";
    std::shared_ptr<Library> there = openArchive();
    EXPECT_EQ(told(there), told(store.library()));
    EXPECT_EQ(filesOnDisk(archive), filesInRows(there->tables()));
    for (const Asset *copy : there->tables().assets.rows()) {
        EXPECT_TRUE(!copy->projectID && !copy->deletedAt);
        const QString batch = copy->localFilePath.section(u'/', 0, 2);
        EXPECT_TRUE(batch.startsWith(u"Inbox/transfers/"_s));
        EXPECT_EQ(copy->localFilePath, batch + u'/' + uuidText(copy->id) + u'/' + asset(copy->id).filename());
        EXPECT_EQ(copy->thumbnailFilePath.value_or(thumbnailPath(batch, copy->id)), thumbnailPath(batch, copy->id));
    }
    EXPECT_EQ(decodeJson<Reviews>(archiveFolder().read(reviewsFile)).keys().size(), 2);
    there.reset();

    // Again, with one item more: only that is copied, and linked to its parent there.
    EXPECT_EQ(copyAll(), 0);
    insert(AssetRelationship(child, addAsset(u"Inbox/generated/later.png"_s), RelationshipType::editedFrom));
    EXPECT_EQ(copyAll(), 1);
    EXPECT_EQ(told(openArchive()), told(store.library()));
}

TEST_F(WorkspaceTransfer, RefusesWhatWouldHarmEitherWorkspace)
{
    const auto copyInArchive = [&](const QUuid &id, const QByteArray &contents, std::optional<Date> deletedAt = {}) {
        editArchive([&](Library &library, Edit &edit) {
            Asset there = asset(id);
            there.localFilePath = u"Inbox/imported/there.png"_s;
            there.deletedAt = deletedAt;
            library.workspace().write(there.localFilePath, contents);
            edit.put(there);
        });
    };
    const QUuid fox = addAsset(u"Inbox/generated/fox.png"_s);
    const QByteArray contents = store.library()->workspace().read(asset(fox).localFilePath);
    const auto different = "“fox.png” has different contents in the destination. Copy cancelled to preserve both versions.";
    const struct {
        const char *refusal;
        std::function<void()> prepare;
        std::function<void()> mend;
    } cases[] = {
        {"“there.png” is in the destination’s Trash. Restore it there before copying.",
            [&] { copyInArchive(fox, contents, Date::now()); }, {}},
        {different, [&] { copyInArchive(fox, contents + "more"); }, {}},
        {different, [&] { copyInArchive(fox, QByteArray(contents.size(), 'x')); },
            [&] { editArchive([&](Library &library, Edit &edit) { edit.remove(library.tables().assets.record(fox)); }); }},
        {"The destination has unfinished generation jobs. Open it and finish those jobs before copying.",
            [&] { editArchive([](Library &, Edit &edit) { edit.insert(GenerationJob({}, GenerationRequest())); }); },
            [&] { editArchive([](Library &library, Edit &edit) { edit.remove(library.tables().jobs.rows().first()); }); }},
        {"The data couldn’t be read because it isn’t in the correct format.",
            [&] { archiveFolder().write(reviewsFile, "[1, 2"); }, [&] { archiveFolder().remove(reviewsFile); }},
        {"“../Archive/secret” leads out of its folder.",
            [&] {
                archiveFolder().write(u"secret"_s, "x");
                store.library()->edit([&](Edit &edit) { edit.set(&asset(fox), &Asset::localFilePath, u"../Archive/secret"_s); });
            },
            [&] {
                archiveFolder().remove(u"secret"_s);
                store.library()->edit(
                    [&](Edit &edit) { edit.set(&asset(fox), &Asset::localFilePath, u"Inbox/generated/fox.png"_s); });
            }},
    };
    addAsset(u"Inbox/generated/new.png"_s);
    for (const auto &each : cases) {
        each.prepare();
        QThreadPool::globalInstance()->waitForDone();
        const std::string before = filesOnDisk(archive);
        EXPECT_EQ(refusalOfAll(), each.refusal);
        EXPECT_EQ(filesOnDisk(archive), before);
        if (each.mend)
            each.mend();
    }

    const auto refusalOf = [&](const QString &destination) {
        return failureOf(copying(destination, everything())).toStdString();
    };
    QDir(folder.path()).mkpath(u"Empty/.pelora"_s);
    for (const char *none : {"Empty", "None"})
        EXPECT_EQ(refusalOf(folder.filePath(QLatin1String(none))), "Choose an existing Pelora workspace folder.");
    EXPECT_TRUE(QDir(folder.filePath(u"Empty/.pelora"_s)).isEmpty());
    QFile::link(store.workspacePath(), folder.filePath(u"Link"_s));
    EXPECT_EQ(refusalOf(folder.filePath(u"Link"_s)), "Choose a different workspace.");
    {
        const Descriptor other = archiveLock();
        QThreadPool::globalInstance()->waitForDone();
        flock(other, LOCK_EX);
        EXPECT_TRUE(refusalOfAll().starts_with("This workspace is open in another Pelora process."));
    }
    std::weak_ptr<Library> left;
    {
        const std::shared_ptr<Library> open = openArchive();
        left = open;
        EXPECT_EQ(refusalOfAll(), "Pelora still uses that workspace. Wait a moment and try again.");
        EXPECT_TRUE(open->tables().assets.rows().isEmpty());
    }
    EXPECT_TRUE(soon([&] { return left.expired(); })); // the copy that was refused may hold it for a moment
    EXPECT_EQ(copyAll(), 2);
}

// Its thread is the one that has opened it, also when the user leaves that workspace while a copy looks at it.
TEST_F(WorkspaceTransfer, LetsAnOpenLibraryEndOnItsOwnThread)
{
    const Transfer transfer = everything();
    for (int round = 0; round < 50; ++round) {
        std::shared_ptr<Library> left = openArchive();
        QThread *endedOn = nullptr;
        QObject::connect(left.get(), &QObject::destroyed, [&] { endedOn = QThread::currentThread(); });
        const QFuture<int> copying = onWorker([&] { return transferInto(archive, transfer, {}); });
        while (left.use_count() == 1 && !copying.isFinished()) { }
        left.reset();
        EXPECT_TRUE(soon([&] { return endedOn && copying.isFinished(); }));
        EXPECT_EQ(endedOn, QThread::currentThread());
    }
}

TEST_F(WorkspaceTransfer, TakesReviewsBackWhenTheirItemsCannotCome)
{
    store.analyses().keep(Critique{.verdict = u"A fine fox"_s}, addAsset());
    store.analyses().flush();
    const Folder there = archiveFolder();
    there.write(u"Inbox/transfers"_s, "in the way");
    EXPECT_NE(refusalOfAll(), "");
    EXPECT_FALSE(there.exists(reviewsFile));
    WorkspaceJSON::write(Reviews{{QUuid::createUuid(), {}}}, there, reviewsFile);
    const QByteArray before = there.read(reviewsFile);
    EXPECT_NE(refusalOfAll(), "");
    EXPECT_EQ(there.read(reviewsFile), before);
}

TEST_F(WorkspaceTransfer, FindsItemsThatMoveMeanwhile)
{
    QList<QUuid> ids;
    for (int i = 0; i < 30; ++i)
        ids.append(addAsset(u"Inbox/generated/%1.png"_s.arg(i)));
    const Transfer transfer = everything();
    Projects projects(store);
    projects.moveItems(ids.mid(0, 10), projects.createProject(u"Rome"_s));
    waited(store.library()->filesAtRest());
    QCoro::Task<int> running = copying(archive, transfer);
    projects.moveItems(ids.mid(10), projects.createProject(u"Oslo"_s));
    EXPECT_EQ(waited(std::move(running)), 30);
    const std::shared_ptr<Library> there = openArchive();
    for (const Asset *copy : there->tables().assets.rows())
        EXPECT_EQ(there->workspace().read(copy->localFilePath), "Inbox/generated/" + copy->originalFilename.toUtf8());
}

// As the application quits, the main thread waits for the worker, which may have a question.
TEST_F(WorkspaceTransfer, EndsWhenItIsCalledOff)
{
    const QList<QUuid> ids{addAsset()};
    const Transfer transfer = everything();
    Projects projects(store);
    projects.moveItems(ids, projects.createProject(u"Rome"_s));
    waited(store.library()->filesAtRest());
    std::stop_source quitting;
    QFuture<int> running = onWorker([&] { return transferInto(archive, transfer, quitting.get_token()); });
    quitting.request_stop();
    EXPECT_THROW(running.waitForFinished(), Cancelled);
    EXPECT_TRUE(openArchive()->tables().assets.rows().isEmpty());
    EXPECT_EQ(filesOnDisk(archive), "");
}

namespace {

// Two workspaces that no library of this process uses: SQLite must not go through a fork.
class BrokenTransfer : public testing::Test {
protected:
    BrokenTransfer()
    {
        makeWorkspace(u"Pelora"_s, 2);
        makeWorkspace(u"Archive"_s, 1);
        transfer = everythingIn(Library::open(folder.filePath(u"Pelora"_s)));
        own = told(Library::open(folder.filePath(u"Archive"_s)));
        QThreadPool::globalInstance()->waitForDone();
        copyArchive(folder.filePath(u"whole"_s));
        EXPECT_EQ(waited(copying(folder.filePath(u"whole"_s), transfer)), 2);
        whole = told(Library::open(folder.filePath(u"whole"_s)));
        QThreadPool::globalInstance()->waitForDone();
    }

    void makeWorkspace(const QString &name, int count) const
    {
        const std::shared_ptr<Library> library = Library::open(folder.filePath(name));
        Reviews reviews;
        library->edit([&](Edit &edit) {
            for (int i = 0; i < count; ++i) {
                Asset asset(std::nullopt, MediaType::image, u"Inbox/generated/%1.png"_s.arg(i), {}, {});
                asset.thumbnailFilePath = thumbnailPath(u"Inbox"_s, asset.id);
                for (const QString &file : {asset.localFilePath, *asset.thumbnailFilePath})
                    library->workspace().write(file, file.toUtf8());
                reviews.insert(asset.id, {{1}, {.verdict = name}});
                edit.insert(asset);
            }
        });
        WorkspaceJSON::write(reviews, library->workspace(), reviewsFile);
    }
    void copyArchive(const QString &to) const
    {
        std::filesystem::remove_all(to.toStdString());
        std::filesystem::copy(
            folder.filePath(u"Archive"_s).toStdString(), to.toStdString(), std::filesystem::copy_options::recursive);
    }

    // It opens, has all items or none, and nothing else.
    void check(const QString &archive, bool copied) const
    {
        std::shared_ptr<Library> library = Library::open(archive);
        const std::string found = told(library);
        EXPECT_TRUE(found == whole || (found == own && !copied)) << found;
        EXPECT_EQ(filesOnDisk(archive), filesInRows(library->tables()));
        const QDir batches(archive + u"/Inbox/transfers"_s);
        EXPECT_EQ(batches.entryList(QDir::AllEntries | QDir::NoDotAndDotDot).size(), found == whole ? 1 : 0);
        library.reset();
        QThreadPool::globalInstance()->waitForDone();
    }

    // Copies with a fault at each step, until there are no more. `fault` strikes, and `mend` ends that.
    void breakEachStep(const QString &archive, const std::function<void()> &fault, const std::function<void()> &mend) const
    {
        bool struck = true;
        int step = 0;
        for (; struck && !HasFailure(); ++step) {
            SCOPED_TRACE(testing::Message() << "step " << step);
            copyArchive(archive);
            Folder(archive).syncAll();
            struck = false;
            strike = [&] {
                struck = true;
                fault();
            };
            stepsLeft = step;
            const QString failure = failureOf(copying(archive, transfer));
            stepsLeft = -1;
            EXPECT_NE(failure, DiskGone().message()) << "the open workspace is well";
            if (!struck)
                fault(); // what was called done is there after this, too
            mend();
            check(archive, failure.isEmpty());
            EXPECT_TRUE(struck || failure.isEmpty()) << failure.toStdString();
            EXPECT_EQ(failureOf(copying(archive, transfer)), QString()) << "at the next try";
        }
        EXPECT_GT(step, 20);
    }

    const WorkspaceFolder folder;
    Transfer transfer{Folder(folder.path()), {}, {}};
    std::string own, whole;
};

} // namespace

TEST_F(BrokenTransfer, ByAKillLeavesAllItemsOrNone)
{
    const QString archive = folder.filePath(u"copy"_s);
    bool killed = true;
    int step = 0;
    for (; killed && !HasFailure(); ++step) {
        SCOPED_TRACE(testing::Message() << "step " << step);
        copyArchive(archive);
        ChildProcess child([&] {
            strike = [] { raise(SIGKILL); };
            stepsLeft = step;
            waited(copying(archive, transfer));
        });
        killed = !child.succeeded();
        check(archive, !killed);
    }
    EXPECT_GT(step, 20);
}

TEST_F(BrokenTransfer, ByAFullDiskLeavesAllItemsOrNone)
{
    EXPECT_TRUE(ChildProcess([&] {
        std::optional<FullDisk> full;
        breakEachStep(
            folder.filePath(u"copy"_s), [&] { full.emplace(); }, [&] { full.reset(); });
    }).succeeded());
}

TEST_F(BrokenTransfer, ByALostDiskLeavesAllItemsOrNone)
{
    if (!UnpluggableDisk::isAllowed())
        GTEST_SKIP() << "no disk can be had here";
    QDir(folder.path()).mkdir(u"disk"_s);
    EXPECT_TRUE(ChildProcess([&] {
        UnpluggableDisk disk(folder.filePath(u"contents"_s), folder.filePath(u"disk"_s));
        breakEachStep(
            folder.filePath(u"disk/copy"_s), [&] { disk.unplug(); }, [&] { disk.plugIn(); });
    }).succeeded());
}
