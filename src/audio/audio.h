#pragma once

#include "audio/sound_edits.h"
#include "shell/shell.h"

class BillingState;
class Gallery;

// What people do with sounds beyond playing them.
class Audio {
public:
    Audio(const Shell &shell, const BillingState &billing, Gallery &gallery);

    SoundEdits &edits() { return m_edits; }

private:
    SoundEdits m_edits;
};
