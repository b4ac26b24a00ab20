#include "jobs/job_runner.h"

#include "billing/payment.h"
#include "jobs/credits_account.h"
#include "media/media_process.h"
#include "providers/fal_catalog.h"
#include "store/library_store.h"
#include "store/lookups.h"
#include "workspace/media_folder.h"

#include <cmath>

GenerationRequest readableRequest(const JobRecord &job)
{
    if (const auto request = job.request())
        return *request;
    throw PeloraError(u"This job’s request can’t be read any more."_s);
}

Rows<Asset> referencesOf(const GenerationRequest &request, const std::optional<FalModel> &model, const Tables &tables)
{
    std::pair taken(MediaType::image, u"A reference image is no longer available."_s);
    if (model && model->videoInput == true)
        taken = {MediaType::video, u"The clip is no longer available."_s};
    else if (model && model->audioInput == true)
        taken = {MediaType::audio, u"The sound is no longer available."_s};
    Rows<Asset> assets;
    for (const QUuid &id : request.referenceIDs) {
        const Asset *asset = tables.assets.record(id);
        if (!isLive(asset, taken.first))
            throw PeloraError(taken.second);
        assets.append(asset);
    }
    return assets;
}

JobRunner::JobRunner(const Shell &shell, Payment &payment, const JobSteps &steps)
    : m_shell(shell)
    , m_payment(payment)
    , m_steps(steps)
    , m_results(shell)
{
}

QCoro::Task<> JobRunner::run(JobRecord job, std::stop_token stop)
{
    const bool salvaging = m_shell.store.salvaging().contains(job.id);
    job.setStatus(JobStatus::generating, salvaging ? job.row()->detail : u"Preparing…"_s);
    try {
        while (co_await m_whileAlive(isInterrupted(job, stop))) { }
    } catch (const std::exception &error) {
        const QString message = messageOf(std::current_exception());
        if (job.is(JobStatus::generating) && !salvaging)
            job.setStatus(JobStatus::failed, u"Failed"_s, message);
        else if (dynamic_cast<const SubmissionUnclear *>(&error))
            job.set(&GenerationJob::errorMessage, message); // the user must know it before a retry, cancelled or not
    }
}

// Makes the result, unless the disk is unplugged meanwhile. Then it ends once the disk is back: what is paid, or may be, is
// known, so the job goes on from there.
QCoro::Task<bool> JobRunner::isInterrupted(JobRecord job, std::stop_token stop)
{
    try {
        const JobRun run{job.library, job.id, readableRequest(job), stop};
        co_await m_whileAlive(makeResult(job, run));
        co_return false;
    } catch (const SubmissionUnclear &) {
        throw;
    } catch (const RemoteJobEnded &) {
        throw;
    } catch (const PeloraError &) {
        if (job.library->checkDisk())
            throw;
    }
    while (!job.library->hasDisk())
        co_await m_whileAlive(pause(std::chrono::seconds(1), stop));
    co_return true;
}

QCoro::Task<> JobRunner::makeResult(JobRecord job, JobRun run)
{
    const Date began = Date::now();
    QList<GeneratedOutput> outputs = co_await m_whileAlive(m_results.kept(run));
    if (outputs.isEmpty())
        outputs = co_await m_whileAlive(fetch(job, run));
    job.setRemoteState(RemoteState::paid);

    Delivery delivery = co_await m_whileAlive(m_results.examine(run, outputs));
    if (!delivery.isReadable() && job.remote()) {
        try {
            outputs = co_await m_whileAlive(fetch(job, run));
            const Delivery second = co_await m_whileAlive(m_results.examine(run, outputs));
            delivery.completeWith(second);
        } catch (const DiskGone &) {
            throw;
        } catch (const FileError &) {
            throw; // our own disk: nothing is given up for that
        } catch (const PeloraError &) {
            // What is readable must not wait for ever for what isn't.
        }
    }
    JobResult result = co_await m_whileAlive(m_results.readablePart(run, delivery));

    if (job.row() && !job.row()->saveOriginal) {
        for (const auto &step : m_steps.beforeSaving)
            result = co_await m_whileAlive(step(run, result));
    }
    const QList<QUuid> assetIDs = co_await m_whileAlive(m_results.save(run, result, delivery, Date::now() - began));
    finish(run, assetIDs, delivery); // the next job doesn't wait for it
}

// The result is kept for as long as something is still to be done with it: by that the next opening of the workspace knows.
QCoro::Task<> JobRunner::finish(JobRun run, QList<QUuid> assetIDs, Delivery delivery)
{
    if (m_finishing.contains(run.jobID))
        co_return;
    m_finishing.insert(run.jobID);
    const auto done = m_whileAlive.atEnd([this, id = run.jobID] { m_finishing.remove(id); });
    const LibraryStore::Running busy = m_shell.store.begin(LibraryStore::Work::Local);
    std::vector<QCoro::Task<>> following;
    if (JobRecord{run.library, run.jobID}.is(JobStatus::completed)) {
        for (const auto &step : m_steps.afterSaving)
            following.push_back(step(run, assetIDs));
    }
    for (QCoro::Task<> &step : following)
        co_await m_whileAlive(std::move(step));
    co_await m_whileAlive(m_results.release(run, delivery));
}

QCoro::Task<> JobRunner::finishSaved()
{
    const std::weak_ptr<Library> opened = m_shell.store.library();
    const QList<QUuid> saved = co_await m_whileAlive(m_results.unreleased());
    const std::shared_ptr<Library> library = opened.lock();
    if (saved.isEmpty() || library != m_shell.store.library() || library->backingUp())
        co_return;
    const LibraryStore::Running busy = m_shell.store.begin(LibraryStore::Work::Local);
    for (const QUuid &id : saved) {
        const JobRun run{library, id, JobRecord{library, id}.request().value_or(GenerationRequest()), {}};
        const QList<QUuid> assetIDs = outputIDs(library->tables(), id);
        const Delivery nothingToKeep;
        co_await m_whileAlive(finish(run, assetIDs, nothingToKeep));
    }
}

QCoro::Task<> JobRunner::takeUpKept()
{
    const std::weak_ptr<Library> opened = m_shell.store.library();
    const QFuture<QList<GenerationJob>> reading =
        onWorker([workspace = m_shell.store.requireLibrary().workspace()] { return ResultRecovery::keptJobs(workspace); });
    QList<GenerationJob> jobs = co_await m_whileAlive(reading);
    const std::shared_ptr<Library> library = opened.lock();
    if (library != m_shell.store.library())
        co_return;
    const Tables &tables = library->tables();
    jobs.removeIf([&](const GenerationJob &job) {
        const bool isOver = job.remoteState() == RemoteState::ended || job.remoteState() == RemoteState::saved;
        return isOver || tables.jobs.record(job.id);
    });
    for (GenerationJob &job : jobs) {
        if (!tables.projects.record(job.projectID.value_or(QUuid())))
            job.projectID.reset();
        library->edit([&](Edit &edit) {
            const GenerationJob *row = edit.insert(job);
            if (row->status != JobStatus::cancelled)
                setStatus(edit, row, JobStatus::failed, interruptedDetail,
                    u"This workspace was changed elsewhere before this request finished."_s);
        });
        if (job.remoteState() == RemoteState::paid)
            recordPaid({library, job.id}); // the charges may have been replaced, too
    }
}

QCoro::Task<JobInput> JobRunner::prepareInput(JobRun run)
{
    const Tables &tables = run.library->tables();
    requireFolderForResults(
        run.library->workspace(), mediaFolder(tables, required(tables.jobs, run.jobID)->projectID) + u"/generated"_s);
    JobInput input{run.request, {}};
    for (const Asset *asset : referencesOf(run.request, m_shell.catalog.model(run.request.model), run.library->tables()))
        input.references.append({run.library->workspace().absolute(asset->localFilePath)});
    for (const auto &step : m_steps.beforeSending)
        input = co_await m_whileAlive(step(run, input));
    co_return input;
}

// Has the provider deliver the outputs into the recovery folder, and notes how far the remote job has come if it doesn't.
QCoro::Task<QList<GeneratedOutput>> JobRunner::fetch(JobRecord job, JobRun run)
{
    const ProviderID payer = run.request.provider;
    const std::optional<RemoteHandle> remote = job.remote();
    const RemoteState before = job.remoteState();
    if (before == RemoteState::paid)
        recordPaid(job);
    if (!remote && payer != ProviderID::credits && (before == RemoteState::accepted || before == RemoteState::paid)) {
        job.setRemoteState(RemoteState::ended);
        m_results.noteLoss(job.id);
        throw PeloraError(u"The result that was kept is damaged, and can’t be fetched again."_s);
    }

    co_await m_whileAlive(m_payment.billing().keysReady());
    throwIfStopped(run.stop);
    const QString key = m_payment.billing().checkPayment(payer);
    if (remote && payer != ProviderID::credits)
        job.keepRemote(*remote, key);
    JobInput input{run.request, {}};
    if (!remote) {
        // The application may have ended before the settings with a tool's description were written.
        if (const std::optional<FalListing> tool = FalCatalog::tool(run.request.model))
            co_await m_whileAlive(m_shell.catalog.provide(*tool, m_payment.providerSession(), run.stop));
        input = co_await m_whileAlive(prepareInput(run));
    }
    if (!remote && payer == ProviderID::credits) {
        if (!m_payment.account().info()) // the user has only just signed in
            co_await m_whileAlive(m_payment.account().refresh());
        if (isOfOtherAccount(m_payment, job))
            throw m_payment.account().info() ? PeloraError(u"You have signed in to another Pelora account since."_s)
                                             : accountUnknown();
        noteAccount(m_payment, job);
    }
    const GenerationRun::Update update = [this, job, key, alive = m_whileAlive.witness()](const ProviderUpdate &update) {
        if (alive.expired())
            throw Cancelled();
        return apply(job, update, key);
    };
    const GenerationRun order{
        input.request, input.references, key, remote, update, ResultRecovery(job.library->workspace(), job.id), run.stop};
    try {
        co_return co_await m_whileAlive(m_payment.providers().provider(payer).generateImage(order));
    } catch (const SubmissionUnclear &) {
        throw;
    } catch (const std::exception &error) {
        const bool ended = dynamic_cast<const RemoteJobEnded *>(&error);
        ChargeLedger &ledger = m_shell.store.extraCharges();
        if (dynamic_cast<const RemoteJobForgotten *>(&error) && !ledger.find(job.id)) { // else it is known to be paid
            job.forgetRemote();
            throw;
        }
        if (dynamic_cast<const ModelFailed *>(&error))
            ledger.remove({job.id}); // the cost was only expected
        // The gateway's refusal also holds for whatever was sent under this id before.
        if (ended && (payer == ProviderID::credits || job.remote())) {
            job.setRemoteState(RemoteState::ended);
            m_results.noteLoss(job.id);
        } else if (job.remoteState() == RemoteState::sending)
            job.setRemoteState(before); // this run has sent nothing
        throw;
    }
}

// None while the disk is gone. In doubt a handle is kept once more: one that isn't would be paid for twice.
static std::optional<RemoteHandle> knownHandle(const JobRecord &job)
{
    try {
        return job.remote();
    } catch (const PeloraError &) {
        return std::nullopt;
    }
}

// What is paid counts as spent at once, by the price that is known: what the provider bills may come much later.
void JobRunner::recordPaid(const JobRecord &job)
{
    const std::optional<GenerationRequest> request = job.request();
    if (!request || m_shell.store.extraCharges().find(job.id))
        return;
    const std::optional<FalModel> model = m_shell.catalog.model(request->model);
    const bool hasListPrice = model && request->provider == ProviderID::fal;
    const std::optional<double> dollars = hasListPrice ? m_payment.pricing().estimate(*request, *model) : std::nullopt;
    m_results.recordCharge(job, {.perImageUSD = dollars.value_or(NAN), .basis = dollars ? u"falUnitPrice"_s : QString()});
}

QCoro::Task<> JobRunner::apply(JobRecord job, ProviderUpdate update, QString key)
{
    // First of all, or a job could end as charged that stands in no report.
    const bool isPaid = update.charge || (update.handle && update.handle->finished == true);
    if (update.charge)
        m_results.recordCharge(job, *update.charge);
    else if (isPaid)
        recordPaid(job);
    if (isPaid)
        co_await m_whileAlive(m_shell.store.extraCharges().written());

    const GenerationJob *row = job.row();
    if (!row)
        throw Cancelled();
    const bool showsProgress = row->isActive() && !m_shell.store.salvaging().contains(job.id);
    const std::optional<RemoteHandle> known = update.handle ? knownHandle(job) : std::nullopt;
    const bool accepted = (update.requestID && update.requestID != row->providerRequestID) || (update.handle && !known);
    const bool answered = update.handle && update.handle->result && !(known && known->result);
    job.change([&](Edit &edit, const GenerationJob *) {
        if (showsProgress)
            edit.set(row, &GenerationJob::detail, update.message);
        if (update.submitting)
            edit.set(row, &GenerationJob::remoteStateRaw, rawText(RemoteState::sending));
        if (accepted) {
            edit.set(row, &GenerationJob::providerRequestID, update.handle ? update.handle->requestID : update.requestID);
            edit.set(row, &GenerationJob::remoteStateRaw, rawText(RemoteState::accepted));
        }
        if (update.handle != known)
            edit.set(row, &GenerationJob::remoteHandleData, std::optional(signedHandle(*update.handle, key)));
        if (isPaid)
            edit.set(row, &GenerationJob::remoteStateRaw, rawText(RemoteState::paid));
    });
    if (accepted)
        onWorker(MediaProcess::keepSpare); // it starts while the model works, instead of when the result is there
    if (!update.submitting && !accepted && !answered)
        co_return;
    try {
        const QFuture<void> saved = job.library->durable();
        co_await saved;
    } catch (const PeloraError &) {
        // Nothing is sent that a crash could make us forget. But what is paid goes on: its handle is saved once there is room.
        if (update.submitting)
            throw;
    }
}
