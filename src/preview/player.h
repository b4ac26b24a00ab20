#pragma once

#include "media/timeline.h"

#include <QBasicTimer>
#include <QImage>
#include <QObject>
#include <QUrl>
#include <QtQml/qqmlregistration.h>

#include <memory>
#include <optional>

class PlayClock;
class Playback;

// Plays a clip, a sound or any other timeline. `PlayerView` shows its pictures. Times are in seconds.
// It starts no decoder for a file that is replaced within a moment, unless it is asked to play or seek.
class Player : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QUrl url READ url WRITE setUrl NOTIFY urlChanged)
    // It plays an item of the library: a later url is only a new name of the same file.
    Q_PROPERTY(bool ofItem READ isOfItem WRITE setOfItem NOTIFY changed)
    Q_PROPERTY(bool loops READ loops WRITE setLoops NOTIFY changed)
    Q_PROPERTY(bool muted READ isMuted WRITE setMuted NOTIFY changed)
    Q_PROPERTY(bool playing READ isPlaying NOTIFY playingChanged)
    Q_PROPERTY(bool hasSound READ hasSound NOTIFY changed)
    Q_PROPERTY(double length READ length NOTIFY changed) // 0 until it is known
    Q_PROPERTY(QString lengthText READ lengthText NOTIFY changed)
    Q_PROPERTY(QString failure READ failure NOTIFY changed) // why it stopped; a play, a seek or the file's return tries again
    Q_PROPERTY(double time READ time NOTIFY timeChanged)
    // These three follow the pointer while somebody scrubs.
    Q_PROPERTY(bool scrubbing READ isScrubbing NOTIFY timeChanged)
    Q_PROPERTY(double progress READ progress NOTIFY timeChanged)
    Q_PROPERTY(QString timeText READ timeText NOTIFY timeChanged)

public:
    explicit Player(QObject *parent = nullptr);
    ~Player() override;

    // Each of these makes the player stand at the start of something new.
    void setUrl(const QUrl &url);
    void setTimeline(const Timeline &timeline);
    QUrl url() const { return m_url; }
    bool isOfItem() const { return m_ofItem; }
    void setOfItem(bool ofItem);
    bool keepsFile() const { return m_ofItem && !m_url.isEmpty(); }

    bool loops() const { return m_loops; }
    void setLoops(bool loops);
    bool isMuted() const { return m_muted; }
    void setMuted(bool muted);

    bool isPlaying() const { return m_playing; }
    bool hasSound() const { return !m_timeline.sounds.isEmpty(); }
    double length() const { return secondsOf(m_timeline.length); }
    QString lengthText() const { return clock(length()); }
    QString failure() const { return m_failure; }
    double time() const { return secondsOf(position()); }
    bool isScrubbing() const { return m_scrubbing.has_value(); }
    double progress() const;
    QString timeText() const { return clock(m_scrubbing.value_or(time())); }
    static QString clock(double seconds); // "1:05"

    Q_INVOKABLE void play(); // at the end, playing begins again from the start
    Q_INVOKABLE void pause();
    Q_INVOKABLE void toggle() { m_playing ? pause() : play(); }
    Q_INVOKABLE void seek(double seconds); // goes to the very frame and sample
    Q_INVOKABLE void hold();               // pauses on the last frame
    // From now on playing pauses when it comes to this time.
    void setStop(std::optional<double> seconds);

    // Dragging along the length. A clip shows the frames on the way, and a sound plays on until the pointer is let go.
    Q_INVOKABLE void scrub(double fraction);
    Q_INVOKABLE void endScrub();
    Q_INVOKABLE void adjust(int steps); // seeks by twentieths of the length, at least a second each

    // The view says how many pixels it has room for. Until then no picture is decoded.
    void setRoom(QSize room);
    QSize room() const { return m_room; }
    const QImage &picture() const { return m_picture; }
    QSize pictureShape() const { return m_timeline.size; }

Q_SIGNALS:
    void urlChanged();
    void changed();
    void playingChanged();
    void timeChanged();
    void pictureChanged();
    void ended(); // it has played to the end of the timeline

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    void replace(const QUrl &url, const Timeline &timeline);
    bool plays(const QString &file) const;
    void open();
    void finishOpening();
    void moveTo(MediaTime time);
    void advance();
    void startClock();
    void stopClock();
    void showPicture();
    void close(const QString &failure);
    void setPlaying(bool playing);
    MediaTime position() const;
    MediaTime pictureTime() const;
    MediaTime heldTime() const;
    bool runs() const;

    QUrl m_url;
    bool m_ofItem = false;
    Timeline m_timeline; // for a file it is empty until that has been opened
    bool m_loops = false;
    bool m_muted = false;
    QSize m_room;
    std::optional<MediaTime> m_stop;

    bool m_playing = false;
    bool m_holding = false; // hold() is to be done as soon as the length is known
    MediaTime m_time{};     // counts on beyond the length while it loops
    std::optional<double> m_scrubbing;
    QImage m_picture;
    QString m_failure;

    std::unique_ptr<Playback> m_playback;
    bool m_open = false;
    std::unique_ptr<PlayClock> m_clock; // exists only while the time runs
    std::optional<MediaTime> m_until;   // where the clock's run ends
    QBasicTimer m_delay;                // delays the opening of a file
    QBasicTimer m_tick;
};
