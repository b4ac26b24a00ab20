#include "store/thumbnail_upkeep.h"

#include "base/next_signal.h"
#include "base/task.h"
#include "base/text.h"
#include "base/version.h"
#include "media/thumbnail.h"
#include "media/thumbnail_cache.h"
#include "media/transparency.h"
#include "store/lookups.h"
#include "workspace/media_folder.h"

struct ThumbnailItem {
    QUuid id;
    MediaType type;
    QString file;
    std::optional<QString> thumbnail; // none: it is missing
    QString home;                     // the folder of its project's media
    bool restored = false;            // its file has just come back
};

namespace {

// There once the thumbnails of see-through pictures are as they should be.
constexpr QLatin1String marker(".pelora/thumbnails-squares");
// Holds a note for each item whose thumbnail can't be drawn: trying may take many seconds and hundreds of megabytes.
constexpr QLatin1String failures(".pelora/thumbnails-failed");

// The item whose file has come back, if any, is the first.
QList<ThumbnailItem> itemsOf(const Tables &tables, const QUuid &restoredID = {})
{
    QList<ThumbnailItem> items;
    items.reserve(tables.assets.size() + 1);
    const auto add = [&](const Asset &asset, bool restored) {
        items.append({asset.id, asset.type(), asset.localFilePath, asset.thumbnailFilePath, mediaFolder(tables, asset.projectID),
            restored});
    };
    if (const Asset *restored = tables.assets.record(restoredID))
        add(*restored, true);
    tables.assets.each([&](const Asset &asset) {
        if (isLive(&asset) && asset.id != restoredID)
            add(asset, false);
    });
    return items;
}

QSet<QString> namesIn(const Folder &workspace, const QString &folder)
{
    try {
        const QStringList names = workspace.names(folder);
        return {names.begin(), names.end()};
    } catch (const PeloraError &) {
        return {};
    }
}

// Leaves those whose thumbnail is missing, and behind them those whose thumbnail may lack the checkerboard.
QList<ThumbnailItem> doubtful(const Folder &workspace, const QList<ThumbnailItem> &items)
{
    QHash<QString, QSet<QString>> folders; // a disk takes long to tell of 100,000 files one by one
    const auto exists = [&](const QString &path) {
        const QString folder = path.section(u'/', 0, -2);
        auto names = folders.constFind(folder);
        if (names == folders.cend())
            names = folders.insert(folder, namesIn(workspace, folder));
        return names->contains(path.section(u'/', -1));
    };
    QHash<QString, bool> places;
    const auto canKeep = [&](const ThumbnailItem &item) {
        if (!places.contains(item.home))
            places.insert(item.home, makeMediaFolder(workspace, item.home + u"/thumbnails"_s));
        return places.value(item.home);
    };
    const bool squaresDrawn = workspace.exists(marker);
    QList<ThumbnailItem> missing;
    QList<ThumbnailItem> old;
    for (const ThumbnailItem &item : items) {
        if (!item.thumbnail || !exists(*item.thumbnail)) {
            if (canKeep(item))
                missing.append({item.id, item.type, item.file, std::nullopt, item.home, item.restored});
        } else if (!squaresDrawn && item.type == MediaType::image) {
            old.append(item);
        }
    }
    return missing + old;
}

// Nothing when it has failed before, with the file as it is now. One that has come back may only look the same.
QByteArray drawMissing(const Folder &workspace, const ThumbnailItem &item, const std::stop_token &stop)
{
    const auto file = workspace.info(item.file);
    if (!file)
        return {};
    const QString note = failures + u'/' + uuidText(item.id);
    const QByteArray state = u"%1 %2 %3"_s.arg(file->size).arg(file->modified.seconds, 0, 'f', 3).arg(versionText()).toUtf8();
    if (!item.restored && workspace.exists(note) && workspace.read(note) == state)
        return {};
    try {
        workspace.remove(note);
        return thumbnail(workspace.absolute(item.file), item.type, stop);
    } catch (const PeloraError &error) {
        if (isUndrawable(error)) {
            workspace.makeFolder(failures);
            workspace.write(note, state);
        }
        return {};
    }
}

// Nothing when the thumbnail is good, or the item can't be drawn.
QByteArray draw(const Folder &workspace, const ThumbnailItem &item, const std::stop_token &stop)
{
    try {
        if (!item.thumbnail)
            return drawMissing(workspace, item, stop);
        if (const QString source = workspace.absolute(item.file); Transparency::found(source, stop))
            return thumbnail(source, item.type, stop);
    } catch (const PeloraError &) {
        // The file is missing or damaged, which the item itself shows.
    }
    return {};
}

// Only a file of this name is ever replaced, whatever the record says.
QString placeFor(const Tables &tables, const Asset &asset)
{
    const QString name = thumbnailPath({}, asset.id);
    if (asset.thumbnailFilePath && asset.thumbnailFilePath->endsWith(name))
        return *asset.thumbnailFilePath;
    return mediaFolder(tables, asset.projectID) + name;
}

struct Drawing {
    std::shared_ptr<NewFile> file; // none: no item was left to draw
    QUuid assetID;
    qsizetype next = 0; // where to go on
};

Drawing drawNext(const Folder &workspace, const QList<ThumbnailItem> &items, qsizetype from, const std::stop_token &stop)
{
    for (qsizetype at = from; at < items.size(); ++at) {
        throwIfStopped(stop);
        const QByteArray jpeg = draw(workspace, items[at], stop);
        if (jpeg.isEmpty())
            continue;
        const auto file = std::make_shared<NewFile>(workspace.newFile(u".pelora"_s));
        file->write(jpeg);
        file->sync();
        return {file, items[at].id, at + 1};
    }
    return {};
}

void keep(Library &library, const QUuid &assetID, NewFile &thumbnail)
{
    const Asset *asset = library.tables().assets.record(assetID);
    if (!asset)
        return;
    const auto record = [&](const std::optional<QString> &path) {
        library.edit([&](Edit &edit) { edit.set(asset, &Asset::thumbnailFilePath, path); });
    };
    const Folder &workspace = library.workspace();
    const QString path = placeFor(library.tables(), *asset);
    // For a moment the item has none, so that views load the new picture, though it may have the name of the old one.
    record(std::nullopt);
    try {
        workspace.makeFolder(path.section(u'/', 0, -2));
        workspace.remove(path);
        if (!workspace.place(thumbnail, path, Folder::Sync::Later))
            return;
        ThumbnailCache::shared().forget(workspace.absolute(path));
    } catch (const PeloraError &error) {
        qWarning("A thumbnail can't be kept: %s", error.what());
        return;
    }
    record(path);
}

} // namespace

ThumbnailUpkeep::ThumbnailUpkeep(LibraryStore &store)
    : m_store(store)
{
    store.addReader([this, alive = m_whileAlive.witness()](const Library &library) -> std::function<void()> {
        return [this, alive, items = itemsOf(library.tables())] {
            if (!alive.expired())
                start(items);
        };
    });
    connect(&store, &LibraryStore::originalRestored, this,
        [this](const QUuid &assetID) { start(itemsOf(m_store.tables(), assetID)); });
    start();
}

ThumbnailUpkeep::~ThumbnailUpkeep()
{
    m_stop.request_stop();
}

void ThumbnailUpkeep::start()
{
    start(itemsOf(m_store.tables()));
}

void ThumbnailUpkeep::start(const QList<ThumbnailItem> &items)
{
    m_stop.request_stop();
    m_stop = std::stop_source();
    if (m_store.library())
        run(m_store.library(), items, m_stop.get_token());
}

QCoro::Task<> ThumbnailUpkeep::stop()
{
    m_stop.request_stop();
    while (m_running > 0)
        co_await nextSignal(this, &ThumbnailUpkeep::ended);
}

QCoro::Task<> ThumbnailUpkeep::run(std::weak_ptr<Library> opened, QList<ThumbnailItem> items, std::stop_token stop)
{
    ++m_running;
    const auto end = m_whileAlive.atEnd([this] {
        // Never at once: quick workers can end the run before whoever began it listens.
        const auto tell = [this] {
            --m_running;
            Q_EMIT ended();
        };
        QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
    });

    const Folder workspace = opened.lock()->workspace();
    try {
        const QFuture<QList<ThumbnailItem>> search =
            onWorker([workspace, items] { return doubtful(workspace, items); }, &m_worker);
        items = co_await m_whileAlive(search);
        for (Drawing drawing;;) {
            const QFuture<Drawing> next = onWorker(
                [workspace, items, from = drawing.next, stop] { return drawNext(workspace, items, from, stop); }, &m_worker);
            drawing = co_await m_whileAlive(next);
            // The future and its worker share the drawing, and may let go of it only after this run has ended.
            std::optional<NewFile> file;
            if (drawing.file)
                file = std::move(*drawing.file);
            const std::shared_ptr<Library> library = opened.lock();
            if (!library || stop.stop_requested())
                co_return;
            if (!file)
                break;
            // Not while its old one is being moved.
            const std::function<Library::FindMoves()> none = [] { return Library::FindMoves(); };
            const std::function<void()> keepIt = [&] {
                if (!stop.stop_requested())
                    keep(*library, drawing.assetID, *file);
            };
            co_await m_whileAlive(library->moveFiles(none, keepIt));
        }
        const QFuture<void> last = onWorker(
            [workspace] {
                if (!workspace.exists(marker))
                    workspace.write(marker, "1");
            },
            &m_worker);
        co_await m_whileAlive(last);
    } catch (const Cancelled &) {
        // Another workspace is open, or the user is quitting.
    } catch (const FileError &error) {
        qWarning("No more thumbnails are drawn: %s", error.what());
    } catch (const PeloraError &error) {
        if (!stop.stop_requested())
            Q_EMIT m_store.failed(error.message());
    }
}
