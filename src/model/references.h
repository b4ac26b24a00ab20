#pragma once

#include "base/fields.h"

#include <QString>
#include <QUuid>

#include <optional>

// One attached reference image and the name that prompts call it by.
struct ReferenceBinding {
    QUuid assetID;
    QString label;
    std::optional<QString> role; // what the image is used for: "Character", "Edit source", "End frame" …
    std::optional<QString> group;
    std::optional<QString> subject; // what it shows
    bool operator==(const ReferenceBinding &) const = default;
};
template<>
inline constexpr auto describe<ReferenceBinding> = table("ReferenceBinding", field("assetID", &ReferenceBinding::assetID),
    field("label", &ReferenceBinding::label), field("role", &ReferenceBinding::role), field("group", &ReferenceBinding::group),
    field("subject", &ReferenceBinding::subject));
