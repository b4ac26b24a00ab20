/*
 * Puts the two import entries into two menus and answers the import requests of the bus. Each way
 * leads to importFiles() or importFolder(), which open a chooser and give it a function made by
 * import() to call with the result.
 */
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
    connect(&shell.bus, &AppBus::peloraImport, this, &ImportViewModel::importFiles);
    connect(&shell.bus, &AppBus::importFolderAsked, this, &ImportViewModel::importFolder);
    const auto media = [this] {
        return Choice{.title = u"Import Media…"_s, .action = [this] { importFiles(); }, .keys = u"Ctrl+I"_s};
    };
    // The desktop's dialogs choose either files or folders.
    const auto folder = [this] { return Choice{.title = u"Import Folder…"_s, .action = [this] { importFolder(); }}; };
    shell.commands.add(FileMenu::importMedia, media);
    shell.commands.add(FileMenu::importFolder, folder);
    shell.commands.add(AboutWorkspaceMenu::importMedia, media);
    shell.commands.add(AboutWorkspaceMenu::importFolder, folder);
}

static QStringList nameFilters()
{
    return {u"Images, videos and sounds (%1)"_s.arg(filePatterns(mediaExtensions())), u"All files (*)"_s};
}

std::function<void(const QStringList &paths)> ImportViewModel::import() const
{
    const Project *project = m_navigation.currentProject();
    // The project is fixed here, before the chooser opens, so navigating meanwhile doesn't change
    // the destination. The id is kept rather than the pointer, which might not outlive the dialog;
    // no project gives no id.
    return [this, projectID = project ? std::optional(project->id) : std::nullopt](
               const QStringList &paths) { m_shell.import.importFiles(paths, projectID); };
}

void ImportViewModel::importFiles()
{
    m_shell.files.chooseFiles({u"Import Media"_s, u"Import"_s, nameFilters()}, import());
}

void ImportViewModel::importFolder()
{
    // The importer takes a list, so the folder goes in as its only path.
    m_shell.files.chooseFolder({u"Import Folder"_s, u"Import"_s}, [import = import()](const QString &path) { import({path}); });
}
