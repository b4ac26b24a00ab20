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
    return {
        {.title = QStringLiteral("Trim…"),
            .action = open(ClipTool::trim),
            .symbol = QStringLiteral("scissors"),
            .tip = freeText(billing,
                QStringLiteral("Keep one part of this sound as a new sound, faded in or out if you like. Done on this computer; "
                               "no credits are used."))},
        {.title = QStringLiteral("Join…"),
            .action = open(ClipTool::join),
            .symbol = QStringLiteral("arrow.triangle.merge"),
            .tip = freeText(billing,
                QStringLiteral(
                    "Play this sound and others one after another as one new sound, with a pause or a crossfade between. "
                    "Done on this computer; no credits are used."))}};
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
            return {{.title = QStringLiteral("Trim…"), .action = open(ClipTool::trim)},
                {.title = QStringLiteral("Join with Other Sounds…"), .action = open(ClipTool::join)}};
        return {{.title = QStringLiteral("Join %1 Sounds…").arg(ids.size()), .action = open(ClipTool::join)}};
    });
}
