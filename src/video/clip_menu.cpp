#include "video/clip_menu.h"

#include "shell/commands.h"
#include "shell/shell.h"
#include "store/clip_lookups.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

void addClipMenu(const Shell &shell)
{
    shell.commands.addForItems(418, [&shell](const ItemTargets &items) -> QList<Choice> {
        const Tables &tables = shell.store.tables();
        Rows<Asset> clips;
        for (const QUuid &id : items.ids) {
            clips.append(tables.assets.record(id));
            if (!isLive(clips.last(), MediaType::video))
                return {};
        }
        const auto open = [&](ClipTool::Kind tool, const Rows<Asset> &assets) {
            QList<QUuid> ids;
            for (const Asset *asset : assets)
                ids.append(asset->id);
            return [=, &shell] { shell.state.setClipTool(ClipTool{tool, ids}); };
        };
        if (clips.size() > 1) {
            return {{.title = QStringLiteral("Join %1 Clips…").arg(clips.size()),
                .action = open(ClipTool::join, joinOrder(tables, clips))}};
        }
        QList<Choice> choices{{.title = QStringLiteral("Trim…"), .action = open(ClipTool::trim, clips)}};
        if (const Rows<Asset> scene = continuationChain(tables, *clips.first()); scene.size() > 1) {
            choices.append(
                {.title = QStringLiteral("Join Scene (%1 Clips)…").arg(scene.size()), .action = open(ClipTool::join, scene)});
        }
        return choices;
    });
}
