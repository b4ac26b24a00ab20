/*
 * Checks the open workspace and mends what can be mended. One check runs as a chain of coroutine
 * steps that share a Check: items are counted and suspected missing files gathered, the suspects
 * are looked at again while files are held still, then leftovers, kept results and side files are
 * inspected. Disk work goes through look() to a worker, while the store's tables are read between
 * those waits. The disk is asked for before and after, since findings from a vanished disk mean
 * nothing. The repairs stand apart from the check and work on the store's present state.
 */
#include "upkeep/workspace_health.h"

#include "base/task.h"
#include "jobs/job_offers.h"
#include "providers/result_recovery.h"
#include "workspace/disk.h"
#include "workspace/purge_journal.h"

#include <QDir>

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// As many items as can be looked at without the window standing still.
constexpr qsizetype mostAtOnce = 1000;

// Copies the ids, because the check suspends between batches and the table may change meanwhile.
// Whoever uses an id later must look up its record again and expect none.
QList<QUuid> idsOf(const RecordTable<Asset> &assets)
{
    QList<QUuid> ids;
    ids.reserve(assets.size());
    assets.each<&Asset::id>([&](const QUuid &id) { ids.append(id); });
    return ids;
}

bool isThere(const Folder &workspace, const QString &file)
{
    try {
        return workspace.exists(file);
    } catch (const PeloraError &) {
        return true; // something is there that the disk can't read
    }
}

// A failed look gives a count of 0 with an issue, which attentionCount() still counts as an area
// that needs the user.
struct Cleanup {
    qsizetype count = 0;
    QString issue;
};

// Runs on a worker. A PeloraError becomes an issue in the result, so a failure here doesn't end
// the rest of the check.
Cleanup cleanupIn(const Folder &workspace)
{
    try {
        // Filled at the first path that is asked about, then reused for the others. Without
        // leftovers to ask about, the database isn't read.
        std::optional<QSet<QString>> named;
        const auto left = PurgeJournal(workspace).leftovers([&](const QString &path) {
            if (!named)
                named = LibraryDatabase::filesInRows(workspace);
            return named->contains(path);
        });
        return {left.count,
            left.areKept ? u"Some files may still be needed by this workspace. Pelora has kept them safe."_s : QString()};
    } catch (const PeloraError &error) {
        qWarning("%s", error.what());
        return {0, u"Pelora couldn’t check which files still need to be removed. If this keeps happening, contact support."_s};
    }
}

bool holdsEdits(const LibraryStore &store)
{
    return store.library() && store.library()->holdsEdits();
}

} // namespace

// Adds one for an area however much was found in it: three missing files and two saved infos with
// issues give 2, not 5. Items without prompts or details don't count, as long as nothing can be
// recovered for them.
int WorkspaceHealthReport::attentionCount() const
{
    const auto hasIssue = [](const SavedInfo &info) { return !info.issue.isEmpty(); };
    return int(!missingFiles.isEmpty()) + int(!recoverablePrompts.isEmpty())
        + int(std::any_of(savedInfo.begin(), savedInfo.end(), hasIssue)) + int(recoverableResults > 0)
        + int(cleanupCount > 0 || !cleanupIssue.isEmpty());
}

// The state of one check, shared by its steps. The workspace is a copy, so workers needn't touch
// the store. What the first pass can't find goes to missing, and reaches the report only when
// checkFiles() can't find it either.
struct WorkspaceHealth::Check {
    Folder workspace;
    std::stop_token stop; // also stops when another workspace comes
    WorkspaceHealthReport report;
    QList<QUuid> missing;
};

WorkspaceHealth::WorkspaceHealth(LibraryStore &store)
    : m_store(store)
{
    // A report on the former workspace is worthless now, so its check is stopped before listeners
    // hear of the change.
    connect(&store, &LibraryStore::workspaceChanged, this, [this] {
        cancel();
        Q_EMIT changed();
    });
    connect(&store, &LibraryStore::workChanged, this, &WorkspaceHealth::changed);
    for (const SideFileOwner *file : store.sideFiles())
        connect(file, &SideFileOwner::changed, this, &WorkspaceHealth::changed);
}

WorkspaceHealth::~WorkspaceHealth()
{
    // Members go in reverse order after this: m_whileAlive first, then m_workers, whose destructor
    // waits for the jobs still running.
    m_stop.request_stop();
}

void WorkspaceHealth::cancel()
{
    m_stop.request_stop();
    // A stop can't be taken back, so the next check needs a new source. A running check keeps its
    // token of the old one and stays stopped.
    m_stop = std::stop_source();
    m_prompts.forget();
}

// What a worker finds on the disk.
template<class Function>
QCoro::Task<std::invoke_result_t<Function>> WorkspaceHealth::look(Run check, Function function)
{
    // The function runs on another thread, so it must own copies of what it uses and keep away
    // from the store.
    const QFuture<std::invoke_result_t<Function>> looking = onWorker(std::move(function), &m_workers);
    auto found = co_await m_whileAlive(looking);
    co_await m_whileAlive(pause(0ms)); // quick answers would follow each other before the window hears of a click
    // Everything after a look may rely on this: had the workspace changed during the wait, the
    // step would have ended here.
    throwIfStopped(check->stop);
    co_return found;
}

QCoro::Task<std::optional<WorkspaceHealthReport>> WorkspaceHealth::workspaceHealthReport()
{
    if (!m_store.library())
        co_return std::nullopt;
    // The token is taken at the start, so a cancel() during any later wait reaches this check.
    const auto check = std::make_shared<Check>(Check{m_store.library()->workspace(), m_stop.get_token(), {}, {}});
    check->report.workspace = QDir(m_store.workspacePath()).dirName();
    try {
        co_await requireDisk(check);
        co_await checkItems(check);
        co_await checkFiles(check);
        co_await checkSavedInfo(check);
        co_await requireDisk(check); // else what was just found may be wrong
    } catch (const DiskGone &) {
        // When the check was stopped, a missing disk no longer concerns the caller, who gets
        // nothing instead of the exception.
        if (!check->stop.stop_requested())
            throw;
        co_return std::nullopt;
    } catch (const std::exception &error) {
        if (!check->stop.stop_requested())
            qWarning("The workspace can't be checked: %s", error.what());
        co_return std::nullopt;
    }
    co_return check->report;
}

// An unplugged disk seems to have all its files: the system tells of them from memory.
QCoro::Task<> WorkspaceHealth::requireDisk(Run check)
{
    const auto ask = [workspace = check->workspace] { return isGone(workspace); };
    const bool gone = co_await look(check, ask);
    const std::shared_ptr<Library> library = m_store.library();
    // A worker's finding that the disk is gone isn't enough alone: the library looks again itself,
    // and its answer decides.
    if (!library->hasDisk() || (gone && !library->checkDisk()))
        throw DiskGone();
}

// Those of the items whose original file isn't in its place.
QCoro::Task<QList<QUuid>> WorkspaceHealth::withoutOriginal(Run check, QList<QUuid> items)
{
    // The paths are read from the table here, before the worker starts. Items whose records have
    // gone meanwhile are left out, and so don't count as missing.
    QList<std::pair<QUuid, QString>> originals;
    for (const QUuid &id : std::as_const(items)) {
        if (const Asset *asset = m_store.tables().assets.record(id))
            originals.emplaceBack(id, asset->localFilePath);
    }
    const auto find = [workspace = check->workspace, originals] {
        QList<QUuid> missing;
        for (const auto &[id, file] : originals) {
            if (!isThere(workspace, file))
                missing.append(id);
        }
        return missing;
    };
    co_return co_await look(check, find);
}

QCoro::Task<> WorkspaceHealth::checkItems(Run check)
{
    WorkspaceHealthReport &report = check->report;
    const QList<QUuid> all = idsOf(m_store.tables().assets);
    // With 2500 items the batches start at 0, 1000 and 2000, and the last holds 500. The waits at
    // the end of a batch let the window work in between.
    for (qsizetype at = 0; at < all.size(); at += mostAtOnce) {
        const QList<QUuid> items = all.mid(at, mostAtOnce);
        // Nothing suspends inside this loop, so the record pointers stay good within it. They must
        // not be carried over the waits below.
        for (const QUuid &id : items) {
            const Asset *asset = m_store.tables().assets.record(id);
            if (!asset)
                continue;
            ++report.itemCount;
            // Items in the Trash count in the total and have their files looked for below, but
            // details and prompts are asked of live ones only.
            if (!isLive(asset))
                continue;
            ++report.liveCount;
            const Generation *generation = m_store.tables().generationIndex.first(id);
            if (!generation)
                ++report.withoutDetails;
            // An item without a generation counts in both figures; one whose prompt is just spaces
            // counts only here.
            if (!generation || QStringView(generation->prompt).trimmed().isEmpty())
                report.withoutPrompts.append(asset->filename());
        }
        const QList<QUuid> missing = co_await withoutOriginal(check, items);
        check->missing += missing;
        const auto prompts = co_await m_prompts.importedPromptsToRecover(items, check->stop);
        throwIfStopped(check->stop);
        // No answer means that the scan couldn't run now. The report says so, and the other
        // findings still stand.
        if (prompts)
            report.recoverablePrompts.insert(*prompts);
        else
            report.promptScanDeferred = true;
    }
    // In an empty library the loop above never asked for prompts, so whether a scan would have to
    // wait is taken from the store.
    if (all.isEmpty())
        report.promptScanDeferred = m_store.importing() || m_store.exporting();
}

// While nobody moves or deletes files: one that was just being renamed isn't missing.
QCoro::Task<> WorkspaceHealth::checkFiles(Run check)
{
    // Held until this function ends, so the search for leftovers is covered too. Only the suspects
    // of the first pass are looked at again, which keeps the hold short.
    const std::shared_ptr<void> hold = co_await m_whileAlive(m_store.library()->holdFiles());
    throwIfStopped(check->stop);
    WorkspaceHealthReport &report = check->report;
    for (qsizetype at = 0; at < check->missing.size(); at += mostAtOnce) {
        const QList<QUuid> items = check->missing.mid(at, mostAtOnce);
        const QList<QUuid> missing = co_await withoutOriginal(check, items);
        for (const QUuid &id : missing) {
            // The record may have gone while the worker looked; then there is nothing left to
            // report.
            if (const Asset *asset = m_store.tables().assets.record(id))
                report.missingFiles.append({id, asset->filename(), asset->localFilePath, isTrashed(asset)});
        }
    }
    const auto findLeftovers = [workspace = check->workspace] { return cleanupIn(workspace); };
    const Cleanup cleanup = co_await look(check, findLeftovers);
    report.cleanupCount = cleanup.count;
    report.cleanupIssue = cleanup.issue;
}

QCoro::Task<> WorkspaceHealth::checkSavedInfo(Run check)
{
    WorkspaceHealthReport &report = check->report;
    const auto findResults = [workspace = check->workspace] { return ResultRecovery::keptIn(workspace); };
    const QList<QUuid> jobs = co_await look(check, findResults);
    // A kept result counts only while its job still has a record and the offer for that job is to
    // save it.
    report.recoverableResults = std::count_if(jobs.begin(), jobs.end(), [this](const QUuid &id) {
        const GenerationJob *job = m_store.tables().jobs.record(id);
        return job && jobOffer(m_store, *job, true) == JobOffer::save;
    });

    // Waits for the writes under way, or the inspection could judge files that are about to be
    // replaced.
    co_await m_whileAlive(m_store.metadataWritten());
    throwIfStopped(check->stop);
    const QList<SideFileOwner *> files = m_store.sideFiles();
    QList<SideFileOwner::Inspection> inspections;
    // Taken together with the inspections, to tell afterwards which files changed while the worker
    // read them.
    QList<quint64> revisions;
    for (const SideFileOwner *file : files) {
        inspections.append(file->inspection());
        revisions.append(file->revision());
    }
    const auto inspect = [workspace = check->workspace, inspections] {
        QStringList issues;
        for (const SideFileOwner::Inspection &inspection : inspections)
            issues.append(inspection(workspace));
        return issues;
    };
    const QStringList issues = co_await look(check, inspect);
    for (qsizetype at = 0; at < files.size(); ++at) {
        SideFileOwner *file = files[at];
        // If the revision was 7 at the inspection and is 8 now, the issue found belongs to older
        // contents: it is dropped, and the file's own issue is reported.
        const bool isSame = file->revision() == revisions[at]; // else it was written since, and knows best
        if (isSame && !issues[at].isEmpty())
            file->noteLoss(issues[at]);
        report.savedInfo.append(
            {file->id(), file->title(), file->count(), isSame ? issues[at] : file->issue(), file->unreadable()});
    }
    // Generations are in the library and not in a side file, so they get an entry of their own. As
    // it isn't marked unreadable, no new file is offered for it.
    if (holdsEdits(m_store))
        report.savedInfo.append({u"generations"_s, u"Generations"_s, 0,
            u"The latest state of your generations hasn’t been saved. Check that your workspace folder is available and your "
            "disk has free space."_s,
            false});
}

bool WorkspaceHealth::canRetryMetadataSave() const
{
    if (!m_store.library() || m_store.library()->backingUp())
        return false;
    const QList<SideFileOwner *> files = m_store.sideFiles();
    return holdsEdits(m_store) || std::any_of(files.begin(), files.end(), [](auto *file) { return file->canRetrySave(); });
}

// Works in order: find the disk, start the side files' writes, wait for them, then wait for the
// library's held edits. The answer comes from the state at the end, so a failure on the way shows
// as something still pending or with an issue.
QCoro::Task<bool> WorkspaceHealth::retryMetadataSave()
{
    if (!m_store.library() || m_store.library()->backingUp())
        co_return false;
    if (!m_store.library()->hasDisk())
        co_await m_whileAlive(m_store.library()->findDisk());
    for (SideFileOwner *file : m_store.sideFiles()) {
        if (file->canRetrySave())
            file->persistAwaited();
    }
    co_await m_whileAlive(m_store.metadataWritten());
    // Asked after the wait, since the edits may have been written by then.
    if (holdsEdits(m_store)) {
        try {
            co_await m_whileAlive(m_store.library()->durable());
        } catch (const PeloraError &error) {
            qWarning("%s", error.what()); // they are still held
        }
    }
    const QList<SideFileOwner *> files = m_store.sideFiles();
    co_return !holdsEdits(m_store) && std::none_of(files.begin(), files.end(), [](const SideFileOwner *file) {
        return file->pendingWrite() || !file->issue().isEmpty();
    });
}

// An id that no side file has ends this quietly. A running backup is refused before anything is
// touched.
QCoro::Task<> WorkspaceHealth::startAnew(QString savedInfoID)
{
    if (m_store.library())
        m_store.library()->requireNoBackup();
    const QList<SideFileOwner *> files = m_store.sideFiles();
    const auto meant =
        std::find_if(files.begin(), files.end(), [&](const SideFileOwner *file) { return file->id() == savedInfoID; });
    if (meant == files.end())
        co_return;
    (*meant)->startAnew();
    co_await m_whileAlive((*meant)->saved());
}

bool WorkspaceHealth::canRetryFileCleanup(const WorkspaceHealthReport &report) const
{
    return report.cleanupCount > 0 && m_store.library() && !m_store.library()->backingUp();
}

QCoro::Task<> WorkspaceHealth::retryPendingPurge()
{
    // Keeps the library alive over the waits below, even if another workspace is opened meanwhile.
    const std::shared_ptr<Library> library = m_store.library();
    if (!library)
        co_return;
    library->requireNoBackup();
    // Both this and the hold last until the coroutine ends, so the store counts the work as
    // running, and files stay put, until the purge is over.
    const auto running = m_store.begin(LibraryStore::Work::Local);
    const std::shared_ptr<void> hold = co_await m_whileAlive(library->holdFiles());
    co_await m_whileAlive(library->purgeFiles());
}

QCoro::Task<int> WorkspaceHealth::recoverPrompts(PromptRecovery::Prompts prompts)
{
    return m_prompts.recoverPrompts(std::move(prompts));
}
