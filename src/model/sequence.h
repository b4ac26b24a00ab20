#pragma once

#include "model/asset.h"
#include "model/collections.h"

// What a sequence holds, and when each of its clips and sounds plays. All times are seconds.

// An entry of a sequence's clip list. One clip may have several.
struct SequenceClip {
    QUuid id;
    QUuid assetID;
    double start = 0;          // where playing begins in the clip's file
    std::optional<double> end; // none to play to the end of the file
    bool operator==(const SequenceClip &) const = default;
};
template<>
inline constexpr auto describe<SequenceClip> = table("SequenceClip", field("id", &SequenceClip::id),
    field("assetID", &SequenceClip::assetID), field("start", &SequenceClip::start), field("end", &SequenceClip::end));

// A sound bed: a sound, or the sound of a clip, laid under a sequence.
struct SequenceSound {
    QUuid id;
    QUuid assetID;
    double at = 0;             // when the sound sets in, counted from the sequence's start
    double start = 0;          // where playing begins in the sound's file
    std::optional<double> end; // none to play to the end of the file
    double volume = 1;
    bool operator==(const SequenceSound &) const = default;
};
template<>
inline constexpr auto describe<SequenceSound> = table("SequenceSound", field("id", &SequenceSound::id),
    field("assetID", &SequenceSound::assetID), field("at", &SequenceSound::at), field("start", &SequenceSound::start),
    field("end", &SequenceSound::end), field("volume", &SequenceSound::volume));

// How one clip gives way to the next.
enum class SequenceTransition { cut, crossfade, longCrossfade };
template<>
inline constexpr auto rawValues<SequenceTransition> = std::to_array<const char *>({"cut", "crossfade", "longCrossfade"});
double seconds(SequenceTransition transition); // the most that neighbours overlap

// How long an entry plays, by the length that the library has recorded of its clip.
double playedLength(const SequenceClip &clip, const Asset &asset);

QString playedClock(double seconds); // "7.5 s", "1:15.3"

// Lays out pieces of given lengths, one after the other. A crossfade never takes more than half of either neighbour.
namespace SequenceLayout {

QList<double> overlaps(const QList<double> &lengths, double crossfade); // how long each piece overlaps the next
QList<double> starts(const QList<double> &lengths, double crossfade);
double length(const QList<double> &lengths, double crossfade);

} // namespace SequenceLayout

// What goes between sounds that are joined.
enum class SoundJoinGap { none, shortPause, pause, crossfade, longCrossfade };
template<>
inline constexpr auto rawValues<SoundJoinGap> = std::to_array<const char *>(
    {"none", "shortPause", "pause", "crossfade", "longCrossfade"});
double silence(SoundJoinGap gap);
double crossfade(SoundJoinGap gap);

QList<double> joinOverlaps(const QList<double> &lengths, double crossfade);
double joinedLength(const QList<double> &lengths, SoundJoinGap between);
