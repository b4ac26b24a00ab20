#pragma once

#include "shell/shell.h"
#include "store/workspace_backup.h"
#include "ui/choice.h"
#include "ui/view_model.h"

// Asks the user where a copy of the workspace should go, and tells how far it is.
class BackupViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool possible READ isPossible NOTIFY possibleChanged)
    Q_PROPERTY(double progress READ progress NOTIFY progressChanged) // the copied share; 0 while the workspace is measured

public:
    explicit BackupViewModel(const Shell &shell, WorkspaceBackup &backup);

    bool isPossible() const;
    Q_INVOKABLE void backUpPanel();
    void backUp(const QString &destination); // the view model is busy until the backup ends

    double progress() const { return m_backup.progress(); }
    Q_INVOKABLE void cancel() { m_backup.cancel(); }

Q_SIGNALS:
    void possibleChanged();
    void progressChanged();

private:
    const Shell &m_shell;
    WorkspaceBackup &m_backup;
};
