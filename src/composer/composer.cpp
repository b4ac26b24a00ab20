/*
 * Connects the prompt bar with the rest of the window. Requests from the bus reach the state
 * directly or through the helper that handles them, the location of the page sets the project, and
 * changes in the library take out what no longer exists. Notices of the library become messages of
 * the state, whose own signal then has them announced, so both kinds share one path.
 */
#include "composer/composer.h"

#include "shell/app_bus.h"
#include "shell/pages.h"
#include "store/library_store.h"
#include "ui/announcer.h"

Composer::Composer(const Shell &shell, Payment &payment, Assistant &assistant, Gallery &gallery, Jobs &jobs)
    : m_shell(shell)
    , m_payment(payment)
    , m_assistant(assistant)
    , m_gallery(gallery)
    , m_jobs(jobs)
{
    connect(&shell.bus, &AppBus::peloraWritePrompt, &m_state, &ComposerState::focus);
    connect(&shell.bus, &AppBus::reuseAsked, this,
        [this](const QUuid &assetID, const QString &prompt) { m_reusedSettings.reuse(assetID, prompt); });
    connect(&shell.bus, &AppBus::editAsked, this, [this](const QUuid &assetID, const QString &instruction) {
        m_workFromItem.compose(assetID, RelationshipType::editedFrom, instruction);
    });
    connect(&shell.bus, &AppBus::attachAsked, &m_attachments, &ReferenceAttachments::attachSaved);
    // The picker doesn't watch the request itself; it is told after each change whether there are
    // references.
    connect(&m_state, &ComposerState::requestChanged, this,
        [this] { m_models.picker()->setHasReferences(!m_state.request().referenceIDs.isEmpty()); });
    connect(&shell.pages, &CentralPages::locationChanged, this, [this](const Place &location) {
        // A location without a project is looked up by a null ID, which finds no record. It ends
        // like a project that is gone: the composer has none.
        const Project *project = m_shell.store.tables().projects.record(location.projectID().value_or(QUuid()));
        m_state.setProjectID(project ? location.projectID() : std::nullopt);
    });
    // Passed as calls, so the prompt needn't know ReferenceAttachments.
    m_prompt.offerSaved([this] { return m_attachments.referenceSuggestions(); },
        [this](const QUuid &referenceID) { return m_attachments.attachMentioned(referenceID); });
    // The line above the prompt is where work tells what it has to say.
    connect(&shell.store, &LibraryStore::notice, this, [this](const QString &text) { m_state.report(text); });
    connect(&m_state, &ComposerState::messageChanged, this, [this] {
        // A message that is cleared also comes here, and nothing is said then.
        if (const auto &message = m_state.message())
            m_shell.announcer.say(*message);
    });
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        const Tables &tables = m_shell.store.tables();
        const auto &project = m_state.projectID();
        // The project is let go only when its record is gone; a new name or archiving leaves it
        // chosen.
        if (project && changes.tables() & LibraryTable::projects && !tables.projects.record(*project))
            m_state.setProjectID(std::nullopt);
        if (changes.tables() & LibraryTable::assets)
            m_state.loseReferences([&](const QUuid &id) { return tables.assets.record(id) != nullptr; });
    });
}

void Composer::showAudio()
{
    Q_EMIT m_shell.bus.audioAsked(m_state.text());
}
