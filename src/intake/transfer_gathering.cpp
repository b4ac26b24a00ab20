/*
 * Walks from the given ids to parents and references until no new id turns up, copying the rows
 * that belong to each item. The walk reads the tables in steps with pauses between them; sorting
 * the items and choosing the links then run on a worker, which uses just the copies. `reached`
 * ties the two parts together: it ends cycles and repeats during the walk, and tells afterwards
 * which links have their parent.
 */
#include "intake/transfer_gathering.h"

#include "base/task.h"
#include "intake/item_history.h"
#include "model/generation_details.h"

#include <QElapsedTimer>

#include <algorithm>
#include <map>

using namespace std::chrono_literals;

namespace {

Transfer::Item itemOf(const Library &library, const Asset &asset)
{
    Transfer::Item item{.asset = asset, .generations = generationsOf(library, asset)};
    for (const Generation &generation : std::as_const(item.generations)) {
        for (const ReferenceAsset *reference : library.tables().generationReferences.of(generation.id))
            item.references.append(*reference);
    }
    return item;
}

// Some are only in the parameters, and some only in rows of their own.
QList<QUuid> referencesOf(const Transfer::Item &item)
{
    QList<QUuid> ids;
    for (const Generation &generation : item.generations) {
        const GenerationDetails details(*generation.parametersJSON.unsaved(), generation.prompt);
        for (const ReferenceBinding &binding : details.referenceDetails)
            ids.append(binding.assetID);
    }
    for (const ReferenceAsset &reference : item.references)
        ids.append(reference.assetID);
    // May hold the same id more than once; the walk drops repeats.
    return ids;
}

} // namespace

QCoro::Task<Transfer> gatherTransfer(
    std::shared_ptr<Library> library, QList<QUuid> assetIDs, QMap<QUuid, SavedAnalysis> reviews, std::stop_token stop)
{
    constexpr qint64 longestStep = 5; // ms
    const Tables &tables = library->tables();
    Transfer transfer{.workspace = library->workspace(), .items = {}, .links = {}};
    transfer.library = library;
    QSet<QUuid> reached;                       // also what is gone
    std::map<qint64, AssetRelationship> links; // by their place in the table
    QElapsedTimer step;
    step.start();
    while (!assetIDs.isEmpty()) {
        if (step.elapsed() >= longestStep) {
            co_await pause(0ms, stop);
            step.start();
        }
        const QUuid id = assetIDs.takeLast();
        if (reached.contains(id))
            continue;
        reached.insert(id);
        // Pointers to rows, so they are used up before the next pause, during which the tables may
        // change.
        const Rows<AssetRelationship> parents = tables.parentEdges.of(id);
        for (const AssetRelationship *link : parents)
            links.emplace(RecordTable<AssetRelationship>::rowOf(link)->number, *link);
        const Asset *asset = tables.assets.record(id);
        // The links of a missing item were taken above, but its parents aren't followed: such a
        // link stays if its parent is reached in another way.
        if (!asset)
            continue;
        for (const AssetRelationship *link : parents)
            assetIDs.append(link->parentAssetID);
        Transfer::Item item = itemOf(*library, *asset);
        assetIDs += referencesOf(item);
        if (const auto review = reviews.constFind(id); review != reviews.cend())
            item.review = *review;
        transfer.items.append(std::move(item));
    }

    auto finish = [transfer = std::move(transfer), reached = std::move(reached), links = std::move(links)]() mutable {
        // Newest first; items of the same date keep the order in which the walk found them.
        std::ranges::stable_sort(transfer.items, std::greater(), [](const Transfer::Item &item) { return item.asset.createdAt; });
        for (const auto &[place, link] : links) {
            if (reached.contains(link.parentAssetID)) // it may not be for a child that is gone
                transfer.links.append(link);
        }
        // A plain return of a captured variable would copy it, not move it.
        return std::move(transfer);
    };
    const QFuture<Transfer> finishing = onWorker(std::move(finish));
    co_return co_await finishing;
}
