/*
 * Turns local media into bytes for sending, and takes the sound track out of a clip. What already
 * has a suitable form is passed on or copied packet by packet; the rest goes from a MediaReader
 * through a converter into a MediaWriter that carries the size limit. When that limit throws
 * TooLarge, sound() and clip() turn it into a sentence for the user. Sound that is encoded anew
 * must end with a null frame before the writer is finished.
 */
#include "base/files.h"
#include "media/decoder/media_reader.h"
#include "media/decoder/media_writer.h"
#include "media/decoder/picture_converter.h"
#include "media/decoder/picture_reader.h"
#include "media/decoder/sound_converter.h"
#include "media/operations.h"
#include "media/picture.h"

#include <QFileInfo>

namespace {

constexpr QSize clipBox(1280, 720);

QImage referencePicture(const QString &path)
{
    constexpr int longestSide = 4096;
    QImage picture;
    try {
        picture = readPicture(path, longestSide, PictureColors::OwnProfile);
    } catch (const PeloraError &) {
        // The sentence below says it in the user's terms.
    }
    // This catches both a reading that threw and one that gave back a null picture.
    if (picture.isNull())
        throw PeloraError(u"Cannot read a reference image."_s);
    return picture;
}

// Passes the bytes through, but turns an empty array into an error, so that no caller returns an
// empty reference.
QByteArray encoded(const QByteArray &file)
{
    if (file.isEmpty())
        throw PeloraError(u"Cannot encode reference."_s);
    return file;
}

// The sound of a reader on its way into a writer.
class SoundEncoder {
public:
    // The converter and the encoder get the same format, rate and channels, so the converted
    // frames fit the stream. The writer is kept by reference and must outlive this object.
    SoundEncoder(MediaWriter &writer, AVCodecID codec, AVSampleFormat format, int rate, const AVChannelLayout &channels)
        : m_writer(writer)
        , m_converter(format, rate, channels)
        , m_stream(writer.add(codec, [&](AVCodecContext &encoder) {
            encoder.sample_fmt = format;
            encoder.sample_rate = rate;
            encoder.ch_layout = channels;
        }))
    {
    }

    // Null for the end.
    void write(const AVFrame *frame)
    {
        const AVFrame *converted = m_converter.convert(frame);
        // A call may yield no samples, and such an empty frame is not handed to the encoder.
        if (converted->nb_samples > 0)
            m_writer.write(m_stream, converted);
    }

private:
    MediaWriter &m_writer;
    SoundConverter m_converter;
    int m_stream;
};

// Mono stays mono, and every other channel count becomes stereo, so 5.1 is mixed down to two
// channels. The rate becomes 48 kHz whatever the source has.
SoundEncoder aacEncoder(MediaWriter &writer, const AVStream *source)
{
    const bool mono = source->codecpar->ch_layout.nb_channels == 1;
    return {writer, AV_CODEC_ID_AAC, AV_SAMPLE_FMT_FLTP, 48'000,
        mono ? AVChannelLayout(AV_CHANNEL_LAYOUT_MONO) : AVChannelLayout(AV_CHANNEL_LAYOUT_STEREO)};
}

bool isAac(const AVStream *sound)
{
    return sound->codecpar->codec_id == AV_CODEC_ID_AAC;
}

// The streams that there are, without encoding them anew.
QByteArray copied(MediaReader &reader, const std::vector<const AVStream *> &streams, const char *format, qint64 limit)
{
    MediaWriter writer(format, limit);
    writer.beginWith(streams);
    // Maps the reader's stream index to the writer's number. They can differ: a sound track at
    // index 1 may be the only stream that is written.
    std::map<int, int> numbers;
    for (const AVStream *stream : streams) {
        // Callers may pass null for a stream that the file lacks, such as the sound of a silent
        // clip.
        if (!stream)
            continue;
        numbers[stream->index] = writer.add(stream);
        reader.select(stream);
    }
    while (const AVPacket *packet = reader.nextPacket())
        writer.write(numbers.at(packet->stream_index), packet);
    return writer.finish();
}

// Whether a clip already has the form in which it is sent.
bool isSendable(const MediaReader &reader)
{
    // Each condition rules out something that copying can't change: codec, pixel format, rotation,
    // a shown size other than the stored one, a picture that doesn't fit the box, or sound other
    // than AAC. The size in bytes is left to clip().
    const AVCodecParameters &picture = *reader.pictures()->codecpar;
    const QSize stored(picture.width, picture.height);
    return picture.codec_id == AV_CODEC_ID_H264 && picture.format == AV_PIX_FMT_YUV420P && reader.upright().isIdentity()
        && reader.shownSize() == stored && fittedInto(stored, clipBox) == stored && (!reader.sound() || isAac(reader.sound()));
}

QByteArray encodedClip(MediaReader &reader, qint64 limit)
{
    MediaWriter writer("mp4", limit);
    const AVStream *source = reader.pictures();
    writer.beginWith({source, reader.sound()});
    const QSize fitted = fittedInto(reader.shownSize(), clipBox);
    // Clearing the lowest bit rounds odd sides down, so 405 becomes 404. A side of 1 would become
    // 0, hence the lower bound of 2.
    const QSize size = QSize(fitted.width() & ~1, fitted.height() & ~1).expandedTo({2, 2});
    PictureConverter pictures(AV_PIX_FMT_YUV420P, size, reader.upright());
    constexpr int crf = 23;
    const int stream = writer.addPictures(size, source->time_base, source->avg_frame_rate, crf);
    std::optional<SoundEncoder> sound;
    if (reader.sound())
        sound.emplace(aacEncoder(writer, reader.sound()));

    reader.decode(source, MediaReader::Threads::All);
    if (sound)
        reader.decode(reader.sound());
    while (const AVFrame *frame = reader.nextFrame()) {
        // Only these two streams are decoded, so a frame that isn't from the pictures is sound,
        // and then the encoder exists.
        if (reader.frameStream() == source)
            writer.write(stream, pictures.convert(frame));
        else
            sound->write(frame);
    }
    // The null frame brings out the samples that the converter still holds; without it the end of
    // the sound could be missing.
    if (sound)
        sound->write(nullptr);
    return writer.finish();
}

} // namespace

PreparedReference Operations::picture(const QString &path, qint64 limit)
{
    const QImage picture = referencePicture(path);
    // The tight packing is tried only if saving a third would be enough. With a limit of 20 MB, a
    // quick PNG of 27 MB comes to 18 and is packed again, while one of 33 MB comes to 22 and goes
    // straight to JPEG.
    QByteArray png = encoded(pngOf(picture, Packing::Quick));
    // Most photos are far too large in any case, and packing them tightly would take seconds.
    if (png.size() > limit && png.size() / 3 * 2 <= limit)
        png = encoded(pngOf(picture));
    if (png.size() <= limit)
        return {png, u"image/png"_s};
    return {encoded(jpegOf(picture, 92)), u"image/jpeg"_s};
}

PreparedReference Operations::sound(const QString &path, qint64 limit)
{
    const PeloraError tooLong(u"This sound is too long to send. Trim it first."_s);
    // An MP3 is known by its suffix alone and passes unchanged. Its size is checked before memory
    // is taken for it.
    if (QFileInfo(path).suffix().compare(u"mp3", Qt::CaseInsensitive) == 0) {
        const ForeignFile file(path);
        if (file.size() > limit)
            throw tooLong;
        QByteArray bytes(file.size(), Qt::Uninitialized);
        // A short read is an error, so no uninitialized byte is returned.
        if (file.read(bytes.data(), bytes.size()) != bytes.size())
            throw FileError(u"Couldn’t read “%1”"_s.arg(path), errno);
        return {bytes, u"audio/mpeg"_s};
    }

    MediaReader reader(path);
    if (!reader.sound())
        throw PeloraError(u"This sound cannot be sent."_s);
    const AVCodecParameters &form = *reader.sound()->codecpar;
    constexpr int header = 44;
    // This refuses a long sound before anything is decoded: 60 s of stereo at 48000 make 2,880,000
    // frames of 4 bytes, or 11,520,044 bytes with the header. An unknown duration counts as 0 and
    // passes, which leaves the decision to the writer's limit.
    const qint64 frames = std::llround(reader.duration().value_or(0) * form.sample_rate);
    if (frames * form.ch_layout.nb_channels * qint64(sizeof(qint16)) + header > limit)
        throw tooLong;
    // The estimate may be a guess, and headers vary.
    constexpr int margin = 1024;
    MediaWriter writer("wav", limit + margin);
    SoundEncoder sound(writer, AV_CODEC_ID_PCM_S16LE, AV_SAMPLE_FMT_S16, form.sample_rate, form.ch_layout);
    reader.decode(reader.sound());
    try {
        while (const AVFrame *frame = reader.nextFrame())
            sound.write(frame);
        sound.write(nullptr);
        return {writer.finish(), u"audio/wav"_s};
    } catch (const MediaWriter::TooLarge &) {
        // This is reached when the duration was missing or too short and the written file outgrew
        // the limit.
        throw tooLong;
    }
}

PreparedReference Operations::clip(const QString &path, qint64 limit)
{
    MediaReader reader(path);
    if (!reader.pictures())
        throw PeloraError(u"This clip cannot be sent."_s);
    try {
        // A clip in the right form but over the limit is encoded anew, since that may make it
        // smaller.
        const bool copy = isSendable(reader) && QFileInfo(path).size() <= limit;
        return {copy ? copied(reader, {reader.pictures(), reader.sound()}, "mp4", limit) : encodedClip(reader, limit),
            u"video/mp4"_s};
    } catch (const MediaWriter::TooLarge &) {
        throw PeloraError(u"This clip is too long to send. Trim it first."_s);
    }
}

QByteArray Operations::soundTrack(const QString &clip)
{
    constexpr qint64 unlimited = std::numeric_limits<qint64>::max();
    MediaReader reader(clip);
    if (!reader.sound())
        throw PeloraError(u"The model gave back the clip with no sound in it."_s);
    try {
        // "ipod" is FFmpeg's name for the muxer that writes M4A files. AAC goes into it without
        // another loss of quality.
        if (isAac(reader.sound()))
            return copied(reader, {reader.sound()}, "ipod", unlimited);
        MediaWriter writer("ipod", unlimited);
        SoundEncoder sound = aacEncoder(writer, reader.sound());
        reader.decode(reader.sound());
        while (const AVFrame *frame = reader.nextFrame())
            sound.write(frame);
        sound.write(nullptr);
        return writer.finish();
    } catch (const PeloraError &) {
        // Whatever failed in copying or encoding, the user gets this one sentence; only errors
        // from opening the clip and the missing sound above keep their own.
        throw PeloraError(u"The sound could not be taken from the clip the model gave back."_s);
    }
}
