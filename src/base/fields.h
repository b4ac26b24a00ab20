#pragma once

#include <array>
#include <cstddef>
#include <tuple>
#include <type_traits>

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

template<class... Fields>
struct Table {
    const char *name;
    std::tuple<Fields...> fields;
    static constexpr std::size_t size = sizeof...(Fields);
};

template<class... Fields>
constexpr Table<Fields...> table(const char *name, Fields... fields)
{
    return {name, {fields...}};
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
    std::apply([&](const auto &...fields) { (visit(fields), ...); }, describe<Record>.fields);
}

// The stored texts of an enum whose values count from 0:
//
//   template<> inline constexpr auto rawValues<MediaType> = std::to_array<const char *>({"image", "video", "audio"});
template<class Enum>
inline constexpr auto rawValues = NotDescribed{};

template<class Enum>
concept RawEnum = std::is_enum_v<Enum> && !std::is_same_v<std::remove_cvref_t<decltype(rawValues<Enum>)>, NotDescribed>;
