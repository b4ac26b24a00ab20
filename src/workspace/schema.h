#pragma once

#include "base/database.h"

#include <QByteArray>

#include <vector>

// How a library's database is laid out today: one table per kind of record with one column per described field, named as the
// field. `n` numbers the rows in the order in which they were inserted.
//
// bool, integer    INTEGER                  text          TEXT
// number           REAL                     bytes         BLOB
// date             REAL, as in base/date.h  id, ids       BLOB, 16 bytes each

struct ColumnSchema {
    QByteArray name;
    QByteArray definition; // its type, whether it may be absent, and what older rows get
    QByteArray expression; // the SQL that derives the column from another one; empty for others
};

struct TableSchema {
    QByteArray name;
    std::vector<ColumnSchema> columns; // without `n`
    // Lists read the small columns of a table that has large ones through an index that holds them all.
    QByteArray smallColumns; // separated by commas; empty without such an index

    // Statements that make the table. `as` is its name while another one still has this name.
    QByteArray create() const { return create(name); }
    QByteArray create(const QByteArray &as) const;
    QByteArray createIndex() const; // to be run once the table has its name; empty without an index
    QByteArray indexName() const { return name + "Small"; }
};

constexpr int schemaVersion = 7; // also PRAGMA user_version
const std::vector<TableSchema> &librarySchema();

void createLibraryTables(Database &database);
// Whether the database holds exactly these tables and indexes, made with these statements, and nothing else.
bool hasLibrarySchema(const Database &database);
