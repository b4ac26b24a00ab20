#include "media/decoder/picture_reader.h"

#include "base/error.h"
#include "media/foreign_file.h"
#include "media/picture.h"

#include <QColorSpace>
#include <QFile>
#include <QImageReader>
#include <QTransform>

#include <vips/vips.h>

namespace {

// What decoders that hold a picture whole may take on, and what those that pass it row by row may.
constexpr qint64 mostPixelsHeld = qint64(1) << 28;
constexpr qint64 mostPixelsStreamed = qint64(1) << 30;

constexpr std::array loaders{"VipsForeignLoadPngSource", "VipsForeignLoadJpegSource", "VipsForeignLoadWebpSource",
    "VipsForeignLoadHeifSource", "VipsForeignLoadTiffSource", "VipsForeignLoadNsgifSource"};

struct Unref {
    void operator()(void *object) const { g_object_unref(object); }
};
template<class T>
using Owned = std::unique_ptr<T, Unref>;

class Unreadable : public PeloraError {
public:
    Unreadable()
        : PeloraError(u"This image could not be read."_s)
    {
        vips_error_clear();
    }
};

void startVips()
{
    struct Vips {
        Vips()
        {
            if (vips_init("pelora") != 0)
                qFatal("libvips doesn't start: %s", vips_error_buffer());
            vips_block_untrusted_set(TRUE);
            // Files change, and each picture is drawn once.
            vips_cache_set_max(0);
            // Callers draw several pictures at once.
            vips_concurrency_set(1);
            g_log_set_handler(
                "VIPS", G_LOG_LEVEL_WARNING, [](auto...) {}, nullptr);
        }
        ~Vips() { vips_shutdown(); }
    };
    static const Vips vips;
    // The library keeps buffers for each thread.
    struct ThreadEnd {
        ~ThreadEnd() { vips_thread_shutdown(); }
    };
    thread_local const ThreadEnd threadEnd;
}

gint64 readSource(VipsSourceCustom *, void *to, gint64 count, void *file)
{
    return static_cast<const ForeignFile *>(file)->read(to, count);
}

gint64 seekSource(VipsSourceCustom *, gint64 offset, int whence, void *file)
{
    return static_cast<const ForeignFile *>(file)->seek(offset, whence);
}

Owned<VipsSource> sourceOf(const ForeignFile &file)
{
    startVips();
    VipsSourceCustom *source = vips_source_custom_new();
    g_signal_connect(source, "read", G_CALLBACK(readSource), const_cast<ForeignFile *>(&file));
    g_signal_connect(source, "seek", G_CALLBACK(seekSource), const_cast<ForeignFile *>(&file));
    return Owned<VipsSource>(VIPS_SOURCE(source));
}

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

// A profile for other colours than the picture has, such as RGB in a grey one, would fail every conversion.
void dropUnfitProfile(VipsImage *image)
{
    const void *data = nullptr;
    std::size_t size = 0;
    if (vips_image_get_typeof(image, VIPS_META_ICC_NAME) != 0 && vips_image_get_blob(image, VIPS_META_ICC_NAME, &data, &size) == 0
        && !vips_icc_is_compatible_profile(image, data, size))
        vips_image_remove(image, VIPS_META_ICC_NAME);
}

Owned<VipsImage> load(VipsSource *source, const QByteArray &options = {})
{
    // What a loader can't pass row by row goes to memory: no temporary file can be made here.
    Owned<VipsImage> image(
        vips_image_new_from_source(source, options.constData(), "access", VIPS_ACCESS_SEQUENTIAL, "memory", TRUE, nullptr));
    if (!image)
        throw Unreadable();
    dropUnfitProfile(image.get());
    return image;
}

struct Header {
    Owned<VipsImage> image;
    bool held = false;    // whole in memory while it is decoded
    bool shrinks = false; // can be decoded at a half, a quarter or an eighth of its size
};

// None when the file is no picture of a known format.
std::optional<Header> headerOf(VipsSource *source)
{
    const char *loader = vips_foreign_find_load_source(source);
    const std::string_view name = loader ? loader : "";
    if (std::ranges::find(loaders, name) == loaders.end()) {
        vips_error_clear();
        return std::nullopt;
    }
    Header header{load(source)};
    header.held = name.find("Webp") != name.npos || name.find("Heif") != name.npos || name.find("Nsgif") != name.npos
        || vips_image_get_typeof(header.image.get(), "interlaced") != 0;
    header.shrinks = name.find("Jpeg") != name.npos;
    return header;
}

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

QByteArray blockOf(VipsImage *image, const char *name)
{
    const void *data = nullptr;
    std::size_t size = 0;
    if (vips_image_get_typeof(image, name) == 0 || vips_image_get_blob(image, name, &data, &size) != 0)
        return {};
    return {static_cast<const char *>(data), qsizetype(size)};
}

QColorSpace profileOf(VipsImage *image)
{
    return QColorSpace::fromIccProfile(blockOf(image, VIPS_META_ICC_NAME));
}

// 8 bits for each of red, green, blue and, where there is one, alpha.
Owned<VipsImage> plain(Owned<VipsImage> image)
{
    if (image->Type != VIPS_INTERPRETATION_sRGB || image->BandFmt != VIPS_FORMAT_UCHAR) {
        VipsImage *converted = nullptr;
        if (vips_colourspace(image.get(), &converted, VIPS_INTERPRETATION_sRGB, nullptr) != 0)
            throw Unreadable();
        image.reset(converted);
    }
    if (image->BandFmt != VIPS_FORMAT_UCHAR || image->Bands < 3 || image->Bands > 4)
        throw Unreadable();
    return image;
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

// The picture that the header belongs to, no smaller than needed, but smaller than stored where that spares work.
Owned<VipsImage> decoded(Header header, VipsSource *source, int longestSide, bool toSrgb)
{
    const int stored = std::max(header.image->Xsize, header.image->Ysize);
    int part = header.shrinks ? 8 : 1;
    while (part > 1 && stored / part < longestSide)
        part /= 2;
    if (part > 1)
        header.image = load(source, "shrink=" + QByteArray::number(part));
    // The library scales well, but takes longer for it than for all the rest: so only what would be large in memory.
    constexpr int large = 4096;
    const int side = toSrgb ? longestSide : std::max(longestSide, large);
    if (!toSrgb && std::max(header.image->Xsize, header.image->Ysize) <= side)
        return std::move(header.image);
    VipsImage *scaled = nullptr;
    if (vips_thumbnail_image(header.image.get(), &scaled, side, "height", side, "size", VIPS_SIZE_DOWN, "no_rotate", TRUE,
            toSrgb ? "export_profile" : nullptr, "srgb", nullptr)
        != 0)
        throw Unreadable();
    return Owned<VipsImage>(scaled);
}

QImage fitted(const QImage &picture, int longestSide)
{
    const QSize size = fittedInto(picture.size(), {longestSide, longestSide});
    return size == picture.size() ? picture : picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage read(const QString &path, int longestSide, PictureColors colors)
{
    const ForeignFile file(path);
    if (BmpReader bmp(file); bmp.applies())
        return fitted(bmp->read(), longestSide);

    file.seek(0, SEEK_SET);
    const Owned<VipsSource> source = sourceOf(file);
    auto header = headerOf(source.get());
    if (!header)
        return {};
    VipsImage *stored = header->image.get();
    if (qint64(stored->Xsize) * stored->Ysize > (header->held ? mostPixelsHeld : mostPixelsStreamed))
        return {};

    const QTransform upright = orientationOf(stored);
    QColorSpace ownProfile;
    if (colors == PictureColors::OwnProfile && stored->Type == VIPS_INTERPRETATION_sRGB)
        ownProfile = profileOf(stored);
    const bool toSrgb = !ownProfile.isValid() && vips_image_get_typeof(stored, VIPS_META_ICC_NAME) != 0;
    QImage picture = fitted(pixelsOf(plain(decoded(std::move(*header), source.get(), longestSide, toSrgb)).get()), longestSide);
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

PictureBlocks pictureBlocks(const ForeignFile &file)
{
    file.seek(0, SEEK_SET);
    const Owned<VipsSource> source = sourceOf(file);
    const auto header = headerOf(source.get());
    if (!header)
        return {};
    return {blockOf(header->image.get(), VIPS_META_EXIF_NAME), blockOf(header->image.get(), VIPS_META_IPTC_NAME)};
}

QImage readPicture(const QString &path, int longestSide, PictureColors colors)
{
    try {
        return read(path, longestSide, colors);
    } catch (const Unreadable &) {
        return {};
    }
}
