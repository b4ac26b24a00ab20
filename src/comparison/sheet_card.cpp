/*
 * Puts together the card that stands for a contact sheet in the browser. Model IDs are gathered
 * from the jobs of its comparison, if it has one, and then from the items it shows; they are
 * cleaned up as one list before the catalog names them. The jobs also decide whether the card is
 * marked as generating or as needing attention. Nothing is kept between calls.
 */
#include "comparison/sheet_card.h"

#include "jobs/job_record.h"
#include "providers/fal_catalog.h"
#include "store/lookups.h"
#include "store/place.h"
#include "store/place_lookups.h"
#include "ui/isolated.h"

#include <algorithm>

// What was asked of a job names the model also before, and after, there are outputs.
static QString modelOf(const Library &library, const GenerationJob &job)
{
    if (const Generation *generation = library.tables().jobGenerations.first(job.id))
        return generation->model;
    // A job without a request either yields an empty string, which sheetCard() takes out again.
    const auto request = requestOf(library, job);
    return request ? request->model : QString();
}

SavedCard sheetCard(const Library &library, const FalCatalog &catalog, const ContactSheet &sheet)
{
    SavedCard card{.id = sheet.id,
        .kind = u"CONTACT SHEET"_s,
        .symbol = u"rectangle.split.2x2"_s,
        .title = sheet.title,
        .date = dateText(sheet.createdAt, u"MMMdjm"_s),
        .trashed = isTrashed(&sheet)};
    const Tables &tables = library.tables();
    QStringList modelIDs;
    if (sheet.comparisonID) {
        const Rows<GenerationJob> jobs = comparisonJobs(tables, *sheet.comparisonID);
        for (const GenerationJob *job : jobs)
            modelIDs.append(modelOf(library, *job));
        card.generating = std::ranges::any_of(jobs, &GenerationJob::isActive);
        // Attention waits until no job is active. Of 4 jobs with 3 completed, the card is
        // generating while the last one is active, and needs attention if that one ends in any
        // other way than completed. Without jobs neither is set.
        card.needsAttention =
            !card.generating && !std::ranges::all_of(jobs, [](auto *job) { return job->status == JobStatus::completed; });
    }
    for (const QUuid &assetID : shown(tables, sheet)) {
        // Dereferenced unchecked: this relies on shown() naming only items that have a record.
        const Asset &asset = *tables.assets.record(assetID);
        card.pictures.append(thumbnailURL(library, asset));
        card.types.append(rawText(asset.type()));
        if (const Generation *generation = tables.generationIndex.first(assetID))
            modelIDs.append(generation->model);
    }
    modelIDs.removeAll(QString());
    // A model often comes twice, from a job and from its output. The first mention stays, so the
    // models of the comparison lead in the order of its jobs.
    modelIDs.removeDuplicates();
    QStringList names;
    for (const QString &model : std::as_const(modelIDs))
        names.append(catalog.displayName(model));
    card.size = u"%1 outputs"_s.arg(card.pictures.size());
    card.details = {names.isEmpty() ? u"Imported media"_s : names.join(u" · "_s),
        isolated(placeName(tables, sheet.projectID)) + u" · "_s + card.size};
    return card;
}
