#include "media/media_reader.h"

#include <cmath>

namespace {

constexpr char unreadable[] = "This file could not be read.";

// What people bring along. Playlists and other formats that name further files are not among them.
constexpr char demuxers[] = "mov,mp4,matroska,webm,avi,mpeg,mpegts,mp3,wav,w64,aiff,aac,flac,caf,ogg,amr,amrnb,amrwb";
constexpr int bufferSize = 64 << 10;
constexpr int mostPixels = 100'000'000;

int readFile(void *file, uint8_t *to, int count)
{
    const qint64 result = static_cast<const ForeignFile *>(file)->read(to, count);
    if (result == 0)
        return AVERROR_EOF;
    return result < 0 ? AVERROR(errno) : int(result);
}

int64_t seekFile(void *file, int64_t offset, int whence)
{
    const auto *foreign = static_cast<const ForeignFile *>(file);
    return (whence & AVSEEK_SIZE) ? foreign->size() : foreign->seek(offset, whence & ~AVSEEK_FORCE);
}

const AVStream *firstStream(const AVFormatContext *format, AVMediaType type)
{
    for (unsigned i = 0; i < format->nb_streams; ++i) {
        const AVStream *stream = format->streams[i];
        if (stream->codecpar->codec_type == type && !(stream->disposition & AV_DISPOSITION_ATTACHED_PIC))
            return stream;
    }
    return nullptr;
}

} // namespace

MediaReader::MediaReader(const QString &path)
    : m_file(path)
    , m_packet(av_packet_alloc())
    , m_frame(av_frame_alloc())
{
    static const bool quiet = (av_log_set_level(AV_LOG_QUIET), true);
    Q_UNUSED(quiet)
    m_io.reset(avio_alloc_context(
        static_cast<unsigned char *>(av_malloc(bufferSize)), bufferSize, 0, &m_file, readFile, nullptr, seekFile));
    m_format = avformat_alloc_context();
    m_format->pb = m_io.get();
    // The file is read through the functions above. A format that asks for another one gets none.
    m_format->io_open = [](auto...) { return AVERROR(EPERM); };
    AVDictionary *options = nullptr;
    av_dict_set(&options, "protocol_whitelist", "file", 0);
    av_dict_set(&options, "format_whitelist", demuxers, 0);
    int result = avformat_open_input(&m_format, "", nullptr, &options); // frees the format if it fails
    av_dict_free(&options);
    if (result >= 0) {
        result = avformat_find_stream_info(m_format, nullptr);
        if (result < 0)
            avformat_close_input(&m_format);
    }
    checked(result, unreadable);
    m_pictures = firstStream(m_format, AVMEDIA_TYPE_VIDEO);
    m_sound = firstStream(m_format, AVMEDIA_TYPE_AUDIO);
    for (unsigned i = 0; i < m_format->nb_streams; ++i)
        m_format->streams[i]->discard = AVDISCARD_ALL;
}

MediaReader::~MediaReader()
{
    avformat_close_input(&m_format);
}

std::optional<double> MediaReader::duration() const
{
    if (m_format->duration == AV_NOPTS_VALUE || m_format->duration < 0)
        return std::nullopt;
    return double(m_format->duration) / AV_TIME_BASE;
}

std::optional<double> MediaReader::measureDuration()
{
    const bool known =
        m_format->duration != AV_NOPTS_VALUE && m_format->duration_estimation_method != AVFMT_DURATION_FROM_BITRATE;
    if (known || (!m_sound && !m_pictures))
        return duration();
    for (const AVStream *stream : {m_pictures, m_sound}) {
        if (stream)
            select(stream);
    }
    // Streams may have gaps and end at different times, so the lengths of their packets don't add up to that of the file.
    double start = INFINITY;
    double end = -INFINITY;
    while (const AVPacket *packet = nextPacket()) {
        const double unit = av_q2d(m_format->streams[packet->stream_index]->time_base);
        const qint64 time = packet->pts != AV_NOPTS_VALUE ? packet->pts : packet->dts;
        if (time == AV_NOPTS_VALUE)
            continue;
        start = std::min(start, double(time) * unit);
        end = std::max(end, (double(time) + double(packet->duration)) * unit);
    }
    return std::max(0.0, end - start);
}

QTransform MediaReader::upright() const
{
    const auto *matrix = reinterpret_cast<const int32_t *>(
        m_pictures ? av_stream_get_side_data(m_pictures, AV_PKT_DATA_DISPLAYMATRIX, nullptr) : nullptr);
    if (!matrix)
        return {};
    // Only quarter turns and mirrorings; nobody films with anything else.
    const auto unit = [](int32_t value) { return value > 0x8000 ? 1.0 : value < -0x8000 ? -1.0 : 0.0; };
    const QTransform transform(unit(matrix[0]), unit(matrix[1]), unit(matrix[3]), unit(matrix[4]), 0, 0);
    return std::abs(transform.determinant()) == 1 ? transform : QTransform();
}

QSize MediaReader::shownSize() const
{
    if (!m_pictures)
        return {0, 0};
    const AVCodecParameters &stored = *m_pictures->codecpar;
    const AVRational pixel = av_guess_sample_aspect_ratio(m_format, const_cast<AVStream *>(m_pictures), nullptr);
    const double stretch = pixel.num > 0 && pixel.den > 0 ? av_q2d(pixel) : 1;
    return upright().mapRect(QRectF(0, 0, stored.width * stretch, stored.height)).size().toSize();
}

void MediaReader::select(const AVStream *stream)
{
    m_format->streams[stream->index]->discard = AVDISCARD_DEFAULT;
}

const AVPacket *MediaReader::nextPacket()
{
    do {
        av_packet_unref(m_packet.get());
        if (av_read_frame(m_format, m_packet.get()) < 0)
            return nullptr; // a damaged file ends where it can't be read on
        // Opening has already read some packets of every stream.
    } while (m_format->streams[m_packet->stream_index]->discard == AVDISCARD_ALL);
    return m_packet.get();
}

void MediaReader::decode(const AVStream *stream, Threads threads)
{
    const AVCodec *codec = avcodec_find_decoder(stream->codecpar->codec_id);
    FfmpegOwned<AVCodecContext> context(avcodec_alloc_context3(codec));
    checked(codec && context ? 0 : AVERROR_DECODER_NOT_FOUND, unreadable);
    checked(avcodec_parameters_to_context(context.get(), stream->codecpar), unreadable);
    context->pkt_timebase = stream->time_base;
    context->max_pixels = mostPixels;
    context->thread_count = threads == Threads::All ? 0 : 1;
    checked(avcodec_open2(context.get(), codec, nullptr), unreadable);
    m_decoders.push_back({stream, std::move(context)});
    select(stream);
}

const AVFrame *MediaReader::nextFrame()
{
    for (;;) {
        for (const Decoder &decoder : m_decoders) {
            if (avcodec_receive_frame(decoder.codec.get(), m_frame.get()) == 0) {
                m_frameStream = decoder.stream;
                m_frame->pts = m_frame->best_effort_timestamp;
                m_frame->time_base = decoder.stream->time_base;
                return m_frame.get();
            }
        }
        if (m_ended)
            return nullptr;
        const AVPacket *packet = nextPacket();
        m_ended = !packet;
        for (const Decoder &decoder : m_decoders) {
            if (!packet || packet->stream_index == decoder.stream->index)
                avcodec_send_packet(decoder.codec.get(), packet);
        }
    }
}
