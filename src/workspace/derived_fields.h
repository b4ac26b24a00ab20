#pragma once

#include "model/generation.h"
#include "model/generation_job.h"

#include <tuple>

// Small values that lists need from the large ones. They have columns of their own, so that opening a library decodes no JSON.

template<class Record, class Value>
struct DerivedField {
    const char *name;
    Value Record::*member;
    const char *expression; // in SQL; "%" stands for the JSON
};

template<class Record, class Value>
constexpr DerivedField<Record, Value> derivedField(const char *name, Value Record::*member, const char *expression)
{
    return {name, member, expression};
}

template<class... Fields>
struct DerivedFields {
    const char *source; // the field with the JSON
    std::tuple<Fields...> fields;
    static constexpr std::size_t size = sizeof...(Fields);
};

template<class... Fields>
constexpr DerivedFields<Fields...> derivedFrom(const char *source, Fields... fields)
{
    return {source, {fields...}};
}

template<class Record>
inline constexpr auto derivedFields = DerivedFields<>{nullptr, {}};

template<>
inline constexpr auto derivedFields<Generation> = derivedFrom("parametersJSON",
    // The key marks a copy whatever its value is, even null.
    derivedField("markedAsCopy", &Generation::markedAsCopy, "json_type(%, '$.copiedFromAssetID') IS NOT NULL"),
    derivedField("credits", &Generation::credits, "json_extract(%, '$.cost.credits')"),
    derivedField("hasListedSize", &Generation::hasListedSize,
        "json_extract(%, '$.quality') IN ('low', 'medium', 'high') "
        "AND json_extract(%, '$.size') IN ('1024x1024', '1024x1536', '1536x1024')"));

template<>
inline constexpr auto derivedFields<GenerationJob> = derivedFrom("requestData",
    derivedField("comparisonID", &GenerationJob::comparisonID, "json_extract(%, '$.comparisonID')"),
    derivedField("comparisonOrder", &GenerationJob::comparisonOrder, "json_extract(%, '$.comparisonOrder')"),
    derivedField("storyShot", &GenerationJob::storyShot, "json_extract(%, '$.storyShot')"),
    derivedField("animates", &GenerationJob::animates, "json_extract(%, '$.relationship') = 'imageToVideo'"),
    derivedField("hasMarks", &GenerationJob::hasMarks, "json_array_length(%, '$.markup') > 0"));
