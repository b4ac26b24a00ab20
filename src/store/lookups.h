#pragma once

#include "library/library.h"

#include <QSet>
#include <QUrl>

struct GenerationRequest;

// What views and operations ask of the records, beyond what the tables and their indexes answer. What isn't there is left out.

Rows<Asset> assets(const Tables &tables, const QSet<QUuid> &ids);                    // newest first, also those in the Trash
Rows<Asset> outputs(const Tables &tables, const GenerationJob &job);                 // sorted by file name
QList<QUuid> outputIDs(const Tables &tables, const QUuid &jobID);                    // the same
Rows<GenerationJob> comparisonJobs(const Tables &tables, const QUuid &comparisonID); // in the order of the comparison's models
QList<QUuid> comparisonOutputs(const Tables &tables, const QUuid &comparisonID);     // what they made, in the same order
Rows<ReferenceAsset> references(const Tables &tables, const Generation &generation); // in the order they were sent

// The assets of a sheet: what its jobs made, then those chosen by hand. One may come twice, and some may be in the Trash.
QList<QUuid> listed(const Tables &tables, const ContactSheet &sheet);
QList<QUuid> shown(const Tables &tables, const ContactSheet &sheet); // the same without those in the Trash, each once
// Whether the Trash has left a sheet less than two items to compare, and no job may still add one.
bool isHidden(const Tables &tables, const ContactSheet &sheet);

// The sheets, also those in the Trash, and the saved references that list any of the assets.
Rows<ContactSheet> contactSheets(const Tables &tables, const QSet<QUuid> &assetIDs);
Rows<SavedReference> savedReferences(const Tables &tables, const QSet<QUuid> &assetIDs);

QList<QUuid> without(QList<QUuid> list, const QSet<QUuid> &ids);

// The addresses of an item's files, for views. They are empty when a record from elsewhere names a place outside the workspace.
QUrl url(const Library &library, const Asset &asset);
QUrl thumbnailURL(const Library &library, const Asset &asset);

// The folder of a project's files, or of those without a project. A record from elsewhere may name any path.
QString mediaFolder(const Tables &tables, const std::optional<QUuid> &projectID);
// Where the thumbnail of an item belongs in such a folder.
QString thumbnailPath(const QString &folder, const QUuid &assetID);

// The entries of a menu of projects: `choice(title, projectID)` makes one for what stands outside of all projects, and then one
// for each project, the oldest first.
enum class Archived { listed, leftOut };
template<class Make>
auto projectChoices(const Tables &tables, const QString &outside, Archived archived, Make choice)
{
    QList choices{choice(outside, std::optional<QUuid>())};
    for (const Project *project : tables.projects.rows()) {
        if (archived == Archived::listed || !project->archived)
            choices.append(choice(project->name, std::optional(project->id)));
    }
    return choices;
}

// The row of an id; throws PeloraError if it is gone, as it may be after work has waited.
template<class Record>
const Record *required(const RecordTable<Record> &table, const QUuid &id)
{
    if (const Record *record = table.record(id))
        return record;
    throw PeloraError(u"This item is no longer in the library."_s);
}

// The request that made an item, to make it again; none for media from outside.
std::optional<GenerationRequest> request(const Library &library, const Asset &asset);

// Whether a job that is queued or running sends one of these assets to its model.
bool isReferenceInUse(const Library &library, const QList<QUuid> &assetIDs);
