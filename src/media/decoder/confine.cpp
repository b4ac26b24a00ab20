#include "base/descriptor.h"
#include "base/files.h"
#include "media/channel.h"
#include "media/decoder/limits.h"
#include "media/decoder/picture_reader.h"
#include "media/decoder/vips_picture.h"
#include "media/foreign_file.h"
#include "media/operations.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cmath>

using namespace Vips;

// Laying the result of an edit back into the picture, inside the marked areas. Rows pass through, so that a picture of hundreds
// of megapixels needs little memory.

namespace {

// Formats that libvips doesn't read come from QImage.
Owned<VipsImage> imageOf(QImage picture)
{
    picture.convertTo(picture.hasAlphaChannel() ? QImage::Format_RGBA8888 : QImage::Format_RGB888);
    const int bands = picture.hasAlphaChannel() ? 4 : 3;
    QByteArray pixels;
    for (int y = 0; y < picture.height(); ++y)
        pixels.append(reinterpret_cast<const char *>(picture.constScanLine(y)), qsizetype(picture.width()) * bands);
    Owned<VipsImage> image(vips_image_new_from_memory_copy(
        pixels.constData(), std::size_t(pixels.size()), picture.width(), picture.height(), bands, VIPS_FORMAT_UCHAR));
    if (!image)
        throw Unreadable();
    image->Type = VIPS_INTERPRETATION_sRGB;
    return image;
}

// Keeps the colours as they are, with their profile, where they are red, green and blue.
Owned<VipsImage> toRgb(Owned<VipsImage> image, bool ownProfile)
{
    const bool isRgb = image->Type == VIPS_INTERPRETATION_sRGB || image->Type == VIPS_INTERPRETATION_RGB16;
    const bool isCmyk = image->Type == VIPS_INTERPRETATION_CMYK;
    const bool keeps = isRgb && ownProfile;
    if (vips_image_get_typeof(image.get(), VIPS_META_ICC_NAME) != 0 && !keeps) {
        image = isCmyk // as it is shown, which isn't the same in every version of libvips
            ? made(vips_thumbnail_image, image.get(), image->Xsize, "height", image->Ysize, "no_rotate", TRUE, "export_profile",
                "srgb")
            : made(vips_icc_transform, image.get(), "srgb", "embedded", TRUE);
    }
    image = plain(std::move(image)); // which gives CMYK a profile if it has none
    if (!keeps)
        vips_image_remove(image.get(), VIPS_META_ICC_NAME);
    return image;
}

Owned<VipsImage> held(const Owned<VipsImage> &image)
{
    Owned<VipsImage> copy(vips_image_copy_memory(image.get()));
    if (!copy)
        throw Unreadable();
    return copy;
}

// A picture that is decoded as its rows are read, upright and with 8 bits for each colour.
class PictureStream {
public:
    PictureStream(const QString &path, bool ownProfile)
        : m_file(path)
        , m_source(sourceOf(m_file))
    {
        auto header = headerOf(m_source.get());
        if (header && header->isTooLarge())
            throw Unreadable();
        m_image =
            toRgb(header ? std::move(header->image) : imageOf(readPicture(path, std::numeric_limits<int>::max())), ownProfile);
        if (vips_image_get_orientation(m_image.get()) > 1)
            m_image = made(vips_autorot, held(m_image).get()); // its first rows may be the last of the file
    }

    VipsImage *image() const { return m_image.get(); }
    QSize size() const { return {m_image->Xsize, m_image->Ysize}; }

private:
    ForeignFile m_file;
    Owned<VipsSource> m_source;
    Owned<VipsImage> m_image;
};

Owned<VipsImage> partOf(VipsImage *image, const QRect &part)
{
    return made(vips_extract_area, image, part.x(), part.y(), part.width(), part.height());
}

// How much of the result shows in that part of the picture: nothing along the edge of an area, and all of it some steps further
// in.
Owned<VipsImage> maskOf(const QList<QRect> &areas, const QRect &part, int steps)
{
    VipsImage *black = nullptr;
    vips_black(&black, part.width(), part.height(), nullptr);
    Owned<VipsImage> mask = held(Owned<VipsImage>(black));
    for (int step = 1; step <= steps; ++step) {
        for (const QRect &area : areas) {
            const QRect inner = area.translated(-part.topLeft()).adjusted(step, step, -step, -step);
            if (!inner.isEmpty()) {
                vips_draw_rect1(mask.get(), std::round(255. * step / steps), inner.x(), inner.y(), inner.width(), inner.height(),
                    "fill", step == steps, nullptr);
            }
        }
    }
    return mask;
}

// The result in the colours of the original, and of this size.
Owned<VipsImage> fitted(const PictureStream &result, const QByteArray &profile, QSize size)
{
    Owned<VipsImage> image = made(vips_copy, result.image());
    if (!profile.isEmpty()) {
        image = made(vips_icc_import, image.get(), "input_profile", "srgb", "pcs", VIPS_PCS_LAB);
        vips_image_set_blob_copy(image.get(), VIPS_META_ICC_NAME, profile.constData(), std::size_t(profile.size()));
        image = made(vips_icc_export, image.get(), "pcs", VIPS_PCS_LAB, "depth", 8);
    }
    image = held(image);
    return made(vips_resize, image.get(), double(size.width()) / image->Xsize, "vscale", double(size.height()) / image->Ysize);
}

Owned<VipsImage> chosen(const Owned<VipsImage> &mask, const Owned<VipsImage> &inside, const Owned<VipsImage> &outside, bool blend)
{
    VipsImage *result = nullptr;
    if (vips_ifthenelse(mask.get(), inside.get(), outside.get(), &result, "blend", blend, nullptr) != 0)
        throw Unreadable();
    return Owned<VipsImage>(result);
}

// See-through colours count by how much is seen of them.
Owned<VipsImage> blendedSeeThrough(const Owned<VipsImage> &mask, const Owned<VipsImage> &inside, const Owned<VipsImage> &outside)
{
    const Owned<VipsImage> withAlpha = made(vips_image_hasalpha(inside.get()) ? vips_copy : vips_addalpha, inside.get());
    const Owned<VipsImage> over = made(vips_premultiply, withAlpha.get()), under = made(vips_premultiply, outside.get());
    const Owned<VipsImage> blended = made(vips_unpremultiply, chosen(mask, over, under, true).get());
    const Owned<VipsImage> whole = made(vips_cast_uchar, made(vips_rint, blended.get()).get());
    return chosen(mask, whole, outside, false); // every byte outside stays
}

Owned<VipsImage> blended(Owned<VipsImage> mask, Owned<VipsImage> inside, const Owned<VipsImage> &outside)
{
    if (vips_image_hasalpha(outside.get()))
        return blendedSeeThrough(mask, inside, outside);
    if (vips_image_hasalpha(inside.get())) { // the original shows through
        VipsImage *seen = nullptr;
        if (vips_multiply(mask.get(), made(vips_extract_band, inside.get(), 3).get(), &seen, nullptr) != 0)
            throw Unreadable();
        mask = made(vips_linear1, Owned<VipsImage>(seen).get(), 1 / 255., 0., "uchar", TRUE);
        inside = made(vips_extract_band, inside.get(), 0, "n", 3);
    }
    return chosen(mask, inside, outside, true);
}

// What else the file said, such as the prompt that it was made by, isn't true of the new picture.
void keepOnlyProfile(VipsImage *image, const QByteArray &profile)
{
    char **fields = vips_image_get_fields(image);
    for (char **field = fields; *field; ++field)
        vips_image_remove(image, *field); // leaves size and format
    g_strfreev(fields);
    if (!profile.isEmpty())
        vips_image_set_blob_copy(image, VIPS_META_ICC_NAME, profile.constData(), std::size_t(profile.size()));
}

// The file that the application has opened to be written.
struct Output {
    Descriptor file;
    int error = 0;
    qint64 unsynced = 0;

    static gint64 write(VipsTargetCustom *, const void *bytes, gint64 count, void *self)
    {
        auto &output = *static_cast<Output *>(self);
        const gint64 written = ::write(output.file, bytes, std::size_t(count));
        if (written < 0)
            output.error = errno;
        // What piles up in memory would hold up the library's next commit, so the disk begins with it meanwhile.
        output.unsynced += written;
        if (output.unsynced >= 16 << 20) {
            output.unsynced = 0;
            sync_file_range(output.file, 0, 0, SYNC_FILE_RANGE_WRITE);
        }
        return written;
    }
};

void writePng(VipsImage *image, Output &output)
{
    VipsTargetCustom *custom = vips_target_custom_new();
    const Owned<VipsTarget> target(VIPS_TARGET(custom));
    g_signal_connect(custom, "write", G_CALLBACK(&Output::write), &output);
    const int result = vips_pngsave_target(image, target.get(), "compression", 1, "filter", VIPS_FOREIGN_PNG_FILTER_SUB, nullptr);
    if (output.error)
        throw FileError(u"Couldn’t save the picture"_s, output.error);
    if (result != 0)
        throw Unreadable();
}

void confine(const QString &original, const QString &result, const QList<QRectF> &areas, QRect piece, Output &output)
{
    constexpr double mostOff = 0.03;
    const PictureStream whole(original, true), changed(result, false);
    const QRect all({}, whole.size());
    piece = piece.isNull() ? all : piece & all;
    const double shape = double(piece.width()) / piece.height();
    if (!(std::abs(double(changed.size().width()) / changed.size().height() / shape - 1) < mostOff)) {
        throw PeloraError(u"The model changed the picture’s shape, so its work can’t be laid into the marked areas. Save Raw "
                          "Result keeps it as it came."_s);
    }

    QList<QRect> pixels;
    for (const QRectF &area : areas)
        pixels.append(QTransform::fromScale(all.width(), all.height()).mapRect(area).toAlignedRect() & piece);
    const int steps = std::max(std::min(piece.width(), piece.height()) / 150, 2);
    const QByteArray profile = blockOf(whole.image(), VIPS_META_ICC_NAME);
    const Owned<VipsImage> inside = fitted(changed, profile, piece.size());
    QRect around; // all areas at once: the rows of the picture are copied anew for each part that is put in
    for (const QRect &area : std::as_const(pixels))
        around |= area;
    Owned<VipsImage> picture = made(vips_copy, whole.image());
    if (!around.isEmpty()) {
        const Owned<VipsImage> part = blended(maskOf(pixels, around, steps),
            partOf(inside.get(), around.translated(-piece.topLeft())), partOf(whole.image(), around));
        VipsImage *changedPicture = nullptr;
        if (vips_insert(picture.get(), part.get(), &changedPicture, around.x(), around.y(), nullptr) != 0)
            throw Unreadable();
        picture.reset(changedPicture);
    }
    keepOnlyProfile(picture.get(), profile);
    writePng(picture.get(), output);
}

} // namespace

void Operations::confine(
    const Channel &channel, const QString &original, const QString &result, const QList<QRectF> &areas, QRect piece)
{
    Output output;
    channel.receive(&output.file);
    stillWorking();
    try {
        ::confine(original, result, areas, piece, output);
    } catch (const Unreadable &) { // the result was looked at before
        throw PeloraError(u"The original can’t be read, so the result can’t be laid into its marked areas. Save Raw Result keeps "
                          "it as it came."_s);
    }
    channel.send({});
}

DecodedPicture Operations::picturePart(const QString &path, QRect part, int longestSide)
{
    return {readPicture(path, longestSide, PictureColors::Srgb, part), true};
}
