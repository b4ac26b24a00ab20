#pragma once

#include "jobs/jobs.h"
#include "model/request.h"

#include <QDateTime>
#include <QUrl>

// The card of one job: what it shows, and what its buttons do. Each `JobPlaceholder` has its own, which follows the job by
// itself, so that progress concerns no list in which the card stands.
class JobCardViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Jobs *jobs READ jobs WRITE setJobs REQUIRED)
    Q_PROPERTY(QVariant jobID READ jobID WRITE setJobID NOTIFY changed) // QML knows no UUID
    Q_PROPERTY(int outputIndex MEMBER m_outputIndex NOTIFY changed)

    Q_PROPERTY(bool active READ isActive NOTIFY changed)
    Q_PROPERTY(QString label READ label NOTIFY changed) // what assistive technology reads
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString modelName READ modelName NOTIFY changed)
    Q_PROPERTY(QString problem READ problem NOTIFY problemChanged) // the job's failure, or its progress
    Q_PROPERTY(QUrl referenceThumbnail READ referenceThumbnail NOTIFY changed)

    // While it is active
    Q_PROPERTY(bool makesSound READ makesSound NOTIFY changed)
    Q_PROPERTY(bool liesUnderClip READ liesUnderClip NOTIFY changed) // the sound is for the reference clip
    Q_PROPERTY(int seed READ seed NOTIFY changed)
    Q_PROPERTY(QDateTime started READ started NOTIFY changed)

    // When it has ended
    Q_PROPERTY(QString quotedPrompt READ quotedPrompt NOTIFY changed)
    Q_PROPERTY(QString statusWord READ statusWord NOTIFY changed)
    Q_PROPERTY(QString prompt READ prompt NOTIFY changed)
    Q_PROPERTY(QString origin READ origin NOTIFY changed) // the line of model, payment and date
    Q_PROPERTY(QString billingNote READ billingNote NOTIFY problemChanged)

public:
    Jobs *jobs() const { return m_jobs; }
    void setJobs(Jobs *jobs);
    QVariant jobID() const { return m_jobID; }
    void setJobID(const QVariant &id);

    bool isActive() const { return job() && job()->isActive(); }
    QString label() const;
    QString title() const;
    QString modelName() const;
    QString problem() const { return job() ? job()->errorMessage.value_or(job()->detail) : QString(); }
    QUrl referenceThumbnail() const;

    bool makesSound() const;
    bool liesUnderClip() const { return makesSound() && m_request->layUnder && !referenceThumbnail().isEmpty(); }
    int seed() const { return int(qHash(m_jobID) % 997) + 211 * m_outputIndex; } // neighbours move visibly out of step
    QDateTime started() const;

    QString quotedPrompt() const;
    QString statusWord() const { return m_status.left(1).toUpper() + m_status.mid(1).toLower(); }
    QString prompt() const { return m_request ? m_request->prompt : QString(); }
    QString origin() const;
    QString billingNote() const;

    Q_INVOKABLE void cancel();
    Q_INVOKABLE void retry();
    Q_INVOKABLE void dismiss();
    Q_INVOKABLE void copyDetails();

Q_SIGNALS:
    void changed();
    void problemChanged();

private:
    const GenerationJob *job() const;
    void read();
    void follow();

    Jobs *m_jobs = nullptr;
    QUuid m_jobID;
    int m_outputIndex = 0;
    QString m_status;
    std::optional<GenerationRequest> m_request; // the request as it was when the job got that status
    std::optional<QString> m_thumbnail;         // the path of its reference's thumbnail at that time
};
