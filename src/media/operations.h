#pragma once

#include "media/picture.h"
#include "media/picture_file.h"
#include "media/timeline.h"
#include "media/uploads.h"
#include "model/enums.h"
#include "model/imported_provenance.h"
#include "model/media_metadata.h"

#include <QDataStream>

#include <optional>

class Channel;

// What pelora-media does with foreign files. The application names these functions to MediaProcess::run() and start(), and can't
// call them: they are written in media/decoder, which it doesn't link.
namespace Operations {

MediaMetadata inspect(const QString &path);
std::optional<ImportedProvenance> importMetadata(const QString &path);
QByteArray thumbnail(const QString &source, MediaType type);
bool isSeeThrough(const QString &path);
QList<float> levels(const QString &path, int count);
float peakDecibels(const QString &path);
DecodedPicture shownPicture(const QString &path, QSize box, Qt::AspectRatioMode mode, bool whole);
DecodedPicture picturePart(const QString &path, QRect part, int longestSide);

PreparedReference picture(const QString &path, qint64 limit);
PreparedReference sound(const QString &path, qint64 limit);
PreparedReference clip(const QString &path, qint64 limit);
QByteArray soundTrack(const QString &clip);

MediaFacts probe(const QString &file);
// These get the open output in a message of its own, and send an empty message when it is written.
void renderClip(const Channel &channel, const Timeline &timeline);
void renderSound(const Channel &channel, const QList<SoundPiece> &pieces);
void captureFrame(const Channel &channel, const QString &clip, ClipFrame frame);
void cutOut(const Channel &channel, const QString &picture, const QString &mask);
void convertPicture(const Channel &channel, const QString &picture, PictureFormat format, int longestSide);
void confine(const Channel &channel, const QString &original, const QString &result, const QList<QRectF> &areas, QRect piece);
// Answers a Playback for as long as that lives.
void play(const Channel &channel, const QString &file, const Timeline &timeline);

template<auto... operations>
struct List {
};
inline constexpr List<inspect, importMetadata, thumbnail, isSeeThrough, levels, peakDecibels, shownPicture, picturePart, picture,
    sound, clip, soundTrack, probe, renderClip, renderSound, captureFrame, cutOut, convertPicture, confine, play>
    all;

} // namespace Operations

template<class T>
QDataStream &operator<<(QDataStream &stream, const std::optional<T> &value)
{
    stream << value.has_value();
    return value ? stream << *value : stream;
}

template<class T>
QDataStream &operator>>(QDataStream &stream, std::optional<T> &value)
{
    bool has = false;
    stream >> has;
    return has ? stream >> value.emplace() : stream;
}

QDataStream &operator<<(QDataStream &stream, const MediaMetadata &metadata);
QDataStream &operator>>(QDataStream &stream, MediaMetadata &metadata);
QDataStream &operator<<(QDataStream &stream, const ImportedProvenance &provenance);
QDataStream &operator>>(QDataStream &stream, ImportedProvenance &provenance);
QDataStream &operator<<(QDataStream &stream, const PreparedReference &reference);
QDataStream &operator>>(QDataStream &stream, PreparedReference &reference);
