#pragma once

#include "media/decoder/picture_converter.h"
#include "media/timeline.h"

#include <map>
#include <optional>

// The pictures of a timeline, one after another. It decodes, so it belongs in pelora-media. Only the files that are being shown
// are open. A file that can't be read, or stops half way, throws PeloraError when its turn comes.
class TimelinePictures {
public:
    // The format is AV_PIX_FMT_YUV420P, or AV_PIX_FMT_BGRA for QImage::Format_RGB32. The timeline's frame is scaled to `size`.
    TimelinePictures(Timeline timeline, AVPixelFormat format, QSize size, PictureConverter::Quality quality);
    ~TimelinePictures();

    // Makes next() go to the picture that is shown at this time; at or behind the timeline's end, to the last one.
    void seek(MediaTime time);

    // Goes to the next picture and returns the time from which it is shown, or none at the end. Nothing is scaled or blended yet,
    // so a late picture is cheap to pass over.
    std::optional<MediaTime> next();

    // The time until which the picture that next() went to is shown.
    MediaTime until() const { return m_next; }

    // The picture that next() went to, valid until the next call of anything. It can be asked for again after resize().
    const AVFrame *picture();
    void resize(QSize size);

private:
    struct Open;

    MediaTime onFrames(MediaTime time) const;
    MediaTime end() const;
    Open &open(qsizetype piece);
    MediaTime nextAtRate();
    MediaTime nextAsStored();
    const AVFrame *pictureOf(qsizetype piece);

    Timeline m_timeline;
    AVPixelFormat m_format;
    QSize m_size;
    PictureConverter::Quality m_quality;
    std::map<qsizetype, std::unique_ptr<Open>> m_open; // by the piece's number
    MediaTime m_next{};
    qsizetype m_piece = 0;
    std::optional<double> m_fade; // how far the piece before has given way to it, from 0 to 1
    FfmpegOwned<AVFrame> m_blended;
};

// The size of a written clip: H.264 with half as many colours as pixels needs even sides.
QSize evenSize(QSize size);
