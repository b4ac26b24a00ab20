/*
 * Judges whether a picture lets its background show, and paints pictures onto a checkerboard. The
 * overload for a path has its answer worked out by a MediaProcess job, while the one for a QImage
 * does the work in the calling thread.
 */
#include "media/transparency.h"

#include "media/media_process.h"

#include <QPainter>

namespace Transparency {

bool found(const QImage &picture)
{
    constexpr int side = 64;
    constexpr int visible = 245;
    if (!picture.hasAlphaChannel())
        return false;
    // The copy ignores the proportions, so 4096 pixels are judged whatever the size. ARGB32 makes
    // each pixel a plain QRgb, which the cast below relies on.
    const QImage small = picture.scaled(side, side).convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < small.height(); ++y) {
        const auto *row = reinterpret_cast<const QRgb *>(small.constScanLine(y));
        // An alpha of 244 counts as see-through, 245 no longer does.
        if (std::any_of(row, row + small.width(), [](QRgb pixel) { return qAlpha(pixel) < visible; }))
            return true;
    }
    return false;
}

QImage onSquares(const QImage &picture, int square)
{
    const int longest = std::max(picture.width(), picture.height());
    // A longest side of 1120 gives squares of 40; at 224 both branches give 8.
    if (square <= 0)
        square = longest >= 224 ? longest / 28 : 8;
    QImage result(picture.size(), QImage::Format_RGB32);
    result.fill(QColor::fromRgbF(0.96F, 0.96F, 0.96F));
    QPainter painter(&result);
    const QColor dark = QColor::fromRgbF(0.8F, 0.8F, 0.8F);
    // Rows count from the bottom, so the topmost may stick out: with a height of 20 and squares of
    // 8, row 2 starts at -4 and is clipped.
    for (int row = 0; row * square < result.height(); ++row) {
        // The corner at the lower left is light.
        const int top = result.height() - (row + 1) * square;
        for (int column = 1 - row % 2; column * square < result.width(); column += 2)
            painter.fillRect(column * square, top, square, square, dark);
    }
    painter.drawImage(0, 0, picture);
    return result;
}

} // namespace Transparency

bool Transparency::found(const QString &path, std::stop_token stop)
{
    try {
        return MediaProcess::run<Operations::isSeeThrough>(stop, path);
    } catch (const PeloraError &) {
        return false;
    }
}
