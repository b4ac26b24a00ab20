#include "media/engine.h"

#include "base/descriptor.h"
#include "base/files.h"
#include "base/task.h"
#include "media/media_process.h"

#include <QCache>
#include <QFile>

#include <fcntl.h>
#include <sys/stat.h>

#include <mutex>

namespace {

// The workers only wait for helpers. Each kind of work has its own, so that a long render holds up nothing short.
struct Workers : QThreadPool {
    explicit Workers(int count) { setMaxThreadCount(count); }
};

// Tells a file's present contents from all earlier ones. Empty if the file can't be reached.
QByteArray stampOf(const QString &file)
{
    struct stat status;
    if (stat(QFile::encodeName(file).constData(), &status) != 0)
        return {};
    return packed(
        file, quint64(status.st_ino), qint64(status.st_size), qint64(status.st_ctim.tv_sec), qint64(status.st_ctim.tv_nsec));
}

template<auto operation, class... Arguments>
QFuture<void> write(Workers &workers, const QString &output, const std::stop_token &stop, const Arguments &...arguments)
{
    const auto work = [=] {
        std::unique_ptr<MediaProcess::Helper> helper;
        try {
            throwIfStopped(stop);
            // The helper may open nothing to write.
            const Descriptor file(open(QFile::encodeName(output).constData(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666));
            if (!file.isOpen())
                throw FileError(u"Couldn’t write “%1”"_s.arg(output), errno);
            helper = MediaProcess::start<operation>(arguments...);
            const std::stop_callback ending(stop, [&] { helper->end(); });
            helper->channel().send({}, file);
            helper->channel().receive();
        } catch (...) {
            if (helper) {
                helper->end();
                helper->waitForEnd();
            }
            QFile::remove(output);
            throwIfStopped(stop);
            throw;
        }
    };
    return onWorker(work, &workers);
}

} // namespace

QFuture<MediaFacts> Engine::probe(const QString &file, std::stop_token stop)
{
    static std::mutex mutex;
    static QCache<QByteArray, MediaFacts> known(2000);
    static Workers workers(4);
    const auto work = [=] {
        throwIfStopped(stop);
        const QByteArray stamp = stampOf(file);
        std::unique_lock lock(mutex);
        if (const MediaFacts *facts = known.object(stamp))
            return *facts;
        lock.unlock();
        const MediaFacts facts = MediaProcess::run<Operations::probe>(stop, file);
        lock.lock();
        if (!stamp.isEmpty())
            known.insert(stamp, new MediaFacts(facts));
        return facts;
    };
    return onWorker(work, &workers);
}

QFuture<void> Engine::renderClip(const Timeline &timeline, const QString &output, std::stop_token stop)
{
    static Workers workers(2); // each render uses the whole computer, and much memory
    return write<Operations::renderClip>(workers, output, stop, timeline);
}

QFuture<void> Engine::renderSound(const QList<SoundPiece> &pieces, const QString &output, std::stop_token stop)
{
    static Workers workers(4);
    return write<Operations::renderSound>(workers, output, stop, pieces);
}

QFuture<void> Engine::captureFrame(const QString &clip, bool last, const QString &output, std::stop_token stop)
{
    static Workers workers(2);
    return write<Operations::captureFrame>(workers, output, stop, clip, last);
}
