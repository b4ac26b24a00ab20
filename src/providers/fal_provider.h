#pragma once

#include "base/lifetime.h"
#include "providers/fal_job.h"

// Runs requests on the provider's queue, paid with the user's own key. Each request is submitted once; every later run of it
// goes on with the same remote job.
class FalProvider : public GenerationProvider {
public:
    FalProvider(ProviderSession session, FalCatalog &catalog, FalPricing &pricing,
        std::chrono::milliseconds pollEvery = std::chrono::seconds(2));

    QList<ModelOption> listModels() const override;
    QCoro::Task<QList<GeneratedOutput>> generateImage(GenerationRun run) override;
    QCoro::Task<CancelOutcome> cancelJob(RemoteHandle handle, QString key) override;
    QCoro::Task<AfterCancel> afterCancel(RemoteHandle handle, QString key) override;
    QCoro::Task<QString> fetchJobStatus(RemoteHandle handle, QString key, std::stop_token stop = {}) override;

    // Puts a picture, clip or sound into the provider's storage, and returns its address there.
    QCoro::Task<QString> upload(ReferenceInput reference, QString key, std::stop_token stop = {});

    // A request whose answer is no file, for a language model say. It is sent once, and throws SubmissionUnclear when nobody
    // knows whether it arrived.
    QCoro::Task<RemoteHandle> submit(QString model, QJsonObject input, QString key);
    // What a finished job has answered. Throws RemoteJobEnded when that will never come.
    QCoro::Task<QJsonObject> fetchAnswer(RemoteHandle handle, QString key, std::stop_token stop = {});

private:
    QCoro::Task<RemoteHandle> submit(GenerationRun run);
    QCoro::Task<AfterCancel> lookAfterCancel(RemoteHandle handle, QString key);

    const FalQueue m_queue;
    Lifetime m_whileAlive;
};
