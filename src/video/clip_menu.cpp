#include "video/clip_menu.h"

#include "billing/free_text.h"
#include "shell/commands.h"
#include "shell/shell.h"
#include "store/clip_lookups.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

static std::function<void()> open(const Shell &shell, ClipTool::Kind tool, const Rows<Asset> &assets)
{
    QList<QUuid> ids;
    for (const Asset *asset : assets)
        ids.append(asset->id);
    return [=, &shell] { shell.state.setClipTool(ClipTool{tool, ids}); };
}

static QList<Choice> toolsFor(const Shell &shell, const BillingState &billing, const Asset &item)
{
    if (item.type() == MediaType::audio) {
        return {{.title = u"Add to Clip…"_s,
            .action = open(shell, ClipTool::layUnder, {&item}),
            .symbol = u"film"_s,
            .tip = freeText(billing,
                u"Choose a clip to lay this sound under, as a new clip. Done on this computer; no credits are used."_s)}};
    }
    if (item.type() != MediaType::video)
        return {};
    const Rows<Asset> scene = continuationChain(shell.store.tables(), item);
    const QString join = scene.size() < 2
        ? u"Joins a clip with the clips made from it by Continue. This clip has none yet."_s
        : u"Join the %1 clips of this continued scene into one clip, in order. Done on this computer; no credits are "
          "used."_s.arg(scene.size());
    return {
        {.title = u"Trim…"_s,
            .action = open(shell, ClipTool::trim, {&item}),
            .symbol = u"scissors"_s,
            .tip = freeText(billing, u"Keep one part of this clip as a new clip. Done on this computer; no credits are used."_s)},
        {.title = u"Join Scene…"_s,
            .action = open(shell, ClipTool::join, scene),
            .enabled = scene.size() > 1,
            .symbol = u"film.stack"_s,
            .tip = freeText(billing, join)}};
}

void addClipMenu(const Shell &shell, const BillingState &billing)
{
    shell.commands.addForInspected(
        Commands::Tool, 100, [&shell, &billing](const Asset &item) { return toolsFor(shell, billing, item); });
    shell.commands.addForItems(418, [&shell](const ItemTargets &items) -> QList<Choice> {
        const Tables &tables = shell.store.tables();
        Rows<Asset> clips;
        for (const QUuid &id : items.ids) {
            clips.append(tables.assets.record(id));
            if (!isLive(clips.last(), MediaType::video))
                return {};
        }
        if (clips.size() > 1) {
            return {{.title = u"Join %1 Clips…"_s.arg(clips.size()),
                .action = open(shell, ClipTool::join, joinOrder(tables, clips))}};
        }
        QList<Choice> choices{{.title = u"Trim…"_s, .action = open(shell, ClipTool::trim, clips)}};
        if (const Rows<Asset> scene = continuationChain(tables, *clips.first()); scene.size() > 1) {
            choices.append(
                {.title = u"Join Scene (%1 Clips)…"_s.arg(scene.size()), .action = open(shell, ClipTool::join, scene)});
        }
        return choices;
    });
}
