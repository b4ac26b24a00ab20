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

// The disk of a workspace was unplugged, or fails.
class DiskGone : public PeloraError {
public:
    DiskGone();
};

// The SQL side of a library: its whole tables at opening, then single rows.
//
// An unplugged disk takes the database with it. Whatever may not have reached it by then is held, like edits that couldn't be
// saved, until reconnect(). Until then every operation that needs the database throws DiskGone.
class LibraryDatabase {
public:
    // Connects to a library that WorkspaceMigration has prepared.
    explicit LibraryDatabase(const Folder &workspace);

    void load(Tables &tables); // refuses a damaged library; nothing may be written before this has returned
    bool isInPlace() const;    // false when the database's file was deleted or replaced, or its disk unplugged; for any thread
    void write(const std::vector<RowChange> &changes); // saves the held changes and then these, all or nothing
    void hold(const std::vector<RowChange> &changes);  // keeps the rows' present values for the next write()
    bool holdsChanges() const { return !m_held.empty(); }
    FieldValue readStored(const AnyTable &table, const Row &row, int column);
    // The fields that come out of a row's JSON, by column.
    std::vector<std::pair<int, FieldValue>> derived(const AnyTable &table, const FieldValue &json);

    // After a failure: disconnects if it is the disk that is gone, and throws DiskGone then.
    void requireDisk();
    bool isConnected() const { return m_connection || m_handedOver; }
    std::function<void()> onDiskGone;
    struct Connection;
    static std::shared_ptr<Connection> connect(const Folder &workspace); // for workers
    void reconnect(const std::shared_ptr<Connection> &connection);
    void disconnect();
    // The same for a library that another process has changed meanwhile, so that memory is out of date. What is held of rows that
    // are still there is saved, and nothing else ever again.
    void handOver(const std::shared_ptr<Connection> &connection);

    // The files and thumbnails that saved rows name, as normalizedPath()s. For workers.
    static QSet<QString> filesInRows(const Folder &workspace);

    // Work that a worker may do at any time: sync() puts the saved edits on the disk, checkpoint() moves the log into the
    // database.
    std::function<void()> sync() const;
    std::function<void()> checkpoint() const;
    int logPages() const; // the log's length since the last whole checkpoint

private:
    struct Write {
        QByteArray statement;
        std::vector<FieldValue> values; // the first is the number of the row
        QUuid row;
    };
    struct Log;
    Connection &connection();
    Statement &prepared(const QByteArray &statement);
    static void forEachWrite(const std::vector<RowChange> &changes, const std::function<void(Write)> &take);
    void run(const Write &write);

    const Folder m_workspace;
    const std::shared_ptr<Log> m_log; // what sync() needs to know
    std::shared_ptr<Connection> m_connection;
    std::vector<Write> m_held;
    bool m_handedOver = false;
};
