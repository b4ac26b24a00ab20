/*
 * Puts the export commands into the item menus, the strips and the File menu. They all send the
 * chosen ids over the bus, and the constructor connects that signal to the sheet, so whoever emits
 * exportAsked opens it in the same way.
 */
#include "reports/media_export.h"

#include "shell/app_bus.h"
#include "shell/commands.h"
#include "shell/item_actions.h"
#include "store/lookups.h"
#include "store/workspace_state.h"

MediaExport::MediaExport(const Shell &shell)
    : m_shell(shell)
{
    connect(&shell.bus, &AppBus::exportAsked, &m_sheet, &ExportViewModel::presentExport);
    shell.itemActions.add(ItemMenu::exportItems, ActionPlace::menu | ActionPlace::itemStrip | ActionPlace::selectionStrip,
        [this](const ItemTargets &items) {
            // The action keeps its own copy of the ids, since it may run after the targets passed
            // in here are gone.
            return Choice{.title = items.place == ActionPlace::selectionStrip ? u"Export"_s : u"Export…"_s,
                .action = [this, ids = items.ids] { Q_EMIT m_shell.bus.exportAsked(ids); },
                .enabled = !m_shell.store.exporting()};
        });
    shell.commands.add(FileMenu::exportItems, [this] {
        return Choice{.title = u"Export Selected…"_s,
            .action = [this] { exportSelected(); },
            .enabled = !m_shell.state.selection().isEmpty() && !m_shell.store.exporting(),
            .keys = u"Ctrl+Shift+E"_s};
    });
}

void MediaExport::exportSelected()
{
    QList<QUuid> ids;
    for (const Asset *asset : assets(m_shell.store.tables(), m_shell.state.selection()))
        ids.append(asset->id);
    Q_EMIT m_shell.bus.exportAsked(ids);
}
