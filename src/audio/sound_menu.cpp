#include "audio/sound_menu.h"

#include "shell/commands.h"
#include "shell/shell.h"
#include "store/clip_lookups.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

void addSoundMenu(const Shell &shell)
{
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
