/*
 * Finds out what became of a remote job after its cancel and records it in the job's row.
 * stopRemote() sends the cancel and writes the answer through note(); follow() then starts watch()
 * for a job that still runs, or salvage() for one that has finished. watch() and settleCancelled()
 * both go through settle(), which asks once, notes the answer and follows it. The row, its detail
 * text included, is what tells later calls whether a job is still open. settle() and
 * checkStopped() look at the job again after waiting, before they write anything.
 */
#include "jobs/cancelled_jobs.h"

#include "base/json.h"
#include "billing/payment.h"

// Also a marker: isSettleCandidate() compares the start of a job's detail with it. With other
// wording here, jobs that were stored with this one would no longer be asked about.
static constexpr QLatin1String heldDetail(
    "Cancelled here. The model had already started; its credits are held until it stops or finishes.");
// Not among the texts that isSettleCandidate() looks for, so a job with this detail counts as
// settled.
static constexpr QLatin1String chargedDetail("Cancelled here, but the model had already finished the work, so it was charged.");
static constexpr QLatin1String stoppedLocally("Stopped locally.");
static constexpr QLatin1String runningDetail(
    "Cancelled here. The model had already started; fal.ai charges for it if it finishes.");
// With the default of 15 seconds between looks, 40 looks make 600 seconds, plus the time the
// answers take.
static constexpr int mostLooks = 40;
static constexpr double settledForSeconds = 7 * 86'400;

// An unknown word gives none, which note() treats like a job still at work if it is paid with
// credits.
static std::optional<AfterCancel> read(const QString &operationState)
{
    if (operationState == u"queued" || operationState == u"running")
        return AfterCancel::Running;
    if (operationState == u"completed")
        return AfterCancel::Finished;
    return operationState == u"failed" ? std::optional(AfterCancel::Stopped) : std::nullopt;
}

CancelledJobs::CancelledJobs(LibraryStore &store, Payment &payment, const JobTasks &tasks)
    : m_store(store)
    , m_payment(payment)
    , m_tasks(tasks)
{
}

// The job is taken by value, as in the other coroutines here: a reference could dangle once the
// caller goes on during a wait.
QCoro::Task<std::optional<AfterCancel>> CancelledJobs::stopRemote(JobRecord job)
{
    try {
        std::optional<AfterCancel> state;
        const std::optional<RemoteHandle> remote = job.remote();
        // Without a handle there is nobody to ask, and a saved result leaves nothing to stop. The
        // detail stays as it is, and follow() does nothing with the empty state.
        if (!remote || job.remoteState() == RemoteState::saved)
            co_return state;
        // The outcome is known already, so no cancel is sent; note() still brings the detail up to
        // date.
        if (job.remoteState() == RemoteState::paid)
            state = AfterCancel::Finished;
        else if (job.remoteState() == RemoteState::ended)
            state = AfterCancel::Stopped;
        else
            state = co_await m_whileAlive(cancelRemote(job, *remote));
        note(job, state);
        co_return state;
    } catch (const PeloraError &error) {
        // With the own key, Running makes follow() watch the job, and the detail keeps its
        // stoppedLocally start, so it remains a candidate. With credits nothing is written and
        // none is returned.
        if (!job.paysWithCredits()) {
            job.set(&GenerationJob::detail, stoppedLocally + u" Remote cancellation: "_s + error.message());
            co_return AfterCancel::Running; // as far as anybody knows
        }
    } catch (const std::exception &) {
        // The application is closing.
    }
    co_return std::nullopt; // The next opening of the workspace asks again.
}

QCoro::Task<std::optional<AfterCancel>> CancelledJobs::cancelRemote(JobRecord job, RemoteHandle remote)
{
    if (job.paysWithCredits()) {
        const QString state = co_await m_whileAlive(m_payment.gateway().cancelCredits(remote.requestID));
        co_return read(state);
    }
    const std::optional<QString> key = m_payment.billing().key(ProviderID::fal);
    if (!key)
        co_return std::nullopt;
    GenerationProvider &provider = m_payment.providers().provider(ProviderID::fal);
    const CancelOutcome outcome = co_await m_whileAlive(provider.cancelJob(remote, *key));
    // The handle is left unmarked here, because the result exists and salvage() is to fetch it.
    if (outcome == CancelOutcome::TooLate)
        co_return AfterCancel::Finished;
    remote.cancelled = true; // whoever goes on with it must not wait for a result that it may not have
    // Kept before the next wait, so that the mark is there even if asking fails.
    job.keepRemote(remote, *key);
    // The cancel itself has gone through by now. Caught here, a failed question doesn't reach
    // stopRemote(), which would report it as a failed cancellation.
    try {
        co_return co_await m_whileAlive(ask(job, remote));
    } catch (const PeloraError &) {
        co_return AfterCancel::Running; // as far as anybody knows
    }
}

QCoro::Task<std::optional<AfterCancel>> CancelledJobs::ask(JobRecord job, RemoteHandle remote)
{
    if (job.remoteState() == RemoteState::paid)
        co_return AfterCancel::Finished; // the provider may have forgotten it since
    if (job.paysWithCredits()) {
        const QString state = co_await m_whileAlive(m_payment.gateway().creditState(remote.requestID));
        co_return read(state);
    }
    const std::optional<QString> key = m_payment.billing().key(ProviderID::fal);
    if (!key)
        co_return std::nullopt;
    // Determined before the wait, as the stored handle or the key may change during it. If the job
    // was sent with key A and key B is set now, Stopped becomes Forgotten, and note() doesn't
    // claim that nothing was charged.
    const bool isOfThisKey = isOrdered(job);
    const AfterCancel state = co_await m_whileAlive(m_payment.providers().provider(ProviderID::fal).afterCancel(remote, *key));
    // Of a job of another account the provider says the same as of one that was stopped.
    co_return state == AfterCancel::Stopped && !isOfThisKey ? AfterCancel::Forgotten : state;
}

// The texts for Stopped, Finished and Forgotten take the job out of isSettleCandidate();
// heldDetail and runningDetail keep it in. No state leaves the detail of an own-key job alone, but
// gives a credits job heldDetail.
void CancelledJobs::note(const JobRecord &job, std::optional<AfterCancel> state)
{
    const bool credits = job.paysWithCredits();
    if (state == AfterCancel::Stopped) {
        job.setRemoteState(RemoteState::ended);
        job.set(&GenerationJob::detail,
            credits ? u"Cancelled. No credits were charged."_s : u"Cancellation requested from provider"_s);
    } else if (state == AfterCancel::Finished) {
        job.setRemoteState(RemoteState::paid);
        job.set(&GenerationJob::detail, chargedDetail);
    } else if (state == AfterCancel::Forgotten) {
        job.forgetRemote();
        job.set(&GenerationJob::detail, u"Cancelled here, but the model may have finished the work; then it was charged."_s);
    } else if (credits || state) {
        job.set(&GenerationJob::detail, credits ? heldDetail : runningDetail);
    }
    if (credits)
        Q_EMIT m_payment.gateway().peloraCreditsChanged();
}

// The watch isn't awaited and runs on by itself. isUnsettled() is false while the job has a task,
// so a task that is still there at the first look would end the watch.
void CancelledJobs::follow(const JobRecord &job, std::optional<AfterCancel> state)
{
    if (state == AfterCancel::Finished)
        salvage(job);
    else if (state == AfterCancel::Running)
        watch(job.library, job.id);
}

QCoro::Task<> CancelledJobs::checkStopped(JobRecord job)
{
    const std::optional<RemoteHandle> remote = job.remote();
    if (!remote || job.paysWithCredits() || !isUnsettled(job))
        co_return;
    const std::optional<AfterCancel> state = co_await m_whileAlive(ask(job, *remote));
    // The wait lets other code run. The answer counts only if the job is still open and has the
    // very handle that was asked about.
    if (!isUnsettled(job) || job.remote() != remote)
        co_return;
    note(job, state);
    // Only Running holds up the retry. After Finished, note() has set the job to paid before the
    // retry goes on; without a key the state is empty and nothing has changed.
    if (state != AfterCancel::Running)
        co_return;
    // The provider has answered for the key in use now, so the handle is kept with that one, which
    // isOrdered() compares it with.
    job.keepRemote(*remote, m_payment.billing().checkPayment(ProviderID::fal));
    throw PeloraError(u"The model is still at work on this job. If it finishes, the result comes into Trash. "
                      "If it stops, you can retry."_s);
}

// It doesn't keep the user in the workspace, nor the workspace open: ten minutes are too long for that.
QCoro::Task<> CancelledJobs::watch(std::weak_ptr<Library> library, QUuid jobID)
{
    for (int look = 0; look < mostLooks; ++look) {
        // Waits before each look, the first included, since the caller has only just asked.
        // Fractions count: 0.25 seconds become 250 milliseconds.
        co_await m_whileAlive(pause(std::chrono::milliseconds(qRound64(cancelWatchSeconds * 1000))));
        // Locked anew in each round and released at its end, so the library isn't held during the
        // pause. If it is gone, isUnsettled() sees null and the watch ends.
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
    std::optional<RemoteHandle> remote;
    std::optional<AfterCancel> state;
    try {
        remote = job.remote();
        // A job sent with another key, or without a handle, isn't asked about: the state stays
        // empty and the result is false, which ends the watch.
        if (remote && isOrdered(job))
            state = co_await m_whileAlive(ask(job, *remote));
    } catch (const std::exception &) {
        co_return true;
    }
    // The user may have retried it meanwhile, or left the workspace.
    if (!isUnsettled(job) || job.remote() != remote)
        co_return false;
    // During a backup even a final answer is dropped rather than written; the next look gets it
    // again.
    if (job.library->backingUp() || state == AfterCancel::Running)
        co_return true;
    if (state) {
        // In this order, because salvage() replaces the charged text with its own. Running has
        // returned above, so follow() can only salvage here.
        note(job, state);
        follow(job, state);
    }
    co_return false;
}

// With credits the gateway is asked, which knows only what the user has ordered.
bool CancelledJobs::isOrdered(const JobRecord &job) const
{
    if (job.paysWithCredits())
        return true;
    const std::optional<QString> key = m_payment.billing().key(ProviderID::fal);
    const std::optional<QByteArray> stored = job.library->read(job.row(), &GenerationJob::remoteHandleData);
    return key && stored && isSignedWith(*stored, *key);
}

bool CancelledJobs::isUnsettled(const JobRecord &job) const
{
    // The order matters: the row is read only once the library is known to be there and to be the
    // open one. Date() is passed in place of the seven-day limit, which is for settleCancelled().
    return job.library && job.library == m_store.library() && job.row() && isSettleCandidate(*job.row(), Date());
}

bool CancelledJobs::isSettleCandidate(const GenerationJob &job, Date since) const
{
    // Compares only the start, because stopRemote() appends the error's message to stoppedLocally.
    const auto says = [&](QLatin1String detail) { return job.detail.startsWith(detail); };
    return job.finishedAt.value_or(job.createdAt) > since && job.status == JobStatus::cancelled
        && (says(heldDetail) || says(runningDetail) || says(localDetail) || says(stoppedLocally))
        && job.remoteState() != RemoteState::ended && !job.providerRequestID.value_or(QString()).isEmpty()
        && !m_store.tables().jobGenerations.first(job.id) && !m_tasks.contains(job.id);
}

QCoro::Task<> CancelledJobs::settleCancelled()
{
    const std::shared_ptr<Library> library = m_store.library();
    const Date since = Date::now() + -settledForSeconds;
    // Library and ID are collected first, not pointers to rows: settling waits and writes to the
    // table that is searched here.
    QList<JobRecord> candidates;
    const auto isCancelled = [](const QString &status) { return status == JobStatus::cancelled; };
    for (const GenerationJob *job : m_store.tables().jobs.where<&GenerationJob::status>(isCancelled)) {
        if (isSettleCandidate(*job, since))
            candidates.append({library, job->id});
    }
    if (candidates.isEmpty())
        co_return;
    // Without its key, an own-key job would fail isOrdered() and be passed over.
    co_await m_whileAlive(m_payment.billing().keysReady());
    // Checked after the wait, when another call may have begun or another workspace been opened.
    // m_settling doubles as the mark that turns a second call away, until the reset below.
    if (m_settling || library != m_store.library() || library->backingUp())
        co_return;
    m_settling = m_store.begin(LibraryStore::Work::Job);
    for (const JobRecord &job : std::as_const(candidates)) {
        // Earlier jobs in the list took time, in which this one may have been retried or settled.
        if (isUnsettled(job))
            co_await m_whileAlive(settle(job));
    }
    m_settling.reset();
}

void CancelledJobs::salvage(const JobRecord &job)
{
    // Marked and queued before the signal, so that whoever receives it finds the job ready.
    m_store.setSalvaging(job.id, true);
    job.setStatus(JobStatus::queued, u"The model had finished: fetching the result…"_s);
    Q_EMIT salvageQueued();
}

// However its run has ended, the job is the cancelled one again. Without its result, Retry still fetches that.
void CancelledJobs::endSalvage(const JobRecord &job)
{
    job.setStatus(JobStatus::cancelled, chargedDetail);
    m_store.setSalvaging(job.id, false);
    // An extra charge on record rules this out, and the user is then told below that it was
    // charged. Otherwise note() replaces the charged text just set, and no notice appears.
    if (job.remoteState() == RemoteState::ended && !m_store.extraCharges().find(job.id))
        return note(job, AfterCancel::Stopped); // its model had failed before the cancel, which costs nothing
    const bool credits = job.paysWithCredits();
    if (credits)
        Q_EMIT m_payment.gateway().peloraCreditsChanged();
    const QString spent = credits ? u"A job you cancelled had already finished, so its credits were spent. "_s
                                  : u"A job you cancelled had already finished, so it was charged. "_s;
    Q_EMIT m_store.notice(spent
        + (job.remoteState() == RemoteState::saved ? u"The result is in Trash: restore it from there if you want it."_s
                                                   : u"The result wasn’t fetched: retry the job in History if you want it."_s));
}
