/*
 * Leads from the menu command through a folder chooser to the backup itself. The backup's
 * coroutine goes to run(), which keeps this object busy meanwhile and turns a failure into its
 * error text.
 */
#include "upkeep/backup_view_model.h"

#include "shell/alerts.h"
#include "shell/commands.h"
#include "shell/file_chooser.h"
#include "shell/sheets.h"
#include "ui/file_manager.h"

BackupViewModel::BackupViewModel(const Shell &shell, WorkspaceBackup &backup)
    : m_shell(shell)
    , m_backup(backup)
{
    // `possible` is worked out at each read, so QML learns of a change only through these two
    // connections.
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &BackupViewModel::possibleChanged);
    connect(&shell.store, &LibraryStore::workChanged, this, &BackupViewModel::possibleChanged);
    connect(&backup, &WorkspaceBackup::progressChanged, this, &BackupViewModel::progressChanged);
    shell.alerts.follow(*this);
    shell.sheets.add({"Upkeep/BackupView", this});
    // A function rather than a finished choice, so that each call asks isPossible() anew.
    shell.commands.add(AboutWorkspaceMenu::backUp, [this] {
        return Choice{.title = u"Back Up Workspace…"_s, .action = [this] { backUpPanel(); }, .enabled = isPossible()};
    });
}

bool BackupViewModel::isPossible() const
{
    const LibraryStore &store = m_shell.store;
    return store.library() && !store.hasLongWork();
}

void BackupViewModel::backUpPanel()
{
    Q_EMIT m_shell.store.used(u"back-up"_s);
    m_shell.files.chooseFolder({u"Choose where to save a copy of your workspace, ideally on another disk."_s, u"Back Up Here"_s},
        [this](const QString &destination) { backUp(destination); });
}

void BackupViewModel::backUp(const QString &destination)
{
    // Gets the result of the task, but isn't called after a failure.
    run(m_backup.backUp(destination), showInFiles);
}
