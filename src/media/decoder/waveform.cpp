/*
 * Decodes a whole sound to measure its peaks. levels() reduces the peaks of a mono version at 8
 * kHz to bars relative to the loudest one, while peakDecibels() keeps the file's own rate and
 * channels and returns one value relative to full scale. Both loops pass the final null frame to
 * the converter too, to get the samples it still holds, and call limitProcessorTime() as the
 * decoding goes on.
 */
#include "media/waveform.h"

#include "media/decoder/limits.h"
#include "media/decoder/media_reader.h"
#include "media/decoder/sound_converter.h"
#include "media/operations.h"

#include <cmath>
#include <span>

// The peaks of equal stretches of time. A stretch is one sample, and twice as long whenever there would be too many.
static std::vector<int> peaksOf(const QString &path)
{
    constexpr int rate = 8000;
    // This is ten minutes at one sample each. A sound of 25 minutes has 12 million samples: the
    // list is halved at 4.8 and at 9.6 million, and ends as 3 million peaks of 4 samples.
    constexpr std::size_t most = 600 * rate;

    MediaReader reader(path);
    if (!reader.sound())
        throw PeloraError(u"This file has no sound to draw."_s);
    reader.decode(reader.sound());
    SoundConverter converter(AV_SAMPLE_FMT_S16, rate, AV_CHANNEL_LAYOUT_MONO);
    std::vector<int> peaks;
    int stretch = 1;
    int count = 0;   // of the samples in the last stretch
    int decoded = 0; // since the last check
    for (bool more = true; more;) {
        const AVFrame *frame = reader.nextFrame();
        more = frame;
        const AVFrame *converted = converter.convert(frame);
        decoded += converted->nb_samples;
        if (decoded >= int(most)) { // a sound of many hours may take longer than a file that hangs
            decoded = 0;
            limitProcessorTime();
        }
        const auto *first = reinterpret_cast<const qint16 *>(converted->data[0]);
        for (const qint16 sample : std::span(first, std::size_t(converted->nb_samples))) {
            if (count == 0)
                peaks.push_back(0);
            // The sample is widened first, since the absolute value of -32768 doesn't fit into 16
            // bits.
            peaks.back() = std::max(peaks.back(), std::abs(int(sample)));
            count = (count + 1) % stretch;
            // Halving waits until the last stretch is full, or an unfinished one would be merged
            // as if it were whole.
            if (count > 0 || peaks.size() < most)
                continue;
            // Merging in place works because peak i is written only after 2i and 2i + 1 have been
            // read, and later rounds read further on.
            for (std::size_t i = 0; i < most / 2; ++i)
                peaks[i] = std::max(peaks[2 * i], peaks[2 * i + 1]);
            peaks.resize(most / 2);
            stretch *= 2;
        }
    }
    return peaks;
}

QList<float> Operations::levels(const QString &path, int count)
{
    const std::vector<int> peaks = peaksOf(path);
    if (peaks.empty())
        throw PeloraError(u"This sound is empty."_s);
    // `count` has to be above zero. With fewer peaks than that the window is 1, so 3 peaks give 3
    // levels even if 10 were asked for.
    const std::size_t window = std::max<std::size_t>(1, peaks.size() / std::size_t(count));
    QList<float> levels;
    for (std::size_t start = 0; start < peaks.size() && levels.size() < count; start += window) {
        const auto first = peaks.begin() + std::ptrdiff_t(start);
        const auto last = peaks.begin() + std::ptrdiff_t(std::min(start + window, peaks.size()));
        levels.append(float(*std::max_element(first, last)) / 32767);
    }
    // The floor keeps near silence low, so a loudest level of 0.02 is drawn at 0.4 and not at full
    // height. It also prevents a division by zero.
    const float loudest = std::max(0.05F, *std::ranges::max_element(levels));
    for (float &level : levels)
        level /= loudest;
    return levels;
}

float Operations::peakDecibels(const QString &path)
{
    constexpr double silence = 1e-9;
    constexpr std::chrono::milliseconds tolerance(500); // a header may promise a little too much
    MediaReader reader(path);
    if (!reader.sound())
        throw PeloraError(u"This file has no sound."_s);
    const AVCodecParameters &form = *reader.sound()->codecpar;
    reader.decode(reader.sound());
    SoundConverter converter(AV_SAMPLE_FMT_FLT, form.sample_rate, form.ch_layout);
    // Starting above zero keeps the logarithm finite: pure silence gives -180 dB.
    double peak = silence;
    qint64 samples = 0;
    qint64 checkAt = 0;
    bool damaged = false;
    for (bool more = true; more;) {
        const AVFrame *frame = reader.nextFrame();
        more = frame;
        // The null frame is asked about as well, so damage after the last frame that could be
        // decoded still counts.
        damaged = damaged || reader.followsDamage();
        const AVFrame *converted = converter.convert(frame);
        samples += converted->nb_samples;
        if (samples >= checkAt) { // a sound of many hours may take longer than a file that hangs
            limitProcessorTime();
            checkAt = samples + qint64(600) * form.sample_rate;
        }
        const auto *first = reinterpret_cast<const float *>(converted->data[0]);
        // This sample format is interleaved, so the first plane holds the samples of all channels.
        for (const float sample : std::span(first, std::size_t(converted->nb_samples * form.ch_layout.nb_channels)))
            peak = std::max(peak, double(std::abs(sample)));
    }
    // The loudest sample might lie in the part that wasn't read. Of a promised 10 s, 9.6 s are
    // accepted and 9.4 s are not.
    if (damaged || mediaTime(samples, form.sample_rate) < reader.promisedLength() - tolerance)
        throw PeloraError(u"This sound could not be read to its end."_s);
    // Full scale is 0 dB and half of it about -6 dB; float samples above 1 give a positive value.
    return float(20 * std::log10(peak));
}
