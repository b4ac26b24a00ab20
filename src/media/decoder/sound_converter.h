#pragma once

#include "media/decoder/ffmpeg.h"

// Brings decoded sound into one form.
class SoundConverter {
public:
    // What becomes of more channels than are wanted. Mono is always heard on both sides at its full level.
    enum class Surround { MixedDown, FirstTwo };
    SoundConverter(AVSampleFormat format, int rate, const AVChannelLayout &channels, Surround surround = Surround::MixedDown);

    // Returns the sound that is ready after this frame, valid until the next call; null asks for the rest. Results follow each
    // other in time without a gap, unless the frames have one. A frame that claims an absurd rate throws PeloraError.
    const AVFrame *convert(const AVFrame *frame);

private:
    void begin(const AVFrame *frame);

    FfmpegOwned<SwrContext> m_converter;
    FfmpegOwned<AVFrame> m_from; // the form of the frames so far
    FfmpegOwned<AVFrame> m_result;
    AVSampleFormat m_format;
    int m_rate;
    AVChannelLayout m_channels;
    Surround m_surround;
    int64_t m_next = AV_NOPTS_VALUE; // where the next result belongs, in samples
};
