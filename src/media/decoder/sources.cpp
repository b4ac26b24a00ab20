#include "media/decoder/sources.h"

#include <QFileInfo>

using namespace std::chrono_literals;

static PeloraError damaged(const QString &file)
{
    return PeloraError(u"“%1” is damaged and can’t be read to its end."_s.arg(QFileInfo(file).fileName()));
}

FrameSource::FrameSource(const QString &file, AVMediaType kind)
    : m_file(file)
    , m_kind(kind)
{
    open();
}

const AVStream *FrameSource::stream() const
{
    return m_kind == AVMEDIA_TYPE_VIDEO ? m_reader->pictures() : m_reader->sound();
}

void FrameSource::open()
{
    m_reader.emplace(m_file);
    const bool pictures = m_kind == AVMEDIA_TYPE_VIDEO;
    if (!stream()) {
        const QString sentence = pictures ? u"“%1” has no picture."_s : u"“%1” has no sound."_s;
        throw PeloraError(sentence.arg(QFileInfo(m_file).fileName()));
    }
    m_reader->decode(stream(), pictures ? MediaReader::Threads::All : MediaReader::Threads::One);
    m_isAtStart = true;
    m_time = m_length = {};
}

const AVFrame *FrameSource::seek(MediaTime time)
{
    // FFmpeg's H.264 decoder loses the last pictures of a file if it begins with a key frame among them.
    const MediaTime end = m_reader->promisedLength();
    const MediaTime aim = m_kind == AVMEDIA_TYPE_VIDEO && end > 0s ? std::min(time, end - 250ms) : time;
    for (MediaTime back = m_reader->seeksRoughly() ? 1s : 0s; aim - back > PictureSource::tolerance;
         back = std::max<MediaTime>(500ms, back * 3)) {
        m_isAtStart = false;
        if (!m_reader->seek(stream(), aim - back))
            continue;
        m_reader->hurryUntil(time);
        const AVFrame *frame = next();
        while (frame && frame->pts == AV_NOPTS_VALUE)
            frame = next();
        if (frame && m_time <= time)
            return frame;
    }
    // Only opening leads to the very start in every format, with the encoder's lead-in left out.
    if (!m_isAtStart)
        open();
    m_reader->hurryUntil(time);
    const AVFrame *first = next();
    if (!first && m_kind == AVMEDIA_TYPE_VIDEO)
        throw damaged(m_file);
    // Recordings of broadcasts begin anywhere, with packets that can't be decoded. An MP4 file never does.
    if (m_reader->isMp4() && m_time > time)
        requireNoDamage();
    return first;
}

const AVFrame *FrameSource::next()
{
    m_isAtStart = false;
    const AVFrame *frame = m_reader->nextFrame();
    if (frame) {
        m_time = frame->pts == AV_NOPTS_VALUE ? m_time + m_length : m_reader->timeOf(frame->pts, stream());
        m_length = std::clamp<MediaTime>(mediaTime(double(frame->*frameLength) * av_q2d(frame->time_base)), 2ms, 1s);
    }
    return frame;
}

void FrameSource::requireNoDamage() const
{
    if (m_reader->followsDamage())
        throw damaged(m_file);
}

PictureSource::PictureSource(const QString &file)
    : m_frames(file, AVMEDIA_TYPE_VIDEO)
    , m_picture(av_frame_alloc())
    , m_next(av_frame_alloc())
{
}

void PictureSource::goTo(MediaTime time)
{
    time = std::max<MediaTime>(time, 0s) + tolerance;
    if (time < m_time || (m_nextTime && time > *m_nextTime + 1s))
        seek(time);
    while (m_nextTime && *m_nextTime <= time)
        step();
}

void PictureSource::seek(MediaTime time)
{
    m_time = MediaTime::max(); // should it fail
    lookAhead(m_frames.seek(time));
    // Only the file's first picture can begin later, and that is shown from the start.
    if (*m_nextTime > time)
        m_nextTime = 0s;
    m_time = *m_nextTime;
}

void PictureSource::lookAhead(const AVFrame *frame)
{
    av_frame_unref(m_next.get());
    m_nextTime.reset();
    if (frame) {
        checked(av_frame_ref(m_next.get(), frame), "This clip could not be read.");
        m_nextTime = m_frames.time();
    }
}

void PictureSource::step()
{
    av_frame_unref(m_picture.get());
    av_frame_move_ref(m_picture.get(), m_next.get());
    m_time = std::max(m_time, *m_nextTime); // damaged files step back in time
    lookAhead(m_frames.next());
}

void PictureSource::requireUntil(MediaTime time) const
{
    if (time > m_time + 250ms)
        m_frames.requireNoDamage();
}

SoundSource::SoundSource(const QString &file, int rate, int channels, SoundConverter::Surround surround)
    : m_frames(file, AVMEDIA_TYPE_AUDIO)
    , m_ownRate(m_frames.reader().sound()->codecpar->sample_rate)
    , m_rate(rate > 0 ? rate : m_ownRate)
    , m_channels(channels)
    , m_surround(surround)
{
    if (m_ownRate <= 0)
        throw PeloraError(u"This sound cannot be read on this computer."_s);
    // A sound without pictures begins with its first sample, whatever time that is stamped with.
    if (m_frames.reader().pictures())
        m_zero = 0s;
    else
        seek(0);
}

void SoundSource::seek(qint64 sample)
{
    // Decoders need some packets to settle.
    const AVFrame *frame = m_frames.seek(mediaTime(sample, m_rate) - 250ms);
    if (!m_zero)
        m_zero = m_frames.time();
    AVChannelLayout layout;
    av_channel_layout_default(&layout, m_channels);
    m_converter.emplace(AV_SAMPLE_FMT_FLT, m_rate, layout, m_surround);
    m_position = sample;
    m_blockEnd = 0;
    convert(frame);
}

void SoundSource::convert(const AVFrame *frame)
{
    m_drained = !frame;
    m_block = m_converter->convert(frame);
    m_blockStart = m_blockEnd;
    if (m_block->nb_samples > 0) {
        m_blockStart = m_block->pts - nearestCount(m_frames.reader().start() + *m_zero, m_rate);
        m_blockEnd = m_blockStart + m_block->nb_samples;
    }
}

void SoundSource::nextBlock()
{
    if (m_drained)
        m_block = nullptr;
    else
        convert(m_frames.next());
}

void SoundSource::read(qint64 first, std::span<float> samples)
{
    if (!m_position || first < *m_position || first > *m_position + m_rate)
        seek(first);
    while (!samples.empty()) {
        if (m_block && first >= m_blockEnd) {
            nextBlock();
            continue;
        }
        qint64 count = std::ssize(samples) / m_channels;
        if (m_block && first >= m_blockStart) {
            count = std::min(count, m_blockEnd - first);
            const auto *block = reinterpret_cast<const float *>(m_block->data[0]);
            std::copy_n(block + (first - m_blockStart) * m_channels, count * m_channels, samples.begin());
        } else {
            m_frames.requireNoDamage();
            count = m_block ? std::min(count, m_blockStart - first) : count;
            std::fill_n(samples.begin(), count * m_channels, 0.F);
        }
        first += count;
        samples = samples.subspan(std::size_t(count * m_channels));
    }
    m_position = first;
}

MediaTime SoundSource::measureLength()
{
    const MediaTime promised = m_frames.reader().promisedLength();
    constexpr MediaTime tail = 3s;
    if (promised > tail || m_position != 0)
        seek(nearestCount(std::max<MediaTime>(promised - tail, 0s), m_rate));
    while (m_block)
        nextBlock();
    m_position.reset();
    const MediaTime held = mediaTime(m_blockEnd, m_rate);
    return m_frames.reader().followsDamage() ? std::max(held, promised) : held;
}
