/*
 * Shows the clips of the open sequence as cards and edits them by menu, drag or key. The open
 * sequence owns the clips and the selection; its signals make read() build all the cards again, so
 * edits go to it and never to the cards. Edits find their clips by id within the draft, because a
 * row here needn't be the same position there. Rows are used for the selection and for finding
 * neighbours.
 */
#include "sequences/clip_strip_view_model.h"

#include "store/lookups.h"
#include "store/saved_sequences.h"
#include "store/sound_lookups.h"
#include "store/workspace_state.h"

#include <algorithm>

namespace {

bool playsPart(const SequenceClip &entry, const Asset &clip)
{
    constexpr double noticeable = 0.01;
    // Differences up to a hundredth of a second don't count as trimming. For a clip of 5 s, an end
    // at 4.995 plays all of it and one at 4.9 doesn't. Without an end, only the start matters.
    return entry.start > noticeable || (entry.end && *entry.end < clip.duration.value_or(0) - noticeable);
}

qsizetype indexOf(const QList<SequenceClip> &clips, const QUuid &id)
{
    // Gives the size of the list when the id isn't there, so callers must compare before they use
    // it.
    return std::ranges::find(clips, id, &SequenceClip::id) - clips.begin();
}

} // namespace

ClipStripViewModel::ClipStripViewModel(const Shell &shell, OpenSequence &open)
    : m_shell(shell)
    , m_open(open)
{
    connect(&open, &OpenSequence::changed, this, &ClipStripViewModel::read);
    connect(&open, &OpenSequence::selectionChanged, this, &ClipStripViewModel::read);
    connect(&open, &OpenSequence::renderChanged, this, &ClipStripViewModel::read);
}

void ClipStripViewModel::read()
{
    const Tables &tables = m_shell.store.tables();
    QList<ClipCardRow> cards;
    for (const SequenceClip &entry : m_open.clips()) {
        constexpr double perSecond = 26;
        const Asset &clip = *tables.assets.record(entry.assetID);
        const double length = playedLength(entry, clip);
        // The width follows the length within limits: 5 s give 130, while 2 s would give 52 and
        // get 70, and 10 s would give 260 and get 220.
        cards.append({.id = entry.id,
            .place = int(cards.size()) + 1,
            .length = playedClock(length),
            .width = std::clamp(length * perSecond, 70., 220.),
            .trimmed = playsPart(entry, clip),
            .missing = m_open.missingFiles().contains(clip.localFilePath),
            .description = listedName(tables, clip),
            .thumbnail = thumbnailURL(m_shell.store.requireLibrary(), clip),
            .selected = entry.id == m_open.selectedClip()});
    }
    m_cards.set(cards);
    // Without a selected clip the old row is kept, for step() to go on from.
    if (const int row = selectedRow(); row >= 0)
        m_lastRow = row;
    Q_EMIT changed();
}

int ClipStripViewModel::rowOf(const QUuid &id) const
{
    const qsizetype row = indexOf(m_open.clips(), id);
    return row < m_open.clips().size() ? int(row) : -1;
}

void ClipStripViewModel::change(const QString &step, const std::function<void(QList<SequenceClip> &)> &change)
{
    m_open.change(step, [&](SequenceDraft &draft) { change(draft.clips); });
}

void ClipStripViewModel::move(const QUuid &id, const QUuid &target)
{
    if (!isArrangeable() || id == target)
        return;
    change(u"Move Clip"_s, [&](QList<SequenceClip> &clips) {
        const qsizetype from = indexOf(clips, id), to = indexOf(clips, target);
        // The clip takes the target's index. Moving A onto C in A B C D gives B C A D, so it lands
        // behind the target when it moves later, and before it when it moves earlier.
        if (from < clips.size() && to < clips.size())
            clips.move(from, to);
    });
}

// Clips between the two that don't show, since they are in the Trash, stay where they are.
void ClipStripViewModel::exchange(const QString &step, const QUuid &id, const QUuid &neighbour)
{
    change(step, [&](QList<SequenceClip> &clips) {
        const qsizetype one = indexOf(clips, id), other = indexOf(clips, neighbour);
        // Either clip may have gone since the menu was built, and then nothing is swapped.
        if (one < clips.size() && other < clips.size())
            clips.swapItemsAt(one, other);
    });
}

void ClipStripViewModel::repeat(const QUuid &id)
{
    change(u"Repeat Clip"_s, [&](QList<SequenceClip> &clips) {
        const qsizetype at = indexOf(clips, id);
        if (at == clips.size())
            return;
        SequenceClip again = clips[at];
        // The id names the entry and not its asset. With the same id, both would be selected and
        // removed together.
        again.id = QUuid::createUuid();
        clips.insert(at + 1, again);
    });
}

void ClipStripViewModel::remove(const QUuid &id)
{
    change(u"Remove Clip"_s,
        [&](QList<SequenceClip> &clips) { clips.removeIf([&](const SequenceClip &clip) { return clip.id == id; }); });
}

void ClipStripViewModel::openClip(const QUuid &id)
{
    const int row = rowOf(id);
    if (row >= 0)
        m_shell.state.openAlone(*m_shell.store.tables().assets.record(m_open.clips()[row].assetID));
}

QList<Choice> ClipStripViewModel::menu(const QUuid &id)
{
    const int row = rowOf(id);
    if (row < 0)
        return {};
    QList<Choice> choices{{.title = u"Trim…"_s, .action = [this, id] { trim(id); }}};
    if (isArrangeable()) {
        const auto exchangeWith = [&](const QString &step, int other) {
            // The neighbour is looked up now and kept by id, so the action still means the same
            // clip if rows shift. Beyond either end value() gives a default entry, and the choice
            // is disabled.
            const QUuid neighbour = m_open.clips().value(other).id;
            return [this, step, id, neighbour] { exchange(step, id, neighbour); };
        };
        choices.append({.title = u"Move Earlier"_s, .action = exchangeWith(u"Move Clip Earlier"_s, row - 1), .enabled = row > 0});
        choices.append(
            {.title = u"Move Later"_s, .action = exchangeWith(u"Move Clip Later"_s, row + 1), .enabled = row < count() - 1});
        choices.append({.title = u"Play Twice"_s, .action = [this, id] { repeat(id); }});
    }
    choices.append(Choice());
    choices.append({.title = u"Open Clip"_s, .action = [this, id] { openClip(id); }});
    if (isArrangeable())
        choices.append({.title = u"Remove from Sequence"_s, .action = [this, id] { remove(id); }});
    return choices;
}

// When the selected clip is gone, the one in its place counts as the next.
void ClipStripViewModel::step(int offset)
{
    const int row = selectedRow();
    // If the clip in row 2 was removed, its successor now stands in row 2: a step forward selects
    // that one, and a step back selects row 1.
    stepTo(row >= 0 ? row + offset : offset > 0 ? m_lastRow : m_lastRow - 1);
}

void ClipStripViewModel::stepTo(int row)
{
    // Steps beyond an end stay on the first or last clip, and an empty strip selects nothing.
    if (count())
        select(m_open.clips()[std::clamp(row, 0, count() - 1)].id);
}

bool ClipStripViewModel::press(int key, bool held)
{
    const int row = selectedRow();
    switch (key) {
    case Qt::Key_Left:
        step(-1);
        return true;
    case Qt::Key_Right:
        step(1);
        return true;
    case Qt::Key_Home:
        stepTo(0);
        return true;
    case Qt::Key_End:
        stepTo(count() - 1);
        return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        // A held key still counts as used but does nothing more, so holding Return asks for
        // trimming once.
        if (row >= 0 && !held)
            trim(m_open.selectedClip());
        return row >= 0;
    case Qt::Key_Delete:
    case Qt::Key_Backspace:
        // Without the check for held, one long press would go on removing clips as the selection
        // moves. In a storyboard the key is used up without removing anything.
        if (row >= 0 && !held && isArrangeable())
            remove(m_open.selectedClip());
        return row >= 0;
    default:
        return false;
    }
}
