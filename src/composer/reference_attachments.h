#pragma once

#include "base/lifetime.h"
#include "composer/composer_state.h"
#include "references/saved_reference_suggestion.h"
#include "shell/shell.h"
#include "store/library_store.h"

// Attaches images to the prompt: files from anywhere, and saved references. How an attached image is called is decided by
// `ComposerState`.
class ReferenceAttachments : public QObject {
    Q_OBJECT

public:
    ReferenceAttachments(const Shell &shell, ComposerState &state)
        : m_shell(shell)
        , m_state(state)
    {
        connect(&state, &ComposerState::importingReferencesChanged, this, [this] {
            if (!m_state.importingReferences())
                m_importing.reset();
        });
    }

    // The status line tells how it went. Files before one that fails stay attached.
    void importReferences(const QStringList &paths);

    // Returns the name by which the prompt can mention it. Throws PeloraError.
    QString attachReference(const SavedReference &reference);

    // For the @ menu of the prompt: the saved references of which an image can still be attached, and what choosing one of them
    // does. It returns the name to write, or none when the status line tells why there is none.
    QList<SavedReferenceSuggestion> referenceSuggestions() const;
    std::optional<QString> attachMentioned(const QUuid &referenceID);
    // Attaches a saved reference, and leads the user to the prompt; or the status line tells why it can't be attached.
    void attachSaved(const QUuid &referenceID);

private:
    QCoro::Task<> import(QStringList paths);
    void attach(const QUuid &assetID);

    const Shell &m_shell;
    ComposerState &m_state;
    LibraryStore::Running m_importing; // until the prompt has all images, or is another one
    Lifetime m_whileAlive;
};
