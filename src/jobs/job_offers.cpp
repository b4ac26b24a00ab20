#include "jobs/job_offers.h"

#include "providers/result_recovery.h"
#include "store/library_store.h"

JobOffer jobOffer(const LibraryStore &store, const GenerationJob &job, bool isKept)
{
    const bool hasStopped = !job.isActive() && !store.salvaging().contains(job.id);
    if (!hasStopped || job.remoteState() == RemoteState::saved || store.tables().jobGenerations.first(job.id))
        return JobOffer::none;
    return isKept ? JobOffer::save : JobOffer::retry;
}

QString titleOf(JobOffer offer)
{
    switch (offer) {
    case JobOffer::none:
        break;
    case JobOffer::retry:
        return u"Retry"_s;
    case JobOffer::save:
        return u"Save Result"_s;
    }
    return {};
}

JobOffers::JobOffers(LibraryStore &store)
    : m_store(store)
{
    m_worker.setMaxThreadCount(1);
    store.addReader([this](const Library &library) -> std::function<void()> {
        return [this, kept = ResultRecovery::keptIn(library.workspace())] { m_kept = {kept.begin(), kept.end()}; };
    });
}

JobOffer JobOffers::of(const GenerationJob &job) const
{
    return jobOffer(m_store, job, m_kept.contains(job.id));
}

QCoro::Task<> JobOffers::lookAgain(QUuid jobID)
{
    const std::weak_ptr<Library> library = m_store.library();
    const QFuture<bool> looking = onWorker(
        [recovery = ResultRecovery(m_store.requireLibrary().workspace(), jobID)] { return recovery.exists(); }, &m_worker);
    try {
        const bool isKept = co_await m_whileAlive(looking);
        if (library.lock() != m_store.library())
            co_return;
        if (isKept)
            m_kept.insert(jobID);
        else
            m_kept.remove(jobID);
    } catch (const PeloraError &error) {
        qWarning("%s", error.what()); // what was known of it still holds
    }
    Q_EMIT changed(jobID);
}
