#pragma once

#include "base/descriptor.h"
#include "media/decoder/ffmpeg.h"

#include <QByteArray>
#include <QSize>

#include <functional>
#include <map>
#include <vector>

// Builds a clip or sound, in memory or in a file. First say which streams it has, then write to them by their numbers.
class MediaWriter {
public:
    class TooLarge : public std::exception { };

    // Builds in memory. The format has its name in FFmpeg. What grows over the limit ends with TooLarge.
    MediaWriter(const char *format, qint64 limit);
    // Builds an MP4 or M4A file, which is open and empty, so that players can begin before they have all of it. Its header counts
    // lengths in units of which `perSecond` fill a second. `refusal` is the sentence for what FFmpeg can't write.
    MediaWriter(const char *format, Descriptor file, int perSecond, const char *refusal);
    ~MediaWriter();

    // Adds a stream of packets that are taken over as they are.
    int add(const AVStream *source);
    // Adds a stream of frames to encode, of the form that `describe` sets. Their times count in its time base.
    int add(AVCodecID codec, const std::function<void(AVCodecContext &)> &describe);
    // Adds a stream of H.264 pictures as PictureConverter makes them in AV_PIX_FMT_YUV420P. A lower `crf` keeps more detail.
    int addPictures(QSize size, AVRational timeBase, AVRational frameRate, int crf);

    // The file begins where the earliest of these streams does. The clock of a camcorder or a broadcast doesn't begin at 0.
    void beginWith(const std::vector<const AVStream *> &sources);

    void write(int stream, const AVPacket *packet);
    void write(int stream, const AVFrame *frame);

    // Returns what was built in memory.
    QByteArray finish();

private:
    struct Stream {
        AVStream *stream = nullptr;
        AVRational timeBase{0, 1}; // of the packets
        FfmpegOwned<AVCodecContext> encoder;
        FfmpegOwned<AVAudioFifo> waiting;   // for encoders that want sound in pieces of one length
        int64_t next = AV_NOPTS_VALUE;      // the earliest place of the next frame
        std::map<int64_t, int64_t> lengths; // of the pictures in the encoder, which forgets them
    };

    void open(const char *format, const QByteArray &address);
    int store(QByteArrayView bytes);
    int add(Stream stream);
    void begin();
    void encodeWaiting(Stream &stream, int shortest);
    void encode(Stream &stream, const AVFrame *frame);
    void put(const Stream &stream);
    void check(int result) const;

    const char *m_refusal = "This file could not be written.";
    QByteArray m_bytes;
    qint64 m_limit = 0;
    Descriptor m_file;
    qint64 m_unsynced = 0;
    qint64 m_position = 0;
    qint64 m_size = 0;
    FfmpegOwned<AVIOContext> m_io;
    AVFormatContext *m_format = nullptr;
    std::vector<Stream> m_streams;
    FfmpegOwned<AVPacket> m_packet;
    bool m_begun = false;
};
