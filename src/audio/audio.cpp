#include "audio/audio.h"

Audio::Audio(const Shell &shell, const BillingState &, Gallery &)
    : m_edits(shell.store)
{
}
