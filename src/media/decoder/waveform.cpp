#include "media/waveform.h"

#include "media/decoder/media_reader.h"
#include "media/decoder/sound_converter.h"
#include "media/operations.h"

static std::vector<qint16> samplesOf(const QString &path)
{
    constexpr int rate = 8000;
    constexpr std::size_t most = Waveform::longest * rate;

    MediaReader reader(path);
    if (!reader.sound())
        throw PeloraError(u"This file has no sound to draw."_s);
    reader.decode(reader.sound());
    SoundConverter converter(AV_SAMPLE_FMT_S16, rate, AV_CHANNEL_LAYOUT_MONO);
    std::vector<qint16> samples;
    for (bool more = true; more && samples.size() < most;) {
        const AVFrame *frame = reader.nextFrame();
        more = frame;
        const AVFrame *converted = converter.convert(frame);
        const auto *first = reinterpret_cast<const qint16 *>(converted->data[0]);
        samples.insert(samples.end(), first, first + converted->nb_samples);
    }
    samples.resize(std::min(samples.size(), most));
    return samples;
}

QList<float> Operations::levels(const QString &path, int count)
{
    const std::vector<qint16> samples = samplesOf(path);
    if (samples.empty())
        throw PeloraError(u"This sound is empty."_s);
    const std::size_t window = std::max<std::size_t>(1, samples.size() / std::size_t(count));
    QList<float> levels;
    for (std::size_t start = 0; start < samples.size() && levels.size() < count; start += window) {
        int peak = 0;
        for (std::size_t i = start; i < std::min(start + window, samples.size()); ++i)
            peak = std::max(peak, std::abs(int(samples[i])));
        levels.append(float(peak) / 32767);
    }
    const float loudest = std::max(0.05F, *std::ranges::max_element(levels));
    for (float &level : levels)
        level /= loudest;
    return levels;
}
