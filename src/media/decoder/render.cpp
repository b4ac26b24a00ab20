#include "base/files.h"
#include "media/decoder/limits.h"
#include "media/decoder/media_writer.h"
#include "media/decoder/picture_reader.h"
#include "media/decoder/sources.h"
#include "media/decoder/timeline_pictures.h"
#include "media/decoder/timeline_sound.h"
#include "media/media_process.h"
#include "media/picture.h"
#include "media/transparency.h"

#include <QFile>
#include <QPainter>

#include <sys/resource.h>

// The engine's operations, as pelora-media carries them out.

namespace {

// The ticks of a written clip's second. They count the frames of every usual rate exactly.
constexpr int clipClock = 120'000;

// Other programs, and the window, come first. Threads that begin later inherit it.
void beginLongWork()
{
    constexpr int niceness = 10;
    setpriority(PRIO_PROCESS, 0, niceness);
    stillWorking();
}

// The open file that the application sends behind the request. It must be taken before anything can fail: the application can't
// hear why from a process that ends meanwhile.
Descriptor outputFrom(const Channel &channel)
{
    Descriptor file;
    channel.receive(&file);
    return file;
}

// The form of a mix: the highest rate of its files, and two channels as soon as one of them has more than one.
struct SoundForm {
    int highestRate = 0;
    int channels = 1;

    void take(int rate, int channelCount)
    {
        highestRate = std::max(highestRate, rate);
        channels = channelCount > 1 ? 2 : channels;
    }

    // The nearest that AAC knows.
    int rate() const
    {
        constexpr std::array known{
            96'000, 88'200, 64'000, 48'000, 44'100, 32'000, 24'000, 22'050, 16'000, 12'000, 11'025, 8000, 7350};
        return highestRate == 0 ? 44'100 : std::ranges::min(known, {}, [&](int rate) { return std::abs(rate - highestRate); });
    }
};

SoundForm soundFormOf(const Timeline &timeline)
{
    SoundForm form;
    for (const SoundPiece &piece : timeline.sounds) {
        const MediaReader reader(piece.file);
        if (reader.sound())
            form.take(reader.sound()->codecpar->sample_rate, reader.sound()->codecpar->ch_layout.nb_channels);
    }
    return form;
}

// The sound of a timeline on its way into a writer.
class SoundTrack {
public:
    SoundTrack(MediaWriter &writer, const Timeline &timeline, SoundForm form, SoundConverter::Surround surround)
        : m_writer(writer)
        , m_form(form)
        , m_sound(timeline, form.rate(), form.channels, surround)
        , m_stream(writer.add(AV_CODEC_ID_AAC, [&](AVCodecContext &encoder) {
            encoder.sample_fmt = AV_SAMPLE_FMT_FLTP;
            encoder.sample_rate = form.rate();
            av_channel_layout_default(&encoder.ch_layout, form.channels);
            encoder.bit_rate = form.channels == 2 ? 256'000 : 160'000;
        }))
    {
    }

    // Writes at least until this time, or to the end.
    void writeUntil(MediaTime time)
    {
        const auto channels = std::size_t(m_form.channels);
        std::array<float, 8192> mixed;
        std::array<float, mixed.size()> apart;
        while (mediaTime(m_written, m_form.rate()) < time) {
            const std::size_t count = m_sound.read(mixed).size() / channels;
            if (count == 0)
                return;
            const FfmpegOwned<AVFrame> frame(av_frame_alloc());
            for (std::size_t channel = 0; channel < channels; ++channel) {
                frame->data[channel] = reinterpret_cast<uint8_t *>(&apart[channel * count]);
                for (std::size_t i = 0; i < count; ++i)
                    apart[channel * count + i] = mixed[i * channels + channel];
            }
            frame->nb_samples = int(count);
            frame->pts = std::exchange(m_written, m_written + qint64(count));
            m_writer.write(m_stream, frame.get());
            stillWorking();
        }
    }

private:
    MediaWriter &m_writer;
    SoundForm m_form;
    TimelineSound m_sound;
    int m_stream;
    qint64 m_written = 0;
};

// The pictures of a timeline on their way into a writer.
class PictureTrack {
public:
    virtual ~PictureTrack() = default;
    // Writes one picture, and returns how far the track has come; none at the end.
    virtual std::optional<MediaTime> writeNext() = 0;
};

class EncodedPictures : public PictureTrack {
public:
    EncodedPictures(MediaWriter &writer, const Timeline &timeline)
        : m_writer(writer)
        , m_clock(timeline.frameRate > 0 ? timeline.frameRate : clipClock)
        , m_pictures(timeline, AV_PIX_FMT_YUV420P, evenSize(timeline.size), PictureConverter::Quality::Best)
    {
        constexpr int crf = 18;
        const double rate = timeline.frameRate > 0 ? timeline.frameRate : MediaReader(timeline.pictures.first().file).frameRate();
        m_stream = writer.addPictures(evenSize(timeline.size), {1, m_clock}, av_d2q(rate > 0 ? rate : 30, clipClock), crf);
    }

    std::optional<MediaTime> writeNext() override
    {
        const auto time = m_pictures.next();
        if (!time)
            return std::nullopt;
        const FfmpegOwned<AVFrame> frame(av_frame_clone(m_pictures.picture()));
        if (!frame)
            throw std::bad_alloc();
        frame->pts = nearestCount(*time, m_clock);
        frame.get()->*frameLength = nearestCount(m_pictures.until(), m_clock) - frame->pts;
        m_writer.write(m_stream, frame.get());
        return time;
    }

private:
    MediaWriter &m_writer;
    int m_clock;
    TimelinePictures m_pictures;
    int m_stream = 0;
};

// Pictures that need no change are taken over packet by packet, which loses nothing and takes no time.
class CopiedPictures : public PictureTrack {
public:
    static bool canWrite(const Timeline &timeline)
    {
        const MediaReader first(timeline.pictures.first().file);
        if (!first.pictures() || first.shownSize() != timeline.size || timeline.size != evenSize(timeline.size))
            return false;
        if (timeline.frameRate == 0)
            return timeline.pictures.size() == 1 && isWhole(first, timeline.pictures.first(), timeline.length);

        // Clips can follow each other in one stream if one encoder made them alike, and each fills its frames exactly.
        qint64 frames = 0;
        for (const PicturePiece &piece : timeline.pictures) {
            const MediaReader reader(piece.file);
            if (!isWhole(reader, piece, timeline.length) || !isAlike(reader, first)
                || nearestCount(piece.at, timeline.frameRate) != frames
                || av_cmp_q(reader.pictures()->avg_frame_rate, {timeline.frameRate, 1}) != 0)
                return false;
            frames += avformat_index_get_entries_count(reader.pictures());
        }
        return frames == nearestCount(timeline.length, timeline.frameRate);
    }

    CopiedPictures(MediaWriter &writer, const Timeline &timeline)
        : m_writer(writer)
        , m_timeline(timeline)
    {
        open();
        m_stream = writer.add(m_reader->pictures());
    }

    std::optional<MediaTime> writeNext() override
    {
        const AVPacket *packet = m_reader->nextPacket();
        if (!packet) {
            if (m_packetsLeft > 0)
                throw PeloraError(MediaProcess::unreadable());
            if (++m_piece == m_timeline.pictures.size())
                return std::nullopt;
            open();
            return writeNext();
        }
        --m_packetsLeft;
        const FfmpegOwned<AVPacket> moved(av_packet_clone(packet));
        if (!moved)
            throw std::bad_alloc();
        moved->pts += m_shift;
        moved->dts += m_shift;
        m_writer.write(m_stream, moved.get());
        return mediaTime(double(moved->dts) * av_q2d(m_reader->pictures()->time_base));
    }

private:
    // Whether the piece shows all the pictures that the file holds, and they are of a kind that every player knows.
    static bool isWhole(const MediaReader &reader, const PicturePiece &piece, MediaTime length)
    {
        const AVStream *stream = reader.pictures();
        if (!stream || !reader.isMp4() || !reader.showsEveryPacket(stream))
            return false;
        const AVCodecParameters &form = *stream->codecpar;
        const bool isKnown = form.format == AV_PIX_FMT_YUV420P || form.format == AV_PIX_FMT_YUVJ420P
            ? form.codec_id == AV_CODEC_ID_H264 || form.codec_id == AV_CODEC_ID_HEVC
            : form.format == AV_PIX_FMT_YUV420P10 && form.codec_id == AV_CODEC_ID_HEVC;
        return isKnown && piece.from == MediaTime() && reader.timeOf(stream->start_time, stream) == MediaTime()
            && std::min(piece.to, length - piece.at) + PictureSource::tolerance >= reader.promisedLength();
    }

    static bool isAlike(const MediaReader &reader, const MediaReader &first)
    {
        const auto traitsOf = [](const AVStream *stream) {
            const AVCodecParameters &form = *stream->codecpar;
            const int64_t delay = stream->start_time - avformat_index_get_entry(const_cast<AVStream *>(stream), 0)->timestamp;
            return std::tuple(QByteArray(reinterpret_cast<const char *>(form.extradata), form.extradata_size), form.color_space,
                form.color_range, form.color_trc, form.color_primaries, stream->time_base.num, stream->time_base.den, delay);
        };
        const AVCodecParameters &form = *reader.pictures()->codecpar;
        return form.codec_id == AV_CODEC_ID_H264 && reader.upright().isIdentity()
            && reader.shownSize() == QSize(form.width, form.height) && traitsOf(reader.pictures()) == traitsOf(first.pictures());
    }

    void open()
    {
        const PicturePiece &piece = m_timeline.pictures[m_piece];
        m_reader.emplace(piece.file);
        const AVStream *stream = m_reader->pictures();
        if (!stream)
            throw PeloraError(MediaProcess::unreadable());
        m_reader->select(stream);
        const int rate = std::max(m_timeline.frameRate, 1);
        m_shift = av_rescale_q(nearestCount(piece.at, rate), {1, rate}, stream->time_base) - stream->start_time;
        m_packetsLeft = avformat_index_get_entries_count(stream);
    }

    MediaWriter &m_writer;
    Timeline m_timeline;
    int m_stream = 0;
    qsizetype m_piece = 0;
    std::optional<MediaReader> m_reader;
    int64_t m_shift = 0;
    int m_packetsLeft = 0;
};

} // namespace

MediaFacts Operations::probe(const QString &file)
{
    const MediaReader reader(file);
    MediaFacts facts{{}, reader.pictures() != nullptr, reader.sound() != nullptr, reader.shownSize(), reader.frameRate()};
    if (reader.sound()) {
        facts.sampleRate = reader.sound()->codecpar->sample_rate;
        facts.channels = reader.sound()->codecpar->ch_layout.nb_channels;
    }
    facts.length = facts.hasSound && !facts.hasPictures ? SoundSource(file, 0, 1).measureLength() : reader.length();
    return facts;
}

void Operations::renderClip(const Channel &channel, const Timeline &timeline)
{
    constexpr char refusal[] = "This clip cannot be saved on this computer.";
    Descriptor output = outputFrom(channel);
    beginLongWork();
    if (timeline.pictures.isEmpty())
        throw PeloraError(QString::fromUtf8(refusal));
    MediaWriter writer("mp4", std::move(output), clipClock, refusal);
    std::unique_ptr<PictureTrack> pictures;
    if (CopiedPictures::canWrite(timeline))
        pictures = std::make_unique<CopiedPictures>(writer, timeline);
    else
        pictures = std::make_unique<EncodedPictures>(writer, timeline);
    std::optional<SoundTrack> sound;
    if (!timeline.sounds.isEmpty())
        sound.emplace(writer, timeline, soundFormOf(timeline), SoundConverter::Surround::MixedDown);

    // The two tracks keep in step, so that the writer needn't hold either in memory.
    for (std::optional<MediaTime> reached = MediaTime(); reached; stillWorking()) {
        reached = pictures->writeNext();
        if (sound)
            sound->writeUntil(reached.value_or(MediaTime::max()));
    }
    writer.finish();
    channel.send({});
}

void Operations::renderSound(const Channel &channel, const QList<SoundPiece> &pieces)
{
    Descriptor output = outputFrom(channel);
    beginLongWork();
    Timeline timeline;
    SoundForm form;
    for (SoundPiece piece : pieces) {
        SoundSource source(piece.file, 0, 1);
        const int rate = source.ownRate();
        form.take(rate, source.ownChannels());
        timeline.length = std::max(timeline.length, piece.end());
        piece.from = std::max(piece.from, MediaTime());
        piece.to = std::min(piece.to, source.measureLength());
        const MediaTime half = mediaTime(wholeCount(piece.to, rate) - wholeCount(piece.from, rate), rate) / 2;
        piece.fadeIn = std::min(piece.fadeIn, half);
        piece.fadeOut = std::min(piece.fadeOut, half);
        timeline.sounds.append(piece);
        stillWorking();
    }
    MediaWriter writer("ipod", std::move(output), form.rate(), "This sound cannot be made on this computer.");
    SoundTrack(writer, timeline, form, SoundConverter::Surround::FirstTwo).writeUntil(MediaTime::max());
    writer.finish();
    channel.send({});
}

static void writePicture(const QByteArray &encoded, const Descriptor &output, const QString &failure)
{
    QFile file;
    if (encoded.isEmpty() || !file.open(output, QIODevice::WriteOnly | QIODevice::Unbuffered))
        throw PeloraError(failure);
    errno = 0;
    if (file.write(encoded) == encoded.size())
        return;
    if (errno == ENOSPC || errno == EDQUOT)
        throw FileError(failure, errno);
    throw PeloraError(failure);
}

void Operations::captureFrame(const Channel &channel, const QString &clip, ClipFrame frame)
{
    const Descriptor output = outputFrom(channel);
    const bool last = frame == ClipFrame::last;
    stillWorking();
    PictureSource source(clip);
    source.goTo(last ? source.reader().promisedLength() : MediaTime());
    while (last && source.nextTime())
        source.goTo(*source.nextTime());
    if (last) // and not merely the last one before the damage
        source.requireUntil(source.reader().promisedLength());
    PictureConverter converter(AV_PIX_FMT_BGRA, source.reader().shownSize(), source.reader().upright());
    writePicture(pngOf(imageOf(converter.convert(source.picture()))), output, u"Cannot save the frame."_s);
    channel.send({});
}

// A mask is white where the picture stays, or see-through where it doesn't.
static QImage alphaOf(const QImage &mask)
{
    if (Transparency::found(mask))
        return mask.convertToFormat(QImage::Format_Alpha8);
    QImage grey = mask.convertToFormat(QImage::Format_Grayscale8);
    grey.reinterpretAsFormat(QImage::Format_Alpha8);
    return grey;
}

void Operations::cutOut(const Channel &channel, const QString &picture, const QString &mask)
{
    const Descriptor output = outputFrom(channel);
    beginLongWork();
    constexpr int wholeSize = std::numeric_limits<int>::max();
    QImage result = readPicture(picture, wholeSize, PictureColors::OwnProfile);
    const QImage shape = readPicture(mask, wholeSize);
    if (result.isNull() || shape.isNull())
        throw PeloraError(MediaProcess::unreadable());
    result.convertTo(QImage::Format_ARGB32_Premultiplied);
    QPainter painter(&result);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(0, 0, alphaOf(shape).scaled(result.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    painter.end();
    writePicture(pngOf(result, Packing::Quick), output, u"Cannot save the cut-out."_s);
    channel.send({});
}

void Operations::convertPicture(const Channel &channel, const QString &picture, PictureFormat format, int longestSide)
{
    const Descriptor output = outputFrom(channel);
    beginLongWork();
    if (!isSinglePicture(picture)) {
        throw PeloraError(u"This image cannot be converted. Export Original to preserve animated or unsupported media."_s);
    }
    const bool png = format == PictureFormat::png;
    const QImage pixels = readWholePicture(picture, longestSide, png ? PictureColors::OwnProfile : PictureColors::Srgb);
    if (pixels.isNull())
        throw PeloraError(u"Could not decode %1."_s.arg(picture.section(u'/', -1)));
    constexpr int quality = 90;
    writePicture(png ? pngOf(pixels) : jpegOf(pixels, quality), output, u"Could not finish exported image."_s);
    channel.send({});
}
