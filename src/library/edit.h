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

    // For work with files: what is new is made at once and taken back by the first, what is old goes by the second. A
    // failure there is only logged.
    void onRollback(std::function<void()> action) { m_onRollback.push_back(std::move(action)); }
    void afterCommit(std::function<void()> action) { m_afterCommit.push_back(std::move(action)); }

    // The same without knowing the record.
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
    std::vector<RowChange> changes() const;
    void list(const std::vector<RowChange> &changes);
    void dropStoredValues(); // once the database has them
    void runAfterCommit();
    static void attempt(const std::function<void()> &action); // a failure is only logged

    struct Entry {
        enum { Inserted = -1, Removed = -2 };
        AnyTable *table;
        Row *row;
        int column; // or one of these
        FieldValue old;
    };
    Row *put(AnyTable &table, const Row &given);
    void setDerived(AnyTable &table, Row &row);

    Tables &m_tables;
    LibraryDatabase &m_database;
    std::vector<Entry> m_log;
    std::vector<std::function<void()>> m_onRollback;
    std::vector<std::function<void()>> m_afterCommit;
};
