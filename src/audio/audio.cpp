/*
 * Adds the sound menu to the shell, and registers a factory for each sheet that works on sounds. A
 * factory runs when its sheet is opened, long after the constructor, and hands m_edits or m_orders
 * to the new view model. This object and those given to the constructor must therefore outlive the
 * sheets.
 */
#include "audio/audio.h"

#include "audio/extend_sound_view_model.h"
#include "audio/join_sounds_view_model.h"
#include "audio/sound_menu.h"
#include "audio/sound_results.h"
#include "audio/sound_tool_view_model.h"
#include "audio/trim_sound_view_model.h"
#include "billing/payment.h"
#include "gallery/gallery.h"
#include "model/built_in_models.h"
#include "shell/sheets.h"

Audio::Audio(const Shell &shell, Payment &payment, Assistant &assistant, Gallery &gallery, Jobs &jobs)
    : m_edits(shell.store)
    , m_orders(shell, payment, jobs)
{
    // This refers to an object that payment gives out, so the factories may capture it by
    // reference although the name ends with the constructor.
    const BillingState &billing = payment.billing();
    addSoundMenu(shell, billing);
    finishSounds(shell, jobs);
    shell.sheets.add(ClipTool::trim, MediaType::audio, "Audio/TrimSoundSheet", [this, &shell, &billing](const ClipTool &opened) {
        // The tool must come with at least one asset, since first() needs a list that isn't empty.
        return std::make_unique<TrimSoundViewModel>(shell, billing, m_edits, opened.assetIDs.first());
    });
    shell.sheets.add(
        ClipTool::join, MediaType::audio, "Audio/JoinSoundsSheet", [this, &shell, &billing, &gallery](const ClipTool &opened) {
            return std::make_unique<JoinSoundsViewModel>(shell, billing, gallery.items(), m_edits, opened.assetIDs);
        });

    // Gives a pointer into the list itself, not to a copy, or null if no model has this ID.
    const auto listed = [](const QList<FalModel> &models, const QString &id) {
        const auto found = std::ranges::find(models, id, &FalModel::id);
        return found == models.end() ? nullptr : &*found;
    };
    // Two sheets are registered for the same tool and media type, and the model decides between
    // them. A factory returns null when its own list lacks the model: this one takes extendModels,
    // the next one soundTools.
    shell.sheets.add(ClipTool::soundTool, MediaType::audio, "Audio/ExtendSheet",
        [=, this, &shell, &payment, &assistant](const ClipTool &opened) -> std::unique_ptr<ToolSheet> {
            if (!listed(builtIn().extendModels, opened.modelID))
                return nullptr;
            return std::make_unique<ExtendSoundViewModel>(shell, payment, assistant, m_orders, opened.assetIDs.first());
        });
    shell.sheets.add(ClipTool::soundTool, MediaType::audio, "Audio/SoundToolSheet",
        [=, this, &shell, &payment, &assistant](const ClipTool &opened) -> std::unique_ptr<ToolSheet> {
            const FalModel *tool = listed(builtIn().soundTools, opened.modelID);
            if (!tool)
                return nullptr;
            return std::make_unique<SoundToolViewModel>(shell, payment, assistant, m_orders, *tool, opened.assetIDs.first());
        });
}
