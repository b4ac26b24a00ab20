#pragma once

#include "base/text.h"
#include "jobs/job_view_model.h"

#include <QUrl>

// The card of one job: what it shows, and what its buttons do. Each `JobPlaceholder` has its own, which follows the job by
// itself, so that progress concerns no list in which the card stands.
class JobCardViewModel : public JobViewModel {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString label READ label NOTIFY changed) // what assistive technology reads
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QUrl referenceThumbnail READ referenceThumbnail NOTIFY changed)
    Q_PROPERTY(bool liesUnderClip READ liesUnderClip NOTIFY changed) // the sound is for the reference clip

    // When it has ended
    Q_PROPERTY(QString quotedPrompt READ quotedPrompt NOTIFY changed)
    Q_PROPERTY(QString statusWord READ statusWord NOTIFY changed)
    Q_PROPERTY(QString origin READ origin NOTIFY changed) // the line of model, payment and date

public:
    QString label() const;
    QString title() const;
    QUrl referenceThumbnail() const;
    bool liesUnderClip() const { return makesSound() && request()->layUnder && !referenceThumbnail().isEmpty(); }

    QString quotedPrompt() const;
    QString statusWord() const { return capitalized(status().toLower()); }
    QString origin() const;

    Q_INVOKABLE void dismiss();

protected:
    void follow(const Changes &changes) override;

private:
    QUrl m_thumbnail; // the thumbnail that the card shows
};
