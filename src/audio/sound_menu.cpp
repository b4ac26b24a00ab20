#include "audio/sound_menu.h"

#include "billing/free_text.h"
#include "shell/commands.h"
#include "shell/shell.h"
#include "store/clip_lookups.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

static QList<Choice> toolsFor(const Shell &shell, const BillingState &billing, const Asset &item)
{
    if (item.type() != MediaType::audio)
        return {};
    const auto open = [&shell, id = item.id](ClipTool::Kind tool) {
        return [=, &shell] { shell.state.setClipTool(ClipTool{tool, {id}}); };
    };
    return {{.title = u"Trim…"_s,
                .action = open(ClipTool::trim),
                .symbol = u"scissors"_s,
                .tip = freeText(billing,
                    u"Keep one part of this sound as a new sound, faded in or out if you like. Done on this computer; "
                    "no credits are used."_s)},
        {.title = u"Join…"_s,
            .action = open(ClipTool::join),
            .symbol = u"arrow.triangle.merge"_s,
            .tip = freeText(billing,
                u"Play this sound and others one after another as one new sound, with a pause or a crossfade between. "
                "Done on this computer; no credits are used."_s)}};
}

void addSoundMenu(const Shell &shell, const BillingState &billing)
{
    shell.commands.addForInspected(
        Commands::Tool, 110, [&shell, &billing](const Asset &item) { return toolsFor(shell, billing, item); });
    shell.commands.addForItems(418, [&shell](const ItemTargets &items) -> QList<Choice> {
        const Tables &tables = shell.store.tables();
        QList<QUuid> ids = items.ids;
        if (!std::ranges::all_of(ids, [&](const QUuid &id) { return isLive(tables.assets.record(id), MediaType::audio); }))
            return {};
        std::ranges::stable_sort(ids, {}, [&](const QUuid &id) { return tables.assets.record(id)->createdAt; });

        const auto open = [&](ClipTool::Kind tool) { return [=, &shell] { shell.state.setClipTool(ClipTool{tool, ids}); }; };
        if (ids.size() == 1)
            return {{.title = u"Trim…"_s, .action = open(ClipTool::trim)},
                {.title = u"Join with Other Sounds…"_s, .action = open(ClipTool::join)}};
        return {{.title = u"Join %1 Sounds…"_s.arg(ids.size()), .action = open(ClipTool::join)}};
    });
}
