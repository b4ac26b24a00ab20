#pragma once

#include "assistant/audio_rewrite.h"
#include "assistant/fal_assistant.h"
#include "assistant/image_reviews.h"
#include "assistant/rewrite.h"

// What the language model does for people.
class Assistant {
public:
    Assistant(const Shell &shell, Payment &payment);

    FalAssistant &falAssistant() { return m_falAssistant; }

    // Has a text written anew. `rules` says how, the references are those that it may mention. Throws PeloraError.
    QCoro::Task<Rewrite> rewrite(QString text, QString rules, QList<ReferenceBinding> references, std::optional<QUuid> projectID);
    // The same for the texts of a sound. `options` are those of `audioRules`.
    struct AudioRewrite {
        AudioPromptImprovement texts; // the extras are all there, also those that the rewrite has left alone
        QString cost;                 // for people; may be empty
    };
    QCoro::Task<AudioRewrite> rewriteAudio(
        AudioPromptImprovement texts, FalModel model, QMap<QString, QString> options, std::optional<QUuid> projectID);
    QString workingTitle() const; // of a MagicChip while a text is written anew

private:
    QCoro::Task<FalAssistant::Reply> askForRewrite(
        QString rules, QString message, QString detail, std::optional<QUuid> projectID);

    FalAssistant m_falAssistant;
    ImageReviews m_reviews;
};
