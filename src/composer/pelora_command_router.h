#pragma once

#include "base/lifetime.h"
#include "composer/pelora_intent.h"
#include "library/library.h"

class ComposerState;
class GalleryCells;
class Jobs;
class Place;
struct GenerationOrder;
struct Shell;

// Carries out what the user asks for in the prompt bar, and says there how it went.
class PeloraCommandRouter {
public:
    PeloraCommandRouter(const Shell &shell, Jobs &jobs, GalleryCells &cells, ComposerState &composer);

    // Gives what carries out an intent. That returns false if it was refused: then nothing has changed, and the text is still
    // there. Throws PeloraError for a generation that can't be ordered.
    using Work = std::function<QCoro::Task<bool>()>;
    Work route(const PeloraIntent &intent);

private:
    GenerationOrder prepared(const Intent::GenerateMedia &instruction) const;
    template<class Command>
    static Command prepared(const Command &command)
    {
        return command;
    }

    // They return what the user reads of their success, and throw PeloraError.
    QCoro::Task<QString> carryOut(GenerationOrder order);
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
    void clearSent(const GenerationOrder &order);
    Rows<Asset> selected() const;
    QList<QUuid> selectedIDs(const QString &refusal) const; // throws it when nothing is selected
    void goTo(const Place &place);                          // without filters
    void showGallery(const Place &place);
    void showResults(const Intent::FilterAssets &wanted); // of the whole library

    const Shell &m_shell;
    Jobs &m_jobs;
    GalleryCells &m_cells;
    ComposerState &m_composer;
    Lifetime m_whileAlive;
};
