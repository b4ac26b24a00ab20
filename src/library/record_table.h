#pragma once

#include "base/fields.h"
#include "library/field_value.h"
#include "library/table_flags.h"
#include "workspace/derived_fields.h"

#include <QHash>
#include <QSet>
#include <QVarLengthArray>

#include <algorithm>
#include <vector>

// What the library keeps of one row beside its record. A row stays where it is in memory until it is removed.
struct Row {
    virtual ~Row() = default;
    qint64 number = 0;    // the row's key in the database, which rises with each insertion
    bool removed = false; // an edit has removed the row, and may still be taken back
};

template<class Record>
struct RowOf final : Row, Record {
    explicit RowOf(Record record)
        : Record(std::move(record))
    {
    }
};

// One column, for code that doesn't know the record.
struct Column {
    const char *name;
    bool stored;  // see Stored
    bool derived; // see DerivedField
    FieldValue (*get)(const Row &);
    void (*set)(Row &, const FieldValue &);
    FieldValue (*read)(RowReader &, int at);
    void (*load)(Row &, RowReader &, int at); // reads straight into the row, which is quicker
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

    virtual void load(std::vector<std::unique_ptr<Row>> rows) = 0;
    qint64 lastNumber = 0;

protected:
    AnyTable(const char *name, LibraryTable flag, std::vector<Column> columns, int derivedFrom)
        : name(name)
        , flag(flag)
        , columns(std::move(columns))
        , derivedFrom(derivedFrom)
    {
    }
};

template<class Record>
const Record *RowChange::as() const
{
    return table->flag == tableOf<Record> ? static_cast<const RowOf<Record> *>(row) : nullptr;
}

// The place of a described field among the columns.
template<class Record, class Value>
int columnOf(Value Record::*member)
{
    int found = -1;
    int at = 0;
    forEachField<Record>([&](const auto &field) {
        if constexpr (std::is_same_v<decltype(field.member), Value Record::*>) {
            if (field.member == member)
                found = at;
        }
        ++at;
    });
    return found;
}

namespace table_detail {

template<class T>
struct Plain {
    using Type = T;
    static constexpr bool stored = false;
};
template<class T>
struct Plain<Stored<T>> {
    using Type = T;
    static constexpr bool stored = true;
};

template<class Record, auto member, bool derived>
Column column(const char *name)
{
    using Value = std::remove_cvref_t<decltype(std::declval<Record>().*member)>;
    using Form = FieldForm<Value>;
    return {name, Plain<Value>::stored, derived,
        [](const Row &row) { return Form::wrap(static_cast<const RowOf<Record> &>(row).*member); },
        [](Row &row, const FieldValue &value) { static_cast<RowOf<Record> &>(row).*member = Form::unwrap(value); },
        [](RowReader &reader, int at) {
            typename Plain<Value>::Type value{};
            reader.read(at, value);
            return FieldForm<decltype(value)>::wrap(value);
        },
        [](Row &row, RowReader &reader, int at) {
            if constexpr (Plain<Value>::stored)
                static_cast<RowOf<Record> &>(row).*member = Value::saved();
            else
                reader.read(at, static_cast<RowOf<Record> &>(row).*member);
        }};
}

template<class Record>
std::vector<Column> columns()
{
    std::vector<Column> all;
    [&]<std::size_t... I>(std::index_sequence<I...>)
    {
        constexpr auto fields = describe<Record>.fields;
        (all.push_back(column<Record, get<I>(fields).member, false>(get<I>(fields).name)), ...);
    }
    (std::make_index_sequence<describe<Record>.size>());
    [&]<std::size_t... I>(std::index_sequence<I...>)
    {
        [[maybe_unused]] constexpr auto fields = derivedFields<Record>.fields;
        (all.push_back(column<Record, std::get<I>(fields).member, true>(std::get<I>(fields).name)), ...);
    }
    (std::make_index_sequence<derivedFields<Record>.size>());
    return all;
}

template<class Record>
int derivedFrom(const std::vector<Column> &columns)
{
    if (!derivedFields<Record>.source)
        return -1;
    const auto source = std::find_if(columns.begin(), columns.end(),
        [](const Column &column) { return qstrcmp(column.name, derivedFields<Record>.source) == 0; });
    return int(source - columns.begin());
}

} // namespace table_detail

template<class Record>
using Rows = QList<const Record *>;

// The ids under which an index finds a row, each once. There are rarely more than a few.
using IndexKeys = QVarLengthArray<QUuid, 8>;

// Rows by ids that several may share, each group in the order of the table. Rows without a key are left out.
template<class Record>
class Index {
public:
    using Keys = IndexKeys (*)(const Record &);
    explicit Index(Keys keys)
        : m_keys(keys)
    {
    }

    Rows<Record> of(const QUuid &id) const { return m_groups.value(id); }
    const Record *first(const QUuid &id) const
    {
        const auto found = m_groups.find(id);
        return found == m_groups.end() ? nullptr : found->first();
    }

private:
    template<class>
    friend class RecordTable;

    const Keys m_keys;
    QHash<QUuid, Rows<Record>> m_groups;
};

template<class Record>
class RecordTable final : public AnyTable {
public:
    // The order of a table's rows: by a date field, or, without one, as they were inserted.
    struct Order {
        Date Record::*date = nullptr;
        bool newestFirst = false;

        std::pair<double, qint64> place(const Record *record) const
        {
            const double seconds = date ? (record->*date).seconds : 0;
            const qint64 number = rowOf(record)->number;
            return newestFirst ? std::pair(-seconds, -number) : std::pair(seconds, number);
        }
        bool operator()(const Record *a, const Record *b) const { return place(a) < place(b); }
    };

    explicit RecordTable(Order order, QList<Index<Record> *> indexes = {})
        : RecordTable(order, indexes, table_detail::columns<Record>())
    {
    }

    ~RecordTable() override
    {
        for (const Record *record : std::as_const(m_rows))
            delete rowOf(record);
    }

    const Rows<Record> &rows() const { return m_rows; }
    const Record *record(const QUuid &id) const { return m_byID.value(id); }

    static RowOf<Record> *rowOf(const Record *record)
    {
        return const_cast<RowOf<Record> *>(static_cast<const RowOf<Record> *>(record));
    }

    const QUuid &idOf(const Row &row) const override { return static_cast<const RowOf<Record> &>(row).id; }
    Row *find(const QUuid &id) const override { return rowOf(record(id)); }
    std::unique_ptr<Row> newRow() const override { return std::make_unique<RowOf<Record>>(Record()); }

    void admit(Row *row) override { m_byID.insert(idOf(*row), static_cast<RowOf<Record> *>(row)); }
    void forget(Row *row) override { m_byID.remove(idOf(*row)); }

    void list(const std::vector<RowChange> &changes) override
    {
        struct Entry {
            Index<Record> *index;
            QUuid key;
            const Record *row;
        };
        Rows<Record> left;
        Rows<Record> joined;
        std::vector<Entry> entries;
        for (const RowChange &change : changes) {
            if (change.table != this)
                continue;
            const auto *row = static_cast<const RowOf<Record> *>(change.row);
            RowOf<Record> old = *row;
            for (const auto &[column, value] : change.before)
                columns[column].set(old, value);
            const bool was = change.kind != RowChange::Inserted;
            const bool is = change.kind != RowChange::Removed;
            const bool moved = !was || !is || m_order.place(&old) != m_order.place(row);
            if (moved && was)
                left.append(row);
            if (moved && is)
                joined.append(row);
            for (Index<Record> *index : m_indexes) {
                const IndexKeys before = was ? index->m_keys(old) : IndexKeys();
                const IndexKeys after = is ? index->m_keys(*row) : IndexKeys();
                if (!moved && before == after)
                    continue;
                for (const QUuid &key : before)
                    take(*index, key, row);
                for (const QUuid &key : after)
                    entries.push_back({index, key, row});
            }
        }
        // What stays is in order now.
        for (const Entry &entry : entries)
            insertInOrder(entry.index->m_groups[entry.key], entry.row);
        take(left);
        insert(joined);
    }

    void load(std::vector<std::unique_ptr<Row>> rows) override
    {
        // Sorted by copies of the dates: looking into each row again and again takes ten times as long.
        std::vector<std::pair<std::pair<double, qint64>, RowOf<Record> *>> places;
        places.reserve(rows.size());
        for (std::unique_ptr<Row> &row : rows) {
            lastNumber = std::max(lastNumber, row->number);
            auto *record = static_cast<RowOf<Record> *>(row.release());
            places.emplace_back(m_order.place(record), record);
        }
        std::sort(places.begin(), places.end());

        m_rows.reserve(places.size());
        m_byID.reserve(places.size());
        for (Index<Record> *index : m_indexes)
            index->m_groups.reserve(places.size());
        for (const auto &[place, record] : places) {
            m_rows.append(record);
            m_byID.insert(record->id, record);
            for (Index<Record> *index : m_indexes) {
                for (const QUuid &key : index->m_keys(*record))
                    index->m_groups[key].append(record);
            }
        }
    }

private:
    RecordTable(Order order, const QList<Index<Record> *> &indexes, const std::vector<Column> &columns)
        : AnyTable(describe<Record>.name, tableOf<Record>, columns, table_detail::derivedFrom<Record>(columns))
        , m_order(order)
        , m_indexes(indexes)
    {
    }

    void insertInOrder(Rows<Record> &rows, const Record *record) const
    {
        rows.insert(std::upper_bound(rows.cbegin(), rows.cend(), record, m_order), record);
    }

    void take(Index<Record> &index, const QUuid &key, const Record *record) const
    {
        Rows<Record> &group = index.m_groups[key];
        group.removeOne(record);
        if (group.isEmpty())
            index.m_groups.remove(key);
    }

    // A few rows are looked for one by one; for many, one pass over the whole table is quicker.
    static constexpr int few = 16;

    void take(const Rows<Record> &left)
    {
        if (left.size() <= few) {
            for (const Record *record : left)
                m_rows.removeOne(record);
        } else {
            const QSet<const Record *> all(left.begin(), left.end());
            m_rows.removeIf([&](const Record *record) { return all.contains(record); });
        }
    }

    void insert(Rows<Record> joined)
    {
        if (joined.size() <= few) {
            for (const Record *record : std::as_const(joined))
                insertInOrder(m_rows, record);
        } else {
            std::sort(joined.begin(), joined.end(), m_order);
            const qsizetype old = m_rows.size();
            m_rows.append(joined);
            std::inplace_merge(m_rows.begin(), m_rows.begin() + old, m_rows.end(), m_order);
        }
    }

    const Order m_order;
    const QList<Index<Record> *> m_indexes;
    Rows<Record> m_rows;
    QHash<QUuid, const Record *> m_byID;
};
