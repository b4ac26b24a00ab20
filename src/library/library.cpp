#include "library/library.h"

#include "base/task.h"
#include "workspace/schema_migration.h"

#include <QCoroSignal>
#include <QMutex>
#include <QSemaphore>
#include <QThread>

#include <malloc.h>

#include <future>

namespace {

// Two libraries over one database would write stale rows over each other.
struct OpenLibraries {
    struct Place {
        std::weak_ptr<Library> library;
        std::shared_ptr<QSemaphore> free = std::make_shared<QSemaphore>(1); // again only when the last one has closed its files
    };
    QMutex mutex; // held while one opens
    QHash<QString, Place> places;
};
Q_GLOBAL_STATIC(OpenLibraries, openLibraries)

// Until the result ends, nobody else gets one.
std::shared_ptr<void> take(const std::shared_ptr<QSemaphore> &free)
{
    // The last library may be waiting for a thread of this pool to be closed on.
    QThreadPool::globalInstance()->releaseThread();
    free->acquire();
    QThreadPool::globalInstance()->reserveThread();
    return {free.get(), [free](QSemaphore *) { free->release(); }};
}

// Not so when somebody has deleted or replaced the folder, or its disk was unplugged meanwhile.
bool holdSameLibrary(const Folder &a, const Folder &b)
{
    try {
        const auto one = a.info(libraryFile);
        const auto other = b.info(libraryFile);
        return one && other && one->device == other->device && one->inode == other->inode;
    } catch (const PeloraError &) {
        return false;
    }
}

// A log longer than this goes into the database.
constexpr int mostLogPages = 1000;

} // namespace

std::shared_ptr<Library> Library::open(const QString &path)
{
    const QMutexLocker lock(&openLibraries->mutex);
    const WorkspaceFiles files = WorkspaceFiles::prepare(path);
    OpenLibraries::Place &place = openLibraries->places[files.root.path()];
    std::shared_ptr<Library> library = place.library.lock();
    if (library && !holdSameLibrary(library->workspace(), files.root)) {
        place = {};
        library.reset();
    }
    if (!library) {
        library.reset(new Library(files, take(place.free)));
        place.library = library;
    }
    return library;
}

static Folder prepared(const Folder &workspace)
{
    WorkspaceMigration::prepare(workspace);
    return workspace;
}

Library::Contents::Contents(const Folder &workspace, const std::shared_ptr<void> &place)
    : place(place)
    , lease(workspace)
    , database(prepared(workspace).absolute(libraryFile))
    , fileMoves(workspace, database.sync())
{
}

// Several rows may name one file.
static QSet<QString> namesInRows(const Tables &tables, const QList<FileMove> &moves)
{
    QSet<QString> names;
    for (const FileMove &move : moves)
        names << move.from << move.to;
    QSet<QString> known;
    const auto note = [&](const QString &name) {
        if (names.contains(name))
            known.insert(name);
    };
    for (const Asset *asset : tables.assets.rows()) {
        note(asset->localFilePath);
        if (asset->thumbnailFilePath)
            note(*asset->thumbnailFilePath);
    }
    return known;
}

Library::Library(const WorkspaceFiles &files, const std::shared_ptr<void> &place)
    : m_files(files)
    , m_contents(new Contents(files.root, place))
{
    // Of interrupted moves, what looks like a leftover may be the only copy.
    const auto when = m_contents->fileMoves.hasOld() ? std::launch::deferred : std::launch::async;
    const auto tidying = std::async(when, [&] { files.removeLeftovers(); });
    m_contents->database.load(m_contents->tables);
    m_contents->fileMoves.settleOld([&](const QList<FileMove> &moves) { return namesInRows(tables(), moves); });
    tidying.wait();
    files.prepareInbox();
}

Library::~Library()
{
    // Freeing many rows, and closing a database with a long log, takes a while.
    onWorker([contents = std::shared_ptr<Contents>(std::move(m_contents))]() mutable {
        contents.reset();
        malloc_trim(0); // or the process keeps the memory
    });
}

QFuture<void> Library::durable() const
{
    return onWorker(m_contents->database.sync());
}

quint64 Library::revision(LibraryTables tables) const
{
    quint64 sum = 0;
    for (std::size_t table = 0; table < m_revisions.size(); ++table) {
        if (tables.testFlag(LibraryTable(1 << table)))
            sum += m_revisions[table];
    }
    return sum;
}

void Library::requireNoBackup() const
{
    if (m_backingUp)
        throw PeloraError(
            QStringLiteral("Pelora is backing up this workspace. Please wait until the backup finishes before making changes."));
}

QCoro::Task<bool> Library::moveFiles(std::function<QList<FileMove>()> moves, std::function<void()> edit)
{
    const std::shared_ptr<Library> self = shared_from_this();
    while (m_movingFiles)
        co_await qCoro(this, &Library::filesMoved);
    requireNoBackup();
    const QList<FileMove> wanted = moves();
    if (wanted.isEmpty()) {
        edit();
        co_return true;
    }

    m_movingFiles = true;
    auto end = qScopeGuard([this] {
        m_movingFiles = false;
        Q_EMIT filesMoved();
    });
    FileMoves &files = m_contents->fileMoves;
    const QFuture<bool> starting = onWorker([&files, wanted] { return files.start(wanted); }, &m_mover);
    std::exception_ptr error;
    try {
        if (!co_await starting)
            co_return false;
        edit();
    } catch (...) {
        error = std::current_exception();
    }
    const QSet<QString> names = namesInRows(tables(), wanted);
    if (!error) {
        end.dismiss();
        finishMoving(self, names); // nobody need wait for the disk
        co_return true;
    }
    const QFuture<void> back = onWorker([&files, names] { files.settle(names); }, &m_mover);
    co_await back;
    std::rethrow_exception(error);
}

QCoro::Task<> Library::filesAtRest()
{
    while (m_movingFiles)
        co_await qCoro(this, &Library::filesMoved);
}

QCoro::Task<> Library::finishMoving([[maybe_unused]] std::shared_ptr<Library> self, QSet<QString> names)
{
    const QFuture<void> finishing = onWorker([&files = m_contents->fileMoves, names] { files.settle(names); }, &m_mover);
    co_await finishing;
    m_movingFiles = false;
    Q_EMIT filesMoved();
}

Library::Level::Level(Library &library, const UndoStep &step)
    : m_library(library)
    , m_outermost(!library.m_edit)
{
    Q_ASSERT(QThread::currentThread() == library.thread() && !library.m_notifying);
    library.requireNoBackup();
    if (m_outermost) {
        library.m_edit.reset(new Edit(library.m_contents->tables, library.m_contents->database));
        library.m_step = step;
    }
    m_mark = library.m_edit->mark();
}

Library::Level::~Level()
{
    if (m_ended)
        return;
    m_library.m_edit->rollBack(m_mark);
    if (m_outermost)
        m_library.m_edit.reset();
}

void Library::Level::end()
{
    if (m_outermost)
        m_library.commit();
    else
        m_library.m_edit->list();
    m_ended = true;
}

void Library::commit()
{
    const Changes changes{m_edit->changes(0, m_edit->m_log.size())};
    if (!changes.rows.empty())
        m_contents->database.write(changes.rows);

    // It is saved: from here on nothing may fail.
    m_edit->finish();
    const std::unique_ptr<Edit> edit = std::move(m_edit);
    const LibraryTables tables = changes.tables();
    for (std::size_t table = 0; table < m_revisions.size(); ++table)
        m_revisions[table] += tables.testFlag(LibraryTable(1 << table));
    m_history.remember(m_step, changes.rows);
    m_notifying = true;
    edit->runAfterCommit([&] {
        if (!changes.rows.empty())
            Q_EMIT changed(changes);
    });
    m_notifying = false;
    if (m_contents->database.logPages() > mostLogPages && m_checkpoint.isFinished())
        m_checkpoint = onWorker(m_contents->database.checkpoint());
}
