/*
 * Links the composer's destination project to a chip in QML, where a project is a string: its id
 * without braces, or an empty string for the Inbox. Choices and names come from the library, the
 * selection from the composer's state, and a change in either emits the one signal.
 */
#include "composer/project_chip_view_model.h"

#include "base/text.h"
#include "store/library_store.h"
#include "store/lookups.h"

ProjectChipViewModel::ProjectChipViewModel(ComposerState &state, const LibraryStore &store)
    : m_state(state)
    , m_store(store)
{
    connect(&state, &ComposerState::projectChanged, this, &ProjectChipViewModel::changed);
    connect(&store, &LibraryStore::workspaceChanged, this, &ProjectChipViewModel::changed);
    connect(&store, &LibraryStore::changed, this, [this](const Changes &changes) {
        // Other tables change often without touching the chip; a renamed project changes its name,
        // tip and choices.
        if (changes.tables() & LibraryTable::projects)
            Q_EMIT changed();
    });
}

QList<ChipChoice> ProjectChipViewModel::choices() const
{
    return projectChoices(m_store.tables(), u"Inbox"_s, Archived::leftOut, [](const QString &name, std::optional<QUuid> id) {
        return ChipChoice{id ? id->toString(QUuid::WithoutBraces) : QString(), name};
    });
}

QString ProjectChipViewModel::selection() const
{
    return m_state.projectID() ? m_state.projectID()->toString(QUuid::WithoutBraces) : QString();
}

void ProjectChipViewModel::setSelection(const QString &selection)
{
    // An empty or malformed string gives a null id, which selects the Inbox.
    const QUuid id(selection);
    m_state.setProjectID(id.isNull() ? std::nullopt : std::optional(id));
}

QString ProjectChipViewModel::name() const
{
    // The name falls back to the Inbox both when no project is chosen and when the chosen one has
    // no record.
    const Project *project = m_state.projectID() ? m_store.tables().projects.record(*m_state.projectID()) : nullptr;
    return project ? project->name : u"Inbox"_s;
}

QString ProjectChipViewModel::tip() const
{
    return u"Save to: %1. Outputs are saved locally in this project."_s.arg(name());
}
