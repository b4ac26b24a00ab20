#include "library/library_connection.h"

#include "workspace/schema_migration.h"

#include <sqlite3.h>

#include <algorithm>

void writeLogAtClose(const Database &library, bool write)
{
    sqlite3_db_config(library.handle(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, int(!write), nullptr);
}

Database connectToLibrary(const QString &path, Database::Open mode)
{
    Database database(path, mode);
    database.run("PRAGMA busy_timeout = 60000; PRAGMA synchronous = NORMAL; PRAGMA wal_autocheckpoint = 0");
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

QByteArray quoted(const QByteArray &name)
{
    return '"' + name + '"';
}

const TableSchema &schemaOf(const AnyTable &table)
{
    const auto &all = librarySchema();
    return *std::find_if(all.begin(), all.end(), [&](const TableSchema &schema) { return schema.name == table.name; });
}

std::vector<RowWrite> writesOf(const std::vector<RowChange> &changes)
{
    std::vector<RowWrite> writes;
    writes.reserve(changes.size());
    // First what frees ids.
    for (const RowChange &change : changes) {
        if (change.kind == RowChange::Removed)
            writes.push_back({"DELETE FROM " + quoted(change.table->name) + " WHERE n = ?1", {change.row->number},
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
            writes.push_back({"INSERT INTO " + quoted(table.name) + " (n, " + columns.join(", ") + ") VALUES (?"
                    + QByteArray(", ?").repeated(columns.size()) + ')',
                std::move(values), table.idOf(*change.row)});
        } else if (change.kind == RowChange::Changed) {
            for (const auto &[column, old] : change.before) {
                values.push_back(table.columns[column].get(*change.row));
                columns.append(quoted(table.columns[column].name) + " = ?" + QByteArray::number(qint64(values.size())));
            }
            writes.push_back({"UPDATE " + quoted(table.name) + " SET " + columns.join(", ") + " WHERE n = ?1", std::move(values),
                table.idOf(*change.row)});
        }
    }
    return writes;
}

LibraryConnection::LibraryConnection(const Folder &workspace, const std::shared_ptr<EditLog> &log)
    : m_log(log)
    , m_database(connectToLibrary(workspace.absolute(libraryFile), Database::Open::ToWrite))
{
    m_database.run("PRAGMA journal_mode = WAL");
    sqlite3_wal_hook(
        m_database.handle(),
        [](void *log, sqlite3 *, const char *, int pages) {
            static_cast<EditLog *>(log)->pages = pages;
            return SQLITE_OK;
        },
        m_log.get());
}

void LibraryConnection::save(std::vector<RowWrite> writes)
{
    try {
        m_log->requireFiles();
        run(writes);
    } catch (const PeloraError &) {
        m_log->requireDisk();
        throw;
    }
    m_log->add(std::move(writes));
}

void LibraryConnection::run(const std::vector<RowWrite> &writes)
{
    saveChanges(m_database, [&] {
        for (const RowWrite &write : writes) {
            Statement &statement = prepared(write.statement);
            int at = 0;
            for (const FieldValue &value : write.values)
                bindValue(statement, at++, value);
            statement.run();
        }
    });
}

Statement &LibraryConnection::prepared(const QByteArray &statement)
{
    auto found = m_statements.find(statement);
    if (found == m_statements.end())
        found = m_statements.emplace(statement, m_database.prepare(statement)).first;
    return found->second;
}

FieldValue LibraryConnection::readStored(const AnyTable &table, const Row &row, int column)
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
        m_log->requireDisk();
        throw;
    }
}

std::vector<std::pair<int, FieldValue>> LibraryConnection::derived(const AnyTable &table, const FieldValue &json)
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
