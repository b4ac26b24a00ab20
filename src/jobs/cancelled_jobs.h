#pragma once

#include "base/lifetime.h"
#include "jobs/job_record.h"
#include "providers/generation_provider.h"
#include "store/library_store.h"

#include <map>

class Payment;

// What the queue keeps of a job while it runs or stops.
struct JobTask {
    std::stop_source stop;
    LibraryStore::Running busy;
    bool failureTold = false;
};
using JobTasks = std::map<QUuid, JobTask>;

// What follows a cancel: the remote job is told, and watched until it has stopped or finished. A result that is paid for all the
// same is fetched into the Trash.
class CancelledJobs : public QObject {
    Q_OBJECT

public:
    static constexpr QLatin1String localDetail{"Cancelled locally; remote processing may still be billed."};

    CancelledJobs(LibraryStore &store, Payment &payment, const JobTasks &tasks);

    // For a job whose run has ended. Never fails. Ends with what the remote job does; none when nobody knows.
    QCoro::Task<std::optional<AfterCancel>> stopRemote(JobRecord job);
    // With that, once the job has no task any more.
    void follow(const JobRecord &job, std::optional<AfterCancel> state);
    void endSalvage(const JobRecord &job);

    // Before a retry: the own key must not buy again what a model has finished all the same. Throws PeloraError while it runs.
    QCoro::Task<> checkStopped(JobRecord job);

    // Asks once about jobs whose watch ended with the application.
    QCoro::Task<> settleCancelled();
    bool isSettleCandidate(const GenerationJob &job, Date since) const;

    double cancelWatchSeconds = 15; // between two looks

Q_SIGNALS:
    void salvageQueued();

private:
    QCoro::Task<std::optional<AfterCancel>> cancelRemote(JobRecord job, RemoteHandle remote);
    QCoro::Task<std::optional<AfterCancel>> ask(JobRecord job, RemoteHandle remote);
    void note(const JobRecord &job, std::optional<AfterCancel> state);
    void salvage(const JobRecord &job);
    QCoro::Task<> watch(std::weak_ptr<Library> library, QUuid jobID);
    QCoro::Task<bool> settle(JobRecord job);
    bool isOrdered(const JobRecord &job) const;
    bool isUnsettled(const JobRecord &job) const;

    LibraryStore &m_store;
    Payment &m_payment;
    const JobTasks &m_tasks;
    LibraryStore::Running m_settling;
    Lifetime m_whileAlive;
};
