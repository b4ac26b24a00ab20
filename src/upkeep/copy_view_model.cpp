/*
 * Offers to copy items into another workspace, from the File menu for the selection and from an
 * item's menu for its targets. Both go through the same folder chooser to copy(). run() follows
 * the coroutine from there, and the count it returns goes into the closing message.
 */
#include "upkeep/copy_view_model.h"

#include "shell/alerts.h"
#include "shell/commands.h"
#include "shell/file_chooser.h"
#include "shell/item_actions.h"
#include "store/workspace_state.h"

#include <QDir>

CopyViewModel::CopyViewModel(const Shell &shell)
    : m_shell(shell)
    , m_copies(shell.store)
{
    shell.alerts.follow(*this);
    // The selection is read once for `enabled` and again when the action runs, so what is selected
    // by then gets copied.
    shell.commands.add(FileMenu::copyToWorkspace, [this] {
        return Choice{.title = u"Copy to Workspace…"_s,
            .action = [this] { copyToWorkspacePanel(m_shell.state.selection().values()); },
            .enabled = !m_shell.state.selection().isEmpty() && isPossible()};
    });
    shell.itemActions.add(ItemMenu::copyToWorkspace, ActionPlace::menu, [this](const ItemTargets &items) {
        // The action may run after this call has returned, so it keeps its own copy of the ids
        // instead of the reference.
        return Choice{.title = u"Copy to Workspace…"_s,
            .action = [this, ids = items.ids] { copyToWorkspacePanel(ids); },
            .enabled = isPossible()};
    });
}

bool CopyViewModel::isPossible() const
{
    return !m_shell.store.importing() && !m_shell.store.exporting() && m_shell.store.activeJobs() == 0;
}

void CopyViewModel::copyToWorkspacePanel(const QList<QUuid> &assetIDs)
{
    // Asked again here, since a job or import may have started after the menu was made.
    if (assetIDs.isEmpty() || !isPossible())
        return;
    // Weak, so that an open chooser doesn't keep a closed library alive.
    const std::weak_ptr<Library> source = m_shell.store.library();
    // Starts in the folder around the open workspace: for /a/b that is /a.
    m_shell.files.chooseFolder(
        {.title =
                u"Choose an existing Pelora workspace. Copies go into its Inbox, including prompts, notes, references and parent "
                "history. Close that workspace in other Pelora instances first."_s,
            .acceptLabel = u"Copy to Workspace"_s,
            .start = QUrl::fromLocalFile(QFileInfo(m_shell.store.workspacePath()).path())},
        [=, this](const QString &destination) {
            // The ids belong to the library that was open when the chooser appeared. If that has
            // been closed for another, lock() gives null or a different library, and the ids must
            // not be used.
            if (source.lock() == m_shell.store.library())
                copy(assetIDs, destination);
            else
                m_shell.alerts.tell(u"Nothing was copied, since another workspace has been opened meanwhile."_s);
        });
}

void CopyViewModel::copy(const QList<QUuid> &assetIDs, const QString &destination)
{
    // The name is worked out now and kept by value, as `destination` is only a reference and the
    // result comes later.
    run(m_copies.copyToWorkspace(assetIDs, destination), [this, name = QDir(destination).dirName()](int count) {
        m_shell.alerts.ask({u"Copy complete"_s,
            u"Copied %1 items, including references and parent history, to %2’s Inbox. Items already present were skipped."_s.arg(
                QString::number(count), name),
            {{.title = u"OK"_s, .action = [] {}}}});
    });
}
