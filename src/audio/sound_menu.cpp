#include "audio/sound_menu.h"

#include "billing/free_text.h"
#include "shell/item_actions.h"
#include "shell/sheets.h"
#include "shell/shell.h"
#include "store/clip_lookups.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

void addSoundMenu(const Shell &shell, const BillingState &billing)
{
    const auto open = [&shell](ClipTool::Kind tool, const QList<QUuid> &ids) {
        return [=, &shell] { shell.sheets.setClipTool(ClipTool{tool, ids}); };
    };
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
            std::ranges::stable_sort(ids, {}, [&](const QUuid &id) { return shell.store.tables().assets.record(id)->createdAt; });
            Choice join{.title = u"Join…"_s,
                .action = open(ClipTool::join, ids),
                .symbol = u"arrow.triangle.merge"_s,
                .tip = freeText(billing,
                    u"Play this sound and others one after another as one new sound, with a pause or a crossfade between. "
                    "Done on this computer; no credits are used."_s)};
            if (items.place == ActionPlace::menu)
                join.title = ids.size() == 1 ? u"Join with Other Sounds…"_s : u"Join %1 Sounds…"_s.arg(ids.size());
            return join;
        });
}
