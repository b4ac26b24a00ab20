#include "library/library_database.h"

#include "workspace/schema_migration.h"

#include <QFile>

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>

#include <future>

Database connectToLibrary(const QString &path, Database::Open mode)
{
    Database database(path, mode);
    database.run("PRAGMA busy_timeout = 10000; PRAGMA synchronous = NORMAL; PRAGMA wal_autocheckpoint = 0");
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

LibraryDatabase::LibraryDatabase(const Folder &workspace)
    : m_workspace(workspace)
    , m_file(workspace.info(libraryFile))
    , m_database(connectToLibrary(workspace.absolute(libraryFile), Database::Open::ToWrite))
{
    // Until it is known to be whole, closing must not write a log that a crash has left into it.
    sqlite3_db_config(m_database.handle(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
    m_database.run("PRAGMA journal_mode = WAL");
    sqlite3_wal_hook(
        m_database.handle(),
        [](void *pages, sqlite3 *, const char *, int count) {
            *static_cast<int *>(pages) = count;
            return SQLITE_OK;
        },
        m_logPages.get());
    const QByteArray log = QFile::encodeName(workspace.absolute(libraryFile) + u"-wal"_s);
    m_log = std::make_shared<const Descriptor>(open(log.constData(), O_RDONLY | O_NOFOLLOW | O_CLOEXEC));
    if (!m_log->isOpen())
        throw FileError(u"Couldn’t save the library"_s, errno);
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

static std::vector<std::unique_ptr<Row>> readRows(const QString &path, const AnyTable &table)
{
    QByteArray statement = "SELECT n";
    for (const Column &column : table.columns) {
        if (!column.stored)
            statement += ", " + quoted(column.name);
    }
    statement += " FROM " + quoted(table.name);
    const TableSchema &schema = schemaOf(table);
    if (!schema.smallColumns.isEmpty())
        statement += " INDEXED BY " + quoted(schema.indexName());

    const Database database = connectToLibrary(path, Database::Open::ToRead);
    Statement all = database.prepare(statement);
    RowReader reader(all, 512);
    std::vector<std::unique_ptr<Row>> rows;
    while (all.step()) {
        std::unique_ptr<Row> row = table.newRow();
        row->number = all.integer(0);
        int at = 0;
        for (const Column &column : table.columns)
            column.load(*row, reader, column.stored ? 0 : ++at);
        rows.push_back(std::move(row));
    }
    return rows;
}

void LibraryDatabase::load(Tables &tables)
{
    const QString path = m_workspace.absolute(libraryFile);
    // The check comes first, since damage explains whatever else fails.
    std::vector<std::future<void>> workers;
    workers.push_back(std::async(std::launch::async, [this] { WorkspaceMigration::requireWhole(m_workspace); }));
    for (AnyTable *table : tables.all())
        workers.push_back(std::async(std::launch::async, [&path, table] { table->load(readRows(path, *table)); }));
    for (std::future<void> &worker : workers)
        worker.get();
    sqlite3_db_config(m_database.handle(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 0, nullptr);
}

Statement &LibraryDatabase::prepared(const QByteArray &statement)
{
    auto found = m_statements.find(statement);
    if (found == m_statements.end())
        found = m_statements.emplace(statement, m_database.prepare(statement)).first;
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
    return isStillThere(m_workspace, m_file);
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
    requireNamed(m_workspace, m_file, *m_log);
    saveChanges(m_database, [&] {
        for (const Write &write : m_held)
            run(write);
        forEachWrite(changes, [&](const Write &write) { run(write); });
    });
    m_held.clear();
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

// The first value of each statement is the number of its row.
void LibraryDatabase::forEachWrite(const std::vector<RowChange> &changes, const std::function<void(Write)> &take)
{
    // First what frees ids.
    for (const RowChange &change : changes) {
        if (change.kind == RowChange::Removed)
            take({"DELETE FROM " + quoted(change.table->name) + " WHERE n = ?", {change.row->number}});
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
                std::move(values)});
        } else if (change.kind == RowChange::Changed) {
            for (const auto &[column, old] : change.before) {
                values.push_back(table.columns[column].get(*change.row));
                columns.append(quoted(table.columns[column].name) + " = ?" + QByteArray::number(qint64(values.size())));
            }
            take({"UPDATE " + quoted(table.name) + " SET " + columns.join(", ") + " WHERE n = ?1", std::move(values)});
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
    Statement &select = prepared("SELECT " + quoted(field.name) + " FROM " + quoted(table.name) + " WHERE n = ?");
    select.bind(0, row.number);
    if (!select.step())
        throw PeloraError(u"This item is no longer in the library."_s);
    RowReader reader(select);
    const FieldValue value = field.read(reader, 0);
    select.run(); // to its end, or it keeps the log from being emptied
    return value;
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
    return [workspace = m_workspace, file = m_file, log = m_log] {
        requireNamed(workspace, file, *log);
        if (fdatasync(*log) != 0)
            throw FileError(u"Couldn’t save the library"_s, errno);
    };
}

std::function<void()> LibraryDatabase::checkpoint() const
{
    return [workspace = m_workspace] {
        connectToLibrary(workspace.absolute(libraryFile), Database::Open::ToWrite).run("PRAGMA wal_checkpoint(PASSIVE)");
    };
}
