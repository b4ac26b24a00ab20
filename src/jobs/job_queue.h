#pragma once

#include "jobs/cancelled_jobs.h"
#include "jobs/job_runner.h"

// What a retry of a job that has ended would buy.
enum class RetryBuys {
    nothing, // what is paid is fetched
    once,    // a request is sent again that may never have arrived; it is charged only once
    anew,    // a new request
    again    // a new request for what may have been bought already, so the user has to agree
};

// Runs the queued jobs of the open workspace, two at a time and oldest first, and does what the user asks of a job. Nothing here
// throws: the window shows what goes wrong.
class JobQueue : public QObject {
    Q_OBJECT

public:
    JobQueue(const Shell &shell, Payment &payment, const JobSteps &steps);
    ~JobQueue() override; // leaves remote jobs running: Retry goes on with them after the next start

    void start(); // whatever is queued and has room

    void cancel(QUuid jobID);
    // Goes on with what was paid or may have been; else it makes a new request, paid as one is now. With `asNewRequest` the payer
    // stays, and true also gives up a remote job of the own key that nothing is known to have been paid for. Where a
    // new request may buy the same again, the user is asked first, unless that is `agreed`.
    QCoro::Task<> retry(QUuid jobID, std::optional<bool> asNewRequest = {}, bool agreed = false);
    RetryBuys retryBuys(const QUuid &jobID) const;
    // Retries a job at once, for an order that has awaited its terms, and has asked the user where that is needed. Throws
    // PeloraError.
    void requeue(const QUuid &jobID);
    void saveRawResult(const QUuid &jobID); // the result that is kept, just as the model gave it
    void dismiss(const QUuid &jobID);       // a failed job: its card goes, and it stays in History

    void setFailureTold(const QUuid &jobID); // by whoever calls this, so that a screen reader doesn't hear of it twice

    bool hasRecoverableResult(const QUuid &jobID) const;
    QString failureDetails(const QUuid &jobID) const;

    CancelledJobs &cancelled() { return m_cancelled; }

Q_SIGNALS:
    void retried(const QUuid &jobID);  // just before it is queued again
    void runEnded(const QUuid &jobID); // whatever has come of it

private:
    std::optional<JobRecord> find(const QUuid &jobID) const;
    QCoro::Task<> work(JobRecord job);
    void announceEnd(const JobRecord &job, bool failureTold) const;
    std::optional<GenerationRequest> newRequest(const JobRecord &job, std::optional<bool> asNewRequest) const;
    void requeueJob(const JobRecord &job, std::optional<bool> asNewRequest, bool agreed, bool raw = false);
    void askToBuyAgain(const JobRecord &job, std::optional<bool> asNewRequest);

    const Shell &m_shell;
    Payment &m_payment;
    JobTasks m_tasks;
    JobRunner m_runner;
    CancelledJobs m_cancelled;
    Lifetime m_whileAlive;
};

// The id under which the gateway is to know a new request; none for another payer.
std::optional<QUuid> newCreditRequestID(ProviderID payer);
