#pragma once

#include "app/alerts.h"
#include "app/services.h"
#include "ui/view_model.h"

#include <QUrl>

// How the user gets to a workspace: at the start, from the welcome panel, and from every menu that offers another one.
class WorkspaceChooser : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool hasWorkspace READ hasWorkspace NOTIFY workspaceChanged)
    Q_PROPERTY(QString workspacePath READ workspacePath NOTIFY workspaceChanged)
    Q_PROPERTY(bool temporary MEMBER m_temporary NOTIFY workspaceChanged) // the system will remove it
    Q_PROPERTY(QString workspaceName READ workspaceName NOTIFY workspaceChanged)
    Q_PROPERTY(bool canSwitch READ canSwitch NOTIFY workChanged)
    Q_PROPERTY(bool restoring READ restoring NOTIFY restoringChanged)

public:
    WorkspaceChooser(Services &services, Alerts &alerts);

    bool hasWorkspace() const { return m_services.store.library() != nullptr; }
    const QString &workspacePath() const { return m_services.store.workspacePath(); }
    QString workspaceName() const { return workspacePath().section(u'/', -1); }
    Q_INVOKABLE void revealWorkspace() const; // in the file manager
    void restoreLastWorkspace();
    bool restoring() const { return m_restoring; } // what the last time was open; nobody knows yet whether that works

    Q_INVOKABLE void startInPictures();
    Q_INVOKABLE void chooseWorkspace() { Q_EMIT folderAsked(QUrl::fromLocalFile(m_services.workspaces.chooserFolder())); }
    Q_INVOKABLE void openFolder(const QUrl &folder); // that the user has chosen

    // Not while work relies on the open one.
    bool canSwitch() const { return m_services.store.activeJobs() == 0 && !m_services.store.importing(); }
    Choice openAnother(); // for menus
    Choice openRecent();

Q_SIGNALS:
    void workspaceChanged();
    void workChanged();
    void restoringChanged();
    void folderAsked(const QUrl &startingFrom); // answered by openFolder()

private:
    static QCoro::Task<> restore(QPointer<WorkspaceChooser> chooser);
    using Open = std::function<QCoro::Task<>(LibraryStore::Unsaved)>;
    void open(const Open &open);
    static QCoro::Task<> openOrAsk(QPointer<WorkspaceChooser> chooser, Open open);

    Services &m_services;
    Alerts &m_alerts;
    bool m_restoring = false;
    bool m_temporary = false;
};
