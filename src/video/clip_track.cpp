#include "video/clip_track.h"

#include "model/sequence.h"

#include <algorithm>
#include <cmath>

// A damaged file may claim any rate.
static int wholeRate(const MediaFacts &facts)
{
    return int(std::lround(std::clamp(facts.frameRate, 1.0, 1000.0)));
}

void ClipTrack::countRate(const MediaFacts &facts)
{
    m_frameRate = std::max(m_frameRate, wholeRate(facts));
}

void ClipTrack::add(const QString &file, const MediaFacts &facts, MediaTime from, MediaTime to)
{
    m_pieces.append({file, facts, from, to});
}

MediaTime ClipTrack::afterRepeatedFrame(const MediaFacts &facts)
{
    return facts.frameRate > 0 ? mediaTime(1, wholeRate(facts)) : MediaTime();
}

Timeline ClipTrack::timeline(double crossfade, double volume) const
{
    QList<double> lengths;
    for (const Piece &piece : m_pieces)
        lengths.append(secondsOf(piece.to - piece.from));
    const QList<double> overlaps = SequenceLayout::overlaps(lengths, crossfade);

    Timeline timeline{.size = m_pieces.first().facts.size, .frameRate = m_frameRate};
    for (qsizetype i = 0; i < m_pieces.size(); ++i) {
        const auto &[file, facts, from, to] = m_pieces[i];
        const MediaTime fadeIn = mediaTime(overlaps.value(i - 1));
        const MediaTime at = timeline.length - fadeIn;
        timeline.pictures.append({file, from, to, at});
        if (facts.hasSound && volume > 0)
            timeline.sounds.append({file, from, to, at, fadeIn, mediaTime(overlaps.value(i)), float(std::min(volume, 1.0))});
        timeline.length = timeline.pictures.last().end();
    }
    return timeline;
}
