#include "composer/composer.h"

#include "shell/app_bus.h"
#include "shell/pages.h"
#include "store/library_store.h"

Composer::Composer(const Shell &shell, Payment &payment, Gallery &gallery, Jobs &jobs)
    : m_shell(shell)
    , m_payment(payment)
    , m_gallery(gallery)
    , m_jobs(jobs)
{
    connect(&shell.bus, &AppBus::peloraWritePrompt, &m_state, &ComposerState::focus);
    connect(&shell.bus, &AppBus::reuseAsked, this, [this](const QUuid &assetID) { m_reusedSettings.reuse(assetID); });
    m_prompt.offerSaved([this] { return m_attachments.referenceSuggestions(); },
        [this](const QUuid &referenceID) { return m_attachments.attachMentioned(referenceID); });
    // The line above the prompt is where work tells what it has to say.
    connect(&shell.store, &LibraryStore::notice, this, [this](const QString &text) { m_state.report(text, false); });
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        const auto &project = m_state.projectID();
        if (project && changes.tables() & LibraryTable::projects && !m_shell.store.tables().projects.record(*project))
            m_state.setProjectID(std::nullopt);
    });
    addReferencePage();
}

void Composer::addReferencePage()
{
    const WorkspaceState &state = m_shell.state;
    const auto follow = [this, &state] {
        const WorkspaceMode::Kind mode = state.mode().kind;
        const Project *project = m_shell.store.tables().projects.record(state.filter().location.projectID().value_or(QUuid()));
        m_savedReferences.setScope({.ofProject = mode == WorkspaceMode::projectReferences,
            .projectID = project ? std::optional(project->id) : std::nullopt,
            .withGlobal = state.includeGlobalReferences()});
        m_savedReferences.setSearch(state.referenceSearch());
    };
    connect(&state, &WorkspaceState::modeChanged, this, follow);
    connect(&state, &WorkspaceState::filterChanged, this, follow);
    connect(&state, &WorkspaceState::listSearchChanged, this, follow);
    m_shell.pages.add({WorkspaceMode::projectReferences, WorkspaceMode::savedReferences},
        {"References/SavedReferenceBrowser", &m_savedReferences});
}
