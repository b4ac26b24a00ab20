#pragma once

#include "base/database.h"
#include "library/any_table.h"
#include "library/edit_log.h"
#include "workspace/schema.h"

#include <map>

// A connection through which edits don't wait for the disk: whoever must be sure of them waits for EditLog::sync(), and
// checkpoints run on a worker. It waits for other connections of this process, which may hold a lock while a slow disk syncs.
Database connectToLibrary(const QString &path, Database::Open mode);
// The last connection that closes writes SQLite's log into the database, and deletes the file that has the log's name by then.
// Only that of an open library may, and only as long as it knows its database to be whole and its disk to be there.
void writeLogAtClose(const Database &library, bool write);
// A transaction whose failure tells the user in a sentence.
void saveChanges(Database &library, const std::function<void()> &changes);

QByteArray quoted(const QByteArray &name);
const TableSchema &schemaOf(const AnyTable &table);
std::vector<RowWrite> writesOf(const std::vector<RowChange> &changes);

// Reads and saves rows of an open library, for one thread at a time.
class LibraryConnection {
public:
    LibraryConnection(const Folder &workspace, const std::shared_ptr<EditLog> &log);

    void save(std::vector<RowWrite> writes);       // all or nothing
    void run(const std::vector<RowWrite> &writes); // the same while the log is closed, and without an entry there
    FieldValue readStored(const AnyTable &table, const Row &row, int column);
    // The fields that come out of a row's JSON, by column.
    std::vector<std::pair<int, FieldValue>> derived(const AnyTable &table, const FieldValue &json);

    Database &database() { return m_database; }

private:
    Statement &prepared(const QByteArray &statement);

    const std::shared_ptr<EditLog> m_log;
    Database m_database;
    std::map<QByteArray, Statement> m_statements;
};
