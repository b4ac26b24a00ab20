#include "app/workspace_chooser.h"

#include "ui/file_manager.h"

#include <QDir>

WorkspaceChooser::WorkspaceChooser(Services &services, Alerts &alerts)
    : m_services(services)
    , m_alerts(alerts)
{
    connect(&services.store, &LibraryStore::workspaceChanged, this, [this] {
        m_temporary = m_services.workspaces.workspaceIsTemporary();
        Q_EMIT workspaceChanged();
    });
    connect(&services.store, &LibraryStore::workChanged, this, &WorkspaceChooser::workChanged);
    alerts.follow(*this);
}

void WorkspaceChooser::revealWorkspace() const
{
    showInFiles(workspacePath());
}

void WorkspaceChooser::restoreLastWorkspace()
{
    run(restore(this));
}

QCoro::Task<> WorkspaceChooser::restore(QPointer<WorkspaceChooser> chooser)
{
    const auto setRestoring = [chooser](bool restoring) {
        if (!chooser)
            return;
        chooser->m_restoring = restoring;
        Q_EMIT chooser->restoringChanged();
    };
    setRestoring(true);
    const auto end = qScopeGuard([=] { setRestoring(false); });
    co_await chooser->m_services.workspaces.restoreLastWorkspace();
}

void WorkspaceChooser::startInPictures()
{
    open([this](LibraryStore::Unsaved unsaved) {
        return m_services.workspaces.openWorkspace(Workspaces::defaultWorkspace(), unsaved);
    });
}

void WorkspaceChooser::openFolder(const QUrl &folder)
{
    open([this, path = folder.toLocalFile()](
             LibraryStore::Unsaved unsaved) { return m_services.workspaces.chooseWorkspace(path, unsaved); });
}

void WorkspaceChooser::open(const Open &open)
{
    run(openOrAsk(this, open));
}

QCoro::Task<> WorkspaceChooser::openOrAsk(QPointer<WorkspaceChooser> chooser, Open open)
{
    QString question;
    try {
        co_await open(LibraryStore::Unsaved::Keep);
    } catch (const UnsavedChanges &unsaved) {
        question = unsaved.message();
    }
    if (question.isEmpty() || !chooser)
        co_return;
    const auto lose = [chooser, open] { chooser->run(open(LibraryStore::Unsaved::Lose)); };
    chooser->m_alerts.ask({QStringLiteral("Some changes haven’t been saved"), question,
        {{.title = QStringLiteral("Lose Changes"), .action = lose}, {.title = QStringLiteral("Cancel"), .action = [] {}}}});
}

Choice WorkspaceChooser::openAnother()
{
    return {.title = QStringLiteral("Open Another Workspace…"),
        .action = [this] { chooseWorkspace(); },
        .enabled = canSwitch(),
        .keys = QStringLiteral("Ctrl+O")};
}

static QString shortened(const QString &folder)
{
    const QString home = QDir::homePath();
    return folder == home || folder.startsWith(home + u'/') ? u'~' + folder.mid(home.size()) : folder;
}

Choice WorkspaceChooser::openRecent()
{
    QList<Choice> choices;
    for (const QString &path : m_services.workspaces.otherRecentWorkspaces()) {
        const auto openIt = [this, path] {
            open([this, path](LibraryStore::Unsaved unsaved) { return m_services.workspaces.openRecent(path, unsaved); });
        };
        choices.append({.title = path.section(u'/', -1), .action = openIt, .detail = shortened(path.section(u'/', 0, -2))});
    }
    if (choices.isEmpty())
        choices.append({.title = QStringLiteral("No other workspaces yet"), .enabled = false});
    else
        choices << Choice() << Choice{.title = QStringLiteral("Clear Menu"), .action = [this] {
                                          m_services.workspaces.clearRecentWorkspaces();
                                      }};
    return {.title = QStringLiteral("Open Recent"), .enabled = canSwitch(), .choices = choices};
}
