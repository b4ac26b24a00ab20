#include "intake/files_test.h"
#include "intake/media_import.h"
#include "store/store_test.h"
#include "store/undo.h"
#include "support/faults.h"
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
    EXPECT_TRUE(waitFor([&] { return !store.importing(); }));
    QObject::disconnect(connection);
    return reports.join(u'|').toStdString();
}

class MediaImportTest : public StoreTest {
protected:
    QString source(const QString &name) const
    {
        const QString file = folder.filePath(QStringLiteral("from/") + name);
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
        return waitFor([&] { return filesOnDisk(store.workspacePath()) == filesInRows(store.tables()); });
    }

    MediaImport importer{store};

private:
    int m_width = 10;
};

} // namespace

TEST_F(MediaImportTest, TellsOfUnreadableNamesAndLeavesTheOpenWorkspaceOut)
{
    const std::string good = picture(QStringLiteral("good.png")).toStdString();
    const std::filesystem::path from = std::filesystem::path(good).parent_path();
    std::filesystem::create_directory(from / "\xe9t\xe9");
    for (const char *name : {"caf\xe9.png", "caf\xe9.txt"})
        std::filesystem::copy(good, from / name);
    makePicture(path(QStringLiteral("Inbox/generated/trashed.png")));

    EXPECT_EQ(importAll({folder.path()}),
        "caf\ufffd.png: Its name can’t be read. Give it another one.\n\ufffdt\ufffd: Its name can’t be read. Give it another "
        "one.");
    EXPECT_EQ(shown(&Asset::originalFilename), QStringList(QStringLiteral("good.png")));
    std::filesystem::remove_all(from); // Qt can't
}

TEST_F(MediaImportTest, GoesOnWhenTheWorkspaceIsRenamed)
{
    const QString renamed = folder.filePath(QStringLiteral("Another name"));
    ASSERT_TRUE(QDir().rename(store.workspacePath(), renamed));
    EXPECT_EQ(importAll({picture(QStringLiteral("a.png"))}), "");
    EXPECT_TRUE(QFile::exists(renamed + QStringLiteral("/Inbox/imported/a-001.png")));
}

TEST_F(MediaImportTest, IsLikeOneFileAfterTheOther)
{
    picture(QStringLiteral("Trip/Sea.png"));
    picture(QStringLiteral("Trip/b/Sea.PNG"));
    QFile::copy(source(QStringLiteral("Trip/Sea.png")), source(QStringLiteral("Trip/copy of it.png")));
    picture(QStringLiteral("Trip/.hidden.png"));
    const QString notes = text(QStringLiteral("notes.txt"));
    QStringList progress;
    QObject::connect(&store, &LibraryStore::importDetailChanged, [&] { progress.append(store.importDetail()); });

    EXPECT_EQ(importAll({notes, source(QStringLiteral("Trip")), picture(QStringLiteral("last.jpg"))}),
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
        paths.append(picture(QStringLiteral("%1.png").arg(i)));
    EXPECT_EQ(importAll(paths), "");
    EXPECT_EQ(importAll(paths), "50 files are already in your library and were skipped.");
    EXPECT_EQ(undoSteps(), QStringList(QStringLiteral("Import Media")));
    waited(Undo(store).applyHistory(false));
    const auto &assets = store.tables().assets.rows();
    EXPECT_TRUE(std::all_of(assets.begin(), assets.end(), [](const Asset *asset) { return asset->deletedAt.has_value(); }));
    // What is in the Trash only comes again.
    EXPECT_EQ(importAll({paths.first()}), "");
    EXPECT_EQ(assets.size(), 51);
}

TEST_F(MediaImportTest, KeepsWhatIsKnownOfAFile)
{
    const QUuid project = insert(Project(QStringLiteral("Rome"), QStringLiteral("Rome-1")))->id;
    const Date before = Date::now();
    const QString clip = makeClip(source(QStringLiteral("Sea & sun.MP4")), {.size = {64, 48}, .seconds = 2});
    std::filesystem::create_symlink("Sea & sun.MP4", source(QStringLiteral("link.mp4")).toStdString());
    const Asset &made = asset(waited(importer.importOne(source(QStringLiteral("link.mp4")), project)));
    EXPECT_EQ(made.type(), MediaType::video);
    EXPECT_EQ(made.projectID, project);
    EXPECT_EQ(made.localFilePath, QStringLiteral("Rome-1/imported/link-001.mp4"));
    EXPECT_EQ(made.thumbnailFilePath, QStringLiteral("Rome-1/thumbnails/") + uuidText(made.id) + QStringLiteral(".jpg"));
    EXPECT_EQ(made.originalFilename, QStringLiteral("link.mp4"));
    EXPECT_EQ(made.sourceType(), AssetSourceType::imported);
    EXPECT_GE(made.importedAt, before);
    EXPECT_EQ(made.width, 64);
    EXPECT_NEAR(made.duration.value_or(0), 2, 0.2);
    EXPECT_EQ(made.mimeType, QStringLiteral("video/mp4"));
    EXPECT_EQ(made.fileSize, QFileInfo(clip).size());
    EXPECT_EQ(made.checksum, sha256(clip));
    EXPECT_EQ(sha256(path(made.localFilePath)), made.checksum);
    EXPECT_FALSE(QFileInfo(path(made.localFilePath)).isSymLink());
    EXPECT_GE(store.tables().projects.record(project)->updatedAt, before);

    // One and the same file: a second item if it is asked for, none for a watched folder.
    const QUuid again = waited(importer.importOne(clip, std::nullopt));
    EXPECT_EQ(asset(again).localFilePath, QStringLiteral("Inbox/imported/Sea-sun-001.mp4"));
    EXPECT_EQ(waited(importer.importUnlessDuplicate(clip, std::nullopt)), std::nullopt);
    EXPECT_EQ(undoSteps().size(), 2);
    EXPECT_EQ(store.localOperations(), 0);
    EXPECT_TRUE(holdsItsFilesOnly());
}

TEST_F(MediaImportTest, KeepsThePromptThatAnotherGeneratorLeft)
{
    QImage image(20, 20, QImage::Format_RGB32);
    image.setText(QStringLiteral("parameters"), QStringLiteral("a cat\nSteps: 20, Seed: 7"));
    image.save(source(QStringLiteral("cat.png")));
    const Asset &made = asset(waited(importer.importOne(source(QStringLiteral("cat.png")), std::nullopt)));
    const Generation *generation = store.tables().generationIndex.first(made.id);
    ASSERT_TRUE(generation);
    EXPECT_EQ(generation->prompt, QStringLiteral("a cat"));
    EXPECT_EQ(generation->provider, QStringLiteral("Stable Diffusion WebUI"));
    EXPECT_EQ(generation->seed, 7);
    EXPECT_EQ(generation->status, QStringLiteral("imported"));
    EXPECT_EQ(generation->createdAt, made.createdAt);
}

TEST_F(MediaImportTest, AReferenceIsAnItemOfTheLibraryOrBecomesOne)
{
    const QUuid project = insert(Project(QStringLiteral("Rome"), QStringLiteral("Rome-1")))->id;
    const QString file = picture(QStringLiteral("sea.png"));
    const QUuid id = waited(importer.importReference(file, project));
    EXPECT_EQ(asset(id).projectID, project);
    EXPECT_EQ(undoSteps(), QStringList(QStringLiteral("Import Media")));

    std::filesystem::create_directory_symlink(
        store.library()->workspace().path().toStdString(), source(QStringLiteral("link")).toStdString());
    const QString ownFile = asset(id).localFilePath;
    for (const QString &way :
        {path(ownFile), path(QStringLiteral("Rome-1/../") + ownFile), source(QStringLiteral("link/") + ownFile)})
        EXPECT_EQ(waited(importer.importReference(way, std::nullopt)), id);
    EXPECT_EQ(undoSteps().size(), 1);

    store.library()->edit([&](Edit &edit) { edit.set(&asset(id), &Asset::deletedAt, std::optional(Date::now())); });
    EXPECT_NE(waited(importer.importReference(path(ownFile), std::nullopt)), id);

    for (const QString &other : {makeClip(source(QStringLiteral("clip.mp4"))), text(QStringLiteral("page.pdf"))})
        EXPECT_EQ(failureOf(importer.importReference(other, std::nullopt)),
            QStringLiteral("References must be images: ") + QFileInfo(other).fileName());
    EXPECT_EQ(failureOf(importer.importReference(text(QStringLiteral("text.png")), std::nullopt)),
        QStringLiteral("Unsupported media: text.png"));
    EXPECT_EQ(store.tables().assets.rows().size(), 2);
    EXPECT_TRUE(holdsItsFilesOnly());
}

TEST_F(MediaImportTest, NoFileStopsTheOthers)
{
    const QString pipe = source(QStringLiteral("pipe.png"));
    mkfifo(QFile::encodeName(pipe).constData(), 0600);
    QByteArray cut = Folder(source({})).read(picture(QStringLiteral("whole.png")).section(u'/', -1));
    cut.truncate(20);
    const QStringList bad{pipe, QStringLiteral("/dev/zero"), source(QStringLiteral("gone.png")), text(QStringLiteral("text.png")),
        text(QStringLiteral("text.mp4")), text(QStringLiteral("empty.wav"), {}), text(QStringLiteral("cut.png"), cut),
        text(QStringLiteral("page.html"), "<img src=a>")};
    const QString report = QString::fromStdString(importAll(bad + QStringList(source(QStringLiteral("whole.png")))));
    const QStringList lines = report.split(u'\n');
    ASSERT_EQ(lines.size(), bad.size()) << report.toStdString();
    for (int i = 0; i < bad.size(); ++i)
        EXPECT_TRUE(lines[i].startsWith(QFileInfo(bad[i]).fileName() + QStringLiteral(": "))) << lines[i].toStdString();
    EXPECT_EQ(shown(&Asset::originalFilename), QStringList(QStringLiteral("whole.png")));
    EXPECT_TRUE(holdsItsFilesOnly());
}

TEST_F(MediaImportTest, OneAtATimeAndNotDuringABackup)
{
    const QString file = picture(QStringLiteral("a.png"));
    importer.importFiles({file}, std::nullopt);
    EXPECT_EQ(importAll({picture(QStringLiteral("b.png"))}), "An import is already running.");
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
    for (int i = 0; i < 60; ++i)
        picture(QStringLiteral("many/%1.png").arg(i));
    std::optional<MediaImport> quitting(std::in_place, store);
    quitting->importFiles({source(QStringLiteral("many"))}, std::nullopt);
    ASSERT_TRUE(waitFor([&] { return !store.tables().assets.rows().isEmpty(); }));
    quitting.reset();
    EXPECT_FALSE(store.importing());
    EXPECT_TRUE(holdsItsFilesOnly());
    EXPECT_LT(store.tables().assets.rows().size(), 60);
}

// The work of the processes that the tests below end, or keep short of space. Threads don't survive a fork: it is a program.
TEST(ImportProcess, DISABLED_Imports)
{
    const QString folder = qEnvironmentVariable("IMPORT_FOLDER");
    LibraryStore store;
    MediaImport importer(store);
    waited(store.openWorkspace(folder + QStringLiteral("/Pelora")));
    const QString report = QString::fromStdString(import(store, importer, {folder + QStringLiteral("/from")}));
    EXPECT_TRUE(report.startsWith(qEnvironmentVariable("IMPORT_REPORT"))) << report.toStdString();
    EXPECT_FALSE(report.contains(u'\n')) << report.toStdString();
    EXPECT_TRUE(waitFor([&] { return filesOnDisk(store.workspacePath()) == filesInRows(store.tables()); }));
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
    const QString workspace = folder.filePath(QStringLiteral("Pelora"));
    QDir(folder.path()).mkdir(QStringLiteral("from"));
    for (int i = 0; i < count; ++i)
        makePicture(folder.filePath(QStringLiteral("from/%1.png").arg(i)), {.size = {20 + i, 900}});

    const QDir imported(workspace + QStringLiteral("/Inbox/imported"));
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
    QDir(folder.path()).mkdir(QStringLiteral("from"));
    QDir(folder.path()).mkdir(QStringLiteral("Pelora"));
    makePicture(folder.filePath(QStringLiteral("from/a.png")));
    makeSound(folder.filePath(QStringLiteral("from/b.wav")), {.seconds = 400});
    makePicture(folder.filePath(QStringLiteral("from/c.png")), {.size = {50, 50}});
    ChildProcess small([&] {
        limitDisk(folder.filePath(QStringLiteral("Pelora")), 16 << 20);
        becomeImport(folder.path(), QStringLiteral("b.wav: "));
    });
    EXPECT_TRUE(small.succeeded());
}
