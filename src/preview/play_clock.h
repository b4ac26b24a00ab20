#pragma once

#include "media/media_time.h"

#include <QString>

#include <memory>

class SoundStream;

// The time of one run of playing, from play or seek until pause. With a stream it plays the sound and follows what is heard.
// Without a stream, without a sound device, or once the sound server fails, it goes on with the computer's steady clock. It never
// runs backwards, nor ahead of the sound that has been decoded.
class PlayClock {
public:
    PlayClock(MediaTime from, std::shared_ptr<SoundStream> sound);
    PlayClock(const PlayClock &) = delete;
    ~PlayClock();

    MediaTime now();
    // At the end of the stream: lets the device finish after this clock is gone, since it may be a little later than it says.
    void playOut();
    QString failure() const; // why the sound failed, once now() has come to that place

private:
    using Steady = std::chrono::steady_clock;
    class Speaker;
    struct Report;

    MediaTime heard(Steady::time_point now, MediaTime decoded);
    void silence();

    const MediaTime m_from;
    const std::shared_ptr<SoundStream> m_sound;
    bool m_silent;
    Speaker *m_speaker = nullptr; // lives on the sound thread
    std::shared_ptr<Report> m_report;
    MediaTime m_played{};
    Steady::time_point m_asked = Steady::now();
    Steady::time_point m_supplied = m_asked; // since when the device has had enough to play
};
