#include "jobs/cancelled_jobs.h"

#include "billing/payment.h"

static constexpr QLatin1String heldDetail(
    "Cancelled here. The model had already started; its credits are held until it stops or finishes.");
static constexpr QLatin1String chargedDetail("Cancelled here, but the model had already finished the work, so it was charged.");
static constexpr QLatin1String completed("completed"), failed("failed");
static constexpr int mostLooks = 40;
static constexpr double settledForSeconds = 7 * 86'400;

static bool isUnderWay(const QString &state)
{
    return state == u"queued" || state == u"running";
}

CancelledJobs::CancelledJobs(LibraryStore &store, Payment &payment, const JobTasks &tasks)
    : m_store(store)
    , m_payment(payment)
    , m_tasks(tasks)
{
}

QCoro::Task<QString> CancelledJobs::stopRemote(JobRecord job)
{
    try {
        const std::optional<RemoteHandle> remote = job.remote();
        if (!remote || job.remoteState() == RemoteState::saved)
            co_return {};
        if (job.paysWithCredits())
            co_return co_await m_whileAlive(cancelCreditsOperation(job, remote->requestID));
        co_await m_whileAlive(cancelRemote(job, *remote));
    } catch (const std::exception &) {
        // The next opening of the workspace asks the gateway again.
    }
    co_return {};
}

QCoro::Task<QString> CancelledJobs::cancelCreditsOperation(JobRecord job, QString operationID)
{
    QString state = failed;
    if (job.remoteState() == RemoteState::paid)
        state = completed;
    else if (job.remoteState() != RemoteState::ended)
        state = co_await m_whileAlive(m_payment.gateway().cancelCredits(operationID));
    note(job, state);
    co_return state;
}

QCoro::Task<> CancelledJobs::cancelRemote(JobRecord job, RemoteHandle handle)
{
    if (job.remoteState() == RemoteState::ended)
        co_return;
    try {
        CancelOutcome outcome = CancelOutcome::TooLate;
        if (job.remoteState() != RemoteState::paid) {
            const std::optional<QString> key = m_payment.billing().key(ProviderID::fal);
            if (!key)
                co_return;
            outcome = co_await m_whileAlive(m_payment.providers().provider(ProviderID::fal).cancelJob(handle, *key));
        }
        const bool accepted = outcome == CancelOutcome::Accepted;
        job.setRemoteState(accepted ? RemoteState::ended : RemoteState::paid);
        job.set(&GenerationJob::detail, accepted ? u"Cancellation requested from provider"_s : QString(chargedDetail));
    } catch (const PeloraError &error) {
        job.set(&GenerationJob::detail, u"Stopped locally. Remote cancellation: "_s + error.message());
    }
}

void CancelledJobs::note(const JobRecord &job, const QString &state)
{
    if (state == failed) {
        job.setRemoteState(RemoteState::ended);
        job.set(&GenerationJob::detail, u"Cancelled. No credits were charged."_s);
    } else if (state == completed) {
        job.setRemoteState(RemoteState::paid);
        job.set(&GenerationJob::detail, chargedDetail);
    } else {
        job.set(&GenerationJob::detail, heldDetail);
    }
    Q_EMIT m_payment.gateway().peloraCreditsChanged();
}

void CancelledJobs::follow(const JobRecord &job, const QString &state)
{
    if (state == completed)
        salvage(job);
    else if (isUnderWay(state))
        watch(job.library, job.id);
}

// It doesn't keep the user in the workspace, nor the workspace open: ten minutes are too long for that.
QCoro::Task<> CancelledJobs::watch(std::weak_ptr<Library> library, QUuid jobID)
{
    for (int look = 0; look < mostLooks; ++look) {
        co_await m_whileAlive(pause(std::chrono::milliseconds(qRound64(cancelWatchSeconds * 1000))));
        const JobRecord job{library.lock(), jobID};
        if (!isUnsettled(job))
            co_return;
        const bool again = co_await m_whileAlive(settle(job));
        if (!again)
            co_return;
    }
}

// Asks once. Ends with whether it is worth asking again soon.
QCoro::Task<bool> CancelledJobs::settle(JobRecord job)
{
    const QString operation = *job.row()->providerRequestID;
    QString state;
    try {
        state = co_await m_whileAlive(m_payment.gateway().creditState(operation));
    } catch (const std::exception &) {
        co_return true;
    }
    // The user may have retried it meanwhile, or left the workspace.
    if (!isUnsettled(job) || job.row()->providerRequestID != operation)
        co_return false;
    if (job.library->backingUp() || isUnderWay(state))
        co_return true;
    if (state == completed || state == failed) {
        note(job, state);
        follow(job, state);
    }
    co_return false;
}

bool CancelledJobs::isUnsettled(const JobRecord &job) const
{
    return job.library && job.library == m_store.library() && job.row() && isSettleCandidate(*job.row(), Date());
}

bool CancelledJobs::isSettleCandidate(const GenerationJob &job, Date since) const
{
    return job.finishedAt.value_or(job.createdAt) > since && job.status == JobStatus::cancelled
        && (job.detail == heldDetail || job.detail.startsWith(u"Cancelled locally"))
        && !job.providerRequestID.value_or(QString()).isEmpty() && !m_store.tables().jobGenerations.first(job.id)
        && !m_tasks.contains(job.id) && JobRecord{m_store.library(), job.id}.paysWithCredits();
}

QCoro::Task<> CancelledJobs::settleCancelled()
{
    const std::shared_ptr<Library> library = m_store.library();
    const Date since = Date::now() + -settledForSeconds;
    QList<JobRecord> candidates;
    for (const GenerationJob *job : m_store.tables().jobs.rows()) {
        if (isSettleCandidate(*job, since))
            candidates.append({library, job->id});
    }
    if (candidates.isEmpty())
        co_return;
    co_await m_whileAlive(m_payment.billing().keysReady());
    if (m_settling || library != m_store.library() || library->backingUp())
        co_return;
    m_settling = m_store.begin(LibraryStore::Work::Job);
    for (const JobRecord &job : std::as_const(candidates)) {
        if (isUnsettled(job))
            co_await m_whileAlive(settle(job));
    }
    m_settling.reset();
}

void CancelledJobs::salvage(const JobRecord &job)
{
    m_store.setSalvaging(job.id, true);
    job.setStatus(JobStatus::queued, u"The model had finished: fetching the result…"_s);
    Q_EMIT salvageQueued();
}

// However its run has ended, the job is the cancelled one again. Without its result, Retry still fetches that.
void CancelledJobs::endSalvage(const JobRecord &job)
{
    job.setStatus(JobStatus::cancelled, chargedDetail);
    m_store.setSalvaging(job.id, false);
    Q_EMIT m_payment.gateway().peloraCreditsChanged();
    const QString spent = u"A job you cancelled had already finished, so its credits were spent. "_s;
    Q_EMIT m_store.notice(spent
        + (job.remoteState() == RemoteState::saved ? u"The result is in Trash: restore it from there if you want it."_s
                                                   : u"The result wasn’t fetched: retry the job in History if you want it."_s));
}
