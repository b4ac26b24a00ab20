#include "app/import_view_model.h"

#include "intake/media_import.h"
#include "model/file_types.h"
#include "shell/alerts.h"
#include "shell/app_bus.h"
#include "shell/commands.h"
#include "shell/file_chooser.h"

ImportViewModel::ImportViewModel(const Shell &shell, const NavigationViewModel &navigation)
    : m_shell(shell)
    , m_navigation(navigation)
{
    connect(&shell.bus, &AppBus::peloraImport, this, &ImportViewModel::importPanel);
    const auto media = [this] {
        return Choice{.title = u"Import Media…"_s, .action = [this] { importPanel(false); }, .keys = u"Ctrl+I"_s};
    };
    // The desktop's dialogs choose either files or folders.
    const auto folder = [this] { return Choice{.title = u"Import Folder…"_s, .action = [this] { importPanel(true); }}; };
    shell.commands.add(FileMenu::importMedia, media);
    shell.commands.add(FileMenu::importFolder, folder);
    shell.commands.add(AboutWorkspaceMenu::importMedia, media);
    shell.commands.add(AboutWorkspaceMenu::importFolder, folder);
}

static QStringList nameFilters()
{
    return {u"Images, videos and sounds (%1)"_s.arg(filePatterns(mediaExtensions())), u"All files (*)"_s};
}

void ImportViewModel::importPanel(bool folder)
{
    const Project *project = m_navigation.currentProject();
    const auto import = [this, projectID = project ? std::optional(project->id) : std::nullopt](
                            const QStringList &paths) { m_shell.import.importFiles(paths, projectID); };
    const QString accept = u"Import"_s;
    if (folder)
        m_shell.files.chooseFolder({u"Import Folder"_s, accept}, [import](const QString &path) { import({path}); });
    else
        m_shell.files.chooseFiles({u"Import Media"_s, accept, nameFilters()}, import);
}
