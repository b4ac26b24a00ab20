/*
 * Shrinks sizes and encodes pictures in memory; an empty array is the sign of failure.
 */
#include "media/picture.h"

#include <QBuffer>
#include <QColorSpace>
#include <QPainter>

QSize fittedInto(QSize size, QSize box)
{
    if (size.width() <= box.width() && size.height() <= box.height())
        return size;
    // A thin side can round away: 4000x10 in a box of 100x100 gives 100x0.25, then 100x0, and the
    // last step makes it 100x1.
    return QSizeF(size).scaled(box, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
}

QByteArray jpegOf(const QImage &picture, int quality)
{
    QImage opaque = picture;
    if (picture.hasAlphaChannel()) {
        opaque = QImage(picture.size(), QImage::Format_RGB32);
        opaque.setColorSpace(picture.colorSpace());
        opaque.fill(Qt::white);
        // The painter is a temporary, so it has ended before save() reads the picture.
        QPainter(&opaque).drawImage(0, 0, picture);
    }
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    return opaque.save(&buffer, "JPEG", quality) ? buffer.data() : QByteArray();
}

QByteArray pngOf(const QImage &picture, Packing packing)
{
    constexpr int quick = 80; // on a scale from 0, the tightest, to 100, not packed at all
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    return picture.save(&buffer, "PNG", packing == Packing::Quick ? quick : -1) ? buffer.data() : QByteArray();
}
