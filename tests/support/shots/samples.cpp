/*
 * Paints an evening landscape in code, so no picture has to be shipped. The file in the home
 * directory is written the first time it is asked for and reused after that.
 */
#include "support/shots/samples.h"

#include <QDir>
#include <QImage>
#include <QPainter>
#include <QPainterPath>

#include <cmath>

QString Samples::picture() const
{
    const QString file = QDir::home().filePath(u"Evening.png"_s);
    if (!QFile::exists(file))
        drawEvening({1200, 760}).save(file);
    return file;
}

QImage drawEvening(QSize size)
{
    QImage image(size, QImage::Format_RGB32);
    QPainter painter(&image);
    // The larger ratio fills the whole picture, and what sticks out is cut off. At 600 x 760 the
    // scale is max(0.5, 1) = 1, and the shift of -300 trims both sides equally.
    const qreal scale = std::max(size.width() / 1200., size.height() / 760.);
    painter.translate((size.width() - 1200 * scale) / 2, 0);
    painter.scale(scale, scale);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    QLinearGradient sky(0, 0, 0, 600);
    sky.setStops({{0, 0x2b3a67}, {0.6, 0xc97b84}, {1, 0xf4c095}});
    painter.fillRect(0, 0, 1200, 760, sky);
    painter.setBrush(QColor(0xffe8c2));
    painter.drawEllipse(QPointF(820, 400), 64, 64);
    // Later ranges lie 80 lower, are darker and cover the earlier ones.
    for (int range = 0; range < 4; ++range) {
        QPainterPath hills;
        hills.moveTo(0, 760);
        for (int x = 0; x <= 1200; x += 8)
            hills.lineTo(
                x, 420 + 80 * range + 46 * std::sin(x / (170.0 - 20 * range) + 2 * range) + 18 * std::sin(x / 61.0 + range));
        hills.lineTo(1200, 760);
        painter.setBrush(QColor::fromHsvF(0.93f - 0.05f * range, 0.35f, 0.5f - 0.11f * range));
        painter.drawPath(hills);
    }
    return image;
}
