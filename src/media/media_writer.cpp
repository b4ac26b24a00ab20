#include "media/media_writer.h"

constexpr char unwritable[] = "This file could not be written.";

MediaWriter::MediaWriter(const char *format, qint64 limit)
    : m_limit(limit)
    , m_packet(av_packet_alloc())
{
    constexpr int bufferSize = 64 << 10;
    const auto write = [](void *self, uint8_t *bytes, int count) {
        auto *writer = static_cast<MediaWriter *>(self);
        const qint64 end = writer->m_position + count;
        if (end > writer->m_limit)
            return AVERROR(EFBIG);
        writer->m_bytes.resize(std::max(writer->m_bytes.size(), end));
        std::memcpy(writer->m_bytes.data() + writer->m_position, bytes, std::size_t(count));
        writer->m_position = end;
        return count;
    };
    const auto seek = [](void *self, int64_t offset, int whence) -> int64_t {
        auto *writer = static_cast<MediaWriter *>(self);
        switch (whence & ~AVSEEK_FORCE) {
        case AVSEEK_SIZE:
            return writer->m_bytes.size();
        case SEEK_CUR:
            offset += writer->m_position;
            break;
        case SEEK_END:
            offset += writer->m_bytes.size();
            break;
        }
        return writer->m_position = offset;
    };
    m_io.reset(
        avio_alloc_context(static_cast<unsigned char *>(av_malloc(bufferSize)), bufferSize, 1, this, nullptr, write, seek));
    checked(avformat_alloc_output_context2(&m_format, nullptr, format, nullptr), unwritable);
    m_format->pb = m_io.get();
    // Without notes on the program that wrote it.
    m_format->flags |= AVFMT_FLAG_BITEXACT;
}

MediaWriter::~MediaWriter()
{
    avformat_free_context(m_format);
}

void MediaWriter::check(int result) const
{
    if (result == AVERROR(EFBIG) || m_io->error == AVERROR(EFBIG))
        throw TooLarge();
    checked(result, unwritable);
}

int MediaWriter::add(Stream stream)
{
    m_streams.push_back(std::move(stream));
    return int(m_streams.size()) - 1;
}

int MediaWriter::add(const AVStream *source)
{
    AVStream *stream = avformat_new_stream(m_format, nullptr);
    check(avcodec_parameters_copy(stream->codecpar, source->codecpar));
    stream->codecpar->codec_tag = 0; // each container has its own
    stream->time_base = source->time_base;
    return add({.stream = stream, .timeBase = source->time_base});
}

int MediaWriter::add(AVCodecID id, const std::function<void(AVCodecContext &)> &describe)
{
    const AVCodec *codec = avcodec_find_encoder(id);
    FfmpegOwned<AVCodecContext> encoder(avcodec_alloc_context3(codec));
    checked(codec && encoder ? 0 : AVERROR_ENCODER_NOT_FOUND, unwritable);
    if (m_format->oformat->flags & AVFMT_GLOBALHEADER)
        encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    describe(*encoder);
    if (codec->type == AVMEDIA_TYPE_AUDIO)
        encoder->time_base = {1, encoder->sample_rate};
    check(avcodec_open2(encoder.get(), codec, nullptr));

    AVStream *stream = avformat_new_stream(m_format, nullptr);
    check(avcodec_parameters_from_context(stream->codecpar, encoder.get()));
    stream->time_base = encoder->time_base;
    FfmpegOwned<AVAudioFifo> waiting;
    if (codec->type == AVMEDIA_TYPE_AUDIO && encoder->frame_size > 0)
        waiting.reset(av_audio_fifo_alloc(encoder->sample_fmt, encoder->ch_layout.nb_channels, encoder->frame_size));
    return add({stream, encoder->time_base, std::move(encoder), std::move(waiting)});
}

void MediaWriter::beginWith(const std::vector<const AVStream *> &sources)
{
    std::optional<int64_t> earliest;
    for (const AVStream *source : sources) {
        if (source && source->start_time != AV_NOPTS_VALUE)
            earliest =
                std::min(earliest.value_or(INT64_MAX), av_rescale_q(source->start_time, source->time_base, {1, AV_TIME_BASE}));
    }
    m_format->output_ts_offset = -std::max<int64_t>(earliest.value_or(0), 0);
}

void MediaWriter::begin()
{
    if (!m_begun)
        check(avformat_write_header(m_format, nullptr));
    m_begun = true;
}

void MediaWriter::write(int stream, const AVPacket *packet)
{
    begin();
    check(av_packet_ref(m_packet.get(), packet));
    put(m_streams[std::size_t(stream)]);
}

void MediaWriter::write(int stream, const AVFrame *frame)
{
    begin();
    Stream &to = m_streams[std::size_t(stream)];
    if (to.waiting) {
        if (to.next == AV_NOPTS_VALUE)
            to.next = frame->pts;
        check(av_audio_fifo_write(
            to.waiting.get(), reinterpret_cast<void **>(const_cast<uint8_t **>(frame->extended_data)), frame->nb_samples));
        encodeWaiting(to, to.encoder->frame_size);
    } else if (frame->pts >= to.next) { // damaged files step back in time, which encoders refuse
        encode(to, frame);
        to.next = frame->pts + 1;
    }
}

void MediaWriter::encodeWaiting(Stream &stream, int shortest)
{
    while (av_audio_fifo_size(stream.waiting.get()) >= shortest) {
        const FfmpegOwned<AVFrame> piece(av_frame_alloc());
        piece->format = stream.encoder->sample_fmt;
        piece->sample_rate = stream.encoder->sample_rate;
        piece->nb_samples = std::min(stream.encoder->frame_size, av_audio_fifo_size(stream.waiting.get()));
        piece->pts = stream.next;
        stream.next += piece->nb_samples;
        check(av_channel_layout_copy(&piece->ch_layout, &stream.encoder->ch_layout));
        check(av_frame_get_buffer(piece.get(), 0));
        check(av_audio_fifo_read(stream.waiting.get(), reinterpret_cast<void **>(piece->extended_data), piece->nb_samples));
        encode(stream, piece.get());
    }
}

void MediaWriter::encode(const Stream &stream, const AVFrame *frame)
{
    check(avcodec_send_frame(stream.encoder.get(), frame));
    while (avcodec_receive_packet(stream.encoder.get(), m_packet.get()) == 0)
        put(stream);
}

void MediaWriter::put(const Stream &stream)
{
    m_packet->stream_index = stream.stream->index;
    av_packet_rescale_ts(m_packet.get(), stream.timeBase, stream.stream->time_base);
    check(av_interleaved_write_frame(m_format, m_packet.get()));
}

QByteArray MediaWriter::finish()
{
    begin();
    for (Stream &stream : m_streams) {
        if (stream.waiting)
            encodeWaiting(stream, 1);
        if (stream.encoder)
            encode(stream, nullptr);
    }
    check(av_write_trailer(m_format));
    avio_flush(m_io.get());
    check(0);
    return m_bytes;
}
