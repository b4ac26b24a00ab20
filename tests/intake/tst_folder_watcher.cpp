/*
 * Checks the watcher that brings new files from chosen folders into the library. The fixture puts
 * a watcher, an importer and settings on top of the store and can restart them as a new start
 * would. Tests drop files into Downloads and wait for the names of the items; to show that a file
 * is not brought in, they add a later one and wait for that. What the watcher has seen is kept in
 * a list within the workspace, and the watched folders in the settings, so several tests look at
 * what is on the disk. The last test kills a second process again and again.
 */
#include "base/settings.h"
#include "intake/folder_watcher.h"
#include "store/projects.h"
#include "store/store_test.h"
#include "store/undo.h"
#include "support/faults.h"
#include "support/media_files.h"

#include <QSignalSpy>

#include <fcntl.h>
#include <sys/inotify.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// The waits are short to keep the tests quick, and three folders are few enough for a test to
// exceed.
constexpr WatchLimits quick{.first = 5, .event = 20, .busy = 20, .settle = 100, .poll = 200, .mostFolders = 3};

// Gives a file another date, in seconds from now.
void date(const QString &file, int seconds)
{
    const timespec times[2]{{time(nullptr) + seconds, 0}, {time(nullptr) + seconds, 0}};
    ASSERT_EQ(utimensat(AT_FDCWD, qPrintable(file), times, 0), 0);
}

class FolderWatcherTest : public StoreTest {
protected:
    FolderWatcherTest()
    {
        QDir(folder.path()).mkdir(u"Downloads"_s);
        restart();
    }

    // As after a new start of the application.
    void restart()
    {
        // The watcher goes first because it was given the importer and the settings, and must not
        // outlive them.
        watcher.reset();
        importer.reset();
        settings.emplace(folder.filePath(u"settings"_s));
        importer.emplace(store);
        watcher.emplace(store, *settings, *importer, quick);
        // The store has its workspace open already and won't announce it again, so the new watcher
        // is told here.
        Q_EMIT store.workspaceChanged();
    }

    QString downloads(const QString &name = {}) const { return folder.filePath(u"Downloads/"_s + name); }
    // A picture like no other, that has lain there for a while.
    QString picture(const QString &name)
    {
        // The width grows with each picture, from 11 on, so no two have the same content and none
        // is taken for a copy of another.
        const QString file = makePicture(downloads(name), {.size = {++m_width, 10}});
        date(file, -100);
        return file;
    }

    QStringList names() const
    {
        QStringList names;
        for (const Asset *asset : store.tables().assets.rows())
            names.append(asset->originalFilename);
        names.sort();
        return names;
    }
    // An item of that name must exist, since the result of the search is used without a check.
    const Asset &named(const QString &name) const
    {
        const Rows<Asset> &assets = store.tables().assets.rows();
        return **std::find_if(assets.begin(), assets.end(), [&](const Asset *asset) { return asset->originalFilename == name; });
    }
    // What a later file brings with it, everything before has brought too.
    std::string namesWith(const QString &last)
    {
        picture(last);
        EXPECT_TRUE(soon([&] { return names().contains(last) && !store.importing(); })) << last.toStdString();
        return names().join(u' ').toStdString();
    }
    // At least one folder must be watched.
    WatchedFolderScan::State state() const { return watcher->state(watcher->folders().first().id); }

    std::optional<Settings> settings;
    std::optional<MediaImport> importer;
    std::optional<FolderWatcher> watcher;

private:
    int m_width = 10;
};

} // namespace

TEST_F(FolderWatcherTest, BringsEachFileInOnce)
{
    const QString early = picture(u"early.png"_s);
    // The same content under a second name must not become a second item.
    QFile::copy(early, downloads(u"same as early.png"_s));
    date(downloads(u"same as early.png"_s), -100);
    watcher->add(downloads(), std::nullopt);
    EXPECT_EQ(namesWith(u"b.png"_s), "b.png early.png");
    QDir(downloads()).mkpath(u"new/deep"_s);
    EXPECT_EQ(namesWith(u"new/deep/c.png"_s.section(u'/', -1)), "b.png c.png early.png");
    // The folder was made after the watching had begun and lies two levels down, so new folders
    // have to be followed as well.
    picture(u"new/deep/d.png"_s);
    EXPECT_TRUE(soon([&] { return names().contains(u"d.png"_s); }));
    // Neither a new name nor a copy makes a known picture new.
    QFile(early).rename(downloads(u"renamed.png"_s));
    QFile::copy(downloads(u"b.png"_s), downloads(u"copy.png"_s));
    EXPECT_EQ(namesWith(u"e.png"_s), "b.png c.png d.png e.png early.png");
    EXPECT_EQ(watcher->lastImport(), u"1 new file from Downloads"_s);
    // Five items came in, each with its own step to undo. The copies and the renamed file added
    // none.
    EXPECT_EQ(undoSteps().size(), 5);
}

TEST_F(FolderWatcherTest, BringsNothingBackThatWasDeleted)
{
    picture(u"trashed.png"_s);
    picture(u"purged.png"_s);
    // The name promises a picture and the content isn't one, so no item may come of it.
    Folder(downloads()).write(u"text.jpg"_s, "no picture");
    date(downloads(u"text.jpg"_s), -100);
    watcher->add(downloads(), std::nullopt);
    EXPECT_EQ(namesWith(u"last.png"_s), "last.png purged.png trashed.png");
    // The restart below can know only what has reached the disk, so the test waits for the list.
    ASSERT_TRUE(soon([&] { return QFileInfo(path(u".pelora/watched-files"_s)).size() > 0; }));
    store.library()->edit([&](Edit &edit) {
        for (const Asset *asset : store.tables().assets.rows()) {
            if (asset->originalFilename == u"trashed.png")
                edit.set(asset, &Asset::deletedAt, Date::now());
            else
                edit.remove(asset);
        }
    });

    // A new start reads none of the files that it knows.
    const Descriptor opened(inotify_init1(IN_NONBLOCK));
    // The system now reports each opening of a file in the folder. This must begin before the
    // restart, or early reads would be missed.
    inotify_add_watch(opened, qPrintable(downloads()), IN_OPEN);
    restart();
    // The content is that of an item removed for good, and it has to be recognised under its new
    // name. Copying opens purged.png itself, so that name can't be among those checked below.
    QFile::copy(downloads(u"purged.png"_s), downloads(u"another name.png"_s));
    ASSERT_EQ(namesWith(u"new.png"_s), "new.png trashed.png");
    std::array<char, 1 << 16> events;
    const ssize_t size = read(opened, events.data(), events.size());
    QSet<QByteArray> names;
    // If there was nothing to read, the size is -1 and the loop doesn't run.
    for (ssize_t at = 0; at < size;) {
        const auto *event = reinterpret_cast<const inotify_event *>(events.data() + at);
        if (event->len > 0)
            names.insert(event->name);
        // Events differ in length: a fixed head is followed by as many bytes as len says, which
        // hold the name.
        at += ssize_t(sizeof(inotify_event) + event->len);
    }
    // This shows that the listening worked; otherwise the missing names below would prove nothing.
    EXPECT_TRUE(names.contains("new.png"));
    for (const char *known : {"trashed.png", "last.png"})
        EXPECT_FALSE(names.contains(known)) << known;
}

// What a full disk refuses must be written later, or the file would come back after its item was deleted.
TEST_F(FolderWatcherTest, TriesAFileThatTakesTooLongOnlyOnce)
{
    // It doesn't tell its length, and has no end that can be reached.
    QFile endless(downloads(u"endless.mp3"_s));
    runFfmpeg(u"-f lavfi -i sine=d=0.5 -write_xing 0"_s.split(u' ') << endless.fileName());
    // The file grows to 2^40 bytes, one tebibyte, without anything being written. Where the file
    // system knows sparse files it takes up hardly any space.
    ASSERT_TRUE(endless.resize(qint64(1) << 40));
    // The date comes after the resize, which would renew it, and before the stamp is taken.
    date(endless.fileName(), -100);
    watcher->add(downloads(), std::nullopt);
    const SeenFiles::Stamp stamp = *SeenFiles::stamp(endless.fileName());
    // Each call makes a new SeenFiles from the workspace folder, so it finds only what has been
    // written there.
    const auto isKnownAfterANewStart = [&] { return SeenFiles(store.library()->workspace()).contains(stamp); };
    EXPECT_TRUE(soon(isKnownAfterANewStart));
    // The file that was given up makes no item and doesn't hold up the next one.
    EXPECT_EQ(namesWith(u"b.png"_s), "b.png");
}

TEST_F(FolderWatcherTest, RemembersFilesOnceTheDiskAllows)
{
    const QString list = path(u".pelora/watched-files"_s);
    watcher->add(downloads(), std::nullopt);
    EXPECT_EQ(namesWith(u"a.png"_s), "a.png");
    ASSERT_TRUE(soon([&] { return QFileInfo(list).size() > 0; }));
    QFile::remove(list);
    // A folder in place of the list stops even root from writing, which taking away permissions
    // would not.
    QDir().mkdir(list); // nothing can be written there
    EXPECT_EQ(namesWith(u"b.png"_s), "a.png b.png");
    EXPECT_EQ(namesWith(u"c.png"_s), "a.png b.png c.png"); // by now b.png has been refused
    QDir().rmdir(list);
    // No further file arrives, so the watcher must write the refused entry of its own accord.
    EXPECT_TRUE(soon([&] {
        QFile file(list);
        return file.open(QFile::ReadOnly) && file.readAll().contains("b.png");
    }));
    EXPECT_EQ(names().size(), 3);
}

TEST_F(FolderWatcherTest, WaitsUntilAFileIsComplete)
{
    watcher->add(downloads(), std::nullopt);
    const QString whole = makePicture(folder.filePath(u"whole.png"_s), {.size = {90, 90}});
    const QByteArray bytes = Folder(folder.path()).read(u"whole.png"_s);

    // A download that stands still, though its date is old already.
    QFile slow(downloads(u"slow.png"_s));
    // Only the first 60 bytes of the picture are there for now, flushed so that the watcher can
    // see them.
    ASSERT_TRUE(slow.open(QIODevice::WriteOnly) && slow.write(bytes.first(60)) > 0 && slow.flush());
    date(slow.fileName(), -1000);
    // The picture is whole, so only its ending can keep it out. The capitals show that case
    // doesn't matter.
    QFile::copy(whole, downloads(u"browser.png.CRDOWNLOAD"_s));
    picture(u"future.png"_s);
    // This date lies almost 28 hours ahead. Waiting for the file to grow old would keep it out for
    // that long.
    date(downloads(u"future.png"_s), 100'000);
    EXPECT_TRUE(soon([&] { return names() == QStringList(u"future.png"_s); }));
    EXPECT_EQ(namesWith(u"other.png"_s), "future.png other.png");

    slow.write(bytes.mid(60));
    slow.close();
    EXPECT_TRUE(soon([&] { return names().contains(u"slow.png"_s); }));
    // The checksum shows that the whole file was taken and not its first 60 bytes.
    EXPECT_EQ(named(u"slow.png"_s).checksum, sha256(whole));
}

TEST_F(FolderWatcherTest, StaysWithItsWorkspace)
{
    const QUuid project = insert(Project(u"Rome"_s, u"Rome-1"_s))->id;
    watcher->add(downloads(), project);
    // A slash at the end doesn't make it another folder.
    EXPECT_EQ(refusal([&] { watcher->add(downloads() + u'/', std::nullopt); }), "This folder is already watched.");
    // The workspace, a folder within it and the folder around it are refused alike. Imported files
    // land in the Inbox, which each of them touches, so the watcher would meet its own files.
    for (const QString &path : {store.workspacePath(), path(u"Inbox"_s), folder.path()})
        EXPECT_EQ(refusal([&] { watcher->add(path, std::nullopt); }), "Choose a folder outside your Pelora workspace.");

    // The first look into the folder ends when another workspace is open, or that has to wait for the import.
    picture(u"a.png"_s);
    // Opening is refused while an import runs, so it is tried until no refusal comes back.
    EXPECT_TRUE(soon([&] { return refusal([&] { open(u"Another"_s); }).empty(); }));
    EXPECT_TRUE(watcher->folders().isEmpty());
    QDir(folder.path()).mkdir(u"Other downloads"_s);
    watcher->add(folder.filePath(u"Other downloads"_s), std::nullopt);
    makePicture(folder.filePath(u"Other downloads/b.png"_s), {.size = {77, 7}});
    EXPECT_TRUE(soon([&] { return names() == QStringList(u"b.png"_s); }));

    EXPECT_TRUE(soon([&] { return refusal([&] { open(); }).empty(); }));
    ASSERT_EQ(watcher->folders().size(), 1);
    // The picture belongs to the workspace that was watching its folder, and it gets the project
    // chosen there.
    EXPECT_TRUE(soon([&] { return names() == QStringList(u"a.png"_s); }));
    EXPECT_EQ(named(u"a.png"_s).projectID, project);

    // A backup in a watched folder is no new media.
    QDir(downloads()).mkpath(u"Pelora Backup/.pelora"_s);
    picture(u"Pelora Backup/c.png"_s);
    // The new choice counts for files that come later; d.png gets no project.
    watcher->setProject(std::nullopt, watcher->folders().first().id);
    EXPECT_EQ(namesWith(u"d.png"_s), "a.png d.png");
    EXPECT_EQ(named(u"d.png"_s).projectID, std::nullopt);
}

TEST_F(FolderWatcherTest, RemembersAFileWhoseWorkspaceIsLeftAtOnce)
{
    const SeenFiles::Stamp stamp = *SeenFiles::stamp(picture(u"a.png"_s));
    const Folder left = store.library()->workspace();
    watcher->add(downloads(), std::nullopt);
    QObject::connect(&*watcher, &FolderWatcher::changed, &store, [&] {
        // Comparing the paths keeps the handler from opening the other workspace once more after
        // the switch.
        if (store.library()->workspace().path() == left.path() && !names().isEmpty())
            open(u"Another"_s); // before the file is known to be on the disk
    });
    // The list of the workspace that was left must still receive the entry, or a return there
    // would treat the file as new.
    EXPECT_TRUE(soon([&] { return SeenFiles(left).contains(stamp); }));
    // The names are those of the other workspace now, where the picture must not have ended up.
    EXPECT_TRUE(names().isEmpty());
}

TEST_F(FolderWatcherTest, FollowsItsProject)
{
    Projects projects(store);
    const QUuid project = projects.createProject(u"Rome"_s);
    watcher->add(downloads(), project);
    const auto destination = [&] { return watcher->folders().first().projectID; };
    projects.archiveProject(project, true);
    projects.deleteArchivedProject(project);
    EXPECT_EQ(destination(), std::nullopt);
    // The watched folders are kept in the settings and not in the library, so the destination has
    // to follow when the deletion is undone and redone.
    waited(Undo(store).applyHistory(HistoryAction::undo));
    EXPECT_EQ(destination(), project);
    waited(Undo(store).applyHistory(HistoryAction::redo));
    EXPECT_EQ(destination(), std::nullopt);
}

TEST_F(FolderWatcherTest, WaitsForOtherWork)
{
    auto running = store.begin(LibraryStore::Work::Export);
    picture(u"a.png"_s);
    watcher->add(downloads(), std::nullopt);
    QSignalSpy imports(&store, &LibraryStore::importDetailChanged);
    // Silence means something only if it lasts longer than the watcher's own waits. Whoever raises
    // those in quick must raise the 300 ms too.
    EXPECT_FALSE(imports.wait(300));
    // No file changes after this, so the watcher has to come back to the waiting picture by
    // itself.
    running.reset();
    EXPECT_TRUE(soon([&] { return names().size() == 1; }));
}

TEST_F(FolderWatcherTest, SaysWhatItCannotWatch)
{
    using State = WatchedFolderScan::State;
    watcher->add(downloads(), std::nullopt);
    QDir().rename(downloads(), folder.filePath(u"away"_s));
    EXPECT_TRUE(soon([&] { return state() == State::Missing; }));
    // The folder was only moved away, so it is watched again without being added anew.
    QDir().rename(folder.filePath(u"away"_s), downloads());
    EXPECT_TRUE(soon([&] { return state() == State::Watched; }));

    // With more folders than the system should watch, it looks from time to time.
    QDir(downloads()).mkpath(u"1/2/3/4"_s);
    // With Downloads itself there are five folders now, two more than quick allows. The state says
    // so, yet a.png below still comes in.
    EXPECT_TRUE(soon([&] { return state() == State::Unwatched; }));
    EXPECT_EQ(namesWith(u"a.png"_s), "a.png");
}

TEST_F(FolderWatcherTest, SetsAsideAListThatItCannotRead)
{
    const QString key = u"watchedFolders:"_s + store.workspacePath();
    // The entry has a path and nothing else, which isn't enough for a watched folder.
    const QJsonArray damaged{QJsonObject{{u"path"_s, u"/home"_s}}};
    settings->setValue(key, damaged);
    QSignalSpy messages(&store, &LibraryStore::failed);
    // The signal makes the watcher read the damaged list, and the user hears of it once.
    Q_EMIT store.workspaceChanged();
    EXPECT_EQ(messages.size(), 1);
    watcher->add(downloads(), std::nullopt);
    // The damaged list is kept under another key, so adding a folder doesn't overwrite it.
    EXPECT_EQ(settings->value(u"unreadable "_s + key), damaged);
    EXPECT_EQ(settings->value(key).toArray().size(), 1);
}

// The work of the processes that the test below ends. Threads don't survive a fork: it is a program.
TEST(WatchProcess, DISABLED_Watches)
{
    const QString folder = qEnvironmentVariable("WATCH_FOLDER");
    Settings settings(folder + u"/settings"_s);
    LibraryStore store;
    MediaImport import(store);
    FolderWatcher watcher(store, settings, import, quick);
    waited(store.openWorkspace(folder + u"/Pelora"_s));
    // Later rounds find the folder in the settings that an earlier process has left.
    if (watcher.folders().isEmpty())
        watcher.add(folder + u"/Downloads"_s, std::nullopt);
    // The process ends by being killed, so nothing would write the settings later.
    settings.flush();
    QEventLoop().exec();
}

TEST(Killed, AWatcherBringsEachFileInOnceAllTheSame)
{
    constexpr int rounds = 8;
    constexpr int each = 5;
    const WorkspaceFolder folder;
    QDir(folder.path()).mkdir(u"Downloads"_s);
    const QDir imported(folder.filePath(u"Pelora/Inbox/imported"_s));
    for (int round = 0; round < rounds; ++round) {
        // The widths run from 20 to 59 over the rounds, so each of the 40 pictures has its own
        // content.
        for (int i = 0; i < each; ++i)
            makePicture(folder.filePath(u"Downloads/%1.png"_s.arg(round * each + i)), {.size = {20 + round * each + i, 9}});
        // The child becomes this same program, told to run just the disabled test above, and gets
        // its folder from the environment.
        ChildProcess process([&] {
            qputenv("WATCH_FOLDER", folder.path().toLocal8Bit());
            const QByteArray program = QFile::encodeName(QCoreApplication::applicationFilePath());
            execl(program.constData(), program.constData(), "--gtest_also_run_disabled_tests",
                "--gtest_filter=WatchProcess.DISABLED_Watches", nullptr);
        });
        // The number makes the kill fall at another point of the five in different rounds. Round 0
        // waits for 1 file; round 3 for 15 + 1 + 3 = 19, so one of its pictures may still be on
        // the way.
        const int enough = round * each + 1 + round % each;
        EXPECT_TRUE(soon([&] { return QDir(imported.path()).entryList(QDir::Files).size() >= enough; })) << round;
        process.kill();
    }
    Settings settings(folder.filePath(u"settings"_s));
    LibraryStore store;
    MediaImport import(store);
    // The watcher exists before the workspace is opened, so it learns of the opening and brings in
    // what the killed processes left over.
    const FolderWatcher watcher(store, settings, import, quick);
    waited(store.openWorkspace(folder.filePath(u"Pelora"_s)));
    const Rows<Asset> &assets = store.tables().assets.rows();
    // The rows are held by reference, so each try sees those that have come since.
    EXPECT_TRUE(soon([&] { return assets.size() >= rounds * each && !store.importing(); }));
    QSet<QString> names;
    for (const Asset *asset : assets)
        names.insert(asset->originalFilename);
    // Forty different names show that no picture was lost, and forty items that none came in
    // twice.
    EXPECT_EQ(names.size(), rounds * each);
    EXPECT_EQ(assets.size(), rounds * each);
}
