#include "media/decoder/plain_png.h"

#include "media/foreign_file.h"

#include <QtEndian>

#include <libdeflate.h>

#include <cstring>
#include <memory>

namespace {

constexpr qint64 mostBytes = 64 << 20;
constexpr qint64 mostPixels = 1 << 24;

struct Packed {
    int width = 0;
    int height = 0;
    int colors = 0;  // 3, or 4 with alpha
    QByteArray rows; // as one zlib stream
};

QByteArray contentsOf(const ForeignFile &file)
{
    constexpr QByteArrayView signature = "\x89PNG\r\n\x1a\n";
    QByteArray bytes(signature.size(), Qt::Uninitialized);
    file.seek(0, SEEK_SET);
    if (file.size() > mostBytes || file.read(bytes.data(), bytes.size()) != bytes.size() || bytes != signature)
        return {};
    bytes.resize(file.size() - signature.size());
    return file.read(bytes.data(), bytes.size()) == bytes.size() ? bytes : QByteArray();
}

// No rows where the file isn't plain.
Packed packedIn(QByteArray file)
{
    constexpr qsizetype frame = 12; // the size and type before a chunk, and the checksum behind it
    Packed picture;
    char *const start = file.data();
    qsizetype packed = 0;
    for (qsizetype at = 0; file.size() - at >= frame;) {
        const qsizetype size = qFromBigEndian<quint32>(start + at);
        const QByteArrayView type(start + at + 4, 4);
        const char *const content = start + at + 8;
        if (size > file.size() - at - frame || type == "iCCP" || type == "tRNS" || type == "eXIf")
            return {};
        if (type == "IHDR" && size == 13) {
            const quint32 width = qFromBigEndian<quint32>(content), height = qFromBigEndian<quint32>(content + 4);
            const QByteArrayView form(content + 8, 5); // bits, colours, packing, filters, interlacing
            const bool hasAlpha = form == QByteArrayView("\x08\x06\0\0\0", 5);
            if ((!hasAlpha && form != QByteArrayView("\x08\x02\0\0\0", 5)) || width == 0 || height == 0
                || quint64(width) * height > mostPixels)
                return {};
            picture = {int(width), int(height), hasAlpha ? 4 : 3, {}};
        } else if (type == "IDAT") {
            std::memmove(start + packed, content, std::size_t(size)); // over what has been read
            packed += size;
        } else if (type == "IEND") {
            file.truncate(packed);
            picture.rows = file;
            return picture;
        }
        at += size + frame;
    }
    return {};
}

// The colours of one pixel, with room to calculate.
using Pixel [[gnu::vector_size(16)]] = short;
using PixelBytes [[gnu::vector_size(8)]] = uchar;

Pixel pixelAt(const uchar *bytes)
{
    PixelBytes pixel{};
    std::memcpy(&pixel, bytes, 4);
    return __builtin_convertvector(pixel, Pixel);
}

Pixel distance(Pixel a, Pixel b)
{
    const Pixel one = a - b, other = b - a;
    return one > other ? one : other;
}

// The filters tell each pixel by its difference from what its neighbours let expect.
Pixel nothing(Pixel, Pixel, Pixel)
{
    return Pixel{};
}

Pixel leftOne(Pixel left, Pixel, Pixel)
{
    return left;
}

Pixel upperOne(Pixel, Pixel up, Pixel)
{
    return up;
}

Pixel average(Pixel left, Pixel up, Pixel)
{
    return (left + up) >> 1;
}

// The neighbour that is closest to left + up - corner.
Pixel closest(Pixel left, Pixel up, Pixel corner)
{
    const Pixel toLeft = distance(up, corner), toUp = distance(left, corner), toCorner = distance(left + up, corner + corner);
    const Pixel other = toCorner < toUp ? corner : up;
    return ((toUp < toLeft) | (toCorner < toLeft)) ? other : left;
}

template<int colors, Pixel (*expected)(Pixel left, Pixel up, Pixel corner)>
void restore(const uchar *row, const uchar *above, uchar *result, int width)
{
    Pixel left{}, corner{};
    for (int x = 0; x < width; ++x) {
        const Pixel up = pixelAt(above + 4 * x);
        left = (pixelAt(row + colors * x) + expected(left, up, corner)) & 255;
        corner = up;
        const auto pixel = __builtin_convertvector(left, PixelBytes);
        std::memcpy(result + 4 * x, &pixel, 4);
        if (colors == 3)
            result[4 * x + 3] = 255;
    }
}

// The row begins with the number of its filter. False when there is no such filter.
template<int colors>
bool restoreRow(const uchar *row, const uchar *above, uchar *result, int width)
{
    switch (*row) {
    case 0:
        restore<colors, nothing>(row + 1, above, result, width);
        return true;
    case 1:
        restore<colors, leftOne>(row + 1, above, result, width);
        return true;
    case 2:
        restore<colors, upperOne>(row + 1, above, result, width);
        return true;
    case 3:
        restore<colors, average>(row + 1, above, result, width);
        return true;
    case 4:
        restore<colors, closest>(row + 1, above, result, width);
        return true;
    default:
        return false;
    }
}

} // namespace

QImage readPlainPng(const ForeignFile &file)
{
    const Packed packed = packedIn(contentsOf(file));
    if (packed.rows.isEmpty())
        return {};
    const std::size_t rowSize = 1 + std::size_t(packed.width) * std::size_t(packed.colors);
    const std::size_t size = rowSize * std::size_t(packed.height);
    const auto rows = std::make_unique_for_overwrite<uchar[]>(size + 1); // four bytes are read of the last pixel, too
    const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> unpacker(
        libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
    if (!unpacker
        || libdeflate_zlib_decompress(
               unpacker.get(), packed.rows.constData(), std::size_t(packed.rows.size()), rows.get(), size, nullptr)
            != LIBDEFLATE_SUCCESS)
        return {};

    QImage picture(packed.width, packed.height, packed.colors == 3 ? QImage::Format_RGBX8888 : QImage::Format_RGBA8888);
    if (picture.isNull())
        return {};
    const QByteArray black(4 * packed.width, '\0');
    const uchar *above = reinterpret_cast<const uchar *>(black.constData());
    for (int y = 0; y < packed.height; ++y) {
        const uchar *const row = rows.get() + std::size_t(y) * rowSize;
        uchar *const result = picture.scanLine(y);
        if (!(packed.colors == 3 ? restoreRow<3> : restoreRow<4>)(row, above, result, packed.width))
            return {};
        above = result;
    }
    return picture;
}
