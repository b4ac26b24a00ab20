#include "media/decoder/picture_converter.h"

#include "media/decoder/high_range.h"

extern "C" {
#include <libavutil/pixdesc.h>
}

namespace {

constexpr char unreadable[] = "This clip could not be read.";

bool hasFlag(int format, int flag)
{
    return av_pix_fmt_desc_get(AVPixelFormat(format))->flags & flag;
}

// How the colours of a frame are coded. Files that don't say it follow the habit.
AVColorSpace colorsOf(const AVFrame *frame)
{
    constexpr int highDefinition = 720;
    if (hasFlag(frame->format, AV_PIX_FMT_FLAG_RGB | AV_PIX_FMT_FLAG_PAL))
        return AVCOL_SPC_BT709; // as good as any, and it spares swscale a step
    if (frame->colorspace != AVCOL_SPC_UNSPECIFIED)
        return frame->colorspace;
    if (isHighRange(frame))
        return AVCOL_SPC_BT2020_NCL;
    return std::min(frame->width, frame->height) >= highDefinition ? AVCOL_SPC_BT709 : AVCOL_SPC_BT470BG;
}

// One plane of a frame, or a part of it.
template<class Pixel>
struct Plane {
    Plane(const AVFrame *frame, int number, QRect part)
        : row(frame->linesize[number] / ptrdiff_t(sizeof(Pixel)))
    {
        const int shift = number > 0; // the colours of 4:2:0
        first = reinterpret_cast<Pixel *>(frame->data[number]) + (part.y() >> shift) * row + (part.x() >> shift);
        width = AV_CEIL_RSHIFT(part.width(), shift);
        height = AV_CEIL_RSHIFT(part.height(), shift);
    }
    Plane(const AVFrame *frame, int number)
        : Plane(frame, number, {0, 0, frame->width, frame->height})
    {
    }

    ptrdiff_t row;
    Pixel *first;
    int width;
    int height;
};

// Walks through a plane of the stored picture in the order of the shown one.
template<class Pixel>
void placePlane(const AVFrame *stored, AVFrame *shown, int number, QRect place, const QTransform &toStored, Pixel black)
{
    const Plane<Pixel> from(stored, number);
    const Plane<Pixel> all(shown, number);
    const Plane<Pixel> to(shown, number, place);
    if (place.size() != QSize(shown->width, shown->height))
        std::fill_n(all.first, all.row * all.height, black);
    const ptrdiff_t right = ptrdiff_t(toStored.m11()) + ptrdiff_t(toStored.m12()) * from.row;
    const ptrdiff_t down = ptrdiff_t(toStored.m21()) + ptrdiff_t(toStored.m22()) * from.row;
    const Pixel *start =
        from.first - std::min<ptrdiff_t>(0, right) * (to.width - 1) - std::min<ptrdiff_t>(0, down) * (to.height - 1);
    // In strips, so that a turned picture's columns stay in the processor's cache.
    const int strip = right == 1 ? to.width : 64;
    for (int left = 0; left < to.width; left += strip) {
        const int end = std::min(left + strip, to.width);
        for (int y = 0; y < to.height; ++y) {
            const Pixel *source = start + y * down;
            Pixel *target = to.first + y * to.row;
            for (int x = left; x < end; ++x)
                target[x] = source[x * right];
        }
    }
}

void makeOpaque(AVFrame *frame)
{
    const Plane<QRgb> plane(frame, 0);
    for (QRgb *pixel = plane.first; pixel < plane.first + plane.row * plane.height; ++pixel)
        *pixel = qPremultiply(*pixel) | 0xff000000;
}

} // namespace

AVFrame *PictureConverter::Scaler::scale(const AVFrame *frame, AVPixelFormat format, QSize size, Quality quality, int threads)
{
    const bool isFull = frame->color_range == AVCOL_RANGE_JPEG;
    const std::array<int, 6> form{frame->width, frame->height, frame->format, colorsOf(frame), isFull, format};
    if (!m_context || form != m_form) {
        FfmpegOwned<SwsContext> context(sws_alloc_context());
        const int flags = quality == Quality::Fast ? SWS_BILINEAR : SWS_BICUBIC | SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT;
        for (const auto &[name, value] : std::initializer_list<std::pair<const char *, int>>{{"srcw", frame->width},
                 {"srch", frame->height}, {"src_format", frame->format}, {"src_range", isFull}, {"dstw", size.width()},
                 {"dsth", size.height()}, {"dst_format", format}, {"sws_flags", flags}, {"threads", threads}})
            checked(av_opt_set_int(context.get(), name, value, 0), unreadable);
        checked(sws_init_context(context.get(), nullptr, nullptr), unreadable);
        constexpr int unchanged = 1 << 16;
        sws_setColorspaceDetails(context.get(), sws_getCoefficients(colorsOf(frame)), isFull, sws_getCoefficients(SWS_CS_ITU709),
            0, 0, unchanged, unchanged);
        m_context = std::move(context);
        m_form = form;
    }
    preparePicture(m_result.get(), format, size, frame);
    checked(sws_scale_frame(m_context.get(), m_result.get(), frame), unreadable);
    return m_result.get();
}

PictureConverter::PictureConverter(AVPixelFormat format, QSize size, const QTransform &upright, Quality quality, QRect place)
    : m_format(format)
    , m_size(size)
    , m_place(place.isEmpty() ? QRect({}, size) : place & QRect({}, size))
    , m_toStored(upright.inverted())
    , m_quality(quality)
{
    if (format == AV_PIX_FMT_YUV420P) // four pixels share their colour
        m_place.moveTo(m_place.x() & ~1, m_place.y() & ~1);
}

const AVFrame *PictureConverter::scaled(const AVFrame *frame, QSize size)
{
    if (isHighRange(frame)) {
        const AVFrame *pixels = m_highRangeScaler.scale(frame, AV_PIX_FMT_RGB48, size, m_quality, codecThreads());
        preparePicture(m_toned.get(), AV_PIX_FMT_BGRA, size, frame);
        toneDown(frame, pixels, m_toned.get());
        return m_format == AV_PIX_FMT_YUV420P ? m_scaler.scale(m_toned.get(), m_format, size, m_quality) : m_toned.get();
    }
    if (m_format == AV_PIX_FMT_YUV420P && frame->format == m_format && QSize(frame->width, frame->height) == size
        && colorsOf(frame) == AVCOL_SPC_BT709 && frame->color_range != AVCOL_RANGE_JPEG)
        return frame;
    AVFrame *result = m_scaler.scale(frame, m_format, size, m_quality);
    if (m_format != AV_PIX_FMT_YUV420P && hasFlag(frame->format, AV_PIX_FMT_FLAG_ALPHA))
        makeOpaque(result);
    return result;
}

const AVFrame *PictureConverter::convert(const AVFrame *frame)
{
    frame = scaled(frame, m_toStored.mapRect(m_place).size());
    if (m_toStored.isIdentity() && m_place.size() == m_size)
        return frame;
    preparePicture(m_placed.get(), m_format, m_size, frame);
    if (m_format == AV_PIX_FMT_YUV420P) {
        for (int plane = 0; plane < 3; ++plane)
            placePlane<quint8>(frame, m_placed.get(), plane, m_place, m_toStored, plane == 0 ? 16 : 128);
    } else {
        placePlane<QRgb>(frame, m_placed.get(), 0, m_place, m_toStored, qRgb(0, 0, 0));
    }
    return m_placed.get();
}

void preparePicture(AVFrame *frame, AVPixelFormat format, QSize size, const AVFrame *like)
{
    av_frame_unref(frame);
    frame->format = format;
    frame->width = size.width();
    frame->height = size.height();
    frame->pts = like->pts;
    frame->*frameLength = like->*frameLength;
    frame->time_base = like->time_base;
    checked(av_frame_get_buffer(frame, 0), unreadable);
}

QImage imageOf(const AVFrame *frame)
{
    return {static_cast<const uchar *>(frame->data[0]), frame->width, frame->height, frame->linesize[0], QImage::Format_RGB32};
}
