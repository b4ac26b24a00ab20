/*
 * Plays a file that a helper process decodes. Playback starts the helper, waits for its timeline
 * on a thread, and then creates a feed for pictures and one for sound, each with a thread and a
 * channel to itself. The feeds fetch ahead into queues guarded by a mutex, from which the player
 * takes what is due. Locks are released while an answer is awaited, so taking doesn't wait for the
 * helper.
 */
#include "media/playback.h"

#include "media/media_process.h"
#include "media/picture.h"
#include "media/shared_slots.h"

#include <QTimer>

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/socket.h>

#include <atomic>

// The application asks and the helper answers, one message at a time, on one channel for pictures and another for sound:
//
//   once      the sound's channel                          the timeline
//   once      the ring, if there are pictures
//   picture   whether to seek, where to, size, slot        whether there is one, its time; the pixels are in the slot
//   sound     first sample, count                          the samples

using namespace std::chrono_literals;

namespace {

constexpr std::size_t framesAhead = 4;
constexpr QSize largestPicture(4096, 4096);
constexpr auto patience = 60s; // with a helper that doesn't answer

[[noreturn]] void throwSystemError()
{
    throw PeloraError(qt_error_string(errno));
}

// Requests and answers carry no numbers, so one thread at a time may use a channel, and an answer
// has to be received before the next request.
QByteArray answerTo(const Channel &channel, const QByteArray &request)
{
    channel.send(request);
    if (!channel.isReady(patience))
        throw PeloraError(MediaProcess::unreadable());
    return channel.receive();
}

// Only the pages that pictures are written to take memory. The seals keep the helper from cutting them off under the window.
Descriptor memoryFor(QSize picture)
{
    Descriptor file(memfd_create("pelora-pictures", MFD_CLOEXEC | MFD_ALLOW_SEALING));
    // Starting with off_t makes the whole product 64 bits wide; 4096x4096 alone takes 67108864
    // bytes a slot. The size is set before the seals, which forbid changing it, and the last seal
    // forbids adding more.
    if (!file.isOpen() || ftruncate(file, off_t(4) * picture.width() * picture.height() * SharedSlots::count) != 0
        || fcntl(file, F_ADD_SEALS, F_SEAL_SHRINK | F_SEAL_GROW | F_SEAL_SEAL) != 0)
        throwSystemError();
    return file;
}

} // namespace

// The application's side of the slots. It lives as long as any picture in it.
class PictureFeed::Ring : public std::enable_shared_from_this<Ring> {
public:
    explicit Ring(QSize largest)
        : m_file(memoryFor(largest))
        , m_slots(m_file, PROT_READ)
    {
    }

    int file() const { return m_file; }

    // Doesn't reserve the slot; picture() does. That is enough because both are called from the
    // feed's one thread, and other threads can merely free slots.
    std::optional<int> freeSlot() const
    {
        const auto found = std::ranges::find_if(m_held, [](const auto &held) { return !held; });
        return found == m_held.end() ? std::nullopt : std::optional(int(found - m_held.begin()));
    }

    QImage picture(int slot, QSize size)
    {
        using Hold = std::shared_ptr<std::atomic<bool>>;
        // Stays set until the last copy of the image is gone, on whatever thread that happens.
        // Only then may the helper be told to write there again.
        m_held[slot] = true;
        const auto release = [](void *info) {
            const std::unique_ptr<Hold> hold(static_cast<Hold *>(info));
            **hold = false;
        };
        const uchar *pixels = m_slots.at(slot); // constant, so that nobody paints on it
        // This pointer aims at the flag but shares ownership of the Ring, so the pixels stay
        // mapped for an image that outlives its feed.
        return {pixels, size.width(), size.height(), QImage::Format_RGB32, release, new Hold(shared_from_this(), &m_held[slot])};
    }

private:
    const Descriptor m_file;
    const SharedSlots m_slots;
    std::array<std::atomic<bool>, SharedSlots::count> m_held{};
};

PictureFeed::PictureFeed(const Channel &channel, const Timeline &timeline, std::function<void()> arrived)
    : m_channel(channel)
    , m_size(fittedInto(timeline.size, largestPicture))
    , m_length(timeline.length)
    , m_arrived(std::move(arrived))
    , m_ring(std::make_shared<Ring>(m_size))
{
    // The helper gets the memory before the thread starts, so no request can name a slot that it
    // doesn't have yet.
    m_channel.send(packed(0), m_ring->file());
    m_thread = std::jthread([this](const std::stop_token &stop) { work(stop); });
}

void PictureFeed::setWish(const Wish &wish)
{
    const std::scoped_lock lock(m_mutex);
    m_wish = wish;
    m_changed.notify_one();
}

void PictureFeed::seek(MediaTime time)
{
    const std::scoped_lock lock(m_mutex);
    // The clock moves along with the wish, so that isBehind() and the delay in fetch() aren't
    // measured from the old place.
    m_seek = m_now = time;
    m_seeking = true;
    m_frames.clear();
    m_changed.notify_one();
}

bool PictureFeed::isSeeking() const
{
    const std::scoped_lock lock(m_mutex);
    // Without room nothing is fetched, so a pending seek would stay pending and isn't reported.
    return m_seeking && !m_wish.room.isEmpty();
}

QImage PictureFeed::take(MediaTime now)
{
    const std::scoped_lock lock(m_mutex);
    m_now = now;
    QImage newest;
    // Passes over pictures that are already outdated: with 0, 40 and 80 ms queued, 90 ms gives the
    // last one. The result is null when none is due.
    for (; !m_frames.empty() && m_frames.front().time <= now; m_frames.pop_front())
        newest = std::move(m_frames.front().picture);
    // The queue may have room again, and the thread measures its delay by the new time.
    m_changed.notify_one();
    return newest;
}

std::optional<MediaTime> PictureFeed::nextTime(MediaTime after) const
{
    const std::scoped_lock lock(m_mutex);
    const auto next = std::ranges::find_if(m_frames, [&](const Frame &frame) { return frame.time > after; });
    return next == m_frames.end() ? std::nullopt : std::optional(next->time);
}

bool PictureFeed::isBehind() const
{
    const std::scoped_lock lock(m_mutex);
    return !m_seeking && !m_ended && m_newest < m_now;
}

QString PictureFeed::failure() const
{
    const std::scoped_lock lock(m_mutex);
    // Held back until the pictures fetched before it have been taken.
    return m_frames.empty() ? m_failure : QString();
}

bool PictureFeed::hasWork() const
{
    // Expects the mutex to be held. A seek is served even when nothing is wanted ahead; after the
    // end there is more to fetch only in a loop.
    return !m_wish.room.isEmpty() && (m_seek || (m_wish.ahead && m_frames.size() < framesAhead && (!m_ended || m_wish.loops)));
}

void PictureFeed::work(const std::stop_token &stop)
{
    std::unique_lock lock(m_mutex);
    while (m_failure.isEmpty() && m_changed.wait(lock, stop, [this] { return hasWork(); }) && !stop.stop_requested()) {
        const std::optional<int> slot = m_ring->freeSlot();
        if (!slot) { // until the window has drawn its next frame
            // Releasing an image just clears its flag and wakes nobody, hence the short timed
            // wait.
            m_changed.wait_for(lock, 5ms);
            continue;
        }
        try {
            fetch(lock, *slot);
        } catch (const PeloraError &error) {
            // fetch() throws with the lock either held or released, depending on where it failed.
            if (!lock)
                lock.lock();
            m_failure = error.message();
        }
        // Called with the mutex held, so the callback must not call into this feed on the same
        // thread.
        m_arrived();
    }
}

void PictureFeed::fetch(std::unique_lock<std::mutex> &lock, int slot)
{
    constexpr auto mostDelay = 150ms;
    // Tells a seek that was asked for from the jumps chosen below. Just the former is shown at
    // once, whatever the clock says.
    const bool sought = m_seek.has_value();
    std::optional<MediaTime> to = std::exchange(m_seek, {});
    if (!to && m_now - m_newest > mostDelay && !m_ended)
        to = m_now; // the pictures in between would come too late
    else if (!to && m_ended)
        to = m_lap + m_length;
    // Times run on across repetitions, while the helper knows one pass. At 23 s in a loop of 10 s
    // the lap begins at 20 s and the request says 3 s; after the end of that lap `to` is 30 s and
    // the request says 0.
    if (to)
        m_lap = m_wish.loops ? *to - *to % m_length : MediaTime();
    const QSize size = fittedInto(m_size, m_wish.room);
    const QByteArray request = packed(to.has_value(), to.value_or(m_lap) - m_lap, size, slot);

    lock.unlock();
    bool found = false;
    MediaTime time{};
    unpack(answerTo(m_channel, request), found, time);
    // A jump must yield a picture. Without one, a missing picture simply means that the clip has
    // ended.
    if (to && !found)
        throw PeloraError(MediaProcess::unreadable());
    lock.lock();

    m_ended = !found;
    if (found)
        m_newest = to.value_or(m_lap + time);
    // Another seek may have come during the wait. Below, a sought picture is queued with the
    // earliest possible time, so that the next take() returns it.
    m_seeking = m_seek.has_value();
    // The picture of an outdated seek is still shown, so that something moves while somebody drags along the clip.
    if (found && (sought || !m_seek))
        m_frames.push_back({sought ? MediaTime::min() : m_newest, m_ring->picture(slot, size)});
}

qint64 SoundStream::take(char *to, qint64 most)
{
    const std::scoped_lock lock(m_mutex);
    // Whole sample frames only, or the channels would change places in the next piece.
    most -= most % frameBytes;
    const qint64 count = std::min<qint64>(most, m_waiting.size());
    std::copy_n(m_waiting.constData(), count, to);
    m_waiting.remove(0, count);
    // While more is to come, a short count is returned. After the end or a failure, silence fills
    // the rest, so the output keeps getting what it asks for.
    if (!m_whole && m_failure.isEmpty())
        return count;
    std::fill(to + count, to + most, 0);
    return most;
}

void SoundStream::dropUntil(MediaTime time)
{
    const std::scoped_lock lock(m_mutex);
    // m_frames counts all that was decoded, taken or not. With 1000 frames decoded and 400 before
    // the given time, at most the last 600 stay; a time beyond what is decoded empties the queue.
    const qint64 kept = std::max<qint64>(m_frames - wholeCount(time, rate), 0) * frameBytes;
    m_waiting.remove(0, std::max<qint64>(m_waiting.size() - kept, 0));
}

MediaTime SoundStream::decoded() const
{
    const std::scoped_lock lock(m_mutex);
    return m_whole ? MediaTime::max() : mediaTime(m_frames, rate);
}

QString SoundStream::failure() const
{
    const std::scoped_lock lock(m_mutex);
    return m_failure;
}

// At least one sample frame, because fill() divides by the length.
SoundFeed::SoundFeed(const Channel &channel, MediaTime length, std::function<void()> arrived)
    : m_channel(channel)
    , m_length(std::max<qint64>(nearestCount(length, SoundStream::rate), 1))
    , m_arrived(std::move(arrived))
    , m_thread([this](const std::stop_token &stop) { work(stop); })
{
}

std::shared_ptr<SoundStream> SoundFeed::begin(MediaTime from, std::optional<MediaTime> until)
{
    auto stream = std::make_shared<SoundStream>();
    const std::scoped_lock lock(m_mutex);
    // Replaces a run that hasn't been picked up yet. The feed doesn't own the stream: once the
    // caller drops it, fetching for it ends. Without `until` the run goes on without end,
    // repeating the sound.
    m_next = Run{stream, nearestCount(from, SoundStream::rate),
        until ? nearestCount(*until, SoundStream::rate) : std::numeric_limits<qint64>::max()};
    m_changed.notify_one();
    return stream;
}

void SoundFeed::work(const std::stop_token &stop)
{
    const auto hasNext = [this] { return m_next.has_value(); };
    std::unique_lock lock(m_mutex);
    for (Run run; !stop.stop_requested();) {
        if (m_next)
            run = *std::exchange(m_next, {});
        lock.unlock();
        const bool filled = fill(run);
        lock.lock();
        // Also true for the empty run at the start, so the thread sleeps until begin() is called.
        // A full stream is looked at again every 100 ms, since taking from it wakes nobody; a new
        // run interrupts either wait.
        if (run.stream.expired())
            m_changed.wait(lock, stop, hasNext);
        else if (!filled)
            m_changed.wait_for(lock, stop, 100ms, hasNext);
    }
}

// Adds a block to the stream. False when it needs none.
bool SoundFeed::fill(const Run &run)
{
    // A quarter of a second per request, until more than a second is waiting.
    constexpr qint64 block = SoundStream::rate / 4;
    constexpr qint64 mostWaiting = SoundStream::rate * SoundStream::frameBytes;
    const std::shared_ptr<SoundStream> stream = run.stream.lock();
    if (!stream)
        return false;
    std::unique_lock lock(stream->m_mutex);
    if (stream->m_whole || !stream->m_failure.isEmpty() || stream->m_waiting.size() > mostWaiting)
        return false;
    const qint64 next = run.from + stream->m_frames;
    // A block ends at the end of the sound, so that one request doesn't wrap around. With a length
    // of 100, a next of 250 and a block of 80, it takes 50. At or past `until` the count isn't
    // positive, and nothing is asked for.
    const qint64 count = std::min({block, run.until - next, m_length - next % m_length});
    lock.unlock();

    QByteArray samples;
    QString failure;
    try {
        if (count > 0) {
            const QByteArray answer = answerTo(m_channel, packed(next % m_length, count));
            if (answer.size() != count * SoundStream::frameBytes)
                throw Channel::Gone();
            samples = answer;
        }
    } catch (const PeloraError &error) {
        failure = error.message();
    }
    // After a failure `samples` is empty, so what was decoded before stays playable and the count
    // stays right.
    lock.lock();
    stream->m_waiting += samples;
    stream->m_frames += samples.size() / SoundStream::frameBytes;
    stream->m_whole = run.from + stream->m_frames >= run.until;
    stream->m_failure = failure;
    m_arrived();
    return true;
}

Playback::Playback(const QString &file, const Timeline &timeline)
    : m_helper(MediaProcess::start<Operations::play>(file, timeline))
{
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        throwSystemError();
    // Sound gets a socket pair of its own, whose other end travels to the helper over the first
    // channel. The two feeds can then wait for answers independently.
    m_soundChannel = std::make_unique<Channel>(Descriptor(ends[0]));
    m_helper->channel().send(packed(0), Descriptor(ends[1]));
    m_opening = std::jthread([this] { receiveTimeline(); });
    // With this object as its context, the timer lapses if the playback is destroyed earlier.
    QTimer::singleShot(patience, this, [this] {
        if (!m_timeline)
            m_helper->end();
    });
}

Playback::~Playback()
{
    // The feeds' threads may be waiting for an answer, and the process may take its time to end.
    m_helper->end();
    // The threads are joined when the members are destroyed, after this body. Shutting the sockets
    // down wakes those that are blocked in a read, which would otherwise hold up the destructor.
    shutdown(m_helper->channel().socket(), SHUT_RDWR);
    shutdown(m_soundChannel->socket(), SHUT_RDWR);
}

// On a thread of its own: a helper that a bad file has taken over may send half an answer, and no more.
void Playback::receiveTimeline()
{
    Timeline timeline;
    QString failure;
    try {
        unpack(m_helper->channel().receive(), timeline);
        // The feeds rely on this: they divide by the length, and pictures need a size for their
        // memory.
        if (timeline.length <= 0s || (timeline.pictures.isEmpty() ? timeline.sounds.isEmpty() : timeline.size.isEmpty()))
            throw Channel::Gone();
    } catch (const PeloraError &error) {
        failure = error.message();
    }
    // Queued, so that the feeds are created and m_timeline is set on this object's thread. The
    // values are copied because this function returns first.
    QMetaObject::invokeMethod(
        this, [=, this] { finishOpening(timeline, failure); }, Qt::QueuedConnection);
}

void Playback::finishOpening(const Timeline &timeline, const QString &failure)
{
    try {
        if (!failure.isEmpty())
            throw PeloraError(failure);
        const auto arrived = [this] { Q_EMIT changed(); };
        // The timeline has been received by now, so the picture feed has the helper's first
        // channel to itself.
        if (!timeline.pictures.isEmpty())
            m_pictures = std::make_unique<PictureFeed>(m_helper->channel(), timeline, arrived);
        if (!timeline.sounds.isEmpty())
            m_sound = std::make_unique<SoundFeed>(*m_soundChannel, timeline.length, arrived);
        // Set last, so a timeline means that the feeds it calls for exist.
        m_timeline = timeline;
    } catch (const PeloraError &error) {
        m_failure = error.message();
        m_helper->end();
    }
    Q_EMIT changed();
}

QString Playback::failure() const
{
    // A failure to open comes before one of the pictures. Failures of sound are kept by their
    // SoundStream.
    return m_failure.isEmpty() && m_pictures ? m_pictures->failure() : m_failure;
}
