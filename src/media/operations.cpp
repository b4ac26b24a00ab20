#include "media/operations.h"

#include <QDataStream>

QDataStream &operator<<(QDataStream &stream, const MediaMetadata &metadata)
{
    return stream << metadata.type << metadata.width << metadata.height << metadata.duration.has_value()
                  << metadata.duration.value_or(0) << metadata.fileSize << metadata.mimeType;
}

QDataStream &operator>>(QDataStream &stream, MediaMetadata &metadata)
{
    bool hasDuration = false;
    double duration = 0;
    stream >> metadata.type >> metadata.width >> metadata.height >> hasDuration >> duration >> metadata.fileSize
        >> metadata.mimeType;
    if (hasDuration)
        metadata.duration = duration;
    return stream;
}

QDataStream &operator<<(QDataStream &stream, const PreparedReference &reference)
{
    return stream << reference.data << reference.type;
}

QDataStream &operator>>(QDataStream &stream, PreparedReference &reference)
{
    return stream >> reference.data >> reference.type;
}
