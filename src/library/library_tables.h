#pragma once

#include "library/record_table.h"

#include <array>

// The nine tables of a library, with their orders and indexes. The Trash is in them too.
struct Tables {
    // Not inline: every file that made or ended a Tables would compile all nine again.
    Tables();
    ~Tables();

    RecordTable<Project> projects;
    RecordTable<Asset> assets;

    Index<Generation> generationIndex; // by the asset that it made
    Index<Generation> jobGenerations;  // by their job, without copies
    RecordTable<Generation> generations;

    Index<AssetRelationship> parentEdges; // by the child
    Index<AssetRelationship> childEdges;  // by the parent
    RecordTable<AssetRelationship> relationships;

    Index<ReferenceAsset> generationReferences;
    RecordTable<ReferenceAsset> references;

    Index<GenerationJob> comparisonIndex;
    Index<GenerationJob> activeIndex;
    RecordTable<GenerationJob> jobs;
    Rows<GenerationJob> activeJobs() const { return activeIndex.of(QUuid()); }

    RecordTable<SavedReference> savedReferences;
    RecordTable<ContactSheet> contactSheets;
    RecordTable<ClipSequence> sequences;

    std::array<AnyTable *, 9> all();

    template<class Record>
    RecordTable<Record> &of()
    {
        return std::get<RecordTable<Record> &>(
            std::tie(projects, assets, generations, relationships, references, jobs, savedReferences, contactSheets, sequences));
    }
};
