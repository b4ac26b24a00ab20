#pragma once

#include "providers/generation_provider.h"
#include "providers/provider_http.h"

class FalCatalog;
class FalPricing;

// The provider's queue, and what tells the cost of its jobs.
struct FalQueue {
    ProviderSession session;
    FalCatalog &catalog;
    FalPricing &pricing;
    std::chrono::milliseconds pollEvery;
};

// One run on a remote job, from the moment when the provider has accepted it, or from wherever an earlier run has left it, to its
// files.
class FalJob {
public:
    FalJob(const FalQueue &queue, GenerationRun run, RemoteHandle handle);

    QCoro::Task<QList<GeneratedOutput>> finish();
    // Fails with RemoteJobEnded when nothing will come of the job.
    static QCoro::Task<QString> status(FalQueue queue, RemoteHandle handle, QString key, std::stop_token stop);
    static QCoro::Task<QJsonObject> answer(FalQueue queue, RemoteHandle handle, QString key, std::stop_token stop);
    // The provider forgets a job an hour after its end.
    static bool mayBeForgotten(const RemoteHandle &handle);

private:
    QCoro::Task<> report(QString message, std::optional<GenerationCost> charge = {});
    QCoro::Task<> fail(std::exception_ptr failure);
    QCoro::Task<> waitForModel();
    QCoro::Task<> fetchReply();
    QCoro::Task<QList<GeneratedOutput>> download();
    QCoro::Task<> recordCharge(std::optional<double> billedUnits);

    const FalQueue m_queue;
    const GenerationRun m_run;
    RemoteHandle m_handle;
    std::optional<RemoteHandle> m_stored; // the handle as the job has it
    QString m_problem = u"This request could not be saved."_s;
    QString m_error;                      // why its model failed, by its status
    std::optional<GenerationCost> m_cost; // of the whole request, if that is known
};
