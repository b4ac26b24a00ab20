#pragma once

#include "assistant/fal_assistant.h"

#include <QSet>

class BillingState;

// Has the language model review pictures. A review goes on when nobody waits for it any more, and is kept with the library.
class ImageReviews : public QObject {
    Q_OBJECT

public:
    ImageReviews(const Shell &shell, const BillingState &billing, FalAssistant &assistant);

    QCoro::Task<> review(QUuid assetID); // does nothing while one of this picture runs; throws PeloraError
    bool isRunning(const QUuid &assetID) const { return m_running.contains(assetID); }
    bool waits(const QUuid &assetID) const; // for earlier requests of the same account
    QString priceText() const { return m_assistant.priceText(2); }

Q_SIGNALS:
    void changed();

private:
    void keep(const QUuid &assetID, const FalAssistant::Reply &reply);

    const Shell &m_shell;
    FalAssistant &m_assistant;
    QSet<QUuid> m_running;
    Lifetime m_whileAlive;
};
