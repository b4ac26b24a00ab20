#pragma once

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
    bool rewriteWaits() const; // the provider is busy with other requests

private:
    FalAssistant m_falAssistant;
    ImageReviews m_reviews;
};
