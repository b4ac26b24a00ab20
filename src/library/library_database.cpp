#include "library/library_database.h"

#include "workspace/schema_migration.h"

#include <QFile>
#include <QScopeGuard>

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <future>
#include <mutex>

// The last connection that closes writes the log into the database, and deletes the file that has the log's name by then. Only
// that of an open library may, and only as long as it knows its database to be whole and its disk to be there.
static void writeLogAtClose(const Database &library, bool write)
{
    sqlite3_db_config(library.handle(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, int(!write), nullptr);
}

Database connectToLibrary(const QString &path, Database::Open mode)
{
    Database database(path, mode);
    database.run("PRAGMA busy_timeout = 10000; PRAGMA synchronous = NORMAL; PRAGMA wal_autocheckpoint = 0");
    writeLogAtClose(database, false);
    return database;
}

void saveChanges(Database &library, const std::function<void()> &changes)
{
    try {
        library.transaction(changes);
    } catch (const DatabaseError &error) {
        if ((error.code & 0xff) == SQLITE_FULL)
            throw PeloraError(u"The disk is full. Free some space and try again."_s);
        throw PeloraError(u"This change couldn’t be saved: %1."_s.arg(error.message()));
    }
}

DiskGone::DiskGone()
    : PeloraError(u"The disk of this workspace can’t be reached. The workspace opens again as soon as the disk is back."_s)
{
}

struct LibraryDatabase::Connection {
    explicit Connection(const Folder &workspace);

    const std::optional<FileInfo> file; // the database file that is open, whatever comes to bear its name
    Database database;
    std::map<QByteArray, Statement> statements;
    std::shared_ptr<const Descriptor> log;
    int logPages = 0;
};

LibraryDatabase::Connection::Connection(const Folder &workspace)
    : file(workspace.info(libraryFile))
    , database(connectToLibrary(workspace.absolute(libraryFile), Database::Open::ToWrite))
{
    database.run("PRAGMA journal_mode = WAL");
    sqlite3_wal_hook(
        database.handle(),
        [](void *pages, sqlite3 *, const char *, int count) {
            *static_cast<int *>(pages) = count;
            return SQLITE_OK;
        },
        &logPages);
    const QByteArray name = QFile::encodeName(workspace.absolute(libraryFile) + u"-wal"_s);
    log = std::make_shared<const Descriptor>(open(name.constData(), O_RDONLY | O_NOFOLLOW | O_CLOEXEC));
    if (!log->isOpen())
        throw FileError(u"Couldn’t save the library"_s, errno);
}

struct LibraryDatabase::Log {
    struct State {
        std::optional<FileInfo> library;
        std::shared_ptr<const Descriptor> file; // null while the disk is gone
        quint64 writes = 0;                     // how many there have been
    };
    State now()
    {
        const std::scoped_lock lock(m_mutex);
        return m_now;
    }
    void open(const Connection &connection)
    {
        const std::scoped_lock lock(m_mutex);
        m_now.library = connection.file;
        m_now.file = connection.log;
    }
    void add(std::vector<Write> writes)
    {
        const std::scoped_lock lock(m_mutex);
        m_now.writes += writes.size();
        m_unsynced.insert(m_unsynced.end(), std::move_iterator(writes.begin()), std::move_iterator(writes.end()));
    }
    // The first writes, up to this number, have reached the disk.
    void forget(quint64 synced)
    {
        std::vector<Write> rest; // what it gets is freed without the lock
        const std::scoped_lock lock(m_mutex);
        const quint64 left = std::min<quint64>(m_now.writes - synced, m_unsynced.size());
        rest.assign(std::move_iterator(m_unsynced.end() - qsizetype(left)), std::move_iterator(m_unsynced.end()));
        m_unsynced.swap(rest);
    }
    // Returns what the disk may have lost.
    std::vector<Write> close()
    {
        const std::scoped_lock lock(m_mutex);
        m_now.library.reset();
        m_now.file.reset();
        return std::exchange(m_unsynced, {});
    }

private:
    std::mutex m_mutex;
    State m_now;
    std::vector<Write> m_unsynced;
};

LibraryDatabase::LibraryDatabase(const Folder &workspace)
    : m_workspace(workspace)
    , m_log(std::make_shared<Log>())
{
    reconnect(std::make_shared<Connection>(workspace));
}

std::shared_ptr<LibraryDatabase::Connection> LibraryDatabase::connect(const Folder &workspace)
{
    WorkspaceMigration::requireWhole(workspace);
    const auto connection = std::make_shared<Connection>(workspace);
    // A disk that failed for a moment may lack a part of the log that the system believes to be there.
    connection->database.run("PRAGMA wal_checkpoint(TRUNCATE)");
    workspace.sync(u".pelora"_s);
    writeLogAtClose(connection->database, true);
    return connection;
}

void LibraryDatabase::reconnect(const std::shared_ptr<Connection> &connection)
{
    m_connection = connection;
    m_log->open(*connection);
}

void LibraryDatabase::handOver(const std::shared_ptr<Connection> &connection)
{
    m_connection = connection;
    const auto leave = qScopeGuard([&] { m_connection.reset(); });
    saveChanges(connection->database, [&] {
        for (Write write : m_held) {
            if (!write.statement.startsWith("UPDATE"))
                continue;
            write.statement.replace("WHERE n = ?1", "WHERE id = ?1");
            write.values[0] = write.row;
            run(write);
        }
    });
    m_held.clear();
    m_handedOver = true;
}

void LibraryDatabase::disconnect()
{
    if (!m_connection)
        return;
    writeLogAtClose(m_connection->database, false);
    m_connection.reset();
    // The disk may have them all the same, and each can be written twice.
    std::vector<Write> held = m_log->close();
    for (Write &write : held)
        write.statement.replace("INSERT INTO", "INSERT OR IGNORE INTO");
    held.insert(held.end(), std::move_iterator(m_held.begin()), std::move_iterator(m_held.end()));
    m_held = std::move(held);
}

void LibraryDatabase::requireDisk()
{
    static constexpr int gone[] = {EIO, EROFS, ENXIO, ENODEV, ENOMEDIUM, ESTALE, ENOTCONN, ETIMEDOUT, EHOSTDOWN, EHOSTUNREACH};
    if (m_connection && std::ranges::find(gone, m_workspace.writingError(u".pelora"_s)) != std::end(gone)) {
        disconnect();
        if (onDiskGone)
            onDiskGone();
    }
    connection();
}

LibraryDatabase::Connection &LibraryDatabase::connection()
{
    if (m_handedOver)
        throw PeloraError(u"This workspace was changed elsewhere while its disk was away. Open it again to go on."_s);
    if (!m_connection)
        throw DiskGone();
    return *m_connection;
}

int LibraryDatabase::logPages() const
{
    return m_connection ? m_connection->logPages : 0;
}

static QByteArray quoted(const QByteArray &name)
{
    return '"' + name + '"';
}

static const TableSchema &schemaOf(const AnyTable &table)
{
    const auto &all = librarySchema();
    return *std::find_if(all.begin(), all.end(), [&](const TableSchema &schema) { return schema.name == table.name; });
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
    writeLogAtClose(m_connection->database, true);
}

Statement &LibraryDatabase::prepared(const QByteArray &statement)
{
    Connection &open = connection();
    auto found = open.statements.find(statement);
    if (found == open.statements.end())
        found = open.statements.emplace(statement, open.database.prepare(statement)).first;
    return found->second;
}

static bool isStillThere(const Folder &workspace, const std::optional<FileInfo> &opened)
{
    try {
        const auto file = workspace.info(libraryFile);
        return file && opened && file->device == opened->device && file->inode == opened->inode;
    } catch (const PeloraError &) {
        return false;
    }
}

bool LibraryDatabase::isInPlace() const
{
    return isStillThere(m_workspace, m_log->now().library);
}

// SQLite would go on writing into files that nobody finds again.
static void requireNamed(const Folder &workspace, const std::optional<FileInfo> &file, const Descriptor &log)
{
    struct stat status;
    if (fstat(log, &status) != 0 || status.st_nlink == 0)
        throw PeloraError(u"The folder of this workspace is gone, so nothing can be saved in it."_s);
    if (!isStillThere(workspace, file))
        throw PeloraError(u"The library of this workspace was removed or replaced, so nothing can be saved in it."_s);
}

void LibraryDatabase::write(const std::vector<RowChange> &changes)
{
    if (changes.empty() && m_held.empty())
        return;
    std::vector<Write> writes;
    forEachWrite(changes, [&](Write write) { writes.push_back(std::move(write)); });
    try {
        Connection &open = connection();
        requireNamed(m_workspace, open.file, *open.log);
        saveChanges(open.database, [&] {
            for (const std::vector<Write> *all : {&m_held, &writes}) {
                for (const Write &write : *all)
                    run(write);
            }
        });
    } catch (const PeloraError &) {
        requireDisk();
        throw;
    }
    m_log->add(std::exchange(m_held, {}));
    m_log->add(std::move(writes));
}

void LibraryDatabase::hold(const std::vector<RowChange> &changes)
{
    forEachWrite(changes, [&](Write write) {
        // Of the same fields of one row, such as a job's progress, only the newest values count.
        std::erase_if(
            m_held, [&](const Write &old) { return old.statement == write.statement && old.values[0] == write.values[0]; });
        m_held.push_back(std::move(write));
    });
}

void LibraryDatabase::forEachWrite(const std::vector<RowChange> &changes, const std::function<void(Write)> &take)
{
    // First what frees ids.
    for (const RowChange &change : changes) {
        if (change.kind == RowChange::Removed)
            take({"DELETE FROM " + quoted(change.table->name) + " WHERE n = ?1", {change.row->number},
                change.table->idOf(*change.row)});
    }
    for (const RowChange &change : changes) {
        const AnyTable &table = *change.table;
        std::vector<FieldValue> values{change.row->number};
        QByteArrayList columns;
        if (change.kind == RowChange::Inserted) {
            for (const Column &column : table.columns) {
                values.push_back(column.get(*change.row));
                columns.append(quoted(column.name));
            }
            take({"INSERT INTO " + quoted(table.name) + " (n, " + columns.join(", ") + ") VALUES (?"
                    + QByteArray(", ?").repeated(columns.size()) + ')',
                std::move(values), table.idOf(*change.row)});
        } else if (change.kind == RowChange::Changed) {
            for (const auto &[column, old] : change.before) {
                values.push_back(table.columns[column].get(*change.row));
                columns.append(quoted(table.columns[column].name) + " = ?" + QByteArray::number(qint64(values.size())));
            }
            take({"UPDATE " + quoted(table.name) + " SET " + columns.join(", ") + " WHERE n = ?1", std::move(values),
                table.idOf(*change.row)});
        }
    }
}

void LibraryDatabase::run(const Write &write)
{
    Statement &statement = prepared(write.statement);
    int at = 0;
    for (const FieldValue &value : write.values)
        bindValue(statement, at++, value);
    statement.run();
}

FieldValue LibraryDatabase::readStored(const AnyTable &table, const Row &row, int column)
{
    const Column &field = table.columns[column];
    try {
        Statement &select = prepared("SELECT " + quoted(field.name) + " FROM " + quoted(table.name) + " WHERE n = ?");
        select.bind(0, row.number);
        if (!select.step())
            throw PeloraError(u"This item is no longer in the library."_s);
        RowReader reader(select);
        const FieldValue value = field.read(reader, 0);
        select.run(); // to its end, or it keeps the log from being emptied
        return value;
    } catch (const DatabaseError &) {
        requireDisk();
        throw;
    }
}

std::vector<std::pair<int, FieldValue>> LibraryDatabase::derived(const AnyTable &table, const FieldValue &json)
{
    const auto &columns = schemaOf(table).columns;
    QByteArrayList expressions;
    for (const ColumnSchema &column : columns) {
        if (!column.expression.isEmpty())
            expressions.append(column.expression);
    }
    Statement &select = prepared(
        "SELECT " + expressions.join(", ") + " FROM (SELECT ? AS " + quoted(table.columns[table.derivedFrom].name) + ')');
    bindValue(select, 0, json);
    select.step();
    std::vector<std::pair<int, FieldValue>> values;
    RowReader reader(select);
    for (std::size_t column = 0; column < table.columns.size(); ++column) {
        if (table.columns[column].derived)
            values.emplace_back(int(column), table.columns[column].read(reader, int(values.size())));
    }
    select.run();
    return values;
}

QSet<QString> LibraryDatabase::filesInRows(const Folder &workspace)
{
    const Database database = connectToLibrary(workspace.absolute(libraryFile), Database::Open::ToRead);
    Statement all = database.prepare("SELECT localFilePath, thumbnailFilePath FROM Asset");
    QSet<QString> files;
    while (all.step()) {
        for (const int column : {0, 1}) {
            if (const auto path = normalizedPath(all.text(column)))
                files.insert(*path);
        }
    }
    return files;
}

std::function<void()> LibraryDatabase::sync() const
{
    return [workspace = m_workspace, log = m_log] {
        const Log::State now = log->now();
        if (!now.file)
            throw DiskGone();
        requireNamed(workspace, now.library, *now.file);
        // A disk that goes at this very moment may let the first call succeed all the same. Reading tells.
        char byte = 0;
        if (fdatasync(*now.file) != 0 || pread(*now.file, &byte, 1, 0) < 0)
            throw FileError(u"Couldn’t save the library"_s, errno);
        log->forget(now.writes);
    };
}

std::function<void()> LibraryDatabase::checkpoint() const
{
    return [workspace = m_workspace] {
        connectToLibrary(workspace.absolute(libraryFile), Database::Open::ToWrite).run("PRAGMA wal_checkpoint(PASSIVE)");
    };
}
