#pragma once

#include <array>
#include <cstddef>
#include <type_traits>
#include <utility>

// A plain struct whose fields are described once:
//
//   template<> inline constexpr auto describe<Project> = table("Project",
//       field("id", &Project::id), field("name", &Project::name), field("archived", &Project::archived, Missing::Default));
//
// JSON, the library's tables, migration and undo all read that description.

// What a reader does when a field is absent: refuse the whole value, or keep the member's initial value.
// Fields of type std::optional may always be absent.
enum class Missing { Refused, Default };

template<class Record, class Value>
struct Field {
    using Type = Value;
    const char *name;
    Value Record::*member;
    Missing missing;
};

template<class Record, class Value>
constexpr Field<Record, Value> field(const char *name, Value Record::*member, Missing missing = Missing::Refused)
{
    return {name, member, missing};
}

// The fields of one struct. A std::tuple would do as well, but each file that names a record would compile for seconds longer.
template<std::size_t, class Field>
struct FieldAt {
    Field field;
};
template<class, class... Fields>
struct FieldList;
template<std::size_t... I, class... Fields>
struct FieldList<std::index_sequence<I...>, Fields...> : FieldAt<I, Fields>... {
    template<class Visitor>
    constexpr void forEach(Visitor &&visit) const
    {
        (visit(FieldAt<I, Fields>::field), ...);
    }
};
template<std::size_t I, class Field>
constexpr const Field &get(const FieldAt<I, Field> &at)
{
    return at.field;
}

template<class... Fields>
struct Table {
    const char *name;
    FieldList<std::index_sequence_for<Fields...>, Fields...> fields;
    static constexpr std::size_t size = sizeof...(Fields);
};

template<class... Fields>
constexpr Table<Fields...> table(const char *name, Fields... fields)
{
    return {name, {{fields}...}};
}

struct NotDescribed { };

template<class Record>
inline constexpr auto describe = NotDescribed{};

template<class Record>
concept Described = !std::is_same_v<std::remove_cvref_t<decltype(describe<Record>)>, NotDescribed>;

// Calls visit(field) for each field in declared order.
template<Described Record, class Visitor>
constexpr void forEachField(Visitor &&visit)
{
    describe<Record>.fields.forEach(visit);
}

// The stored texts of an enum whose values count from 0:
//
//   template<> inline constexpr auto rawValues<MediaType> = std::to_array<const char *>({"image", "video", "audio"});
template<class Enum>
inline constexpr auto rawValues = NotDescribed{};

template<class Enum>
concept RawEnum = std::is_enum_v<Enum> && !std::is_same_v<std::remove_cvref_t<decltype(rawValues<Enum>)>, NotDescribed>;
