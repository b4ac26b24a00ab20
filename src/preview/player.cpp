/*
 * Plays a timeline by holding three things together: the playback that decodes, the clock that
 * runs while time does, and the picture last shown. A new url or timeline waits for a short delay,
 * then `open()` makes the playback, whose change signal leads through `advance()` to
 * `finishOpening()`. From there `advance()` is the hub: it handles failures, starts the clock,
 * shows the picture that is due and sets the timer for its own next call. Other methods change the
 * state first and then call it. A change to what a running clock was started with has to end that
 * clock, and `advance()` starts another.
 */
#include "preview/player.h"

#include "base/error.h"
#include "media/file_news.h"
#include "media/playback.h"
#include "preview/play_clock.h"
#include "ui/isolated.h"

#include <QTimerEvent>

#include <cmath>

using namespace std::chrono_literals;

Player::Player(QObject *parent)
    : QObject(parent)
{
    connect(&FileNews::shared(), &FileNews::renewed, this, [this](const QString &file) {
        if (!m_failure.isEmpty() && plays(file))
            open();
    });
    connect(&FileNews::shared(), &FileNews::diskBack, this, [this] {
        if (!m_failure.isEmpty())
            open();
    });
}

Player::~Player() = default;

void Player::setUrl(const QUrl &url)
{
    if (url == m_url)
        return;
    // Asked before `m_url` changes, since the answer depends on the old url.
    if (!keepsFile())
        return replace(url, {});
    m_url = url;
    Q_EMIT urlChanged();
    if (!m_playback)
        return;
    // The helper opens its file by name again and again, so another one goes on from here.
    stopClock();
    // Time, timeline and `m_playing` are kept, so `finishOpening()` goes back to the same place
    // and playing resumes. The clock had to stop first, because that still takes a picture from
    // the playback.
    m_playback.reset();
    m_open = false;
    open();
}

void Player::setOfItem(bool ofItem)
{
    m_ofItem = ofItem;
    Q_EMIT changed();
}

void Player::setTimeline(const Timeline &timeline)
{
    replace({}, timeline);
}

void Player::replace(const QUrl &url, const Timeline &timeline)
{
    constexpr int untilItStays = 150; // longer than a held key takes to repeat
    m_url = url;
    m_timeline = timeline;
    m_time = {};
    m_holding = false;
    m_scrubbing.reset();
    m_stop.reset();
    m_picture = {};
    // Each replacement starts the delay anew, so only the last of a quick series is opened by it.
    m_delay.start(untilItStays, this);
    close({});
    Q_EMIT urlChanged();
    Q_EMIT pictureChanged();
    Q_EMIT timeChanged();
}

bool Player::plays(const QString &file) const
{
    const auto isOfFile = [&](const auto &piece) { return piece.file == file; };
    return m_url.toLocalFile() == file || std::ranges::any_of(m_timeline.pictures, isOfFile)
        || std::ranges::any_of(m_timeline.sounds, isOfFile);
}

// Lets go of the helper and the sound device.
void Player::close(const QString &failure)
{
    m_clock.reset();
    m_playback.reset();
    m_open = false;
    m_tick.stop();
    m_failure = sentence(failure);
    Q_EMIT changed();
    setPlaying(false);
}

void Player::open()
{
    // A play or seek may come before the delay is over, and must not be followed by a second
    // opening.
    m_delay.stop();
    if (m_playback || (m_url.isEmpty() && m_timeline.length == 0s))
        return;
    try {
        m_playback = std::make_unique<Playback>(m_url.toLocalFile(), m_timeline);
    } catch (const PeloraError &error) {
        return close(error.message());
    }
    // Queued, because `advance()` may destroy the playback, which must not happen while it is
    // still emitting.
    connect(m_playback.get(), &Playback::changed, this, &Player::advance, Qt::QueuedConnection);
    if (!std::exchange(m_failure, {}).isEmpty())
        Q_EMIT changed();
}

void Player::finishOpening()
{
    // Set before `moveTo()`, whose call of `advance()` would otherwise end up here again.
    m_open = true;
    m_timeline = *m_playback->timeline();
    if (std::exchange(m_holding, false))
        m_time = heldTime();
    moveTo(position());
    Q_EMIT changed();
}

void Player::setLoops(bool loops)
{
    if (loops == m_loops)
        return;
    // Read under the old setting: at 23 s in a loop of 10 s the position is 3 s, while the bare
    // `m_time` would be clamped to the end.
    const MediaTime time = position();
    m_loops = loops;
    moveTo(time);
    Q_EMIT changed();
}

void Player::setMuted(bool muted)
{
    if (std::exchange(m_muted, muted) == muted)
        return;
    stopClock();
    advance();
    Q_EMIT changed();
}

void Player::setStop(std::optional<double> seconds)
{
    // The end of a run is fixed when its clock starts, so a running clock has to be replaced to
    // heed the new stop.
    stopClock();
    m_stop = seconds ? std::optional(mediaTime(*seconds)) : std::nullopt;
    advance();
}

void Player::setRoom(QSize room)
{
    const QSize before = std::exchange(m_room, room);
    if (room == before || !m_open || !m_playback->pictures())
        return;
    // Passes the new size on before the seek below asks for a picture. It may also close the
    // player, hence the second look at `m_open`.
    advance();
    // While it plays, the next pictures come in the new size by themselves.
    if (m_open && (!m_clock || before.isEmpty()))
        m_playback->pictures()->seek(pictureTime());
}

void Player::setPlaying(bool playing)
{
    if (std::exchange(m_playing, playing) != playing)
        Q_EMIT playingChanged();
}

MediaTime Player::position() const
{
    return m_loops && m_timeline.length > 0s ? m_time % m_timeline.length : m_time;
}

double Player::progress() const
{
    return length() > 0 ? std::min(m_scrubbing.value_or(time()) / length(), 1.) : 0;
}

QString Player::clock(double seconds)
{
    // Infinite values and NaN count as 0, and the upper bound keeps the conversion in range. Hours
    // aren't split off: 3725 s becomes "62:05".
    const auto whole = std::isfinite(seconds) ? qint64(std::clamp(seconds, 0., 1e15)) : 0;
    return u"%1:%2"_s.arg(whole / 60).arg(whole % 60, 2, 10, QLatin1Char('0'));
}

void Player::play()
{
    m_holding = false;
    if (!m_failure.isEmpty() || (m_timeline.length > 0s && position() >= m_timeline.length))
        moveTo({});
    open();
    setPlaying(m_playback != nullptr);
    advance();
}

void Player::pause()
{
    stopClock();
    // Must come before `advance()`, which would start a new clock while `m_playing` is set.
    setPlaying(false);
    advance();
}

void Player::hold()
{
    pause();
    m_holding = !m_open;
    if (m_open)
        moveTo(heldTime());
}

MediaTime Player::heldTime() const
{
    // Steps back from the end, where no frame begins any more: 5 s gives 4.96 s. A length that is
    // unknown or at most 100 ms leaves the position alone.
    return m_timeline.length > 100ms ? m_timeline.length - 40ms : position();
}

void Player::seek(double seconds)
{
    m_holding = false;
    open();
    moveTo(mediaTime(seconds));
}

void Player::moveTo(MediaTime time)
{
    // The clock isn't asked for its time, as that is about to be replaced. Without `m_until`,
    // `pictureTime()` won't step back from the new place.
    m_clock.reset();
    m_until.reset();
    m_time = std::clamp(time, MediaTime(), m_timeline.length > 0s ? m_timeline.length : MediaTime::max());
    if (m_open && m_playback->pictures())
        m_playback->pictures()->seek(m_time);
    advance();
    Q_EMIT timeChanged();
}

void Player::scrub(double fraction)
{
    m_scrubbing = std::clamp(fraction, 0., 1.) * length();
    if (m_timeline.pictures.isEmpty())
        Q_EMIT timeChanged();
    else
        seek(*m_scrubbing);
}

void Player::endScrub()
{
    const std::optional<double> to = std::exchange(m_scrubbing, {});
    if (!to)
        return;
    // A clip has already followed each `scrub()`, so it only needs its clock back. For a sound
    // just the mark has moved, and the seek is still to be done.
    if (m_timeline.pictures.isEmpty())
        return seek(*to);
    advance();
    Q_EMIT timeChanged();
}

void Player::adjust(int steps)
{
    // A step is 3 s in a minute, but 1 s rather than half a second in a length of 10 s. `moveTo()`
    // catches times below zero.
    seek(std::min(time() + steps * std::max(length() / 20, 1.), length()));
}

bool Player::runs() const
{
    return m_playing && !(m_scrubbing && !m_timeline.pictures.isEmpty());
}

void Player::startClock()
{
    m_until = m_loops ? std::nullopt : std::optional(m_timeline.length);
    // Only a stop that lies ahead counts. With a length of 10 s and a stop at 4 s, a run from 2 s
    // ends at 4 s, and one from 4 s goes on to 10 s.
    if (m_stop && !m_loops && m_time < *m_stop)
        m_until = std::min(*m_stop, m_timeline.length);
    SoundFeed *sound = m_muted ? nullptr : m_playback->sound();
    m_clock = std::make_unique<PlayClock>(m_time, sound ? sound->begin(m_time, m_until) : nullptr);
}

void Player::stopClock()
{
    if (!m_clock)
        return;
    // The clock may be a little past the end of its run: 4.012 s becomes 4 s, which
    // `pictureTime()` can then recognize as the stop.
    m_time = std::min(m_clock->now(), m_until.value_or(MediaTime::max()));
    m_clock.reset();
    showPicture();
    if (PictureFeed *pictures = m_open ? m_playback->pictures() : nullptr; pictures && pictures->isBehind())
        pictures->seek(pictureTime());
    Q_EMIT timeChanged();
}

// The frame that begins at the time of a stop is the first that doesn't belong to what was played.
// Files round their times to milliseconds.
MediaTime Player::pictureTime() const
{
    return m_time == m_until ? m_time - 2ms : m_time;
}

void Player::showPicture()
{
    PictureFeed *pictures = m_playback->pictures();
    const QImage picture = pictures ? pictures->take(pictureTime()) : QImage();
    if (picture.isNull())
        return;
    m_picture = picture;
    Q_EMIT pictureChanged();
}

// Brings time, picture and state up to date. It may be called at any moment, and runs by itself while the time does.
void Player::advance()
{
    const MediaTime longestTick = mediaTime(1, 30);
    m_tick.stop();
    if (!m_playback)
        return;
    if (const QString failure = m_playback->failure(); !failure.isEmpty())
        return close(failure);
    if (!m_open)
        return m_playback->timeline() ? finishOpening() : void();

    PictureFeed *pictures = m_playback->pictures();
    if (pictures)
        pictures->setWish({m_room, runs(), m_loops});
    // Waits until the seek has its picture, so that time doesn't run ahead of it.
    if (runs() && !m_clock && !(pictures && pictures->isSeeking()))
        startClock();
    if (!m_clock)
        return showPicture();

    const MediaTime now = m_clock->now();
    if (const QString failure = m_clock->failure(); !failure.isEmpty())
        return close(failure);
    if (m_until && now >= *m_until) {
        // Before `pause()`, which destroys the clock and would cut off the sound still in the
        // device.
        m_clock->playOut();
        pause();
        if (m_time == m_timeline.length)
            Q_EMIT ended();
        return;
    }
    const MediaTime before = std::exchange(m_time, now);
    const MediaTime latest = std::min(now + longestTick, m_until.value_or(MediaTime::max()));
    const MediaTime next = std::min(latest, pictures ? pictures->nextTime(now).value_or(latest) : latest);
    // Rounded up, or it would wake just before the picture is due. At 1 s, a picture due at 1.02 s
    // gives 20 ms, and one at 1.1 s gives 34 ms, the longest tick.
    m_tick.start(int(std::chrono::ceil<std::chrono::milliseconds>(next - now).count()), Qt::PreciseTimer, this);
    showPicture();
    if (m_time != before)
        Q_EMIT timeChanged();
}

void Player::timerEvent(QTimerEvent *event)
{
    event->timerId() == m_delay.timerId() ? open() : advance();
}
