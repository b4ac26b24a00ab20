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
    // sent cancels the job, as nobody has its handle yet.
    std::stop_token stop = {};
};

// Somebody who runs requests. It keeps no state between runs, and outlives them: stop them first.
class GenerationProvider {
public:
    virtual ~GenerationProvider() = default;

    virtual QList<ModelOption> listModels() const = 0;
    // The outputs, in order; they already wait in run.results. Every failure is a text for the user.
    virtual QCoro::Task<QList<GeneratedOutput>> generateImage(GenerationRun run) = 0;
    virtual QCoro::Task<> cancelJob(RemoteHandle handle, QString key) = 0;
};

// A request was sent, and nobody knows whether it was accepted: it may have been paid for, so only the user may decide to send
// it again. A process that ended between ProviderUpdate::submitting and the handle leaves its job in this state, too. A run that
// ends otherwise, also with Cancelled, has sent nothing or reported the handle.
class SubmissionUnclear : public PeloraError {
public:
    explicit SubmissionUnclear(const QString &reason = QStringLiteral("Pelora ended while this request was being sent."));
};

// The back end of old requests. It only explains itself.
class RetiredProvider : public GenerationProvider {
public:
    QList<ModelOption> listModels() const override { return {}; }
    QCoro::Task<QList<GeneratedOutput>> generateImage(GenerationRun run) override;
    QCoro::Task<> cancelJob(RemoteHandle handle, QString key) override;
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
