#pragma once

#include "base/database.h"
#include "base/descriptor.h"
#include "base/files.h"
#include "library/library_tables.h"

#include <functional>
#include <map>

// A connection through which edits don't wait for the disk: whoever must be sure of them waits for sync(), and checkpoints run
// on a worker. It waits for other connections of this process, which hold locks for a moment.
Database connectToLibrary(const QString &path, Database::Open mode);
// A transaction whose failure tells the user in a sentence.
void saveChanges(Database &library, const std::function<void()> &changes);

// The SQL side of a library: its whole tables at opening, then single rows.
class LibraryDatabase {
public:
    // Connects to a library that WorkspaceMigration has prepared.
    explicit LibraryDatabase(const Folder &workspace);

    void load(Tables &tables); // refuses a damaged library; nothing may be written before this has returned
    bool isInPlace() const;    // false when the database's file was deleted or replaced, or its disk unplugged
    void write(const std::vector<RowChange> &changes); // saves the held changes and then these, all or nothing
    void hold(const std::vector<RowChange> &changes);  // keeps the rows' present values for the next write()
    bool holdsChanges() const { return !m_held.empty(); }
    FieldValue readStored(const AnyTable &table, const Row &row, int column);
    // The fields that come out of a row's JSON, by column.
    std::vector<std::pair<int, FieldValue>> derived(const AnyTable &table, const FieldValue &json);

    // The files and thumbnails that saved rows name, as normalizedPath()s. For workers.
    static QSet<QString> filesInRows(const Folder &workspace);

    // Work that a worker may do at any time: sync() puts the saved edits on the disk, checkpoint() moves the log into the
    // database.
    std::function<void()> sync() const;
    std::function<void()> checkpoint() const;
    int logPages() const { return *m_logPages; } // the log's length since the last whole checkpoint

private:
    Statement &prepared(const QByteArray &statement);
    struct Write {
        QByteArray statement;
        std::vector<FieldValue> values;
    };
    static void forEachWrite(const std::vector<RowChange> &changes, const std::function<void(Write)> &take);
    void run(const Write &write);

    const Folder m_workspace;
    const std::optional<FileInfo> m_file; // the database file that is open, whatever comes to bear its name
    std::unique_ptr<int> m_logPages = std::make_unique<int>(0);
    Database m_database;
    std::map<QByteArray, Statement> m_statements;
    std::shared_ptr<const Descriptor> m_log;
    std::vector<Write> m_held;
};
