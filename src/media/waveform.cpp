#include "media/waveform.h"

#include "media/media_process.h"
#include "media/media_reader.h"
#include "media/sound_converter.h"

#include <QPainter>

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

QList<float> Waveform::levels(const QString &path, int count, std::stop_token stop)
{
    return MediaProcess::run<Operations::levels>(stop, path, count);
}

QImage Waveform::picture(const QList<float> &levels, QSize size)
{
    constexpr double margin = 28;
    QImage image(size, QImage::Format_RGB32);
    if (image.isNull())
        throw PeloraError(u"Cannot draw the waveform."_s);
    image.fill(QColor::fromRgbF(0.086F, 0.09F, 0.11F));
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    const double step = (size.width() - 2 * margin) / double(levels.size());
    const double middle = size.height() / 2.0;
    for (qsizetype i = 0; i < levels.size(); ++i) {
        const float t = float(i) / float(std::max<qsizetype>(1, levels.size() - 1));
        const double half = std::max((middle - margin) * double(levels[i]), 1.5);
        painter.fillRect(QRectF(margin + step * double(i) + step * 0.18, middle - half, step * 0.64, 2 * half),
            QColor::fromRgbF(0.953F - 0.408F * t, 0.365F + 0.121F * t, 0.537F + 0.428F * t));
    }
    return image;
}
