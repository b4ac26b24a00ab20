#pragma once

#include "media/timeline.h"

#include <QImage>
#include <QObject>

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

class Channel;
namespace MediaProcess {
class Helper;
}

// The pictures of a timeline that plays. A thread asks the helper for them a little ahead of their time, and gets them through
// shared memory. While a timeline loops, its times go on counting beyond its length.
class PictureFeed {
public:
    // `arrived` is called on the feed's thread.
    PictureFeed(const Channel &channel, const Timeline &timeline, std::function<void()> arrived);

    struct Wish {
        QSize room;         // in pixels; while it is empty no picture is decoded
        bool ahead = false; // whether to go on after the picture that was sought
        bool loops = false;
    };
    void setWish(const Wish &wish);

    // Of several seeks that come faster than the helper answers, only the newest is carried out.
    void seek(MediaTime time);
    bool isSeeking() const;

    // The newest picture whose time has come, or a null one if it was taken before. Its memory is used again once all copies
    // of it are gone.
    QImage take(MediaTime now);
    std::optional<MediaTime> nextTime(MediaTime after) const; // of the pictures that have come
    bool isBehind() const;                                    // a picture whose time has come may still be missing
    QString failure() const;                                  // empty until the pictures before the failure have been taken

private:
    class Ring;
    struct Frame {
        MediaTime time;
        QImage picture;
    };
    void work(const std::stop_token &stop);
    void fetch(std::unique_lock<std::mutex> &lock, int slot);
    bool hasWork() const;

    const Channel &m_channel;
    const QSize m_size;
    const MediaTime m_length;
    const std::function<void()> m_arrived;
    const std::shared_ptr<Ring> m_ring;

    mutable std::mutex m_mutex;
    std::condition_variable_any m_changed;
    Wish m_wish;
    std::optional<MediaTime> m_seek; // that the helper hasn't been asked for yet
    bool m_seeking = false;
    std::deque<Frame> m_frames;
    MediaTime m_now{};
    MediaTime m_newest{}; // how far the helper has come
    MediaTime m_lap{};    // when the loop that the helper is in began
    bool m_ended = false;
    QString m_failure;
    std::jthread m_thread;
};

// The samples of one run of playing, on their way from the helper to a sound device. Its times count from the run's start. Any
// thread may use it.
class SoundStream {
public:
    static constexpr int rate = 48'000;
    static constexpr int channels = 2;
    static constexpr qint64 frameBytes = channels * sizeof(float);

    // Takes what is there, up to `most` bytes. After the stream's end that is silence without end.
    qint64 take(char *to, qint64 most);
    void dropUntil(MediaTime time);

    MediaTime decoded() const; // how far it can be played; MediaTime::max() once it is whole
    QString failure() const;   // the reason why nothing follows decoded()

private:
    friend class SoundFeed;

    mutable std::mutex m_mutex;
    QByteArray m_waiting;
    qint64 m_frames = 0; // decoded so far
    bool m_whole = false;
    QString m_failure;
};

// Keeps a SoundStream filled from the helper, on a thread of its own.
class SoundFeed {
public:
    // `arrived` is called on the feed's thread.
    SoundFeed(const Channel &channel, MediaTime length, std::function<void()> arrived);

    // The stream before this one gets nothing more. Beyond the timeline's length the sound repeats; without `until`, for ever.
    std::shared_ptr<SoundStream> begin(MediaTime from, std::optional<MediaTime> until);

private:
    struct Run {
        std::weak_ptr<SoundStream> stream;
        qint64 from = 0; // in samples
        qint64 until = 0;
    };
    void work(const std::stop_token &stop);
    bool fill(const Run &run);

    const Channel &m_channel;
    const qint64 m_length; // in samples
    const std::function<void()> m_arrived;

    std::mutex m_mutex;
    std::condition_variable_any m_changed;
    std::optional<Run> m_next;
    std::jthread m_thread;
};

// A helper process that decodes one timeline for a player, until this object goes. Nothing here waits for it.
class Playback : public QObject {
    Q_OBJECT

public:
    // Plays the whole file, or the timeline if there is no file. Throws PeloraError if no helper can be started.
    Playback(const QString &file, const Timeline &timeline);
    ~Playback() override;

    const std::optional<Timeline> &timeline() const { return m_timeline; } // none until it is open
    // Null until it is open, and where the timeline has none.
    PictureFeed *pictures() const { return m_pictures.get(); }
    SoundFeed *sound() const { return m_sound.get(); }
    QString failure() const; // of opening, or of the pictures

Q_SIGNALS:
    // It was opened, something failed, or pictures or samples have come. Any thread emits it, so connect it queued.
    void changed();

private:
    void receiveTimeline();
    void finishOpening(const Timeline &timeline, const QString &failure);

    const std::unique_ptr<MediaProcess::Helper> m_helper;
    std::unique_ptr<Channel> m_soundChannel;
    std::optional<Timeline> m_timeline;
    QString m_failure;
    std::unique_ptr<PictureFeed> m_pictures;
    std::unique_ptr<SoundFeed> m_sound;
    std::jthread m_opening;
};
