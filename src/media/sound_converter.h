#pragma once

#include "media/ffmpeg.h"

// Brings decoded sound into one form.
class SoundConverter {
public:
    SoundConverter(AVSampleFormat format, int rate, const AVChannelLayout &channels);

    // What is ready after this frame, with its place in time, valid until the next call; null as a frame asks for the rest. A
    // frame that claims an absurd rate throws PeloraError.
    const AVFrame *convert(const AVFrame *frame);

private:
    void begin(const AVFrame *frame);

    FfmpegOwned<SwrContext> m_converter;
    FfmpegOwned<AVFrame> m_from; // the form of the frames so far
    FfmpegOwned<AVFrame> m_result;
    AVSampleFormat m_format;
    int m_rate;
    AVChannelLayout m_channels;
    int64_t m_next = AV_NOPTS_VALUE; // where the next result belongs, in samples
};
