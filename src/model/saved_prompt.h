#pragma once

#include "base/date.h"
#include "base/fields.h"

#include <QString>
#include <QUuid>

// A prompt that the user has kept to write with it again.
struct SavedPrompt {
    QUuid id = QUuid::createUuid();
    QString title; // its first words
    QString text;
    Date savedAt = Date::now();
    bool operator==(const SavedPrompt &) const = default;
};
template<>
inline constexpr auto describe<SavedPrompt> = table("SavedPrompt", field("id", &SavedPrompt::id),
    field("title", &SavedPrompt::title), field("text", &SavedPrompt::text), field("savedAt", &SavedPrompt::savedAt));
