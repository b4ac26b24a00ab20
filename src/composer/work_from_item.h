#pragma once

#include "base/lifetime.h"
#include "composer/composer_state.h"
#include "shell/shell.h"

#include <stop_token>

class Payment;
struct Asset;
struct FalListing;

// Gets the prompt bar ready for new work that starts from an item of the library.
class WorkFromItem : public QObject {
    Q_OBJECT

public:
    WorkFromItem(const Shell &shell, ComposerState &state, const Payment &payment)
        : m_shell(shell)
        , m_state(state)
        , m_payment(payment)
    {
    }
    ~WorkFromItem() override { m_adding.request_stop(); }

    static bool canUse(const Asset &asset); // models take pictures only, and none from the Trash

    // The item becomes the one reference. What is wanted of it: referenceFor, variationOf, editedFrom or imageToVideo. Where no
    // model can animate it, one is added first.
    void compose(const QUuid &assetID, RelationshipType relationship, const QString &prompt = {});
    void matchShape(const Asset &asset); // chooses the size that is closest to the item's shape

private:
    void attach(const Asset &asset, RelationshipType relationship, const QString &prompt);
    QCoro::Task<> animate(QUuid assetID, QString prompt, FalListing listing, std::stop_token stop);

    const Shell &m_shell;
    ComposerState &m_state;
    const Payment &m_payment;
    std::stop_source m_adding; // a model, for the item that was chosen last
    Lifetime m_whileAlive;
};
