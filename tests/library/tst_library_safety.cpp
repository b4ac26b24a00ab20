// What stays true of files and edits when the disk, the power or another program is against them.
#include "base/task.h"
#include "library/library_test.h"
#include "library/syncs.h"
#include "model/request.h"
#include "support/faults.h"
#include "workspace/database_snapshot.h"
#include "workspace/schema_migration.h"

#include <QDirIterator>

#include <sys/resource.h>

#include <csignal>
#include <future>
#include <thread>

namespace {

QString generated(const char *name)
{
    return u"Inbox/generated/"_s + QString::fromLatin1(name);
}

ArrivingFile arriving(const Library &library, const QByteArray &contents, QStringList names)
{
    const WorkFile file(library.workspace(), u"png"_s);
    library.workspace().write(file.name(), contents);
    return {file, [names]() mutable { return names.takeFirst(); }};
}

// `before` is called when the files stand in their places, and no row holds them yet.
void addFiles(Library &library, const QList<ArrivingFile> &files, const std::function<void()> &before)
{
    const auto insert = [&](const QStringList &paths) {
        before();
        library.edit([&](Edit &edit) {
            for (const QString &path : paths)
                edit.insert(Asset(std::nullopt, MediaType::image, path, {}, {}));
        });
    };
    waited(library.addFiles([&] { return files; }, insert));
}

const Asset *addItem(Library &library, const char *name)
{
    library.workspace().write(generated(name), name);
    return library.edit([&](Edit &edit) { return edit.insert(newAsset(QString::fromLatin1(name))); });
}

QCoro::Task<bool> rename(Library &library, const Asset *asset, const char *name)
{
    const auto moves = [=] { return [move = FileMove{asset->localFilePath, generated(name)}] { return QList{move}; }; };
    return library.moveFiles(moves, [=, &library] {
        library.edit(u"Rename Item"_s, [&](Edit &edit) { edit.set(asset, &Asset::localFilePath, generated(name)); });
    });
}

// "name=contents" of each file below a folder.
std::string filesIn(const Library &library, const QString &folder = u"Inbox"_s)
{
    QStringList files;
    const QDir root(library.workspace().path());
    QDirIterator all(root.filePath(folder), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
    while (all.hasNext()) {
        const QByteArray contents = library.workspace().read(root.relativeFilePath(all.next()));
        files.append(all.fileName() + u'=' + QString::fromUtf8(contents));
    }
    files.sort();
    return files.join(u' ').toStdString();
}

// Libraries that are opened and closed, also by child processes: SQLite must not go through a fork.
class LibrarySafety : public testing::Test {
protected:
    ~LibrarySafety() override { QThreadPool::globalInstance()->waitForDone(); }

    void with(const std::function<void(Library &)> &work)
    {
        work(*openLibrary(folder.path()));
        QThreadPool::globalInstance()->waitForDone();
    }
    // The work ends its process with _exit(0), in the middle of something.
    void dieIn(const std::function<void(Library &)> &work, bool hardLinks = true)
    {
        ChildProcess child([&] {
            if (!hardLinks)
                refuseHardLinks();
            with(work);
            FAIL() << "it lived";
        });
        EXPECT_TRUE(child.succeeded());
    }
    void dieMoving(const QList<FileMove> &moves, bool hardLinks = true)
    {
        dieIn([&](Library &library) { waited(library.moveFiles([&] { return [&] { return moves; }; }, [] { _exit(0); })); },
            hardLinks);
    }
    Database database() const { return {workspace.absolute(libraryFile), Database::Open::ToWrite}; }

    QTemporaryDir folder;
    const Folder workspace{folder.path()};
};

} // namespace

// Some network folders give each name of a file a number of its own.
static std::atomic<bool> numbersNames = false;
static std::atomic<const char *> unreadableFile = nullptr;

extern "C" int fstat(int file, struct stat *status) noexcept
{
    if (const int result = int(syscall(SYS_fstat, file, status)); result != 0 || !S_ISREG(status->st_mode))
        return result;
    if (!numbersNames && !unreadableFile)
        return 0;
    std::error_code error;
    const auto name = std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file), error);
    if (numbersNames)
        status->st_ino = std::filesystem::hash_value(name);
    if (const char *unreadable = unreadableFile; !unreadable || name.filename() != unreadable)
        return 0;
    errno = EIO;
    return -1;
}

extern "C" int fsync(int file)
{
    return Syncs::sync(SYS_fsync, file);
}

extern "C" int fdatasync(int file)
{
    return Syncs::sync(SYS_fdatasync, file);
}

extern "C" ssize_t pwrite64(int file, const void *bytes, std::size_t size, off64_t at)
{
    return Syncs::write(file, bytes, size, at);
}

extern "C" ssize_t pread(int file, void *bytes, std::size_t size, off_t at)
{
    return Syncs::read(file, bytes, size, at);
}

extern "C" ssize_t pread64(int file, void *bytes, std::size_t size, off64_t at)
{
    return Syncs::read(file, bytes, size, at);
}

TEST_F(LibrarySafety, ANoteActsOnNoFileButItsOwn)
{
    with([](Library &library) { addItem(library, "a"); });
    for (const bool hardLinks : {true, false}) {
        dieMoving({{generated("a"), generated("b")}}, hardLinks);
        with([](Library &library) { EXPECT_EQ(filesIn(library), "a=a"); });
    }

    // Somebody saves files of their own under the names that notes speak of.
    dieMoving({{generated("a"), generated("b")}}, false);
    dieIn([](Library &library) { addFiles(library, {arriving(library, "new", {generated("c")})}, [] { _exit(0); }); });
    workspace.write(generated("c"), "mine");
    with([](Library &library) { EXPECT_EQ(filesIn(library), "a=a c=mine"); });
    dieMoving({{generated("a"), generated("b")}}, false);
    workspace.write(generated("b"), "mine too");
    with([](Library &library) { EXPECT_EQ(filesIn(library), "b=mine too c=mine"); });
    EXPECT_EQ(database().integer("SELECT count(*) FROM FileMove"), 0);
}

// A workspace is copied to a disk that ignores case, after the process has ended while a file had both its names.
TEST_F(LibrarySafety, ANameInOtherLettersIsNoSecondName)
{
    with([](Library &library) { addItem(library, "a.png"); });
    dieMoving({{generated("a.png"), generated("A.png")}});
    workspace.link(generated("a.png"), generated("A.pnG")); // there any letters lead to the file
    with([](Library &library) { EXPECT_TRUE(library.workspace().exists(generated("A.png"))); });
    workspace.remove(generated("A.pnG"));
    workspace.remove(generated("A.png"));

    dieMoving({{generated("a.png"), generated("A.png")}});
    with([](Library &library) { EXPECT_EQ(filesIn(library), "a.png=a.png") << "here it had two"; });
}

TEST_F(LibrarySafety, NotesFromElsewhereTouchNeitherTheLibraryNorItsItems)
{
    with([](Library &library) {
        addItem(library, "a");
        addItem(library, "b");
    });
    // One file with a true stamp, under every name that the notes give it.
    workspace.link(generated("a"), u".pelora/prompts.json"_s);
    QFile::link(u".pelora"_s, folder.filePath(u"door"_s));
    dieMoving({{generated("a"), generated("c")}});
    database().run("INSERT INTO FileMove (source, target, stamp) SELECT column1, column2, stamp FROM FileMove, (VALUES "
                   "('stolen', '.pelora/prompts.json'), ('stolen', 'door/prompts.json'), ('stolen', '.pelora/library.store'), "
                   "('.pelora/planted', 'Inbox/generated/c'), ('missing/folder/a', 'Inbox/generated/c'), "
                   "('Inbox/generated/b', 'Inbox/generated/a'), ('', 'Inbox/generated/a')); "
                   "UPDATE FileMove SET n = 100 WHERE n = 1"); // behind the one that fails
    with([](Library &library) { EXPECT_EQ(filesIn(library), "a=a b=b"); });
    EXPECT_TRUE(workspace.exists(u".pelora/prompts.json"_s));
    EXPECT_FALSE(workspace.exists(u"stolen"_s) || workspace.exists(u".pelora/planted"_s));
    EXPECT_EQ(database().integer("SELECT count(*) FROM FileMove"), 1) << "the one that failed";
}

TEST_F(LibrarySafety, AFolderThatFailsKeepsItsOwnNotesOnly)
{
    with([](Library &library) {
        addItem(library, "a");
        addItem(library, "b");
    });
    dieMoving({{generated("a"), generated("bad/c")}, {generated("b"), generated("d")}});
    {
        const Syncs syncs(workspace);
        Syncs::refuse({generated("bad")});
        with([](Library &library) { EXPECT_EQ(filesIn(library), "a=a b=b c=a"); });
    }
    with([](Library &library) { EXPECT_EQ(filesIn(library), "a=a b=b"); });
}

TEST_F(LibrarySafety, NewFilesComeWithTheirRowsOrNotAtAll)
{
    const auto two = [](const Library &library) -> QList<ArrivingFile> {
        return {arriving(library, "1", {generated("a")}), arriving(library, "2", {generated("taken"), generated("b")})};
    };
    with([](Library &library) { library.workspace().write(generated("taken"), "mine"); });
    dieIn([&](Library &library) {
        const ArrivingFile forgotten = arriving(library, "3", {});
        addFiles(library, two(library), [] { _exit(0); });
    });
    with([&](Library &library) {
        EXPECT_EQ(filesIn(library), "taken=mine");
        EXPECT_EQ(filesIn(library, workFolder), "");

        EXPECT_THROW(addFiles(library, two(library), [] { throw PeloraError(u"No"_s); }), PeloraError);
        const ArrivingFile misplaced = arriving(library, "3", {u".pelora/generated/c"_s});
        EXPECT_THROW(addFiles(library, two(library) << misplaced, [] {}), PeloraError);
        EXPECT_EQ(filesIn(library), "taken=mine");

        addFiles(library, two(library), [] {});
    });
    with([](Library &library) {
        EXPECT_EQ(filesIn(library), "a=1 b=2 taken=mine");
        EXPECT_EQ(library.tables().assets.rows().size(), 2);
    });
}

TEST_F(LibraryTest, AFileGetsNoNameBeforeItsNoteIsOnTheDisk)
{
    const Asset *asset = addItem(*library, "a");
    const Syncs syncs(library->workspace());
    Syncs::refuse({logFile});
    EXPECT_NE(failureOf(rename(*library, asset, "b")), QString());
    EXPECT_EQ(filesIn(*library), "a=a");
    Syncs::refuse({});
    EXPECT_TRUE(soon([&] { return library->hasDisk(); }));
    EXPECT_TRUE(waited(rename(*library, asset, "b")));
    waited(library->filesAtRest());
    EXPECT_EQ(filesIn(*library), "b=a");
}

TEST_F(LibraryTest, AFileThatCannotBeReadLeavesItsNameWhole)
{
    const QString name = generated("a");
    const QString same = name;
    const ArrivingFile file = arriving(*library, "1", {name});
    const QByteArray unreadable = QFileInfo(file.file.name()).fileName().toUtf8();
    unreadableFile = unreadable.constData();
    EXPECT_THROW(addFiles(*library, {file}, [] {}), PeloraError);
    unreadableFile = nullptr;
    EXPECT_FALSE(name.isDetached()) << "two still share it";
}

TEST_F(LibraryTest, AFileThatMovesKeepsNoOldNameOnANetworkFolder)
{
    numbersNames = true;
    const auto end = qScopeGuard([] { numbersNames = false; });
    reopen();
    const Asset *asset = addItem(*library, "a");
    EXPECT_TRUE(waited(rename(*library, asset, "b")));
    waited(library->filesAtRest());
    EXPECT_EQ(filesIn(*library), "b=a");
    waited(library->history().apply(library, HistoryAction::undo));
    waited(library->filesAtRest());
    EXPECT_EQ(filesIn(*library), "a=a");
    EXPECT_THROW(waited(library->moveFiles([] { return [] { return QList{FileMove{generated("a"), generated("c")}}; }; },
                     [] { throw PeloraError(u"No"_s); })),
        PeloraError);
    EXPECT_EQ(filesIn(*library), "a=a");
}

TEST_F(LibraryTest, NamesReachTheDiskBeforeRowsAndRowsBeforeDurableEnds)
{
    const Syncs syncs(library->workspace());
    reopen();
    const ArrivingFile file = arriving(*library, "1", {u"Rome/generated/a"_s});
    addFiles(*library, {file}, [&] {
        const QSet<QString> needed{logFile, u".pelora"_s, u"Rome/generated"_s, u"Rome"_s, u""_s};
        EXPECT_TRUE(syncs.take().contains(needed));
    });
    waited(library->filesAtRest());

    const Asset *asset = library->tables().assets.rows().first();
    library->edit([&](Edit &edit) { edit.set(asset, &Asset::rating, 1); });
    syncs.take();
    waited(durable(*library));
    EXPECT_TRUE(syncs.take().contains(logFile));

    library->edit([&](Edit &edit) { edit.set(asset, &Asset::rating, 2); });
    syncs.take();
    EXPECT_TRUE(soon([&, seen = false]() mutable { return seen |= syncs.take().contains(logFile); })) << "also when nobody asks";

    Syncs::refuse({logFile});
    EXPECT_NE(failureOf(durable(*library)), QString());
    Syncs::refuse({});
    EXPECT_TRUE(soon([&] { return library->hasDisk(); }));
    library->workspace().removeAll(u".pelora"_s);
    EXPECT_NE(failureOf(durable(*library)), QString());
}

TEST_F(LibraryTest, NoEditWaitsForTheDisk)
{
    const Asset *asset = addItem(*library, "a");
    const auto rate = [&](qint64 stars) { library->edit([&](Edit &edit) { edit.set(asset, &Asset::rating, stars); }); };
    const auto beginningOfLog = [&] { return library->workspace().read(logFile).first(32); };
    waitUntilQuiet();
    const QByteArray first = beginningOfLog();
    library->edit([](Edit &edit) { // so much that all of it goes into the database
        for (int i = 0; i < 300; ++i)
            edit.insert(newGeneration({}, {}, QString(20'000, u' ')));
    });
    EXPECT_TRUE(soon([&] { return beginningOfLog() != first; })) << "a worker begins the log anew";
    waitUntilQuiet();

    const Syncs syncs(library->workspace());
    Syncs::hold(true); // whoever waits for one now waits for ever
    rate(1);
    waited(library->editMany({}, insertMany));
    rate(2);
    Syncs::hold(false);
}

TEST_F(LibraryTest, WhatAFailedSyncHasLostIsSavedAnew)
{
    const Syncs syncs(library->workspace());
    const Asset *asset = addItem(*library, "a");
    const GenerationJob *job = library->edit([](Edit &edit) { return edit.insert(GenerationJob({}, GenerationRequest())); });
    QStringList said;
    QObject::connect(library.get(), &Library::diskGone, [&](const QString &message) { said.append(message); });
    for (const int error : {EIO, ENOSPC, EDQUOT}) {
        library->edit([&](Edit &edit) { edit.set(asset, &Asset::rating, error); });
        Syncs::lose(logFile, error);
        const QString message = DiskGone(error).message();
        EXPECT_EQ(failureOf(durable(*library)), message);
        EXPECT_EQ(failureOf([&] { library->edit([&](Edit &edit) { edit.set(asset, &Asset::rating, 0); }); }), message);
        library->editOrHold([&](Edit &edit) { edit.set(job, &GenerationJob::detail, message); });
        EXPECT_TRUE(soon([&] { return library->hasDisk(); }));
        EXPECT_EQ(said, QStringList(message));
        said.clear();
        waited(durable(*library));
        EXPECT_EQ(asset->rating, error);
    }
    EXPECT_EQ(said, QStringList());
    EXPECT_TRUE(DiskGone(ENOSPC).message().startsWith(u"The disk is full."_s));
    const std::string before = contentsOf(*library);
    reopen();
    EXPECT_EQ(contentsOf(*library), before);
}

TEST_F(LibraryTest, ADiskThatFailsUnderALargeEditTakesTheNextOne)
{
    library->edit(insertMany);
    waited(rateAll(*library, 1));
    const std::string before = contentsOf(*library);
    waitUntilQuiet();
    const Syncs syncs(library->workspace());
    Syncs::interrupt(logFile);
    EXPECT_NE(failureOf(rateAll(*library, 2)), QString());
    EXPECT_EQ(contentsOf(*library), before);
    EXPECT_TRUE(soon([&] { return library->hasDisk(); }));
    EXPECT_EQ(failureOf(rateAll(*library, 3)), QString());
}

TEST_F(LibrarySafety, AProcessThatEndsSavesAllOfALargeEditOrNothing)
{
    with([](Library &library) { library.edit(insertMany); });
    for (int round = 1; round <= 8; ++round) {
        dieIn([&](Library &library) {
            const QCoro::Task<> editing = library.editMany({}, [&](Edit &edit) {
                for (const Asset *asset : library.tables().assets.rows())
                    edit.set(asset, &Asset::rating, round);
            });
            std::this_thread::sleep_for(std::chrono::milliseconds(2 * round));
            _exit(0);
        });
        with([](Library &library) {
            const Rows<Asset> assets = library.tables().assets.rows();
            EXPECT_EQ(assets.size(), 1000);
            for (const Asset *asset : assets)
                EXPECT_EQ(asset->rating, assets.first()->rating) << "half an edit";
        });
    }
}

TEST_F(LibrarySafety, AnEditIsHeldOnAFullDiskAndSavedInItsOrder)
{
    EXPECT_TRUE(ChildProcess([&] {
        limitDisk(folder.path(), 16 << 20);
        auto library = openLibrary(folder.path());
        const GenerationJob *job = library->edit([](Edit &edit) { return edit.insert(GenerationJob({}, GenerationRequest())); });
        QFile filler(folder.filePath(u"filler"_s));
        ASSERT_TRUE(filler.open(QFile::WriteOnly | QFile::Unbuffered));
        while (filler.write(QByteArray(4096, 'x')) == 4096) { }
        rlimit limit{4096, RLIM_INFINITY}; // where no small disk could be had
        std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &limit);

        const QByteArray handle(100'000, 'h');
        for (const char *status : {"generating", "failed"}) {
            library->editOrHold([&](Edit &edit) {
                edit.set(job, &GenerationJob::status, QString::fromLatin1(status));
                edit.set(job, &GenerationJob::remoteHandleData, std::optional(handle + status));
            });
        }
        EXPECT_TRUE(library->holdsEdits());
        EXPECT_TRUE(library->tables().activeJobs().isEmpty());
        EXPECT_EQ(library->read(job, &GenerationJob::remoteHandleData), handle + "failed");
        EXPECT_NE(failureOf(durable(*library)), QString());

        filler.remove();
        limit.rlim_cur = RLIM_INFINITY;
        setrlimit(RLIMIT_FSIZE, &limit);
        library->edit([&](Edit &edit) { edit.set(job, &GenerationJob::status, u"cancelled"_s); });
        EXPECT_FALSE(library->holdsEdits());
        const std::string before = contentsOf(*library);
        library.reset();
        EXPECT_EQ(contentsOf(*openLibrary(folder.path())), before);
    }).succeeded());
}

TEST_F(LibraryTest, AnEditIsHeldDuringABackupAndWithTheFolderGone)
{
    const Asset *asset = addItem(*library, "a");
    const auto rate = [&](qint64 stars) {
        library->editOrHold([&](Edit &edit) { edit.set(library->tables().assets.rows().first(), &Asset::rating, stars); });
    };
    library->setBackingUp(true);
    rate(1);
    EXPECT_EQ(asset->rating, 1);
    EXPECT_NE(failureOf(durable(*library)), QString());
    library->setBackingUp(false);
    EXPECT_TRUE(soon([&] { return !library->holdsEdits(); })) << "by itself";

    library->setBackingUp(true);
    rate(2);
    reopen();
    EXPECT_EQ(library->tables().assets.rows().first()->rating, 2) << "the last try is at closing";

    waitUntilQuiet();
    library->workspace().removeAll(u".pelora"_s);
    rate(3);
    EXPECT_EQ(library->tables().assets.rows().first()->rating, 3);
    EXPECT_TRUE(library->holdsEdits());
}

TEST_F(LibraryTest, UndoMeansTheStepThatWasNewestWhenItWasAskedFor)
{
    const Asset *asset = addItem(*library, "a");
    const auto apply = [&](HistoryAction action) { return library->history().apply(library, action); };
    library->edit(u"Rating"_s, [&](Edit &edit) { edit.set(asset, &Asset::rating, 3); });

    // Nothing here waits for what came before it.
    rename(*library, asset, "b");
    rename(*library, asset, "c");
    apply(HistoryAction::undo);
    apply(HistoryAction::undo);
    apply(HistoryAction::redo);
    library->edit(u"Favorite"_s, [&](Edit &edit) { edit.set(asset, &Asset::favorite, true); });
    waited(library->filesAtRest());
    EXPECT_TRUE(asset->favorite);
    EXPECT_EQ(asset->rating, 3);
    EXPECT_EQ(filesIn(*library), "b=a");
}

// What syncs a folder may replace an open library, and the user opens it anew.
TEST_F(LibraryTest, AReplacedLibraryLeavesTheNewOneItsLog)
{
    const Folder workspace(folder.path());
    workspace.write(libraryFile, workspace.read(libraryFile));
    const std::shared_ptr<Library> opened = openLibrary(folder.path());
    library.reset();
    QThreadPool::globalInstance()->waitForDone();
    opened->edit([](Edit &edit) { edit.insert(newAsset(u"a"_s)); });
    EXPECT_TRUE(workspace.exists(logFile));
}

// The log of the killed process was the only place that had them.
TEST_F(LibrarySafety, EditsBeforeACrashAreKeptWhenTheirLibraryIsReplaced)
{
    with([](Library &library) { addItem(library, "a"); });
    const QByteArray other = workspace.read(libraryFile);
    dieIn([](Library &library) {
        addItem(library, "b");
        _exit(0);
    });
    with([&](Library &library) {
        EXPECT_EQ(library.tables().assets.rows().size(), 2);
        workspace.write(libraryFile, other + "another version");
    });
    const QString kept = workspace.absolute(u".pelora/library.replaced-1.store"_s);
    EXPECT_EQ(Database(kept, Database::Open::ToWrite).integer("SELECT count(*) FROM Asset"), 2);
}

TEST_F(LibraryTest, AReplacedLibraryIsKeptAlsoIfTheFirstTryFails)
{
    const Folder workspace(folder.path());
    library->edit([](Edit &edit) { edit.insert(newAsset(u"a"_s)); });
    const QByteArray other = workspace.read(libraryFile);
    workspace.remove(libraryFile);
    workspace.makeFolder(libraryFile); // which can't be read
    EXPECT_THROW(openLibrary(folder.path()), PeloraError);
    workspace.removeAll(libraryFile);
    workspace.write(libraryFile, other + "another version");
    library = openLibrary(folder.path());
    const QString kept = workspace.absolute(u".pelora/library.replaced-1.store"_s);
    EXPECT_EQ(Database(kept, Database::Open::ToWrite).integer("SELECT count(*) FROM Asset"), 1);
}

// Else a sync would take it for the newest version.
TEST_F(LibrarySafety, ALibraryThatIsOnlyLookedAtStaysAsItWas)
{
    with([](Library &library) { library.edit([](Edit &edit) { edit.insert(newAsset(u"a"_s)); }); });
    const QByteArray before = workspace.read(libraryFile);
    const auto written = workspace.info(libraryFile);
    with([](Library &library) { waited(durable(library)); });
    EXPECT_EQ(workspace.read(libraryFile), before);
    EXPECT_EQ(workspace.info(libraryFile), written);
    EXPECT_FALSE(workspace.exists(logFile));

    with([](Library &library) {
        library.edit([&](Edit &edit) { edit.set(library.tables().assets.rows().first(), &Asset::rating, 3); });
    });
    with([](Library &library) { EXPECT_EQ(library.tables().assets.rows().first()->rating, 3); });
}

namespace {

// What a workspace had in its library's two files.
struct State {
    explicit State(const Folder &workspace)
        : library(workspace.read(libraryFile))
        , log(workspace.exists(logFile) ? workspace.read(logFile) : QByteArray())
    {
    }
    void bringTo(const Folder &workspace) const
    {
        workspace.write(libraryFile, library);
        workspace.remove(logFile);
        if (!log.isEmpty())
            workspace.write(logFile, log);
    }

    QByteArray library;
    QByteArray log;
};

void rate(Library &library, qint64 stars)
{
    library.edit([&](Edit &edit) { edit.set(library.tables().assets.rows().first(), &Asset::rating, stars); });
}

qint64 ratingIn(const Library &library)
{
    return library.tables().assets.rows().first()->rating.value_or(0);
}

} // namespace

// A laptop's battery has died, and what syncs the folder brings the library from a desktop, or somebody a backup. All have
// changed equally often.
TEST_F(LibrarySafety, NoLogIsPlayedIntoALibraryFromElsewhere)
{
    with([](Library &library) { addItem(library, "a"); });
    const State backup(workspace);
    with([](Library &library) { rate(library, 1); });
    const State common(workspace);
    with([](Library &library) { rate(library, 2); });
    const State desktop(workspace);
    common.bringTo(workspace);
    dieIn([&](Library &library) {
        EXPECT_TRUE(soon([&] { return workspace.info(logFile)->size > 0; }));
        rate(library, 3);
        _exit(0);
    });
    const State laptop(workspace);

    const std::pair<const State &, qint64> cases[] = {{desktop, 2}, {backup, 0}, {common, 3}};
    for (const auto &[brought, stars] : cases) {
        SCOPED_TRACE(stars);
        State{brought}.bringTo(workspace);
        workspace.write(logFile, laptop.log);
        with([&](Library &library) { EXPECT_EQ(ratingIn(library), stars); });
        EXPECT_EQ(database().faults(), QString());
    }
    for (const int number : {1, 2})
        EXPECT_EQ(workspace.read(u".pelora/library.lost-%1.store-wal"_s.arg(number)), laptop.log);
    EXPECT_FALSE(workspace.exists(u".pelora/library.lost-3.store-wal"_s)) << "its own";
}

// SQLite would play what bears its log's name, and delete it.
TEST_F(LibrarySafety, ALogThatReplacesOneInUseIsKept)
{
    with([](Library &library) { addItem(library, "a"); });
    const State common(workspace);
    dieIn([&](Library &library) {
        rate(library, 5);
        _exit(0);
    });
    const State desktop(workspace);
    for (const bool edits : {false, true}) {
        SCOPED_TRACE(edits);
        common.bringTo(workspace);
        with([&](Library &library) {
            if (edits)
                rate(library, 3);
            waited(durable(library));
            workspace.write(logFile, desktop.log);
        });
        with([&](Library &library) { EXPECT_EQ(ratingIn(library), edits ? 3 : 5); });
    }
    EXPECT_EQ(workspace.read(u".pelora/library.lost-1.store-wal"_s), desktop.log);
}

// What syncs a folder brings one file before the other, and of a library with two versions only the database.
TEST_F(LibrarySafety, ALibraryIsWholeWithoutItsCopiedLogAndWithIt)
{
    with([](Library &library) { addItem(library, "a"); });
    const QByteArray before = workspace.read(libraryFile);
    LibraryDatabase library(workspace);
    library.beginLog()();
    database().run("INSERT INTO FileMove (source, target, stamp) VALUES (hex(zeroblob(100000)), '', '')");
    library.copyLog()();
    const QByteArray after = workspace.read(libraryFile);
    const QByteArray log = workspace.read(logFile);
    for (const auto &[state, beside] : {std::pair(before, log), {after, log}, {after, QByteArray()}}) {
        const QTemporaryDir other;
        const Folder elsewhere(other.path());
        elsewhere.makeFolder(u".pelora"_s);
        elsewhere.write(libraryFile, state);
        elsewhere.write(logFile, beside);
        WorkspaceMigration::prepare(elsewhere);
        const Database opened(elsewhere.absolute(libraryFile), Database::Open::ToWrite);
        EXPECT_EQ(opened.faults(), QString());
        EXPECT_EQ(opened.integer("SELECT count(*) FROM FileMove"), 1);
    }
}

// What syncs a folder brings the library after the beginning of its log, or a person copies a backup over a crashed one.
TEST_F(LibrarySafety, NoOtherPartOfItsLogIsPlayedIntoALibrary)
{
    with([](Library &library) { addItem(library, "a"); });
    QByteArray beginning;
    with([&](Library &library) {
        EXPECT_TRUE(soon([&] { return workspace.info(logFile)->size > 0; }));
        rate(library, 1);
        beginning = workspace.read(logFile);
        rate(library, 2);
    });
    workspace.write(logFile, beginning);
    with([](Library &library) { EXPECT_EQ(ratingIn(library), 2); });

    LibraryDatabase library(workspace);
    library.beginLog()();
    const auto rateHere = [&](int stars) { database().run("UPDATE Asset SET rating = " + QByteArray::number(stars)); };
    const auto expect = [](const QByteArray &state, const QByteArray &log, int stars) {
        SCOPED_TRACE(stars);
        const QTemporaryDir other;
        const Folder elsewhere(other.path());
        elsewhere.makeFolder(u".pelora"_s);
        elsewhere.write(libraryFile, state);
        elsewhere.write(logFile, log);
        WorkspaceMigration::prepare(elsewhere);
        EXPECT_EQ(Database(elsewhere.absolute(libraryFile), Database::Open::ToWrite).integer("SELECT rating FROM Asset"), stars);
    };
    rateHere(3);
    beginning = workspace.read(logFile);
    rateHere(4);
    library.copyLog()();
    expect(workspace.read(libraryFile), beginning, 4);

    const QTemporaryDir backups;
    snapshotDatabase(workspace, Folder(backups.path()), u"backup"_s);
    rateHere(5);
    library.checkpoint()(); // begins the log anew
    rateHere(1);
    expect(Folder(backups.path()).read(u"backup"_s), workspace.read(logFile), 4);
}

// The disk is slow, and SQLite copies no page that somebody reads in an earlier version.
TEST_F(LibrarySafety, ALogIsCopiedWithWhatIsEditedMeanwhile)
{
    with([](Library &library) { addItem(library, "a"); });
    LibraryDatabase library(workspace);
    library.beginLog()();
    Database editor = connectToLibrary(workspace.absolute(libraryFile), Database::Open::ToWrite);
    editor.run("UPDATE Asset SET rating = 1");
    const auto openLogs = [&] {
        const QFileInfoList files = QDir(u"/proc/self/fd"_s).entryInfoList(QDir::Files | QDir::System);
        return std::ranges::count(files, workspace.absolute(logFile), &QFileInfo::symLinkTarget);
    };
    const auto before = openLogs();
    const Syncs syncs(workspace);
    Syncs::hold(true);
    std::future<void> copying = std::async(std::launch::async, library.copyLog());
    EXPECT_TRUE(soon([&] { return openLogs() == before + 2; }));
    editor.run("UPDATE Asset SET rating = 2");
    Syncs::hold(false);
    copying.get();
    const Database alone(workspace.absolute(libraryFile), Database::Open::WithoutLog);
    EXPECT_EQ(alone.integer("SELECT rating FROM Asset"), 2);
}
