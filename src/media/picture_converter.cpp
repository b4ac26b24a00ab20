#include "media/picture_converter.h"

#include "media/media_reader.h"

constexpr char unreadable[] = "This clip could not be read.";

// Files that don't name their colours follow the habit: one standard for high definition, one below.
static int colorsOf(const AVFrame *frame)
{
    constexpr int highDefinition = 720;
    if (frame->colorspace != AVCOL_SPC_UNSPECIFIED)
        return frame->colorspace;
    return std::min(frame->width, frame->height) >= highDefinition ? SWS_CS_ITU709 : SWS_CS_ITU601;
}

void PictureConverter::convert(const AVFrame *frame, QSize size, uint8_t *const planes[], const int strides[])
{
    m_scaler.reset(sws_getCachedContext(m_scaler.release(), frame->width, frame->height, AVPixelFormat(frame->format),
        size.width(), size.height(), m_format, SWS_BICUBIC | SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT, nullptr, nullptr, nullptr));
    checked(m_scaler ? 0 : AVERROR(EINVAL), unreadable);
    const int *colors = sws_getCoefficients(colorsOf(frame));
    const bool full = frame->color_range == AVCOL_RANGE_JPEG;
    constexpr int unchanged = 1 << 16;
    sws_setColorspaceDetails(m_scaler.get(), colors, full, colors, 0, 0, unchanged, unchanged);
    checked(sws_scale(m_scaler.get(), frame->data, frame->linesize, 0, frame->height, planes, strides), unreadable);
}

QSize fittedInto(QSize size, QSize box)
{
    if (size.width() <= box.width() && size.height() <= box.height())
        return size;
    return size.scaled(box, Qt::KeepAspectRatio).expandedTo({1, 1});
}

QImage frameImage(const MediaReader &reader, const AVFrame *frame, QSize box)
{
    const QTransform upright = reader.upright();
    const QSize shown = fittedInto(reader.shownSize(), box);
    const QSize stored = upright.inverted().mapRect(QRect({}, shown)).size();
    QImage image(stored, QImage::Format_RGB32);
    if (image.isNull())
        return image;
    uint8_t *const planes[] = {image.bits()};
    const int strides[] = {int(image.bytesPerLine())};
    PictureConverter(AV_PIX_FMT_BGR0).convert(frame, stored, planes, strides);
    return upright.isIdentity() ? image : image.transformed(upright);
}
