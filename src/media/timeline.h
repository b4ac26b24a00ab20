#pragma once

#include "media/media_time.h"

#include <QList>
#include <QSize>
#include <QString>

class QDataStream;

// What the engine needs to know of a clip or sound file.
struct MediaFacts {
    MediaTime length{}; // of a sound, exact to the sample; of a clip, to the end of its longer stream
    bool hasPictures = false;
    bool hasSound = false;
    QSize size;           // of the pictures, upright and with square pixels
    double frameRate = 0; // the average; 0 when the file doesn't tell
    int sampleRate = 0;
    int channels = 0;

    bool operator==(const MediaFacts &) const = default;
};

// A frame of a clip that can be saved as a picture.
enum class ClipFrame { first, last };

// The pictures of a file from `from` until `to`, shown from `at` on. The last picture stays where the file's pictures end early.
struct PicturePiece {
    QString file; // absolute
    MediaTime from{};
    MediaTime to{};
    MediaTime at{};

    MediaTime end() const { return at + to - from; }
    bool operator==(const PicturePiece &) const = default;
};

// The sound of a file from `from` until `to`, heard from `at` on. Silence follows where the file's sound ends early.
struct SoundPiece {
    QString file; // absolute
    MediaTime from{};
    MediaTime to{};
    MediaTime at{};
    MediaTime fadeIn{};  // linear, from `at` on
    MediaTime fadeOut{}; // linear, until end()
    float volume = 1;

    MediaTime end() const { return at + to - from; }
    bool operator==(const SoundPiece &) const = default;
};

// What the engine plays or writes to a file: a whole file, a trim, a join and a sequence are all timelines.
struct Timeline {
    // The pictures follow each other in this order. Where a piece begins before the one before it ends, that one fades out over
    // it.
    QList<PicturePiece> pictures;
    // The sounds are added up, in any order. Each must name a file that has sound.
    QList<SoundPiece> sounds;
    MediaTime length{}; // whatever lies behind it is cut off
    // Every picture is fitted into this size, upright and centred. A written clip has its sides rounded to even numbers.
    QSize size;
    // Frames per second. With 0 the pictures keep the times that they have in their files, and pieces must not overlap.
    int frameRate = 0;

    bool operator==(const Timeline &) const = default;
};

// The timeline of a whole file, and that of a part of it.
Timeline timelineOf(const QString &file, const MediaFacts &facts);
Timeline timelineOf(const QString &file, const MediaFacts &facts, MediaTime from, MediaTime to);

QDataStream &operator<<(QDataStream &stream, MediaTime time);
QDataStream &operator>>(QDataStream &stream, MediaTime &time);
QDataStream &operator<<(QDataStream &stream, const MediaFacts &facts);
QDataStream &operator>>(QDataStream &stream, MediaFacts &facts);
QDataStream &operator<<(QDataStream &stream, const PicturePiece &piece);
QDataStream &operator>>(QDataStream &stream, PicturePiece &piece);
QDataStream &operator<<(QDataStream &stream, const SoundPiece &piece);
QDataStream &operator>>(QDataStream &stream, SoundPiece &piece);
QDataStream &operator<<(QDataStream &stream, const Timeline &timeline);
QDataStream &operator>>(QDataStream &stream, Timeline &timeline);
