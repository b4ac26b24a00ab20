#pragma once

#include "media/ffmpeg.h"
#include "media/foreign_file.h"

#include <QSize>
#include <QTransform>

#include <vector>

// A clip or sound of any origin: what it holds, its packets and its frames.
class MediaReader {
public:
    explicit MediaReader(const QString &path);
    ~MediaReader();

    // Null where there is none. The cover of a sound is no picture stream.
    const AVStream *pictures() const { return m_pictures; }
    const AVStream *sound() const { return m_sound; }

    std::optional<double> duration() const; // in seconds
    // Some formats don't hold their length; then duration() is a guess, and this reads to the end to know it.
    std::optional<double> measureDuration();

    QTransform upright() const; // from stored pictures to shown ones
    QSize shownSize() const;    // of the pictures, upright and with square pixels

    // Frames or packets: first say of which streams, then take them in the order of the file. What can't be decoded is left
    // out. Null at the end; each is valid until the next call.
    enum class Threads { One, All };
    void decode(const AVStream *stream, Threads threads = Threads::One);
    const AVFrame *nextFrame();
    const AVStream *frameStream() const { return m_frameStream; }

    void select(const AVStream *stream);
    const AVPacket *nextPacket();

private:
    struct Decoder {
        const AVStream *stream;
        FfmpegOwned<AVCodecContext> codec;
    };

    ForeignFile m_file;
    FfmpegOwned<AVIOContext> m_io;
    AVFormatContext *m_format = nullptr;
    const AVStream *m_pictures = nullptr;
    const AVStream *m_sound = nullptr;
    std::vector<Decoder> m_decoders;
    const AVStream *m_frameStream = nullptr;
    FfmpegOwned<AVPacket> m_packet;
    FfmpegOwned<AVFrame> m_frame;
    bool m_ended = false;
};
