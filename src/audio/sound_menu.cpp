/*
 * Registers what can be chosen for sounds: trimming, joining and the paid tools. Each entry is a
 * callback that gets the targets and answers with nothing where it doesn't apply, else with a
 * Choice whose action opens a sheet through setClipTool(). No sound is touched here. The callbacks
 * keep references to the shell and the billing state, so both must outlive them.
 */
#include "audio/sound_menu.h"

#include "billing/billing_state.h"
#include "billing/free_text.h"
#include "model/built_in_models.h"
#include "shell/item_actions.h"
#include "shell/sheets.h"
#include "shell/shell.h"
#include "store/clip_lookups.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

// The paid tools, each with a sheet.
static void addSoundTools(const Shell &shell, const BillingState &billing)
{
    // Each callback copies its Tool, so the array below may go when the function ends. The model
    // is only a reference into builtIn(), which has to last as long as the callbacks.
    struct Tool {
        const FalModel &model;
        QString title;
        QString symbol;
        QString tip;
    };
    const BuiltInModels &known = builtIn();
    const Tool tools[] = {
        {known.cleanUp, u"Clean Up…"_s, u"wand.and.stars"_s, u"Take background noise and echo out of speech."_s},
        {known.splitParts, u"Split into Parts…"_s, u"square.split.2x2"_s,
            u"Split music into vocals, drums, bass, guitar, piano and the rest."_s},
        {known.pullOut, u"Pull Out…"_s, u"scope"_s,
            u"Describe one sound to pull out; get it on its own and everything else without it."_s},
        {known.extendSound, u"Extend…"_s, u"arrow.right.to.line"_s,
            u"Carry the sound on, before its start or past its end, with a model that suits it: a song, music or a sound effect."_s},
    };
    for (const Tool &tool : tools) {
        shell.itemActions.add(
            ItemMenu::soundTool, ActionPlace::tool, [=, &shell, &billing](const ItemTargets &items) -> std::optional<Choice> {
                // A paid tool takes one sound, so a larger selection doesn't offer it.
                if (items.ids.size() > 1 || !isLive(&items.clicked, MediaType::audio))
                    return {};
                // All these tools share one kind of sheet, and the model's id tells them apart.
                // The action keeps this copy, since the targets are only lent for the call.
                const ClipTool opened{ClipTool::soundTool, {items.clicked.id}, tool.model.id};
                // The tip is put together whenever the choice is asked for, so it follows the
                // billing state of that moment.
                return Choice{.title = tool.title,
                    .action = [&shell, opened] { shell.sheets.setClipTool(opened); },
                    .symbol = tool.symbol,
                    .tip = billing.hasGateway() ? tool.tip + u" Paid with credits."_s : tool.tip};
            });
    }
}

void addSoundMenu(const Shell &shell, const BillingState &billing)
{
    // The returned action holds its own copies of the tool and the ids, and can thus run after the
    // targets are gone.
    const auto open = [&shell](ClipTool::Kind tool, const QList<QUuid> &ids) {
        return [=, &shell] { shell.sheets.setClipTool(ClipTool{tool, ids}); };
    };
    // One id that isn't a live sound is enough to withdraw the choice. An empty list passes, so
    // callers rely on at least one target.
    const auto areSounds = [&shell](const QList<QUuid> &ids) {
        const Tables &tables = shell.store.tables();
        return std::ranges::all_of(ids, [&](const QUuid &id) { return isLive(tables.assets.record(id), MediaType::audio); });
    };
    shell.itemActions.add(
        ItemMenu::trim, ActionPlace::menu | ActionPlace::tool, [=, &billing](const ItemTargets &items) -> std::optional<Choice> {
            if (items.ids.size() > 1 || !areSounds(items.ids))
                return {};
            return Choice{.title = u"Trim…"_s,
                .action = open(ClipTool::trim, items.ids),
                .symbol = u"scissors"_s,
                .tip = freeText(billing,
                    u"Keep one part of this sound as a new sound, faded in or out if you like. Done on this computer; "
                    "no credits are used."_s)};
        });
    shell.itemActions.add(ItemMenu::join, ActionPlace::menu | ActionPlace::tool,
        [=, &shell, &billing](const ItemTargets &items) -> std::optional<Choice> {
            if (!areSounds(items.ids))
                return {};
            QList<QUuid> ids = items.ids;
            // The join plays from the oldest sound to the newest, however they were selected;
            // equal times keep the order of the selection. The records can be read without a check
            // because areSounds() has just found each of them live.
            std::ranges::stable_sort(ids, {}, [&](const QUuid &id) { return shell.store.tables().assets.record(id)->createdAt; });
            Choice join{.title = u"Join…"_s,
                .action = open(ClipTool::join, ids),
                .symbol = u"arrow.triangle.merge"_s,
                .tip = freeText(billing,
                    u"Play this sound and others one after another as one new sound, with a pause or a crossfade between. "
                    "Done on this computer; no credits are used."_s)};
            // Only the menu tells how many are selected: one gives "Join with Other Sounds…",
            // three give "Join 3 Sounds…". Elsewhere the short title stays.
            if (items.place == ActionPlace::menu)
                join.title = ids.size() == 1 ? u"Join with Other Sounds…"_s : u"Join %1 Sounds…"_s.arg(ids.size());
            return join;
        });
    addSoundTools(shell, billing);
}
