#include "audio/audio.h"

#include "audio/join_sounds_view_model.h"
#include "audio/sound_menu.h"
#include "audio/trim_sound_view_model.h"
#include "gallery/gallery.h"

Audio::Audio(const Shell &shell, const BillingState &billing, Gallery &gallery)
    : m_edits(shell.store)
{
    addSoundMenu(shell, billing);
    shell.toolSheets.add(ClipTool::trim, MediaType::audio, "Audio/TrimSoundSheet", [&, this](const QList<QUuid> &ids) {
        return std::make_unique<TrimSoundViewModel>(shell, billing, m_edits, ids.first());
    });
    shell.toolSheets.add(ClipTool::join, MediaType::audio, "Audio/JoinSoundsSheet", [&, this](const QList<QUuid> &ids) {
        return std::make_unique<JoinSoundsViewModel>(shell, billing, gallery.items(), m_edits, ids);
    });
}
