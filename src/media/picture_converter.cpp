/*
 * Scales a decoded frame into the target format first, while it still lies as it was stored, and
 * then copies it pixel by pixel into its upright position if it needs turning. Both steps write
 * into frames that the converter keeps, so the next call overwrites the result.
 */
#include "media/picture_converter.h"

extern "C" {
#include <libavutil/pixdesc.h>
}

namespace {

constexpr char unreadable[] = "This clip could not be read.";

// Lets go of the frame's old buffer and gets a new one, with the time of the source frame, so that
// the result keeps its place in the clip.
void prepare(AVFrame *frame, AVPixelFormat format, QSize size, const AVFrame *like)
{
    av_frame_unref(frame);
    frame->format = format;
    frame->width = size.width();
    frame->height = size.height();
    frame->pts = like->pts;
    frame->time_base = like->time_base;
    checked(av_frame_get_buffer(frame, 0), unreadable);
}

// Walks through the stored picture in the order of the shown one. The format has as many colours in a row as in a column.
void turn(const AVFrame *stored, AVFrame *shown, const QTransform &toStored)
{
    const auto format = AVPixelFormat(stored->format);
    const AVPixFmtDescriptor *description = av_pix_fmt_desc_get(format);
    // For quarter turns and mirrorings a direction is -1, 0 or 1.
    const auto steps = [](double direction, ptrdiff_t size) { return ptrdiff_t(direction) * size; };
    for (int plane = 0; plane < av_pix_fmt_count_planes(format); ++plane) {
        const int shift = plane == 0 ? 0 : description->log2_chroma_w;
        const int width = AV_CEIL_RSHIFT(shown->width, shift);
        const int height = AV_CEIL_RSHIFT(shown->height, shift);
        const ptrdiff_t pixel = description->comp[plane].step;
        const ptrdiff_t row = stored->linesize[plane];
        // How far to move in the stored bytes for one pixel to the right in the shown picture, and
        // below for one pixel down. With m11 = 0 and m12 = 1, a step to the right is a whole
        // stored row.
        const ptrdiff_t right = steps(toStored.m11(), pixel) + steps(toStored.m12(), row);
        const ptrdiff_t down = steps(toStored.m21(), pixel) + steps(toStored.m22(), row);
        // A negative step has to begin at the far end. Mirrored, with 4 pixels of 1 byte, right is
        // -1, so the start lies 3 bytes in and the loop reads 3, 2, 1, 0.
        const uint8_t *start =
            stored->data[plane] - std::min<ptrdiff_t>(0, right) * (width - 1) - std::min<ptrdiff_t>(0, down) * (height - 1);
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x)
                std::copy_n(start + y * down + x * right, pixel, shown->data[plane] + y * shown->linesize[plane] + x * pixel);
        }
    }
}

} // namespace

PictureConverter::PictureConverter(AVPixelFormat format, QSize size, const QTransform &upright)
    : m_scaled(av_frame_alloc())
    , m_turned(av_frame_alloc())
    , m_format(format)
    , m_size(size)
    , m_toStored(upright.inverted())
{
}

const AVFrame *PictureConverter::convert(const AVFrame *frame)
{
    // The scaler works before the turning, so a quarter turn swaps its target: 1080x1920 upright
    // is scaled as 1920x1080.
    const QSize stored = m_toStored.mapRect(QRect({}, m_size)).size();
    // The call takes over the old context and either returns it or frees it for a new one, hence
    // release() before reset().
    m_scaler.reset(
        sws_getCachedContext(m_scaler.release(), frame->width, frame->height, AVPixelFormat(frame->format), stored.width(),
            stored.height(), m_format, SWS_BICUBIC | SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT, nullptr, nullptr, nullptr));
    checked(m_scaler ? 0 : AVERROR(EINVAL), unreadable);
    const int *colors = sws_getCoefficients(colorsOf(frame->colorspace, {frame->width, frame->height}));
    const bool full = frame->color_range == AVCOL_RANGE_JPEG;
    constexpr int unchanged = 1 << 16;
    // Source and result share their coefficients, so the colour coding stays. The 0 after the
    // second one asks for the limited range, even when the source uses the full one.
    sws_setColorspaceDetails(m_scaler.get(), colors, full, colors, 0, 0, unchanged, unchanged);

    prepare(m_scaled.get(), m_format, stored, frame);
    checked(sws_scale(m_scaler.get(), frame->data, frame->linesize, 0, frame->height, m_scaled->data, m_scaled->linesize),
        unreadable);
    if (m_toStored.isIdentity())
        return m_scaled.get();
    prepare(m_turned.get(), m_format, m_size, frame);
    turn(m_scaled.get(), m_turned.get(), m_toStored);
    return m_turned.get();
}

AVColorSpace colorsOf(AVColorSpace named, QSize stored)
{
    constexpr int highDefinition = 720;
    if (named != AVCOL_SPC_UNSPECIFIED)
        return named;
    // The shorter side decides, so a sideways clip is judged alike: 1280x720 and 720x1280 get
    // BT.709, 720x576 doesn't.
    return std::min(stored.width(), stored.height()) >= highDefinition ? AVCOL_SPC_BT709 : AVCOL_SPC_BT470BG;
}
