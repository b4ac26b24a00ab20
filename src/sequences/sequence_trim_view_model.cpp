#include "sequences/sequence_trim_view_model.h"

#include "store/saved_sequences.h"

SequenceTrimViewModel::SequenceTrimViewModel(const Shell &shell, const QUuid &sequenceID, const SequenceClip &entry)
    : ClipTrimSheet(shell, entry.assetID, entry.start, entry.end)
    , m_sequenceID(sequenceID)
    , m_entryID(entry.id)
{
}

QString SequenceTrimViewModel::keptText() const
{
    return u"Plays %1 of %2."_s.arg(playedClock(end() - start()), playedClock(length()));
}

void SequenceTrimViewModel::useWholeClip()
{
    setStart(0);
    setEnd(length());
}

void SequenceTrimViewModel::keepMarked()
{
    // So near to the end it is the end, also for a file that lasts a little longer than others say.
    const bool reachesEnd = end() >= length() - 0.01;
    m_shell.savedSequences.changeSequence(m_sequenceID, u"Trim Clip"_s, [&](SequenceDraft &draft) {
        for (SequenceClip &clip : draft.clips) {
            if (clip.id != m_entryID)
                continue;
            clip.start = start();
            clip.end = reachesEnd ? std::nullopt : std::optional(end());
        }
    });
    cancel();
}
