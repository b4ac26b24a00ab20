/*
 * Checks that a snapshot of a SQLite database in use is one consistent state, and that a failed
 * one leaves nothing behind. Each transaction moves one coin from one row to the other, so a sum
 * other than 1,000,000 would betray a copy that mixes two moments. The tests take snapshots beside
 * a writing thread, after a writer was killed, and in conditions where the copy must fail.
 */
#include "base/database.h"
#include "support/faults.h"
#include "workspace/database_snapshot.h"
#include "workspace/workspace_files.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <thread>

namespace {

const QString store = u".pelora/library.store"_s;

class Snapshot : public testing::Test {
protected:
    static Database create(const Folder &folder)
    {
        Database database(folder.absolute(store), Database::Open::New);
        // The write-ahead log lets a reader work while another connection writes. The two million
        // random bytes make the copy take longer, which gives writers time to get in between, and
        // make it too big for the small disk in the last test.
        database.run("PRAGMA journal_mode = WAL; CREATE TABLE Coins (hand, count);"
                     "INSERT INTO Coins VALUES ('left', 1000000), ('right', 0);"
                     "CREATE TABLE Ballast (x); INSERT INTO Ballast VALUES (randomblob(2000000))");
        return database;
    }

    // Every committed state holds a million coins.
    static void passCoins(Database &database)
    {
        // Between the two updates the sum is 999,999. Both stand in one transaction, so no other
        // connection may see that.
        database.run("BEGIN IMMEDIATE; UPDATE Coins SET count = count - 1 WHERE hand = 'left';"
                     "UPDATE Coins SET count = count + 1 WHERE hand = 'right'; COMMIT");
    }

    // Returns an empty string on success. A failure must leave the destination empty, so it has to
    // be empty beforehand as well.
    static QString messageFor(const Folder &workspace, const Folder &destination)
    {
        try {
            snapshotDatabase(workspace, destination, u"failed/library.store"_s);
            return {};
        } catch (const PeloraError &error) {
            EXPECT_TRUE(destination.names({}).isEmpty());
            return error.message();
        }
    }

    QTemporaryDir m_temporary;
    Folder workspace = WorkspaceFiles::prepare(m_temporary.filePath(u"Pelora"_s)).root;
    Folder backups{m_temporary.filePath(u"Backups"_s), true};
};

} // namespace

TEST_F(Snapshot, HoldsOneMomentWhileOthersWrite)
{
    Database open = create(workspace);
    // The thread is declared after the open connection, so it is stopped and joined before that
    // connection closes.
    std::jthread writer([&](std::stop_token stop) {
        Database database(workspace.absolute(store), Database::Open::ToWrite);
        while (!stop.stop_requested())
            passCoins(database);
    });
    qint64 passed = -1;
    for (int i = 0; i < 20; ++i) {
        const QString path = u"%1/.pelora/library.store"_s.arg(i);
        snapshotDatabase(workspace, backups, path);
        // A single file in the folder shows that the snapshot needs no log or journal beside it.
        EXPECT_EQ(backups.names(path.section(u'/', 0, -2)).size(), 1);
        const Database copy(backups.absolute(path), Database::Open::ToRead);
        EXPECT_EQ(copy.integer("SELECT sum(count) FROM Coins"), 1'000'000);
        const qint64 now = copy.integer("SELECT count FROM Coins WHERE hand = 'right'");
        // Two snapshots may catch the same state, but a later one must not be older. The check
        // after the loop proves that the writer did move coins meanwhile.
        EXPECT_GE(now, passed);
        passed = now;
    }
    EXPECT_GT(passed, 0);
    EXPECT_EQ(backups.names({}).size(), 20);
}

TEST_F(Snapshot, HoldsWhatAKilledProcessHadCommitted)
{
    // The returned connection closes at once, so the child below is the only writer.
    create(workspace);
    for (int i = 0; i < 10; ++i) {
        ChildProcess writer([&] {
            Database database(workspace.absolute(store), Database::Open::ToWrite);
            for (;;)
                passCoins(database);
        });
        // The wait grows from 5,000 to 20,300 microseconds over the ten rounds, so the kill hits
        // the writer at different points.
        usleep(useconds_t(5000 + 1700 * i));
        writer.kill();
        const QString path = QString::number(i);
        snapshotDatabase(workspace, backups, path);
        EXPECT_EQ(Database(backups.absolute(path), Database::Open::ToRead).integer("SELECT sum(count) FROM Coins"), 1'000'000);
    }
}

TEST_F(Snapshot, FailuresSayWhyAndLeaveNothing)
{
    EXPECT_TRUE(messageFor(workspace, backups).startsWith(u"Cannot open the workspace database for backup: "_s));
    // SQLite doesn't read the header when it opens a file, so this one fails only during the copy
    // and gives the other message.
    workspace.write(store, QByteArray(10'000, 'x'));
    EXPECT_TRUE(messageFor(workspace, backups).startsWith(u"Cannot snapshot the workspace database: "_s));

    workspace.remove(store);
    Database database = create(workspace);
    // With a log, the snapshot could read past the writer. In this journal mode an exclusive lock
    // shuts readers out too.
    database.run("PRAGMA journal_mode = DELETE; BEGIN EXCLUSIVE");
    EXPECT_EQ(messageFor(workspace, backups), u"The workspace is busy. Backup was not completed."_s);
    database.run("COMMIT");

    backups.write(u"good"_s, "older copy");
    EXPECT_THROW(snapshotDatabase(workspace, backups, u"good"_s), PeloraError);
    EXPECT_EQ(backups.read(u"good"_s), "older copy");
}

TEST_F(Snapshot, AFullDiskLeavesNothing)
{
    create(workspace);
    ChildProcess other([&] {
        // The limit of 1,048,576 bytes is below the size of the ballast, so the copy can't be
        // completed. It is set in a child process to keep it away from the other tests.
        limitDisk(backups.path(), 1 << 20);
        EXPECT_TRUE(messageFor(workspace, Folder(backups.path())).startsWith(u"Cannot snapshot the workspace database: "_s));
    });
    EXPECT_TRUE(other.succeeded());
}
