#include "library/library.h"

#include "base/task.h"
#include "workspace/disk.h"
#include "workspace/disk_reserve.h"
#include "workspace/purge_journal.h"
#include "workspace/schema_migration.h"

#include <QCoreApplication>
#include <QMutex>
#include <QScopedValueRollback>
#include <QSemaphore>
#include <QThread>

#include <malloc.h>

#include <atomic>
#include <future>
#include <map>

using namespace std::chrono_literals;

namespace {

// Two libraries over one database would write stale rows over each other.
struct OpenLibraries {
    struct Place {
        std::weak_ptr<Library> library;
        std::shared_ptr<QSemaphore> free = std::make_shared<QSemaphore>(1); // taken until the library there has closed its files
    };
    QMutex mutex;                                        // held while a library is being opened
    std::map<std::pair<quint64, quint64>, Place> places; // by device and inode of the folder, which may be renamed
};
Q_GLOBAL_STATIC(OpenLibraries, openLibraries)

// Waits until no library uses a workspace any more, and reserves it for as long as somebody holds the result.
std::shared_ptr<void> take(const std::shared_ptr<QSemaphore> &free)
{
    // The library that was open before needs a thread of this pool to close. This one only waits, so another may take its place.
    QThreadPool::globalInstance()->releaseThread();
    free->acquire();
    QThreadPool::globalInstance()->reserveThread();
    return {free.get(), [free](QSemaphore *) { free->release(); }};
}

// A log longer than this goes into the database.
constexpr int mostLogPages = 1000;

// As many records as can be saved without the window standing still.
constexpr std::size_t mostAtOnce = 500;

// How long an edit waits for the disk, and a held one for its next try.
constexpr std::chrono::seconds savingDelay(1);

// How long an edit stands in SQLite's log alone. What syncs a folder keeps both versions of a library that two computers have
// changed, but only of the database, which a killed process leaves as it was. Each time it uploads the whole of that.
constexpr std::chrono::minutes copyingDelay(5);

} // namespace

std::shared_ptr<Library> Library::open(const QString &path)
{
    const QMutexLocker lock(&openLibraries->mutex);
    const WorkspaceFiles files = WorkspaceFiles::prepare(path);
    const FileInfo folder = files.root.info({}).value();
    OpenLibraries::Place &place = openLibraries->places[{folder.device, folder.inode}];
    std::shared_ptr<Library> library = place.library.lock();
    if (library && !library->m_contents->database.isInPlace()) {
        library->m_contents->database.giveWay();
        place = {};
        library.reset();
    }
    if (!library) {
        try {
            library.reset(new Library(files, take(place.free)), &Library::end);
        } catch (const DatabaseError &error) {
            WorkspaceMigration::refuseOpening(error);
        }
        place.library = library;
    }
    return library;
}

static Folder prepared(const Folder &workspace)
{
    DiskReserve::makeRoomToOpen(workspace);
    WorkspaceMigration::prepare(workspace);
    return workspace;
}

Library::Contents::Contents(const Folder &workspace, const std::shared_ptr<void> &place)
    : place(place)
    , lease(workspace)
    , database(prepared(workspace))
    , sync(database.sync())
    , fileMoves(workspace, sync)
{
    workers.setMaxThreadCount(4); // durable() doesn't wait for a long move
}

// Several rows may name one file.
static QSet<QString> namesInRows(const Tables &tables, const QList<FileMove> &moves)
{
    QSet<QString> names;
    names.reserve(2 * moves.size());
    for (const FileMove &move : moves)
        names << move.from << move.to;
    QSet<QString> known;
    const auto note = [&](const QString &name) {
        if (names.contains(name))
            known.insert(name);
    };
    tables.assets.each<&Asset::localFilePath, &Asset::thumbnailFilePath>(
        [&](const QString &file, const std::optional<QString> &thumbnail) {
            note(file);
            if (thumbnail)
                note(*thumbnail);
        });
    return known;
}

Library::Library(const WorkspaceFiles &files, const std::shared_ptr<void> &place)
    : m_files(files)
    , m_contents(new Contents(files.root, place))
{
    // Meanwhile, since it takes a while in folders with thousands of files.
    std::future<void> tidying = std::async(std::launch::async, [&files] { files.removeLeftovers(); });
    m_contents->database.load(m_contents->tables);
    if (const QList<FileMove> old = m_contents->fileMoves.takeUpOld(); !old.isEmpty())
        m_contents->fileMoves.settle(namesInRows(tables(), old));
    files.emptyWorkFolder();
    files.prepareInbox();
    DiskReserve::keep(files.root);
    tidying.get();
    // They may come while a worker that was the last to leave the library closes it.
    const auto whileHeld = [this](const auto &work) {
        return [this, work] {
            if (const std::shared_ptr<Library> self = weak_from_this().lock())
                work();
        };
    };
    m_saving.setSingleShot(true);
    connect(&m_saving, &QTimer::timeout, this, whileHeld([this] { keepSaved(); }));
    m_copying.setSingleShot(true);
    connect(&m_copying, &QTimer::timeout, this, whileHeld([this] { copyLog(m_contents->database.copyLog()); }));
    m_contents->database.onDiskGone([this, whileHeld](const QString &message) {
        const auto findAgain = [this, message] {
            Q_EMIT diskGone(message);
            keepSaved();
        };
        QMetaObject::invokeMethod(this, whileHeld(findAgain), Qt::QueuedConnection);
    });
    onWorker(m_contents->database.beginLog(), &m_contents->workers); // or the first edit would wait for the disk
}

// Its timers can be stopped only in the thread where they run. But its files are closed at once, whoever leaves it last: a worker
// may wait for them, to open the library anew, and the application for that worker, to quit.
void Library::end(Library *library)
{
    library->close();
    if (library->thread() == QThread::currentThread())
        delete library;
    else
        library->deleteLater();
}

void Library::close()
{
    m_contents->database.onDiskGone({});
    auto close = [contents = std::shared_ptr<Contents>(std::move(m_contents))]() mutable {
        try {
            contents->database.write({});
        } catch (const PeloraError &error) {
            qWarning("Held edits are lost: %s", error.what());
        }
        contents.reset();
        malloc_trim(0); // or the process keeps the memory
    };
    // Freeing many rows, and closing a database with a long log, takes a while. A worker that had the library to itself has the
    // time, and counts on its files being closed.
    const QCoreApplication *application = QCoreApplication::instance();
    if (application && thread() != application->thread())
        close();
    else
        onWorker(std::move(close));
}

QFuture<void> Library::durable()
{
    try {
        if (holdsEdits()) {
            requireNoBackup();
            m_contents->database.write({});
        }
    } catch (const PeloraError &) {
        return QtFuture::makeExceptionalFuture(std::current_exception());
    }
    // Files need no more: new ones are on the disk before their rows, and moved ones are found by the notes in the log.
    return onWorker(m_contents->sync, &m_contents->workers);
}

void Library::saveSoon()
{
    if (!m_saving.isActive())
        m_saving.start(savingDelay);
}

QCoro::Task<> Library::keepSaved()
{
    const std::weak_ptr<Library> opened = weak_from_this(); // this must not keep the user's library open
    if (!hasDisk())
        co_await findDisk();
    else
        try {
            const QFuture<void> saving = durable();
            co_await saving;
        } catch (const PeloraError &) {
            // On some disks edits work until they are to reach it.
            if (const std::shared_ptr<Library> self = opened.lock())
                self->checkDisk();
        }
    if (const std::shared_ptr<Library> self = opened.lock(); self && (self->holdsEdits() || !self->hasDisk()))
        self->saveSoon();
}

bool Library::checkDisk()
{
    try {
        m_contents->database.requireDisk();
    } catch (const PeloraError &) {
    }
    return hasDisk();
}

Library::Found Library::openAgain(const Folder &found)
{
    if (!found.isFile(libraryFile))
        throw DiskGone(); // an empty folder may stand in for it
    DiskReserve::makeRoomToOpen(found);
    NewFile test = found.newFile(u".pelora"_s);
    test.write(QByteArray(4096, ' '));
    test.sync(); // some disks tell only now that they are full
    const QMutexLocker lock(&openLibraries->mutex);
    const FileInfo folder = found.info({}).value();
    OpenLibraries::Place &place = openLibraries->places[{folder.device, folder.inode}];
    const std::shared_ptr<Library> there = place.library.lock();
    if (there && there.get() != this)
        throw PeloraError(u"This workspace was opened anew."_s);
    // All old connections go first: SQLite takes files of one number for one file.
    m_contents->fileMoves.disconnect();
    if (!there) {
        place.library = weak_from_this();
        m_contents->place = take(place.free);
    }
    // Once seen it stays true, also if this fails, and the next try finds the mark of this library.
    m_contents->changedElsewhere |= !m_contents->lease.renew(found);
    if (!m_contents->changedElsewhere)
        m_files.root.become(found); // else others would save over what is new there
    try {
        const auto connections = m_contents->database.connect(found, m_contents->changedElsewhere);
        if (m_contents->changedElsewhere)
            return {connections, {}, found}; // the notes there are of files whose rows this library doesn't know
        m_contents->fileMoves.connect();
        return {connections, m_contents->fileMoves.takeUpOld(), found};
    } catch (const DatabaseError &error) {
        WorkspaceMigration::refuseOpening(error);
    }
}

QCoro::Task<> Library::findDisk()
{
    const std::shared_ptr<Library> self = shared_from_this();
    const Turn turn = nextTurn();
    co_await turn.before;
    if (hasDisk())
        co_return;
    co_await largeEditEnded();
    m_contents->database.disconnect();
    const auto open = [this] {
        const Folder found = m_files.root.current();
        try {
            return openAgain(found);
        } catch (const PeloraError &) {
            // A disk that goes once more, or fails for a moment, makes a library look damaged. The next try follows soon.
            if (isGone(found))
                throw DiskGone();
            throw;
        }
    };
    const QFuture<Found> opening = onWorker(open, &m_contents->workers);
    try {
        const Found found = co_await opening;
        if (m_contents->changedElsewhere) {
            m_contents->database.handOver(found.connections);
            m_files.root.become(found.workspace); // those who save are told at once, by diskBack()
        } else {
            m_contents->database.reconnect(found.connections);
            keepSaved(); // what is held
            settle(turn, namesInRows(tables(), found.moves));
        }
        Q_EMIT diskBack(m_contents->changedElsewhere);
        co_return;
    } catch (const DiskGone &) {
    } catch (const FileError &) {
    } catch (const PeloraError &error) {
        m_saving.start(std::chrono::minutes(1));
        Q_EMIT diskRefused(error.message());
    }
    // The next try begins anew. Until then no operation may meet the notes of others.
    m_contents->fileMoves.disconnect();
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
        throw PeloraError(u"Pelora is backing up this workspace. Please wait until the backup finishes before making changes."_s);
}

Library::Turn Library::nextTurn()
{
    const auto own = std::make_shared<QPromise<void>>(); // it finishes as it is deleted
    own->start();
    return {std::exchange(m_lastTurn, own->future()), own, m_history.tick()};
}

QCoro::Task<> Library::editInTurn(Turn turn, std::function<void()> edit)
{
    const std::function<void()> asked = [&] {
        const QScopedValueRollback<std::optional<quint64>> asked(m_asked, turn.asked);
        edit();
    };
    co_await saved(asked);
}

QFuture<void> Library::settle(const Turn &turn, const QSet<QString> &namesInRows)
{
    const auto work = [&files = m_contents->fileMoves, namesInRows, own = turn.own] {
        files.settle(namesInRows);
        own->finish();
    };
    return onWorker(work, &m_contents->workers);
}

QCoro::Task<bool> Library::moveFiles(std::function<FindMoves()> moves, std::function<void()> edit)
{
    const std::shared_ptr<Library> self = shared_from_this();
    const Turn turn = nextTurn();
    co_await turn.before;
    co_await largeEditEnded(); // Undo may be meant for it
    requireNoBackup();
    const FindMoves find = moves();
    if (!find) {
        co_await editInTurn(turn, edit);
        co_return true;
    }

    const auto wanted = std::make_shared<QList<FileMove>>();
    const auto start = [&files = m_contents->fileMoves, find, wanted] {
        *wanted = find();
        return wanted->isEmpty() || files.start(*wanted);
    };
    const QFuture<bool> starting = onWorker(start, &m_contents->workers);
    std::exception_ptr error;
    try {
        const bool started = co_await starting;
        if (!started)
            co_return false;
        co_await editInTurn(turn, edit);
    } catch (...) {
        error = std::current_exception();
    }
    if (wanted->size() > qsizetype(mostAtOnce)) {
        const QFuture<void> others = pause(0ms); // the window has stood still for long enough
        co_await others;
    }
    const QFuture<void> settling = settle(turn, namesInRows(tables(), *wanted));
    if (!error)
        co_return true; // nobody need wait for the disk
    co_await settling;
    m_contents->database.requireDisk();
    std::rethrow_exception(error);
}

QCoro::Task<> Library::addFiles(std::function<QList<ArrivingFile>()> files, std::function<void(const QStringList &)> edit)
{
    const std::shared_ptr<Library> self = shared_from_this();
    const Turn turn = nextTurn();
    co_await turn.before;
    requireNoBackup();
    const QFuture<QStringList> placing =
        onWorker([&moves = m_contents->fileMoves, arriving = files()] { return moves.add(arriving); }, &m_contents->workers);
    std::exception_ptr error;
    try {
        const QStringList paths = co_await placing;
        const std::function<void()> editPaths = [&] { edit(paths); };
        co_await editInTurn(turn, editPaths);
        settle(turn, {paths.begin(), paths.end()});
        co_return;
    } catch (...) {
        error = std::current_exception();
    }
    const QFuture<void> removing = settle(turn, {});
    co_await removing;
    m_contents->database.requireDisk();
    std::rethrow_exception(error);
}

QCoro::Task<> Library::filesAtRest()
{
    const std::shared_ptr<Library> self = shared_from_this();
    while (!m_lastTurn.isFinished()) {
        const QFuture<void> last = m_lastTurn;
        co_await last;
    }
}

QCoro::Task<std::shared_ptr<void>> Library::holdFiles()
{
    const std::shared_ptr<Library> self = shared_from_this();
    const Turn turn = nextTurn();
    co_await turn.before;
    co_return turn.own;
}

QCoro::Task<> Library::purgeFiles()
{
    const std::shared_ptr<Library> self = shared_from_this();
    const QFuture<void> makingRoom =
        onWorker([workspace = workspace()] { DiskReserve::makeRoomToPurge(workspace); }, &m_contents->workers);
    co_await makingRoom; // edits that are held on a full disk are saved first
    co_await durable();
    const QFuture<void> purging = onWorker(
        [workspace = workspace()] {
            std::optional<QSet<QString>> named;
            PurgeJournal(workspace).retryPendingPurge([&](const QString &path) {
                if (!named)
                    named = LibraryDatabase::filesInRows(workspace);
                return named->contains(path);
            });
        },
        &m_contents->workers);
    co_await purging;
}

void Library::editOrHold(const std::function<void(Edit &)> &function)
{
    Level level(*this, {}, IfUnsaved::Hold);
    function(*m_edit);
    level.end();
}

Library::Level::Level(Library &library, const UndoStep &step, IfUnsaved ifUnsaved)
    : m_library(library)
    , m_outermost(!library.m_edit)
    , m_step(step)
    , m_ifUnsaved(ifUnsaved)
{
    Q_ASSERT(QThread::currentThread() == library.thread());
    if (m_outermost) {
        library.endLargeEdit();
        if (ifUnsaved == IfUnsaved::Fail)
            library.requireNoBackup();
        library.m_edit.reset(new Edit(library.m_contents->tables, library.m_contents->database));
        library.m_edit->m_derivesLater = library.m_contents->mayWait;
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
        m_library.commit(m_step, m_ifUnsaved);
    m_ended = true;
}

void Library::commit(const UndoStep &step, IfUnsaved ifUnsaved)
{
    Changes changes{m_edit->changes()};
    const bool mayWait = std::exchange(m_contents->mayWait, false);
    if (mayWait && changes.rows.size() > mostAtOnce && hasDisk() && !holdsEdits())
        return saveOnWorker(step, std::move(changes));
    m_edit->deriveNewRows(m_contents->database);
    LibraryHistory::Patches patches = LibraryHistory::patches(step, changes.rows);
    if (!changes.rows.empty())
        save(changes.rows, ifUnsaved);
    follow(step, std::move(patches), std::move(changes));
}

// Nothing in it may fail.
void Library::follow(const UndoStep &step, LibraryHistory::Patches patches, Changes changes)
{
    m_edit->list(changes.rows);
    if (!holdsEdits())
        m_edit->dropStoredValues();
    const LibraryTables tables = changes.tables();
    for (std::size_t table = 0; table < m_revisions.size(); ++table)
        m_revisions[table] += tables.testFlag(LibraryTable(1 << table));
    if (tables) {
        saveSoon();
        if (!m_copying.isActive())
            m_copying.start(copyingDelay);
    }
    if (m_contents->database.logPages() > mostLogPages)
        copyLog(m_contents->database.checkpoint());
    tell(step, std::move(patches), std::move(changes));
}

void Library::copyLog(const std::function<void()> &copy)
{
    if (hasDisk() && !holdsEdits() && m_copied.isFinished())
        m_copied = onWorker(copy, &m_contents->workers);
}

struct Library::LargeEdit {
    std::unique_ptr<Edit> edit; // taken back until it is saved
    Changes changes;
    UndoStep step;
    quint64 asked;
    LibraryHistory::Patches patches = {};
    QFuture<void> saving = {};
    std::exception_ptr error = {};
};

void Library::saveOnWorker(const UndoStep &step, Changes changes)
{
    LibraryConnection &database = m_contents->database.forWorker();
    m_edit->takeBack();
    const std::shared_ptr<LargeEdit> large(
        new LargeEdit{std::move(m_edit), std::move(changes), step, m_asked ? *m_asked : m_history.tick()});
    const auto save = [&database, large] {
        large->edit->deriveNewRows(database);
        std::vector<std::unique_ptr<Row>> copies;
        const std::vector<RowChange> changes = large->edit->repeated(large->changes.rows, copies);
        large->patches = LibraryHistory::patches(large->step, changes);
        database.save(writesOf(changes));
    };
    large->saving = onWorker(save, &m_contents->workers);
    m_contents->largeEdit = large;
}

void Library::endLargeEdit()
{
    const std::shared_ptr<LargeEdit> large = std::exchange(m_contents->largeEdit, nullptr);
    if (!large)
        return;
    try {
        large->saving.waitForFinished();
    } catch (...) {
        large->error = std::current_exception();
    }
    large->edit->repeat();
    if (large->error) {
        large->edit->rollBack({});
        return;
    }
    m_edit = std::move(large->edit);
    const QScopedValueRollback<std::optional<quint64>> asked(m_asked, large->asked);
    follow(large->step, std::move(large->patches), std::move(large->changes));
}

QCoro::Task<> Library::largeEditEnded()
{
    while (const std::shared_ptr<LargeEdit> large = m_contents->largeEdit) {
        const QFuture<void> saving = large->saving;
        try {
            co_await saving;
        } catch (const std::exception &) {
            // It is for whoever made the edit.
        }
        if (m_contents->largeEdit == large)
            endLargeEdit();
    }
}

QCoro::Task<> Library::saved(std::function<void()> edit)
{
    const std::shared_ptr<Library> self = shared_from_this();
    co_await largeEditEnded();
    {
        const QScopedValueRollback<bool> mayWait(m_contents->mayWait, true);
        edit();
    }
    const std::shared_ptr<LargeEdit> large = m_contents->largeEdit;
    co_await largeEditEnded();
    if (large && large->error)
        std::rethrow_exception(large->error);
}

QCoro::Task<> Library::editMany(UndoStep step, std::function<void(Edit &)> function)
{
    const std::function<void()> make = [&] { edit(step, function); };
    co_await saved(make);
}

bool Library::save(const std::vector<RowChange> &changes, IfUnsaved ifUnsaved)
{
    try {
        requireNoBackup();
        m_contents->database.write(changes);
        return true;
    } catch (const PeloraError &error) {
        if (ifUnsaved == IfUnsaved::Fail)
            throw;
        if (!holdsEdits())
            qWarning("An edit is held: %s", error.what());
        m_contents->database.hold(changes);
        return false;
    }
}

// A listener may make an edit of its own. Its notice waits, so that everybody hears of edits in their order.
void Library::tell(const UndoStep &step, LibraryHistory::Patches patches, Changes changes)
{
    const bool telling = !m_notices.empty();
    m_notices.push_back({std::move(m_edit), std::move(changes)});
    Edit::attempt([&] { m_history.remember(step, std::move(patches), m_asked ? *m_asked : m_history.tick()); });
    if (telling)
        return;
    for (std::size_t at = 0; at < m_notices.size(); ++at) {
        if (!m_notices[at].changes.rows.empty())
            Edit::attempt([&] { Q_EMIT changed(m_notices[at].changes); });
    }
    for (Notice &notice : std::exchange(m_notices, {})) {
        notice.edit->runAfterCommit();
        if (const LibraryTables tables = notice.changes.tables())
            Edit::attempt([&] { Q_EMIT edited(tables); });
        if (notice.changes.rows.size() > mostAtOnce)
            onWorker([rows = std::move(notice.changes.rows)] {}); // to free the values of thousands of rows takes a while
    }
}
