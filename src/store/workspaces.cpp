/*
 * Decides which folder may be opened as a workspace and remembers the last and the recent ones in
 * the settings. A folder that the user picks passes the checks of chooseWorkspace(); remembered
 * ones must still hold a library. These ways, and startAnew(), end in openWorkspace(), which opens
 * the folder through the store and only then records it. Questions about libraries on the disk are
 * mostly put to a worker, while the coroutines wait.
 */
#include "store/workspaces.h"

#include "base/settings.h"
#include "base/task.h"
#include "store/inside_workspace.h"
#include "workspace/schema_migration.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>
#include <QStandardPaths>

static const auto lastKey = u"workspaceBookmark"_s;
static const auto recentKey = u"recentWorkspaces"_s;
static constexpr const char *forcedWorkspace = "PELORA_WORKSPACE";
static constexpr qsizetype mostRecent = 8;

static QString parentOf(const QString &path)
{
    return path.section(u'/', 0, -2);
}

// Where a library was, an empty folder may have taken its place: that of a disk that isn't connected. A new library there would
// look as if everything were lost.
static QFuture<bool> holdsLibrary(const QString &path)
{
    return onWorker([path] { return WorkspaceMigration::hasHadLibrary(path); });
}

static QString noLongerThere(const QString &path)
{
    const QString home = QDir::homePath();
    QString folder = parentOf(path);
    // The slash keeps a home of /home/me from shortening /home/me2. A workspace
    // /home/me/Pictures/Film is reported as “Film” in ~/Pictures.
    if (folder == home || folder.startsWith(home + u'/'))
        folder.replace(0, home.size(), u"~"_s);
    return u"“%1” is no longer where it was (%2)."_s.arg(path.section(u'/', -1), folder);
}

// Follows links where the path exists; for a missing one the canonical path would be empty. The
// slash at the end lets patterns such as ^/tmp/ match the folder /tmp itself, but not /tmpfiles.
static QString resolved(const QString &path)
{
    const QFileInfo given(path);
    return (given.exists() ? given.canonicalFilePath() : given.absoluteFilePath()) + u'/';
}

// Where desktops show servers to programs that know only files. SQLite can't open a library there.
static bool isOnlyInDesktop(const QString &folder)
{
    // Expects a path from resolved(), so that the share's top folder also ends in a slash.
    static const QRegularExpression shown(u"^/run/user/\\d+/(gvfs|kio-fuse-[^/]+)/"_s);
    return shown.match(folder).hasMatch();
}

// The workspace in which a folder without a library of its own lies, by its own path or by that of a link to it; or an empty
// text.
static QString workspaceAround(const QString &folder)
{
    // A folder with its own library may lie inside another workspace.
    if (WorkspaceMigration::hasHadLibrary(folder))
        return {};
    for (const QString &path : {QFileInfo(folder).absoluteFilePath(), QFileInfo(folder).canonicalFilePath()}) {
        // For /a/b/c this asks /a/b and then /a, and ends at the empty text. The canonical path of
        // a missing folder is empty, so its loop doesn't run at all.
        for (QString above = parentOf(QDir::cleanPath(path)); !above.isEmpty(); above = parentOf(above)) {
            if (WorkspaceMigration::hasHadLibrary(above))
                return above;
        }
    }
    return {};
}

InsideWorkspace::InsideWorkspace(const QString &folder, const QString &workspace)
    : PeloraError(u"“%1” lies in the workspace “%2” and has no library of its own."_s.arg(
        folder.section(u'/', -1), workspace.section(u'/', -1)))
    , folder(folder)
    , workspace(workspace)
{
}

Workspaces::Workspaces(LibraryStore &store, Settings &settings)
    : m_store(store)
    , m_settings(settings)
    , m_recent(settings.get<QList<QString>>(recentKey).value_or(QStringList()))
{
}

// The path is taken by value because the coroutine still needs it after it was suspended. If
// opening fails, the exception leaves here before the settings are touched.
QCoro::Task<> Workspaces::openWorkspace(QString path, LibraryStore::Unsaved unsaved)
{
    co_await m_whileAlive(m_store.openWorkspace(path, unsaved));
    const QString &opened = m_store.workspacePath();
    m_settings.set(lastKey, opened);
    QStringList recent = m_recent;
    // Removing it first avoids a second entry: opening C with the list A, B, C gives C, A, B. A
    // ninth entry drops off the end.
    recent.removeAll(opened);
    recent.prepend(opened);
    setRecent(recent.mid(0, mostRecent));
}

QCoro::Task<> Workspaces::chooseWorkspace(QString path, LibraryStore::Unsaved unsaved)
{
    if (isOnlyInDesktop(resolved(path)))
        throw PeloraError(u"That network folder was only opened in the file manager. A library needs one that is mounted in "
                          "the ordinary way."_s);
    if (asksIfTemporary(path))
        throw PeloraError(u"The system clears that folder on its own, so a library kept there would be lost. Choose "
                          "a folder such as Pictures or Documents."_s);
    const QFuture<QString> searching = onWorker([path] { return workspaceAround(path); });
    const QString around = co_await m_whileAlive(searching);
    // This type carries both paths, so that a caller can tell this case from other errors and
    // knows the workspace around the folder.
    if (!around.isEmpty())
        throw InsideWorkspace(path, around);
    co_await m_whileAlive(openWorkspace(path, unsaved));
}

QCoro::Task<> Workspaces::startAnew(QString path, LibraryStore::Unsaved unsaved)
{
    const QFuture<void> forgetting = onWorker([path] { WorkspaceMigration::forgetMissingLibrary(Folder(path)); });
    // The opening starts only once this is done. If it fails, nothing is opened.
    co_await m_whileAlive(forgetting);
    co_await m_whileAlive(openWorkspace(path, unsaved));
}

QString Workspaces::chooserFolder() const
{
    const QString open = m_store.workspacePath();
    // The parent of the default workspace is the Pictures folder, used when nothing is open or the
    // open one is temporary.
    return parentOf(open.isEmpty() || asksIfTemporary(open) ? defaultWorkspace() : open);
}

QCoro::Task<> Workspaces::restoreLastWorkspace()
{
    if (m_store.library())
        co_return;
    try {
        if (const QString forced = qEnvironmentVariable(forcedWorkspace); !forced.isEmpty()) {
            // Goes straight to the store, so a forced workspace becomes neither the last nor a
            // recent one.
            co_await m_whileAlive(m_store.openWorkspace(forced));
        } else if (const auto last = m_settings.get<QString>(lastKey)) {
            const bool found = co_await m_whileAlive(holdsLibrary(*last));
            if (!found)
                throw PeloraError(noLongerThere(*last));
            co_await m_whileAlive(openWorkspace(*last));
        }
    } catch (const LibraryMissing &) {
        // Passes on unchanged, since the handler below would turn it into a plain PeloraError and
        // its type would be lost.
        throw;
    } catch (const PeloraError &error) {
        throw PeloraError(u"Could not open your workspace: "_s + error.message());
    }
}

QStringList Workspaces::otherRecentWorkspaces() const
{
    QStringList others = m_recent;
    others.removeAll(m_store.workspacePath());
    return others;
}

// Only a folder found without a library loses its entry. If the check or the opening itself
// throws, the list stays as it is.
QCoro::Task<> Workspaces::openRecent(QString path, LibraryStore::Unsaved unsaved)
{
    const bool found = co_await m_whileAlive(holdsLibrary(path));
    if (found) {
        co_await m_whileAlive(openWorkspace(path, unsaved));
        co_return;
    }
    QStringList recent = m_recent;
    recent.removeAll(path);
    setRecent(recent);
    throw PeloraError(noLongerThere(path) + u" It has been taken off the list of recent workspaces."_s);
}

void Workspaces::clearRecentWorkspaces()
{
    const QString &open = m_store.workspacePath();
    // The open workspace keeps its entry if it had one.
    setRecent(m_recent.contains(open) ? QStringList(open) : QStringList());
}

void Workspaces::setRecent(const QStringList &paths)
{
    m_recent = paths;
    m_settings.set(recentKey, paths);
}

QString Workspaces::defaultWorkspace()
{
    return QStandardPaths::writableLocation(QStandardPaths::PicturesLocation) + u"/Pelora"_s;
}

bool Workspaces::isTemporary(const QString &path)
{
    const QString folder = resolved(path);
    // Disks that people plug in are below /run/media.
    static const QRegularExpression cleared(
        u"^/(tmp|var/tmp|dev/shm|run(?!/media/))/|/\\.Trash(-\\d+)?/|/\\.local/share/Trash/"_s);
    // With the patterns above, /tmp/x and a .Trash-1000 folder on any disk count as temporary,
    // while /run/media/disk doesn't. The temporary folder that Qt reports is asked for separately,
    // as it may be set to another place. Desktop shares below /run/user are left to
    // chooseWorkspace(), which has its own message for them.
    return !isOnlyInDesktop(folder) && (cleared.match(folder).hasMatch() || liesIn(folder, QDir::tempPath()));
}

bool Workspaces::workspaceIsTemporary() const
{
    // While the variable is set, this is false wherever the workspace lies.
    return m_store.library() && qEnvironmentVariableIsEmpty(forcedWorkspace) && asksIfTemporary(m_store.workspacePath());
}
