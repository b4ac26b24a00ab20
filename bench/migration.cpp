// Opening an old library, beside SQLite's own VACUUM, which also writes every row anew.

#include "support/own_folders.h"
#include "workspace/schema_migration.h"

#include <QElapsedTimer>

#include <sqlite3.h>

// Writes a library with the tables of schema 6 and `items` rows in each, for the migration to work
// on.
static void fill(const Folder &workspace, int items)
{
    workspace.makeFolder(u".pelora"_s);
    Database library(workspace.absolute(libraryFile), Database::Open::New);
    // The journal mode comes first, as SQLite can't change to WAL within a transaction. One
    // transaction for all tables spares a commit for each.
    library.run("PRAGMA journal_mode = WAL; BEGIN");
    for (const TableSchema &table : librarySchemaOf(6)) {
        QByteArrayList names;
        QByteArrayList values;
        for (const ColumnSchema &column : table.columns) {
            names.append(column.name);
            // The first match counts, so the two JSON columns are told by name before the types
            // are looked at. hex() doubles the length: 500 random bytes become 1000 characters.
            values.append(column.name == "requestData"
                    ? R"(CAST('{"prompt":"' || hex(randomblob(500)) || '","comparisonOrder":1,"markup":[]}' AS BLOB))"
                    : column.name == "parametersJSON"      ? R"('{"cost":{"credits":5},"text":"' || hex(randomblob(200)) || '"}')"
                    : column.definition.startsWith("BLOB") ? "randomblob(16)"
                    : column.definition.startsWith("TEXT") ? "'some text ' || i"
                                                           : "i");
        }
        // The recursion counts from 1 and stops at `items`: with 3 it gives the rows 1, 2 and 3.
        library.run(table.create() + "; WITH RECURSIVE r(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM r WHERE i < "
            + QByteArray::number(items) + ") INSERT INTO " + table.name + " (" + names.join(", ") + ") SELECT "
            + values.join(", ") + " FROM r");
    }
    library.run("COMMIT");
}

int main(int argc, char **)
{
    const OwnFolders folders;
    const int items = argc > 1 ? 1'000 : 100'000;
    const Folder workspace(folders.path() + u"/Pelora"_s, true);
    fill(workspace, items);

    QElapsedTimer time;
    time.start();
    {
        // The block closes this connection before the clock is read and before the migration opens
        // the file.
        Database library(workspace.absolute(libraryFile), Database::Open::ToWrite);
        sqlite3_limit(library.handle(), SQLITE_LIMIT_ATTACHED, 1); // it needs another file
        library.run("VACUUM");
    }
    const qint64 vacuum = time.restart();
    WorkspaceMigration::prepare(workspace);
    const qint64 migration = time.restart();
    // The library is up to date by now, so this times what an ordinary opening pays.
    WorkspaceMigration::prepare(workspace);
    printf("%d rows in each of 8 tables: VACUUM %lld ms, copy and migration %lld ms, the next opening %lld µs\n", items, vacuum,
        migration, time.nsecsElapsed() / 1000);
}
