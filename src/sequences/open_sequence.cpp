#include "sequences/open_sequence.h"

#include "store/clip_lookups.h"
#include "store/saved_sequences.h"
#include "store/workspace_state.h"

#include <algorithm>

OpenSequence::OpenSequence(const Shell &shell)
    : m_shell(shell)
{
    connect(&shell.state, &WorkspaceState::modeChanged, this, &OpenSequence::open);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &OpenSequence::open);
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (!m_id.isNull() && changes.tables() & (LibraryTable::sequences | LibraryTable::assets))
            read();
    });
}

const ClipSequence *OpenSequence::row() const
{
    const ClipSequence *sequence = m_shell.store.tables().sequences.record(m_id);
    return isLive(sequence) ? sequence : nullptr;
}

std::optional<SequenceClip> OpenSequence::entry(const QUuid &id) const
{
    const QList<SequenceClip> entries = row() ? row()->clips() : QList<SequenceClip>();
    const auto entry = std::ranges::find(entries, id, &SequenceClip::id);
    return entry == entries.end() ? std::nullopt : std::optional(*entry);
}

void OpenSequence::open()
{
    const WorkspaceMode &mode = m_shell.state.mode();
    const QUuid id = mode.kind == WorkspaceMode::sequence ? mode.id : QUuid();
    if (std::exchange(m_id, id) == id)
        return;
    m_selectedClip = m_selectedSound = QUuid();
    m_render.reset();
    m_missingFiles.clear();
    m_clips.clear(); // they may belong to another workspace
    m_sounds.clear();
    Q_EMIT opened();
    read();
}

void OpenSequence::read()
{
    m_clips.clear();
    m_sounds.clear();
    if (const ClipSequence *sequence = row()) {
        for (const auto &[entry, asset] : sequenceClips(m_shell.store.tables(), *sequence))
            m_clips.append(entry);
        for (const auto &[bed, asset] : sequenceSounds(m_shell.store.tables(), *sequence))
            m_sounds.append(bed);
    }
    Q_EMIT changed();
}

void OpenSequence::selectClip(const QUuid &entryID)
{
    m_selectedClip = entryID;
    Q_EMIT selectionChanged();
    // A little later, or the picture would still be the last one of the clip before.
    if (m_render && m_render->starts.contains(entryID))
        Q_EMIT timeAsked(m_render->starts.value(entryID) + 0.02);
}

void OpenSequence::selectSound(const QUuid &bedID)
{
    if (std::exchange(m_selectedSound, bedID) != bedID)
        Q_EMIT selectionChanged();
}

void OpenSequence::change(const QString &step, const std::function<void(SequenceDraft &)> &change)
{
    Q_EMIT acted();
    m_shell.savedSequences.changeSequence(m_id, step, change);
}

void OpenSequence::setRender(const std::optional<SequenceRender> &render, const QSet<QString> &missingFiles)
{
    m_render = render;
    m_missingFiles = missingFiles;
    Q_EMIT renderChanged();
}

double OpenSequence::total() const
{
    const ClipSequence *sequence = row();
    const double length = m_render ? m_render->duration() : sequence ? sequenceLength(m_shell.store.tables(), *sequence) : 0;
    return std::max(length, 0.1);
}

QList<double> OpenSequence::cuts() const
{
    QList<double> cuts;
    for (const double start : m_render ? m_render->starts : QHash<QUuid, double>()) {
        if (start > 0.01)
            cuts.append(start);
    }
    std::ranges::sort(cuts);
    return cuts;
}
