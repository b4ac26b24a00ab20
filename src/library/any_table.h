#pragma once

#include "library/field_value.h"
#include "library/table_flags.h"

#include <memory>

// What the library keeps of one row beside its record. A row stays where it is in memory until it is removed.
struct Row {
    virtual ~Row() = default;
    qint64 number = 0;    // the row's key in the database, which rises with each insertion
    bool removed = false; // an edit has removed the row, and may still be taken back
    bool listed = false;  // the edit that inserted the row has ended
    int place = -1;       // in the table's memory
};

// One column, for code that doesn't know the record.
struct Column {
    const char *name;
    bool stored;  // see Stored
    bool derived; // see DerivedField
    FieldValue (*get)(const Row &);
    void (*set)(Row &, const FieldValue &);
    FieldValue (*read)(const RowReader &, int at);
};

class AnyTable;

// One row that an edit inserted, changed or removed.
struct RowChange {
    enum Kind { Inserted, Changed, Removed };
    Kind kind;
    const AnyTable *table;
    const Row *row;                                 // the row as it is now; a removed one still holds its values
    std::vector<std::pair<int, FieldValue>> before; // the columns that changed, with their old values

    template<class Record>
    const Record *as() const; // null when the row is of another kind
};

class AnyTable {
public:
    virtual ~AnyTable() = default;
    AnyTable(const AnyTable &) = delete;
    AnyTable &operator=(const AnyTable &) = delete;

    const char *const name;
    const LibraryTable flag;
    const std::vector<Column> columns; // the described fields, then the derived ones
    const int derivedFrom;             // the column with the JSON, or -1

    virtual const QUuid &idOf(const Row &row) const = 0;
    virtual Row *find(const QUuid &id) const = 0;
    virtual std::unique_ptr<Row> newRow() const = 0;

    // Rows are found by id, or no longer, at once, but listed and indexed only when the edit ends.
    virtual void admit(Row *row) = 0;
    virtual void forget(Row *row) = 0;
    virtual void list(const std::vector<RowChange> &changes) = 0; // skips the changes of other tables
    qint64 lastNumber = 0;

    // A table is filled once, from parts that workers have read. The statement gives `n`, and then all columns that aren't
    // stored.
    struct Part {
        virtual ~Part() = default;
    };
    virtual std::unique_ptr<Part> read(Statement &rows, int number) const = 0;
    virtual void load(std::vector<std::unique_ptr<Part>> parts) = 0;

protected:
    AnyTable(const char *name, LibraryTable flag, std::vector<Column> columns, int derivedFrom)
        : name(name)
        , flag(flag)
        , columns(std::move(columns))
        , derivedFrom(derivedFrom)
    {
    }
};
