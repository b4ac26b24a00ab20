/*
 * An import request on the bus notes the current project and emits filesAsked() or folderAsked();
 * accept() then passes the chosen paths to the import service with that project.
 */
#include "app/import_panel.h"

#include "media/file_types.h"

ImportPanel::ImportPanel(Services &services, const LibraryView &library, const AppBus &bus)
    : m_services(services)
{
    connect(&bus, &AppBus::peloraImport, this, [this, &library](bool folder) {
        const Project *project = library.currentProject();
        // Noted now, since the window may move elsewhere before accept() is called.
        m_projectID = project ? std::optional(project->id) : std::nullopt;
        if (folder)
            Q_EMIT folderAsked();
        else
            Q_EMIT filesAsked();
    });
}

QStringList ImportPanel::nameFilters()
{
    QStringList patterns;
    // Both cases are listed for dialogs that match patterns by exact case.
    for (const QString &extension : mediaExtensions())
        patterns << QStringLiteral("*.") + extension << QStringLiteral("*.") + extension.toUpper();
    return {QStringLiteral("Images, videos and sounds (%1)").arg(patterns.join(u' ')), QStringLiteral("All files (*)")};
}

void ImportPanel::accept(const QList<QUrl> &chosen)
{
    QStringList paths;
    for (const QUrl &url : chosen)
        paths.append(url.toLocalFile());
    m_services.import.importFiles(paths, m_projectID);
}
