#pragma once

#include "media/ffmpeg.h"

#include <QByteArray>

#include <functional>
#include <vector>

// Builds a clip or sound in memory. First say which streams it has, then write to them by their numbers.
class MediaWriter {
public:
    class TooLarge : public std::exception { };

    // The format by its name in FFmpeg. A file that grows over the limit ends with TooLarge.
    MediaWriter(const char *format, qint64 limit);
    ~MediaWriter();

    // A stream of packets that are taken over as they are.
    int add(const AVStream *source);
    // A stream of frames to encode, of the form that `describe` sets; places in time count in its time base.
    int add(AVCodecID codec, const std::function<void(AVCodecContext &)> &describe);

    // The file begins where the earliest of these streams does. The clock of a camcorder or a broadcast doesn't begin at 0.
    void beginWith(const std::vector<const AVStream *> &sources);

    void write(int stream, const AVPacket *packet);
    void write(int stream, const AVFrame *frame);

    QByteArray finish();

private:
    struct Stream {
        AVStream *stream = nullptr;
        AVRational timeBase{0, 1}; // of the packets
        FfmpegOwned<AVCodecContext> encoder;
        FfmpegOwned<AVAudioFifo> waiting; // for encoders that want sound in pieces of one length
        int64_t next = AV_NOPTS_VALUE;    // the earliest place of the next frame
    };

    int add(Stream stream);
    void begin();
    void encodeWaiting(Stream &stream, int shortest);
    void encode(const Stream &stream, const AVFrame *frame);
    void put(const Stream &stream);
    void check(int result) const;

    QByteArray m_bytes;
    qint64 m_position = 0;
    qint64 m_limit;
    FfmpegOwned<AVIOContext> m_io;
    AVFormatContext *m_format = nullptr;
    std::vector<Stream> m_streams;
    FfmpegOwned<AVPacket> m_packet;
    bool m_begun = false;
};
