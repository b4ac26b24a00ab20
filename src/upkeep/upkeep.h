/*
 * Keeps the view models for backup, health, copying and watched folders together and gives them
 * all the same shell.
 */
#pragma once

#include "shell/part.h"
#include "upkeep/backup_view_model.h"
#include "upkeep/copy_view_model.h"
#include "upkeep/watched_folders_view_model.h"
#include "upkeep/workspace_health_view_model.h"

// What keeps the workspace safe and complete.
class Upkeep : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    Upkeep(const Shell &shell, WorkspaceBackup &backup)
        : m_shell(shell)
        , m_workspaceBackup(backup)
    {
    }

private:
    // Has to be declared above the view models, whose initializers use it. Both references must
    // outlive this object.
    const Shell &m_shell;
    WorkspaceBackup &m_workspaceBackup;
    PART(BackupViewModel, backup, m_shell, m_workspaceBackup)
    PART(WorkspaceHealthViewModel, health, m_shell)
    CopyViewModel m_copies{m_shell};
    WatchedFoldersViewModel m_watchedFolders{m_shell};
};
