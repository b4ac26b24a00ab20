#pragma once

#include "media/decoder/ffmpeg.h"

#include <QImage>
#include <QTransform>

// Brings decoded pictures into one size and pixel format, upright and with the colours of BT.709. Those of high dynamic range
// are toned down to it.
class PictureConverter {
public:
    enum class Quality { Best, Fast }; // Fast is for playing

    // The format is AV_PIX_FMT_YUV420P, AV_PIX_FMT_BGRA or AV_PIX_FMT_BGR0; the result is opaque. `upright` turns a stored
    // picture upright, by quarter turns and mirrorings. The picture fills `size`, or else `place` in it, with black all around.
    PictureConverter(
        AVPixelFormat format, QSize size, const QTransform &upright, Quality quality = Quality::Best, QRect place = {});

    // The result is valid until the next call. It is the frame itself where that needs no change.
    const AVFrame *convert(const AVFrame *frame);

private:
    // One step of swscale, which is set up anew only when the form of the frames changes.
    class Scaler {
    public:
        AVFrame *scale(const AVFrame *frame, AVPixelFormat format, QSize size, Quality quality, int threads = 1);

    private:
        FfmpegOwned<SwsContext> m_context;
        std::array<int, 6> m_form{};
        FfmpegOwned<AVFrame> m_result{av_frame_alloc()};
    };

    const AVFrame *scaled(const AVFrame *frame, QSize size);

    AVPixelFormat m_format;
    QSize m_size;
    QRect m_place;
    QTransform m_toStored;
    Quality m_quality;
    Scaler m_scaler;
    Scaler m_highRangeScaler;
    FfmpegOwned<AVFrame> m_toned{av_frame_alloc()};
    FfmpegOwned<AVFrame> m_placed{av_frame_alloc()};
};

// Gives a frame new pixels of this form, and the times of another one.
void preparePicture(AVFrame *frame, AVPixelFormat format, QSize size, const AVFrame *like);

// The pixels of a frame in one of the two RGB formats, valid as long as the frame.
QImage imageOf(const AVFrame *frame);
