#include "media/import_metadata.h"

#include "media/media_process.h"

std::optional<ImportedProvenance> ImportMetadata::read(const QString &path, const std::stop_token &stop)
{
    try {
        return MediaProcess::run<Operations::importMetadata>(stop, path);
    } catch (const PeloraError &) {
        return std::nullopt;
    }
}
