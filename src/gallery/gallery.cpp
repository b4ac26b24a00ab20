#include "gallery/gallery.h"

#include "shell/app_bus.h"
#include "shell/commands.h"
#include "shell/pages.h"

Gallery::Gallery(const Shell &shell)
    : m_shell(shell)
{
    shell.pages.add({WorkspaceMode::gallery, WorkspaceMode::searchResults}, {"Gallery/GalleryView", &m_grid});
    shell.commands.add(Commands::Workspace, 20, [this] {
        return Choice{.title = QStringLiteral("Search Media"),
            .action = [this] { Q_EMIT m_shell.bus.peloraSearch(); },
            .keys = QStringLiteral("Ctrl+F")};
    });
}
