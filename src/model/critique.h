#pragma once

#include "base/date.h"
#include "base/fields.h"

#include <QList>
#include <QString>

#include <optional>

// What a language model says of a picture. Any of its texts may be empty, but there is a verdict or an issue.
struct Critique {
    QString verdict; // whether the picture can be used
    QList<QString> issues;
    QString editInstruction;    // mends the issues, and changes nothing else
    QString improvedPrompt;     // makes the picture anew without them
    std::optional<double> cost; // of the review, in dollars
    std::optional<QString> costText;
    std::optional<int> credits;
    bool operator==(const Critique &) const = default;
};
template<>
inline constexpr auto describe<Critique> = table("Critique", field("verdict", &Critique::verdict),
    field("issues", &Critique::issues), field("editInstruction", &Critique::editInstruction),
    field("improvedPrompt", &Critique::improvedPrompt), field("cost", &Critique::cost), field("costText", &Critique::costText),
    field("credits", &Critique::credits));

// The review of an item, and when it was made.
struct SavedAnalysis {
    Date date = Date::now();
    Critique critique;
    bool operator==(const SavedAnalysis &) const = default;
};
template<>
inline constexpr auto describe<SavedAnalysis> = table(
    "SavedAnalysis", field("date", &SavedAnalysis::date), field("critique", &SavedAnalysis::critique));
