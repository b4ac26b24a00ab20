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
        return {{.title = QStringLiteral("Add to Clip…"),
            .action = open(shell, ClipTool::layUnder, {&item}),
            .symbol = QStringLiteral("film"),
            .tip = freeText(billing,
                QStringLiteral(
                    "Choose a clip to lay this sound under, as a new clip. Done on this computer; no credits are used."))}};
    }
    if (item.type() != MediaType::video)
        return {};
    const Rows<Asset> scene = continuationChain(shell.store.tables(), item);
    const QString join = scene.size() < 2
        ? QStringLiteral("Joins a clip with the clips made from it by Continue. This clip has none yet.")
        : QStringLiteral(
            "Join the %1 clips of this continued scene into one clip, in order. Done on this computer; no credits are "
            "used.")
              .arg(scene.size());
    return {{.title = QStringLiteral("Trim…"),
                .action = open(shell, ClipTool::trim, {&item}),
                .symbol = QStringLiteral("scissors"),
                .tip = freeText(billing,
                    QStringLiteral("Keep one part of this clip as a new clip. Done on this computer; no credits are used."))},
        {.title = QStringLiteral("Join Scene…"),
            .action = open(shell, ClipTool::join, scene),
            .enabled = scene.size() > 1,
            .symbol = QStringLiteral("film.stack"),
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
            return {{.title = QStringLiteral("Join %1 Clips…").arg(clips.size()),
                .action = open(shell, ClipTool::join, joinOrder(tables, clips))}};
        }
        QList<Choice> choices{{.title = QStringLiteral("Trim…"), .action = open(shell, ClipTool::trim, clips)}};
        if (const Rows<Asset> scene = continuationChain(tables, *clips.first()); scene.size() > 1) {
            choices.append({.title = QStringLiteral("Join Scene (%1 Clips)…").arg(scene.size()),
                .action = open(shell, ClipTool::join, scene)});
        }
        return choices;
    });
}
