#include "media/decoder/media_writer.h"

#include "base/files.h"

#include <span>

MediaWriter::MediaWriter(const char *format, qint64 limit)
    : m_limit(limit)
{
    open(format, {});
}

MediaWriter::MediaWriter(const char *format, Descriptor file, int perSecond, const char *refusal)
    : m_refusal(refusal)
    , m_file(std::move(file))
{
    // To move the header to the front, FFmpeg opens the file once more to read it.
    open(format, "file:/proc/self/fd/" + QByteArray::number(m_file));
    av_opt_set(m_format->priv_data, "movflags", "+faststart", 0);
    av_opt_set_int(m_format->priv_data, "movie_timescale", perSecond, 0);
}

int MediaWriter::store(QByteArrayView bytes)
{
    const qint64 end = m_position + bytes.size();
    if (m_file.isOpen()) {
        for (qint64 done = 0; done < bytes.size();) {
            const ssize_t count = pwrite(m_file, bytes.data() + done, std::size_t(bytes.size() - done), m_position + done);
            if (count < 0 && errno != EINTR)
                return AVERROR(errno);
            done += std::max<ssize_t>(0, count);
        }
        // A large file that piles up in memory would hold up the library's next commit.
        m_unsynced += bytes.size();
        if (m_unsynced >= 16 << 20) {
            m_unsynced = 0;
            if (fdatasync(m_file) != 0)
                return AVERROR(errno);
        }
    } else {
        if (end > m_limit)
            return AVERROR(EFBIG);
        m_bytes.resize(std::max(m_size, end));
        std::ranges::copy(bytes, m_bytes.data() + m_position);
    }
    m_position = end;
    m_size = std::max(m_size, end);
    return int(bytes.size());
}

void MediaWriter::open(const char *format, const QByteArray &address)
{
    constexpr int bufferSize = 64 << 10;
    const auto write = [](void *self, auto *bytes, int count) { return static_cast<MediaWriter *>(self)->store({bytes, count}); };
    const auto seek = [](void *self, int64_t offset, int whence) -> int64_t {
        auto *writer = static_cast<MediaWriter *>(self);
        switch (whence & ~AVSEEK_FORCE) {
        case AVSEEK_SIZE:
            return writer->m_size;
        case SEEK_CUR:
            offset += writer->m_position;
            break;
        case SEEK_END:
            offset += writer->m_size;
            break;
        }
        return writer->m_position = offset;
    };
    m_packet.reset(av_packet_alloc());
    m_io.reset(
        avio_alloc_context(static_cast<unsigned char *>(av_malloc(bufferSize)), bufferSize, 1, this, nullptr, write, seek));
    checked(avformat_alloc_output_context2(&m_format, nullptr, format, address.constData()), m_refusal);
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
    if (m_io->error < 0 && m_file.isOpen())
        throw FileError(u"Couldn’t write the file"_s, AVUNERROR(m_io->error));
    if (m_io->error < 0)
        throw TooLarge();
    checked(result, m_refusal);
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
    // Each container has tags of its own. Of the two for HEVC, many players know only one.
    constexpr uint32_t usualHevc = MKTAG('h', 'v', 'c', '1');
    if (stream->codecpar->codec_tag != usualHevc)
        stream->codecpar->codec_tag = 0;
    stream->sample_aspect_ratio = source->sample_aspect_ratio;
#if LIBAVFORMAT_VERSION_MAJOR < 60 // later ones copy notes, such as the rotation, with the parameters
    for (const AVPacketSideData &note : std::span(source->side_data, std::size_t(source->nb_side_data))) {
        if (uint8_t *copy = av_stream_new_side_data(stream, note.type, note.size))
            std::copy_n(note.data, note.size, copy);
    }
#endif
    stream->time_base = source->time_base;
    return add({.stream = stream, .timeBase = source->time_base});
}

int MediaWriter::add(AVCodecID id, const std::function<void(AVCodecContext &)> &describe)
{
    const AVCodec *codec = avcodec_find_encoder(id);
    FfmpegOwned<AVCodecContext> encoder(avcodec_alloc_context3(codec));
    checked(codec && encoder ? 0 : AVERROR_ENCODER_NOT_FOUND, m_refusal);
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

int MediaWriter::addPictures(QSize size, AVRational timeBase, AVRational frameRate, int crf)
{
    return add(AV_CODEC_ID_H264, [&](AVCodecContext &encoder) {
        encoder.width = size.width();
        encoder.height = size.height();
        encoder.sample_aspect_ratio = {1, 1};
        encoder.pix_fmt = AV_PIX_FMT_YUV420P;
        encoder.color_range = AVCOL_RANGE_MPEG;
        encoder.colorspace = AVCOL_SPC_BT709;
        encoder.color_primaries = AVCOL_PRI_BT709;
        encoder.color_trc = AVCOL_TRC_BT709;
        encoder.time_base = timeBase;
        encoder.framerate = frameRate;
        encoder.thread_count = codecThreads();
        av_opt_set(encoder.priv_data, "preset", "veryfast", 0);
        av_opt_set_double(encoder.priv_data, "crf", crf, 0);
    });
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
        const FfmpegOwned<AVFrame> own(av_frame_clone(frame));
        check(own ? 0 : AVERROR(ENOMEM));
        own->pict_type = AV_PICTURE_TYPE_NONE; // or the encoder would follow the choices of the one before it
        if (to.encoder->codec_type == AVMEDIA_TYPE_VIDEO)
            to.lengths[frame->pts] = frame->*frameLength;
        encode(to, own.get());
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

void MediaWriter::encode(Stream &stream, const AVFrame *frame)
{
    check(avcodec_send_frame(stream.encoder.get(), frame));
    for (;;) {
        const int result = avcodec_receive_packet(stream.encoder.get(), m_packet.get());
        if (result == AVERROR(EAGAIN) || result == AVERROR_EOF)
            return;
        check(result);
        if (const auto length = stream.lengths.extract(m_packet->pts))
            m_packet->duration = length.mapped();
        put(stream);
    }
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
    if (m_file.isOpen() && close(m_file.release()) != 0)
        throw FileError(u"Couldn’t write the file"_s, errno);
    return m_bytes;
}
