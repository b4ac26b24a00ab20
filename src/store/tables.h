/*
 * Holds a library's records, one table for each type, together with the indexes that find rows by
 * a field other than their own ID. A table is built with the addresses of its indexes, so these
 * are declared before it and outlive it. Code that works on any table goes through `all`, code
 * that knows the record type through `of`.
 */
#pragma once

#include "store/table.h"

#include <array>

// The nine tables of a library, with their orders and indexes. The Trash is in them too.
struct Tables {
    RecordTable<Project> projects{{&Project::createdAt}};

    RecordTable<Asset> assets{{&Asset::createdAt, true}};

    Index<Generation> generationIndex{[](const Generation &row) { return std::optional(row.assetID); }}; // by its asset
    // Copies get no key, so looking up a job doesn't find them.
    Index<Generation> jobGenerations{
        [](const Generation &row) { return row.isCopy() ? std::nullopt : std::optional(row.jobID); }};
    RecordTable<Generation> generations{{}, {&generationIndex, &jobGenerations}};

    // Named after what a lookup finds: `parentEdges.of(x)` takes x as the child and gives the
    // links to its parents.
    Index<AssetRelationship> parentEdges{[](const AssetRelationship &row) { return std::optional(row.childAssetID); }};
    Index<AssetRelationship> childEdges{[](const AssetRelationship &row) { return std::optional(row.parentAssetID); }};
    RecordTable<AssetRelationship> relationships{{}, {&parentEdges, &childEdges}};

    Index<ReferenceAsset> generationReferences{[](const ReferenceAsset &row) { return std::optional(row.generationID); }};
    RecordTable<ReferenceAsset> references{{}, {&generationReferences}};

    Index<GenerationJob> comparisonIndex{[](const GenerationJob &row) { return row.comparisonID; }};
    // Active jobs share the null ID as their key and the others have none: with 3 active jobs
    // among 500, one lookup gives those 3.
    Index<GenerationJob> activeIndex{
        [](const GenerationJob &row) { return row.isActive() ? std::optional(QUuid()) : std::nullopt; }};
    RecordTable<GenerationJob> jobs{{&GenerationJob::createdAt, true}, {&comparisonIndex, &activeIndex}};
    Rows<GenerationJob> activeJobs() const { return activeIndex.of(QUuid()); }

    RecordTable<SavedReference> savedReferences{{&SavedReference::updatedAt, true}};
    RecordTable<ContactSheet> contactSheets{{&ContactSheet::createdAt, true}};
    RecordTable<ClipSequence> sequences{{&ClipSequence::updatedAt, true}};

    // A new table belongs here, with a larger array size, and in the list in `of`.
    std::array<AnyTable *, 9> all()
    {
        return {
            &projects, &assets, &generations, &relationships, &references, &jobs, &savedReferences, &contactSheets, &sequences};
    }

    template<class Record>
    RecordTable<Record> &of()
    {
        // Picks by type, which compiles only while no two tables hold the same record type.
        return std::get<RecordTable<Record> &>(
            std::tie(projects, assets, generations, relationships, references, jobs, savedReferences, contactSheets, sequences));
    }
};
