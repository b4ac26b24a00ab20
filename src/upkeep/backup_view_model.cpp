#include "upkeep/backup_view_model.h"

#include "ui/file_manager.h"

BackupViewModel::BackupViewModel(Services &services)
    : m_services(services)
{
    connect(&services.store, &LibraryStore::workspaceChanged, this, &BackupViewModel::possibleChanged);
    connect(&services.store, &LibraryStore::workChanged, this, &BackupViewModel::possibleChanged);
    connect(&services.backup, &WorkspaceBackup::progressChanged, this, &BackupViewModel::progressChanged);
    services.alerts.follow(*this);
    services.sheets.add({"Upkeep/BackupView", this});
    services.commands.add(AboutWorkspaceMenu::backUp, [this] {
        return Choice{.title = u"Back Up Workspace…"_s, .action = [this] { backUpPanel(); }, .enabled = isPossible()};
    });
}

bool BackupViewModel::isPossible() const
{
    const LibraryStore &store = m_services.store;
    return store.library() && !store.hasLongWork();
}

void BackupViewModel::backUpPanel()
{
    Q_EMIT m_services.store.used(u"back-up"_s);
    m_services.files.chooseFolder(
        {u"Choose where to save a copy of your workspace, ideally on another disk."_s, u"Back Up Here"_s},
        [this](const QString &destination) { backUp(destination); });
}

void BackupViewModel::backUp(const QString &destination)
{
    run(m_services.backup.backUp(destination), showInFiles);
}
