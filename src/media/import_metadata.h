#pragma once

#include "model/imported_provenance.h"

#include <stop_token>

// Finds the prompt and settings that other generators have embedded in a picture.
namespace ImportMetadata {

// None when nothing is found, whatever the reason: no failure is worth telling. The call waits for another process, so it belongs
// on a worker. After a stop it throws Cancelled.
std::optional<ImportedProvenance> read(const QString &path, const std::stop_token &stop = {});

} // namespace ImportMetadata
