#pragma once

#include "audio/audio_draft.h"
#include "billing/spending.h"
#include "composer/notices_view_model.h"
#include "jobs/job_orders.h"

#include <QDeadlineTimer>

// The button that has the described sound made, what that will cost, and why it can't be done yet. Sounds are paid with credits
// where there are any, whatever Pay With says.
class AudioOrderViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The sound composer has one.")
    Q_PROPERTY(bool ready READ isReady NOTIFY changed)
    Q_PROPERTY(QString price READ price NOTIFY changed) // empty when it isn't known
    Q_PROPERTY(QString tip READ tip NOTIFY changed)
    Q_PROPERTY(QList<ComposerNotice> notices READ notices NOTIFY changed)

public:
    AudioOrderViewModel(const Shell &shell, Payment &payment, Jobs &jobs, ComposerState &composer, const AudioDraft &draft);

    bool isReady() const;
    const QString &price() const { return m_price; }
    QString tip() const;
    const QList<ComposerNotice> &notices() const { return m_notices; }

    Q_INVOKABLE void generate();
    void setShown(bool shown); // prices are asked for only while somebody can see them

Q_SIGNALS:
    void changed();

private:
    void update();
    OrderCost cost() const;
    QString paymentNote() const;
    QCoro::Task<> order(GenerationRequest request, OrderTerms seen);
    void forgetRefusal();

    const Shell &m_shell;
    Payment &m_payment;
    Jobs &m_jobs;
    ComposerState &m_composer;
    const AudioDraft &m_draft;
    QString m_price;
    QList<ComposerNotice> m_notices;
    QTimer m_priceCheck;
    bool m_shown = false;
    // The text stays after an order. Who presses twice by habit, or before seeing that the first was taken, wants one sound.
    std::optional<GenerationRequest> m_ordered;
    QDeadlineTimer m_pause;                     // until then the same again isn't meant
    std::optional<GenerationRequest> m_refused; // while the status line tells why
};
