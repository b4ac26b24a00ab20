/*
 * Reads the stored parts of a sequence and works out when its pieces play. The lists are kept as
 * JSON and decoded anew on each call, and unreadable data gives an empty list. Joined sounds use
 * the same layout arithmetic as clips, with pauses added on top.
 */
#include "model/sequence.h"

#include "base/json.h"
#include "model/storyboard.h"

#include <algorithm>
#include <cmath>

template<class Entry>
static QList<Entry> decoded(const QByteArray &data)
{
    return decodeJsonIfValid<QList<Entry>>(data).value_or(QList<Entry>());
}

QList<SequenceClip> ClipSequence::clips() const
{
    return decoded<SequenceClip>(clipsData);
}

QList<SequenceSound> ClipSequence::sounds() const
{
    return decoded<SequenceSound>(soundsData);
}

std::optional<Storyboard> ClipSequence::storyboard() const
{
    return storyboardData ? decodeJsonIfValid<Storyboard>(*storyboardData) : std::nullopt;
}

// A stored name that isn't known counts as a plain cut.
SequenceTransition ClipSequence::cut() const
{
    return fromRawText<SequenceTransition>(transition).value_or(SequenceTransition::cut);
}

double seconds(SequenceTransition transition)
{
    return transition == SequenceTransition::crossfade ? 0.5 : transition == SequenceTransition::longCrossfade ? 1 : 0;
}

// Both ends are held within the recorded length: from 3 to 20 in a file of 10 seconds plays 7. A
// clip without a recorded length plays 0, as does one that ends before it starts.
double playedLength(const SequenceClip &clip, const Asset &asset)
{
    const double whole = asset.duration.value_or(0);
    return std::max(0.0, std::min(clip.end.value_or(whole), whole) - std::min(clip.start, whole));
}

QString playedClock(double seconds)
{
    // Rounded first, or 59.96 would be 60.0 seconds and 119.97 a minute and sixty.
    const qint64 tenths = std::isfinite(seconds) ? qRound64(std::max(0.0, seconds) * 10) : 0;
    if (tenths < 600)
        return u"%1 s"_s.arg(QString::number(double(tenths) / 10, 'f', 1));
    // The seconds are padded to four characters, so 65 gives "1:05.0".
    return u"%1:%2"_s.arg(tenths / 600).arg(QString::number(double(tenths % 600) / 10, 'f', 1), 4, u'0');
}

// One entry fewer than there are pieces. The limit of half a piece keeps the overlaps at its two
// ends from meeting.
QList<double> SequenceLayout::overlaps(const QList<double> &lengths, double crossfade)
{
    QList<double> overlaps;
    for (qsizetype i = 1; i < lengths.size(); ++i)
        overlaps.append(std::max(0.0, std::min({crossfade, lengths[i - 1] / 2, lengths[i] / 2})));
    return overlaps;
}

QList<double> SequenceLayout::starts(const QList<double> &lengths, double crossfade)
{
    const QList<double> shared = overlaps(lengths, crossfade);
    QList<double> starts(lengths.size());
    for (qsizetype i = 1; i < lengths.size(); ++i)
        starts[i] = starts[i - 1] + lengths[i - 1] - shared[i - 1];
    return starts;
}

double SequenceLayout::length(const QList<double> &lengths, double crossfade)
{
    return lengths.isEmpty() ? 0 : starts(lengths, crossfade).last() + lengths.last();
}

double silence(SoundJoinGap gap)
{
    return gap == SoundJoinGap::shortPause ? 0.3 : gap == SoundJoinGap::pause ? 1 : 0;
}

double crossfade(SoundJoinGap gap)
{
    return gap == SoundJoinGap::crossfade ? 0.5 : gap == SoundJoinGap::longCrossfade ? 2 : 0;
}

QList<double> joinOverlaps(const QList<double> &lengths, double crossfade)
{
    return SequenceLayout::overlaps(lengths, crossfade);
}

// A gap is either silence or a crossfade, so one of the two terms is 0. Three sounds of 5 seconds
// with a pause of 1 last 17.
double joinedLength(const QList<double> &lengths, SoundJoinGap between)
{
    const double pauses = silence(between) * double(std::max<qsizetype>(lengths.size() - 1, 0));
    return SequenceLayout::length(lengths, crossfade(between)) + pauses;
}
