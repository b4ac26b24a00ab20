#include "app/workspace_chooser_view_model.h"

#include "shell/alerts.h"
#include "shell/commands.h"
#include "shell/file_chooser.h"
#include "store/inside_workspace.h"
#include "store/workspaces.h"
#include "ui/file_manager.h"
#include "workspace/schema_migration.h"

#include <QDir>

WorkspaceChooserViewModel::WorkspaceChooserViewModel(const Shell &shell, Workspaces &workspaces)
    : m_shell(shell)
    , m_workspaces(workspaces)
{
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] {
        m_temporary = m_workspaces.workspaceIsTemporary();
        Q_EMIT workspaceChanged();
    });
    connect(&shell.store, &LibraryStore::workChanged, this, &WorkspaceChooserViewModel::workChanged);
    shell.alerts.follow(*this);
    const auto add = [&](MenuPlace place, const std::function<Choice()> &entry) {
        shell.commands.add(place, entry, Commands::Needs::nothing);
    };
    add(WorkspaceMenu::openAnother, [this] { return openAnother(); });
    add(WorkspaceMenu::openRecent, [this] { return openRecent(); });
    add(AboutWorkspaceMenu::openAnother, [this] { return openAnother(); });
    add(AboutWorkspaceMenu::openRecent, [this] { return openRecent(); });
    shell.commands.add(AboutWorkspaceMenu::reveal,
        [this] { return Choice{.title = u"Reveal Workspace in Files"_s, .action = [this] { revealWorkspace(); }}; });
}

void WorkspaceChooserViewModel::revealWorkspace() const
{
    showInFiles(workspacePath());
}

void WorkspaceChooserViewModel::restoreLastWorkspace()
{
    open([this](LibraryStore::Unsaved) { return restore(); });
}

QCoro::Task<> WorkspaceChooserViewModel::restore()
{
    const auto setRestoring = [this](bool restoring) {
        m_restoring = restoring;
        Q_EMIT restoringChanged();
    };
    setRestoring(true);
    const auto end = m_whileAlive.atEnd([=] { setRestoring(false); });
    co_await m_whileAlive(m_workspaces.restoreLastWorkspace());
}

void WorkspaceChooserViewModel::startInPictures()
{
    open([this](LibraryStore::Unsaved unsaved) { return m_workspaces.openWorkspace(Workspaces::defaultWorkspace(), unsaved); });
}

void WorkspaceChooserViewModel::chooseWorkspace()
{
    const FileQuestion question{.title = u"Choose a folder for your media and its Pelora library."_s,
        .acceptLabel = u"Open Workspace"_s,
        .start = QUrl::fromLocalFile(m_workspaces.chooserFolder())};
    m_shell.files.chooseFolder(question, [this](const QString &path) {
        open([this, path](LibraryStore::Unsaved unsaved) { return m_workspaces.chooseWorkspace(path, unsaved); });
    });
}

void WorkspaceChooserViewModel::open(const Open &open, LibraryStore::Unsaved unsaved)
{
    run(openOrAsk(open, unsaved));
}

QCoro::Task<> WorkspaceChooserViewModel::openOrAsk(Open open, LibraryStore::Unsaved unsaved)
{
    try {
        co_await m_whileAlive(open(unsaved));
    } catch (const UnsavedChanges &question) {
        ask(u"Some changes haven’t been saved"_s, question.message(), u"Lose Changes"_s,
            [this, open] { this->open(open, LibraryStore::Unsaved::Lose); });
    } catch (const InsideWorkspace &question) {
        const auto answer = [=, this](const QString &title, const QString &path) {
            const Open openIt = [this, path](LibraryStore::Unsaved unsaved) { return m_workspaces.openWorkspace(path, unsaved); };
            return Choice{.title = title, .action = [=, this] { this->open(openIt, unsaved); }};
        };
        m_shell.alerts.ask({u"This folder belongs to a workspace"_s, question.message(),
            {{.title = u"Cancel"_s, .action = [] {}}, answer(u"Start Empty"_s, question.folder),
                answer(u"Open “%1”"_s.arg(question.workspace.section(u'/', -1)), question.workspace)}});
    } catch (const LibraryMissing &question) {
        const Open anew = [this, path = question.workspace](
                              LibraryStore::Unsaved unsaved) { return m_workspaces.startAnew(path, unsaved); };
        ask(u"This workspace’s library is missing"_s, question.message(), u"Start Empty"_s,
            [this, anew, unsaved] { this->open(anew, unsaved); });
    }
}

void WorkspaceChooserViewModel::ask(
    const QString &title, const QString &message, const QString &consent, const std::function<void()> &action)
{
    m_shell.alerts.ask(
        {title, message, {{.title = consent, .action = action, .destructive = true}, {.title = u"Cancel"_s, .action = [] {}}}});
}

Choice WorkspaceChooserViewModel::openAnother()
{
    return {.title = u"Open Another Workspace…"_s,
        .action = [this] { chooseWorkspace(); },
        .enabled = canSwitch(),
        .keys = u"Ctrl+O"_s};
}

static QString shortened(const QString &folder)
{
    const QString home = QDir::homePath();
    return folder == home || folder.startsWith(home + u'/') ? u'~' + folder.mid(home.size()) : folder;
}

Choice WorkspaceChooserViewModel::openRecent()
{
    QList<Choice> choices;
    for (const QString &path : m_workspaces.otherRecentWorkspaces()) {
        const auto openIt = [this, path] {
            open([this, path](LibraryStore::Unsaved unsaved) { return m_workspaces.openRecent(path, unsaved); });
        };
        choices.append({.title = path.section(u'/', -1), .action = openIt, .detail = shortened(path.section(u'/', 0, -2))});
    }
    if (choices.isEmpty())
        choices.append({.title = u"No other workspaces yet"_s, .enabled = false});
    else
        choices << Choice() << Choice{.title = u"Clear Menu"_s, .action = [this] { m_workspaces.clearRecentWorkspaces(); }};
    return {.title = u"Open Recent"_s, .enabled = canSwitch(), .choices = choices};
}
