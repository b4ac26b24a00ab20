#pragma once

#include "media/decoder/sound_converter.h"
#include "media/timeline.h"

#include <span>
#include <vector>

// The mixed sound of a timeline, block by block. It decodes, so it belongs in pelora-media. Only the files that are being heard
// are open. A file that can't be read, or stops half way, throws PeloraError when its turn comes.
class TimelineSound {
public:
    // There are one or two channels. A mono file is heard on both at its full level.
    TimelineSound(const Timeline &timeline, int rate, int channels,
        SoundConverter::Surround surround = SoundConverter::Surround::MixedDown);
    ~TimelineSound();

    // Makes read() go on with the sample that is nearest to this time.
    void seek(MediaTime time);

    // Fills `samples`, the channels in turn, and returns the part that it filled: less than all only at the timeline's end.
    // Where no piece lies there is silence. The sum is not clipped.
    std::span<float> read(std::span<float> samples);

private:
    struct Voice;

    void mix(Voice &voice, std::span<float> samples);

    int m_rate;
    int m_channels;
    SoundConverter::Surround m_surround;
    qint64 m_length; // like the position, in samples of one channel
    qint64 m_position = 0;
    std::vector<Voice> m_voices;
    std::vector<float> m_read;
};
