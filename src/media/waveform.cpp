/*
 * Has a sound's peaks and its loudest level measured by MediaProcess jobs, and draws such peaks as
 * a picture. Only the drawing happens in the calling thread.
 */
#include "media/waveform.h"

#include "media/media_process.h"

#include <QPainter>

QList<float> Waveform::levels(const QString &path, int count, std::stop_token stop)
{
    return MediaProcess::run<Operations::levels>(stop, path, count);
}

float Waveform::peakDecibels(const QString &path, std::stop_token stop)
{
    return MediaProcess::run<Operations::peakDecibels>(stop, path);
}

QImage Waveform::picture(const QList<float> &levels, QSize size)
{
    constexpr double margin = 28;
    QImage image(size, QImage::Format_RGB32);
    // QImage is null for an empty size or when memory runs out, and a painter can't draw on it.
    if (image.isNull())
        throw PeloraError(u"Cannot draw the waveform."_s);
    image.fill(QColor::fromRgbF(0.086F, 0.09F, 0.11F));
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    // An empty list gives no usable step, but then the loop doesn't run either.
    const double step = (size.width() - 2 * margin) / double(levels.size());
    const double middle = size.height() / 2.0;
    for (qsizetype i = 0; i < levels.size(); ++i) {
        // Runs from 0 at the first bar to 1 at the last and blends the colour. The maximum keeps a
        // single level from dividing by zero.
        const float t = float(i) / float(std::max<qsizetype>(1, levels.size() - 1));
        // Even silence gets a bar 3 pixels high.
        const double half = std::max((middle - margin) * double(levels[i]), 1.5);
        // With a step of 10 the bar is 6.4 wide, with 1.8 free on either side.
        painter.fillRect(QRectF(margin + step * double(i) + step * 0.18, middle - half, step * 0.64, 2 * half),
            QColor::fromRgbF(0.953F - 0.408F * t, 0.365F + 0.121F * t, 0.537F + 0.428F * t));
    }
    return image;
}
