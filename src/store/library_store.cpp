#include "store/library_store.h"

#include "base/task.h"
#include "media/file_news.h"
#include "providers/generation_provider.h"
#include "store/backfills.h"
#include "store/lookups.h"
#include "workspace/disk.h"
#include "workspace/schema_migration.h"
#include "workspace/side_file.h"

#include <QDir>
#include <QFileInfo>
#include <QMutex>
#include <QThread>

#include <algorithm>
#include <ranges>

LibraryStore::LibraryStore()
{
    addSideFile(m_prompts);
    addSideFile(m_analyses);
    addSideFile(m_extraCharges);
    addProjectLinks(m_extraCharges);
    connect(this, &LibraryStore::originalRestored, this, [this](const QUuid &assetID) {
        if (const Asset *asset = tables().assets.record(assetID))
            FileNews::shared().tell(url(*m_library, *asset).toLocalFile());
    });
}

Library &LibraryStore::requireLibrary() const
{
    if (!m_library)
        throw PeloraError(u"Choose a workspace first."_s);
    return *m_library;
}

const Tables &LibraryStore::tables() const
{
    static const Tables none;
    return m_library ? m_library->tables() : none;
}

quint64 LibraryStore::revision(LibraryTables tables) const
{
    return m_earlierRevisions + (m_library ? m_library->revision(tables) : 0);
}

int LibraryStore::activeJobs() const
{
    const Rows<GenerationJob> active = tables().activeJobs();
    return int(std::ranges::count_if(active, [this](const GenerationJob *job) { return !m_salvaging.contains(job->id); }));
}

void LibraryStore::setSalvaging(const QUuid &jobID, bool salvaging)
{
    if (salvaging)
        m_salvaging.insert(jobID);
    else
        m_salvaging.remove(jobID);
    Q_EMIT workChanged();
}

bool LibraryStore::isBusy() const
{
    return activeJobs() > 0 || std::any_of(m_running.begin(), m_running.end(), [](int count) { return count > 0; });
}

bool LibraryStore::hasLongWork() const
{
    return awaitsNewItems() || exporting();
}

bool LibraryStore::awaitsNewItems() const
{
    return activeJobs() > 0 || importing();
}

LibraryStore::Running LibraryStore::begin(Work work)
{
    ++m_running[std::size_t(work)];
    Q_EMIT workChanged();
    return Running(this, [this, work, alive = m_whileAlive.witness()](void *) {
        if (alive.expired()) // the application quits, and work that waits ends after its store
            return;
        --m_running[std::size_t(work)];
        Q_EMIT workChanged();
    });
}

void LibraryStore::setImportDetail(const QString &detail)
{
    if (detail == m_importDetail)
        return;
    m_importDetail = detail;
    Q_EMIT importDetailChanged();
}

QList<SideFileOwner *> LibraryStore::sideFiles() const
{
    QList<SideFileOwner *> files;
    for (const AnySideFile &side : m_sideFiles)
        files.append(side.file);
    return files;
}

bool LibraryStore::hasUnsavedMetadata() const
{
    return std::any_of(m_sideFiles.begin(), m_sideFiles.end(), [](const AnySideFile &side) { return side.file->pendingWrite(); });
}

ProjectLinks::Projects LibraryStore::linkedTo(const QUuid &projectID) const
{
    ProjectLinks::Projects things;
    for (const ProjectLinks *links : m_projectLinks)
        things.insert(links->projects());
    things.removeIf([&](ProjectLinks::Projects::iterator thing) { return *thing != projectID; });
    return things;
}

void LibraryStore::link(const ProjectLinks::Projects &things)
{
    for (ProjectLinks *links : m_projectLinks)
        links->restoreProjects(things);
}

void LibraryStore::unlink(ProjectLinks::Projects things)
{
    for (std::optional<QUuid> &project : things)
        project.reset();
    link(things);
}

void LibraryStore::requireIdle(Unsaved unsaved) const
{
    if (m_library && unsaved == Unsaved::Keep && hasUnsavedMetadata()) {
        const bool hopeless = std::all_of(m_sideFiles.begin(), m_sideFiles.end(), [](const AnySideFile &side) {
            return !side.file->pendingWrite() || side.file->unreadable() || side.file->changedElsewhere();
        });
        if (hopeless || isGone(m_library->workspace()))
            throw UnsavedChanges(u"Your latest changes to saved prompts and costs can’t be saved in the open workspace. "
                                 "Open another one and lose them?"_s);
        throw PeloraError(
            u"Some changes haven’t been saved. Open Workspace Health and choose Try Saving Again before switching workspaces."_s);
    }
    if (isBusy())
        throw PeloraError(u"Wait for exports, imports and generation jobs to finish before switching workspaces."_s);
    // In a replaced library only opening again helps, and its jobs are kept for that.
    if (m_library && unsaved == Unsaved::Keep && m_library->holdsEdits() && !m_library->isReplaced())
        throw UnsavedChanges(u"The latest state of your generations can’t be saved in the open workspace. "
                             "Open another one and lose it?"_s);
}

// The gateway knows a request that comes again. The provider doesn't, so there only a stored handle keeps Retry from paying
// twice.
static QString interruptionText(const Library &library, const GenerationJob &job)
{
    const RemoteState state = job.remoteState();
    if (state == RemoteState::unsent || state == RemoteState::ended)
        return u"Pelora closed before this request was sent. Retry sends it."_s;
    if (state == RemoteState::sending) {
        const auto request = decodeJsonIfValid<GenerationRequest>(library.read(&job, &GenerationJob::requestData));
        if (!request || request->provider != ProviderID::credits)
            return SubmissionUnclear().message();
    }
    return u"Pelora closed before this request finished. Retry reconnects to the saved job; it is not submitted "
           "or charged a second time."_s;
}

// Nobody leaves a workspace whose jobs run: these are from a process that ended meanwhile.
static void markInterruptedJobs(Library &library)
{
    library.edit([&](Edit &edit) {
        for (const GenerationJob *job : library.tables().activeJobs()) {
            edit.set(job, &GenerationJob::status, JobStatus::failed);
            edit.set(job, &GenerationJob::detail, interruptedDetail);
            edit.set(job, &GenerationJob::errorMessage, interruptionText(library, *job));
        }
    });
}

// What syncs a folder keeps both versions of a file that was changed on two computers, and goes on with one of them. Each program
// names the other in its own way and language. Here it gets a name by which it isn't found again. `subjects` are the files that
// may have one, each with what messages call it; those that had one are returned.
static QStringList setOtherVersionsAside(const Folder &workspace, const QList<std::pair<QString, QString>> &subjects)
{
    QStringList found;
    try {
        const QStringList names = workspace.names(u".pelora"_s);
        for (const auto &[own, subject] : subjects) {
            const QString start = own.section(u'.', 0, 0);
            const QString end = own.mid(start.size());
            for (const QString &name : names) {
                if (name == own || !name.startsWith(start) || !name.endsWith(end))
                    continue;
                const QString file = u".pelora/"_s + name;
                setAside(workspace, file, u"other"_s);
                if (!found.contains(subject))
                    found.append(subject);
            }
        }
    } catch (const PeloraError &error) {
        qWarning("%s", error.what()); // the next opening tries again
    }
    return found;
}

// Runs on a worker.
LibraryStore::Opened LibraryStore::open(
    const QString &path, const std::vector<AnySideFile> &sideFiles, const std::vector<Reader> &readers, QThread *home)
{
    // Whoever asks for the same library meanwhile gets it when it belongs to the main thread.
    static QMutex mutex;
    QMutexLocker lock(&mutex);
    Opened opened{Library::open(path), {}};
    if (opened.library->thread() == QThread::currentThread()) {
        markInterruptedJobs(*opened.library);
        backfillContactSheets(*opened.library);
        backfillOutputCostEstimates(*opened.library);
        backfillMarkNotes(*opened.library);
        for (const Reader &read : readers)
            opened.takeOver.push_back(read(*opened.library));
        opened.library->moveToThread(home);
    } else {
        // It was open already, and may change at any moment.
        for (const Reader &read : readers)
            opened.takeOver.push_back([read, library = opened.library.get()] {
                const auto takeOver = read(*library);
                takeOver();
            });
    }
    lock.unlock();
    QList<std::pair<QString, QString>> subjects{{u"library.store"_s, u"library"_s}, {u"library.store-wal"_s, u"library"_s}};
    for (const AnySideFile &side : sideFiles)
        subjects.append({side.texts.file, side.texts.subject});
    opened.otherVersions = setOtherVersionsAside(opened.library->workspace(), subjects);
    for (const AnySideFile &side : sideFiles)
        opened.takeOver.push_back(side.read(opened.library->workspace()));
    return opened;
}

QCoro::Task<> LibraryStore::metadataWritten()
{
    for (const AnySideFile &side : std::vector(m_sideFiles)) {
        co_await m_whileAlive(side.file->written());
    }
}

QCoro::Task<> LibraryStore::openWorkspace(QString path, Unsaved unsaved)
{
    path = QDir::cleanPath(QFileInfo(path).absoluteFilePath());
    const quint64 call = ++m_newestOpening;
    ++m_opening;
    Q_EMIT openingChanged();
    const auto done = m_whileAlive.atEnd([this] {
        --m_opening;
        Q_EMIT openingChanged();
    });

    if (const std::shared_ptr<Library> left = m_library; left && !left->hasDisk())
        co_await m_whileAlive(left->findDisk()); // then nothing is lost
    co_await m_whileAlive(metadataWritten());
    requireIdle(unsaved);
    const QFuture<Opened> opening = onWorker(
        [path, sideFiles = m_sideFiles, readers = m_readers, home = thread()] { return open(path, sideFiles, readers, home); });
    const Opened opened = co_await m_whileAlive(opening);
    if (!opened.otherVersions.isEmpty()) // which no later opening finds
        Q_EMIT failed(
            u"Two computers have changed your %1, and only one version can be shown. What was done on the other may be missing "
            "here. Media files are untouched, and what isn’t shown is kept in the workspace’s hidden folder “.pelora”, with "
            "“.other” in its name."_s.arg(opened.otherVersions.join(u" and "_s)));
    if (call == m_newestOpening && opened.library == m_library) {
        // Its folder may have been renamed. The side files stay as they are in memory, which is newer than what was read.
        if (std::exchange(m_workspacePath, path) != path) {
            for (const auto &takeOver : opened.takeOver | std::views::take(m_readers.size()))
                takeOver();
            Q_EMIT workspaceChanged();
        }
        co_return;
    }
    co_await m_whileAlive(metadataWritten());
    requireIdle(unsaved);
    if (call != m_newestOpening)
        throw Cancelled();

    // Nothing fails from here on.
    m_workspacePath = path;
    const std::shared_ptr<Library> left = std::exchange(m_library, opened.library);
    if (left) {
        disconnect(left.get(), nullptr, this, nullptr);
        disconnect(&left->history(), nullptr, this, nullptr);
        m_earlierRevisions += left->revision() + 1;
    }
    connect(m_library.get(), &Library::changed, this, &LibraryStore::changed);
    connect(m_library.get(), &Library::edited, this, [this](LibraryTables tables) {
        if (tables & LibraryTable::jobs)
            Q_EMIT workChanged();
    });
    connect(&m_library->history(), &LibraryHistory::changed, this, &LibraryStore::historyChanged);
    connect(&m_library->history(), &LibraryHistory::relinked, this,
        [this](const ProjectLinks::Projects &unlinked, HistoryAction action) {
            action == HistoryAction::redo ? unlink(unlinked) : link(unlinked);
        });
    connect(m_library.get(), &Library::diskGone, this, &LibraryStore::failed);
    connect(m_library.get(), &Library::diskRefused, this, &LibraryStore::failed);
    connect(m_library.get(), &Library::diskBack, this, &LibraryStore::goOn);
    for (const auto &takeOver : opened.takeOver)
        takeOver();
    Q_EMIT workspaceChanged();
}

void LibraryStore::goOn(bool changedElsewhere)
{
    Q_EMIT FileNews::shared().diskBack();
    for (SideFileOwner *file : sideFiles()) {
        if (changedElsewhere)
            file->setChangedElsewhere();
        else if (file->pendingWrite() && file->canRetrySave())
            file->persist();
    }
    if (changedElsewhere)
        openWorkspace(m_workspacePath); // while that is refused, each change tells the user what to do
}
