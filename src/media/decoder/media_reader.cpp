#include "media/decoder/media_reader.h"

#include <cmath>
#include <span>

using namespace std::chrono_literals;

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

// Bounded, so that the times of a hostile file can be added without overflow.
MediaTime ticksOf(int64_t count, AVRational timeBase)
{
    constexpr int64_t most = int64_t(1) << 60;
    return MediaTime(std::clamp(av_rescale_q(count, timeBase, mediaTimeBase), -most, most));
}

// Encoders often let the sound begin a little early. Such a clip starts with its first picture.
MediaTime startOf(const AVStream *pictures, const AVStream *sound)
{
    const auto of = [](const AVStream *stream) {
        const bool known = stream && stream->start_time != AV_NOPTS_VALUE;
        return known ? std::optional(ticksOf(stream->start_time, stream->time_base)) : std::nullopt;
    };
    const auto seen = of(pictures);
    const auto heard = of(sound);
    return seen && !(heard && *heard < *seen - 250ms) ? *seen : heard.value_or(0s);
}

// How long an MP4 file says that it lasts. From version 7 on FFmpeg only adds up the steps between its packets, which leaves out
// how long the last pictures stand where these are of uneven length. A file in fragments doesn't say it.
int64_t lengthInMp4(AVIOContext *file)
{
    const int64_t place = avio_tell(file);
    int64_t end = avio_size(file), length = AV_NOPTS_VALUE;
    for (int64_t box = 0, size = 0; box < end; box += size) {
        avio_seek(file, box, SEEK_SET);
        size = avio_rb32(file);
        const uint32_t type = avio_rl32(file);
        if (size == 1)
            size = int64_t(avio_rb64(file));
        if (type == MKTAG('m', 'o', 'o', 'v')) {
            if (size >= 8 && size < end - box)
                end = box + size;
            size = avio_tell(file) - box; // the boxes inside it come next, and no others
        }
        if (size < 8 || size > end - box)
            break;
        if (type == MKTAG('m', 'v', 'e', 'x'))
            length = AV_NOPTS_VALUE;
        if (type != MKTAG('m', 'v', 'h', 'd'))
            continue;
        const bool isLong = avio_rb32(file) >> 24 == 1;
        avio_skip(file, isLong ? 16 : 8);
        const uint32_t perSecond = avio_rb32(file);
        const int64_t count = isLong ? int64_t(avio_rb64(file)) : int64_t(avio_rb32(file));
        if (perSecond > 0 && count > 0 && count != UINT32_MAX) // which stands for an unknown length
            length = av_rescale(count, AV_TIME_BASE, perSecond);
    }
    avio_seek(file, place, SEEK_SET);
    return length;
}

const AVIndexEntry &indexEntry(const AVStream *stream, int number)
{
    return *avformat_index_get_entry(const_cast<AVStream *>(stream), number);
}

} // namespace

MediaReader::MediaReader(const QString &path)
    : m_path(path)
    , m_file(path)
    , m_packet(av_packet_alloc())
    , m_frame(av_frame_alloc())
{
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
        if (isMp4() && m_format->duration == AV_NOPTS_VALUE)
            m_format->duration = lengthInMp4(m_io.get());
        result = avformat_find_stream_info(m_format, nullptr);
        if (result < 0)
            avformat_close_input(&m_format);
    }
    checked(result, unreadable);
    m_pictures = firstStream(m_format, AVMEDIA_TYPE_VIDEO);
    m_sound = firstStream(m_format, AVMEDIA_TYPE_AUDIO);
    m_start = startOf(m_pictures, m_sound);
    for (unsigned i = 0; i < m_format->nb_streams; ++i)
        m_format->streams[i]->discard = AVDISCARD_ALL;
}

MediaReader::~MediaReader()
{
    avformat_close_input(&m_format);
}

bool MediaReader::isMp4() const
{
    return m_format->iformat == av_find_input_format("mp4");
}

bool MediaReader::showsEveryPacket(const AVStream *stream) const
{
    const int count = avformat_index_get_entries_count(stream);
    for (int i = 0; i < count; ++i) {
        const AVIndexEntry &entry = indexEntry(stream, i);
        if ((entry.flags & AVINDEX_DISCARD_FRAME) || entry.pos > m_file.size() - entry.size)
            return false;
    }
    return count > 0 && count == stream->nb_frames && stream->start_time != AV_NOPTS_VALUE;
}

bool MediaReader::seeksRoughly() const
{
    return m_format->iformat->flags & AVFMT_TS_DISCONT;
}

bool MediaReader::knowsLength() const
{
    return m_format->duration != AV_NOPTS_VALUE && m_format->duration_estimation_method != AVFMT_DURATION_FROM_BITRATE;
}

std::optional<double> MediaReader::duration() const
{
    if (m_format->duration == AV_NOPTS_VALUE || m_format->duration < 0)
        return std::nullopt;
    return double(m_format->duration) / AV_TIME_BASE;
}

std::optional<double> MediaReader::measureDuration() const
{
    return knowsLength() || (!m_sound && !m_pictures) ? duration() : secondsOf(heldLength());
}

MediaTime MediaReader::timeOf(int64_t stamp, const AVStream *stream) const
{
    return ticksOf(stamp, stream->time_base) - m_start;
}

MediaTime MediaReader::promisedLength() const
{
    if (!duration())
        return {};
    const MediaTime whole = ticksOf(m_format->duration, AV_TIME_BASE_Q);
    std::optional<MediaTime> streams;
    for (const AVStream *stream : {m_pictures, m_sound}) {
        if (stream && stream->start_time != AV_NOPTS_VALUE && stream->duration != AV_NOPTS_VALUE) {
            const MediaTime end = timeOf(stream->start_time, stream) + ticksOf(stream->duration, stream->time_base);
            streams = std::max(streams.value_or(end), end);
        }
    }
    // The ends of the streams are the more exact figure, but fall short where the last pictures are of uneven length. The whole
    // file's figure counts from the clock's zero in some formats, and from the start in others.
    const MediaTime end = whole > m_start ? whole - std::max<MediaTime>(m_start, 0s) : whole;
    return streams && *streams > end - 2ms ? *streams : end;
}

// Streams may have gaps and end at different times, so the lengths of their packets don't add up to that of the file.
MediaTime MediaReader::heldLength() const
{
    MediaReader all(m_path);
    for (const AVStream *stream : {all.m_pictures, all.m_sound}) {
        if (stream)
            all.select(stream);
    }
    if (const MediaTime tail = promisedLength() - 10s; tail > 0s && m_pictures && knowsLength())
        all.seek(all.m_pictures, tail);
    MediaTime end{};
    while (const AVPacket *packet = all.nextPacket()) {
        const AVStream *stream = all.m_format->streams[packet->stream_index];
        const int64_t stamp = packet->pts != AV_NOPTS_VALUE ? packet->pts : packet->dts;
        // A picture that only says when to decode it is shown at least one frame later.
        const int lengths = packet->pts != AV_NOPTS_VALUE || stream->codecpar->video_delay == 0 ? 1 : 2;
        if (stamp != AV_NOPTS_VALUE)
            end = std::max(end, timeOf(stamp, stream) + lengths * ticksOf(packet->duration, stream->time_base));
    }
    return end;
}

MediaTime MediaReader::length() const
{
    if (!knowsLength())
        return heldLength();
    // What FFmpeg takes from the last stamps of a file leaves out the pictures that follow them.
    const bool isFromStamps = m_format->duration_estimation_method == AVFMT_DURATION_FROM_PTS;
    return isFromStamps ? std::max(heldLength(), promisedLength()) : promisedLength();
}

double MediaReader::frameRate() const
{
    if (!m_pictures)
        return 0;
    // A cut through the first or last frame spoils the average of a short clip whose other frames are steady.
    const int count = isMp4() ? avformat_index_get_entries_count(m_pictures) : 0;
    if (count > 4) {
        std::vector<double> steps;
        for (int i = 1; i < count; ++i)
            steps.push_back(double(indexEntry(m_pictures, i).timestamp) - double(indexEntry(m_pictures, i - 1).timestamp));
        std::ranges::sort(steps);
        const double usual = steps[steps.size() / 2];
        if (usual > 0 && std::ranges::count(steps, usual) >= std::ssize(steps) - 2)
            return 1 / (usual * av_q2d(m_pictures->time_base));
    }
    // The rate that FFmpeg guesses from the first frames can be that of the clock, such as 1000.
    constexpr double highestGuess = 120;
    const auto rateOf = [](AVRational rate) { return rate.num > 0 && rate.den > 0 ? av_q2d(rate) : 0; };
    const double average = rateOf(m_pictures->avg_frame_rate);
    const double guess = rateOf(m_pictures->r_frame_rate);
    return average > 0 ? average : guess <= highestGuess ? guess : 0;
}

QTransform MediaReader::upright() const
{
    if (!m_pictures)
        return {};
#if LIBAVFORMAT_VERSION_MAJOR < 60
    const std::span notes(m_pictures->side_data, std::size_t(m_pictures->nb_side_data));
#else
    const std::span notes(m_pictures->codecpar->coded_side_data, std::size_t(m_pictures->codecpar->nb_coded_side_data));
#endif
    const auto note = std::ranges::find(notes, AV_PKT_DATA_DISPLAYMATRIX, &AVPacketSideData::type);
    if (note == notes.end())
        return {};
    const auto *matrix = reinterpret_cast<const int32_t *>(note->data);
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
    // Every thread begins a picture before the first one comes out, so more of them would only delay a seek.
    constexpr int mostThreads = 8;
    context->thread_count = threads == Threads::All ? std::min(codecThreads(), mostThreads) : 1;
    checked(avcodec_open2(context.get(), codec, nullptr), unreadable);
    m_decoders.push_back({stream, std::move(context)});
    select(stream);
}

void MediaReader::noteLoss(MediaTime length)
{
    // A decoder still holds some frames from before the loss, so the gap shows only when those are out.
    constexpr int mostHeld = 17;
    m_lost += length;
    m_lossCounts = m_frameStream ? mostHeld : 0;
}

bool MediaReader::receiveFrame(const Decoder &decoder)
{
    // A decoder tells of a bad packet once, and may hold good frames behind it.
    constexpr int mostFailures = 64;
    int result = 0;
    for (int i = 0; (result = avcodec_receive_frame(decoder.codec.get(), m_frame.get())) != 0; ++i) {
        if (result == AVERROR(EAGAIN) || result == AVERROR_EOF || i == mostFailures)
            return false;
        noteLoss(20ms);
    }
    const AVStream *stream = m_frameStream = decoder.stream;
    m_frame->pts = m_frame->best_effort_timestamp;
    m_frame->time_base = stream->time_base;
    // The encoder has filled up the last packet of a sound. FFmpeg drops only what an edit list cuts from the beginning.
    if (stream == m_sound && isMp4() && m_frame->pts != AV_NOPTS_VALUE && stream->start_time != AV_NOPTS_VALUE) {
        const MediaTime end = timeOf(stream->start_time, stream) + ticksOf(stream->duration, stream->time_base);
        const qint64 left = nearestCount(end - timeOf(m_frame->pts, stream), m_frame->sample_rate);
        if (left > 0 && left < m_frame->nb_samples)
            m_frame->nb_samples = int(left);
    }
    return true;
}

void MediaReader::sendPacket(const Decoder &decoder, const AVPacket *packet)
{
    if (packet && decoder.stream == m_pictures) {
        const MediaTime time = packet->pts == AV_NOPTS_VALUE ? MediaTime::max() : timeOf(packet->pts, m_pictures);
        decoder.codec->skip_frame = time < m_latestBefore ? AVDISCARD_NONREF : AVDISCARD_DEFAULT;
        if (time <= m_hurryUntil)
            m_latestBefore = std::max(m_latestBefore, time);
    }
    if (avcodec_send_packet(decoder.codec.get(), packet) < 0 && packet)
        noteLoss(std::clamp<MediaTime>(ticksOf(packet->duration, decoder.stream->time_base), 10ms, 1s));
}

const AVFrame *MediaReader::nextFrame()
{
    m_lossCounts = std::max(m_lossCounts - 1, 0);
    if (m_lossCounts == 0)
        m_lost = {};
    for (;;) {
        for (const Decoder &decoder : m_decoders) {
            if (receiveFrame(decoder))
                return m_frame.get();
        }
        if (m_ended)
            return nullptr;
        const AVPacket *packet = nextPacket();
        // The part of a picture with which a file breaks off would be drawn smeared, which is only better than no picture.
        if (packet && (packet->flags & AV_PKT_FLAG_CORRUPT) && m_io->eof_reached && !(packet->flags & AV_PKT_FLAG_KEY))
            packet = nullptr;
        m_ended = !packet;
        for (const Decoder &decoder : m_decoders) {
            if (!packet || packet->stream_index == decoder.stream->index)
                sendPacket(decoder, packet);
        }
    }
}

bool MediaReader::followsDamage() const
{
    const bool lostMuch = m_lost > 250ms;
    if (m_frame->buf[0])
        return lostMuch;
    if (m_io->error < 0 && m_io->error != AVERROR_EOF)
        return true;
    // A plain sound file may end with anything, and its header may promise anything: it is as long as what it holds.
    if (!m_pictures && !isMp4())
        return false;
    if (!m_stopsHalfWay)
        m_stopsHalfWay = stopsHalfWay();
    return lostMuch || *m_stopsHalfWay;
}

bool MediaReader::stopsHalfWay() const
{
    if (isMp4()) {
        return std::ranges::any_of(m_decoders, [&](const Decoder &decoder) {
            const int count = avformat_index_get_entries_count(decoder.stream);
            return count > 0 && indexEntry(decoder.stream, count - 1).pos >= m_file.size();
        });
    }
    // One stream may well end before the other, and a header may promise a little too much.
    return knowsLength() && heldLength() < promisedLength() - 500ms;
}

bool MediaReader::seek(const AVStream *stream, MediaTime time)
{
    const int64_t stamp = av_rescale_q_rnd((time + m_start).count(), mediaTimeBase, stream->time_base, AV_ROUND_DOWN);
    const bool done = av_seek_frame(m_format, stream->index, stamp, AVSEEK_FLAG_BACKWARD) >= 0;
    for (const Decoder &decoder : m_decoders)
        avcodec_flush_buffers(decoder.codec.get());
    m_ended = false;
    m_frameStream = nullptr;
    m_lossCounts = 0;
    hurryUntil(MediaTime::min());
    return done;
}

void MediaReader::hurryUntil(MediaTime time)
{
    m_hurryUntil = time;
    m_latestBefore = MediaTime::min();
}
