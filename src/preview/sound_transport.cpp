/*
 * Holds one playing sound and one last command for the whole process, and signals their changes to
 * the stages.
 */
#include "preview/sound_transport.h"

SoundTransport &SoundTransport::shared()
{
    static SoundTransport transport;
    return transport;
}

void SoundTransport::report(const QUuid &id, bool playing)
{
    // A stop from a sound that another has since replaced is ignored, as is a repeated report.
    if (playing == (m_playing == id))
        return;
    m_playing = playing ? std::optional(id) : std::nullopt;
    Q_EMIT playingChanged();
}

void SoundTransport::play(const QUuid &id)
{
    send(id, true);
}

void SoundTransport::pause(const QUuid &id)
{
    send(id, false);
}

void SoundTransport::send(const QUuid &id, bool play)
{
    m_command = Command{id, play, m_command ? m_command->serial + 1 : 1};
    Q_EMIT commandChanged();
}
