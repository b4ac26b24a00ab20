/*
 * Holds the plan of the storyboard on show and tells when it changes. open() follows the mode and
 * the workspace, follow() the changes in the library, and both use read(), which lays unsaved
 * typing over the stored plan. Actions other than typing go through act(), which saves that typing
 * first.
 */
#include "storyboards/open_storyboard.h"

#include "store/library_store.h"
#include "store/saved_sequences.h"
#include "store/workspace_state.h"

#include <algorithm>

OpenStoryboard::OpenStoryboard(const Shell &shell)
    : m_shell(shell)
{
    connect(&shell.state, &WorkspaceState::modeChanged, this, &OpenStoryboard::open);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &OpenStoryboard::open);
    connect(&shell.store, &LibraryStore::changed, this, &OpenStoryboard::follow);
    // Whoever shows the plan anew, because a job has ended say, must not take back what is just being typed.
    connect(&m_texts, &StoryTexts::typed, this, [this] {
        if (m_plan)
            m_texts.apply(m_id, *m_plan);
    });
}

const ClipSequence *OpenStoryboard::row() const
{
    const ClipSequence *film = m_shell.store.tables().sequences.record(m_id);
    return isLive(film) ? film : nullptr;
}

void OpenStoryboard::open()
{
    const WorkspaceMode &mode = m_shell.state.mode();
    if (mode.isFullSize())
        return; // whoever looks at a result comes back to where it was
    const ClipSequence *film = mode.kind == WorkspaceMode::sequence ? m_shell.store.tables().sequences.record(mode.id) : nullptr;
    const QUuid id = film && film->storyboardData ? film->id : QUuid();
    // exchange() returns the former id, so coming back to the same film ends here. A sequence
    // without storyboard data counts as none.
    if (std::exchange(m_id, id) == id)
        return;
    m_texts.leave();
    read();
    Q_EMIT opened();
    Q_EMIT changed();
}

// A job row that changed, but not in its status.
static bool isProgress(const RowChange &change)
{
    static const int status = columnOf(&GenerationJob::status);
    return change.kind == RowChange::Changed && change.as<GenerationJob>()
        && std::ranges::find(change.before, status, &std::pair<int, FieldValue>::first) == change.before.end();
}

void OpenStoryboard::follow(const Changes &changes)
{
    // One row of another kind among the changes is enough to go on.
    if (m_id.isNull() || std::ranges::all_of(changes.rows, isProgress))
        return;
    if (changes.tables().testFlag(LibraryTable::sequences))
        read();
    Q_EMIT changed();
}

void OpenStoryboard::read()
{
    // A film in the Trash gives no plan, but m_id stays, so the plan returns with the film.
    const ClipSequence *film = row();
    m_plan = film ? film->storyboard() : std::nullopt;
    if (m_plan)
        m_texts.apply(m_id, *m_plan);
}

bool OpenStoryboard::act()
{
    Q_EMIT acted();
    m_texts.leave();
    return m_texts.save();
}

bool OpenStoryboard::change(const QString &step, const std::function<void(Storyboard &)> &change)
{
    // If the typing can't be saved, the change isn't tried.
    return act() && m_shell.savedSequences.changeStoryboard(m_id, step, change);
}
