#include "library/library_tables.h"

Tables::Tables()
    : projects({&Project::createdAt})
    , assets({&Asset::createdAt, true})
    , generationIndex([](const Generation &row) { return std::optional(row.assetID); })
    , jobGenerations([](const Generation &row) { return row.isCopy() ? std::nullopt : std::optional(row.jobID); })
    , generations({}, {&generationIndex, &jobGenerations})
    , parentEdges([](const AssetRelationship &row) { return std::optional(row.childAssetID); })
    , childEdges([](const AssetRelationship &row) { return std::optional(row.parentAssetID); })
    , relationships({}, {&parentEdges, &childEdges})
    , generationReferences([](const ReferenceAsset &row) { return std::optional(row.generationID); })
    , references({}, {&generationReferences})
    , comparisonIndex([](const GenerationJob &row) { return row.comparisonID; })
    , activeIndex([](const GenerationJob &row) { return row.isActive() ? std::optional(QUuid()) : std::nullopt; })
    , jobs({&GenerationJob::createdAt, true}, {&comparisonIndex, &activeIndex})
    , savedReferences({&SavedReference::updatedAt, true})
    , contactSheets({&ContactSheet::createdAt, true})
    , sequences({&ClipSequence::updatedAt, true})
{
}

Tables::~Tables() = default;

std::array<AnyTable *, 9> Tables::all()
{
    return {&projects, &assets, &generations, &relationships, &references, &jobs, &savedReferences, &contactSheets, &sequences};
}
