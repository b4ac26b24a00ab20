#include "media/decoder/sound_converter.h"

#include <vector>

constexpr char unreadable[] = "This sound could not be read.";

SoundConverter::SoundConverter(AVSampleFormat format, int rate, const AVChannelLayout &channels, Surround surround)
    : m_from(av_frame_alloc())
    , m_result(av_frame_alloc())
    , m_format(format)
    , m_rate(rate)
    , m_channels(channels)
    , m_surround(surround)
{
}

void SoundConverter::begin(const AVFrame *frame)
{
    constexpr int lowestRate = 1000;
    constexpr int highestRate = 768'000;
    if (frame->sample_rate < lowestRate || frame->sample_rate > highestRate)
        throw PeloraError(QString::fromLatin1(unreadable));
    checked(av_channel_layout_copy(&m_from->ch_layout, &frame->ch_layout), unreadable);
    SwrContext *converter = nullptr;
    checked(swr_alloc_set_opts2(&converter, &m_channels, m_format, m_rate, &m_from->ch_layout, AVSampleFormat(frame->format),
                frame->sample_rate, 0, nullptr),
        unreadable);
    m_converter.reset(converter);
    const int from = frame->ch_layout.nb_channels;
    const int to = m_channels.nb_channels;
    if (from != to && (from == 1 || m_surround == Surround::FirstTwo)) {
        std::vector<double> matrix(std::size_t(from * to));
        for (int channel = 0; channel < to; ++channel)
            matrix[std::size_t(channel * from + std::min(channel, from - 1))] = 1;
        checked(swr_set_matrix(converter, matrix.data(), from), unreadable);
    }
    av_opt_set_double(converter, "rematrix_maxval", 1, 0); // or channels that are mixed down as floats get too loud
    checked(swr_init(converter), unreadable);
    m_from->format = frame->format;
    m_from->sample_rate = frame->sample_rate;
}

const AVFrame *SoundConverter::convert(const AVFrame *frame)
{
    av_frame_unref(m_result.get());
    // The form of a stream may change on its way.
    if (frame
        && (!m_converter || frame->format != m_from->format || frame->sample_rate != m_from->sample_rate
            || av_channel_layout_compare(&frame->ch_layout, &m_from->ch_layout) != 0))
        begin(frame);
    if (!m_converter)
        return m_result.get();
    if (frame && frame->pts != AV_NOPTS_VALUE) {
        // Many formats stamp their packets only roughly, so a small step is no gap.
        const int64_t place = av_rescale_q(frame->pts, frame->time_base, {1, m_rate}) - swr_get_delay(m_converter.get(), m_rate);
        if (m_next == AV_NOPTS_VALUE || place > m_next + m_rate / 16)
            m_next = place;
    } else if (m_next == AV_NOPTS_VALUE) {
        m_next = 0;
    }
    constexpr int reserve = 64;
    const int ready = frame ? checked(swr_get_out_samples(m_converter.get(), frame->nb_samples), unreadable)
                            : int(swr_get_delay(m_converter.get(), m_rate)) + reserve;
    if (ready == 0)
        return m_result.get();
    m_result->format = m_format;
    m_result->sample_rate = m_rate;
    m_result->nb_samples = ready;
    checked(av_channel_layout_copy(&m_result->ch_layout, &m_channels), unreadable);
    checked(av_frame_get_buffer(m_result.get(), 0), unreadable);
    m_result->nb_samples =
        checked(swr_convert(m_converter.get(), m_result->extended_data, ready,
                    frame ? const_cast<const uint8_t **>(frame->extended_data) : nullptr, frame ? frame->nb_samples : 0),
            unreadable);
    m_result->time_base = {1, m_rate};
    m_result->pts = m_next;
    m_next += m_result->nb_samples;
    return m_result.get();
}
