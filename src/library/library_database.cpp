#include "library/library_database.h"

#include "base/files.h"
#include "workspace/schema.h"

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
            throw PeloraError(QStringLiteral("The disk is full. Free some space and try again."));
        throw PeloraError(QStringLiteral("This change couldn’t be saved: %1.").arg(error.message()));
    }
}

LibraryDatabase::LibraryDatabase(const QString &path)
    : m_path(path)
    , m_database(connectToLibrary(path, Database::Open::ToWrite))
{
    m_database.run("PRAGMA journal_mode = WAL");
    sqlite3_wal_hook(
        m_database.handle(),
        [](void *pages, sqlite3 *, const char *, int count) {
            *static_cast<int *>(pages) = count;
            return SQLITE_OK;
        },
        m_logPages.get());
    const QByteArray log = QFile::encodeName(path + QStringLiteral("-wal"));
    m_log = std::make_shared<const Descriptor>(open(log.constData(), O_RDONLY | O_NOFOLLOW | O_CLOEXEC));
    if (!m_log->isOpen())
        throw FileError(QStringLiteral("Couldn’t save the library"), errno);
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

void LibraryDatabase::load(Tables &tables) const
{
    std::vector<std::future<void>> workers;
    for (AnyTable *table : tables.all())
        workers.push_back(std::async(std::launch::async, [this, table] { table->load(readRows(m_path, *table)); }));
    for (std::future<void> &worker : workers)
        worker.get();
}

Statement &LibraryDatabase::prepared(const QByteArray &statement)
{
    auto found = m_statements.find(statement);
    if (found == m_statements.end())
        found = m_statements.emplace(statement, m_database.prepare(statement)).first;
    return found->second;
}

void LibraryDatabase::write(const std::vector<RowChange> &changes)
{
    // SQLite would go on writing into files that nobody finds again.
    struct stat log;
    if (fstat(*m_log, &log) != 0 || log.st_nlink == 0)
        throw PeloraError(QStringLiteral("The folder of this workspace is gone, so nothing can be saved in it."));
    saveChanges(m_database, [&] { writeRows(changes); });
}

void LibraryDatabase::writeRows(const std::vector<RowChange> &changes)
{
    // First what frees ids.
    for (const RowChange &change : changes) {
        if (change.kind == RowChange::Removed) {
            Statement &remove = prepared("DELETE FROM " + quoted(change.table->name) + " WHERE n = ?");
            remove.bind(0, change.row->number);
            remove.run();
        }
    }
    for (const RowChange &change : changes) {
        if (change.kind == RowChange::Inserted) {
            insert(*change.table, *change.row);
        } else if (change.kind == RowChange::Changed) {
            std::vector<int> columns;
            for (const auto &[column, old] : change.before)
                columns.push_back(column);
            update(*change.table, *change.row, columns);
        }
    }
}

void LibraryDatabase::insert(const AnyTable &table, const Row &row)
{
    QByteArray columns = "n";
    QByteArray values = "?";
    for (const Column &column : table.columns) {
        columns += ", " + quoted(column.name);
        values += ", ?";
    }
    Statement &insert = prepared("INSERT INTO " + quoted(table.name) + " (" + columns + ") VALUES (" + values + ')');
    insert.bind(0, row.number);
    int at = 0;
    for (const Column &column : table.columns)
        bindValue(insert, ++at, column.get(row));
    insert.run();
}

void LibraryDatabase::update(const AnyTable &table, const Row &row, const std::vector<int> &columns)
{
    QByteArrayList assignments;
    for (const int column : columns)
        assignments.append(quoted(table.columns[column].name) + " = ?");
    Statement &update = prepared("UPDATE " + quoted(table.name) + " SET " + assignments.join(", ") + " WHERE n = ?");
    int at = 0;
    for (const int column : columns)
        bindValue(update, at++, table.columns[column].get(row));
    update.bind(at, row.number);
    update.run();
}

FieldValue LibraryDatabase::readStored(const AnyTable &table, const Row &row, int column)
{
    const Column &field = table.columns[column];
    Statement &select = prepared("SELECT " + quoted(field.name) + " FROM " + quoted(table.name) + " WHERE n = ?");
    select.bind(0, row.number);
    if (!select.step())
        throw PeloraError(QStringLiteral("This item is no longer in the library."));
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

std::function<void()> LibraryDatabase::sync() const
{
    return [log = m_log] {
        if (fdatasync(*log) != 0)
            throw FileError(QStringLiteral("Couldn’t save the library"), errno);
    };
}

std::function<void()> LibraryDatabase::checkpoint() const
{
    return [path = m_path] { connectToLibrary(path, Database::Open::ToWrite).run("PRAGMA wal_checkpoint(PASSIVE)"); };
}
