/*
 * Makes copies of items within one library. The files are copied first, for a limited number of
 * items at a time, and synced to disk. Then a single addFiles() call names them all, and a single
 * edit inserts the records, so a failure up to there leaves no half of a paste in the library. The
 * saved analyses lie outside that edit and follow it. filesOf() and insertCopies() go through the
 * same list of copies and must agree on the order of the paths.
 */
#include "intake/item_copies.h"

#include "intake/item_files.h"
#include "intake/item_history.h"

#include <deque>

namespace {

constexpr std::size_t mostAhead = 32; // items copied while an earlier one isn't done

// An item to be, whose files have no names yet.
struct Copy {
    QUuid originalID;
    ItemFileCopies files;
    QUuid id = QUuid::createUuid();
    QList<std::pair<QUuid, Generation>> generations = {}; // each behind the id of the one that it repeats
};

// Read as each item's files are done: for hundreds at once it would hold up the window.
void addGenerations(Copy &copy, const Library &library)
{
    const Asset &original = *required(library.tables().assets, copy.originalID);
    for (Generation &generation : generationsOf(library, original)) {
        // The copy gets an id of its own, but the old one is kept beside it: copyHistory() needs
        // it to find the references of the original generation.
        const QUuid repeated = std::exchange(generation.id, QUuid::createUuid());
        generation.assetID = copy.id;
        generation.copiedFromAssetID = original.id;
        copy.generations.append({repeated, generation});
    }
}

QCoro::Task<Copy> copyItem(std::shared_ptr<Library> library, QUuid assetID, QThreadPool *copiers, std::stop_token stop)
{
    const auto copy = [=, workspace = library->workspace()](const ItemFiles &files) {
        return Copy{assetID, copyFiles(workspace, files, workspace, stop)};
    };
    Copy copied = co_await readItemFiles(library, assetID, copy, copiers, stop);
    addGenerations(copied, *library);
    co_return copied;
}

QCoro::Task<QList<Copy>> copyAllItems(
    std::shared_ptr<Library> library, QList<QUuid> assetIDs, QThreadPool *copiers, std::stop_token stop)
{
    QList<Copy> copies;
    std::deque<QCoro::Task<Copy>> copying;
    // With 40 items, 32 start at once and the 33rd when the first is done. As the front is always
    // the one awaited, the copies end up in the order of assetIDs, whichever finishes first.
    for (qsizetype next = 0; copies.size() < assetIDs.size();) {
        for (; next < assetIDs.size() && copying.size() < mostAhead; ++next)
            copying.push_back(copyItem(library, assetIDs[next], copiers, stop));
        copies.append(co_await copying.front());
        copying.pop_front();
        throwIfStopped(stop);
    }
    co_return copies;
}

// Each media file, and behind it its thumbnail. A folder for each item lets all keep the names of their originals.
QList<ArrivingFile> filesOf(const QList<Copy> &copies, const Tables &tables, const QString &folder)
{
    QList<ArrivingFile> files;
    const auto add = [&](const WorkFile &file, const QString &path) { files.append({file, [path] { return path; }}); };
    for (const Copy &copy : copies) {
        const QString name = required(tables.assets, copy.originalID)->filename();
        add(copy.files.media, folder + u'/' + uuidText(copy.originalID) + u'/' + name);
        // An item without a thumbnail adds one path instead of two. For two items of which only
        // the first has one, the list is media, thumbnail, media, and insertCopies() takes the
        // paths by the same test.
        if (copy.files.thumbnail)
            add(*copy.files.thumbnail, thumbnailPath(folder, copy.id));
    }
    return files;
}

// The records that tell how the original was made.
void copyHistory(Edit &edit, const Tables &tables, const Copy &copy)
{
    // The references are looked up by the old generation's id and inserted under the new one, with
    // the same assets and positions.
    for (const auto &[generationID, generation] : copy.generations) {
        edit.insert(generation);
        for (const ReferenceAsset *reference : tables.generationReferences.of(generationID))
            edit.insert(ReferenceAsset(generation.id, reference->assetID, reference->position));
    }
    // Only the links to parents are repeated. What was made from the original stays linked to the
    // original alone.
    for (const AssetRelationship *link : tables.parentEdges.of(copy.originalID)) {
        AssetRelationship again = *link;
        again.id = QUuid::createUuid();
        again.childAssetID = copy.id;
        edit.insert(again);
    }
    edit.insert(AssetRelationship(copy.originalID, copy.id, RelationshipType::copiedFrom));
}

void insertCopies(
    Edit &edit, const Library &library, const QList<Copy> &copies, QStringList paths, std::optional<QUuid> projectID)
{
    for (const Copy &copy : copies) {
        const Asset &original = *required(library.tables().assets, copy.originalID);
        // Starts as the whole record, so whatever isn't replaced below carries over to the copy.
        Asset asset = original;
        asset.id = copy.id;
        asset.projectID = projectID;
        asset.mediaType = rawText(original.type());
        asset.localFilePath = paths.takeFirst();
        asset.thumbnailFilePath = copy.files.thumbnail ? std::optional(paths.takeFirst()) : std::nullopt;
        // The original may have gone to the Trash while its files were being copied; the copy
        // still arrives outside it.
        asset.deletedAt.reset();
        edit.insert(std::move(asset));
        copyHistory(edit, library.tables(), copy);
    }
    // Part of the same edit, so Undo covers it together with the items.
    if (projectID)
        edit.set(required(library.tables().projects, *projectID), &Project::updatedAt, Date::now());
}

void copyReviews(AnalysisLedger &reviews, const QList<Copy> &copies)
{
    bool any = false;
    for (const Copy &copy : copies) {
        const auto review = reviews.entries.constFind(copy.originalID);
        if (review == reviews.entries.constEnd())
            continue;
        // Copied before the insertion, which may move the entry that `review` points to.
        reviews.entries.insert(copy.id, SavedAnalysis(*review));
        any = true;
    }
    // Saved once for all copies, and not at all if none of the originals had an analysis.
    if (any)
        reviews.persist();
}

} // namespace

ItemCopies::ItemCopies(LibraryStore &store)
    : m_store(store)
{
}

ItemCopies::~ItemCopies()
{
    // Before the wait, or closing would last until all files under way are copied.
    m_stop.request_stop();
    m_copiers.waitForDone();
}

bool ItemCopies::canCopy(const QList<QUuid> &assetIDs) const
{
    // The test for an empty list is needed, as all_of is true for one.
    return !assetIDs.isEmpty()
        && std::ranges::all_of(assetIDs, [&](const QUuid &id) { return isLive(m_store.tables().assets.record(id)); });
}

void ItemCopies::requireReady(const QList<QUuid> &assetIDs, const std::optional<QUuid> &projectID) const
{
    if (!m_store.library())
        throw PeloraError(u"Workspace unavailable."_s);
    m_store.library()->requireNoBackup();
    if (m_store.importing() || m_store.exporting())
        throw PeloraError(u"Wait for the current import or export to finish."_s);
    if (projectID && !m_store.tables().projects.record(*projectID))
        throw PeloraError(u"Destination project unavailable."_s);
    if (!canCopy(assetIDs))
        throw PeloraError(u"Choose items outside Trash to copy."_s);
}

QCoro::Task<QList<QUuid>> ItemCopies::copyItems(QList<QUuid> assetIDs, std::optional<QUuid> projectID)
{
    // Throws before any work has begun, so there is nothing to undo.
    requireReady(assetIDs, projectID);
    const std::shared_ptr<Library> library = m_store.library();
    m_stop = std::stop_source();
    const std::stop_token stop = m_stop.get_token();
    const LibraryStore::Running running = m_store.begin(LibraryStore::Work::Import);
    m_store.setImportDetail(u"Copying %1 items"_s.arg(assetIDs.size()));
    const auto end = m_whileAlive.atEnd([this] {
        m_stop.request_stop(); // one failure ends the rest
        m_store.setImportDetail({});
    });

    QList<Copy> copies = co_await m_whileAlive(copyAllItems(library, assetIDs, &m_copiers, stop));
    const QFuture<void> syncing = onWorker([workspace = library->workspace()] { workspace.syncAll(); }, &m_copiers);
    // The contents must be on the disk before records refer to them, or a power failure could
    // leave items with broken files.
    co_await m_whileAlive(syncing);
    // A new id for each paste keeps the paths apart when the same item is pasted twice into one
    // project.
    const QString folder = mediaFolder(library->tables(), projectID) + u"/imported/Copy-"_s + uuidText(QUuid::createUuid());
    const std::function<QList<ArrivingFile>()> files = [&] { return filesOf(copies, library->tables(), folder); };
    const std::function<void(const QStringList &)> insert = [&](const QStringList &paths) {
        // The last point at which a stop leaves the library as it was.
        throwIfStopped(stop);
        library->edit({u"Paste Items"_s, LibraryTable::assets},
            [&](Edit &edit) { insertCopies(edit, *library, copies, paths, projectID); });
    };
    co_await m_whileAlive(library->addFiles(files, insert));
    // Only after the items are in, so a failed paste leaves no analyses of items that don't exist.
    copyReviews(m_store.analyses(), copies);
    QList<QUuid> ids;
    for (const Copy &copy : std::as_const(copies))
        ids.append(copy.id);
    // Empties `copies`, so the ids have to be collected before.
    onWorker([done = std::exchange(copies, {})] {}); // letting go of thousands of files takes a while
    co_return ids;
}
