#include "jobs/job_results.h"

#include "providers/fal_catalog.h"
#include "providers/result_recovery.h"
#include "store/charges.h"
#include "store/library_store.h"
#include "store/lookups.h"

#include <algorithm>

bool Delivery::isReadable() const
{
    return std::ranges::all_of(outputs, [](const Output &output) { return output.media || output.isMissing(); });
}

void Delivery::completeWith(const Delivery &second)
{
    for (qsizetype i = 0; i < std::min(outputs.size(), second.outputs.size()); ++i) {
        if (!outputs[i].media && !second.outputs[i].isMissing())
            outputs[i] = second.outputs[i];
    }
}

static ResultRecovery recoveryOf(const JobRun &run)
{
    return {run.library->workspace(), run.jobID};
}

JobResults::JobResults(const Shell &shell)
    : m_shell(shell)
{
}

void JobResults::recordCharge(const JobRecord &job, const GenerationCost &charge)
{
    const auto request = job.request();
    if (!request)
        return;
    const std::optional<FalModel> model = m_shell.catalog.model(request->model);
    const ExtraCharge paid{.id = job.id,
        .date = job.row()->createdAt,
        .title = u"Paid result awaiting local save"_s,
        .detail = request->prompt,
        .model = request->model,
        .provider = rawText(request->provider),
        .projectID = job.row()->projectID,
        .mediaType = rawText(model ? model->output : MediaType::image),
        .usd = std::isfinite(charge.perImageUSD) ? std::optional(charge.perImageUSD) : std::nullopt,
        .credits = charge.credits,
        .basis = charge.basis,
        .note = u"Retry downloads/saves this result without a new purchase."_s};
    ChargeLedger &ledger = m_shell.store.extraCharges();
    if (paid.usd || !ledger.find(job.id))
        ledger.put(paid); // an estimate gives way to what the provider has billed
}

void JobResults::noteLoss(const QUuid &jobID, bool isMadeAgain)
{
    ChargeLedger &ledger = m_shell.store.extraCharges();
    const ExtraCharge *waiting = ledger.find(jobID);
    if (!waiting)
        return;
    ExtraCharge lost = *waiting;
    lost.title = lostResult;
    lost.note = u"The result was no longer to be had."_s;
    if (isMadeAgain) {
        lost.id = QUuid::createUuid();
        lost.note = u"The result was no longer to be had, and the request was made again."_s;
    }
    ledger.put(lost);
    if (isMadeAgain)
        ledger.remove({jobID});
}

QCoro::Task<QList<GeneratedOutput>> JobResults::kept(JobRun run)
{
    const QFuture<QList<GeneratedOutput>> loading =
        onWorker([recovery = recoveryOf(run)] { return recovery.loadOrSetAside(); }, &m_workers);
    co_return co_await loading;
}

static Delivery::Output examined(
    const Folder &workspace, const GeneratedOutput &output, const QString &stem, const std::stop_token &stop)
{
    if (output.file.isEmpty())
        return {output, std::nullopt, {}};
    try {
        return {output, generatedMedia(WorkFile::withContentsOf(workspace, output.file, output.ext, stop), stem, stop), {}};
    } catch (const FileError &) {
        throw;
    } catch (const PeloraError &error) {
        return {output, std::nullopt, error.message()};
    }
}

QCoro::Task<Delivery> JobResults::examine(JobRun run, QList<GeneratedOutput> outputs)
{
    QString stem = run.request.prompt.simplified().section(u' ', 0, 5);
    if (stem.isEmpty())
        stem = m_shell.catalog.displayName(run.request.model);
    const Folder workspace = run.library->workspace();
    QList<QFuture<Delivery::Output>> examining;
    for (const GeneratedOutput &output : std::as_const(outputs))
        examining.append(onWorker([=, stop = run.stop] { return examined(workspace, output, stem, stop); }, &m_workers));
    Delivery delivery;
    for (const QFuture<Delivery::Output> &future : std::as_const(examining)) {
        const Delivery::Output output = co_await future;
        delivery.outputs.append(output);
    }
    co_return delivery;
}

static QString outputsWere(qsizetype count)
{
    return count == 1 ? u"One output was"_s : u"%1 outputs were"_s.arg(count);
}

QCoro::Task<JobResult> JobResults::readablePart(JobRun run, Delivery delivery)
{
    JobResult result;
    qsizetype blocked = 0, missing = 0;
    for (const Delivery::Output &output : std::as_const(delivery.outputs)) {
        missing += output.isMissing();
        if (output.media) {
            result.outputs.append({output.delivered, *output.media});
            blocked += output.delivered.blocked;
        }
    }
    if (result.outputs.isEmpty()) {
        qWarning("%s", qPrintable(delivery.outputs.value(0).problem));
        const QFuture<void> aside = onWorker([recovery = recoveryOf(run)] { recovery.setAside(); }, &m_workers);
        co_await aside;
        throw PeloraError(u"What the model delivered isn’t a readable picture, clip or sound. It was set aside in "
                          "the workspace, under .pelora/recovery."_s);
    }
    if (missing > 0)
        result.notices.append(outputsWere(missing) + u" no longer to be had from the provider. The rest was saved."_s);
    if (const qsizetype unreadable = delivery.outputs.size() - result.outputs.size() - missing)
        result.notices.append(outputsWere(unreadable)
            + u" not readable, and set aside in the workspace, under .pelora/recovery. The rest was saved."_s);
    if (blocked > 0)
        result.notices.append(outputsWere(blocked)
            + u" blocked by the provider’s safety check and came back black. That is charged all the same."_s);
    co_return result;
}

// What was paid for outputs that are left out must not vanish from the accounts.
static GenerationCost shareOf(GenerationCost cost, qsizetype delivered, qsizetype saved)
{
    const double factor = double(delivered) / double(saved);
    cost.perImageUSD *= factor;
    if (cost.credits)
        *cost.credits *= factor;
    return cost;
}

static void linkReferences(Edit &edit, const Tables &tables, const GenerationRequest &request, const Generation &generation)
{
    for (qsizetype position = 0; position < request.referenceIDs.size(); ++position) {
        const QUuid &id = request.referenceIDs[position];
        if (!tables.assets.record(id))
            continue; // deleted for good before the job was retried
        edit.insert(ReferenceAsset(generation.id, id, position));
        edit.insert(AssetRelationship(id, generation.assetID, request.relationshipFor(id)));
    }
}

QCoro::Task<QList<QUuid>> JobResults::save(JobRun run, JobResult result, Delivery delivery, double elapsed)
{
    const Tables &tables = run.library->tables();
    const bool intoTrash = m_shell.store.salvaging().contains(run.jobID);
    const std::optional<FalModel> model = m_shell.catalog.model(run.request.model);
    const Date now = Date::now(); // one moment for all of them, so that those of another job don't come between
    QList<NewMedia> media;
    for (const JobResult::Output &output : std::as_const(result.outputs)) {
        media.append(output.media);
        media.last().asset.createdAt = now;
        media.last().asset.deletedAt = intoTrash ? std::optional(now) : std::nullopt;
    }

    std::optional<RemoteHandle> handle = JobRecord{run.library, run.jobID}.remote();
    const MoreRows rows = [&](Edit &edit, const Rows<Asset> &assets) {
        throwIfStopped(run.stop);
        const GenerationJob *job = required(tables.jobs, run.jobID);
        for (qsizetype i = 0; i < assets.size(); ++i) {
            const GeneratedOutput &output = result.outputs[i].delivered;
            Generation generation(assets[i]->id, *job, run.request, model ? &*model : nullptr, elapsed,
                output.seed ? output.seed : run.request.seed);
            if (output.cost)
                generation.recordCost(shareOf(*output.cost, delivery.outputs.size(), assets.size()));
            linkReferences(edit, tables, run.request, *edit.insert(std::move(generation)));
        }
        if (const auto projectID = assets.first()->projectID; projectID && !intoTrash)
            edit.set(tables.projects.record(*projectID), &Project::coverAssetID, assets.first()->id);
        edit.set(job, &GenerationJob::remoteStateRaw, rawText(RemoteState::saved));
        if (handle && std::exchange(handle->result, std::nullopt)) // it isn't needed any more
            edit.set(job, &GenerationJob::remoteHandleData, std::optional(encodeJson(*handle)));
        const QString detail = u"Saved "_s + counted(assets.size(), u"output"_s);
        setStatus(edit, job, intoTrash ? JobStatus::cancelled : JobStatus::completed,
            (QStringList(detail) + result.notices).join(u". "));
    };
    const std::optional<QUuid> projectID = required(tables.jobs, run.jobID)->projectID;
    const QList<QUuid> assetIDs = co_await m_whileAlive(addMedia(run.library, media, projectID, rows));
    if (!result.notices.isEmpty())
        Q_EMIT m_shell.store.notice(result.notices.join(u' '));
    co_return assetIDs;
}

QCoro::Task<> JobResults::release(JobRun run, Delivery delivery)
{
    QStringList unreadable;
    for (const Delivery::Output &output : std::as_const(delivery.outputs)) {
        if (!output.media && !output.isMissing())
            unreadable.append(output.delivered.file);
    }
    try {
        co_await m_whileAlive(run.library->durable());
        m_shell.store.extraCharges().remove({run.jobID});
        const QFuture<void> removing =
            onWorker([recovery = recoveryOf(run), unreadable] { recovery.remove(unreadable); }, &m_workers);
        co_await removing;
    } catch (const PeloraError &error) {
        qWarning("%s", error.what()); // the next opening of the workspace tries again
    }
}

QFuture<void> JobResults::keepIfUnsaved(const JobRecord &job)
{
    try {
        GenerationJob whole = *required(job.library->tables().jobs, job.id);
        whole.requestData = job.library->read(job.row(), &GenerationJob::requestData);
        whole.remoteHandleData = job.library->read(job.row(), &GenerationJob::remoteHandleData);
        // The workers of this object may be about to end with it.
        return onWorker(
            [whole, recovery = ResultRecovery(job.library->workspace(), job.id), saving = job.library->durable()]() mutable {
                try {
                    saving.waitForFinished();
                } catch (const PeloraError &) {
                    recovery.keepJob(whole);
                }
            });
    } catch (const PeloraError &error) {
        qWarning("%s", error.what());
        return {};
    }
}

QCoro::Task<QList<QUuid>> JobResults::unreleased()
{
    const std::weak_ptr<Library> opened = m_shell.store.library();
    const QFuture<QList<QUuid>> listing = onWorker(
        [workspace = m_shell.store.requireLibrary().workspace()] { return ResultRecovery::jobsIn(workspace); }, &m_workers);
    const QList<QUuid> waiting = co_await m_whileAlive(listing);
    const std::shared_ptr<Library> library = opened.lock();
    if (library != m_shell.store.library())
        co_return {};
    QSet<QUuid> jobs(waiting.begin(), waiting.end());
    for (const ExtraCharge &charge : std::as_const(m_shell.store.extraCharges().entries))
        jobs.insert(charge.id);
    jobs.removeIf([&](const QUuid &id) { return JobRecord{library, id}.remoteState() != RemoteState::saved; });
    co_return jobs.values();
}
