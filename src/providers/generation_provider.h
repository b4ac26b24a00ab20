#pragma once

#include "model/fal_model.h"
#include "model/remote_job.h"
#include "model/request.h"
#include "providers/result_recovery.h"

#include <QCoroTask>

#include <functional>
#include <map>
#include <memory>
#include <stop_token>

// One run of a request.
struct GenerationRun {
    // Awaited before the run goes on, so what it stores is on disk first. What it throws ends the run; but a job that is paid
    // runs on when its handle can't be stored, and the handle comes again with the next update.
    using Update = std::function<QCoro::Task<>(ProviderUpdate)>;

    GenerationRequest request;
    QList<ReferenceInput> references;   // one for each of request.referenceIDs
    QString key;                        // what the provider is paid with
    std::optional<RemoteHandle> resume; // the remote job of an earlier run: it goes on, and nothing is sent or paid again
    Update update;
    ResultRecovery results; // where the outputs are kept
    // A stop leaves the remote job to whoever has its handle, to cancel or to resume. One that comes while the request is being
    // sent ends the run only after the handle is reported.
    std::stop_token stop = {};
};

// The inputs of the request's body, with the address of each reference.
FalModel::Inputs inputsOf(const GenerationRequest &request, const QStringList &addresses);

enum class CancelOutcome {
    Accepted, // the model is told, which may go on to its end all the same
    TooLate   // the job had finished, so it is paid and its result can be fetched
};

// What a remote job does after its cancel was accepted.
enum class AfterCancel {
    Running,
    Finished,  // all the same: it is paid, and its result can be fetched
    Stopped,   // it will deliver nothing
    Forgotten, // nobody knows any more whether it has finished
};

// Somebody who runs requests. It keeps no state between runs, and outlives them: stop them first.
class GenerationProvider {
public:
    virtual ~GenerationProvider() = default;

    virtual QList<ModelOption> listModels() const = 0;
    // Returns the outputs in order; they already wait in run.results. Every failure is a text for the user.
    virtual QCoro::Task<QList<GeneratedOutput>> generateImage(GenerationRun run) = 0;
    // When cancelling fails, nobody knows what became of the job.
    virtual QCoro::Task<CancelOutcome> cancelJob(RemoteHandle handle, QString key) = 0;
    virtual QCoro::Task<AfterCancel> afterCancel(RemoteHandle handle, QString key);
    // "IN_QUEUE", "IN_PROGRESS" or "COMPLETED". Only providers with remote jobs of the own key know it.
    virtual QCoro::Task<QString> fetchJobStatus(RemoteHandle handle, QString key, std::stop_token stop = {});
};

// A request was sent, and nobody knows whether it was accepted: it may have been paid for, so only the user may decide to send
// it again. A process that ended between ProviderUpdate::submitting and the handle leaves its job in this state, too. A run that
// ends otherwise, also with Cancelled, has sent nothing or reported the handle.
class SubmissionUnclear : public PeloraError {
public:
    explicit SubmissionUnclear(const QString &reason = u"Pelora ended while this request was being sent."_s);
    // This form keeps the error's own words, without the warning about the user's fal.ai account.
    explicit SubmissionUnclear(const PeloraError &error)
        : PeloraError(error)
    {
    }
};

// The provider refused the request, or the remote job failed or is gone. Asking about it again gives the same answer for ever, so
// only a new request can help. After any other failure a run that has a handle can be resumed.
class RemoteJobEnded : public PeloraError {
public:
    using PeloraError::PeloraError;
};

// The model refused the request or broke on it, and nothing is billed for that.
class ModelFailed : public RemoteJobEnded {
public:
    using RemoteJobEnded::RemoteJobEnded;
};

// The provider doesn't know the job any more.
class ResultGone : public RemoteJobEnded {
public:
    ResultGone()
        : RemoteJobEnded(u"fal.ai no longer has this result."_s)
    {
    }
};

// It was forgotten before anybody saw its end, so it may have been paid for.
class RemoteJobForgotten : public ResultGone { };

// The back end of old requests. It only explains itself.
class RetiredProvider : public GenerationProvider {
public:
    QList<ModelOption> listModels() const override { return {}; }
    QCoro::Task<QList<GeneratedOutput>> generateImage(GenerationRun run) override;
    QCoro::Task<CancelOutcome> cancelJob(RemoteHandle handle, QString key) override;
};

// Which provider serves a request. Retired ones are there from the start.
class ProviderRegistry {
public:
    ProviderRegistry();

    void add(ProviderID id, std::unique_ptr<GenerationProvider> provider);
    GenerationProvider &provider(ProviderID id) const;

private:
    std::map<ProviderID, std::unique_ptr<GenerationProvider>> m_providers;
};
