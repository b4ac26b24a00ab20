#include "store/trash.h"

#include "base/json.h"
#include "base/task.h"
#include "model/generation_details.h"
#include "model/sequence.h"
#include "store/charges.h"
#include "store/lookups.h"
#include "store/saved_references.h"
#include "workspace/purge_journal.h"

#include <QPointer>

#include <algorithm>

namespace {

using namespace std::chrono_literals;

// As many items as an edit can delete without the window standing still.
constexpr qsizetype mostAtOnce = 100;
constexpr qsizetype largestBatch = 25'600; // so that the window has time for the costs that are kept of it

template<class Record>
QList<QUuid> trashed(const RecordTable<Record> &table)
{
    QList<QUuid> ids;
    table.template each<&Record::id, &Record::deletedAt>([&](const QUuid &id, const std::optional<Date> &deletedAt) {
        if (deletedAt)
            ids.append(id);
    });
    return ids;
}

// The user may have restored some of them meanwhile.
template<class Record>
Rows<Record> stillTrashed(const RecordTable<Record> &table, const QList<QUuid> &ids)
{
    Rows<Record> rows;
    for (const QUuid &id : ids) {
        if (const Record *row = table.record(id); isTrashed(row))
            rows.append(row);
    }
    return rows;
}

void refuseInUse(const Library &library, const QList<QUuid> &items)
{
    if (isReferenceInUse(library, items))
        throw PeloraError(u"An active generation uses an image in Trash. Wait for it to finish."_s);
}

// What must outlive some items.
struct Legacy {
    QStringList files;          // to be deleted
    QList<ExtraCharge> charges; // what the items cost
    QSet<QUuid> replaced;       // charges that would count the same once more
};

void add(Legacy &legacy, const Library &library, const Asset &asset)
{
    legacy.files.append(asset.localFilePath);
    if (asset.thumbnailFilePath)
        legacy.files.append(*asset.thumbnailFilePath);
    for (const Generation *generation : library.tables().generationIndex.of(asset.id)) {
        legacy.replaced << generation->jobID << generation->id;
        if (!billedItem(library.tables(), *generation))
            continue;
        const auto cost = costRecord(library.read(generation, &Generation::parametersJSON)).value_or(GenerationCost());
        legacy.charges.append({.id = generation->id,
            .date = generation->createdAt,
            .title = asset.filename(),
            .detail = generation->prompt,
            .model = generation->model,
            .provider = generation->provider,
            .projectID = asset.projectID,
            .mediaType = rawText(asset.type()),
            .usd = generation->estimatedCost,
            .credits = cost.credits,
            .basis = cost.basis,
            .note = u"Deleted from Trash. "_s + cost.note});
    }
}

bool holdsAny(const QList<QUuid> &list, const QSet<QUuid> &ids)
{
    return std::ranges::any_of(list, [&](const QUuid &id) { return ids.contains(id); });
}

// The items end here, so their sheets forget them. One that has too few left to compare goes as well.
void forgetOnSheets(Edit &edit, const Tables &tables, const QSet<QUuid> &items)
{
    QSet<QUuid> comparisons;
    for (const QUuid &id : items) {
        for (const Generation *generation : tables.generationIndex.of(id)) {
            const GenerationJob *job = tables.jobs.record(generation->jobID);
            if (job && job->comparisonID)
                comparisons.insert(*job->comparisonID);
        }
    }
    for (const ContactSheet *sheet : tables.contactSheets.rows()) {
        if (!(sheet->comparisonID && comparisons.contains(*sheet->comparisonID)) && !holdsAny(sheet->assetIDs, items)
            && !holdsAny(sheet->excludedAssetIDs, items))
            continue;
        const QList<QUuid> shown = listed(tables, *sheet);
        const qsizetype left = without(shown, items).size();
        if (isLive(sheet) && left < shown.size() && left < 2) {
            deleteSheet(edit, tables, *sheet);
            continue;
        }
        edit.set(sheet, &ContactSheet::assetIDs, without(sheet->assetIDs, items));
        edit.set(sheet, &ContactSheet::excludedAssetIDs, without(sheet->excludedAssetIDs, items));
    }
}

template<class Entry>
void takeOut(
    Edit &edit, const ClipSequence *sequence, QByteArray ClipSequence::*member, QList<Entry> entries, const QSet<QUuid> &items)
{
    if (entries.removeIf([&](const Entry &entry) { return items.contains(entry.assetID); }) > 0)
        edit.set(sequence, member, encodeJson(entries));
}

void takeOutOfSequences(Edit &edit, const Tables &tables, const QSet<QUuid> &items)
{
    for (const ClipSequence *sequence : tables.sequences.rows()) {
        if (isTrashed(sequence))
            continue;
        takeOut(edit, sequence, &ClipSequence::clipsData, sequence->clips(), items);
        takeOut(edit, sequence, &ClipSequence::soundsData, sequence->sounds(), items);
    }
}

void clearCovers(Edit &edit, const Tables &tables, const QSet<QUuid> &items)
{
    for (const Project *project : tables.projects.rows()) {
        if (project->coverAssetID && items.contains(*project->coverAssetID))
            edit.set(project, &Project::coverAssetID, std::nullopt);
    }
}

void removeWithGenerations(Edit &edit, const Tables &tables, const Asset &asset)
{
    const auto removeReferences = [&](const Generation &generation, const auto &isMeant) {
        for (const ReferenceAsset *reference : tables.generationReferences.of(generation.id)) {
            if (isMeant(*reference))
                edit.remove(reference);
        }
    };
    // What was made from the item is linked with it.
    for (const AssetRelationship *link : tables.childEdges.of(asset.id)) {
        for (const Generation *generation : tables.generationIndex.of(link->childAssetID))
            removeReferences(*generation, [&](const ReferenceAsset &reference) { return reference.assetID == asset.id; });
    }
    for (const Generation *generation : tables.generationIndex.of(asset.id)) {
        removeReferences(*generation, [](const ReferenceAsset &) { return true; });
        edit.remove(generation);
    }
    edit.remove(&asset);
}

// A deleted item keeps its place in the lineage for as long as that leads to an item that is still there.
void removeLooseLinks(Edit &edit, const Tables &tables, QList<QUuid> items)
{
    while (!items.isEmpty()) {
        const QUuid id = items.takeLast();
        const auto stands = [&](const AssetRelationship *link) { return tables.relationships.record(link->id) != nullptr; };
        if (tables.assets.record(id) || std::ranges::any_of(tables.childEdges.of(id), stands))
            continue;
        for (const AssetRelationship *link : tables.parentEdges.of(id)) {
            items.append(link->parentAssetID);
            edit.remove(link);
        }
    }
}

void deleteItems(Library &library, const QList<QUuid> &ids)
{
    refuseInUse(library, ids);
    const Tables &tables = library.tables();
    library.edit([&](Edit &edit) {
        const Rows<Asset> assets = stillTrashed(tables.assets, ids);
        QSet<QUuid> items;
        for (const Asset *asset : assets)
            items.insert(asset->id);
        forgetOnSheets(edit, tables, items);
        takeOutOfSequences(edit, tables, items);
        SavedReferences::forget(edit, tables, items);
        clearCovers(edit, tables, items);
        for (const Asset *asset : assets)
            removeWithGenerations(edit, tables, *asset);
        removeLooseLinks(edit, tables, items.values());
    });
    library.history().clear(); // its steps may name what is gone
}

// Costs count once: a charge doesn't while the generation of its id is still there.
QCoro::Task<> keepCharges(QPointer<LibraryStore> store, Legacy legacy)
{
    if (!store)
        throw Cancelled();
    ChargeLedger &ledger = store->extraCharges();
    ledger.remove(legacy.replaced);
    ledger.add(std::move(legacy.charges));
    if (!ledger.issue().isEmpty())
        ledger.persist();
    co_await ledger.written();
    if (!store)
        throw Cancelled();
    if (!ledger.issue().isEmpty())
        throw PeloraError(ledger.issue());
}

// Journal and ledger are on the disk before the records go. The files come last.
QCoro::Task<> deleteBatch(QPointer<LibraryStore> store, std::shared_ptr<Library> library, QList<QUuid> ids)
{
    Legacy legacy;
    for (qsizetype at = 0; at < ids.size(); at += mostAtOnce) {
        for (const Asset *asset : stillTrashed(library->tables().assets, ids.mid(at, mostAtOnce)))
            add(legacy, *library, *asset);
        co_await pause(0ms);
    }
    const QFuture<void> staging =
        onWorker([workspace = library->workspace(), files = legacy.files] { PurgeJournal(workspace).stagePurge(files); });
    co_await staging;
    co_await library->durable(); // or the ledger might count what a power failure takes back
    co_await keepCharges(store, legacy);
    for (qsizetype at = 0; at < ids.size(); at += mostAtOnce) {
        deleteItems(*library, ids.mid(at, mostAtOnce));
        co_await pause(0ms);
    }
}

// Returns why files are left, or an empty text. The next time tries again.
QCoro::Task<QString> purgeFiles(std::shared_ptr<Library> library)
{
    try {
        co_await library->purgeFiles();
    } catch (const PeloraError &error) {
        co_return error.message();
    }
    co_return QString();
}

} // namespace

void deleteSheet(Edit &edit, const Tables &tables, const ContactSheet &sheet)
{
    if (sheet.comparisonID) {
        for (const GenerationJob *job : tables.comparisonIndex.of(*sheet.comparisonID))
            edit.set(job, &GenerationJob::sheetDeleted, true);
    }
    edit.remove(&sheet);
}

QCoro::Task<int> Trash::emptyTrash()
{
    if (m_store.hasLongWork())
        throw PeloraError(u"Wait for current work to finish before emptying Trash."_s);
    const std::shared_ptr<Library> library = m_store.library();
    if (!library)
        throw PeloraError(u"Workspace unavailable."_s);
    library->requireNoBackup();
    const QPointer<LibraryStore> store(&m_store);
    const auto running = m_store.begin(LibraryStore::Work::Local);
    // What moves files, Undo too, comes before all of this or after it.
    const std::shared_ptr<void> hold = co_await library->holdFiles();

    const Tables &tables = library->tables();
    const QList<QUuid> items = trashed(tables.assets);
    const QList<QUuid> sheets = trashed(tables.contactSheets);
    const QList<QUuid> sequences = trashed(tables.sequences);
    refuseInUse(*library, items);
    // On a full disk the files of an earlier time, and of the first few items, make room for deleting the others.
    QString leftFiles = co_await purgeFiles(library);
    qsizetype size = mostAtOnce;
    for (qsizetype at = 0; at < items.size(); at += std::exchange(size, std::min(4 * size, largestBatch))) {
        std::exception_ptr failure;
        try {
            co_await deleteBatch(store, library, items.mid(at, size));
        } catch (const PeloraError &) {
            failure = std::current_exception();
        }
        leftFiles = co_await purgeFiles(library);
        if (failure)
            std::rethrow_exception(failure);
    }
    if (!sheets.isEmpty() || !sequences.isEmpty()) {
        library->edit([&](Edit &edit) {
            for (const ContactSheet *sheet : stillTrashed(tables.contactSheets, sheets))
                deleteSheet(edit, tables, *sheet);
            for (const ClipSequence *sequence : stillTrashed(tables.sequences, sequences))
                edit.remove(sequence);
        });
        library->history().clear();
    }
    if (!leftFiles.isEmpty())
        throw PeloraError(leftFiles);
    co_return int(items.size());
}
