#pragma once

#include "base/lifetime.h"
#include "model/comparison_model.h"
#include "shell/shell.h"

class JobQueue;
class Library;
class Payment;
struct FalListing;

// What the user saw on asking for something: who pays for it, how many credits it takes, and in which workspace.
struct OrderTerms {
    std::weak_ptr<Library> library;
    ProviderID named = ProviderID::fal; // the provider that the requests will name
    ProviderID payer = ProviderID::fal;
    QList<GenerationRequest> priced = {}; // while credits pay: what the price was told for,
    std::optional<qint64> credits = {};   // and that price, if it was known
};

// Turns requests into jobs. They throw PeloraError, and have stored nothing then.
//
//   const OrderTerms terms = orders.terms(requests);      as the user presses the button
//   …                                             whatever has to be waited for
//   co_await m_whileAlive(orders.settled(terms));
//   orders.enqueueRequests(…);
class JobOrders {
public:
    JobOrders(const Shell &shell, Payment &payment, JobQueue &queue);

    // `priced` are the requests for which the user saw a price. They all name one provider.
    OrderTerms terms(const QList<GenerationRequest> &priced) const;
    // Gives a locked keyring another chance, and asks for credit prices that may have changed. Throws PeloraError if the
    // workspace, or who pays, isn't the same any more, or if it takes more credits than the user knows of.
    QCoro::Task<> settled(OrderTerms terms);

    // Returns the ids of the jobs. Requests of a comparison get their contact sheet. Without a project they belong to the Inbox.
    QList<QUuid> enqueueRequests(
        QList<GenerationRequest> requests, const std::optional<QUuid> &projectID, const std::optional<QString> &sheetTitle = {});
    // One request for several models, as each of them gets it.
    QList<GenerationRequest> comparison(const GenerationRequest &request, const QList<ComparisonModel> &models) const;
    // Returns the id of the comparison.
    QUuid enqueueComparison(
        const GenerationRequest &request, const QList<ComparisonModel> &models, const std::optional<QUuid> &projectID);
    // Runs a listed tool on one item, and adds it to the user's models if need be. The window shows what goes wrong. The same
    // order isn't placed again while it still waits for something.
    QCoro::Task<> runTool(
        FalListing tool, QUuid assetID, RelationshipType relationship, QString prompt = {}, QMap<QString, QString> options = {});

    // Whether a request would be taken, paid as it would be now.
    void checkReady(GenerationRequest request, bool ignoringReferences = false) const;

private:
    GenerationRequest completed(GenerationRequest request, bool ignoringReferences = false) const;

    const Shell &m_shell;
    Payment &m_payment;
    JobQueue &m_queue;
    QList<GenerationRequest> m_toolsWaiting;
    Lifetime m_whileAlive;
};
