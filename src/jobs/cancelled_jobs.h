#pragma once

#include "base/lifetime.h"
#include "jobs/job_record.h"
#include "store/library_store.h"

#include <map>

class Payment;

// What the queue keeps of a job while it runs or stops.
struct JobTask {
    std::stop_source stop;
    LibraryStore::Running busy;
};
using JobTasks = std::map<QUuid, JobTask>;

// What follows a cancel: the remote job is told, held credits are watched until they are freed or spent, and a result that they
// paid for all the same is fetched into the Trash.
class CancelledJobs : public QObject {
    Q_OBJECT

public:
    static constexpr QLatin1String localDetail{"Cancelled locally; remote processing may still be billed."};

    CancelledJobs(LibraryStore &store, Payment &payment, const JobTasks &tasks);

    // For a job whose run has ended. Never fails. Ends with the state of its operation at the gateway; empty when there is none
    // to follow.
    QCoro::Task<QString> stopRemote(JobRecord job);
    // With that state, once the job has no task any more.
    void follow(const JobRecord &job, const QString &state);
    void endSalvage(const JobRecord &job);

    // Asks once about the credits of jobs whose watch ended with the application.
    QCoro::Task<> settleCancelled();
    bool isSettleCandidate(const GenerationJob &job, Date since) const;

    double cancelWatchSeconds = 15; // between two looks

Q_SIGNALS:
    void salvageQueued();

private:
    QCoro::Task<> cancelRemote(JobRecord job, RemoteHandle handle);
    QCoro::Task<QString> cancelCreditsOperation(JobRecord job, QString operationID);
    void note(const JobRecord &job, const QString &state);
    void salvage(const JobRecord &job);
    QCoro::Task<> watch(std::weak_ptr<Library> library, QUuid jobID);
    QCoro::Task<bool> settle(JobRecord job);
    bool isUnsettled(const JobRecord &job) const;

    LibraryStore &m_store;
    Payment &m_payment;
    const JobTasks &m_tasks;
    LibraryStore::Running m_settling;
    Lifetime m_whileAlive;
};
