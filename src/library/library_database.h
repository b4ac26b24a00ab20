#pragma once

#include "library/library_connection.h"
#include "library/library_tables.h"

// The SQL side of a library: its whole tables at opening, then single rows.
//
// An unplugged disk takes the database with it, and so does one that fails to save what it had taken. Until reconnect() every
// operation that needs the database throws DiskGone. What may not have reached the disk by then is saved once more, and edits
// that couldn't be saved are held.
class LibraryDatabase {
public:
    // Connects to a library that WorkspaceMigration has prepared.
    explicit LibraryDatabase(const Folder &workspace);
    ~LibraryDatabase();

    void load(Tables &tables); // refuses a damaged library; nothing may be written before this has returned
    // False when the database's file was deleted or replaced, or its disk unplugged. For any thread.
    bool isInPlace() const { return m_log->isInPlace(); }
    bool isReplaced() const { return m_log->isReplaced(); }
    // Leaves no file that this one uses to the library that is opened in its place. Until it is closed it may still be read.
    void giveWay() const;
    void write(const std::vector<RowChange> &changes); // saves the held changes and then these, all or nothing
    void hold(const std::vector<RowChange> &changes);  // keeps the rows' present values for the next write()
    bool holdsChanges() const;                         // also true while the disk is gone, and may lack what was saved
    FieldValue readStored(const AnyTable &table, const Row &row, int column)
    {
        return connections().own.readStored(table, row, column);
    }
    auto derived(const AnyTable &table, const FieldValue &json) { return connections().own.derived(table, json); }
    // For a worker that saves a large edit while the main thread goes on reading. It lasts until disconnect().
    LibraryConnection &forWorker() { return connections().forWorker; }

    // After a failure: throws DiskGone if it is the disk that is gone.
    void requireDisk();
    bool isConnected() const;
    void onDiskGone(std::function<void(const QString &message)> tell) { m_log->onClosed(std::move(tell)); } // on any thread

    // All connections come and go together. Once the disk is gone, disconnect() drops them. A worker then connects again, which
    // saves once more what the disk may lack, and reconnect() goes on with the result.
    void disconnect();
    struct Connections {
        Connections(const Folder &workspace, const std::shared_ptr<EditLog> &log);

        EditLog::Files files;
        LibraryConnection own;
        LibraryConnection forWorker;
    };
    std::shared_ptr<Connections> connect(const Folder &workspace, bool changedElsewhere) const;
    void reconnect(const std::shared_ptr<Connections> &connections);
    // The same for a library that another process has changed meanwhile, so that memory is out of date. What is held of rows that
    // are still there is saved, and nothing else ever again.
    void handOver(const std::shared_ptr<Connections> &connections);

    // The files and thumbnails that saved rows name: normalizedPath()s, each also withoutCase(). For workers.
    static QSet<QString> filesInRows(const Folder &workspace);

    // Work that a worker may do at any time: sync() puts the saved edits on the disk, checkpoint() moves SQLite's log into the
    // database. The first commit to an empty log waits for the disk, so beginLog() makes one that changes nothing.
    std::function<void()> sync() const;
    std::function<void()> checkpoint() const; // begins the log anew, too
    // Puts the log into the database, and goes on with it. What syncs a folder may bring the log first, and then it still fits.
    std::function<void()> copyLog() const;
    std::function<void()> beginLog() const;
    int logPages() const { return m_log->pages; } // the log's length since the last whole checkpoint

private:
    Connections &connections();

    const Folder m_workspace;
    const std::shared_ptr<EditLog> m_log;
    std::shared_ptr<Connections> m_connections;
    std::vector<RowWrite> m_held;
    bool m_handedOver = false;
};
