#include "inspector/inspector.h"

#include "model/asset.h"
#include "shell/commands.h"
#include "shell/pages.h"

Inspector::Inspector(const Shell &shell)
    : m_shell(shell)
{
    shell.pages.add({WorkspaceMode::lineage}, {"Inspector/LineageView", &m_lineage});
    shell.commands.addForItems(420, [this](const ItemTargets &items) -> QList<Choice> {
        const auto show = [this, id = items.clicked.id] {
            m_shell.state.select({id}, id);
            m_shell.state.openLineage(id);
        };
        return {{.title = QStringLiteral("Show Lineage"), .action = show}};
    });
}
