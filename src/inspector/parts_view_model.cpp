/*
 * Lists the parts of the inspected sound, run by run, and marks the one inspected and the one
 * playing. The list is built anew whenever the inspected item or the playing sound changes.
 */
#include "inspector/parts_view_model.h"

#include "preview/player.h"
#include "preview/sound_transport.h"
#include "providers/fal_catalog.h"
#include "store/sound_lookups.h"

PartsViewModel::PartsViewModel(const Shell &shell, Inspected &inspected)
    : m_shell(shell)
    , m_inspected(inspected)
{
    connect(&inspected, &Inspected::changed, this, &PartsViewModel::update);
    connect(&SoundTransport::shared(), &SoundTransport::playingChanged, this, &PartsViewModel::update);
}

void PartsViewModel::update()
{
    const Asset *sound = m_inspected.asset();
    QList<SoundPart> parts;
    // An item that isLive() turns down leaves the list empty, which also turns isThere() off.
    if (isLive(sound)) {
        for (const SoundPartRun &run : partRuns(m_shell.store.tables(), *sound, m_shell.catalog)) {
            for (const Asset *asset : run.parts) {
                // The id counts on through all runs. Two runs of two parts get 0 to 3, with the
                // headings at 0 and 2.
                SoundPart part{.id = int(parts.size()), .asset = asset->id, .name = run.name(*asset)};
                // A run made from the inspected sound is headed by its tool and date, a run from
                // another sound by a link to that sound. With no source known, neither is set.
                if (asset == run.parts.first() && run.source == sound)
                    part.run = run.tool.name + u" · "_s + dateText(run.date, u"yMMMdjm"_s);
                else if (asset == run.parts.first() && run.source)
                    part.source = {m_shell.store.requireLibrary(), *run.source, run.tool.name + u" of"_s};
                if (asset->duration)
                    part.length = Player::clock(*asset->duration);
                part.inspected = asset == sound;
                part.playing = SoundTransport::shared().playing() == asset->id;
                parts.append(part);
            }
        }
    }
    // Has to come before the signal, because isThere() reads the list.
    m_parts.set(parts);
    Q_EMIT changed();
}
