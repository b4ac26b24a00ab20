/*
 * Opens picture files in libvips through callbacks that read and seek in a ForeignFile. sourceOf()
 * starts the library and wraps the file, headerOf() accepts it only for a listed loader, and
 * isTooLarge() judges the dimensions before the pixels are read. plain() then brings the picture
 * to 8-bit sRGB. Failures end as Unreadable or as no header, and both clear the library's error
 * text.
 */
#include "media/decoder/vips_picture.h"

#include "media/foreign_file.h"

#include <algorithm>
#include <array>
#include <string_view>

using namespace Vips;

namespace {

// What decoders that hold a picture whole may take on, and what those that pass it row by row may.
constexpr qint64 mostPixelsHeld = qint64(1) << 28;
constexpr qint64 mostPixelsStreamed = qint64(1) << 30;

// These are type names as vips_foreign_find_load_source() returns them. Formats beyond them, such
// as SVG or PDF, are turned down even if the library could load them.
constexpr std::array loaders{"VipsForeignLoadPngSource", "VipsForeignLoadJpegSource", "VipsForeignLoadWebpSource",
    "VipsForeignLoadHeifSource", "VipsForeignLoadTiffSource", "VipsForeignLoadNsgifSource"};

// The static object starts the library once, even when several threads arrive together. sourceOf()
// calls this, so a source has to exist before anything else here is used.
void startVips()
{
    struct Library {
        Library()
        {
            if (vips_init("pelora") != 0)
                qFatal("libvips doesn't start: %s", vips_error_buffer());
            // This blocks the operations that libvips itself marks as untrusted. It goes through
            // the registered types, so it must follow vips_init().
            vips_block_untrusted_set(TRUE);
            // Files change, and each picture is drawn once.
            vips_cache_set_max(0);
            // Callers draw several pictures at once.
            vips_concurrency_set(1);
            g_log_set_handler(
                "VIPS", G_LOG_LEVEL_WARNING, [](auto...) {}, nullptr);
        }
        ~Library() { vips_shutdown(); }
    };
    static const Library library;
    // The library keeps buffers for each thread.
    struct ThreadEnd {
        ~ThreadEnd() { vips_thread_shutdown(); }
    };
    // Each thread that makes a source gets one of these, and its destructor runs when the thread
    // ends. On the main thread that comes before the static library object is destroyed.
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

} // namespace

Vips::Unreadable::Unreadable()
    : PeloraError(u"This image could not be read."_s)
{
    vips_error_clear();
}

Owned<VipsSource> Vips::sourceOf(const ForeignFile &file)
{
    startVips();
    VipsSourceCustom *source = vips_source_custom_new();
    g_signal_connect(source, "read", G_CALLBACK(readSource), const_cast<ForeignFile *>(&file));
    g_signal_connect(source, "seek", G_CALLBACK(seekSource), const_cast<ForeignFile *>(&file));
    return Owned<VipsSource>(VIPS_SOURCE(source));
}

// A profile for other colours than the picture has, such as RGB in a grey one, would fail every conversion.
static void dropUnfitProfile(VipsImage *image)
{
    const void *data = nullptr;
    std::size_t size = 0;
    if (vips_image_get_typeof(image, VIPS_META_ICC_NAME) != 0 && vips_image_get_blob(image, VIPS_META_ICC_NAME, &data, &size) == 0
        && !vips_icc_is_compatible_profile(image, data, size))
        vips_image_remove(image, VIPS_META_ICC_NAME);
}

// Sequential access means that the rows may be read once, from top to bottom; a second pass needs
// a new load.
Owned<VipsImage> Vips::load(VipsSource *source, const QByteArray &options)
{
    // What a loader can't pass row by row goes to memory: no temporary file can be made here.
    Owned<VipsImage> image(
        vips_image_new_from_source(source, options.constData(), "access", VIPS_ACCESS_SEQUENTIAL, "memory", TRUE, nullptr));
    if (!image)
        throw Unreadable();
    dropUnfitProfile(image.get());
    return image;
}

std::optional<Vips::Header> Vips::headerOf(VipsSource *source, bool hasToBeWhole)
{
    const char *loader = vips_foreign_find_load_source(source);
    const std::string_view name = loader ? loader : "";
    // A file without a loader has an empty name here, so it fails the same test as one whose
    // loader isn't listed.
    if (std::ranges::find(loaders, name) == loaders.end()) {
        vips_error_clear();
        return std::nullopt;
    }
    const bool isJpeg = name.find("Jpeg") != name.npos;
    // From here on a failure throws Unreadable: the format is known, but the file can't be opened.
    Header header{load(source, hasToBeWhole && !isJpeg ? "fail-on=truncated" : "")};
    // Libvips sets "interlaced" for interlaced PNG and progressive JPEG pictures, whose first rows
    // are complete only after later passes.
    header.held = name.find("Webp") != name.npos || name.find("Heif") != name.npos || name.find("Nsgif") != name.npos
        || vips_image_get_typeof(header.image.get(), "interlaced") != 0;
    header.shrinks = isJpeg;
    return header;
}

bool Vips::Header::isTooLarge() const
{
    // A picture of 20000 by 20000 has 400 million pixels: too many for a held one, where 2^28 is
    // about 268 million, but within the 2^30 for a streamed one. The product is taken in 64 bits
    // because it can exceed an int.
    return qint64(image->Xsize) * image->Ysize > (held ? mostPixelsHeld : mostPixelsStreamed);
}

QByteArray Vips::blockOf(VipsImage *image, const char *name)
{
    const void *data = nullptr;
    std::size_t size = 0;
    if (vips_image_get_typeof(image, name) == 0 || vips_image_get_blob(image, name, &data, &size) != 0)
        return {};
    // The array copies the bytes, so it stays valid after the image is gone.
    return {static_cast<const char *>(data), qsizetype(size)};
}

Owned<VipsImage> Vips::plain(Owned<VipsImage> image)
{
    if (image->Type != VIPS_INTERPRETATION_sRGB || image->BandFmt != VIPS_FORMAT_UCHAR)
        image = made(vips_colourspace, image.get(), VIPS_INTERPRETATION_sRGB);
    // The colour conversion turns grey into three bands and 16 bits into 8. What still has another
    // layout is refused, because callers count on three or four bytes for each pixel.
    if (image->BandFmt != VIPS_FORMAT_UCHAR || image->Bands < 3 || image->Bands > 4)
        throw Unreadable();
    return image;
}
