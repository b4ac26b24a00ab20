#include "app/backup_panel.h"

#include "ui/file_manager.h"

BackupPanel::BackupPanel(Services &services)
    : m_services(services)
{
    connect(&services.store, &LibraryStore::workspaceChanged, this, &BackupPanel::possibleChanged);
    connect(&services.store, &LibraryStore::workChanged, this, &BackupPanel::possibleChanged);
    connect(&services.backup, &WorkspaceBackup::progressChanged, this, &BackupPanel::progressChanged);
}

bool BackupPanel::isPossible() const
{
    const LibraryStore &store = m_services.store;
    return store.library() && store.activeJobs() == 0 && !store.importing() && !store.exporting();
}

Choice BackupPanel::command()
{
    return {.title = QStringLiteral("Back Up Workspace…"), .action = [this] { backUpPanel(); }, .enabled = isPossible()};
}

void BackupPanel::backUp(const QUrl &destination)
{
    run(m_services.backup.backUp(destination.toLocalFile()), showInFiles);
}
