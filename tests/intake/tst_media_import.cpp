#include "intake/files_test.h"
#include "intake/media_import.h"
#include "library/disk_test.h"
#include "store/store_test.h"
#include "store/undo.h"
#include "support/media_files.h"

#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

namespace {

// What the user reads in the end.
std::string import(LibraryStore &store, MediaImport &importer, const QStringList &paths, const std::optional<QUuid> &project = {})
{
    QStringList reports;
    const auto connection =
        QObject::connect(&store, &LibraryStore::failed, [&](const QString &message) { reports.append(message); });
    importer.importFiles(paths, project);
    EXPECT_TRUE(soon([&] { return !store.importing(); }));
    QCoreApplication::sendPostedEvents(); // the library tells of its disk in an event of its own
    QObject::disconnect(connection);
    return reports.join(u'|').toStdString();
}

class MediaImportTest : public StoreTest {
protected:
    QString source(const QString &name) const
    {
        const QString file = folder.filePath(u"from/"_s + name);
        QDir().mkpath(QFileInfo(file).path());
        return file;
    }
    // A picture like no other.
    QString picture(const QString &name) { return makePicture(source(name), {.size = {++m_width, 10}}); }
    QString text(const QString &name, const QByteArray &contents = "text") const
    {
        Folder(QFileInfo(source(name)).path()).write(QFileInfo(name).fileName(), contents);
        return source(name);
    }

    std::string importAll(const QStringList &paths, const std::optional<QUuid> &project = {})
    {
        return import(store, importer, paths, project);
    }
    QStringList shown(QString Asset::*member) const
    {
        QStringList values;
        for (const Asset *asset : store.tables().assets.rows())
            values.append(asset->*member);
        values.sort();
        return values;
    }
    // Files get their last names behind.
    bool holdsItsFilesOnly() const
    {
        return soon([&] { return filesOnDisk(store.workspacePath()) == filesInRows(store.tables()); });
    }

    MediaImport importer{store};

private:
    int m_width = 10;
};

} // namespace

TEST_F(MediaImportTest, TellsOfUnreadableNamesAndLeavesTheOpenWorkspaceOut)
{
    const std::string good = picture(u"good.png"_s).toStdString();
    const std::filesystem::path from = std::filesystem::path(good).parent_path();
    std::filesystem::create_directory(from / "\xe9t\xe9");
    for (const char *name : {"caf\xe9.png", "caf\xe9.txt"})
        std::filesystem::copy(good, from / name);
    makePicture(path(u"Inbox/generated/trashed.png"_s));

    EXPECT_EQ(importAll({folder.path()}),
        "caf\ufffd.png: Its name can’t be read. Give it another one.\n\ufffdt\ufffd: Its name can’t be read. Give it another "
        "one.");
    EXPECT_EQ(shown(&Asset::originalFilename), QStringList(u"good.png"_s));
    std::filesystem::remove_all(from); // Qt can't
}

TEST_F(MediaImportTest, GoesOnWhenTheWorkspaceIsRenamed)
{
    const QString renamed = folder.filePath(u"Another name"_s);
    ASSERT_TRUE(QDir().rename(store.workspacePath(), renamed));
    EXPECT_EQ(importAll({picture(u"a.png"_s)}), "");
    EXPECT_TRUE(QFile::exists(renamed + u"/Inbox/imported/a-001.png"_s));
}

TEST_F(MediaImportTest, IsLikeOneFileAfterTheOther)
{
    picture(u"Trip/Sea.png"_s);
    picture(u"Trip/b/Sea.PNG"_s);
    QFile::copy(source(u"Trip/Sea.png"_s), source(u"Trip/copy of it.png"_s));
    picture(u"Trip/.hidden.png"_s);
    const QString notes = text(u"notes.txt"_s);
    QStringList progress;
    QObject::connect(&store, &LibraryStore::importDetailChanged, [&] { progress.append(store.importDetail()); });

    EXPECT_EQ(importAll({notes, source(u"Trip"_s), picture(u"last.jpg"_s)}),
        "1 file is already in your library and was skipped.\nnotes.txt: Unsupported media: notes.txt");
    EXPECT_EQ(progress.join(u'|').toStdString(),
        "Importing 1 · notes.txt|Importing 1 · Sea.png|Importing 2 · Sea.PNG|Importing 3 · copy of it.png|Importing 3 · "
        "last.jpg|");
    EXPECT_EQ(shown(&Asset::localFilePath).join(u' ').toStdString(),
        "Inbox/imported/Sea-001.png Inbox/imported/Sea-002.png Inbox/imported/last-001.jpg");
    EXPECT_EQ(shown(&Asset::originalFilename).join(u' ').toStdString(), "Sea.PNG Sea.png last.jpg");
    EXPECT_TRUE(holdsItsFilesOnly());
}

TEST_F(MediaImportTest, UndoTakesABatchBackToTheTrash)
{
    QStringList paths;
    for (int i = 0; i < 50; ++i)
        paths.append(picture(u"%1.png"_s.arg(i)));
    EXPECT_EQ(importAll(paths), "");
    EXPECT_EQ(importAll(paths), "50 files are already in your library and were skipped.");
    EXPECT_EQ(undoSteps(), QStringList(u"Import Media"_s));
    waited(Undo(store).applyHistory(HistoryAction::undo));
    const auto &assets = store.tables().assets.rows();
    EXPECT_TRUE(std::all_of(assets.begin(), assets.end(), [](const Asset *asset) { return asset->deletedAt.has_value(); }));
    // What is in the Trash only comes again.
    EXPECT_EQ(importAll({paths.first()}), "");
    EXPECT_EQ(assets.size(), 51);
}

TEST_F(MediaImportTest, KeepsWhatIsKnownOfAFile)
{
    const QUuid project = insert(Project(u"Rome"_s, u"Rome-1"_s))->id;
    const Date before = Date::now();
    const QString clip = makeClip(source(u"Sea & sun.MP4"_s), {.size = {64, 48}, .seconds = 2});
    std::filesystem::create_symlink("Sea & sun.MP4", source(u"link.mp4"_s).toStdString());
    const Asset &made = asset(waited(importer.importOne(source(u"link.mp4"_s), project)));
    EXPECT_EQ(made.type(), MediaType::video);
    EXPECT_EQ(made.projectID, project);
    EXPECT_EQ(made.localFilePath, u"Rome-1/imported/link-001.mp4"_s);
    EXPECT_EQ(made.thumbnailFilePath, u"Rome-1/thumbnails/"_s + uuidText(made.id) + u".jpg"_s);
    EXPECT_EQ(made.originalFilename, u"link.mp4"_s);
    EXPECT_EQ(made.sourceType(), AssetSourceType::imported);
    EXPECT_GE(made.importedAt, before);
    EXPECT_EQ(made.width, 64);
    EXPECT_NEAR(made.duration.value_or(0), 2, 0.2);
    EXPECT_EQ(made.mimeType, u"video/mp4"_s);
    EXPECT_EQ(made.fileSize, QFileInfo(clip).size());
    EXPECT_EQ(made.checksum, sha256(clip));
    EXPECT_EQ(sha256(path(made.localFilePath)), made.checksum);
    EXPECT_FALSE(QFileInfo(path(made.localFilePath)).isSymLink());
    EXPECT_GE(store.tables().projects.record(project)->updatedAt, before);

    // One and the same file: a second item if it is asked for, none for a watched folder.
    const QUuid again = waited(importer.importOne(clip, std::nullopt));
    EXPECT_EQ(asset(again).localFilePath, u"Inbox/imported/Sea-sun-001.mp4"_s);
    EXPECT_EQ(waited(importer.importUnlessDuplicate(clip, std::nullopt)), std::nullopt);
    EXPECT_EQ(undoSteps().size(), 2);
    EXPECT_EQ(store.localOperations(), 0);
    EXPECT_TRUE(holdsItsFilesOnly());
}

TEST_F(MediaImportTest, KeepsThePromptThatAnotherGeneratorLeft)
{
    QImage image(20, 20, QImage::Format_RGB32);
    image.setText(u"parameters"_s, u"a cat\nSteps: 20, Seed: 7"_s);
    image.save(source(u"cat.png"_s));
    const Asset &made = asset(waited(importer.importOne(source(u"cat.png"_s), std::nullopt)));
    const Generation *generation = store.tables().generationIndex.first(made.id);
    ASSERT_TRUE(generation);
    EXPECT_EQ(generation->prompt, u"a cat"_s);
    EXPECT_EQ(generation->provider, u"Stable Diffusion WebUI"_s);
    EXPECT_EQ(generation->seed, 7);
    EXPECT_EQ(generation->status, u"imported"_s);
    EXPECT_EQ(generation->createdAt, made.createdAt);
}

TEST_F(MediaImportTest, AReferenceIsAnItemOfTheLibraryOrBecomesOne)
{
    const QUuid project = insert(Project(u"Rome"_s, u"Rome-1"_s))->id;
    const QString file = picture(u"sea.png"_s);
    const QUuid id = waited(importer.importReference(file, project));
    EXPECT_EQ(asset(id).projectID, project);
    EXPECT_EQ(undoSteps(), QStringList(u"Import Media"_s));

    std::filesystem::create_directory_symlink(store.library()->workspace().path().toStdString(), source(u"link"_s).toStdString());
    const QString ownFile = asset(id).localFilePath;
    for (const QString &way : {path(ownFile), path(u"Rome-1/../"_s + ownFile), source(u"link/"_s + ownFile)})
        EXPECT_EQ(waited(importer.importReference(way, std::nullopt)), id);
    EXPECT_EQ(undoSteps().size(), 1);

    store.library()->edit([&](Edit &edit) { edit.set(&asset(id), &Asset::deletedAt, std::optional(Date::now())); });
    EXPECT_NE(waited(importer.importReference(path(ownFile), std::nullopt)), id);

    for (const QString &other : {makeClip(source(u"clip.mp4"_s)), text(u"page.pdf"_s)})
        EXPECT_EQ(failureOf(importer.importReference(other, std::nullopt)),
            u"References must be images: "_s + QFileInfo(other).fileName());
    EXPECT_EQ(failureOf(importer.importReference(text(u"text.png"_s), std::nullopt)), u"Unsupported media: text.png"_s);
    EXPECT_EQ(store.tables().assets.rows().size(), 2);
    EXPECT_TRUE(holdsItsFilesOnly());
}

TEST_F(MediaImportTest, NoFileStopsTheOthers)
{
    const QString pipe = source(u"pipe.png"_s);
    mkfifo(QFile::encodeName(pipe).constData(), 0600);
    QByteArray cut = Folder(source({})).read(picture(u"whole.png"_s).section(u'/', -1));
    cut.truncate(20);
    const QStringList bad{pipe, u"/dev/zero"_s, source(u"gone.png"_s), text(u"text.png"_s), text(u"text.mp4"_s),
        text(u"empty.wav"_s, {}), text(u"cut.png"_s, cut), text(u"page.html"_s, "<img src=a>")};
    const QString report = QString::fromStdString(importAll(bad + QStringList(source(u"whole.png"_s))));
    const QStringList lines = report.split(u'\n');
    ASSERT_EQ(lines.size(), bad.size()) << report.toStdString();
    for (int i = 0; i < bad.size(); ++i)
        EXPECT_TRUE(lines[i].startsWith(QFileInfo(bad[i]).fileName() + u": "_s)) << lines[i].toStdString();
    EXPECT_EQ(shown(&Asset::originalFilename), QStringList(u"whole.png"_s));
    EXPECT_TRUE(holdsItsFilesOnly());
}

TEST_F(MediaImportTest, OneAtATimeAndNotDuringABackup)
{
    const QString file = picture(u"a.png"_s);
    importer.importFiles({file}, std::nullopt);
    EXPECT_EQ(importAll({picture(u"b.png"_s)}), "An import is already running.");
    store.library()->setBackingUp(true);
    const std::string refused = refusal([&] { store.library()->requireNoBackup(); });
    EXPECT_EQ(importAll({file}), refused);
    EXPECT_EQ(refusal([&] { waited(importer.importOne(file, std::nullopt)); }), refused);
    store.library()->setBackingUp(false);
    EXPECT_EQ(store.tables().assets.rows().size(), 1);
    EXPECT_EQ(undoSteps().size(), 1);
}

TEST_F(MediaImportTest, EndsWithTheApplication)
{
    constexpr int count = 150; // more than are ever read ahead, and so more than can enter at once
    for (int i = 0; i < count; ++i)
        picture(u"many/%1.png"_s.arg(i));
    std::optional<MediaImport> quitting(std::in_place, store);
    quitting->importFiles({source(u"many"_s)}, std::nullopt);
    const QObject thisTest;
    QObject::connect(
        &store, &LibraryStore::changed, &thisTest, [&] { quitting.reset(); }, Qt::QueuedConnection);
    ASSERT_TRUE(soon([&] { return !quitting; }));
    EXPECT_FALSE(store.importing());
    EXPECT_TRUE(holdsItsFilesOnly());
    const qsizetype entered = store.tables().assets.rows().size();
    EXPECT_GT(entered, 0);
    EXPECT_LT(entered, count);
}

// The work of the processes that the tests below end, or keep short of space. Threads don't survive a fork: it is a program.
TEST(ImportProcess, DISABLED_Imports)
{
    const QString folder = qEnvironmentVariable("IMPORT_FOLDER");
    LibraryStore store;
    MediaImport importer(store);
    waited(store.openWorkspace(folder + u"/Pelora"_s));
    const QString report = QString::fromStdString(import(store, importer, {folder + u"/from"_s}));
    EXPECT_TRUE(report.startsWith(qEnvironmentVariable("IMPORT_REPORT"))) << report.toStdString();
    EXPECT_FALSE(report.contains(u'\n')) << report.toStdString();
    EXPECT_TRUE(soon([&] { return filesOnDisk(store.workspacePath()) == filesInRows(store.tables()); }));
}

static void becomeImport(const QString &folder, const QString &report = {})
{
    qputenv("IMPORT_FOLDER", folder.toLocal8Bit());
    qputenv("IMPORT_REPORT", report.toLocal8Bit());
    const QByteArray program = QFile::encodeName(QCoreApplication::applicationFilePath());
    execl(program.constData(), program.constData(), "--gtest_also_run_disabled_tests",
        "--gtest_filter=ImportProcess.DISABLED_Imports", nullptr);
}

TEST(Killed, AnImportLeavesWholeItemsOnly)
{
    constexpr int count = 40;
    const WorkspaceFolder folder;
    const QString workspace = folder.filePath(u"Pelora"_s);
    QDir(folder.path()).mkdir(u"from"_s);
    for (int i = 0; i < count; ++i)
        makePicture(folder.filePath(u"from/%1.png"_s.arg(i)), {.size = {20 + i, 900}});

    const QDir imported(workspace + u"/Inbox/imported"_s);
    const auto named = [&] { return QDir(imported.path()).entryList(QDir::Files).size(); };
    qsizetype entered = 0;
    for (int round = 0; round < 8 && entered < count; ++round) {
        ChildProcess process([&] {
            if (round % 2 == 1)
                refuseHardLinks();
            becomeImport(folder.path());
        });
        // Files get their names right before the library knows them.
        while (named() == entered)
            QThread::yieldCurrentThread();
        QThread::usleep(2000 * round);
        process.kill();

        std::shared_ptr<Library> library = Library::open(workspace);
        ASSERT_EQ(filesOnDisk(workspace), filesInRows(library->tables())) << round;
        for (const Asset *asset : library->tables().assets.rows())
            EXPECT_EQ(sha256(workspace + u'/' + asset->localFilePath), asset->checksum);
        entered = library->tables().assets.rows().size();
        library.reset();
        QThreadPool::globalInstance()->waitForDone(); // the next process needs a library, and this one a quiet moment to fork
    }
}

TEST(FullDisk, IsSaidAndLeavesNothingHalf)
{
    const WorkspaceFolder folder;
    QDir(folder.path()).mkdir(u"from"_s);
    QDir(folder.path()).mkdir(u"Pelora"_s);
    makePicture(folder.filePath(u"from/a.png"_s));
    makeSound(folder.filePath(u"from/b.wav"_s), {.seconds = 400});
    makePicture(folder.filePath(u"from/c.png"_s), {.size = {50, 50}});
    ChildProcess small([&] {
        limitDisk(folder.filePath(u"Pelora"_s), 16 << 20);
        becomeImport(folder.path(), u"b.wav: "_s);
    });
    EXPECT_TRUE(small.succeeded());
}

using UnpluggedWorkspace = DiskTest;

TEST_F(UnpluggedWorkspace, TellsOfItsDiskOnce)
{
    EXPECT_TRUE(withDisk([&](UnpluggableDisk &disk) {
        LibraryStore store;
        MediaImport importer(store);
        waited(store.openWorkspace(workspace()));
        QStringList pictures;
        for (int i = 0; i < 60; ++i)
            pictures.append(makePicture(folder.filePath(u"%1.png"_s.arg(i)), {.size = {i + 10, 9}}));
        disk.unplug(false);
        const std::string gone = DiskGone().message().toStdString();
        EXPECT_EQ(import(store, importer, pictures), gone) << "as it is noticed";
        EXPECT_EQ(import(store, importer, pictures), gone) << "when it is known";
        disk.plugIn();
        expectDisk(*store.library());
        EXPECT_EQ(import(store, importer, pictures), "");
        EXPECT_EQ(store.tables().assets.rows().size(), 60);
    }).succeeded());
}
