#pragma once

#include "base/fields.h"
#include "library/any_table.h"
#include "library/packed_row.h"
#include "workspace/derived_fields.h"

#include <algorithm>

template<class Record>
struct RowOf final : Row, Record {
    RowOf() = default;
    explicit RowOf(Record record)
        : Record(std::move(record))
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

template<class Record>
class RecordTable;
template<class Record>
class Index;

template<class Value>
inline constexpr bool isStored = false;
template<class Value>
inline constexpr bool isStored<Stored<Value>> = true;

namespace table_detail {

template<class T>
struct Plain {
    using Type = T;
};
template<class T>
struct Plain<Stored<T>> {
    using Type = T;
};

// Visits the members that have a column, in the order of the columns.
template<class Record, class Visitor>
void forEachMember(Visitor &&visit)
{
    forEachField<Record>([&](const auto &field) { visit(field.member); });
    std::apply([&](const auto &...field) { (visit(field.member), ...); }, derivedFields<Record>.fields);
}

// Reads the next value if it is that of the wanted member.
template<auto wanted, class Member, class Value>
bool take(RowUnpacker &packed, Member member, Value &value)
{
    if constexpr (std::is_same_v<Member, std::remove_const_t<decltype(wanted)>>) {
        if (member == wanted) {
            packed.read(value);
            return true;
        }
    }
    return false;
}

template<class Record, auto member, bool derived>
Column column(const char *name)
{
    using Value = std::remove_cvref_t<decltype(std::declval<Record>().*member)>;
    using Form = FieldForm<Value>;
    return {name, isStored<Value>, derived,
        [](const Row &row) { return Form::wrap(static_cast<const RowOf<Record> &>(row).*member); },
        [](Row &row, const FieldValue &value) { static_cast<RowOf<Record> &>(row).*member = Form::unwrap(value); },
        [](const RowReader &reader, int at) {
            typename Plain<Value>::Type value{};
            reader.read(at, value);
            return FieldForm<decltype(value)>::wrap(value);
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

// The rows of a table in their order. Each is a record, or packed.
template<class Record>
class RowList {
public:
    // The order of the rows: by a date field, or, without one, as they were inserted.
    struct Order {
        Date Record::*date = nullptr;
        bool newestFirst = false;
    };

    // Calls the function for each row with these of its fields, or, if none are named, with a record that is gone afterwards.
    //
    //   assets.each<&Asset::id, &Asset::fileSize>([&](const QUuid &id, qint64 size) { … });
    template<auto... members, class Function>
    void each(Function function) const
    {
        if constexpr (sizeof...(members) == 0) {
            RowOf<Record> unpacked;
            for (const int place : m_order) {
                if (isPacked(place))
                    unpack(place, unpacked);
                function(static_cast<const Record &>(isPacked(place) ? unpacked : *recordAt(place)));
            }
        } else {
            for (const int place : m_order)
                tell<members...>(place, function);
        }
    }

protected:
    friend class RecordTable<Record>;
    friend class Index<Record>;
    using Rank = std::pair<double, qint64>; // of a row in the order

    // Packed rows lie at odd addresses, records at even ones.
    bool isPacked(int place) const { return m_places[place] & 1; }
    RowOf<Record> *recordAt(int place) const { return reinterpret_cast<RowOf<Record> *>(m_places[place]); }

    RowUnpacker unpacker(int place) const
    {
        const auto *packed = reinterpret_cast<const char *>(m_places[place]);
        return {packed, (*m_packed)[RowUnpacker::partOf(packed)].texts};
    }
    // Calls the function with these fields of a row.
    template<auto... members, class Function>
    void tell(int place, Function &&function) const
    {
        if (!isPacked(place)) {
            const RowOf<Record> *row = recordAt(place);
            function(row->*members...);
            return;
        }
        std::tuple<std::remove_cvref_t<decltype(std::declval<RowOf<Record>>().*members)>...> values;
        RowUnpacker packed = unpacker(place);
        const Head head = readHead(packed);
        std::size_t left = sizeof...(members);
        std::apply([&](auto &...value) { ((left -= takeFromHead<members>(head, value)), ...); }, values);
        table_detail::forEachMember<Record>([&]<class Value>(Value Record::*member) {
            if constexpr (!isStored<Value>) {
                if (left == 0 || isInHead(member))
                    return;
                const bool taken = std::apply(
                    [&](auto &...value) { return (table_detail::take<members>(packed, member, value) || ...); }, values);
                if (taken)
                    --left;
                else
                    packed.template skip<Value>();
            }
        });
        std::apply(function, std::as_const(values));
    }

    QUuid idAt(int place) const
    {
        if (!isPacked(place))
            return recordAt(place)->id;
        RowUnpacker packed = unpacker(place);
        readHead(packed);
        QUuid id; // the first column of every table
        packed.read(id);
        return id;
    }

    void unpack(int place, RowOf<Record> &row) const { unpack(unpacker(place), row); }
    void unpack(RowUnpacker packed, RowOf<Record> &row) const
    {
        const Head head = readHead(packed);
        row.number = head.number;
        if (m_sorting.date)
            row.*m_sorting.date = head.date;
        table_detail::forEachMember<Record>([&]<class Value>(Value Record::*member) {
            if constexpr (isStored<Value>)
                row.*member = Value::saved();
            else if (!isInHead(member))
                packed.read(row.*member);
        });
    }

    // What stands before the other values of a packed row, so that it finds its place quickly.
    struct Head {
        qint64 number = 0;
        Date date;
    };
    Head readHead(RowUnpacker &packed) const
    {
        Head head;
        packed.read(head.number);
        if (m_sorting.date)
            packed.read(head.date);
        return head;
    }
    template<class Value>
    bool isInHead([[maybe_unused]] Value Record::*member) const
    {
        if constexpr (std::is_same_v<Value, Date>)
            return member == m_sorting.date;
        return false;
    }
    template<auto wanted, class Value>
    bool takeFromHead([[maybe_unused]] const Head &head, [[maybe_unused]] Value &value) const
    {
        using Member = std::remove_const_t<decltype(wanted)>;
        if constexpr (std::is_same_v<Member, qint64 Row::*>) {
            value = head.number;
            return true;
        } else if constexpr (std::is_same_v<Member, Date Record::*>) {
            if (isInHead(wanted)) {
                value = head.date;
                return true;
            }
        }
        return false;
    }
    Rank rank(const Head &head) const
    {
        return m_sorting.newestFirst ? Rank(-head.date.seconds, -head.number) : Rank(head.date.seconds, head.number);
    }
    Rank rank(const RowOf<Record> &row) const { return rank(Head{row.number, m_sorting.date ? row.*m_sorting.date : Date()}); }
    Rank rank(int place) const
    {
        if (!isPacked(place))
            return rank(*recordAt(place));
        RowUnpacker packed = unpacker(place);
        return rank(readHead(packed));
    }

    Order m_sorting;
    std::shared_ptr<const std::vector<PackedRows>> m_packed;
    std::vector<quintptr> m_places; // of each row its record, or where it lies packed; 0 for a free place
    std::vector<int> m_order;       // the places of the listed rows
};

// The rows of a table as they were at one moment, for a worker. It takes little memory.
template<class Record>
class TableSnapshot final : public RowList<Record> {
    friend class RecordTable<Record>;
    std::vector<std::shared_ptr<const RowOf<Record>>> m_records;
};
