#include "media/decoder/picture_reader.h"

#include "media/decoder/plain_png.h"
#include "media/decoder/vips_picture.h"
#include "media/foreign_file.h"
#include "media/picture.h"
#include "media/plain_jpeg.h"

#include <QColorSpace>
#include <QFile>
#include <QImageReader>
#include <QTransform>
#include <QtEndian>

using namespace Vips;

namespace {

// BMP is read by another library, which is told so and guesses nothing.
class BmpReader {
public:
    explicit BmpReader(const ForeignFile &file)
    {
        m_file.open(file.descriptor(), QIODevice::ReadOnly);
        m_reader.setAutoDetectImageFormat(false);
        m_reader.setFormat("bmp");
        m_reader.setDevice(&m_file);
    }
    bool applies() { return m_file.peek(2) == "BM"; }
    QImageReader *operator->() { return &m_reader; }

private:
    QFile m_file;
    QImageReader m_reader;
};

// From stored to upright, by the number that cameras write.
QTransform orientationOf(VipsImage *image)
{
    switch (vips_image_get_orientation(image)) {
    case 2:
        return {-1, 0, 0, 1, 0, 0};
    case 3:
        return {-1, 0, 0, -1, 0, 0};
    case 4:
        return {1, 0, 0, -1, 0, 0};
    case 5:
        return {0, 1, 1, 0, 0, 0};
    case 6:
        return {0, 1, -1, 0, 0, 0};
    case 7:
        return {0, -1, -1, 0, 0, 0};
    case 8:
        return {0, -1, 1, 0, 0, 0};
    default:
        return {};
    }
}

QColorSpace profileOf(VipsImage *image)
{
    const QByteArray profile = blockOf(image, VIPS_META_ICC_NAME);
    return profile.isEmpty() ? QColorSpace() : QColorSpace::fromIccProfile(profile);
}

// Computes the picture on this thread, from top to bottom: the library's own threads would only get in each other's way.
QImage pixelsOf(VipsImage *image)
{
    constexpr int rowsAtOnce = 64;
    QImage result(image->Xsize, image->Ysize, image->Bands == 4 ? QImage::Format_RGBA8888 : QImage::Format_RGB888);
    const Owned<VipsRegion> region(vips_region_new(image));
    if (result.isNull() || !region)
        throw Unreadable();
    for (int top = 0; top < image->Ysize; top += rowsAtOnce) {
        const VipsRect rows{0, top, image->Xsize, std::min(rowsAtOnce, image->Ysize - top)};
        if (vips_region_prepare(region.get(), &rows) != 0)
            throw Unreadable();
        for (int y = top; y < top + rows.height; ++y)
            std::memcpy(result.scanLine(y), VIPS_REGION_ADDR(region.get(), 0, y), std::size_t(image->Xsize) * image->Bands);
    }
    return result;
}

// The part of the picture that the header belongs to, no smaller than needed, but smaller than stored where that spares work.
Owned<VipsImage> decoded(Header header, VipsSource *source, const QRect &part, int longestSide, bool toSrgb)
{
    const bool isWhole = part.size() == QSize(header.image->Xsize, header.image->Ysize);
    const int stored = longerSide(part.size());
    longestSide = std::min(longestSide, stored); // the library knows no larger numbers than a picture may have
    int share = header.shrinks && isWhole ? 8 : 1;
    while (share > 1 && stored / share < longestSide)
        share /= 2;
    if (share > 1)
        header.image = load(source, "shrink=" + QByteArray::number(share));
    if (!isWhole)
        header.image = made(vips_extract_area, header.image.get(), part.x(), part.y(), part.width(), part.height());
    // The library scales well, but takes longer for it than for all the rest: so only what would be large in memory.
    constexpr int large = 4096;
    const int side = toSrgb ? longestSide : std::max(longestSide, large);
    if (!toSrgb && std::max(header.image->Xsize, header.image->Ysize) <= side)
        return std::move(header.image);
    return made(vips_thumbnail_image, header.image.get(), side, "height", side, "size", VIPS_SIZE_DOWN, "no_rotate", TRUE,
        toSrgb ? "export_profile" : nullptr, "srgb");
}

QImage fitted(const QImage &picture, int longestSide)
{
    const QSize size = fittedInto(picture.size(), {longestSide, longestSide});
    return size == picture.size() ? picture : picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage read(const QString &path, int longestSide, PictureColors colors, const QRect &part, bool hasToBeWhole)
{
    const ForeignFile file(path);
    if (BmpReader bmp(file); bmp.applies()) {
        const QImage whole = bmp->read();
        return fitted(part.isNull() ? whole : whole.copy(part), longestSide);
    }
    if (part.isNull()) {
        if (const QImage png = readPlainPng(file); !png.isNull())
            return fitted(png, longestSide);
        const auto sizeFor = [&](QSize size) { return fittedInto(size, {longestSide, longestSide}); };
        if (const QImage jpeg = readPlainJpeg(path, sizeFor); !jpeg.isNull())
            return jpeg;
    }

    file.seek(0, SEEK_SET);
    const Owned<VipsSource> source = sourceOf(file);
    auto header = headerOf(source.get(), hasToBeWhole);
    if (!header || header->isTooLarge())
        return {};
    VipsImage *stored = header->image.get();
    const QTransform upright = orientationOf(stored);
    const QRect whole(0, 0, stored->Xsize, stored->Ysize);
    const QTransform toStored = QImage::trueMatrix(upright, whole.width(), whole.height()).inverted();
    const QRect storedPart = part.isNull() ? whole : toStored.mapRect(part) & whole;
    if (storedPart.isEmpty())
        return {};

    QColorSpace ownProfile;
    if (colors == PictureColors::OwnProfile && stored->Type == VIPS_INTERPRETATION_sRGB)
        ownProfile = profileOf(stored);
    const bool toSrgb = !ownProfile.isValid() && vips_image_get_typeof(stored, VIPS_META_ICC_NAME) != 0;
    const Owned<VipsImage> pixels = plain(decoded(std::move(*header), source.get(), storedPart, longestSide, toSrgb));
    QImage picture = fitted(pixelsOf(pixels.get()), longestSide);
    if (!upright.isIdentity())
        picture = picture.transformed(upright);
    picture.setColorSpace(ownProfile);
    return picture;
}

} // namespace

std::optional<PictureInfo> pictureInfo(const QString &path)
{
    const ForeignFile file(path);
    if (BmpReader bmp(file); bmp.applies()) {
        if (!bmp->size().isValid())
            throw Unreadable();
        return PictureInfo{bmp->size(), bmp->imageFormat() == QImage::Format_ARGB32};
    }
    file.seek(0, SEEK_SET);
    const Owned<VipsSource> source = sourceOf(file);
    const auto header = headerOf(source.get());
    if (!header)
        return std::nullopt;
    VipsImage *image = header->image.get();
    const QSize stored(image->Xsize, image->Ysize);
    const bool turned = vips_image_get_orientation(image) >= 5;
    return PictureInfo{turned ? stored.transposed() : stored, bool(vips_image_hasalpha(image)), header->shrinks};
}

// libvips reads the first picture of an animated PNG, and doesn't tell of the others.
static bool isAnimatedPng(const ForeignFile &file)
{
    constexpr QByteArrayView signature = "\x89PNG\r\n\x1a\n";
    char start[8];
    file.seek(0, SEEK_SET);
    if (file.read(start, sizeof start) != sizeof start || signature != QByteArrayView(start, sizeof start))
        return false;
    struct {
        quint32 size;
        char type[4];
        quint32 count; // of frames, where the chunk tells of an animation
    } chunk;
    while (file.read(&chunk, sizeof chunk) == sizeof chunk) {
        const QByteArrayView type(chunk.type, sizeof chunk.type);
        if (type == "acTL")
            return qFromBigEndian(chunk.count) > 1;
        if (type == "IDAT")
            return false;
        file.seek(qint64(qFromBigEndian(chunk.size)), SEEK_CUR); // the checksum is as long as the count
    }
    return false;
}

bool isSinglePicture(const QString &path)
{
    try {
        const ForeignFile file(path);
        if (BmpReader bmp(file); bmp.applies())
            return bmp->size().isValid();
        if (isAnimatedPng(file))
            return false;
        file.seek(0, SEEK_SET);
        const Owned<VipsSource> source = sourceOf(file);
        const auto header = headerOf(source.get());
        return header && vips_image_get_n_pages(header->image.get()) == 1;
    } catch (const Unreadable &) {
        return false;
    }
}

PictureBlocks pictureBlocks(const ForeignFile &file)
{
    file.seek(0, SEEK_SET);
    const Owned<VipsSource> source = sourceOf(file);
    const auto header = headerOf(source.get());
    if (!header)
        return {};
    return {blockOf(header->image.get(), VIPS_META_EXIF_NAME), blockOf(header->image.get(), VIPS_META_IPTC_NAME)};
}

QImage readPicture(const QString &path, int longestSide, PictureColors colors, const QRect &part)
{
    try {
        return read(path, longestSide, colors, part, false);
    } catch (const Unreadable &) {
        return {};
    }
}

QImage readWholePicture(const QString &path, int longestSide, PictureColors colors)
{
    try {
        return read(path, longestSide, colors, {}, true);
    } catch (const Unreadable &) {
        return {};
    }
}
