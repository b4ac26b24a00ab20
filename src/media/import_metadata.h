#pragma once

#include "model/imported_provenance.h"

#include <stop_token>

// Finds the prompt and settings that other generators have embedded in a picture.
namespace ImportMetadata {

// None when nothing is found, whatever the reason: no failure is worth telling. The call waits for another process, so it belongs
// on a worker. After a stop it throws Cancelled.
std::optional<ImportedProvenance> read(const QString &path, const std::stop_token &stop = {});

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
