#pragma once

#include "base/error.h"
#include "media/media_time.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/audio_fifo.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <memory>

// Frees each of FFmpeg's objects in the way that it needs.
struct FfmpegFree {
    void operator()(AVPacket *packet) const { av_packet_free(&packet); }
    void operator()(AVFrame *frame) const { av_frame_free(&frame); }
    void operator()(AVCodecContext *codec) const { avcodec_free_context(&codec); }
    void operator()(SwrContext *converter) const { swr_free(&converter); }
    void operator()(SwsContext *scaler) const { sws_freeContext(scaler); }
    void operator()(AVAudioFifo *samples) const { av_audio_fifo_free(samples); }
    void operator()(AVIOContext *io) const
    {
        av_freep(&io->buffer);
        avio_context_free(&io);
    }
};
template<class T>
using FfmpegOwned = std::unique_ptr<T, FfmpegFree>;

// MediaTime's tick as one of FFmpeg's time bases.
inline constexpr AVRational mediaTimeBase{1, MediaTime::period::den};

// How long a frame is shown.
#if LIBAVFORMAT_VERSION_MAJOR < 60 // FFmpeg 5, in Debian 12
inline constexpr auto frameLength = &AVFrame::pkt_duration;
#else
inline constexpr auto frameLength = &AVFrame::duration;
#endif

// How many threads a codec gets that may use the whole computer. Each holds pictures of its own, so there is a limit.
int codecThreads();

// Throws PeloraError for a negative result: `sentence`, unless the disk is full.
int checked(int result, const char *sentence);
