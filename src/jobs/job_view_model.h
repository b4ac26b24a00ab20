#pragma once

#include "jobs/jobs.h"
#include "model/request.h"

#include <QDateTime>

struct Changes;

// One job, as a view follows it by its id.
class JobViewModel : public QObject {
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(Jobs *jobs READ jobs WRITE setJobs REQUIRED)
    Q_PROPERTY(QVariant jobID READ jobID WRITE setJobID NOTIFY changed) // QML knows no UUID
    Q_PROPERTY(int outputIndex MEMBER m_outputIndex NOTIFY changed)

    Q_PROPERTY(bool active READ isActive NOTIFY changed)
    Q_PROPERTY(QString modelName READ modelName NOTIFY changed) // empty when its request can't be read
    Q_PROPERTY(QString prompt READ prompt NOTIFY changed)
    Q_PROPERTY(QString problem READ problem NOTIFY problemChanged) // the job's failure, or its progress
    Q_PROPERTY(QString billingNote READ billingNote NOTIFY problemChanged)
    Q_PROPERTY(bool makesSound READ makesSound NOTIFY changed)
    Q_PROPERTY(QString symbol READ symbol NOTIFY changed) // where there is no picture
    Q_PROPERTY(int seed READ seed NOTIFY changed)
    Q_PROPERTY(QDateTime started READ started NOTIFY changed)

    // When it has ended without a result
    Q_PROPERTY(bool stopped READ isStopped NOTIFY changed)
    Q_PROPERTY(bool cancelled READ isCancelled NOTIFY changed)
    Q_PROPERTY(QString charge READ charge NOTIFY problemChanged) // what is to be said about its money
    // What can be done about it
    Q_PROPERTY(QString retryTitle READ retryTitle NOTIFY offerChanged) // "Retry" or "Save Result"; empty when neither can be
    Q_PROPERTY(bool kept READ isKept NOTIFY offerChanged)              // its result can also be saved as the model gave it

public:
    Jobs *jobs() const { return m_jobs; }
    virtual void setJobs(Jobs *jobs);
    QVariant jobID() const { return m_jobID; }
    void setJobID(const QVariant &id);

    bool isActive() const { return job() && job()->isActive(); }
    QString modelName() const;
    QString prompt() const { return m_request ? m_request->prompt : QString(); }
    QString problem() const;
    QString billingNote() const;
    bool makesSound() const { return output() == MediaType::audio; }
    QString symbol() const;
    int seed() const { return seedOf(m_jobID, m_outputIndex); }
    static int seedOf(const QUuid &jobID, int outputIndex); // neighbours move visibly out of step
    QDateTime started() const;
    bool isStopped() const;
    bool isCancelled() const;
    QString charge() const;
    QString retryTitle() const { return titleOf(offer()); }
    bool isKept() const { return offer() == JobOffer::save; }

    Q_INVOKABLE void cancel();
    Q_INVOKABLE void retry();
    Q_INVOKABLE void saveRawResult();
    Q_INVOKABLE void copyDetails();

Q_SIGNALS:
    void changed();
    void problemChanged();
    void offerChanged();

protected:
    const GenerationJob *job() const;
    const std::optional<GenerationRequest> &request() const { return m_request; }
    const QString &status() const { return m_status; }
    int outputIndex() const { return m_outputIndex; }
    void show(const QUuid &jobID, int outputIndex);

    // Has the job read again when the edit concerns more of it than its progress.
    virtual void follow(const Changes &changes);
    void read();

private:
    MediaType output() const;
    JobOffer offer() const { return job() ? m_jobs->offers().of(*job()) : JobOffer::none; }

    Jobs *m_jobs = nullptr;
    QUuid m_jobID;
    int m_outputIndex = 0;
    QString m_status;
    std::optional<GenerationRequest> m_request; // the request as it was when the job got that status
};
