/*
 * Encodes a position in the content itself, as brightness in a clip and as amplitude in a sound,
 * and reads it back from what was decoded or recorded. Each maker and its reader share one formula
 * and must change together. `OpenWatch` counts file openings from kernel events, and `SoundServer`
 * runs a server and a recorder as child processes that find each other through a socket in a
 * temporary folder.
 */
#include "support/playing.h"

#include "support/media_files.h"
#include "support/waited.h"

#include <QFile>
#include <QtEndian>

#include <sys/inotify.h>

#include <csignal>

static QStringList words(const QString &text)
{
    return text.split(u' ');
}

QString makeCountingClip(const QString &path, bool sound)
{
    // Brightness runs from 24 to 220 over the 50 frames, inside the video range of 16 to 235, so
    // none is clipped. The path is appended after the splitting, so that spaces in it survive.
    runFfmpeg(words(u"-f lavfi -i color=s=64x48:r=25,format=yuv420p,geq=24+4*N:128:128 %1-t 2 -qp 4 -g 20 -bf 2 "
                    "-movflags faststart"_s.arg(sound ? "-f lavfi -i sine=r=48000 " : ""))
        << path);
    return path;
}

int frameNumber(const QImage &picture)
{
    // Undoes the stretching of video range to 0–255, then the formula above. Frame 10 has
    // brightness 64 and a green of about 56; 56 * 219 / 255 - 8 is about 40, and a quarter of that
    // is 10.
    return picture.isNull() ? -1 : qRound((picture.pixelColor(picture.rect().center()).green() * 219. / 255 - 8) / 4);
}

QString makeCountingSound(const QString &path, int samples)
{
    runFfmpeg(words(u"-f lavfi -i aevalsrc=(n+1)/32768:s=48000,atrim=end_sample=%1"_s.arg(samples)) << path);
    return path;
}

QList<int> sampleNumbers(const QByteArray &stereoFloats)
{
    QList<int> numbers;
    // A frame is two floats, of which only the left is read. An incomplete frame at the end is
    // left out.
    for (qsizetype at = 0; at + 8 <= stereoFloats.size(); at += 8)
        numbers.append(qRound(qFromUnaligned<float>(stereoFloats.constData() + at) * 32768));
    return numbers;
}

OpenWatch::OpenWatch(const QString &folder)
    : m_events(inotify_init1(IN_NONBLOCK | IN_CLOEXEC))
{
    // Without the closings between them, equal events would be merged.
    if (inotify_add_watch(m_events, QFile::encodeName(folder).constData(), IN_OPEN | IN_CLOSE) < 0)
        qFatal("%s can't be watched.", qPrintable(folder));
}

int OpenWatch::opens(const QString &name)
{
    alignas(inotify_event) char bytes[4096];
    // The descriptor doesn't block, so reading ends once no events are waiting. Counts for other
    // names are kept for later calls.
    for (ssize_t size = 0; (size = read(m_events, bytes, sizeof bytes)) > 0;) {
        for (const char *at = bytes; at < bytes + size;) {
            const auto *event = reinterpret_cast<const inotify_event *>(at);
            if (event->mask & IN_OPEN && event->len > 0)
                ++m_opens[QFile::decodeName(event->name)];
            // Events vary in length: the name that follows each is padded, and `len` includes the
            // padding.
            at += sizeof(inotify_event) + event->len;
        }
    }
    return m_opens.value(name);
}

SoundServer::SoundServer()
{
    const QString socket = m_folder.filePath(u"socket"_s);
    // Set before the children start, because they inherit it: this is how the recorder finds the
    // server.
    qputenv("PULSE_SERVER", "unix:" + socket.toUtf8());
    qputenv("PULSE_RUNTIME_PATH", m_folder.path().toUtf8());
    m_server.start(u"pulseaudio"_s,
        words(u"-n --exit-idle-time=120 --use-pid-file=no --realtime=no --high-priority=no --disable-shm"_s)
            << u"--load=module-null-sink sink_name=out norewinds=1 format=float32le rate=48000 channels=2"_s
            << u"--load=module-native-protocol-unix auth-anonymous=1 socket="_s + socket);
    // The recorder can connect only once the socket exists, and is started again if it has quit.
    // The first recorded bytes prove that the whole chain works.
    const auto records = [&] {
        if (m_recorder.state() == QProcess::NotRunning && QFile::exists(socket))
            m_recorder.start(
                u"parec"_s, words(u"-d out.monitor --format=float32le --rate=48000 --channels=2 --latency-msec=50"_s));
        return !recorded().isEmpty();
    };
    if (!soon(records))
        qFatal("The sound server doesn't start: %s", m_server.readAllStandardError().constData());
}

SoundServer::~SoundServer()
{
    // Both processes are gone before the members are destroyed, and with them the folder that
    // holds the socket.
    for (QProcess *process : {&m_recorder, &m_server}) {
        process->kill();
        process->waitForFinished(-1);
    }
}

const QByteArray &SoundServer::recorded()
{
    if (m_recorder.isOpen())
        m_recorded += m_recorder.readAllStandardOutput();
    return m_recorded;
}

void SoundServer::signal(int number) const
{
    kill(pid_t(m_server.processId()), number);
}
