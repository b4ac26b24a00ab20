#pragma once

#include "base/lifetime.h"
#include "billing/billing_state.h"
#include "composer/pelora_intent.h"
#include "library/library.h"
#include "model/comparison_model.h"

class ComposerState;
class Jobs;
class Payment;
class Place;
struct Shell;

// What one press of Generate stands for. Whatever changes before it is sent, while a question or the keyring is open, belongs to
// the next one.
struct GenerationOrder {
    GenerationRequest request;
    QList<ComparisonModel> models;
    std::optional<QUuid> projectID;
    QString text; // of the prompt bar
    Billing payer = Billing::ownKey;
    std::weak_ptr<Library> library;
};

// Carries out what the user asks for in the prompt bar, and says there how it went.
class PeloraCommandRouter {
public:
    PeloraCommandRouter(const Shell &shell, Payment &payment, Jobs &jobs, ComposerState &composer);

    // False if it was refused: then nothing has changed, and the text is still there.
    QCoro::Task<bool> route(PeloraIntent intent);
    QCoro::Task<bool> generate(GenerationOrder order);
    GenerationOrder order(const Intent::GenerateMedia &instruction) const; // throws PeloraError

private:
    // They return what the user reads of their success, and throw PeloraError.
    QCoro::Task<QString> carryOut(GenerationOrder order);
    QCoro::Task<QString> carryOut(Intent::GenerateMedia instruction);
    QCoro::Task<QString> carryOut(Intent::SearchAssets search);
    QCoro::Task<QString> carryOut(Intent::FilterAssets wanted);
    QCoro::Task<QString> carryOut(Intent::MoveAssets move);
    QCoro::Task<QString> carryOut(Intent::FavoriteAssets change);
    QCoro::Task<QString> carryOut(Intent::SetAssetStatus change);
    QCoro::Task<QString> carryOut(Intent::CreateProject wanted);
    QCoro::Task<QString> carryOut(Intent::CompareAssets);
    QCoro::Task<QString> carryOut(Intent::ShowLineage);
    QCoro::Task<QString> carryOut(Intent::ShowGallery);
    QCoro::Task<QString> carryOut(Intent::Unsupported refused);
    QCoro::Task<QString> carryOut(Intent::Unknown refused);

    QCoro::Task<bool> told(QString text, std::function<QCoro::Task<QString>()> work);
    Rows<Asset> selected() const;
    QList<QUuid> selectedIDs(const QString &refusal) const; // throws it when nothing is selected
    void goTo(const Place &place);                          // without filters
    void showGallery(const Place &place);
    void showResults(const Intent::FilterAssets &wanted); // of the whole library

    const Shell &m_shell;
    Payment &m_payment;
    Jobs &m_jobs;
    ComposerState &m_composer;
    Lifetime m_whileAlive;
};
