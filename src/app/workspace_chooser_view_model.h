#pragma once

#include "shell/shell.h"
#include "store/library_store.h"
#include "ui/choice.h"
#include "ui/view_model.h"

class Workspaces;

// How the user gets to a workspace: at the start, from the welcome panel, and from every menu that offers another one.
class WorkspaceChooserViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool hasWorkspace READ hasWorkspace NOTIFY workspaceChanged)
    Q_PROPERTY(QString workspacePath READ workspacePath NOTIFY workspaceChanged)
    Q_PROPERTY(bool temporary MEMBER m_temporary NOTIFY workspaceChanged) // the system will remove the workspace's folder
    Q_PROPERTY(QString workspaceName READ workspaceName NOTIFY workspaceChanged)
    Q_PROPERTY(bool canSwitch READ canSwitch NOTIFY workChanged)
    Q_PROPERTY(bool restoring READ restoring NOTIFY restoringChanged)

public:
    explicit WorkspaceChooserViewModel(const Shell &shell, Workspaces &workspaces);

    bool hasWorkspace() const { return m_shell.store.library() != nullptr; }
    const QString &workspacePath() const { return m_shell.store.workspacePath(); }
    QString workspaceName() const { return workspacePath().section(u'/', -1); }
    Q_INVOKABLE void revealWorkspace() const; // shows the workspace in the file manager
    void restoreLastWorkspace();
    bool restoring() const { return m_restoring; } // the workspace of the last session is still being opened

    Q_INVOKABLE void startInPictures();
    Q_INVOKABLE void chooseWorkspace();

    bool canSwitch() const { return !m_shell.store.awaitsNewItems(); }
    Choice openAnother(); // the menu entry that opens another workspace
    Choice openRecent();

Q_SIGNALS:
    void workspaceChanged();
    void workChanged();
    void restoringChanged();

private:
    QCoro::Task<> restore();
    using Open = std::function<QCoro::Task<>(LibraryStore::Unsaved)>;
    void open(const Open &open, LibraryStore::Unsaved unsaved = LibraryStore::Unsaved::Keep);
    QCoro::Task<> openOrAsk(Open open, LibraryStore::Unsaved unsaved);
    void ask(const QString &title, const QString &message, const QString &consent, const std::function<void()> &action);

    const Shell &m_shell;
    Workspaces &m_workspaces;
    bool m_restoring = false;
    bool m_temporary = false;
};
