#include "audio/audio.h"

#include "audio/join_sounds_view_model.h"
#include "audio/sound_menu.h"
#include "audio/trim_sound_view_model.h"
#include "gallery/gallery.h"
#include "shell/sheets.h"

Audio::Audio(const Shell &shell, const BillingState &billing, Gallery &gallery)
    : m_edits(shell.store)
{
    addSoundMenu(shell, billing);
    shell.sheets.add(ClipTool::trim, MediaType::audio, "Audio/TrimSoundSheet", [this, &shell, &billing](const ClipTool &opened) {
        return std::make_unique<TrimSoundViewModel>(shell, billing, m_edits, opened.assetIDs.first());
    });
    shell.sheets.add(
        ClipTool::join, MediaType::audio, "Audio/JoinSoundsSheet", [this, &shell, &billing, &gallery](const ClipTool &opened) {
            return std::make_unique<JoinSoundsViewModel>(shell, billing, gallery.items(), m_edits, opened.assetIDs);
        });
}
