/*
 * Carries items, files and pictures between the library and the system clipboard. Copied items are
 * offered twice, as file URLs and as a JSON record of their ids and workspace, and a paste uses
 * the record only in the workspace it names. The choice of what to paste is made synchronously;
 * the work then runs in coroutines, which hand disk access and decoding to workers and report
 * errors through the store.
 */
#include "intake/library_clipboard.h"

#include "base/json.h"
#include "base/task.h"
#include "media/picture.h"
#include "media/picture_file.h"
#include "store/lookups.h"
#include "workspace/work_file.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QPointer>

namespace {

// What other applications leave alone.
struct PeloraClipboard {
    QString workspace; // the path of the items' workspace, links resolved
    QList<QUuid> assetIDs;
};

// Some systems pass on no type without a "/".
const QStringList itemTypes{u"io.pelora.library-items"_s, u"application/x-pelora-library-items"_s};
// 16 << 20 is 16,777,216 bytes, which leaves about 41 bytes for each of 400,000 ids.
constexpr qsizetype mostItemBytes = 16 << 20; // room for 400,000 items

constexpr QSize anySize(1 << 15, 1 << 15);
const auto pngType = u"image/png"_s;
const auto nothingToPaste = u"Copy an image or media files first."_s;

} // namespace

template<>
inline constexpr auto describe<PeloraClipboard> = table(
    "PeloraClipboard", field("workspace", &PeloraClipboard::workspace), field("assetIDs", &PeloraClipboard::assetIDs));

namespace {

// The files of items, as file managers offer files that were copied. A worker finds out where they lie; whoever asks before it
// has waits.
class CopiedFiles : public QMimeData {
public:
    // The worker starts here with its own copies of the folder and the list, so it doesn't depend
    // on this object, which the clipboard may free at any time.
    CopiedFiles(const Folder &workspace, const QStringList &files)
        : m_files(onWorker([workspace, files] { return urlsOf(workspace, files); }))
    {
    }

    // The two types that retrieveData() makes on demand have to be listed here, since hasFormat()
    // and other programs go by this list. The base class adds those stored with setData().
    QStringList formats() const override { return QStringList{urlType, fileManagerType} + QMimeData::formats(); }

protected:
    // result() blocks until the worker is done. The URLs go out as a list of variants, which
    // QMimeData itself turns into text when a program asks for bytes.
    QVariant retrieveData(const QString &type, QMetaType asked) const override
    {
        if (type == urlType)
            return m_files.result();
        if (type != fileManagerType)
            return QMimeData::retrieveData(type, asked);
        QByteArray list("copy");
        for (const QVariant &file : m_files.result())
            list += '\n' + file.toUrl().toEncoded();
        return list;
    }

private:
    static QVariantList urlsOf(const Folder &workspace, const QStringList &files)
    {
        QVariantList urls;
        for (const QString &file : files) {
            try {
                urls.append(QUrl::fromLocalFile(workspace.absolute(file)));
            } catch (const PeloraError &) {
                // The record names a place outside the workspace.
            }
        }
        return urls;
    }

    const QString urlType = u"text/uri-list"_s;
    const QString fileManagerType = u"x-special/gnome-copied-files"_s;
    const QFuture<QVariantList> m_files;
};

} // namespace

LibraryClipboard::LibraryClipboard(LibraryStore &store, MediaImport &import)
    : m_store(store)
    , m_import(import)
{
}

void LibraryClipboard::copyItems(const QList<QUuid> &assetIDs)
{
    if (!m_store.library() || assetIDs.isEmpty())
        return;
    const Library &library = *m_store.library();
    QStringList files;
    for (const QUuid &id : assetIDs) {
        if (const Asset *asset = library.tables().assets.record(id))
            files.append(asset->localFilePath);
    }
    auto *data = new CopiedFiles(library.workspace(), files); // the clipboard frees it
    // The record carries all ids, also those for which no file was found above, and the path that
    // itemsIn() compares when they are pasted.
    const QByteArray record = encodeJson(PeloraClipboard{library.workspace().path(), assetIDs});
    for (const QString &type : itemTypes)
        data->setData(type, record);
    QGuiApplication::clipboard()->setMimeData(data);
}

// Encoded beforehand: Qt would do that on the main thread, while the program that asks for the picture waits.
QCoro::Task<> LibraryClipboard::copyPicture(QUuid assetID)
{
    const std::shared_ptr<Library> library = m_store.library();
    const Asset *asset = m_store.tables().assets.record(assetID);
    if (!asset)
        co_return;
    const QFuture<QByteArray> encoding = onWorker(
        [file = url(*library, *asset).toLocalFile()] { return pngOf(PictureFile(file).read(anySize, Qt::KeepAspectRatio, {})); });
    // A stop source can't be reset, so the picture still being encoded is told to stop and a new
    // source takes its place.
    m_copying.request_stop();
    m_copying = {};
    // This copy shares its state with m_copying, so the next call of copyPicture() stops this one
    // as well.
    std::stop_source copying = m_copying;
    // The connection lives as long as this local object. It is declared after `copying` and so
    // goes first, and the lambda never sees a dead reference.
    const QObject whileCopying;
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, &whileCopying, [&copying] { copying.request_stop(); });
    const QByteArray png = co_await encoding;
    if (png.isEmpty() || copying.stop_requested())
        co_return;
    auto *data = new QMimeData; // the clipboard frees it
    data->setData(pngType, png);
    QGuiApplication::clipboard()->setMimeData(data);
}

// The order of `types` decides, not that of the data. Empty when none of them is there.
static QString firstOf(const QMimeData &data, const QStringList &types)
{
    const auto found = std::ranges::find_if(types, [&](const QString &type) { return data.hasFormat(type); });
    return found == types.end() ? QString() : *found;
}

void LibraryClipboard::pasteMedia(const std::optional<QUuid> &projectID)
{
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    try {
        if (!data) // an empty clipboard, where there is no desktop
            throw PeloraError(nothingToPaste);
        // This has to come before the files: copyItems() offers both, and taking the files would
        // import them instead of copying the items.
        if (const QString type = firstOf(*data, itemTypes); !type.isEmpty()) {
            pasteLibraryItems(itemsIn(data->data(type)), projectID);
            return;
        }
        QStringList files;
        // Links to the web are passed over, so a picture copied along with its web address still
        // gets to the picture formats below.
        for (const QUrl &url : data->urls()) {
            if (url.isLocalFile())
                files.append(url.toLocalFile());
        }
        if (!files.isEmpty())
            return m_import.importFiles(files, projectID);

        // PNG leads because keepPicture() stores it as it is, while the other formats are decoded
        // and encoded again.
        static const QStringList pictures{pngType, u"image/webp"_s, u"image/tiff"_s, u"image/bmp"_s, u"image/jpeg"_s};
        const QString type = firstOf(*data, pictures);
        const QByteArray picture = type.isEmpty() ? QByteArray() : data->data(type);
        if (picture.isEmpty() || m_store.importing())
            throw PeloraError(nothingToPaste);
        m_store.requireLibrary().requireNoBackup();
        pastePicture(picture, type == pngType, projectID);
    } catch (const PeloraError &error) {
        // This reports only what is thrown before a coroutine takes over. pasteLibraryItems() and
        // pastePicture() aren't awaited here, so they catch and report their own errors.
        Q_EMIT m_store.failed(error.message());
    }
}

// Any program may have written the record. Of its path nothing is ever opened.
QList<QUuid> LibraryClipboard::itemsIn(const QByteArray &record) const
{
    // The size is checked before decoding, so an oversized record is never parsed.
    if (record.size() > mostItemBytes)
        throw JsonError();
    const auto copied = decodeJson<PeloraClipboard>(record);
    if (!m_store.library() || m_store.library()->workspace().path() != copied.workspace)
        throw PeloraError(u"These items belong to another workspace. Use Copy to Workspace… in the source workspace "
                          "to preserve their metadata."_s);
    // Repeated ids are dropped at their first repetition and the order stays: a, b, a becomes a,
    // b.
    QList<QUuid> ids;
    QSet<QUuid> known;
    for (const QUuid &id : copied.assetIDs) {
        if (!known.contains(id))
            ids.append(id);
        known.insert(id);
    }
    // One check for the whole list: if it fails, nothing is pasted, not even the items that are
    // still there.
    if (!m_copies.canCopy(ids))
        throw PeloraError(u"Some copied items are missing or in Trash. Restore them, then copy again."_s);
    return ids;
}

// The parameters are values because the coroutine goes on after pasteMedia() has returned.
QCoro::Task<> LibraryClipboard::pasteLibraryItems(QList<QUuid> assetIDs, std::optional<QUuid> projectID)
{
    try {
        const QList<QUuid> copies = co_await m_whileAlive(m_copies.copyItems(assetIDs, projectID));
        Q_EMIT peloraItemsPasted(copies);
    } catch (const PeloraError &error) {
        Q_EMIT m_store.failed(error.message());
    }
}

// Keeps the picture as a PNG file with this name. Other formats are decoded where a bad picture does no harm.
static void keepPicture(const Folder &workspace, const QString &name, const QByteArray &picture, bool isPng)
{
    workspace.makeFolder(workFolder);
    // PictureFile reads from a path, so the bytes are first written under the .png name whatever
    // their format. The encoded PNG then replaces them.
    workspace.write(name, picture);
    if (isPng)
        return;
    const QByteArray png = pngOf(PictureFile(workspace.absolute(name)).read(anySize, Qt::KeepAspectRatio, {}));
    if (png.isEmpty())
        throw PeloraError(nothingToPaste);
    workspace.write(name, png);
}

static QCoro::Task<> importPasted(
    MediaImport &import, std::shared_ptr<Library> library, QString file, std::optional<QUuid> projectID)
{
    const QUuid id = co_await import.importOne(file, projectID);
    // importOne() is told only a path, so where the item came from is recorded in a second edit.
    // If the item is gone by then, nothing is set.
    library->edit([&](Edit &edit) {
        if (const Asset *asset = library->tables().assets.record(id))
            edit.set(asset, &Asset::sourceTypeRaw, rawText(AssetSourceType::clipboard));
    });
}

QCoro::Task<> LibraryClipboard::pastePicture(QByteArray picture, bool isPng, std::optional<QUuid> projectID)
{
    // Holding the library keeps the whole paste in the workspace where it began, even if another
    // one is opened during a wait.
    const std::shared_ptr<Library> library = m_store.library();
    const Folder workspace = library->workspace();
    const QString name = workFolder + u"/Pasted-"_s + uuidText(QUuid::createUuid()) + u".png"_s;
    const LibraryStore::Running running = m_store.begin(LibraryStore::Work::Import);
    // Removes the pasted file on success and on failure. Both lambdas copy what they use, since
    // the worker may run after this coroutine's frame is gone.
    const auto end = qScopeGuard([=] { onWorker([=] { workspace.remove(name); }); });
    try {
        const QFuture<void> keeping = onWorker([=] { keepPicture(workspace, name, picture, isPng); });
        co_await m_whileAlive(keeping);
        co_await m_whileAlive(importPasted(m_import, library, workspace.absolute(name), projectID));
    } catch (const PeloraError &error) {
        Q_EMIT m_store.failed(error.message());
    }
}
