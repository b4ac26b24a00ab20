/*
 * Draws a picture file for one place in a view, at its exact pixels. drawFor() picks one of three
 * ways, each of which gets a picture of about the right size from read(), then brings the result
 * into a screen format and rounds its corners. A failure ends as a null picture, which each step
 * passes on.
 */
#include "media/picture_place.h"

#include "base/error.h"
#include "media/picture_file.h"
#include "media/plain_jpeg.h"
#include "media/transparency.h"

#include <QPainter>
#include <QPainterPath>

#include <cmath>

namespace {

// As large as the box asks for, give or take a pixel; when it is to fill the box, no smaller.
QImage read(const QString &file, QSize box, Qt::AspectRatioMode mode, const std::stop_token &stop)
{
    // To fill a box of 100x100 it asks for 101x101, so that rounding leaves nothing short when
    // drawCropped() cuts out the middle.
    const bool fill = mode == Qt::KeepAspectRatioByExpanding;
    const auto sizeFor = [&](QSize stored) { return stored.scaled(fill ? box + QSize(1, 1) : box, mode).expandedTo({1, 1}); };
    // The quick way for small plain files comes first; a null result sends the rest to the shared
    // PictureFile.
    if (const QImage plain = readPlainJpeg(file, sizeFor); !plain.isNull())
        return plain;
    const QImage picture = PictureFile::of(file)->read(box, mode, stop);
    // One that is right as it is would only lose sharpness.
    if (picture.isNull() || picture.size().scaled(box, mode) == picture.size())
        return picture;
    return picture.scaled(sizeFor(picture.size()), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage onSquares(const QImage &picture, qreal scale)
{
    constexpr qreal square = 12;
    return Transparency::found(picture) ? Transparency::onSquares(picture, qRound(square * scale)) : picture;
}

// Each doubling of a tiny copy makes it smoother.
QImage darkAndBlurred(const QImage &picture, QSize size)
{
    // The shorter side becomes 8 pixels, so 1600x900 shrinks to 14x8 and three doublings bring it
    // to 112x64 before the last stretch to the place.
    QImage copy = picture.scaled(8, 8, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation);
    copy.convertTo(QImage::Format_RGB32);
    // 89 of 255 is a black veil of about 35 percent.
    QPainter(&copy).fillRect(copy.rect(), QColor(0, 0, 0, 89));
    for (int i = 0; i < 3; ++i)
        copy = copy.scaled(copy.size() * 2, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    copy = copy.scaled(size, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation);
    // The stretched copy covers the place and may stick out in one direction; this keeps its
    // middle.
    return copy.copy(QRect(QPoint((copy.width() - size.width()) / 2, (copy.height() - size.height()) / 2), size));
}

void drawShadow(QPainter &painter, const QRectF &rect, qreal blur)
{
    // The blur acts as a Gaussian whose deviation is half of `blur`, so this border is four
    // deviations wide and the shadow has faded out at its end.
    const QRect area = rect.adjusted(-2 * blur, -2 * blur, 2 * blur, 2 * blur).toAlignedRect();
    // The share of the shadow at each pixel of one direction.
    const auto shares = [blur](qreal from, qreal to, int first, int count) {
        std::vector<qreal> shares(count);
        for (int i = 0; i < count; ++i) {
            // Measured at the middle of the pixel. The share is near 1 deep inside the rectangle,
            // a half on its edge and near 0 far outside.
            const qreal at = first + i + 0.5;
            shares[i] = (std::erf((at - from) / blur * std::sqrt(2)) - std::erf((at - to) / blur * std::sqrt(2))) / 2;
        }
        return shares;
    };
    // A blurred rectangle is the product of its two directions, so erf() runs once per column and
    // row instead of once per pixel. At a corner that makes 0.5 * 0.5, a quarter of the full
    // strength.
    const std::vector<qreal> columns = shares(rect.left(), rect.right(), area.left(), area.width());
    const std::vector<qreal> rows = shares(rect.top(), rect.bottom(), area.top(), area.height());
    QImage shadow(area.size(), QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < shadow.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(shadow.scanLine(y));
        for (int x = 0; x < shadow.width(); ++x)
            line[x] = qRgba(0, 0, 0, int(0.35 * 255 * columns[x] * rows[y]));
    }
    painter.drawImage(area.topLeft(), shadow);
}

QImage drawMounted(const PicturePlace &place, const QString &file, const std::stop_token &stop)
{
    const int margin = qRound(6 * place.scale);
    // At a scale of 2 the margin is 12 pixels, so a place of 200x120 leaves 176x96. A place that
    // the margins use up gives a null picture.
    const QSize room = place.size - QSize(2 * margin, 2 * margin);
    const QImage picture = room.isEmpty() ? QImage() : onSquares(read(file, room, Qt::KeepAspectRatio, stop), place.scale);
    if (picture.isNull())
        return {};
    QImage mounted = darkAndBlurred(picture, place.size);
    QPainter painter(&mounted);
    QRect middle(QPoint(), picture.size());
    middle.moveCenter(mounted.rect().center());
    // Before the picture, which covers all but the rim of the shadow; it lies 2 points lower, as
    // if lit from above.
    drawShadow(painter, QRectF(middle).translated(0, 2 * place.scale), 5 * place.scale);
    painter.drawImage(middle.topLeft(), picture);
    return mounted;
}

QImage drawCropped(const PicturePlace &place, const QString &file, const std::stop_token &stop)
{
    const QImage picture = read(file, place.size, Qt::KeepAspectRatioByExpanding, stop);
    QRect middle(QPoint(), place.size);
    middle.moveCenter(picture.rect().center());
    return picture.isNull() ? picture : picture.copy(middle);
}

void roundCorners(QImage &picture, const PicturePlace &place)
{
    // Leaving here spares an opaque picture the alpha channel that the cutting needs.
    if (place.topRadius <= 0 && place.bottomRadius <= 0)
        return;
    picture.convertTo(QImage::Format_ARGB32_Premultiplied);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    // Painting now erases: the more opaque the paint, the less stays of the picture, and smoothed
    // edges erase in part.
    painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
    const QRect all = picture.rect();
    const auto cut = [&](qreal radius, const QRect &half) {
        // The path fills by the odd-even rule, so where both shapes overlap nothing is painted and
        // just the corners remain. With a radius of 0 the shapes are equal and nothing is erased.
        QPainterPath corners;
        corners.addRect(all);
        corners.addRoundedRect(all, radius * place.scale, radius * place.scale);
        painter.setClipRect(half);
        painter.fillPath(corners, Qt::black);
    };
    // The clips must not overlap, or smoothed pixels would be erased twice. Of 101 rows, the upper
    // half takes 51 and the lower one 50.
    const int middle = all.height() / 2;
    cut(place.topRadius, all.adjusted(0, 0, 0, -middle));
    cut(place.bottomRadius, all.adjusted(0, all.height() - middle, 0, 0));
}

} // namespace

QImage drawFor(const PicturePlace &place, const QString &file, const std::stop_token &stop)
{
    QImage picture;
    try {
        switch (place.fill) {
        case PicturePlace::Cropped:
            picture = drawCropped(place, file, stop);
            break;
        case PicturePlace::Fitted:
            picture = onSquares(read(file, place.size, Qt::KeepAspectRatio, stop), place.scale);
            break;
        case PicturePlace::Mounted:
            picture = drawMounted(place, file, stop);
            break;
        }
    } catch (const PeloraError &) {
        return {};
    }
    if (picture.isNull())
        return {};
    // The form that goes to the screen as it is.
    picture.convertTo(picture.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
    // May give an opaque picture an alpha channel, but in the premultiplied form that was chosen
    // above for such pictures.
    if (place.fill != PicturePlace::Fitted)
        roundCorners(picture, place);
    return picture;
}
