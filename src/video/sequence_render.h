#pragma once

#include "intake/local_media.h"

// A sequence as the engine plays it, or writes it to a file. It doesn't follow later edits.
struct SequenceRender {
    Timeline timeline;
    QHash<QUuid, double> starts; // in seconds, by the id of each clip entry that is long enough to play

    double duration() const { return secondsOf(timeline.length); }
};

// Changes nothing. Only files that are new or changed are opened for it, so it is cheap after every edit of the sequence.
QCoro::Task<SequenceRender> renderSequence(const LocalMedia &local, const Tables &tables, const ClipSequence &sequence);

// Makes a sequence into one new clip, as the sequence is now, whatever becomes of it meanwhile. Ends with the id of the clip,
// which the sequence then names as its latest. Throws PeloraError.
QCoro::Task<QUuid> exportSequence(LocalMedia &local, QUuid id);
