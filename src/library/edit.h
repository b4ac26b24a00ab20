#pragma once

#include "library/library_tables.h"

#include <functional>

class LibraryDatabase;

// One operation on a library, made by Library::edit. Fields change at once; lists and indexes follow when the outermost
// edit ends, so a loop over one of them may change and remove rows. If the edit fails, everything is as before.
class Edit {
public:
    Edit(const Edit &) = delete;
    Edit &operator=(const Edit &) = delete;
    ~Edit(); // frees what was removed

    // A Stored value of a saved row can't be given as it is: read it first.
    template<class Record, class Value>
    void set(const Record *row, Value Record::*member, std::type_identity_t<Value> value)
    {
        set(m_tables.of<Record>(), *RecordTable<Record>::rowOf(row), columnOf(member), FieldForm<Value>::wrap(value));
    }

    // An id that the library has already is refused. The row is found by its id from now on.
    template<class Record>
    const Record *insert(Record record)
    {
        return static_cast<const RowOf<Record> *>(
            insert(m_tables.of<Record>(), std::make_unique<RowOf<Record>>(std::move(record))));
    }

    // Inserts, or gives the row of that id all these values.
    template<class Record>
    const Record *put(Record record)
    {
        const RowOf<Record> given(std::move(record));
        return static_cast<const RowOf<Record> *>(put(m_tables.of<Record>(), given));
    }

    template<class Record>
    void remove(const Record *row)
    {
        remove(m_tables.of<Record>(), *RecordTable<Record>::rowOf(row));
    }

    // These tie work with files to the edit: make new files at once and remove them in onRollback(), and remove old files in
    // afterCommit(). A failure of either action is only logged.
    void onRollback(std::function<void()> action) { m_onRollback.push_back(std::move(action)); }
    void afterCommit(std::function<void()> action) { m_afterCommit.push_back(std::move(action)); }

    // The operations above, for code that doesn't know the kind of record.
    void set(AnyTable &table, Row &row, int column, const FieldValue &value);
    Row *insert(AnyTable &table, std::unique_ptr<Row> row);
    void remove(AnyTable &table, Row &row);
    AnyTable &table(LibraryTable flag);

private:
    friend class Library;
    Edit(Tables &tables, LibraryDatabase &database)
        : m_tables(tables)
        , m_database(database)
    {
    }

    // Where a nested edit began.
    struct Mark {
        std::size_t log;
        std::size_t onRollback;
        std::size_t afterCommit;
    };
    Mark mark() const { return {m_log.size(), m_onRollback.size(), m_afterCommit.size()}; }
    void rollBack(const Mark &mark);
    // Gives the records the values that they had before the edit, and those that it gave them. Nobody else edits in between.
    void takeBack();
    void repeat();
    // For a worker, between the two: what has changed as it will be, while the main thread reads the rows as they were.
    std::vector<RowChange> repeated(std::vector<RowChange> changes, std::vector<std::unique_ptr<Row>> &copies) const;
    std::vector<RowChange> changes() const;
    void list(const std::vector<RowChange> &changes);
    void dropStoredValues(); // frees the large values that the database has now
    void runAfterCommit();
    static void attempt(const std::function<void()> &action); // runs the action, and only logs its failure

    struct Entry {
        enum { Inserted = -1, Removed = -2 };
        AnyTable *table;
        Row *row;
        int column; // the column that was set, or Inserted or Removed
        FieldValue old;
    };
    static void swap(Entry &entry, bool rowIsThere);
    Row *put(AnyTable &table, const Row &given);
    void setDerived(AnyTable &table, Row &row);
    template<class Connection> // of the calling thread
    void deriveNewRows(Connection &connection)
    {
        if (!m_derivesLater)
            return;
        for (const Entry &entry : m_log) {
            const AnyTable &table = *entry.table;
            if (entry.column != Entry::Inserted || table.derivedFrom < 0)
                continue;
            for (const auto &[column, value] : connection.derived(table, table.columns[table.derivedFrom].get(*entry.row)))
                table.columns[column].set(*entry.row, value);
        }
    }

    Tables &m_tables;
    LibraryDatabase &m_database;
    std::vector<Entry> m_log;
    std::vector<std::function<void()>> m_onRollback;
    std::vector<std::function<void()>> m_afterCommit;
    bool m_derivesLater = false; // new rows get their derived fields by deriveNewRows(), on a worker if there are many
};
