#include "audio/audio.h"

#include "audio/sound_menu.h"
#include "audio/trim_sound_view_model.h"

Audio::Audio(const Shell &shell, const BillingState &billing, Gallery &)
    : m_edits(shell.store)
{
    addSoundMenu(shell);
    shell.toolSheets.add(ClipTool::trim, MediaType::audio, "Audio/TrimSoundSheet", [&, this](const QList<QUuid> &ids) {
        return std::make_unique<TrimSoundViewModel>(shell, billing, m_edits, ids.first());
    });
}
