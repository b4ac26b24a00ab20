/*
 * Opens, restores and reveals workspaces, and turns the failures that need a decision into
 * questions. The ways to open one wrap their work in an Open function and hand it to open(), which
 * runs openOrAsk(). That awaits the function and asks the user when UnsavedChanges,
 * InsideWorkspace or LibraryMissing comes out of it. An answer other than Cancel calls open()
 * again, with other work or with leave to lose changes, so one question may follow another. The
 * menu entries come from openAnother() and openRecent(), which read the state when they are
 * called.
 */
#include "app/workspace_view_model.h"

#include "store/inside_workspace.h"
#include "ui/file_manager.h"
#include "workspace/schema_migration.h"

#include <QDir>

WorkspaceViewModel::WorkspaceViewModel(Services &services)
    : m_services(services)
{
    connect(&services.store, &LibraryStore::workspaceChanged, this, [this] {
        // Brought up to date before the signal, so that whoever reacts to it doesn't read the
        // value of the previous workspace.
        m_temporary = m_services.workspaces.workspaceIsTemporary();
        Q_EMIT workspaceChanged();
    });
    connect(&services.store, &LibraryStore::workChanged, this, &WorkspaceViewModel::workChanged);
    services.alerts.follow(*this);
    // The entries are handed over as functions, not as finished choices, so that canSwitch() and
    // the recent list are read anew with each call.
    const auto add = [&](MenuPlace place, const std::function<Choice()> &entry) {
        services.commands.add(place, entry, Commands::Needs::nothing);
    };
    add(WorkspaceMenu::openAnother, [this] { return openAnother(); });
    add(WorkspaceMenu::openRecent, [this] { return openRecent(); });
    add(AboutWorkspaceMenu::openAnother, [this] { return openAnother(); });
    add(AboutWorkspaceMenu::openRecent, [this] { return openRecent(); });
    services.commands.add(AboutWorkspaceMenu::reveal,
        [this] { return Choice{.title = u"Reveal Workspace in Files"_s, .action = [this] { revealWorkspace(); }}; });
}

void WorkspaceViewModel::revealWorkspace() const
{
    showInFiles(workspacePath());
}

void WorkspaceViewModel::restoreLastWorkspace()
{
    open([this](LibraryStore::Unsaved) { return restore(this); });
}

// Holds the view model only weakly, as it may be gone by the time the store has been restored.
QCoro::Task<> WorkspaceViewModel::restore(QPointer<WorkspaceViewModel> chooser)
{
    const auto setRestoring = [chooser](bool restoring) {
        if (!chooser)
            return;
        chooser->m_restoring = restoring;
        Q_EMIT chooser->restoringChanged();
    };
    setRestoring(true);
    // Runs on failure too, and before the exception reaches openOrAsk(), so the restoring state
    // has ended by the time a question appears.
    const auto end = qScopeGuard([=] { setRestoring(false); });
    co_await chooser->m_services.workspaces.restoreLastWorkspace();
}

void WorkspaceViewModel::startInPictures()
{
    open([this](LibraryStore::Unsaved unsaved) {
        return m_services.workspaces.openWorkspace(Workspaces::defaultWorkspace(), unsaved);
    });
}

void WorkspaceViewModel::chooseWorkspace()
{
    const FileQuestion question{.title = u"Choose a folder for your media and its Pelora library."_s,
        .acceptLabel = u"Open Workspace"_s,
        .start = QUrl::fromLocalFile(m_services.workspaces.chooserFolder())};
    m_services.files.chooseFolder(question, [this](const QString &path) {
        open([this, path](LibraryStore::Unsaved unsaved) { return m_services.workspaces.chooseWorkspace(path, unsaved); });
    });
}

void WorkspaceViewModel::open(const Open &open, LibraryStore::Unsaved unsaved)
{
    run(openOrAsk(this, open, unsaved));
}

// The work is taken by value: the coroutine may outlive the call of open(), whose argument is
// often a temporary lambda. Exceptions not caught here go on to run().
QCoro::Task<> WorkspaceViewModel::openOrAsk(QPointer<WorkspaceViewModel> chooser, Open open, LibraryStore::Unsaved unsaved)
{
    try {
        co_await open(unsaved);
    } catch (const UnsavedChanges &question) {
        // Only this answer passes Unsaved::Lose. The same work is then run again from its start.
        if (chooser)
            chooser->ask(u"Some changes haven’t been saved"_s, question.message(), u"Lose Changes"_s,
                [chooser, open] { chooser->open(open, LibraryStore::Unsaved::Lose); });
    } catch (const InsideWorkspace &question) {
        // Builds one answer that opens the given path. It passes on the `unsaved` of this try, so
        // a user who has already agreed to lose changes isn't asked that again.
        const auto answer = [=](const QString &title, const QString &path) {
            const Open openIt = [chooser, path](LibraryStore::Unsaved unsaved) {
                return chooser->m_services.workspaces.openWorkspace(path, unsaved);
            };
            return Choice{.title = title, .action = [=] { chooser->open(openIt, unsaved); }};
        };
        if (chooser)
            chooser->m_services.alerts.ask({u"This folder belongs to a workspace"_s, question.message(),
                {{.title = u"Cancel"_s, .action = [] {}}, answer(u"Start Empty"_s, question.folder),
                    answer(u"Open “%1”"_s.arg(question.workspace.section(u'/', -1)), question.workspace)}});
    } catch (const LibraryMissing &question) {
        // Trying the same work again would fail in the same way, so consent leads to startAnew()
        // for the workspace that the exception names.
        const Open anew = [chooser, path = question.workspace](
                              LibraryStore::Unsaved unsaved) { return chooser->m_services.workspaces.startAnew(path, unsaved); };
        if (chooser)
            chooser->ask(u"This workspace’s library is missing"_s, question.message(), u"Start Empty"_s,
                [chooser, anew, unsaved] { chooser->open(anew, unsaved); });
    }
}

// A question with one destructive answer. Cancel has an empty action: the work that failed is
// simply not tried again.
void WorkspaceViewModel::ask(
    const QString &title, const QString &message, const QString &consent, const std::function<void()> &action)
{
    m_services.alerts.ask(
        {title, message, {{.title = consent, .action = action, .destructive = true}, {.title = u"Cancel"_s, .action = [] {}}}});
}

Choice WorkspaceViewModel::openAnother()
{
    return {.title = u"Open Another Workspace…"_s,
        .action = [this] { chooseWorkspace(); },
        .enabled = canSwitch(),
        .keys = u"Ctrl+O"_s};
}

// With the home folder /home/me, "/home/me/Pictures" becomes "~/Pictures" and "/home/me" becomes
// "~". The slash in the comparison keeps "/home/me2" as it is.
static QString shortened(const QString &folder)
{
    const QString home = QDir::homePath();
    return folder == home || folder.startsWith(home + u'/') ? u'~' + folder.mid(home.size()) : folder;
}

Choice WorkspaceViewModel::openRecent()
{
    QList<Choice> choices;
    for (const QString &path : m_services.workspaces.otherRecentWorkspaces()) {
        const auto openIt = [this, path] {
            open([this, path](LibraryStore::Unsaved unsaved) { return m_services.workspaces.openRecent(path, unsaved); });
        };
        // "/home/me/Pictures/Trip" gets the title "Trip" and the detail "~/Pictures", which tells
        // folders of the same name apart.
        choices.append({.title = path.section(u'/', -1), .action = openIt, .detail = shortened(path.section(u'/', 0, -2))});
    }
    // The menu is never empty: without paths it holds one disabled line, and Clear Menu is offered
    // only when there is something to clear.
    if (choices.isEmpty())
        choices.append({.title = u"No other workspaces yet"_s, .enabled = false});
    else
        choices << Choice()
                << Choice{.title = u"Clear Menu"_s, .action = [this] { m_services.workspaces.clearRecentWorkspaces(); }};
    return {.title = u"Open Recent"_s, .enabled = canSwitch(), .choices = choices};
}
