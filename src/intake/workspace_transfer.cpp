#include "intake/workspace_transfer.h"

#include "base/waited.h"
#include "intake/item_files.h"
#include "workspace/schema_migration.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QThread>

#include <future>

namespace {

using Items = QList<const Transfer::Item *>;

// The library of another workspace, for this thread alone. At the end its files are closed.
class OtherLibrary {
public:
    explicit OtherLibrary(const QString &workspace);
    ~OtherLibrary();

    Library &operator*() const { return *m_library; }
    Library *operator->() const { return m_library.get(); }

private:
    std::shared_ptr<Library> m_library;
};

OtherLibrary::OtherLibrary(const QString &workspace)
    : m_library(Library::open(workspace))
{
    if (m_library->thread() != QThread::currentThread())
        throw PeloraError(u"Pelora still uses that workspace. Wait a moment and try again."_s);
}

// What the library does by itself, such as looking for a disk that is gone, may hold it for a while.
OtherLibrary::~OtherLibrary()
{
    QEventLoop loop;
    while (m_library.use_count() > 1)
        loop.processEvents(QEventLoop::WaitForMoreEvents);
}

// Does the same for each item, for several at once. The first failure ends the rest.
template<class Work>
auto forEachItem(const Items &items, const std::stop_token &stop, Work work)
{
    using Result = std::invoke_result_t<Work, const Transfer::Item &, std::stop_token>;
    std::stop_source all;
    const std::stop_callback stopAll(stop, [&] { all.request_stop(); });
    QThreadPool pool;
    const auto end = qScopeGuard([&] { all.request_stop(); });
    QList<QFuture<Result>> results;
    for (const Transfer::Item *item : items)
        results.append(onWorker(
            [&, item] {
                throwIfStopped(all.get_token());
                return work(*item, all.get_token());
            },
            &pool));
    QList<Result> done;
    for (const QFuture<Result> &result : std::as_const(results))
        done.append(result.result());
    return done;
}

QCoro::Task<> tellFiles(std::weak_ptr<Library> opened, QUuid assetID, std::shared_ptr<QPromise<ItemFiles>> answer)
{
    if (const std::shared_ptr<Library> library = opened.lock()) {
        co_await library->filesAtRest();
        if (const Asset *asset = library->tables().assets.record(assetID))
            answer->addResult(ItemFiles{asset->localFilePath, asset->thumbnailFilePath});
    }
    answer->finish();
}

// Asks the main thread, which may be waiting for this one to end.
std::optional<ItemFiles> filesNow(const Transfer &transfer, const QUuid &assetID, const std::stop_token &stop)
{
    const auto answer = std::make_shared<QPromise<ItemFiles>>();
    answer->start();
    const std::stop_callback giveUp(stop, [answer] { answer->finish(); });
    QMetaObject::invokeMethod(qApp, [opened = transfer.library, assetID, answer] { tellFiles(opened, assetID, answer); });
    QFuture<ItemFiles> told = answer->future();
    told.waitForFinished();
    throwIfStopped(stop);
    return told.resultCount() > 0 ? std::optional(told.result()) : std::nullopt;
}

// Returns what `read(files)` does. The item may have been renamed or moved by now. Then its files are read from where they are.
template<class Read>
auto readFiles(const Transfer &transfer, const Asset &asset, const std::stop_token &stop, Read read)
{
    ItemFiles files{asset.localFilePath, asset.thumbnailFilePath};
    for (;;) {
        try {
            return read(files);
        } catch (const PeloraError &) {
            const auto now = filesNow(transfer, asset.id, stop);
            if (!now || now->media == files.media)
                throw;
            files = *now;
        }
    }
}

PeloraError trashRefusal(const Asset &there)
{
    return PeloraError(u"“%1” is in the destination’s Trash. Restore it there before copying."_s.arg(there.filename()));
}

PeloraError contentsRefusal(const Asset &asset)
{
    return PeloraError(
        u"“%1” has different contents in the destination. Copy cancelled to preserve both versions."_s.arg(asset.filename()));
}

void requireSameContents(const Transfer &transfer, const Asset &asset, const QString &there, const std::stop_token &stop)
{
    const bool same = readFiles(transfer, asset, stop, [&](const ItemFiles &files) {
        const QString here = transfer.workspace.absolute(files.media);
        std::future<QString> other = std::async(std::launch::async, [&] { return sha256(there, stop); });
        return sha256(here, stop) == other.get();
    });
    if (!same)
        throw contentsRefusal(asset);
}

// The items that the destination doesn't have. Refuses to copy when one of the others isn't the same there. Different sizes tell
// at once, so nobody waits for the checksums of what comes after such an item.
Items itemsToCopy(const Transfer &transfer, const Library &destination, const std::stop_token &stop)
{
    const RecordTable<Asset> &assets = destination.tables().assets;
    Items missing, present;
    std::optional<PeloraError> refusal;
    for (const Transfer::Item &item : transfer.items) {
        const Asset *there = assets.record(item.asset.id);
        if (!there) {
            missing.append(&item);
            continue;
        }
        const auto file = transfer.workspace.info(item.asset.localFilePath);
        const auto other = destination.workspace().info(there->localFilePath);
        if (there->deletedAt)
            refusal = trashRefusal(*there);
        else if (file && other && file->size != other->size)
            refusal = contentsRefusal(item.asset);
        if (refusal)
            break;
        present.append(&item);
    }
    forEachItem(present, stop, [&](const Transfer::Item &item, const std::stop_token &ending) {
        const QString there = destination.workspace().absolute(assets.record(item.asset.id)->localFilePath);
        requireSameContents(transfer, item.asset, there, ending);
        return true;
    });
    if (refusal)
        throw *refusal;
    return missing;
}

// The reviews of the destination, and those of the items that come.
class MergedReviews {
public:
    MergedReviews(const Folder &workspace, const Items &items)
        : m_workspace(workspace)
    {
        if (m_workspace.exists(m_file)) {
            m_before = m_workspace.read(m_file);
            m_reviews = decodeJson<Reviews>(*m_before);
        }
        for (const Transfer::Item *item : items) {
            if (item->review)
                m_reviews.insert(item->asset.id, *item->review);
        }
    }

    void save() const
    {
        if (!m_reviews.isEmpty())
            WorkspaceJSON::write(m_reviews, m_workspace, m_file);
    }

    void takeBack() const
    {
        try {
            if (m_reviews.isEmpty())
                return;
            // A full disk has no room to write them again, but saving has kept the old file.
            const QString kept = m_file + u".previous"_s;
            if (!m_before)
                m_workspace.remove(m_file);
            else if (!m_workspace.exists(kept) || m_workspace.read(kept) != *m_before || !m_workspace.linkOver(kept, m_file))
                m_workspace.write(m_file, *m_before);
        } catch (const PeloraError &error) {
            throw PeloraError(
                u"Transfer rolled back, but its analysis metadata could not be restored: %1"_s.arg(error.message()));
        }
    }

private:
    using Reviews = QMap<QUuid, SavedAnalysis>;

    const QString m_file = u".pelora/analyses.json"_s;
    const Folder m_workspace;
    std::optional<QByteArray> m_before; // none when there is no such file
    Reviews m_reviews;
};

// Each media file, and behind it its thumbnail.
QList<ArrivingFile> arrivingFiles(const Items &items, const QList<ItemFileCopies> &copies)
{
    const QString folder = u"Inbox/transfers/"_s + uuidText(QUuid::createUuid());
    QList<ArrivingFile> files;
    const auto add = [&](const WorkFile &file, const QString &path) { files.append({file, [path] { return path; }}); };
    for (qsizetype at = 0; at < items.size(); ++at) {
        const Asset &asset = items[at]->asset;
        add(copies[at].media, folder + u'/' + uuidText(asset.id) + u'/' + asset.filename());
        if (copies[at].thumbnail)
            add(*copies[at].thumbnail, thumbnailPath(folder, asset.id));
    }
    return files;
}

// The destination may still have rows of an item that was deleted there.
void putItems(Edit &edit, const Items &items, const QList<ItemFileCopies> &copies, QStringList paths)
{
    for (qsizetype at = 0; at < items.size(); ++at) {
        Asset asset = items[at]->asset;
        asset.mediaType = rawText(asset.type());
        asset.projectID.reset();
        asset.deletedAt.reset();
        asset.localFilePath = paths.takeFirst();
        asset.thumbnailFilePath = copies[at].thumbnail ? std::optional(paths.takeFirst()) : std::nullopt;
        edit.put(std::move(asset));
        for (const Generation &generation : items[at]->generations)
            edit.put(generation);
        for (const ReferenceAsset &reference : items[at]->references)
            edit.put(reference);
    }
}

void requireOtherWorkspace(const QString &destination, const Transfer &transfer)
{
    if (!QFile::exists(destination + u'/' + libraryFile))
        throw PeloraError(u"Choose an existing Pelora workspace folder."_s);
    // By their identity: some ways to a folder are no links.
    const FileInfo there = Folder(destination).info({}).value();
    const FileInfo here = transfer.workspace.info({}).value();
    if (there.device == here.device && there.inode == here.inode)
        throw PeloraError(u"Choose a different workspace."_s);
}

} // namespace

int transferInto(const QString &destination, const Transfer &transfer, const std::stop_token &stop)
try {
    requireOtherWorkspace(destination, transfer);
    const OtherLibrary library(destination);
    const Tables &tables = library->tables();
    if (!tables.activeJobs().isEmpty())
        throw PeloraError(u"The destination has unfinished generation jobs. Open it and finish those jobs before copying."_s);

    const Items items = itemsToCopy(transfer, *library, stop);
    if (items.isEmpty())
        return 0;
    for (const Transfer::Item *item : items)
        readFiles(transfer, item->asset, stop, [&](const ItemFiles &files) { return transfer.workspace.absolute(files.media); });
    const auto copy = [&](const Transfer::Item &item, const std::stop_token &ending) {
        return readFiles(transfer, item.asset, ending,
            [&](const ItemFiles &files) { return copyFiles(transfer.workspace, files, library->workspace(), ending); });
    };
    const QList<ItemFileCopies> copies = forEachItem(items, stop, copy);
    library->workspace().syncAll();
    throwIfStopped(stop);

    // Read only now, or those that a sync has brought during the copying would be written over. If the process ends in between,
    // reviews of items that aren't there do no harm.
    const MergedReviews reviews(library->workspace(), items);
    reviews.save();
    const auto files = [&] { return arrivingFiles(items, copies); };
    const auto insert = [&](const QStringList &paths) {
        library->edit([&](Edit &edit) {
            putItems(edit, items, copies, paths);
            for (const AssetRelationship &link : transfer.links) {
                if (!tables.relationships.record(link.id))
                    edit.insert(link);
            }
        });
    };
    try {
        waited(library->addFiles(files, insert));
    } catch (...) {
        reviews.takeBack();
        throw;
    }
    library->durable().waitForFinished();
    return int(items.size());
} catch (const DiskGone &gone) {
    if (gone.isFull)
        throw;
    throw PeloraError(u"The disk of the destination can’t be reached."_s); // that error speaks of the open workspace
}
