#include "media/decoder/timeline_pictures.h"

#include "media/decoder/sources.h"

#include <cmath>

// A piece whose file is open, and its picture as it was last converted.
struct TimelinePictures::Open {
    PictureSource source;
    std::optional<PictureConverter> converter;
    const AVFrame *converted = nullptr;
    MediaTime convertedTime{};
};

namespace {

constexpr MediaTime tolerance = PictureSource::tolerance;

// Keeps a time so far inside a piece that no picture from outside of it is shown.
MediaTime inside(const PicturePiece &piece, MediaTime time)
{
    return std::max(piece.from, std::min(time, piece.to - 2 * tolerance));
}

// Where a picture stands that is fitted into `frame`, when that is drawn at the size `drawn`.
QRect placeOf(QSizeF picture, QSizeF frame, QSize drawn)
{
    const QSizeF fitted = picture.expandedTo({1, 1}).scaled(frame, Qt::KeepAspectRatio);
    const QSize size = QSizeF(fitted.width() * drawn.width() / frame.width(), fitted.height() * drawn.height() / frame.height())
                           .toSize()
                           .expandedTo({1, 1});
    return {QPoint((drawn.width() - size.width()) / 2, (drawn.height() - size.height()) / 2), size};
}

// Blending every byte alike is right for RGB and for YUV.
void blend(const AVFrame *from, const AVFrame *to, double progress, AVFrame *result)
{
    const auto weight = quint16(std::lround(progress * 256));
    const bool isYuv = result->format == AV_PIX_FMT_YUV420P;
    for (int plane = 0; plane < (isYuv ? 3 : 1); ++plane) {
        const int bytes = isYuv ? AV_CEIL_RSHIFT(result->width, int(plane > 0)) : result->width * 4;
        for (ptrdiff_t y = 0; y < AV_CEIL_RSHIFT(result->height, int(plane > 0)); ++y) {
            const quint8 *a = from->data[plane] + y * from->linesize[plane];
            const quint8 *b = to->data[plane] + y * to->linesize[plane];
            quint8 *out = result->data[plane] + y * result->linesize[plane];
            for (int x = 0; x < bytes; ++x)
                out[x] = quint8(quint16(a[x] * (256 - weight) + b[x] * weight + 128) >> 8);
        }
    }
}

} // namespace

QSize evenSize(QSize size)
{
    return QSize((size.width() + 1) & ~1, (size.height() + 1) & ~1).expandedTo({2, 2});
}

TimelinePictures::TimelinePictures(Timeline timeline, AVPixelFormat format, QSize size, PictureConverter::Quality quality)
    : m_timeline(std::move(timeline))
    , m_format(format)
    , m_size(size)
    , m_quality(quality)
    , m_blended(av_frame_alloc())
{
    m_timeline.size = m_timeline.size.expandedTo({1, 1});
}

TimelinePictures::~TimelinePictures() = default;

// At a fixed rate, pieces begin and end with the nearest frame.
MediaTime TimelinePictures::onFrames(MediaTime time) const
{
    const int rate = m_timeline.frameRate;
    return rate > 0 ? mediaTime(nearestCount(time, rate), rate) : time;
}

// The shortest timeline still has one picture.
MediaTime TimelinePictures::end() const
{
    return std::max(onFrames(m_timeline.length), m_timeline.frameRate > 0 ? mediaTime(1, m_timeline.frameRate) : tolerance);
}

void TimelinePictures::seek(MediaTime time)
{
    const int rate = m_timeline.frameRate;
    m_next = std::clamp(time, MediaTime(), end() - MediaTime(1));
    if (rate > 0)
        m_next = mediaTime(std::min(wholeCount(m_next + tolerance, rate), nearestCount(end(), rate) - 1), rate);
}

TimelinePictures::Open &TimelinePictures::open(qsizetype piece)
{
    if (!m_open.contains(piece))
        m_open.emplace(piece, new Open{PictureSource(m_timeline.pictures[piece].file)});
    return *m_open.at(piece);
}

std::optional<MediaTime> TimelinePictures::next()
{
    const QList<PicturePiece> &pieces = m_timeline.pictures;
    if (pieces.isEmpty() || m_next >= end())
        return std::nullopt;
    const auto later = std::partition_point(
        pieces.begin() + 1, pieces.end(), [&](const PicturePiece &piece) { return onFrames(piece.at) <= m_next; });
    m_piece = later - pieces.begin() - 1;
    m_fade.reset();
    if (m_piece > 0 && m_timeline.frameRate > 0) {
        const MediaTime begins = onFrames(pieces[m_piece].at);
        const MediaTime ends = onFrames(pieces[m_piece - 1].end());
        if (m_next < ends)
            m_fade = secondsOf(m_next - begins) / secondsOf(ends - begins);
    }
    std::erase_if(m_open, [&](const auto &each) { return each.first != m_piece && !(m_fade && each.first == m_piece - 1); });
    return m_timeline.frameRate > 0 ? nextAtRate() : nextAsStored();
}

MediaTime TimelinePictures::nextAtRate()
{
    const int rate = m_timeline.frameRate;
    for (qsizetype number = m_fade ? m_piece - 1 : m_piece; number <= m_piece; ++number) {
        const PicturePiece &piece = m_timeline.pictures[number];
        // The file is asked in the middle of each frame. At its edges, a slight unsteadiness would double and drop pictures.
        const MediaTime first = mediaTime(2 * wholeCount(piece.from + tolerance, rate) + 1, 2 * rate);
        const MediaTime time = inside(piece, first + m_next - onFrames(piece.at));
        PictureSource &source = open(number).source;
        source.goTo(time);
        source.requireUntil(time);
    }
    return std::exchange(m_next, mediaTime(nearestCount(m_next, rate) + 1, rate));
}

MediaTime TimelinePictures::nextAsStored()
{
    const PicturePiece &piece = m_timeline.pictures[m_piece];
    const MediaTime shift = piece.at - piece.from;
    PictureSource &source = open(m_piece).source;
    source.goTo(inside(piece, m_next - shift));
    source.requireUntil(std::min(source.nextTime().value_or(piece.to), piece.to));
    if (source.nextTime() && *source.nextTime() <= piece.to - tolerance)
        m_next = *source.nextTime() + shift;
    else
        m_next = m_piece + 1 < m_timeline.pictures.size() ? m_timeline.pictures[m_piece + 1].at : end();
    m_next = std::min(m_next, end());
    return source.time() <= piece.from + tolerance ? piece.at : source.time() + shift;
}

const AVFrame *TimelinePictures::pictureOf(qsizetype piece)
{
    Open &shown = open(piece);
    if (!shown.converter) {
        // A written clip gains a black line on an odd side, which leaves all other pixels as sharp as they are.
        const bool isWritten = m_format == AV_PIX_FMT_YUV420P && m_size == evenSize(m_timeline.size);
        const MediaReader &reader = shown.source.reader();
        shown.converter.emplace(m_format, m_size, reader.upright(), m_quality,
            placeOf(reader.shownSize(), m_timeline.size, isWritten ? m_timeline.size : m_size));
        shown.converted = nullptr;
    }
    if (!shown.converted || shown.convertedTime != shown.source.time()) {
        shown.converted = shown.converter->convert(shown.source.picture());
        shown.convertedTime = shown.source.time();
    }
    return shown.converted;
}

const AVFrame *TimelinePictures::picture()
{
    const AVFrame *shown = pictureOf(m_piece);
    if (!m_fade)
        return shown;
    preparePicture(m_blended.get(), m_format, m_size, shown);
    blend(pictureOf(m_piece - 1), shown, *m_fade, m_blended.get());
    return m_blended.get();
}

void TimelinePictures::resize(QSize size)
{
    if (std::exchange(m_size, size) == size)
        return;
    for (auto &[piece, shown] : m_open)
        shown->converter.reset();
}
