#include "sequences/sequence_controls_view_model.h"

#include "base/text.h"
#include "store/saved_sequences.h"

#include <algorithm>

SequenceControlsViewModel::SequenceControlsViewModel(OpenSequence &open)
    : m_open(open)
{
    connect(&open, &OpenSequence::changed, this, &SequenceControlsViewModel::changed);
    connect(&open, &OpenSequence::selectionChanged, this, &SequenceControlsViewModel::changed);
}

bool SequenceControlsViewModel::isTrimmable() const
{
    return m_open.entry(m_open.selectedClip()).has_value();
}

QString SequenceControlsViewModel::trimTip() const
{
    return m_open.selectedClip().isNull()
        ? u"Select a clip below, then trim where it starts and ends. The clip itself is not changed."_s
        : u"Choose which part of the selected clip plays. The clip itself is not changed."_s;
}

QString SequenceControlsViewModel::chosen(const QList<Choice> &choices)
{
    const auto choice = std::ranges::find(choices, true, &Choice::selected);
    return choice == choices.end() ? QString() : choice->title;
}

template<class Value>
Choice SequenceControlsViewModel::choice(
    const QString &title, const QString &step, Value SequenceDraft::*member, const Value &value, bool selected) const
{
    const auto choose = [this, step, member, value] {
        m_open.change(step, [&](SequenceDraft &draft) { draft.*member = value; });
    };
    return {.title = title, .action = choose, .selected = selected};
}

QList<Choice> SequenceControlsViewModel::transitions() const
{
    QList<Choice> choices;
    for (const auto &[title, transition] : {std::pair(u"Cut"_s, SequenceTransition::cut),
             {u"Crossfade"_s, SequenceTransition::crossfade}, {u"Long crossfade"_s, SequenceTransition::longCrossfade}}) {
        const bool isChosen = m_open.row() && m_open.row()->cut() == transition;
        choices.append(choice(title, u"Change Transition"_s, &SequenceDraft::transition, QString(rawText(transition)), isChosen));
    }
    return choices;
}

QList<Choice> SequenceControlsViewModel::clipSounds() const
{
    QList<Choice> choices;
    for (const auto &[title, volume] : {std::pair(u"Full"_s, 1.), {u"Quieter"_s, 0.35}, {u"Off"_s, 0.}}) {
        const bool isChosen = m_open.row() && m_open.row()->clipVolume == volume;
        choices.append(choice(title, u"Clip Sound"_s, &SequenceDraft::clipVolume, volume, isChosen));
    }
    return choices;
}
