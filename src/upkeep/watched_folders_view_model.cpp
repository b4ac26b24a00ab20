/*
 * Keeps the rows of the watched folder settings in step with the watcher and with the projects
 * that folders import into. A change in either makes update() build all rows anew. add() and the
 * choices from destinations() only call the watcher and don't touch the rows themselves.
 */
#include "upkeep/watched_folders_view_model.h"

#include "shell/alerts.h"
#include "shell/file_chooser.h"
#include "shell/pages.h"
#include "store/lookups.h"

WatchedFoldersViewModel::WatchedFoldersViewModel(const Shell &shell)
    : m_shell(shell)
    , m_watcher(shell.store, shell.settings, shell.import)
{
    connect(&m_watcher, &FolderWatcher::changed, this, &WatchedFoldersViewModel::update);
    // The rows show project names, so a renamed project needs new ones. Changes to other tables
    // are passed over.
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & LibraryTable::projects)
            update();
    });
    shell.alerts.follow(*this);
    shell.settingsTabs.add({.rank = 30,
        .title = u"Watched Folders"_s,
        .symbol = u"folder.badge.gearshape"_s,
        .page = {"Upkeep/WatchedFolderSettings", this}});
}

static QString problemOf(WatchedFolderScan::State state)
{
    switch (state) {
    // An empty text means that there is nothing to report.
    case WatchedFolderScan::State::Watched:
        return {};
    case WatchedFolderScan::State::Unwatched:
        return u"Checked every 30 seconds"_s;
    case WatchedFolderScan::State::Missing:
        return u"Not available"_s;
    }
    return {};
}

void WatchedFoldersViewModel::update()
{
    m_rows.clear();
    for (const WatchedFolder &folder : m_watcher.folders()) {
        // A folder without a project, or with one that has no record any more, is shown as going
        // to the Inbox.
        const Project *project = folder.projectID ? m_shell.store.tables().projects.record(*folder.projectID) : nullptr;
        m_rows.append(
            {folder.id, folder.name(), folder.path, project ? project->name : u"Inbox"_s, problemOf(m_watcher.state(folder.id))});
    }
    Q_EMIT changed();
}

QString WatchedFoldersViewModel::lastImport() const
{
    // Empty as long as the watcher names no import, so that the prefix never stands alone.
    return m_watcher.lastImport().isEmpty() ? QString() : u"Imported "_s + m_watcher.lastImport();
}

void WatchedFoldersViewModel::add()
{
    // What the watcher throws for the chosen path becomes this view model's error instead of
    // leaving the callback. A new folder starts without a project.
    m_shell.files.chooseFolder({u"Add Folder"_s, u"Watch Folder"_s},
        [this](const QString &path) { attempt([&] { m_watcher.add(path, std::nullopt); }); });
}

// An archived project isn't offered, but stays the destination until another is chosen.
QList<Choice> WatchedFoldersViewModel::destinations(const QUuid &id)
{
    const Tables &tables = m_shell.store.tables();
    const WatchedFolder *folder = m_watcher.find(id);
    // A null id stands for "no project". An unknown folder, one for the Inbox and one whose
    // project is gone thus all end with `current` null.
    const Project *current = tables.projects.record(folder ? folder->projectID.value_or(QUuid()) : QUuid());
    return projectChoices(tables, u"Inbox"_s, Archived::leftOut, [&](const QString &title, std::optional<QUuid> projectID) {
        // Both sides fall back to the null id, so the Inbox is selected when there is no current
        // project. The action copies `id`, as it may run long after this call.
        return Choice{.title = title,
            .action = [=, this] { m_watcher.setProject(projectID, id); },
            .selected = projectID.value_or(QUuid()) == (current ? current->id : QUuid())};
    });
}
