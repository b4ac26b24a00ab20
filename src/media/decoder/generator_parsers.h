#pragma once

#include "model/imported_provenance.h"

#include <QMap>

#include <optional>

// Tells what the texts in a picture say of how it was made.
namespace ImportMetadata {

// The texts of a picture by their keys. Of EXIF and its like these are "parameters" for the user's comment, "Description" and
// "Software".
using Texts = QMap<QString, QString>;

// What the first generator that recognises its texts has to say.
std::optional<ImportedProvenance> fromText(const Texts &texts);

// Each of these knows how one generator writes. None when the text is another's.
std::optional<ImportedProvenance> webUI(const QString &parameters);
std::optional<ImportedProvenance> comfyUI(const QString &graph);
std::optional<ImportedProvenance> invokeAI(const QString &metadata);
std::optional<ImportedProvenance> novelAI(const Texts &texts);
std::optional<ImportedProvenance> midjourney(const QString &description);

} // namespace ImportMetadata
