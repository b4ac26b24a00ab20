#pragma once

#include "intake/local_media.h"

// Edits of clips that this computer makes without any model. Each leaves its sources as they are, and ends with the id of a new
// item beside the (first) clip. Times are seconds.
class ClipEdits {
public:
    explicit ClipEdits(LocalMedia &local)
        : m_local(local)
    {
    }

    QCoro::Task<QUuid> trimClip(QUuid id, double from, double to);
    // Smoothing leaves out the first frame of a clip that continues the one before it, so that the cut doesn't pause.
    QCoro::Task<QUuid> joinClips(QList<QUuid> ids, bool smoothJoins);
    // The sound, which may be that of another clip, starts with the pictures and ends with them at the latest. The clip's own
    // sound may stay underneath, lower.
    QCoro::Task<QUuid> addSound(QUuid soundID, QUuid clipID, bool keepOwnSound);
    QCoro::Task<QUuid> extractFrame(QUuid clipID, ClipFrame frame);

private:
    LocalMedia &m_local;
};
