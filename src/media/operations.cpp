#include "media/operations.h"

QDataStream &operator<<(QDataStream &stream, const MediaMetadata &metadata)
{
    return stream << metadata.type << metadata.width << metadata.height << metadata.duration << metadata.fileSize
                  << metadata.mimeType;
}

QDataStream &operator>>(QDataStream &stream, MediaMetadata &metadata)
{
    return stream >> metadata.type >> metadata.width >> metadata.height >> metadata.duration >> metadata.fileSize
        >> metadata.mimeType;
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
