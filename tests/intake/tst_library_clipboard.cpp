/*
 * Checks what copying puts on the clipboard and what pasting makes of items, files and pictures
 * found there. The fixture uses the clipboard of this process and collects the messages and pasted
 * ids that the store and the clipboard object signal. The last test connects separate processes on
 * a virtual screen: Neighbour starts this program again with one of the disabled tests, which does
 * its work, reports one line and keeps its clipboard until it is killed.
 */
#include "intake/files_test.h"
#include "intake/library_clipboard.h"
#include "store/store_test.h"
#include "support/media_files.h"

#include <QBuffer>
#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QProcess>

namespace {

const QString itemsType = u"io.pelora.library-items"_s;

using Formats = QMap<QString, QByteArray>;

void offer(const Formats &formats)
{
    // Not deleted here, because setMimeData takes ownership.
    auto *data = new QMimeData;
    for (auto format = formats.begin(); format != formats.end(); ++format)
        data->setData(format.key(), *format);
    QGuiApplication::clipboard()->setMimeData(data);
}

QByteArray encodedPicture(const char *format, QSize size = {40, 30})
{
    QBuffer buffer;
    EXPECT_TRUE(landscape(1, size).save(&buffer, format));
    return buffer.data();
}

class LibraryClipboardTest : public StoreTest {
protected:
    LibraryClipboardTest()
    {
        QObject::connect(&store, &LibraryStore::failed, [this](const QString &message) { said.append(message); });
        QObject::connect(
            &clipboard, &LibraryClipboard::peloraItemsPasted, [this](const QList<QUuid> &ids) { pasted.append(ids); });
    }

    // What the user reads.
    std::string paste(const std::optional<QUuid> &project = {})
    {
        // Messages of earlier pastes are dropped, but one from work still running can join those
        // of this paste. Several are separated by a bar, and an empty text means that nothing was
        // reported.
        said.clear();
        clipboard.pasteMedia(project);
        EXPECT_TRUE(soon([&] { return !store.isBusy(); }));
        return said.join(u'|').toStdString();
    }
    // Looked up on each call, since new contents replace the object that an earlier call returned.
    static const QMimeData &contents() { return *QGuiApplication::clipboard()->mimeData(); }
    const Rows<Asset> &items() const { return store.tables().assets.rows(); }

    MediaImport importer{store};
    LibraryClipboard clipboard{store, importer};
    QStringList said;
    QList<QList<QUuid>> pasted;
};

} // namespace

TEST_F(LibraryClipboardTest, HoldsFilesForOthersAndItemsForPelora)
{
    const QUuid a = addAsset(u"Inbox/generated/a b.png"_s);
    const QUuid b = addAsset(u"Inbox/generated/ü.png"_s);
    // A workspace from elsewhere may name any file, or hold a link to it.
    QFile::link(makePicture(folder.filePath(u"private.png"_s)), path(u"Inbox/generated/holiday.png"_s));
    const Asset stray(std::nullopt, MediaType::image, u"../../.ssh/id_rsa"_s, {}, {});
    const Asset link(std::nullopt, MediaType::image, u"Inbox/generated/holiday.png"_s, {}, {});
    insert(stray);
    insert(link);
    clipboard.copyItems({b, a, stray.id, link.id});
    const QString root = QUrl::fromLocalFile(store.library()->workspace().path()).toString() + u"/Inbox/generated/"_s;
    const QList<QUrl> files{QUrl(root + u"ü.png"_s), QUrl(root + u"a b.png"_s)};
    // The path that leaves the workspace and the link to a private picture aren't offered as
    // files, so two of the four items remain, in the order of the request.
    EXPECT_EQ(contents().urls(), files);
    // This format is the word copy followed by one encoded address per line, without a line break
    // at the end.
    EXPECT_EQ(contents().data(u"x-special/gnome-copied-files"_s), "copy\n" + files[0].toEncoded() + '\n' + files[1].toEncoded());
    const auto record = decodeJson<QJsonObject>(contents().data(itemsType));
    EXPECT_EQ(record.keys(), (QStringList{u"assetIDs"_s, u"workspace"_s}));
    // The record for Pelora still lists all four, since it carries ids and no paths.
    EXPECT_EQ(record[u"assetIDs"], (QJsonArray{uuidText(b), uuidText(a), uuidText(stray.id), uuidText(link.id)}));

    // Copying nothing leaves the earlier contents in place.
    clipboard.copyItems({});
    EXPECT_EQ(contents().urls(), files);
}

TEST_F(LibraryClipboardTest, PastesItemsAsCopiesAndNotTheirFiles)
{
    const QUuid a = addAsset();
    const QUuid b = addAsset(u"Inbox/generated/b.png"_s);
    clipboard.copyItems({b, a});
    // Not awaited, so the paste on the next line meets it still running and is refused; that call
    // then waits until the store is idle, which lets the first paste finish.
    clipboard.pasteMedia(std::nullopt);
    EXPECT_EQ(paste(), "Wait for the current import or export to finish.");
    ASSERT_EQ(items().size(), 4);
    // Two originals and two copies make four items, and the refused paste has signalled nothing.
    ASSERT_EQ(pasted.size(), 1);
    EXPECT_EQ(asset(pasted[0][0]).filename(), u"b.png"_s);
    EXPECT_EQ(asset(pasted[0][1]).filename(), u"a.png"_s);

    store.library()->edit([&](Edit &edit) { edit.set(&asset(a), &Asset::deletedAt, Date::now()); });
    // The other item is still there, but one in Trash refuses the whole paste.
    EXPECT_EQ(paste(), "Some copied items are missing or in Trash. Restore them, then copy again.");
    open(u"Elsewhere"_s);
    EXPECT_EQ(paste(),
        "These items belong to another workspace. Use Copy to Workspace… in the source workspace to preserve their metadata.");
    EXPECT_TRUE(items().isEmpty());
}

// Any program can write such a record.
TEST_F(LibraryClipboardTest, BelievesNoRecord)
{
    const QUuid id = addAsset();
    const QString workspace = store.library()->workspace().path();
    const QByteArray otherFile = QUrl::fromLocalFile(makePicture(folder.filePath(u"other.png"_s))).toEncoded();
    const auto record = [&](const QString &workspace, const QJsonArray &ids) {
        return jsonText(QJsonObject{{u"workspace"_s, workspace}, {u"assetIDs"_s, ids}});
    };
    const QString unreadable = JsonError().message();
    const QString elsewhere = u"These items belong to another workspace."_s;
    const QString missing = u"Some copied items are missing or in Trash."_s;
    for (const auto &[text, answer] : {
             // Each record is paired with the start of its answer: first those that can't be read,
             // among them a valid one followed by 20 MiB of spaces, then those of other
             // workspaces, then those with items missing. A path that reaches the same folder
             // through ".." counts as elsewhere too.
             std::pair(QByteArray(), unreadable),
             {"[[[[", unreadable},
             {"{\"assetIDs\":[]}", unreadable},
             {record(workspace, {uuidText(id), u"' OR 1=1 --"_s}), unreadable},
             {record(workspace, {uuidText(id)}) + QByteArray(20 << 20, ' '), unreadable},
             {record(workspace + u"/../Pelora"_s, {uuidText(id)}), elsewhere},
             {record(u"/"_s, {uuidText(id)}), elsewhere},
             {record(workspace, {}), missing},
             {record(workspace, {uuidText(id), uuidText(QUuid::createUuid())}), missing},
         }) {
        // A usable file is offered beside each bad record. The count staying at 1 shows that a
        // refused record doesn't make the paste fall back to that file.
        offer({{itemsType, text}, {u"text/uri-list"_s, otherFile}});
        EXPECT_TRUE(QString::fromStdString(paste()).startsWith(answer)) << text.left(100).toStdString();
        EXPECT_EQ(items().size(), 1);
    }
    // The same item many times is one.
    offer({{itemsType, record(workspace, {uuidText(id), uuidText(id), uuidText(id).toLower()})}});
    EXPECT_EQ(paste(), "");
    EXPECT_EQ(items().size(), 2);
}

TEST_F(LibraryClipboardTest, SaysWhatCanBePastedWhileNothingIsCopied)
{
    QGuiApplication::clipboard()->setMimeData(nullptr);
    EXPECT_EQ(paste(), "Copy an image or media files first.");
}

TEST_F(LibraryClipboardTest, PastesFilesOfOtherPrograms)
{
    const QUrl file = QUrl::fromLocalFile(makePicture(folder.filePath(u"Sea & sun.png"_s)));
    // The web address is passed over, and the local file is preferred to the picture beside it, as
    // the filename below shows.
    offer({{u"text/uri-list"_s, "https://example.com/a.png\r\n" + file.toEncoded() + "\r\n"},
        {u"image/png"_s, encodedPicture("png")}});
    EXPECT_EQ(paste(), "");
    ASSERT_EQ(items().size(), 1);
    EXPECT_EQ(items()[0]->originalFilename, u"Sea & sun.png"_s);
    EXPECT_EQ(paste(), "1 file is already in your library and was skipped.");
}

TEST_F(LibraryClipboardTest, APictureDoesNotReplaceWhatWasCopiedAfterIt)
{
    const QUuid large = addAsset("Inbox/imported/large.png"), small = addAsset("Inbox/imported/small.png");
    writeFile("Inbox/imported/large.png", encodedPicture("PNG", {3000, 2000}));
    writeFile("Inbox/imported/small.png", encodedPicture("PNG"));
    // Started but not awaited: the large picture takes longer to prepare, so it would be ready
    // after the small one and must then be dropped.
    auto first = clipboard.copyPicture(large);
    waited(clipboard.copyPicture(small));
    waited(std::move(first));
    EXPECT_EQ(QImage::fromData(contents().data("image/png")).size(), QSize(40, 30));

    first = clipboard.copyPicture(large);
    // Contents set by other code also count as newer than the picture still being prepared.
    QGuiApplication::clipboard()->setText("newer");
    waited(std::move(first));
    EXPECT_EQ(contents().text(), "newer");
}

TEST_F(LibraryClipboardTest, PastesPicturesAsPng)
{
    const QUuid project = insert(Project(u"Rome"_s, u"Rome-1"_s))->id;
    for (const char *format : {"png", "jpeg", "bmp"}) {
        const auto before = items().size();
        offer({{u"image/"_s + QString::fromLatin1(format), encodedPicture(format)}});
        clipboard.pasteMedia(project);
        EXPECT_EQ(paste(), "Copy an image or media files first."); // a second time, before the first has ended
        ASSERT_EQ(items().size(), before + 1) << format;
        // The newest item comes first in the rows.
        const Asset &made = *items()[0];
        EXPECT_TRUE(made.originalFilename.startsWith(u"Pasted-"_s));
        EXPECT_TRUE(made.localFilePath.startsWith(u"Rome-1/imported/Pasted-"_s));
        // Whatever format was offered, the stored file must begin with the PNG signature, so JPEG
        // and BMP data has to be converted.
        EXPECT_TRUE(store.library()->workspace().read(made.localFilePath).startsWith("\x89PNG")) << format;
        EXPECT_EQ(made.sourceType(), AssetSourceType::clipboard);
        EXPECT_EQ(made.width, 40);
        EXPECT_EQ(undoSteps().last(), u"Import Media"_s);
    }
    // Empty contents, plain text and a BMP cut off after two bytes all count as having no picture.
    for (const Formats &nothing : {Formats{}, Formats{{u"text/plain"_s, "fox"}}, Formats{{u"image/bmp"_s, "BM"}}}) {
        offer(nothing);
        EXPECT_EQ(paste(), "Copy an image or media files first.");
    }
    // Offered as PNG but undecodable: some message must appear, and the count stays at the 3 items
    // made by the loop above.
    offer({{u"image/png"_s, "no picture"}});
    EXPECT_NE(paste(), "");
    EXPECT_EQ(items().size(), 3);
    EXPECT_TRUE(soon([&] { return store.library()->workspace().names(workFolder).isEmpty(); }));
}

namespace {

// Another process on the same display. It says what it has done, and then keeps the clipboard until this object ends.
class Neighbour {
public:
    Neighbour(const QString &display, const char *work, const QString &workspace = {}, const Formats &formats = {})
    {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(u"DISPLAY"_s, display);
        environment.insert(u"PELORA_TEST_DISPLAY"_s, u"1"_s);
        environment.insert(u"CLIPBOARD_WORKSPACE"_s, workspace);
        // The formats travel as JSON in an environment variable, and DISABLED_Offers decodes them
        // again.
        environment.insert(u"CLIPBOARD_FORMATS"_s, QString::fromUtf8(encodeJson(formats)));
        m_process.setProcessEnvironment(environment);
        // The answer comes on standard error, apart from what the test framework prints on
        // standard output.
        m_process.setReadChannel(QProcess::StandardError);
        m_process.start(QCoreApplication::applicationFilePath(),
            {u"--gtest_also_run_disabled_tests"_s, u"--gtest_filter=ClipboardProcess.DISABLED_"_s + QString::fromLatin1(work)});
        QByteArray line;
        // Output is read until the line with the answer. Should the child end without one,
        // waitForReadyRead returns false and the loop stops instead of hanging.
        while (!line.startsWith("done ") && m_process.waitForReadyRead(-1)) {
            while (m_process.canReadLine() && !line.startsWith("done "))
                line = m_process.readLine();
        }
        // Drops the five characters of "done ", so "done 6" gives "6".
        answer = QString::fromUtf8(line.mid(5).trimmed());
    }
    ~Neighbour()
    {
        // The child stays in its event loop after answering and wouldn't end by itself.
        m_process.kill();
        m_process.waitForFinished(-1);
    }

    QString answer;

private:
    QProcess m_process;
};

void say(const QByteArray &answer)
{
    std::fprintf(stderr, "done %s\n", answer.constData());
    // Under X11 the owner of the clipboard hands out its data on request, so the process has to
    // keep handling events after it has answered.
    QCoreApplication::exec();
}

} // namespace

TEST(ClipboardProcess, DISABLED_Offers)
{
    offer(decodeJson<Formats>(qgetenv("CLIPBOARD_FORMATS")));
    say({});
}

TEST(ClipboardProcess, DISABLED_Reads)
{
    const QMimeData &data = *QGuiApplication::clipboard()->mimeData();
    Formats found;
    for (const QString &format : data.formats())
        found.insert(format, data.data(format));
    say(encodeJson(found));
}

// Copies all items, and leaves their workspace to other processes.
TEST(ClipboardProcess, DISABLED_Copies)
{
    const QString workspace = qEnvironmentVariable("CLIPBOARD_WORKSPACE");
    LibraryStore store;
    MediaImport importer(store);
    LibraryClipboard clipboard(store, importer);
    waited(store.openWorkspace(workspace));
    QList<QUuid> ids;
    for (const Asset *asset : store.tables().assets.rows())
        ids.append(asset->id);
    clipboard.copyItems(ids);
    // Opening a second workspace gives up the first, while the clipboard still refers to the items
    // of the first.
    waited(store.openWorkspace(workspace + u" 2"_s));
    QThreadPool::globalInstance()->waitForDone();
    say({});
}

TEST(ClipboardProcess, DISABLED_Pastes)
{
    LibraryStore store;
    MediaImport importer(store);
    LibraryClipboard clipboard(store, importer);
    QStringList said;
    QObject::connect(&store, &LibraryStore::failed, [&](const QString &message) { said.append(message); });
    waited(store.openWorkspace(qEnvironmentVariable("CLIPBOARD_WORKSPACE")));
    clipboard.pasteMedia(std::nullopt);
    soon([&] { return !store.isBusy(); });
    waited(store.library()->filesAtRest());
    // The answer is every message followed by the number of items, so a bare "1" also means that
    // nothing was reported.
    said.append(QString::number(store.tables().assets.rows().size()));
    say(said.join(u' ').toUtf8());
}

TEST(SystemClipboard, ConnectsProcesses)
{
    QProcess screen;
    // With -displayfd 1 the server picks a free display and writes its number to standard output
    // once it is ready, which is read below.
    screen.start(u"Xvfb"_s, {u"-displayfd"_s, u"1"_s, u"-nolisten"_s, u"tcp"_s});
    if (!screen.waitForStarted(-1))
        GTEST_SKIP() << "Xvfb isn't installed.";
    const auto stop = qScopeGuard([&] {
        screen.kill();
        screen.waitForFinished(-1);
    });
    ASSERT_TRUE(screen.waitForReadyRead(-1));
    const QString display = u':' + QString::fromLatin1(screen.readLine().trimmed());

    const WorkspaceFolder folder;
    // Resolved first, because the addresses on the clipboard are compared with this path as text.
    const QString workspace = QFileInfo(folder.path()).canonicalFilePath() + u"/Pelora"_s;
    const QUrl file = QUrl::fromLocalFile(makePicture(folder.filePath(u"Sea & sun.png"_s)));
    {
        const Neighbour fileManager(display, "Offers", {}, {{u"text/uri-list"_s, file.toEncoded() + "\r\n"}});
        // This Neighbour is a temporary that is killed at the end of the statement, so the
        // workspace is free for the next process, whereas fileManager lives until the block ends.
        EXPECT_EQ(Neighbour(display, "Pastes", workspace).answer, u"1"_s);
    }
    for (const char *format : {"png", "jpeg"}) {
        const Neighbour browser(display, "Offers", {}, {{u"image/"_s + QString::fromLatin1(format), encodedPicture(format)}});
        EXPECT_NE(Neighbour(display, "Pastes", workspace).answer, QString()) << format;
    }
    // By now the workspace holds the file and the two pictures, three items in all.
    const Neighbour pelora(display, "Copies", workspace);
    const auto found = decodeJson<Formats>(Neighbour(display, "Reads").answer.toUtf8());
    const QByteArray files = found[u"x-special/gnome-copied-files"_s];
    EXPECT_TRUE(files.startsWith("copy\nfile://" + workspace.toUtf8() + "/Inbox/imported/Pasted-")) << files.toStdString();
    // One line break after "copy" and two between three addresses make 3.
    EXPECT_EQ(files.count('\n'), 3);
    EXPECT_EQ(found[u"text/uri-list"_s].count("file://"), 3);
    EXPECT_TRUE(found.contains(itemsType)) << found.keys().join(u' ').toStdString();
    // The workspace pasted into differs from the one copied from, so the items are refused.
    EXPECT_TRUE(Neighbour(display, "Pastes", workspace + u" 3"_s).answer.startsWith(u"These items"_s));
    // Three originals and three copies, without any message before the number.
    EXPECT_EQ(Neighbour(display, "Pastes", workspace).answer, u"6"_s);

    const std::shared_ptr<Library> library = Library::open(workspace);
    // One relationship for each of the three copies.
    EXPECT_EQ(library->tables().relationships.rows().size(), 3);
    EXPECT_EQ(filesOnDisk(workspace), filesInRows(library->tables()));
}
