#pragma once

#include "base/lifetime.h"
#include "model/comparison_model.h"
#include "shell/shell.h"

class JobQueue;
class Library;
class Payment;
struct FalListing;

// What the user saw on asking for something: who pays for it, and in which workspace.
struct OrderTerms {
    std::weak_ptr<Library> library;
    ProviderID named = ProviderID::fal; // the provider that the requests will name
    ProviderID payer = ProviderID::fal;
};

// Turns requests into jobs. They throw PeloraError, and have stored nothing then.
//
//   const OrderTerms terms = orders.terms();      as the user presses the button
//   …                                             whatever has to be waited for
//   co_await m_whileAlive(orders.settled(terms));
//   orders.enqueueRequests(…);
class JobOrders {
public:
    JobOrders(const Shell &shell, Payment &payment, JobQueue &queue);

    OrderTerms terms(ProviderID named = ProviderID::fal) const;
    // Gives a locked keyring another chance. Throws PeloraError if the workspace, or who pays, isn't the same any more.
    QCoro::Task<> settled(OrderTerms terms);

    // Returns the ids of the jobs. Requests of a comparison get their contact sheet. Without a project they belong to the Inbox.
    QList<QUuid> enqueueRequests(
        QList<GenerationRequest> requests, const std::optional<QUuid> &projectID, const std::optional<QString> &sheetTitle = {});
    // One request for several models. Returns the id of the comparison.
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
