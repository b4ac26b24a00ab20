/*
 * Builds the timeline of a single file, and carries timelines and media facts through a
 * QDataStream. Lists and nested values go through the operators for their elements. The fields
 * have neither names nor a version in the stream, so each pair of operators must keep the same
 * order, and writer and reader must change together.
 */
#include "media/timeline.h"

#include <QDataStream>

Timeline timelineOf(const QString &file, const MediaFacts &facts)
{
    return timelineOf(file, facts, {}, facts.length);
}

Timeline timelineOf(const QString &file, const MediaFacts &facts, MediaTime from, MediaTime to)
{
    // Times in the file become a length here: from 2 s to 5 s gives 3 s, while the pieces keep 2 s
    // and 5 s. Fields that aren't set, such as the frame rate, keep their defaults.
    Timeline timeline{.length = to - from, .size = facts.size};
    if (facts.hasPictures)
        timeline.pictures.append({file, from, to});
    if (facts.hasSound)
        timeline.sounds.append({file, from, to});
    return timeline;
}

QDataStream &operator<<(QDataStream &stream, MediaTime time)
{
    // Only the bare number of ticks is written, so both ends need the same unit for MediaTime.
    return stream << time.count();
}

QDataStream &operator>>(QDataStream &stream, MediaTime &time)
{
    qint64 ticks = 0;
    // A stream that has run out yields zero here; its status() tells that apart from a real zero.
    stream >> ticks;
    time = MediaTime(ticks);
    return stream;
}

QDataStream &operator<<(QDataStream &stream, const MediaFacts &facts)
{
    return stream << facts.length << facts.hasPictures << facts.hasSound << facts.size << facts.frameRate << facts.sampleRate
                  << facts.channels;
}

QDataStream &operator>>(QDataStream &stream, MediaFacts &facts)
{
    return stream >> facts.length >> facts.hasPictures >> facts.hasSound >> facts.size >> facts.frameRate >> facts.sampleRate
        >> facts.channels;
}

QDataStream &operator<<(QDataStream &stream, const PicturePiece &piece)
{
    return stream << piece.file << piece.from << piece.to << piece.at;
}

QDataStream &operator>>(QDataStream &stream, PicturePiece &piece)
{
    return stream >> piece.file >> piece.from >> piece.to >> piece.at;
}

QDataStream &operator<<(QDataStream &stream, const SoundPiece &piece)
{
    return stream << piece.file << piece.from << piece.to << piece.at << piece.fadeIn << piece.fadeOut << piece.volume;
}

QDataStream &operator>>(QDataStream &stream, SoundPiece &piece)
{
    return stream >> piece.file >> piece.from >> piece.to >> piece.at >> piece.fadeIn >> piece.fadeOut >> piece.volume;
}

QDataStream &operator<<(QDataStream &stream, const Timeline &timeline)
{
    return stream << timeline.pictures << timeline.sounds << timeline.length << timeline.size << timeline.frameRate;
}

QDataStream &operator>>(QDataStream &stream, Timeline &timeline)
{
    return stream >> timeline.pictures >> timeline.sounds >> timeline.length >> timeline.size >> timeline.frameRate;
}
