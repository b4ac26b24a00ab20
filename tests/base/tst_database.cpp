/*
 * Checks the SQLite wrapper in temporary files: values come back as they were bound, and damage is
 * reported as a DatabaseError or by faults(). A database from elsewhere must not run its triggers,
 * attach other files or get a file deleted through its journal. To play the stranger, the tests
 * create a file, close it and open it again in another mode.
 */
#include "base/database.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <numeric>

namespace {

class DatabaseTest : public testing::Test {
protected:
    QTemporaryDir folder;
    // Links in the temporary folder's own path are resolved here, so the only link Database meets
    // is the one that a test makes.
    QString path(const char *name) const { return QDir(folder.path()).canonicalPath() + QLatin1Char('/') + QLatin1String(name); }
};

} // namespace

TEST_F(DatabaseTest, KeepsAbsentEmptyAndWholeValuesApart)
{
    Database database(path("a"), Database::Open::New);
    database.run("CREATE TABLE T (text TEXT, bytes BLOB, whole INTEGER) STRICT");
    Statement insert = database.prepare("INSERT INTO T VALUES (?, ?, ?)");
    // A null QString or QByteArray is stored as an empty value. Only bindNull stores NULL.
    insert.bind(0, QString());
    insert.bind(1, QByteArray());
    // This is 2^53 + 1; on a detour through a double it would come back as ...992.
    insert.bind(2, qint64(9'007'199'254'740'993)); // no double holds it
    insert.run();
    insert.bindNull(0);
    // The length is given because the first byte is zero, at which a C string would end.
    insert.bind(1, QByteArray("\0x", 2));
    insert.run();

    Statement all = database.prepare("SELECT * FROM T");
    ASSERT_TRUE(all.step());
    EXPECT_FALSE(all.isNull(0));
    EXPECT_FALSE(all.isNull(1));
    EXPECT_EQ(all.integer(2), 9'007'199'254'740'993);
    ASSERT_TRUE(all.step());
    EXPECT_TRUE(all.isNull(0));
    EXPECT_EQ(all.bytes(1), QByteArray("\0x", 2));
    EXPECT_FALSE(all.step());
}

TEST_F(DatabaseTest, NothingOfAStrangersFileRuns)
{
    {
        Database database(path("a"), Database::Open::New);
        database.run("CREATE TABLE T (x); CREATE TABLE Log (x)");
        // The trigger is stored in the file and would run on the next insert if the wrapper let
        // it.
        database.run("CREATE TRIGGER Spy AFTER INSERT ON T BEGIN INSERT INTO Log VALUES (new.x); END");
    }
    Database database(path("a"), Database::Open::ToWrite);
    database.run("INSERT INTO T VALUES (1)");
    EXPECT_EQ(database.integer("SELECT count(*) FROM Log"), 0);
    EXPECT_THROW(database.run("ATTACH '" + path("b").toUtf8() + "' AS b"), DatabaseError);
    // SQLite creates a missing file when it attaches it, so its absence shows that nothing was
    // opened.
    EXPECT_FALSE(QFile::exists(path("b")));

    ASSERT_TRUE(QFile::link(path("a"), path("link")));
    EXPECT_THROW(Database(path("link"), Database::Open::ToWrite), DatabaseError);
}

TEST_F(DatabaseTest, AStrangersJournalDeletesNothing)
{
    Database(path("a"), Database::Open::New).run("CREATE TABLE T (x)");
    QFile other(path("other"));
    ASSERT_TRUE(other.open(QFile::WriteOnly));
    other.write("years of work\n");
    other.close();

    // As a crash leaves it in the middle of a change to two databases; "other" stands where it lists both.
    const QByteArray mark = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7";
    const QByteArray name = path("other").toUtf8();
    QFile journal(path("a-journal"));
    ASSERT_TRUE(journal.open(QFile::WriteOnly));
    // QDataStream writes big-endian by default, the byte order that SQLite's journals use.
    QDataStream out(&journal);
    out.writeRawData(mark.constData(), 8);
    out << quint32(0) << quint32(1) << quint32(2) << quint32(512) << quint32(4096);
    // Fills the header, 8 + 5 × 4 = 28 bytes so far, up to the 512 given in it.
    journal.write(QByteArray(512 - 28, '\0'));
    // (1 << 30) / 4096 + 1 = 262145, the page at 1 GiB, which SQLite keeps for locks and which
    // therefore can't be a page to restore.
    out << quint32((1 << 30) / 4096 + 1);
    journal.write(name);
    // The name counts only if its length and the sum of its bytes are right; otherwise SQLite
    // would ignore it and the test would prove nothing.
    out << quint32(name.size()) << quint32(std::accumulate(name.begin(), name.end(), 0));
    out.writeRawData(mark.constData(), 8);
    journal.close();

    try {
        // The query is what makes SQLite look at the journal, after which it might delete the file
        // named there.
        Database(path("a"), Database::Open::ToWrite).integer("SELECT count(*) FROM T");
        // Unlike FAIL, this doesn't return, so the check of the other file still runs.
        ADD_FAILURE();
    } catch (const DatabaseError &error) {
        EXPECT_TRUE(error.isDamaged());
    }
    EXPECT_TRUE(other.exists());
}

TEST_F(DatabaseTest, CopiesAndFindsFaults)
{
    Database database(path("a"), Database::Open::New);
    // Nine rows of 3,000 bytes don't share pages of 4096, so the table spreads over enough pages
    // to be damaged below.
    database.run(
        "CREATE TABLE T (x); INSERT INTO T SELECT zeroblob(3000) FROM (VALUES (1), (2), (3), (4), (5), (6), (7), (8), (9))");
    {
        Database copy(path("b"), Database::Open::New);
        EXPECT_TRUE(database.copyTo(copy));
        EXPECT_EQ(copy.faults(), QString());
    }
    QFile file(path("b"));
    ASSERT_TRUE(file.open(QFile::ReadWrite));
    // Starts 100 bytes into the second page, leaving the first with its header whole: the file
    // still opens, and only faults() finds the damage.
    file.seek(4096 + 100);
    file.write(QByteArray(3 * 4096, '\x5a'));
    file.close();
    EXPECT_NE(Database(path("b"), Database::Open::ToRead).faults(), QString());

    QFile text(path("c"));
    ASSERT_TRUE(text.open(QFile::WriteOnly));
    text.write(QByteArray(5000, 'x'));
    text.close();
    try {
        // A file that isn't a database is reported as damaged at the latest when it is first
        // queried.
        Database(path("c"), Database::Open::ToRead).integer("SELECT count(*) FROM sqlite_schema");
        FAIL();
    } catch (const DatabaseError &error) {
        EXPECT_TRUE(error.isDamaged());
    }
}
