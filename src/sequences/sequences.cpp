#include "sequences/sequences.h"

Sequences::Sequences(const Shell &shell, const BillingState &billing, Gallery &gallery, Video &video, Storyboards &storyboards)
    : m_shell(shell)
    , m_billing(billing)
    , m_gallery(gallery)
    , m_video(video)
    , m_storyboards(storyboards)
{
}
