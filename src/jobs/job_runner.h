#pragma once

#include "jobs/job_results.h"

class Payment;
struct FalModel;

// Takes one job from "queued" to its end: from the result that is kept, else from its remote job, else from the beginning.
class JobRunner {
public:
    JobRunner(const Shell &shell, Payment &payment, const JobSteps &steps);

    // Never fails: the job says how it ended. After a stop its status is left alone, but it still gets to know its remote job.
    QCoro::Task<> run(JobRecord job, std::stop_token stop);

    // Makes up for what the application didn't come to before it ended, once results were saved.
    QCoro::Task<> finishSaved();
    // Brings jobs into the open library that were queued in one whose place it has taken. They wait there for Retry.
    QCoro::Task<> takeUpKept();

    JobResults &results() { return m_results; }

private:
    QCoro::Task<bool> isInterrupted(JobRecord job, std::stop_token stop);
    QCoro::Task<> makeResult(JobRecord job, JobRun run);
    QCoro::Task<> finish(JobRun run, QList<QUuid> assetIDs, Delivery delivery);
    QCoro::Task<QList<GeneratedOutput>> fetch(JobRecord job, JobRun run);
    QCoro::Task<JobInput> prepareInput(JobRun run);
    QCoro::Task<> apply(JobRecord job, ProviderUpdate update, QString key);
    void recordPaid(const JobRecord &job);

    const Shell &m_shell;
    Payment &m_payment;
    const JobSteps &m_steps;
    JobResults m_results;
    QSet<QUuid> m_finishing;
    Lifetime m_whileAlive;
};

// They throw PeloraError: when the request is damaged, and when one of its references is gone, in the Trash or of another kind
// than the model takes.
GenerationRequest readableRequest(const JobRecord &job);
Rows<Asset> referencesOf(const GenerationRequest &request, const std::optional<FalModel> &model, const Tables &tables);
