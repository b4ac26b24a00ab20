#pragma once

#include "intake/local_media.h"
#include "model/sequence.h"

// Edits of sounds that this computer makes without any model. Each leaves its sources as they are, and ends with the id of a
// new sound beside the first of them. Times are seconds.
class SoundEdits {
public:
    explicit SoundEdits(LibraryStore &store)
        : m_local(store)
    {
    }

    // Smoothing gives an edge without a fade a very short one, so that it doesn't click.
    QCoro::Task<QUuid> trimSound(QUuid id, double from, double to, double fadeIn, double fadeOut, bool smoothCuts);
    QCoro::Task<QUuid> joinSounds(QList<QUuid> ids, SoundJoinGap between, bool smoothJoins);

private:
    LocalMedia m_local;
};
