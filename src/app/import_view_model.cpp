#include "app/import_view_model.h"

#include "media/file_types.h"

ImportViewModel::ImportViewModel(const Shell &shell, const LibraryViewModel &library)
    : m_shell(shell)
    , m_library(library)
{
    connect(&shell.bus, &AppBus::peloraImport, this, &ImportViewModel::importPanel);
    const auto media = [this] {
        return Choice{
            .title = QStringLiteral("Import Media…"), .action = [this] { importPanel(false); }, .keys = QStringLiteral("Ctrl+I")};
    };
    // The desktop's dialogs choose either files or folders.
    const auto folder = [this] {
        return Choice{.title = QStringLiteral("Import Folder…"), .action = [this] { importPanel(true); }};
    };
    shell.commands.add(Commands::File, 20, media);
    shell.commands.add(Commands::File, 25, folder);
    shell.commands.add(Commands::AboutWorkspace, 10, media);
    shell.commands.add(Commands::AboutWorkspace, 15, folder);
}

static QStringList nameFilters()
{
    return {
        QStringLiteral("Images, videos and sounds (%1)").arg(filePatterns(mediaExtensions())), QStringLiteral("All files (*)")};
}

void ImportViewModel::importPanel(bool folder)
{
    const Project *project = m_library.currentProject();
    const auto import = [this, projectID = project ? std::optional(project->id) : std::nullopt](
                            const QStringList &paths) { m_shell.import.importFiles(paths, projectID); };
    const QString accept = QStringLiteral("Import");
    if (folder)
        m_shell.files.chooseFolder({QStringLiteral("Import Folder"), accept}, [import](const QString &path) { import({path}); });
    else
        m_shell.files.chooseFiles({QStringLiteral("Import Media"), accept, nameFilters()}, import);
}
