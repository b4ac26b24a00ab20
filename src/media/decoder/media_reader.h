#pragma once

#include "media/decoder/ffmpeg.h"
#include "media/foreign_file.h"

#include <QSize>
#include <QTransform>

#include <vector>

// A clip or sound of any origin: what it holds, its packets and its frames.
class MediaReader {
public:
    explicit MediaReader(const QString &path);
    ~MediaReader();

    // The first stream of each kind, or null. The cover of a sound is no picture stream.
    const AVStream *pictures() const { return m_pictures; }
    const AVStream *sound() const { return m_sound; }
    // Whether this is an MP4 or QuickTime file, whose header lists every packet.
    bool isMp4() const;
    // Whether an MP4 file holds all the packets that it lists for this stream, and its edit list hides none of them.
    bool showsEveryPacket(const AVStream *stream) const;

    std::optional<double> duration() const; // in seconds
    // Some formats don't hold their length; then duration() is a guess, and this reads to the end to know it.
    std::optional<double> measureDuration() const;

    // All of the following times count from the file's start, which is this time by the clock of its streams.
    MediaTime start() const { return m_start; }
    MediaTime timeOf(int64_t stamp, const AVStream *stream) const;
    // A file lasts until its longer stream ends. The header may promise that; where it doesn't, length() reads the file's end.
    MediaTime promisedLength() const;
    MediaTime length() const;

    double frameRate() const;   // the average; 0 when the file doesn't tell
    QTransform upright() const; // from stored pictures to shown ones
    QSize shownSize() const;    // of the pictures, upright and with square pixels

    // To get frames, first name the streams to decode, then take the frames in the order of the file. What can't be decoded is
    // left out. A frame is valid until the next call, and null at the end.
    enum class Threads { One, All };
    void decode(const AVStream *stream, Threads threads = Threads::One);
    const AVFrame *nextFrame();
    const AVStream *frameStream() const { return m_frameStream; }
    // Whether more than a moment is missing before what nextFrame() last returned, be it a frame or the end.
    bool followsDamage() const;

    // Packets are taken in the same way as frames.
    void select(const AVStream *stream);
    const AVPacket *nextPacket();

    // Goes on at a key frame near this time: before it as a rule, but some formats land behind it. Returns whether it could.
    bool seek(const AVStream *stream, MediaTime time);
    // Whether the first frames after a seek may have wrong times, as in formats that have no index.
    bool seeksRoughly() const;
    // Spares decoding the pictures that the one shown at this time doesn't need.
    void hurryUntil(MediaTime time);

private:
    struct Decoder {
        const AVStream *stream;
        FfmpegOwned<AVCodecContext> codec;
    };

    bool knowsLength() const;
    MediaTime heldLength() const;
    bool stopsHalfWay() const;
    void noteLoss(MediaTime length);
    bool receiveFrame(const Decoder &decoder);
    void sendPacket(const Decoder &decoder, const AVPacket *packet);

    QString m_path;
    ForeignFile m_file;
    FfmpegOwned<AVIOContext> m_io;
    AVFormatContext *m_format = nullptr;
    const AVStream *m_pictures = nullptr;
    const AVStream *m_sound = nullptr;
    MediaTime m_start{};
    std::vector<Decoder> m_decoders;
    const AVStream *m_frameStream = nullptr;
    FfmpegOwned<AVPacket> m_packet;
    FfmpegOwned<AVFrame> m_frame;
    bool m_ended = false;
    MediaTime m_lost{};                          // what couldn't be decoded of late
    int m_lossCounts = 0;                        // for how many more frames m_lost is kept
    MediaTime m_hurryUntil = MediaTime::min();   // see hurryUntil()
    MediaTime m_latestBefore = MediaTime::min(); // the latest picture so far that is not behind m_hurryUntil
    mutable std::optional<bool> m_stopsHalfWay;
};
