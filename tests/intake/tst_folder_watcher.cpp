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
        QDir(folder.path()).mkdir(QStringLiteral("Downloads"));
        restart();
    }

    // As after a new start of the application.
    void restart()
    {
        watcher.reset();
        importer.reset();
        settings.emplace(folder.filePath(QStringLiteral("settings")));
        importer.emplace(store);
        watcher.emplace(store, *settings, *importer, quick);
        Q_EMIT store.workspaceChanged();
    }

    QString downloads(const QString &name = {}) const { return folder.filePath(QStringLiteral("Downloads/") + name); }
    // A picture like no other, that has lain there for a while.
    QString picture(const QString &name)
    {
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
    const Asset &named(const QString &name) const
    {
        const Rows<Asset> &assets = store.tables().assets.rows();
        return **std::find_if(assets.begin(), assets.end(), [&](const Asset *asset) { return asset->originalFilename == name; });
    }
    // What a later file brings with it, everything before has brought too.
    std::string namesWith(const QString &last)
    {
        picture(last);
        EXPECT_TRUE(waitFor([&] { return names().contains(last) && !store.importing(); })) << last.toStdString();
        return names().join(u' ').toStdString();
    }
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
    const QString early = picture(QStringLiteral("early.png"));
    QFile::copy(early, downloads(QStringLiteral("same as early.png")));
    date(downloads(QStringLiteral("same as early.png")), -100);
    watcher->add(downloads(), std::nullopt);
    EXPECT_EQ(namesWith(QStringLiteral("b.png")), "b.png early.png");
    QDir(downloads()).mkpath(QStringLiteral("new/deep"));
    EXPECT_EQ(namesWith(QStringLiteral("new/deep/c.png").section(u'/', -1)), "b.png c.png early.png");
    picture(QStringLiteral("new/deep/d.png"));
    EXPECT_TRUE(waitFor([&] { return names().contains(QStringLiteral("d.png")); }));
    QFile(early).rename(downloads(QStringLiteral("renamed.png")));
    QFile::copy(downloads(QStringLiteral("b.png")), downloads(QStringLiteral("copy.png")));
    EXPECT_EQ(namesWith(QStringLiteral("e.png")), "b.png c.png d.png e.png early.png");
    EXPECT_EQ(watcher->lastImport(), QStringLiteral("1 new file from Downloads"));
    EXPECT_EQ(undoSteps().size(), 5);
}

TEST_F(FolderWatcherTest, BringsNothingBackThatWasDeleted)
{
    picture(QStringLiteral("trashed.png"));
    picture(QStringLiteral("purged.png"));
    Folder(downloads()).write(QStringLiteral("text.jpg"), "no picture");
    date(downloads(QStringLiteral("text.jpg")), -100);
    watcher->add(downloads(), std::nullopt);
    EXPECT_EQ(namesWith(QStringLiteral("last.png")), "last.png purged.png trashed.png");
    ASSERT_TRUE(waitFor([&] { return QFileInfo(path(QStringLiteral(".pelora/watched-files"))).size() > 0; }));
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
    inotify_add_watch(opened, qPrintable(downloads()), IN_OPEN);
    restart();
    QFile::copy(downloads(QStringLiteral("purged.png")), downloads(QStringLiteral("another name.png")));
    ASSERT_EQ(namesWith(QStringLiteral("new.png")), "new.png trashed.png");
    std::array<char, 1 << 16> events;
    const ssize_t size = read(opened, events.data(), events.size());
    QSet<QByteArray> names;
    for (ssize_t at = 0; at < size;) {
        const auto *event = reinterpret_cast<const inotify_event *>(events.data() + at);
        if (event->len > 0)
            names.insert(event->name);
        at += ssize_t(sizeof(inotify_event) + event->len);
    }
    EXPECT_TRUE(names.contains("new.png"));
    for (const char *known : {"trashed.png", "last.png"})
        EXPECT_FALSE(names.contains(known)) << known;
}

// What a full disk refuses must be written later, or the file would come back after its item was deleted.
TEST_F(FolderWatcherTest, RemembersFilesOnceTheDiskAllows)
{
    const QString list = path(QStringLiteral(".pelora/watched-files"));
    watcher->add(downloads(), std::nullopt);
    EXPECT_EQ(namesWith(QStringLiteral("a.png")), "a.png");
    ASSERT_TRUE(waitFor([&] { return QFileInfo(list).size() > 0; }));
    QFile::remove(list);
    QDir().mkdir(list); // nothing can be written there
    EXPECT_EQ(namesWith(QStringLiteral("b.png")), "a.png b.png");
    EXPECT_EQ(namesWith(QStringLiteral("c.png")), "a.png b.png c.png"); // by now b.png has been refused
    QDir().rmdir(list);
    EXPECT_TRUE(waitFor([&] {
        QFile file(list);
        return file.open(QFile::ReadOnly) && file.readAll().contains("b.png");
    }));
    EXPECT_EQ(names().size(), 3);
}

TEST_F(FolderWatcherTest, WaitsUntilAFileIsComplete)
{
    watcher->add(downloads(), std::nullopt);
    const QString whole = makePicture(folder.filePath(QStringLiteral("whole.png")), {.size = {90, 90}});
    const QByteArray bytes = Folder(folder.path()).read(QStringLiteral("whole.png"));

    // A download that stands still, though its date is old already.
    QFile slow(downloads(QStringLiteral("slow.png")));
    ASSERT_TRUE(slow.open(QIODevice::WriteOnly) && slow.write(bytes.first(60)) > 0 && slow.flush());
    date(slow.fileName(), -1000);
    QFile::copy(whole, downloads(QStringLiteral("browser.png.CRDOWNLOAD")));
    picture(QStringLiteral("future.png"));
    date(downloads(QStringLiteral("future.png")), 100'000);
    EXPECT_TRUE(waitFor([&] { return names() == QStringList(QStringLiteral("future.png")); }));
    EXPECT_EQ(namesWith(QStringLiteral("other.png")), "future.png other.png");

    slow.write(bytes.mid(60));
    slow.close();
    EXPECT_TRUE(waitFor([&] { return names().contains(QStringLiteral("slow.png")); }));
    EXPECT_EQ(named(QStringLiteral("slow.png")).checksum, sha256(whole));
}

TEST_F(FolderWatcherTest, StaysWithItsWorkspace)
{
    const QUuid project = insert(Project(QStringLiteral("Rome"), QStringLiteral("Rome-1")))->id;
    watcher->add(downloads(), project);
    EXPECT_EQ(refusal([&] { watcher->add(downloads() + u'/', std::nullopt); }), "This folder is already watched.");
    for (const QString &path : {store.workspacePath(), path(QStringLiteral("Inbox")), folder.path()})
        EXPECT_EQ(refusal([&] { watcher->add(path, std::nullopt); }), "Choose a folder outside your Pelora workspace.");

    // The first look into the folder ends when another workspace is open, or that has to wait for the import.
    picture(QStringLiteral("a.png"));
    EXPECT_TRUE(waitFor([&] { return refusal([&] { open(QStringLiteral("Another")); }).empty(); }));
    EXPECT_TRUE(watcher->folders().isEmpty());
    QDir(folder.path()).mkdir(QStringLiteral("Other downloads"));
    watcher->add(folder.filePath(QStringLiteral("Other downloads")), std::nullopt);
    makePicture(folder.filePath(QStringLiteral("Other downloads/b.png")), {.size = {77, 7}});
    EXPECT_TRUE(waitFor([&] { return names() == QStringList(QStringLiteral("b.png")); }));

    EXPECT_TRUE(waitFor([&] { return refusal([&] { open(); }).empty(); }));
    ASSERT_EQ(watcher->folders().size(), 1);
    EXPECT_TRUE(waitFor([&] { return names() == QStringList(QStringLiteral("a.png")); }));
    EXPECT_EQ(named(QStringLiteral("a.png")).projectID, project);

    // A backup in a watched folder is no new media.
    QDir(downloads()).mkpath(QStringLiteral("Pelora Backup/.pelora"));
    picture(QStringLiteral("Pelora Backup/c.png"));
    watcher->setProject(std::nullopt, watcher->folders().first().id);
    EXPECT_EQ(namesWith(QStringLiteral("d.png")), "a.png d.png");
    EXPECT_EQ(named(QStringLiteral("d.png")).projectID, std::nullopt);
}

TEST_F(FolderWatcherTest, FollowsItsProject)
{
    Projects projects(store);
    const QUuid project = projects.createProject(QStringLiteral("Rome"));
    watcher->add(downloads(), project);
    const auto destination = [&] { return watcher->folders().first().projectID; };
    projects.archiveProject(project, true);
    projects.deleteArchivedProject(project);
    EXPECT_EQ(destination(), std::nullopt);
    waited(Undo(store).applyHistory(false));
    EXPECT_EQ(destination(), project);
    waited(Undo(store).applyHistory(true));
    EXPECT_EQ(destination(), std::nullopt);
}

TEST_F(FolderWatcherTest, WaitsForOtherWork)
{
    auto running = store.begin(LibraryStore::Work::Export);
    picture(QStringLiteral("a.png"));
    watcher->add(downloads(), std::nullopt);
    QSignalSpy imports(&store, &LibraryStore::importDetailChanged);
    EXPECT_FALSE(imports.wait(300));
    running.reset();
    EXPECT_TRUE(waitFor([&] { return names().size() == 1; }));
}

TEST_F(FolderWatcherTest, SaysWhatItCannotWatch)
{
    using State = WatchedFolderScan::State;
    watcher->add(downloads(), std::nullopt);
    QDir().rename(downloads(), folder.filePath(QStringLiteral("away")));
    EXPECT_TRUE(waitFor([&] { return state() == State::Missing; }));
    QDir().rename(folder.filePath(QStringLiteral("away")), downloads());
    EXPECT_TRUE(waitFor([&] { return state() == State::Watched; }));

    // With more folders than the system should watch, it looks from time to time.
    QDir(downloads()).mkpath(QStringLiteral("1/2/3/4"));
    EXPECT_TRUE(waitFor([&] { return state() == State::Unwatched; }));
    EXPECT_EQ(namesWith(QStringLiteral("a.png")), "a.png");
}

TEST_F(FolderWatcherTest, SetsAsideAListThatItCannotRead)
{
    const QString key = QStringLiteral("watchedFolders:") + store.workspacePath();
    const QJsonArray damaged{QJsonObject{{QStringLiteral("path"), QStringLiteral("/home")}}};
    settings->setValue(key, damaged);
    QSignalSpy messages(&store, &LibraryStore::failed);
    Q_EMIT store.workspaceChanged();
    EXPECT_EQ(messages.size(), 1);
    watcher->add(downloads(), std::nullopt);
    EXPECT_EQ(settings->value(QStringLiteral("unreadable ") + key), damaged);
    EXPECT_EQ(settings->value(key).toArray().size(), 1);
}

// The work of the processes that the test below ends. Threads don't survive a fork: it is a program.
TEST(WatchProcess, DISABLED_Watches)
{
    const QString folder = qEnvironmentVariable("WATCH_FOLDER");
    Settings settings(folder + QStringLiteral("/settings"));
    LibraryStore store;
    MediaImport import(store);
    FolderWatcher watcher(store, settings, import, quick);
    waited(store.openWorkspace(folder + QStringLiteral("/Pelora")));
    if (watcher.folders().isEmpty())
        watcher.add(folder + QStringLiteral("/Downloads"), std::nullopt);
    settings.flush();
    QEventLoop().exec();
}

TEST(Killed, AWatcherBringsEachFileInOnceAllTheSame)
{
    constexpr int rounds = 8;
    constexpr int each = 5;
    const WorkspaceFolder folder;
    QDir(folder.path()).mkdir(QStringLiteral("Downloads"));
    const QDir imported(folder.filePath(QStringLiteral("Pelora/Inbox/imported")));
    for (int round = 0; round < rounds; ++round) {
        for (int i = 0; i < each; ++i)
            makePicture(
                folder.filePath(QStringLiteral("Downloads/%1.png").arg(round * each + i)), {.size = {20 + round * each + i, 9}});
        ChildProcess process([&] {
            qputenv("WATCH_FOLDER", folder.path().toLocal8Bit());
            const QByteArray program = QFile::encodeName(QCoreApplication::applicationFilePath());
            execl(program.constData(), program.constData(), "--gtest_also_run_disabled_tests",
                "--gtest_filter=WatchProcess.DISABLED_Watches", nullptr);
        });
        const int enough = round * each + 1 + round % each;
        EXPECT_TRUE(waitFor([&] { return QDir(imported.path()).entryList(QDir::Files).size() >= enough; })) << round;
        process.kill();
    }
    Settings settings(folder.filePath(QStringLiteral("settings")));
    LibraryStore store;
    MediaImport import(store);
    const FolderWatcher watcher(store, settings, import, quick);
    waited(store.openWorkspace(folder.filePath(QStringLiteral("Pelora"))));
    const Rows<Asset> &assets = store.tables().assets.rows();
    EXPECT_TRUE(waitFor([&] { return assets.size() >= rounds * each && !store.importing(); }));
    QSet<QString> names;
    for (const Asset *asset : assets)
        names.insert(asset->originalFilename);
    EXPECT_EQ(names.size(), rounds * each);
    EXPECT_EQ(assets.size(), rounds * each);
}
