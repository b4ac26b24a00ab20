#pragma once

#include "media/ffmpeg.h"

#include <QImage>

class MediaReader;

// Brings decoded pictures into one pixel format, and each into a size.
class PictureConverter {
public:
    explicit PictureConverter(AVPixelFormat format)
        : m_format(format)
    {
    }

    // Into planes that the caller owns, of the given strides.
    void convert(const AVFrame *frame, QSize size, uint8_t *const planes[], const int strides[]);

private:
    FfmpegOwned<SwsContext> m_scaler;
    AVPixelFormat m_format;
};

// The size unless it is larger than the box, else the largest of its shape that fits in.
QSize fittedInto(QSize size, QSize box);

// A frame of the reader's pictures as people see it: upright, with square pixels, fitted into a box.
QImage frameImage(const MediaReader &reader, const AVFrame *frame, QSize box);
