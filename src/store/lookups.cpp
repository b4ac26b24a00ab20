#include "store/lookups.h"

#include "base/json.h"
#include "model/request.h"

#include <algorithm>

Rows<Asset> assets(const Tables &tables, const QSet<QUuid> &ids)
{
    Rows<Asset> found;
    for (const QUuid &id : ids) {
        if (const Asset *asset = tables.assets.record(id))
            found.append(asset);
    }
    std::sort(found.begin(), found.end(), [](const Asset *a, const Asset *b) {
        return a->createdAt != b->createdAt ? a->createdAt > b->createdAt : a->localFilePath < b->localFilePath;
    });
    return found;
}

QList<QUuid> outputIDs(const Tables &tables, const QUuid &jobID)
{
    std::vector<std::pair<QString, QUuid>> made; // with the names of their files
    tables.jobGenerations.each<&Generation::assetID>(jobID, [&](const QUuid &id) {
        tables.assets.look<&Asset::localFilePath>(
            id, [&](const QString &path) { made.emplace_back(path.section(u'/', -1), id); });
    });
    std::ranges::stable_sort(made, [](const auto &a, const auto &b) { return compareNaturally(a.first, b.first) < 0; });
    QList<QUuid> ids;
    for (const auto &[name, id] : made)
        ids.append(id);
    return ids;
}

Rows<Asset> outputs(const Tables &tables, const GenerationJob &job)
{
    Rows<Asset> made;
    for (const QUuid &id : outputIDs(tables, job.id))
        made.append(tables.assets.record(id));
    return made;
}

Rows<GenerationJob> comparisonJobs(const Tables &tables, const QUuid &comparisonID)
{
    Rows<GenerationJob> jobs = tables.comparisonIndex.of(comparisonID);
    std::stable_sort(jobs.begin(), jobs.end(), [](const GenerationJob *a, const GenerationJob *b) {
        return a->comparisonOrder.value_or(0) < b->comparisonOrder.value_or(0);
    });
    return jobs;
}

Rows<ReferenceAsset> references(const Tables &tables, const Generation &generation)
{
    Rows<ReferenceAsset> sent = tables.generationReferences.of(generation.id);
    std::stable_sort(
        sent.begin(), sent.end(), [](const ReferenceAsset *a, const ReferenceAsset *b) { return a->position < b->position; });
    return sent;
}

QList<QUuid> comparisonOutputs(const Tables &tables, const QUuid &comparisonID)
{
    QList<QUuid> ids;
    for (const GenerationJob *job : comparisonJobs(tables, comparisonID)) {
        for (const Asset *asset : outputs(tables, *job))
            ids.append(asset->id);
    }
    return ids;
}

QList<QUuid> listed(const Tables &tables, const ContactSheet &sheet)
{
    QList<QUuid> ids = sheet.comparisonID ? comparisonOutputs(tables, *sheet.comparisonID) : QList<QUuid>();
    ids += sheet.assetIDs;
    ids.removeIf([&](const QUuid &id) { return sheet.excludedAssetIDs.contains(id); });
    return ids;
}

QList<QUuid> shown(const Tables &tables, const ContactSheet &sheet)
{
    QList<QUuid> ids;
    for (const QUuid &id : listed(tables, sheet)) {
        const Asset *asset = tables.assets.record(id);
        if (isLive(asset) && !ids.contains(id))
            ids.append(id);
    }
    return ids;
}

bool isHidden(const Tables &tables, const ContactSheet &sheet)
{
    if (listed(tables, sheet).size() < 2 || shown(tables, sheet).size() >= 2)
        return false;
    const Rows<GenerationJob> jobs = sheet.comparisonID ? comparisonJobs(tables, *sheet.comparisonID) : Rows<GenerationJob>();
    return std::all_of(jobs.begin(), jobs.end(), [](const GenerationJob *job) { return job->status == JobStatus::completed; });
}

QList<QUuid> without(QList<QUuid> list, const QSet<QUuid> &ids)
{
    list.removeIf([&](const QUuid &id) { return ids.contains(id); });
    return list;
}

Rows<ContactSheet> contactSheets(const Tables &tables, const QSet<QUuid> &assetIDs)
{
    QSet<const ContactSheet *> candidates;
    const auto add = [&](const QUuid &source) {
        for (const ContactSheet *sheet : tables.contactSheetIndex.of(source))
            candidates.insert(sheet);
    };
    for (const QUuid &id : assetIDs) {
        add(id);
        for (const Generation *generation : tables.generationIndex.of(id)) {
            if (const GenerationJob *job = tables.jobs.record(generation->jobID); job && job->comparisonID)
                add(*job->comparisonID);
        }
    }
    Rows<ContactSheet> found;
    for (const ContactSheet *sheet : std::as_const(candidates)) {
        const QList<QUuid> ids = listed(tables, *sheet);
        if (std::any_of(ids.begin(), ids.end(), [&](const QUuid &id) { return assetIDs.contains(id); }))
            found.append(sheet);
    }
    return found;
}

Rows<SavedReference> savedReferences(const Tables &tables, const QSet<QUuid> &assetIDs)
{
    QSet<const SavedReference *> found;
    for (const QUuid &id : assetIDs) {
        for (const SavedReference *reference : tables.savedReferenceIndex.of(id))
            found.insert(reference);
    }
    return found.values();
}

static QUrl urlOf(const Library &library, const QString &path)
{
    try {
        return QUrl::fromLocalFile(library.workspace().absolute(path));
    } catch (const PeloraError &) {
        return {};
    }
}

QUrl url(const Library &library, const Asset &asset)
{
    return urlOf(library, asset.localFilePath);
}

QUrl thumbnailURL(const Library &library, const Asset &asset)
{
    return asset.thumbnailFilePath ? urlOf(library, *asset.thumbnailFilePath) : QUrl();
}

QString mediaFolder(const Tables &tables, const std::optional<QUuid> &projectID)
{
    const Project *project = projectID ? tables.projects.record(*projectID) : nullptr;
    return project ? project->rootFolder : u"Inbox"_s;
}

QString thumbnailPath(const QString &folder, const QUuid &assetID)
{
    return folder + u"/thumbnails/"_s + uuidText(assetID) + u".jpg"_s;
}

std::optional<GenerationRequest> request(const Library &library, const Asset &asset)
{
    const Tables &tables = library.tables();
    const Generation *generation = tables.generationIndex.first(asset.id);
    if (!generation || generation->isImported())
        return std::nullopt;
    if (const auto recipe = GenerationRequest::fromRecipe(library.read(generation, &Generation::recipeData)))
        return recipe;
    const GenerationJob *job = tables.jobs.record(generation->jobID);
    return job ? GenerationRequest::fromRecipe(library.read(job, &GenerationJob::requestData)) : std::nullopt;
}

bool isReferenceInUse(const Library &library, const QList<QUuid> &assetIDs)
{
    const Rows<GenerationJob> active = library.tables().activeJobs();
    return std::any_of(active.begin(), active.end(), [&](const GenerationJob *job) {
        const auto request = decodeJsonIfValid<GenerationRequest>(library.read(job, &GenerationJob::requestData));
        return request
            && std::any_of(assetIDs.begin(), assetIDs.end(), [&](const QUuid &id) { return request->referenceIDs.contains(id); });
    });
}
