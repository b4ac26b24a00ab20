#include "jobs/job_queue.h"

#include "base/text.h"
#include "billing/payment.h"
#include "jobs/credits_account.h"
#include "jobs/job_charge.h"
#include "jobs/job_offers.h"
#include "providers/fal_catalog.h"
#include "shell/alerts.h"
#include "ui/announcer.h"

#include <QGuiApplication>

#include <algorithm>

static constexpr int mostAtOnce = 2;

std::optional<QUuid> newCreditRequestID(ProviderID payer)
{
    return payer == ProviderID::credits ? std::optional(QUuid::createUuid()) : std::nullopt;
}

JobQueue::JobQueue(const Shell &shell, Payment &payment, const JobSteps &steps)
    : m_shell(shell)
    , m_payment(payment)
    , m_runner(shell, payment, steps)
    , m_cancelled(shell.store, payment, m_tasks)
{
    connect(&m_cancelled, &CancelledJobs::salvageQueued, this, &JobQueue::start);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] {
        m_runner.finishSaved();
        m_runner.takeUpKept();
        m_cancelled.settleCancelled();
    });
    // Whoever comes back to the window may have cancelled something shortly before.
    if (const auto *application = qobject_cast<QGuiApplication *>(QCoreApplication::instance())) {
        // Without a key there is nobody to ask, and a locked keyring would want its password each time.
        connect(application, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
            if (state == Qt::ApplicationActive && (m_payment.billing().hasFalKey() || m_payment.account().signedIn()))
                m_cancelled.settleCancelled();
        });
    }
}

JobQueue::~JobQueue()
{
    for (auto &[id, task] : m_tasks) {
        task.stop.request_stop();
        m_runner.results().keepIfUnsaved({m_shell.store.library(), id});
    }
}

std::optional<JobRecord> JobQueue::find(const QUuid &jobID) const
{
    return m_shell.store.tables().jobs.record(jobID) ? std::optional(JobRecord{m_shell.store.library(), jobID}) : std::nullopt;
}

void JobQueue::start()
{
    for (;;) {
        const Rows<GenerationJob> active = m_shell.store.tables().activeJobs(); // newest first
        const auto next = std::find_if(active.rbegin(), active.rend(),
            [this](const GenerationJob *job) { return job->status == JobStatus::queued && !m_tasks.contains(job->id); });
        if (next == active.rend() || std::ranges::count(active, JobStatus::generating, &GenerationJob::status) >= mostAtOnce)
            return;
        work(*find((*next)->id));
    }
}

// A job has one task at a time. That of a cancelled job lasts until the remote job was told, because only the answer says what
// Retry has to do.
QCoro::Task<> JobQueue::work(JobRecord job)
{
    const std::stop_token stop = m_tasks[job.id].stop.get_token();
    m_tasks[job.id].busy = m_shell.store.begin(LibraryStore::Work::Job);
    if (job.is(JobStatus::queued))
        co_await m_whileAlive(m_runner.run(job, stop));

    std::optional<AfterCancel> state;
    if (m_shell.store.salvaging().contains(job.id))
        m_cancelled.endSalvage(job);
    else if (job.is(JobStatus::cancelled))
        state = co_await m_whileAlive(m_cancelled.stopRemote(job));

    if (job.library->holdsEdits()) {
        const QFuture<void> keeping = m_runner.results().keepIfUnsaved(job);
        co_await m_whileAlive(keeping);
    }

    const auto ended = m_tasks.extract(job.id); // the workspace stays busy until the next task has begun
    m_cancelled.follow(job, state);
    start();
    Q_EMIT runEnded(job.id);
    announceEnd(job, ended.mapped().failureTold); // last, since it fails where the disk is gone
}

void JobQueue::setFailureTold(const QUuid &jobID)
{
    if (const auto task = m_tasks.find(jobID); task != m_tasks.end())
        task->second.failureTold = true;
}

void JobQueue::announceEnd(const JobRecord &job, bool failureTold) const
{
    const bool failed = job.is(JobStatus::failed);
    if (failed ? failureTold : !job.is(JobStatus::completed))
        return;
    const auto request = job.request();
    QString text = request ? m_shell.catalog.displayName(request->model) : u"A generation"_s;
    text += failed ? u" has failed"_s : u" has finished"_s;
    if (request && !request->prompt.isEmpty())
        text += u": “%1”"_s.arg(firstCharacters(request->prompt.simplified(), 80));
    m_shell.announcer.say(failed ? text + u". "_s + failureText(m_shell.store, *job.row()) : text);
}

void JobQueue::cancel(QUuid jobID)
{
    const auto job = find(jobID);
    if (!job || !job->row()->isActive())
        return;
    job->setStatus(JobStatus::cancelled, CancelledJobs::localDetail);
    if (const auto task = m_tasks.find(jobID); task != m_tasks.end())
        task->second.stop.request_stop();
    else
        work(*job);
    start();
}

void JobQueue::dismiss(const QUuid &jobID)
{
    const auto job = find(jobID);
    if (!job || !job->is(JobStatus::failed))
        return;
    try {
        job->library->edit([&](Edit &edit) {
            edit.set(job->row(), &GenerationJob::status, JobStatus::cancelled);
            edit.set(job->row(), &GenerationJob::detail, u"Dismissed"_s);
        });
    } catch (const PeloraError &error) {
        Q_EMIT m_shell.store.failed(error.message());
    }
}

QCoro::Task<> JobQueue::retry(QUuid jobID, std::optional<bool> asNewRequest, bool agreed)
{
    const std::weak_ptr<Library> library = m_shell.store.library();
    try {
        if (!hasRecoverableResult(jobID))
            co_await m_whileAlive(m_payment.billing().keysReady());
        if (const auto job = find(jobID); job && !m_payment.account().info() && isOfOtherAccount(m_payment, *job)) {
            co_await m_whileAlive(m_payment.account().refresh()); // the user may have signed in again to the same one
            if (!m_payment.account().info())
                throw accountUnknown();
        }
        if (const auto job = find(jobID))
            co_await m_whileAlive(m_cancelled.checkStopped(*job));
        QList<GenerationRequest> bought;
        if (const auto job = find(jobID)) {
            if (const auto request = newRequest(*job, asNewRequest))
                bought.append(*request);
        }
        const std::optional<qint64> known = m_payment.spending().cost(bought).allCredits();
        co_await m_whileAlive(m_payment.spending().holdPrice(bought, known));
        if (const auto job = find(jobID); job && job->library == library.lock())
            requeueJob(*job, asNewRequest, agreed);
    } catch (const PeloraError &error) {
        Q_EMIT m_shell.store.failed(error.message());
    }
}

// Whether something that is paid, or may be, can still be had without paying again.
static bool goesOn(Payment &payment, const JobRecord &job, std::optional<bool> asNewRequest)
{
    const RemoteState state = job.remoteState();
    if (state == RemoteState::unsent || state == RemoteState::ended || state == RemoteState::saved)
        return false;
    if (job.paysWithCredits())
        return !isOfOtherAccount(payment, job); // also without an operation: the gateway knows the request when it comes again
    return job.remote() && (asNewRequest != true || state == RemoteState::paid || job.row()->detail == interruptedDetail);
}

// What the user has to agree to before a new request; empty if that buys nothing again.
static QString doubtOf(const LibraryStore &store, Payment &payment, const JobRecord &job)
{
    if (isOfOtherAccount(payment, job)) {
        return u"It may have been charged to another Pelora account, with which its result can still be fetched. Retry is a new "
               "purchase."_s;
    }
    return jobCharge(store, *job.row()).again;
}

// What a retry asks for anew, paid as a request is now; none where it goes on.
std::optional<GenerationRequest> JobQueue::newRequest(const JobRecord &job, std::optional<bool> asNewRequest) const
{
    if (hasRecoverableResult(job.id) || goesOn(m_payment, job, asNewRequest))
        return std::nullopt;
    GenerationRequest request = readableRequest(job);
    if (!asNewRequest && request.provider != ProviderID::openAI) {
        const auto model = m_shell.catalog.model(request.model);
        const bool sound = model && model->output == MediaType::audio; // which is paid with credits, whatever Pay With says
        request.provider = m_payment.billing().payer(sound ? ProviderID::credits : ProviderID::fal);
    }
    return request;
}

RetryBuys JobQueue::retryBuys(const QUuid &jobID) const
{
    const auto job = find(jobID);
    if (!job)
        return RetryBuys::anew;
    if (hasRecoverableResult(jobID))
        return RetryBuys::nothing;
    if (!goesOn(m_payment, *job, {}))
        return doubtOf(m_shell.store, m_payment, *job).isEmpty() ? RetryBuys::anew : RetryBuys::again;
    // A cancelled job may have stopped, and is bought anew then.
    const bool isSure = job->remoteState() == RemoteState::paid || (job->remote() && !job->is(JobStatus::cancelled));
    return isSure ? RetryBuys::nothing : RetryBuys::once;
}

void JobQueue::requeue(const QUuid &jobID)
{
    if (const auto job = find(jobID))
        requeueJob(*job, {}, true);
}

void JobQueue::saveRawResult(const QUuid &jobID)
{
    const auto job = find(jobID);
    if (!job || !hasRecoverableResult(jobID))
        return;
    try {
        requeueJob(*job, false, false, true);
    } catch (const PeloraError &error) {
        Q_EMIT m_shell.store.failed(error.message());
    }
}

static void makeNew(Edit &edit, const JobRecord &record, ProviderID paidBefore, GenerationRequest request)
{
    const GenerationJob *job = record.row();
    const RemoteState before = job->remoteState();
    // The gateway may have taken a request all the same that it refused. By its old ID it knows that, and charges it once.
    const bool isRepeat = before == RemoteState::unsent && request.provider == paidBefore;
    if (!isRepeat || !request.creditRequestID)
        request.creditRequestID = newCreditRequestID(request.provider);
    // What may have been paid for an earlier try stays in doubt, even if this one is never sent.
    CreditsTries doubt;
    if (paidBefore == ProviderID::credits) {
        doubt = creditsTries(*record.library, *job);
        doubt.account.reset();
        if (before == RemoteState::sending)
            doubt.otherAccount = true; // with the same one it would have gone on
    } else if (paidBefore == ProviderID::fal && before != RemoteState::unsent) {
        doubt.ownKey = before == RemoteState::sending ? before : RemoteState::ended;
    }
    const bool credits = request.provider == ProviderID::credits;
    const RemoteState ofKey = doubt.otherAccount ? RemoteState::sending : doubt.ownKey.value_or(RemoteState::unsent);
    edit.set(job, &GenerationJob::requestData, encodeJson(request));
    edit.set(job, &GenerationJob::remoteHandleData, credits ? std::optional(encodeJson(doubt)) : std::optional<QByteArray>());
    edit.set(job, &GenerationJob::providerRequestID, std::nullopt);
    edit.set(job, &GenerationJob::remoteStateRaw, rawText(credits ? RemoteState::unsent : ofKey));
}

// Return may still be down from the retry, and must not answer.
void JobQueue::askToBuyAgain(const JobRecord &job, std::optional<bool> asNewRequest)
{
    m_shell.alerts.ask({.title = u"Pay for this again?"_s,
        .message = doubtOf(m_shell.store, m_payment, job),
        .answers = {{.title = u"Cancel"_s, .action = [] {}},
            {.title = u"Retry"_s, .action = [=, this, id = job.id] { retry(id, asNewRequest, true); }}},
        .returnWaits = true});
}

void JobQueue::requeueJob(const JobRecord &job, std::optional<bool> asNewRequest, bool agreed, bool raw)
{
    if (job.row()->isActive())
        return;
    if (jobOffer(m_shell.store, *job.row(), false) == JobOffer::none)
        throw PeloraError(u"This job already saved outputs. Create a new generation to run it again."_s);
    if (m_tasks.contains(job.id))
        throw PeloraError(u"This job is still stopping. Retry in a moment."_s);

    const GenerationRequest before = readableRequest(job);
    const std::optional<GenerationRequest> fresh = newRequest(job, asNewRequest);
    if (!hasRecoverableResult(job.id)) {
        const GenerationRequest request = fresh.value_or(before);
        request.validateResumed();
        m_payment.billing().checkPayment(request.provider);
    }
    if (fresh && !agreed && !doubtOf(m_shell.store, m_payment, job).isEmpty())
        return askToBuyAgain(job, asNewRequest);
    job.library->edit([&](Edit &edit) {
        if (fresh)
            makeNew(edit, job, before.provider, *fresh);
        edit.set(job.row(), &GenerationJob::saveOriginal, raw);
        setStatus(edit, job.row(), JobStatus::queued, u"Waiting to start"_s);
        Q_EMIT retried(job.id);
    });
    if (fresh)
        m_runner.results().noteLoss(job.id, true);
    start();
}

bool JobQueue::hasRecoverableResult(const QUuid &jobID) const
{
    try {
        return m_shell.store.library() && ResultRecovery(m_shell.store.library()->workspace(), jobID).exists();
    } catch (const PeloraError &) {
        return false;
    }
}

QString JobQueue::failureDetails(const QUuid &jobID) const
{
    const auto job = find(jobID);
    if (!job)
        return {};
    const auto request = job->request();
    return ::failureDetails(
        *job->row(), request ? m_shell.catalog.displayName(request->model) : QString(), hasRecoverableResult(jobID));
}
