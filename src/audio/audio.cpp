#include "audio/audio.h"

#include "audio/sound_menu.h"

Audio::Audio(const Shell &shell, const BillingState &, Gallery &)
    : m_edits(shell.store)
{
    addSoundMenu(shell);
}
