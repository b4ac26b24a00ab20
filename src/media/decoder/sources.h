#pragma once

#include "media/decoder/media_reader.h"
#include "media/decoder/sound_converter.h"

#include <span>

// The decoded frames of a file's pictures or sound, from any time on.
class FrameSource {
public:
    // Throws PeloraError if the file has no stream of this kind.
    FrameSource(const QString &file, AVMediaType kind);

    MediaReader &reader() { return *m_reader; }

    // Returns a frame that begins at or before this time, or else the file's first. Null if no frame can be decoded.
    const AVFrame *seek(MediaTime time);
    const AVFrame *next();                    // null at the end
    MediaTime time() const { return m_time; } // of the frame that was last returned

    // Throws PeloraError if the file is damaged before what was last returned.
    void requireNoDamage() const;

private:
    void open();
    const AVStream *stream() const;

    QString m_file;
    AVMediaType m_kind;
    std::optional<MediaReader> m_reader;
    bool m_isAtStart = true;
    MediaTime m_time{};
    MediaTime m_length{}; // of that frame
};

// The picture that a file shows at any time: its first one before that begins, and its last one ever after.
class PictureSource {
public:
    // Many formats round their times to milliseconds, so a picture that begins this much later counts as shown already.
    static constexpr MediaTime tolerance = std::chrono::milliseconds(1);

    explicit PictureSource(const QString &file);

    MediaReader &reader() { return m_frames.reader(); }

    // Decodes on where the time is near, and seeks where it isn't. Throws PeloraError if the file has no picture to show.
    void goTo(MediaTime time);
    const AVFrame *picture() const { return m_picture.get(); }
    MediaTime time() const { return m_time; }
    std::optional<MediaTime> nextTime() const { return m_nextTime; } // none at the last picture

    // Throws PeloraError if this picture would have to stand in for damaged ones until that time.
    void requireUntil(MediaTime time) const;

private:
    void seek(MediaTime time);
    void lookAhead(const AVFrame *frame);
    void step();

    FrameSource m_frames;
    FfmpegOwned<AVFrame> m_picture;
    FfmpegOwned<AVFrame> m_next;
    MediaTime m_time = MediaTime::max();
    std::optional<MediaTime> m_nextTime;
};

// The sound of a file as floats, the channels in turn, from any sample on. It is silent wherever the file has no sound. Samples
// are counted for one channel, at the wanted rate.
class SoundSource {
public:
    // A rate of 0 stands for the file's own.
    SoundSource(
        const QString &file, int rate, int channels, SoundConverter::Surround surround = SoundConverter::Surround::FirstTwo);

    int ownRate() const { return m_ownRate; }
    int ownChannels() { return m_frames.reader().sound()->codecpar->ch_layout.nb_channels; }

    // Throws PeloraError where the file is damaged.
    void read(qint64 first, std::span<float> samples);

    // Decodes the file's end to know how long its sound is. A file that stops half way is as long as it should be.
    MediaTime measureLength();

private:
    void seek(qint64 sample);
    void convert(const AVFrame *frame);
    void nextBlock();

    FrameSource m_frames;
    int m_ownRate;
    int m_rate;
    int m_channels;
    SoundConverter::Surround m_surround;
    std::optional<MediaTime> m_zero; // the reader's time of the first sample
    std::optional<SoundConverter> m_converter;
    bool m_drained = false;
    const AVFrame *m_block = nullptr; // null behind the end
    qint64 m_blockStart = 0;
    qint64 m_blockEnd = 0;
    std::optional<qint64> m_position; // where the last reading ended
};
