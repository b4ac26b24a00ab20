/*
 * Writes and reads, field by field, the structs that cross between processes. The bytes carry
 * neither names nor a version, so a reading operator has to take the fields in exactly the order
 * in which its writing partner puts them.
 */
#include "media/operations.h"

#include <cmath>

QDataStream &operator<<(QDataStream &stream, const MediaMetadata &metadata)
{
    return stream << metadata.type << metadata.width << metadata.height << metadata.duration << metadata.fileSize
                  << metadata.mimeType;
}

QDataStream &operator>>(QDataStream &stream, MediaMetadata &metadata)
{
    stream >> metadata.type >> metadata.width >> metadata.height >> metadata.duration >> metadata.fileSize >> metadata.mimeType;
    const double seconds = metadata.duration.value_or(0);
    // A negative type turns into a huge std::size_t, so one comparison rejects both ends of the
    // range. A missing duration counts as 0 and passes; NaN fails the comparison with 0, infinity
    // fails isfinite().
    if (std::size_t(metadata.type) >= rawValues<MediaType>.size() || metadata.width < 0 || metadata.height < 0
        || !(seconds >= 0 && std::isfinite(seconds)))
        stream.setStatus(QDataStream::ReadCorruptData);
    return stream;
}

QDataStream &operator<<(QDataStream &stream, const ImportedProvenance &provenance)
{
    return stream << provenance.tool << provenance.prompt << provenance.negativePrompt << provenance.model << provenance.seed
                  << provenance.settings;
}

QDataStream &operator>>(QDataStream &stream, ImportedProvenance &provenance)
{
    return stream >> provenance.tool >> provenance.prompt >> provenance.negativePrompt >> provenance.model >> provenance.seed
        >> provenance.settings;
}

QDataStream &operator<<(QDataStream &stream, const PreparedReference &reference)
{
    return stream << reference.data << reference.type;
}

QDataStream &operator>>(QDataStream &stream, PreparedReference &reference)
{
    return stream >> reference.data >> reference.type;
}
