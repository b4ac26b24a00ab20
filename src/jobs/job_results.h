#pragma once

#include "base/lifetime.h"
#include "jobs/job_record.h"
#include "jobs/job_steps.h"
#include "shell/shell.h"

#include <QThreadPool>

// The outputs that a provider delivered, each with its media if it is any.
struct Delivery {
    struct Output {
        GeneratedOutput delivered;
        std::optional<NewMedia> media;
        QString problem; // without media

        bool isMissing() const { return delivered.file.isEmpty(); }
    };
    QList<Output> outputs;

    bool isReadable() const;                   // all of it that came
    void completeWith(const Delivery &second); // of the same outputs
};

// Brings what was paid for into the library. Until it is safe there, it waits in the recovery folder, and its charge in the
// ledger.
class JobResults {
public:
    explicit JobResults(const Shell &shell);

    void recordCharge(const JobRecord &job, const GenerationCost &charge);
    // The result will never come. Its charge stays in the ledger, apart from the job once that is made again.
    void noteLoss(const QUuid &jobID, bool isMadeAgain = false);

    // In the order of their use.
    QCoro::Task<QList<GeneratedOutput>> kept(JobRun run); // empty when nothing usable waits
    QCoro::Task<Delivery> examine(JobRun run, QList<GeneratedOutput> outputs);
    QCoro::Task<JobResult> readablePart(JobRun run, Delivery delivery); // fails when there is none
    // One edit, which also ends the job. Ends with the new assets.
    QCoro::Task<QList<QUuid>> save(JobRun run, JobResult result, Delivery delivery, double elapsed);
    QCoro::Task<> release(JobRun run, Delivery delivery); // never fails

    // A job that its library can't save waits beside its result: a sync may have put another library in the place of that one,
    // which doesn't know the job. Never fails.
    QFuture<void> keepIfUnsaved(const JobRecord &job);

    // The jobs whose results are saved, but weren't released before the application ended.
    QCoro::Task<QList<QUuid>> unreleased();

private:
    const Shell &m_shell;
    QThreadPool m_workers; // a result doesn't wait behind an import
    Lifetime m_whileAlive;
};
