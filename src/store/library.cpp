#include "store/library.h"

#include "base/task.h"

#include <QMutex>
#include <QThread>

namespace {

// Two libraries over one database would write stale rows over each other. Guarded by its mutex, also while one opens.
struct OpenLibraries {
    QMutex mutex;
    QHash<QString, std::weak_ptr<Library>> byPath;
};
Q_GLOBAL_STATIC(OpenLibraries, openLibraries)

// A log longer than this goes into the database.
constexpr int mostLogPages = 1000;

} // namespace

std::shared_ptr<Library> Library::open(const Folder &workspace)
{
    const QMutexLocker lock(&openLibraries->mutex);
    std::weak_ptr<Library> &known = openLibraries->byPath[workspace.path()];
    std::shared_ptr<Library> library = known.lock();
    if (!library) {
        library.reset(new Library(workspace));
        known = library;
    }
    return library;
}

Library::Library(const Folder &workspace)
    : m_workspace(workspace)
{
    workspace.makeFolder(QStringLiteral(".pelora"));
    m_contents.reset(new Contents{LibraryDatabase(workspace.absolute(QStringLiteral(".pelora/library.store"))), {}});
    m_contents->database.load(m_contents->tables);
}

Library::~Library()
{
    // Freeing many rows, and closing a database with a long log, takes a while.
    onWorker([contents = std::shared_ptr<Contents>(std::move(m_contents))] {});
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

Library::Level::Level(Library &library, const UndoStep &step)
    : m_library(library)
    , m_outermost(!library.m_edit)
{
    Q_ASSERT(QThread::currentThread() == library.thread() && !library.m_notifying);
    if (library.m_backingUp) {
        throw PeloraError(
            QStringLiteral("Pelora is backing up this workspace. Please wait until the backup finishes before making changes."));
    }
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
    for (std::size_t table = 0; table < m_revisions.size(); ++table)
        m_revisions[table] += changes.tables().testFlag(LibraryTable(1 << table));
    m_history.remember(m_step, changes.rows);
    if (!changes.rows.empty()) {
        m_notifying = true;
        Q_EMIT changed(changes);
        m_notifying = false;
    }
    edit->runAfterCommit();
    if (m_contents->database.logPages() > mostLogPages && m_checkpoint.isFinished())
        m_checkpoint = onWorker(m_contents->database.checkpoint());
}
