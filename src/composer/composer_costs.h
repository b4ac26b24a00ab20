#pragma once

#include "billing/payment.h"
#include "composer/composer_state.h"
#include "composer/intent_preview.h"

// What the next request will cost, and whether it can be paid for. Worked out once after each change of what it depends on.
class ComposerCosts : public QObject {
    Q_OBJECT

public:
    ComposerCosts(const ComposerState &state, const IntentPreview &preview, Payment &payment);

    const OrderCost &cost() const { return figures().cost; }
    // Beside the title of the button that sends; empty when nothing is known
    const QString &label() const { return figures().label; }
    const QString &spokenLabel() const { return figures().spokenLabel; }
    const QString &tip() const { return figures().tip; }                              // what that button says of the price
    const std::optional<Shortfall> &shortfall() const { return figures().shortfall; } // of credits
    const QString &paymentNote() const { return figures().paymentNote; }              // why nothing can pay; mostly empty

    qint64 count() const; // of the outputs of each model: what the text asks for, or else what is chosen

Q_SIGNALS:
    // Once in a turn of the event loop. It tells, too, of every change of the request's template, of the chosen models and of the
    // mode, and of whether there is a prompt.
    void changed();

private:
    struct Figures {
        OrderCost cost;
        QString label;
        QString spokenLabel;
        QString tip;
        std::optional<Shortfall> shortfall;
        QString paymentNote;
    };
    void change();
    void tell();
    void askForPrices();
    const Figures &figures() const;
    Figures workOut() const;
    void describe(Figures &figures) const;
    QString findPaymentNote(const QList<FalModel> &models) const;

    const ComposerState &m_state;
    const IntentPreview &m_preview;
    Payment &m_payment;
    bool m_hasPrompt = false;
    bool m_telling = false;
    mutable std::optional<Figures> m_figures; // none after a change, until someone asks
};
