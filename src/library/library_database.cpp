#include "library/library_database.h"

#include "base/disk_names.h"
#include "workspace/foreign_log.h"
#include "workspace/schema_migration.h"
#include "workspace/workspace_lease.h"

#include <QFile>

#include <fcntl.h>
#include <sqlite3.h>

#include <algorithm>
#include <cerrno>
#include <future>

static std::shared_ptr<const Descriptor> openFile(const Folder &workspace, const QString &name, int how)
{
    const QByteArray path = QFile::encodeName(workspace.absolute(name));
    auto file = std::make_shared<const Descriptor>(open(path.constData(), how | O_NOFOLLOW | O_CLOEXEC));
    if (!file->isOpen())
        throw FileError(u"Couldn’t save the library"_s, errno);
    return file;
}

LibraryDatabase::Connections::Connections(const Folder &workspace, const std::shared_ptr<EditLog> &log)
    // As they are now, whatever comes to bear their names. Only by its path: closed like other files, a library would lose the
    // locks of this process.
    : files{openFile(workspace, libraryFile, O_PATH), nullptr}
    , own(workspace, log)
    , forWorker(workspace, log)
{
    files.log = openFile(workspace, libraryLog, O_RDONLY);
}

LibraryDatabase::LibraryDatabase(const Folder &workspace)
    : m_workspace(workspace)
    , m_log(std::make_shared<EditLog>(workspace))
    , m_connections(std::make_shared<Connections>(workspace, m_log))
{
    m_log->open(m_connections->files);
}

// Fails if any other connection is still open after this time, in milliseconds.
static Database connectAlone(const Folder &workspace, int patience)
{
    Database library(workspace.absolute(libraryFile), Database::Open::ToWrite);
    writeLogAtClose(library, false);
    library.run("PRAGMA locking_mode = EXCLUSIVE; PRAGMA busy_timeout = " + QByteArray::number(patience));
    library.integer("PRAGMA schema_version");
    return library;
}

LibraryDatabase::~LibraryDatabase()
{
    try {
        m_log->leaveReplaced();
        // Or a library that was only looked at would count as changed, and a sync prefer it to what another computer has changed.
        if (m_log->isUnused()) {
            disconnect();
            if (m_log->isLogInPlace()) {                             // else it is that of another computer
                const Database alone = connectAlone(m_workspace, 0); // else somebody still uses the log
                m_workspace.remove(libraryLog);
                m_workspace.remove(libraryFile + u"-shm"_s);
            }
        } else if (m_log->isInPlace()) {
            if (!m_log->isLogInPlace() && m_workspace.isFile(libraryLog))
                setLogAside(m_workspace); // SQLite deletes what bears that name
            if (logPages() > 0)
                renumber(m_connections->own.database());
        }
    } catch (const PeloraError &error) {
        qWarning("%s", error.what());
    }
    if (!m_log->isOpen())
        disconnect();
}

void LibraryDatabase::giveWay() const
{
    if (!m_log->isReplaced())
        return;
    m_log->leaveReplaced();
    if (m_workspace.isFile(libraryLog)) // of a library that was replaced by its like
        m_workspace.write(libraryLog, m_workspace.read(libraryLog));
    m_workspace.remove(libraryFile + u"-shm"_s);
}

// A disk that failed may lack a part of SQLite's log that the system still has in memory, or the other way round. Once nobody
// uses the file, SQLite reads the log anew. All that is whole goes into the database, and so to the disk once more.
static void recover(const Folder &workspace)
{
    try {
        setForeignLogAside(workspace);
        Database library = connectAlone(workspace, 10000);
        WorkspaceMigration::requireWhole(library);
        library.run("PRAGMA wal_checkpoint(TRUNCATE)");
    } catch (const DatabaseError &error) {
        if ((error.code & 0xff) == SQLITE_BUSY)
            throw DiskGone(); // to be tried again soon
        throw;
    }
}

std::shared_ptr<LibraryDatabase::Connections> LibraryDatabase::connect(const Folder &workspace, bool changedElsewhere) const
{
    recover(workspace);
    WorkspaceMigration::prepare(workspace);
    const auto connections = std::make_shared<Connections>(workspace, m_log);
    if (changedElsewhere)
        return connections;
    renumber(connections->own.database());
    std::vector<RowWrite> unsynced = m_log->unsynced();
    for (RowWrite &write : unsynced) // the disk may have it all the same, and each can be written twice
        write.statement.replace("INSERT INTO", "INSERT OR IGNORE INTO");
    connections->own.run(unsynced);
    connections->files.sync();
    workspace.sync(u".pelora"_s);
    return connections;
}

void LibraryDatabase::reconnect(const std::shared_ptr<Connections> &connections)
{
    m_connections = connections;
    writeLogAtClose(m_connections->own.database(), true);
    m_log->open(m_connections->files);
}

void LibraryDatabase::handOver(const std::shared_ptr<Connections> &connections)
{
    std::vector<RowWrite> held;
    for (RowWrite write : m_held) {
        if (!write.statement.startsWith("UPDATE"))
            continue;
        write.statement.replace("WHERE n = ?1", "WHERE id = ?1");
        write.values[0] = write.row;
        held.push_back(std::move(write));
    }
    connections->own.run(held);
    if (!held.empty())
        connections->files.sync(); // nobody else has them, should the disk go once more
    m_held.clear();
    m_handedOver = true;
}

void LibraryDatabase::disconnect()
{
    if (m_connections)
        writeLogAtClose(m_connections->own.database(), false);
    m_connections.reset();
}

void LibraryDatabase::requireDisk()
{
    if (!m_handedOver)
        m_log->requireDisk();
    connections();
}

LibraryDatabase::Connections &LibraryDatabase::connections()
{
    if (m_handedOver)
        throw ChangedElsewhere();
    m_log->requireOpen();
    return *m_connections;
}

bool LibraryDatabase::isConnected() const
{
    return m_log->isOpen() || m_handedOver;
}

bool LibraryDatabase::holdsChanges() const
{
    return !m_held.empty() || (!isConnected() && !m_log->isSynced());
}

// Statements that read a table, each a part of a large one, for several workers.
static QByteArrayList selections(const Database &library, const AnyTable &table)
{
    constexpr qint64 rowsOfPart = 20'000;
    constexpr qint64 mostParts = 2;
    QByteArray all = "SELECT n";
    for (const Column &column : table.columns) {
        if (!column.stored)
            all += ", " + quoted(column.name);
    }
    all += " FROM " + quoted(table.name);
    const TableSchema &schema = schemaOf(table);
    const bool isIndexed = !schema.smallColumns.isEmpty();
    if (isIndexed)
        all += " INDEXED BY " + quoted(schema.indexName());

    const qint64 rows = library.integer("SELECT max(n) FROM " + quoted(table.name));
    const qint64 parts = std::clamp<qint64>(rows / rowsOfPart, 1, mostParts);
    // The index has the order of the ids, which are random.
    const auto before = [&](qint64 part) {
        return isIndexed ? "id < x'" + QByteArray::number(256 * part / parts, 16).rightJustified(2, '0') + '\''
                         : "n < " + QByteArray::number(rows / parts * part);
    };
    QByteArrayList statements;
    for (qint64 part = 0; part < parts; ++part) {
        statements.append(all + " WHERE " + (part > 0 ? "NOT " + before(part) : "true")
            + (part < parts - 1 ? " AND " + before(part + 1) : QByteArray()));
    }
    return statements;
}

static void loadTable(const QString &path, AnyTable &table)
{
    const auto connect = [&] { return connectToLibrary(path, Database::Open::ToRead); };
    std::vector<std::future<std::unique_ptr<AnyTable::Part>>> reading;
    for (const QByteArray &selection : selections(connect(), table)) {
        reading.push_back(std::async(std::launch::async, [&, selection, number = int(reading.size())] {
            const Database database = connect();
            Statement rows = database.prepare(selection);
            return table.read(rows, number);
        }));
    }
    std::vector<std::unique_ptr<AnyTable::Part>> parts;
    for (auto &part : reading)
        parts.push_back(part.get());
    table.load(std::move(parts));
}

void LibraryDatabase::load(Tables &tables)
{
    const QString path = m_workspace.absolute(libraryFile);
    // The check comes first, since damage explains whatever else fails.
    std::vector<std::future<void>> workers;
    workers.push_back(std::async(std::launch::async, [this] { WorkspaceMigration::requireWhole(m_workspace); }));
    for (AnyTable *table : tables.all())
        workers.push_back(std::async(std::launch::async, [&path, table] { loadTable(path, *table); }));
    for (std::future<void> &worker : workers)
        worker.get();
    writeLogAtClose(m_connections->own.database(), true);
}

void LibraryDatabase::write(const std::vector<RowChange> &changes)
{
    if (changes.empty() && m_held.empty())
        return;
    std::vector<RowWrite> writes = m_held;
    std::ranges::move(writesOf(changes), std::back_inserter(writes));
    connections().own.save(std::move(writes));
    m_held.clear();
}

void LibraryDatabase::hold(const std::vector<RowChange> &changes)
{
    for (RowWrite &write : writesOf(changes)) {
        // Of the same fields of one row, such as a job's progress, only the newest values count.
        std::erase_if(
            m_held, [&](const RowWrite &old) { return old.statement == write.statement && old.values[0] == write.values[0]; });
        m_held.push_back(std::move(write));
    }
}

QSet<QString> LibraryDatabase::filesInRows(const Folder &workspace)
{
    const Database database = connectToLibrary(workspace.absolute(libraryFile), Database::Open::ToRead);
    Statement all = database.prepare("SELECT localFilePath, thumbnailFilePath FROM Asset");
    QSet<QString> files;
    while (all.step()) {
        for (const int column : {0, 1}) {
            if (const auto path = normalizedPath(all.text(column)))
                files << *path << withoutCase(*path);
        }
    }
    return files;
}

std::function<void()> LibraryDatabase::sync() const
{
    return [log = m_log] { log->sync(); };
}

static void copyLogOf(const Folder &workspace, EditLog &log, bool beginAnew)
{
    log.requireFiles(); // or SQLite would use the memory of this library for one that has replaced it
    const QString path = workspace.absolute(libraryFile);
    Database library = connectToLibrary(path, Database::Open::ToWrite);
    Database reader = connectToLibrary(path, Database::Open::ToRead);
    // What a failed sync has lost must not get into the database. From here on this connection hears of one, too.
    log.sync();
    renumber(library);
    // SQLite doesn't begin a log anew while somebody reads in it, nor as long as it holds a commit that isn't copied. Of a page
    // that has changed since the reader began it copies nothing, so that comes last.
    if (!beginAnew)
        reader.run("BEGIN; SELECT 1 FROM sqlite_schema");
    library.run("PRAGMA wal_checkpoint(PASSIVE)");
    renumber(library);
}

std::function<void()> LibraryDatabase::checkpoint() const
{
    return [workspace = m_workspace, log = m_log] {
        copyLogOf(workspace, *log, true);
        log->pages = 0;
    };
}

std::function<void()> LibraryDatabase::copyLog() const
{
    return [workspace = m_workspace, log = m_log] { copyLogOf(workspace, *log, false); };
}

std::function<void()> LibraryDatabase::beginLog() const
{
    return [workspace = m_workspace] {
        Database library = connectToLibrary(workspace.absolute(libraryFile), Database::Open::ToWrite);
        renumber(library);
    };
}
