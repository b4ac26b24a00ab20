/*
 * Mixes the sound pieces of a timeline into interleaved float blocks, at a position counted in
 * samples of one channel. The constructor places the pieces on the mix's sample grid as voices,
 * seek() only moves the position, and read() clears the block, adds the voices that overlap it
 * through mix() and moves on. A voice's file is opened by the first block that reaches it and
 * closed once the next sample lies outside it, so going back opens it anew.
 */
#include "media/decoder/timeline_sound.h"

#include "media/decoder/sources.h"

// A piece, and its file while that is open. Samples are counted at the rate of the mix.
struct TimelineSound::Voice {
    SoundPiece piece;
    qint64 start = 0; // in the mix
    qint64 count = 0; // until the file has been opened, a little too many
    qint64 first = 0; // in the file
    std::unique_ptr<SoundSource> source;
};

// The smaller gain wins where the fades overlap: with a length of 3 s and two fades of 2 s, at
// 1.75 s the fade-in gives 0.875 and the fade-out 0.625, so 0.625 is used.
static float gainAt(double time, double length, double fadeIn, double fadeOut)
{
    float gain = fadeIn > 0 && time < fadeIn ? float(time / fadeIn) : 1;
    if (fadeOut > 0 && time > length - fadeOut)
        gain = std::min(gain, float(std::max(length - time, 0.0) / fadeOut));
    return gain;
}

TimelineSound::TimelineSound(const Timeline &timeline, int rate, int channels, SoundConverter::Surround surround)
    : m_rate(rate)
    , m_channels(channels)
    , m_surround(surround)
    , m_length(nearestCount(timeline.length, rate))
{
    for (SoundPiece piece : timeline.sounds) {
        piece.from = std::max(piece.from, MediaTime());
        // Until mix() knows the file's own rate, the count has to err upwards, by 49 samples at
        // 48000, or a block could pass over the last samples of a piece.
        if (piece.to > piece.from)
            m_voices.push_back(
                {piece, nearestCount(piece.at, rate), nearestCount(piece.to - piece.from, rate) + rate / 1000 + 1});
    }
}

TimelineSound::~TimelineSound() = default;

void TimelineSound::seek(MediaTime time)
{
    m_position = std::clamp<qint64>(nearestCount(time, m_rate), 0, std::max<qint64>(m_length, 0));
}

std::span<float> TimelineSound::read(std::span<float> samples)
{
    const qint64 count = std::clamp<qint64>(m_length - m_position, 0, std::ssize(samples) / m_channels);
    samples = samples.first(std::size_t(count * m_channels));
    std::ranges::fill(samples, 0.F);
    const auto isBetween = [](const Voice &voice, qint64 from, qint64 to) {
        return voice.start < to && from < voice.start + voice.count;
    };
    for (Voice &voice : m_voices) {
        if (count > 0 && isBetween(voice, m_position, m_position + count))
            mix(voice, samples);
        // This looks at the first sample after the block, by the count that mix() may just have
        // corrected.
        if (!isBetween(voice, m_position + count, m_position + count + 1))
            voice.source.reset();
    }
    m_position += count;
    return samples;
}

void TimelineSound::mix(Voice &voice, std::span<float> samples)
{
    const SoundPiece &piece = voice.piece;
    if (!voice.source) {
        voice.source = std::make_unique<SoundSource>(piece.file, m_rate, m_channels, m_surround);
        // The piece is cut between the file's own samples.
        const int ownRate = voice.source->ownRate();
        const qint64 first = wholeCount(piece.from, ownRate);
        voice.first = av_rescale(first, m_rate, ownRate);
        voice.count = av_rescale(wholeCount(piece.to, ownRate) - first, m_rate, ownRate);
    }
    const qint64 from = std::max<qint64>(m_position - voice.start, 0);
    const qint64 to = std::min(m_position + std::ssize(samples) / m_channels - voice.start, voice.count);
    // Opening the file may have made the count smaller than the one read() went by, so nothing may
    // be left to mix.
    if (to <= from)
        return;
    m_read.resize(std::size_t((to - from) * m_channels));
    voice.source->read(voice.first + from, m_read);

    const double length = double(voice.count) / m_rate;
    const double fadeIn = secondsOf(piece.fadeIn);
    const double fadeOut = secondsOf(piece.fadeOut);
    const float *in = m_read.data();
    // A voice may begin inside the block: with the position at 1000 and a start at 1100, stereo
    // output begins 200 floats in.
    float *out = samples.data() + (voice.start + from - m_position) * m_channels;
    for (qint64 k = from; k < to; ++k) {
        const float gain = piece.volume * gainAt(double(k) / m_rate, length, fadeIn, fadeOut);
        for (int channel = 0; channel < m_channels; ++channel)
            *out++ += gain * *in++;
    }
}
