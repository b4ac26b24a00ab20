#pragma once

#include "base/fields.h"

#include <QList>
#include <QString>
#include <QStringList>
#include <QUuid>

#include <optional>

class QRegularExpression;

// One attached reference image and the name that prompts call it by.
struct ReferenceBinding {
    QUuid assetID;
    QString label;
    std::optional<QString> role; // what the image is used for: "Character", "Edit source", "End frame" …
    std::optional<QString> group;
    std::optional<QString> subject; // what the image shows
    bool operator==(const ReferenceBinding &) const = default;

    // The @name of a label: its letters, numbers and "_".
    static QString handle(const QString &label);
};
template<>
inline constexpr auto describe<ReferenceBinding> = table("ReferenceBinding", field("assetID", &ReferenceBinding::assetID),
    field("label", &ReferenceBinding::label), field("role", &ReferenceBinding::role), field("group", &ReferenceBinding::group),
    field("subject", &ReferenceBinding::subject));

// Prompts call an attached image by "@" and its handle, and all images of a group by "@" and the group's name.
// Letter case doesn't matter.
namespace ReferenceMentions {

// The text for the model: mentions replaced, and the images listed in the order they are sent.
// Throws PeloraError for names that can't be told apart and for mentions of nothing attached.
QString resolve(const QString &prompt, const QList<ReferenceBinding> &references);

// Puts other text in the place of each mention of a handle.
QString replace(const QString &text, const QString &handle, const QString &replacement);

// Names that the first text mentions and the second doesn't.
QStringList dropped(const QString &from, const QString &in);

const QRegularExpression &pattern();   // matches a mention, and captures the name
QString key(const QString &name);      // names with the same key are the same name
QString guidance(const QString &role); // what a model is told about a role; empty for most

} // namespace ReferenceMentions
