#pragma once

#include "audio/sound_edits.h"
#include "shell/shell.h"

// What people do with sounds beyond playing them.
class Audio {
public:
    explicit Audio(const Shell &shell)
        : m_edits(shell.store)
    {
    }

    SoundEdits &edits() { return m_edits; }

private:
    SoundEdits m_edits;
};
