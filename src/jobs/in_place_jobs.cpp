#include "jobs/in_place_jobs.h"

#include "jobs/job_record.h"
#include "providers/fal_catalog.h"
#include "store/library_store.h"

InPlaceJobs::InPlaceJobs(const Shell &shell)
    : m_shell(shell)
{
    connect(&shell.store, &LibraryStore::workChanged, this, &InPlaceJobs::update);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &InPlaceJobs::update);
    connect(&shell.catalog, &FalCatalog::changed, this, &InPlaceJobs::update);
}

std::optional<InPlaceJobs::Work> InPlaceJobs::inPlaceWork(const QUuid &assetID) const
{
    const auto work = m_work.constFind(assetID);
    const Asset *asset = work == m_work.cend() ? nullptr : m_shell.store.tables().assets.record(assetID);
    return isLive(asset) ? std::optional(*work) : std::nullopt;
}

void InPlaceJobs::update()
{
    const QHash<QUuid, std::optional<GenerationRequest>> known = std::exchange(m_requests, {});
    const QHash<QUuid, Work> before = std::exchange(m_work, {});
    for (const GenerationJob *job : m_shell.store.tables().activeJobs()) {
        const auto found = known.constFind(job->id);
        const auto request = found == known.cend() ? requestOf(m_shell.store.requireLibrary(), *job) : *found;
        m_requests.insert(job->id, request);
        if (request && !m_shell.store.salvaging().contains(job->id))
            add(*job, *request);
    }
    if (m_work != before)
        Q_EMIT changed();
}

void InPlaceJobs::add(const GenerationJob &job, const GenerationRequest &request)
{
    if (request.count != 1 || request.comparisonID)
        return;
    const Tables &tables = m_shell.store.tables();
    Rows<Asset> candidates = clipsOfFirstFrame(tables, request);
    for (const QUuid &id : {request.layUnder.value_or(QUuid()), request.referenceIDs.value(0)}) {
        if (const Asset *asset = tables.assets.record(id))
            candidates.append(asset);
    }
    for (const Asset *asset : std::as_const(candidates)) {
        const auto kind = workKind(tables, m_shell.catalog, request, *asset);
        if (kind && !m_work.contains(asset->id))
            m_work.insert(asset->id, {job.id, *kind});
    }
}
