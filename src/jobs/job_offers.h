#pragma once

#include "base/lifetime.h"
#include "model/generation_job.h"

#include <QObject>
#include <QSet>
#include <QThreadPool>

class LibraryStore;

// What the user can still do about a job.
enum class JobOffer {
    none,  // it is under way, or its result has come
    retry, // goes on with what was paid or may have been, else it is a new request
    save   // its paid result is kept: it can be saved without a purchase, also just as the model gave it
};

// Whoever shows a job, or tells of it, asks this. `isKept`: a result of the job is in the recovery folder.
JobOffer jobOffer(const LibraryStore &store, const GenerationJob &job, bool isKept);
QString titleOf(JobOffer offer); // of its button; empty for none

// The same for views, which must not wait for the disk: a worker looks which results are kept as the workspace opens, and again
// after each run of a job. Whoever pays looks at the disk itself.
class JobOffers : public QObject {
    Q_OBJECT

public:
    explicit JobOffers(LibraryStore &store);

    JobOffer of(const GenerationJob &job) const;
    QCoro::Task<> lookAgain(QUuid jobID);

Q_SIGNALS:
    void changed(const QUuid &jobID);

private:
    LibraryStore &m_store;
    QSet<QUuid> m_kept;
    QThreadPool m_worker; // one thread, so that the latest look counts
    Lifetime m_whileAlive;
};
