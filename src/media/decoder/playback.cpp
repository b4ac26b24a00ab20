#include "media/playback.h"

#include "media/decoder/timeline_pictures.h"
#include "media/decoder/timeline_sound.h"
#include "media/media_process.h"
#include "media/shared_slots.h"

#include <sys/mman.h>

#include <cmath>

// The helper's side of a Playback. media/playback.cpp tells what the two say to each other.

namespace {

void servePictures(const Channel &channel, const Timeline &timeline)
{
    Descriptor memory;
    channel.receive(&memory);
    const SharedSlots ring(memory, PROT_READ | PROT_WRITE);
    std::optional<TimelinePictures> pictures;
    for (QSize before;;) {
        bool seeks = false;
        MediaTime to{};
        QSize size;
        int slot = 0;
        QDataStream(channel.receive()) >> seeks >> to >> size >> slot;
        if (!pictures)
            pictures.emplace(timeline, AV_PIX_FMT_BGRA, size, PictureConverter::Quality::Fast);
        else if (size != before)
            pictures->resize(size);
        before = size;
        if (seeks)
            pictures->seek(to);
        const std::optional<MediaTime> time = pictures->next();
        if (time) {
            const AVFrame *frame = pictures->picture();
            const qsizetype row = qsizetype(4) * size.width();
            for (qsizetype y = 0; y < size.height(); ++y)
                std::copy_n(frame->data[0] + y * frame->linesize[0], row, ring.at(slot) + y * row);
        }
        channel.send(packed(time.has_value(), time.value_or(MediaTime())));
    }
}

void serveSound(const Channel &channel, const Timeline &timeline)
{
    std::optional<TimelineSound> sound;
    for (qint64 next = -1;;) {
        qint64 first = 0;
        qint64 count = 0;
        QDataStream(channel.receive()) >> first >> count;
        if (!sound)
            sound.emplace(timeline, SoundStream::rate, SoundStream::channels);
        if (first != next)
            sound->seek(mediaTime(first, SoundStream::rate));
        next = first + count;
        std::vector<float> samples(std::size_t(count) * SoundStream::channels);
        for (float &sample : sound->read(samples))
            sample = std::isnan(sample) ? 0 : std::clamp(sample, -1.F, 1.F);
        channel.send(QByteArray(reinterpret_cast<const char *>(samples.data()), count * SoundStream::frameBytes));
    }
}

QString sentenceOf(const std::exception &error)
{
    const auto *known = dynamic_cast<const PeloraError *>(&error);
    return known ? known->message() : MediaProcess::unreadable();
}

} // namespace

void Operations::play(const Channel &channel, const QString &file, const Timeline &given)
{
    Descriptor socket;
    channel.receive(&socket);
    const Timeline timeline = file.isEmpty() ? given : timelineOf(file, probe(file));
    channel.send(packed(timeline));

    // A slow picture must leave no gap in the sound. The thread ends with the process.
    std::thread([sound = Channel(std::move(socket)), timeline] {
        try {
            try {
                serveSound(sound, timeline);
            } catch (const std::exception &error) {
                sound.sendFailure(sentenceOf(error));
            }
        } catch (const PeloraError &) { // the player is gone
        }
    }).detach();
    servePictures(channel, timeline); // without pictures it only waits for the player to go
}
