#include "library/library_tables.h"

#include <bit>

// Two hashes of a path, which take the place of an id.
static QUuid placeKey(const QString &path)
{
    return std::bit_cast<QUuid>(std::array{qHash(path, 1), qHash(path, 2)});
}

static IndexKeys keyIf(const std::optional<QUuid> &id)
{
    return id ? IndexKeys{*id} : IndexKeys();
}

static void addOnce(IndexKeys &keys, const QList<QUuid> &ids)
{
    for (const QUuid &id : ids) {
        if (!keys.contains(id))
            keys.append(id);
    }
}

static IndexKeys imagesOf(const SavedReference &reference)
{
    IndexKeys keys;
    addOnce(keys, reference.assetIDs);
    return keys;
}

static IndexKeys sourcesOf(const ContactSheet &sheet)
{
    IndexKeys keys = keyIf(sheet.comparisonID);
    addOnce(keys, sheet.assetIDs);
    return keys;
}

Tables::Tables()
    : projects({&Project::createdAt})
    , placeIndex([](const Asset &row) { return IndexKeys{placeKey(row.localFilePath)}; })
    , assets({&Asset::createdAt, true}, {&placeIndex})
    , generationIndex([](const Generation &row) { return IndexKeys{row.assetID}; })
    , jobGenerations([](const Generation &row) { return row.isCopy() ? IndexKeys() : IndexKeys{row.jobID}; })
    , generations({}, {&generationIndex, &jobGenerations})
    , parentEdges([](const AssetRelationship &row) { return IndexKeys{row.childAssetID}; })
    , childEdges([](const AssetRelationship &row) { return IndexKeys{row.parentAssetID}; })
    , relationships({}, {&parentEdges, &childEdges})
    , generationReferences([](const ReferenceAsset &row) { return IndexKeys{row.generationID}; })
    , references({}, {&generationReferences})
    , comparisonIndex([](const GenerationJob &row) { return keyIf(row.comparisonID); })
    , activeIndex([](const GenerationJob &row) { return row.isActive() ? IndexKeys{QUuid()} : IndexKeys(); })
    , jobs({&GenerationJob::createdAt, true}, {&comparisonIndex, &activeIndex})
    , savedReferenceIndex(imagesOf)
    , savedReferences({&SavedReference::updatedAt, true}, {&savedReferenceIndex})
    , contactSheetIndex(sourcesOf)
    , contactSheets({&ContactSheet::createdAt, true}, {&contactSheetIndex})
    , sequences({&ClipSequence::updatedAt, true})
{
}

Tables::~Tables() = default;

Rows<Asset> Tables::assetsAt(const QString &path) const
{
    Rows<Asset> found = placeIndex.of(placeKey(path));
    found.removeIf([&](const Asset *asset) { return asset->localFilePath != path; });
    return found;
}

std::array<AnyTable *, 9> Tables::all()
{
    return {&projects, &assets, &generations, &relationships, &references, &jobs, &savedReferences, &contactSheets, &sequences};
}
