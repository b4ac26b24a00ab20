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
    // Those whose file has one of these paths in the workspace. It looks at every asset, so ask for all paths at once.
    QHash<QString, Rows<Asset>> assetsAt(const QStringList &paths) const;

    Index<Generation> generationIndex; // generations by the asset that they made
    Index<Generation> jobGenerations;  // generations by their job, without copies
    RecordTable<Generation> generations;

    Index<AssetRelationship> parentEdges; // links by their child
    Index<AssetRelationship> childEdges;  // links by their parent
    RecordTable<AssetRelationship> relationships;

    Index<ReferenceAsset> generationReferences;
    RecordTable<ReferenceAsset> references;

    Index<GenerationJob> comparisonIndex;
    Index<GenerationJob> activeIndex;
    Index<GenerationJob> shotJobs; // jobs by the shot of a storyboard for which they are
    RecordTable<GenerationJob> jobs;
    Rows<GenerationJob> activeJobs() const { return activeIndex.of(QUuid()); }

    Index<SavedReference> savedReferenceIndex; // saved references by their images
    RecordTable<SavedReference> savedReferences;
    Index<ContactSheet> contactSheetIndex; // sheets by their comparison, and by the assets that were chosen for them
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
