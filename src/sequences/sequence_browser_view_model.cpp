#include "sequences/sequence_browser_view_model.h"

#include "sequences/sequence_card.h"
#include "shell/pages.h"
#include "store/saved_sequences.h"

SequenceBrowserViewModel::SequenceBrowserViewModel(const Shell &shell, const std::function<void()> &planStoryboard)
    : CardBrowser(shell, WorkspaceMode::sequences,
        {.thing = u"sequence"_s,
            .brief = u"sequence"_s,
            .open = u"Open"_s,
            .searched = u"Try another name or project."_s,
            .beginning = u"A sequence puts clips one after another, with a voice or music under them, and exports them as one "
                         "video. Select clips in Gallery and choose New Sequence, or start an empty one."_s,
            .kept = u"Its clips, sounds and exports stay in your library."_s})
    , m_index(shell.store)
    , m_planStoryboard(planStoryboard)
{
}

QList<Choice> SequenceBrowserViewModel::makers()
{
    return {{.title = u"New Sequence"_s, .action = [this] { create(); }, .symbol = u"plus"_s},
        {.title = u"New Storyboard…"_s,
            .action = m_planStoryboard,
            .symbol = u"rectangle.split.3x1"_s,
            .tip = u"Plan a short film as shots from a script, then make and animate them"_s}};
}

void SequenceBrowserViewModel::create()
{
    attempt([this] { show(m_shell.savedSequences.createSequence({}, m_shell.state.filter().location.projectID())); });
}

std::optional<SavedCard> SequenceBrowserViewModel::card(const QUuid &id) const
{
    const ClipSequence *sequence = m_shell.store.tables().sequences.record(id);
    return sequence ? std::optional(sequenceCard(*m_shell.store.library(), *sequence)) : std::nullopt;
}

bool SequenceBrowserViewModel::follow(const Changes &changes)
{
    m_index.follow(changes);
    return changes.tables() & (LibraryTable::sequences | LibraryTable::assets | LibraryTable::projects);
}

void SequenceBrowserViewModel::show(const QUuid &id)
{
    if (const ClipSequence *sequence = m_shell.store.tables().sequences.record(id))
        m_shell.pages.openSequence(*sequence);
}

void SequenceBrowserViewModel::setTitle(const QUuid &id, const QString &title)
{
    m_shell.savedSequences.renameSequence(id, title);
}

void SequenceBrowserViewModel::moveToTrash(const QUuid &id)
{
    m_shell.savedSequences.trashSequence(id);
}

void SequenceBrowserViewModel::takeFromTrash(const QUuid &id)
{
    m_shell.savedSequences.restoreSequence(id);
}

void SequenceBrowserViewModel::deletePermanently(const QUuid &id)
{
    m_shell.savedSequences.deletePermanently(id);
}
