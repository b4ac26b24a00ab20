#pragma once

#include "intake/copy_to_workspace.h"
#include "shell/shell.h"
#include "ui/view_model.h"

// Asks the user for the workspace that gets copies of items, and tells when they are there.
class CopyViewModel : public ViewModel {
    Q_OBJECT

public:
    explicit CopyViewModel(const Shell &shell);

    void copyToWorkspacePanel(const QList<QUuid> &assetIDs);

private:
    bool isPossible() const;
    void copy(const QList<QUuid> &assetIDs, const QString &destination);

    const Shell &m_shell;
    CopyToWorkspace m_copies;
};
