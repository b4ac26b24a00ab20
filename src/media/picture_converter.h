#pragma once

#include "media/ffmpeg.h"

#include <QImage>
#include <QTransform>

// Brings decoded pictures into one size and pixel format, and upright.
class PictureConverter {
public:
    // The size of the upright result, and what turns a stored picture upright: quarter turns and mirrorings.
    PictureConverter(AVPixelFormat format, QSize size, const QTransform &upright);

    // Valid until the next call.
    const AVFrame *convert(const AVFrame *frame);

private:
    FfmpegOwned<SwsContext> m_scaler;
    FfmpegOwned<AVFrame> m_scaled;
    FfmpegOwned<AVFrame> m_turned;
    AVPixelFormat m_format;
    QSize m_size;
    QTransform m_toStored;
};

// How the colours of a stream are coded. Files that don't say it follow the habit.
AVColorSpace colorsOf(AVColorSpace named, QSize stored);
