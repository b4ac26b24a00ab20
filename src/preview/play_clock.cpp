/*
 * Keeps the time of a run of playing in step with what the sound device has played. A speaker on
 * the sound thread pulls samples from the stream and writes its progress into a report under a
 * mutex, and `now()` reads that report on the caller's thread. The speaker is only made by a call
 * to `now()` that finds sound decoded, so the clock has to be asked again and again. Once it has
 * turned silent it stays so, and adds up the steady time between calls instead.
 */
#include "preview/play_clock.h"

#include "media/playback.h"

#include <QAudioSink>
#include <QCoreApplication>
#include <QMediaDevices>
#include <QThread>
#include <QTimer>

using namespace std::chrono_literals;

namespace {

// All sound is played on one thread: a busy window leaves no gap in it, and a sound server that hangs doesn't block the window.
QThread *soundThread()
{
    static QThread *const thread = [] {
        auto *made = new QThread;
        made->setObjectName(u"sound"_s);
        made->start();
        // Runs as the application object goes. The wait is bounded, so a hanging sound server
        // holds up the exit by two seconds at most.
        qAddPostRoutine([] {
            soundThread()->quit();
            soundThread()->wait(2000);
        });
        return made;
    }();
    return thread;
}

MediaTime timeOf(std::chrono::nanoseconds duration)
{
    return mediaTime(std::chrono::duration<double>(duration).count());
}

} // namespace

// What the sound thread tells the clock.
struct PlayClock::Report {
    std::mutex mutex;
    MediaTime heard{};
    Steady::time_point at = Steady::now(); // when `heard` last grew
    bool failed = false;
};

// Gives a stream to the sound device, which pulls from it as from a file.
class PlayClock::Speaker : public QIODevice {
public:
    Speaker(std::shared_ptr<SoundStream> sound, std::shared_ptr<Report> report)
        : m_sound(std::move(sound))
        , m_report(std::move(report))
    {
    }

    ~Speaker() override
    {
        if (m_sink)
            m_sink->stop(); // or Qt could feed it once more as it goes, and abort
    }

    void start()
    {
        constexpr qint64 bufferedMicroseconds = 200'000;
        if (const QAudioDevice device = QMediaDevices::defaultAudioOutput(); !device.isNull()) {
            QAudioFormat format;
            format.setSampleRate(SoundStream::rate);
            format.setChannelConfig(QAudioFormat::ChannelConfigStereo);
            format.setSampleFormat(QAudioFormat::Float);
            open(ReadOnly | Unbuffered);
            m_sink = std::make_unique<QAudioSink>(device, format);
            m_sink->setBufferSize(format.bytesForDuration(bufferedMicroseconds));
            m_sink->start(this);
        }
        startTimer(10ms, Qt::PreciseTimer);
        // Reports at once, so a missing device is known before the first tick.
        timerEvent(nullptr);
    }

    bool isSequential() const override { return true; }
    // Always one second of sound, whatever the stream holds at the moment, so that a short gap in
    // decoding doesn't look like the end.
    qint64 bytesAvailable() const override { return SoundStream::rate * SoundStream::frameBytes; }

protected:
    qint64 readData(char *to, qint64 most) override { return m_sound->take(to, most); }
    qint64 writeData(const char *, qint64) override { return -1; }

    void timerEvent(QTimerEvent *) override
    {
        const bool failed = !m_sink || m_sink->state() == QAudio::StoppedState;
        // Zero after a failure, which leaves the last `heard` in the report untouched.
        const MediaTime heard = failed ? MediaTime() : mediaTime(m_sink->processedUSecs(), 1'000'000);
        const std::scoped_lock lock(m_report->mutex);
        m_report->failed = failed;
        if (heard > m_report->heard) {
            m_report->heard = heard;
            m_report->at = Steady::now();
        }
    }

private:
    const std::shared_ptr<SoundStream> m_sound;
    const std::shared_ptr<Report> m_report;
    std::unique_ptr<QAudioSink> m_sink;
};

PlayClock::PlayClock(MediaTime from, std::shared_ptr<SoundStream> sound)
    : m_from(from)
    , m_sound(std::move(sound))
    , m_silent(!m_sound)
{
}

PlayClock::~PlayClock()
{
    silence();
}

void PlayClock::silence()
{
    m_silent = true;
    if (m_speaker)
        std::exchange(m_speaker, nullptr)->deleteLater();
}

void PlayClock::playOut()
{
    // Letting go of the speaker here keeps the destructor from closing it. Its timer must be
    // started on its own thread, and two seconds leave ample time for the 200 ms it buffers.
    m_silent = true;
    if (Speaker *speaker = std::exchange(m_speaker, nullptr))
        QMetaObject::invokeMethod(speaker, [speaker] { QTimer::singleShot(2s, speaker, &QObject::deleteLater); });
}

MediaTime PlayClock::now()
{
    const Steady::time_point now = Steady::now();
    const MediaTime decoded = m_sound ? m_sound->decoded() : MediaTime::max();
    const MediaTime next = m_silent ? m_played + timeOf(now - m_asked) : heard(now, decoded);
    m_asked = now;
    // With 2.00 s played, a device that reports 1.98 s leaves it at 2.00 s, and one that reports
    // 2.10 s with 2.05 s decoded gives 2.05 s.
    m_played = std::clamp(next, m_played, decoded);
    if (m_silent && m_sound)
        m_sound->dropUntil(m_played);
    return m_from + m_played;
}

MediaTime PlayClock::heard(Steady::time_point now, MediaTime decoded)
{
    constexpr auto longestSilence = 3s; // wireless speakers take a while to wake up
    constexpr auto longestGuess = 50ms;
    if (!m_speaker) {
        if (decoded > 0s) {
            m_report = std::make_shared<Report>();
            m_speaker = new Speaker(m_sound, m_report);
            m_speaker->moveToThread(soundThread());
            // One that still plays out when the application ends is closed too.
            QObject::connect(soundThread(), &QThread::finished, m_speaker, &QObject::deleteLater);
            QMetaObject::invokeMethod(m_speaker, [speaker = m_speaker] { speaker->start(); });
        }
        return {};
    }
    const std::scoped_lock lock(m_report->mutex);
    // With less than 250 ms decoded ahead, the device may be quiet for want of samples, so the
    // wait for it starts anew. After a failure of the stream no more will come, and the wait runs
    // on.
    if (decoded - m_report->heard < 250ms && m_sound->failure().isEmpty())
        m_supplied = now;
    // The report outlives the speaker, so this call still answers from it. The next one continues
    // from `m_played`.
    if (m_report->failed || now - std::max(m_report->at, m_supplied) > longestSilence)
        silence();
    if (m_report->heard == 0s)
        return {};
    // Fills the gaps between reports: 1.20 s heard 30 ms ago gives 1.23 s, but 500 ms ago only
    // 1.25 s.
    return m_report->heard + timeOf(std::clamp<Steady::duration>(now - m_report->at, 0s, longestGuess));
}

QString PlayClock::failure() const
{
    return m_sound && m_played >= m_sound->decoded() ? m_sound->failure() : QString();
}
