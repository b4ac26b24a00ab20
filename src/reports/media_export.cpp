#include "reports/media_export.h"

#include "shell/app_bus.h"
#include "shell/commands.h"
#include "shell/item_actions.h"
#include "store/lookups.h"

MediaExport::MediaExport(const Shell &shell)
    : m_shell(shell)
{
    connect(&shell.bus, &AppBus::exportAsked, &m_sheet, &ExportViewModel::presentExport);
    shell.itemActions.add(ItemMenu::exportItems, ActionPlace::menu | ActionPlace::itemStrip | ActionPlace::selectionStrip,
        [this](const ItemTargets &items) {
            return offer(items.place == ActionPlace::selectionStrip ? u"Export"_s : u"Export…"_s, items.ids);
        });
    shell.commands.add(FileMenu::exportItems, [this] {
        QList<QUuid> ids;
        for (const Asset *asset : assets(m_shell.store.tables(), m_shell.state.selection()))
            ids.append(asset->id);
        Choice choice = offer(u"Export Selected…"_s, ids);
        choice.keys = u"Ctrl+Shift+E"_s;
        return choice;
    });
}

Choice MediaExport::offer(const QString &title, const QList<QUuid> &assetIDs) const
{
    return {.title = title,
        .action = [this, assetIDs] { Q_EMIT m_shell.bus.exportAsked(assetIDs); },
        .enabled = !assetIDs.isEmpty() && !m_shell.store.exporting()};
}
