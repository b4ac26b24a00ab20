/*
 * Keeps one Watch for each folder in the workspace's stored list and imports what turns up there.
 * Folder events and retries go through schedule(), whose timer marks a Watch as due, and
 * sweepDue() works through the due ones one at a time. A sweep scans on a worker and hands the
 * files that are ready to takeIn(), which sorts out known contents, imports the rest and then
 * records them as seen. Opening another workspace replaces the watches and the seen files while an
 * old sweep may still be waiting, so sweeps hold on to their own and check a stop token.
 */
#include "intake/folder_watcher.h"

#include "base/database.h"
#include "base/settings.h"
#include "base/task.h"
#include "media/media_process.h"

#include <QDir>

#include <cerrno>
#include <deque>

static constexpr std::size_t mostAtOnce = 8; // files on their way into the library

// Shared between m_watches and the sweep that is under way, which may outlast the entry in the
// map. The destructor then runs too late to stop that sweep, so whoever drops an entry asks it to
// stop first.
struct FolderWatcher::Watch {
    Watch(const WatchedFolder &folder, const WatchLimits &limits)
        : id(folder.id)
        , path(QFile::decodeName(folder.bookmark))
        , scan(std::chrono::milliseconds(limits.settle), limits.mostFolders)
    {
        timer.setSingleShot(true);
    }
    ~Watch() { stop.request_stop(); }

    const QUuid id;
    const QString path;
    std::stop_source stop; // whoever waits for something looks at it before going on
    // Workers change a copy of it, which replaces this one when the sweep wasn't stopped.
    WatchedFolderScan scan;
    std::unique_ptr<FolderEvents> events = std::make_unique<FolderEvents>(); // null once the system can't tell of all changes
    WatchedFolderScan::State state = WatchedFolderScan::State::Watched;
    QTimer timer;
    // Set by the timer and cleared just before a sweep, so what happens during the sweep leads to
    // another one.
    bool due = false;
};

FolderWatcher::FolderWatcher(LibraryStore &store, Settings &settings, MediaImport &import, const WatchLimits &limits)
    : m_store(store)
    , m_settings(settings)
    , m_import(import)
    , m_limits(limits)
    , m_known(store)
{
    store.addProjectLinks(*this);
    connect(&store, &LibraryStore::workspaceChanged, this, &FolderWatcher::start);
}

FolderWatcher::~FolderWatcher()
{
    // The members, and with them the watches, go only after this body, so their own destructors
    // would stop the workers too late for the wait below.
    for (const auto &[id, watch] : m_watches)
        watch->stop.request_stop();
    m_workers.waitForDone();
}

const WatchedFolder *FolderWatcher::find(const QUuid &id) const
{
    const auto folder =
        std::find_if(m_folders.begin(), m_folders.end(), [&](const WatchedFolder &folder) { return folder.id == id; });
    return folder == m_folders.end() ? nullptr : &*folder;
}

WatchedFolderScan::State FolderWatcher::state(const QUuid &id) const
{
    const auto watch = m_watches.find(id);
    // A folder without a Watch counts as missing, as does an unknown id.
    return watch == m_watches.end() ? WatchedFolderScan::State::Missing : watch->second->state;
}

void FolderWatcher::start()
{
    // The map is emptied before anything else. A sweep that is still waiting keeps its Watch
    // through its own pointer and finds the stop request when it goes on.
    for (const auto &[id, watch] : std::exchange(m_watches, {}))
        watch->stop.request_stop();
    // A new object instead of a cleared one, since a sweep of the previous workspace may still use
    // the old one. It stays empty until the first sweep fills it on a worker.
    m_seen = std::make_shared<std::optional<SeenFiles>>();
    m_key = u"watchedFolders:"_s + m_store.workspacePath();
    const auto folders = m_settings.get<QList<WatchedFolder>>(m_key);
    m_folders = folders.value_or(QList<WatchedFolder>());
    // No list at all is normal for a new workspace. One that is there but can't be read is moved
    // to another key, or the next persist() would overwrite it.
    if (const QJsonValue stored = m_settings.value(m_key); !folders && !stored.isUndefined()) {
        m_settings.setValue(u"unreadable "_s + m_key, stored);
        m_settings.remove(m_key);
        Q_EMIT m_store.failed(u"Pelora couldn’t read the list of this workspace’s watched folders and has set it aside. "
                              "Add the folders again in Settings."_s);
    }
    for (const WatchedFolder &folder : std::as_const(m_folders))
        watch(folder);
    Q_EMIT changed();
}

void FolderWatcher::persist()
{
    m_settings.set(m_key, m_folders);
    Q_EMIT changed();
}

void FolderWatcher::add(const QString &path, const std::optional<QUuid> &projectID)
{
    const QString workspace = m_store.requireLibrary().workspace().path();
    // Cleaned before it is compared and stored, so "/a/b/" and "/a/c/../b" both count as "/a/b".
    const QString folder = QDir::cleanPath(path);
    if (std::any_of(m_folders.begin(), m_folders.end(), [&](const WatchedFolder &each) { return each.path == folder; }))
        throw PeloraError(u"This folder is already watched."_s);
    // Both directions matter: a folder inside the workspace holds the library's own files, and one
    // around it would take them in as new.
    if (liesIn(folder, workspace) || liesIn(workspace, folder))
        throw PeloraError(u"Choose a folder outside your Pelora workspace."_s);
    m_folders.append({.bookmark = QFile::encodeName(folder), .path = folder, .projectID = projectID});
    watch(m_folders.last());
    persist();
}

void FolderWatcher::remove(const QUuid &id)
{
    if (const auto watch = m_watches.find(id); watch != m_watches.end()) {
        // Erasing alone wouldn't end a sweep that holds the Watch too.
        watch->second->stop.request_stop();
        m_watches.erase(watch);
    }
    m_folders.removeIf([&](const WatchedFolder &folder) { return folder.id == id; });
    persist();
}

void FolderWatcher::setProject(const std::optional<QUuid> &projectID, const QUuid &id)
{
    // An import that is under way looks the folder up again for each file, so the new project also
    // applies to files whose import hasn't begun.
    for (WatchedFolder &folder : m_folders) {
        if (folder.id == id)
            folder.projectID = projectID;
    }
    persist();
}

ProjectLinks::Projects FolderWatcher::projects() const
{
    Projects projects;
    for (const WatchedFolder &folder : m_folders)
        projects.insert(folder.id, folder.projectID);
    return projects;
}

void FolderWatcher::restoreProjects(const Projects &projects)
{
    for (auto folder = projects.begin(); folder != projects.end(); ++folder) {
        // Folders that were removed since the projects were noted are passed over, not added
        // again.
        if (find(folder.key()))
            setProject(*folder, folder.key());
    }
}

void FolderWatcher::watch(const WatchedFolder &folder)
{
    const auto watch = std::make_shared<Watch>(folder, m_limits);
    m_watches[folder.id] = watch;
    // Both connections hold a plain pointer. The Watch owns the two senders, so they end with it,
    // while a shared pointer in here would keep it alive for as long as its timer.
    connect(
        watch->events.get(), &FolderEvents::happened, this, [this, watch = watch.get()] { schedule(*watch, m_limits.event); });
    connect(&watch->timer, &QTimer::timeout, this, [this, watch = watch.get()] {
        watch->due = true;
        sweepDue();
    });
    schedule(*watch, m_limits.first);
}

// Never later than planned before, or a folder in which something happens all the time would never be looked at.
void FolderWatcher::schedule(Watch &watch, int delay)
{
    // With 400 ms left, an event that asks for 1000 changes nothing. With 12,000 ms left of a
    // poll, the same event brings the look forward to 1000.
    if (!watch.timer.isActive() || watch.timer.remainingTime() > delay)
        watch.timer.start(delay);
}

// One folder after the other, so that a file that comes in two of them comes in once.
QCoro::Task<> FolderWatcher::sweepDue()
{
    // The loop that is already running finds this folder too, since it searches for due ones again
    // after each sweep.
    if (m_sweeping)
        co_return;
    m_sweeping = true;
    const auto nextDue = [this] {
        // Searched from the start each time, because folders can come and go while a sweep waits.
        // The pointer returned keeps the Watch alive until its sweep has ended.
        const auto next = std::find_if(m_watches.begin(), m_watches.end(), [](const auto &each) { return each.second->due; });
        return next == m_watches.end() ? nullptr : next->second;
    };
    while (const std::shared_ptr<Watch> watch = nextDue()) {
        watch->due = false;
        bool failed = false;
        try {
            co_await m_whileAlive(sweep(watch));
        } catch (const Cancelled &) {
            // Another library is open, or none.
        } catch (const std::exception &error) {
            qWarning("%s wasn't looked through: %s", qPrintable(watch->path), error.what());
            failed = true;
        }
        if (failed)
            schedule(*watch, m_limits.poll);
    }
    m_sweeping = false;
}

QCoro::Task<> FolderWatcher::sweep(std::shared_ptr<Watch> watch)
{
    // Nothing is scanned yet, so no file is lost: the folder just becomes due again later.
    if (m_store.importing() || m_store.exporting()) {
        schedule(*watch, m_limits.busy);
        co_return;
    }
    const std::stop_token stop = watch->stop.get_token();
    // Without events the answer is false for each folder, and the scan runs the same way.
    const FolderEvents::Watch tell = watch->events ? watch->events->watch() : [](const std::string &) { return false; };
    // The worker gets copies of all it needs, the scan's memory included, and hands the changed
    // scan back with the result. The seen files alone are shared, which needs no lock as only one
    // sweep runs at a time.
    const auto look = [scan = watch->scan, path = watch->path, workspace = m_store.library()->workspace(), seen = m_seen, tell,
                          stop]() mutable {
        if (!*seen)
            seen->emplace(workspace);
        const WatchedFolderScan::Result found = scan.scan(path, workspace.path(), **seen, tell, stop);
        return std::pair(found, scan);
    };
    const QFuture<std::pair<WatchedFolderScan::Result, WatchedFolderScan>> looking = onWorker(look, &m_workers);
    const std::pair<WatchedFolderScan::Result, WatchedFolderScan> seenNow = co_await m_whileAlive(looking);
    if (stop.stop_requested())
        co_return; // the folder isn't watched any more, or another workspace is open

    const WatchedFolderScan::Result &found = seenNow.first;
    watch->scan = seenNow.second;
    // From here on the folder is looked at by polling, as its state is no longer Watched.
    if (found.state == WatchedFolderScan::State::Unwatched)
        watch->events.reset();
    if (std::exchange(watch->state, found.state) != found.state)
        Q_EMIT changed();
    if (found.changing)
        schedule(*watch, m_limits.settle);
    // May follow the call above: schedule() keeps the earlier time, so 2000 ms for a changing file
    // wins over 30,000 for the poll.
    if (found.open || found.state != WatchedFolderScan::State::Watched)
        schedule(*watch, m_limits.poll);
    if (!found.ready.isEmpty()) {
        const bool done = co_await m_whileAlive(takeIn(watch, found.ready));
        // Files that had to wait weren't recorded as seen, so a later scan can bring them again.
        if (!done && !stop.stop_requested())
            schedule(*watch, m_limits.poll);
    }
}

namespace {

struct Sorted {
    QList<SeenFiles::Stamp> fresh;
    QList<SeenFiles::File> known; // under another name or date
};

// Nobody has asked for these files, so what was moved to the Trash doesn't come back.
KnownFiles::List trashed(const Tables &tables)
{
    KnownFiles::List list;
    // An item in the Trash without a checksum can't be recognised and is left out.
    tables.assets.each<&Asset::deletedAt, &Asset::checksum, &Asset::fileSize>(
        [&](const std::optional<Date> &deletedAt, const std::optional<QString> &checksum, qint64 size) {
            if (deletedAt && checksum) {
                list.checksums.insert(*checksum);
                list.sizes.insert(size);
            }
        });
    return list;
}

Sorted sortOut(const QList<SeenFiles::Stamp> &files, const KnownFiles::List &known, const KnownFiles::List &trashed,
    const SeenFiles &seen, const std::stop_token &stop)
{
    Sorted sorted;
    // Each file is compared with the lists, not with the others of its batch. Two new files with
    // the same contents both come out as fresh, and importWatched() keeps them apart.
    for (const SeenFiles::Stamp &file : files) {
        QString checksum;
        try {
            // Reading a whole file is slow, so it is hashed only if something known has the same
            // size. A video whose size occurs nowhere goes straight to the fresh ones.
            if (known.sizes.contains(file.size) || trashed.sizes.contains(file.size) || seen.containsSize(file.size))
                checksum = sha256(file.path, stop);
        } catch (const PeloraError &) {
            // The import will tell what to think of it.
        }
        if (known.checksums.contains(checksum) || trashed.checksums.contains(checksum) || seen.containsContents(checksum))
            sorted.known.append({file, checksum});
        else
            sorted.fresh.append(file);
    }
    return sorted;
}

} // namespace

// Returns false when some of the files should be tried again.
QCoro::Task<bool> FolderWatcher::takeIn(std::shared_ptr<Watch> watch, QList<SeenFiles::Stamp> files)
{
    const std::stop_token stop = watch->stop.get_token();
    const std::shared_ptr<Library> library = m_store.library();
    const auto seen = m_seen; // before this ends, another workspace may be open, which has its own
    // The lists are taken here, before the worker starts, so that it never touches the tables
    // themselves.
    const auto sort = [files, known = m_known.list(), trashed = trashed(library->tables()), seen, stop] {
        return sortOut(files, *known, trashed, **seen, stop);
    };
    const QFuture<Sorted> sorting = onWorker(sort, &m_workers);
    const Sorted sorted = co_await m_whileAlive(sorting);
    // Other work may have begun during the sorting. Nothing has been recorded yet, so all these
    // files can be tried again.
    if (stop.stop_requested() || m_store.importing() || m_store.exporting())
        co_return false;

    // Known files count as done without an import, so that their new name or date is recorded too.
    Imported imported{sorted.known};
    if (!sorted.fresh.isEmpty()) {
        const Imported fresh = co_await m_whileAlive(importWatched(watch, sorted.fresh));
        imported = {imported.done + fresh.done, fresh.count, fresh.complete};
    }
    // The folder may have been removed during the import, and then there is no name to show.
    if (const WatchedFolder *folder = find(watch->id); folder && imported.count > 0) {
        m_lastImport = counted(imported.count, u"new file"_s) + u" from "_s + folder->name();
        Q_EMIT changed();
    }

    // If anything fails from here on, the library still knows the contents of what has come.
    const QFuture<void> saved = library->durable();
    // Has to end before the files are recorded as seen. Otherwise a power failure could lose the
    // new items while their files counted as dealt with, and they would never come in.
    co_await m_whileAlive(saved);
    const QFuture<void> remembering = onWorker([done = imported.done, seen] { (*seen)->add(done); }, &m_workers);
    co_await m_whileAlive(remembering);
    co_return imported.complete;
}

QCoro::Task<FolderWatcher::Imported> FolderWatcher::importWatched(std::shared_ptr<Watch> watch, QList<SeenFiles::Stamp> files)
{
    const std::shared_ptr<Library> library = m_store.library();
    const auto end = m_whileAlive.atEnd([this] { m_store.setImportDetail({}); });
    const LibraryStore::Running running = m_store.begin(LibraryStore::Work::Import);
    // Files are read side by side. Those of one size may be the same, and then the second has to know of the first.
    std::deque<QCoro::Task<std::optional<QUuid>>> coming;
    // Sizes of the files in `coming`, and of no others.
    QSet<qint64> sizes;
    Imported imported;
    for (qsizetype i = 0; i < files.size(); ++i) {
        const SeenFiles::Stamp &file = files[i];
        const WatchedFolder *folder = find(watch->id);
        if (!folder)
            break;
        // `coming` holds the files from i on without a gap, so the next to start is i plus its
        // length. With sizes 10, 20 and 10, the first two start together and the third waits until
        // the first is done. When `coming` is empty so is `sizes`, so file i itself starts and
        // there is a front to take.
        for (qsizetype next = i + qsizetype(coming.size()); next < files.size() && coming.size() < mostAtOnce; ++next) {
            if (sizes.contains(files[next].size))
                break;
            sizes.insert(files[next].size);
            coming.push_back(m_import.importUnlessDuplicate(files[next].path, folder->projectID));
        }
        m_store.setImportDetail(u"Watched folder · %1 of %2 · %3"_s.arg(
            QString::number(i + 1), QString::number(files.size()), file.path.section(u'/', -1)));
        // Results are taken in the order of the list, even if a later file is finished earlier.
        QCoro::Task<std::optional<QUuid>> import = std::move(coming.front());
        coming.pop_front();
        QString checksum;
        bool postponed = false;
        bool diskFails = false; // all files, not only this one
        try {
            const std::optional<QUuid> id = co_await m_whileAlive(std::move(import));
            if (const Asset *asset = id ? library->tables().assets.record(*id) : nullptr)
                checksum = asset->checksum.value_or(QString());
            // Without an id no item was made: the file isn't counted, but is still recorded as
            // done.
            imported.count += id.has_value();
        } catch (const FileError &error) {
            postponed = true;
            // A full disk or quota would stop the files after this one as well, so the loop ends
            // below.
            diskFails = error.code == ENOSPC || error.code == EDQUOT;
        } catch (const DatabaseError &) {
            postponed = true;
        } catch (const DiskGone &) {
            postponed = diskFails = true;
        } catch (const MediaProcess::TookTooLong &) {
            checksum = SeenFiles::never;
        } catch (const PeloraError &) {
            // It is no readable media, and won't be until it changes.
        }
        // Only now may a file of the same size start, since the library knows this one's contents.
        sizes.remove(file.size);
        // A postponed file stays out of `done`, so it isn't recorded as seen, and makes takeIn()
        // return false.
        if (postponed)
            imported.complete = false;
        else
            imported.done.append({file, checksum});
        if (diskFails)
            break;
    }
    co_return imported;
}
