#pragma once

#include "composer/composer_state.h"
#include "composer/intent_preview.h"

class Payment;

// What the next request will cost, and whether it can be paid for. Worked out once after each change of what it depends on.
class ComposerCosts : public QObject {
    Q_OBJECT

public:
    ComposerCosts(const ComposerState &state, const IntentPreview &preview, Payment &payment);

    struct Credits {
        qint64 total = 0;
        QStringList missing; // names of the models for which nothing is known
    };
    const std::optional<Credits> &creditEstimate() const { return m_creditEstimate; } // none while the own key pays
    const QString &label() const { return m_label; } // beside the title of the button that sends; empty when nothing is known
    const QString &spokenLabel() const { return m_spokenLabel; }
    const QString &tip() const { return m_tip; } // what that button says of the price

Q_SIGNALS:
    void changed();

private:
    std::optional<Credits> m_creditEstimate;
    QString m_label;
    QString m_spokenLabel;
    QString m_tip;
};
