#include "workspace/schema.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(Schema, IsKnownAgainUnlessSomethingDiffers)
{
    QTemporaryDir folder;
    Database database(QDir(folder.path()).canonicalPath() + u"/library.store"_s, Database::Open::New);
    EXPECT_FALSE(hasLibrarySchema(database));
    createLibraryTables(database);
    database.run("ANALYZE"); // leaves a table of SQLite's own
    EXPECT_TRUE(hasLibrarySchema(database));

    // A table that was filled aside and renamed is the same.
    const TableSchema &jobs = librarySchema()[5];
    ASSERT_EQ(jobs.name, "GenerationJob");
    database.run(
        "DROP TABLE GenerationJob;" + jobs.create("New") + "; ALTER TABLE New RENAME TO GenerationJob;" + jobs.createIndex());
    EXPECT_TRUE(hasLibrarySchema(database));

    for (const char *change : {"CREATE TABLE sqliteX (x)", "CREATE VIEW V AS SELECT 1",
             "CREATE TRIGGER T AFTER INSERT ON Asset BEGIN DELETE FROM Project; END", "CREATE INDEX I ON Asset (rating)",
             "ALTER TABLE Project ADD COLUMN x INTEGER CHECK (x > 1)", "DROP INDEX GenerationSmall"}) {
        database.run("BEGIN");
        database.run(change);
        EXPECT_FALSE(hasLibrarySchema(database)) << change;
        database.run("ROLLBACK");
    }
}

TEST(Schema, WorksOutWhatListsNeedOfLargeValues)
{
    QTemporaryDir folder;
    Database database(QDir(folder.path()).canonicalPath() + u"/library.store"_s, Database::Open::New);
    const ColumnSchema &marks = librarySchema()[5].columns.back();
    ASSERT_EQ(marks.name, "hasMarks");
    const auto hasMarks = [&](const QByteArray &request) {
        return database.integer("SELECT " + marks.expression + " FROM (SELECT CAST('" + request + "' AS BLOB) AS requestData)");
    };
    EXPECT_EQ(hasMarks(R"({"markup":[{}]})"), 1);
    EXPECT_EQ(hasMarks(R"({"markup":[]})"), 0);
    EXPECT_EQ(hasMarks("{}"), 0);
    EXPECT_EQ(hasMarks("no request"), 0);
}
