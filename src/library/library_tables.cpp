#include "library/library_tables.h"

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
    , assets({&Asset::createdAt, true})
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
    , shotJobs([](const GenerationJob &row) { return keyIf(row.storyShot); })
    , jobs({&GenerationJob::createdAt, true}, {&comparisonIndex, &activeIndex, &shotJobs})
    , savedReferenceIndex(imagesOf)
    , savedReferences({&SavedReference::updatedAt, true}, {&savedReferenceIndex})
    , contactSheetIndex(sourcesOf)
    , contactSheets({&ContactSheet::createdAt, true}, {&contactSheetIndex})
    , sequences({&ClipSequence::updatedAt, true})
{
}

Tables::~Tables() = default;

QHash<QString, Rows<Asset>> Tables::assetsAt(const QStringList &paths) const
{
    QHash<QString, Rows<Asset>> found;
    for (const QString &path : paths) {
        if (!path.isEmpty())
            found.insert(path, {});
    }
    if (found.isEmpty())
        return found;
    for (const Asset *asset : assets.where<&Asset::localFilePath>([&](const QString &path) { return found.contains(path); }))
        found[asset->localFilePath].append(asset);
    return found;
}

std::array<AnyTable *, 9> Tables::all()
{
    return {&projects, &assets, &generations, &relationships, &references, &jobs, &savedReferences, &contactSheets, &sequences};
}
