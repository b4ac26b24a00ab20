/*
 * Runs each media operation in a helper process and returns a future for it. probe() goes through
 * a store of remembered answers, and the others through write(), which opens the output here,
 * sends the descriptor to the helper and waits for its reply. Each function has its own static
 * pool, whose size bounds how many of its operations run at once.
 */
#include "media/engine.h"

#include "base/descriptor.h"
#include "base/files.h"
#include "base/task.h"
#include "media/file_answers.h"
#include "media/media_process.h"

#include <QFile>

#include <fcntl.h>

namespace {

// The workers only wait for helpers. Each kind of work has its own, so that a long render holds up nothing short.
struct Workers : QThreadPool {
    explicit Workers(int count) { setMaxThreadCount(count); }
};

template<auto operation, class... Arguments>
QFuture<void> write(Workers &workers, const QString &output, const std::stop_token &stop, const Arguments &...arguments)
{
    // Everything is captured by value, because the work may start long after the caller's
    // arguments are gone.
    const auto work = [=] {
        std::unique_ptr<MediaProcess::Helper> helper;
        try {
            // The work may have been stopped while it waited for a free thread; then no helper is
            // started.
            throwIfStopped(stop);
            // The helper may open nothing to write.
            const Descriptor file(open(QFile::encodeName(output).constData(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666));
            if (!file.isOpen())
                throw FileError(u"Couldn’t write “%1”"_s.arg(output), errno);
            helper = MediaProcess::start<operation>(arguments...);
            // Ending the helper is how a stop reaches work that is waiting in receive(). If the
            // stop has already come, the callback runs at once. It is destroyed before the catch
            // block, so it never meets a helper that is gone.
            const std::stop_callback ending(stop, [&] { helper->end(); });
            helper->channel().send({}, file);
            helper->channel().receive();
        } catch (...) {
            if (helper) {
                // The helper holds the output's descriptor, so it has to be gone before the file
                // is removed.
                helper->end();
                helper->waitForEnd();
            }
            QFile::remove(output);
            // After a stop, the error that the ended helper caused gives way to Cancelled;
            // otherwise the first error is passed on.
            throwIfStopped(stop);
            throw;
        }
    };
    return onWorker(work, &workers);
}

} // namespace

QFuture<MediaFacts> Engine::probe(const QString &file, std::stop_token stop)
{
    static FileAnswers<MediaFacts> known(2000);
    static Workers workers(4);
    // The run is passed as a function, so that a helper starts only when there is no remembered
    // answer.
    const auto work = [=] { return known.get(file, stop, [&] { return MediaProcess::run<Operations::probe>(stop, file); }); };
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

QFuture<void> Engine::captureFrame(const QString &clip, ClipFrame frame, const QString &output, std::stop_token stop)
{
    static Workers workers(2);
    // write() hands the last arguments on unchanged, so they must stand in the order that the
    // operation expects.
    return write<Operations::captureFrame>(workers, output, stop, clip, frame);
}

QFuture<void> Engine::cutOut(const QString &picture, const QString &mask, const QString &output, std::stop_token stop)
{
    static Workers workers(2);
    return write<Operations::cutOut>(workers, output, stop, picture, mask);
}

QFuture<void> Engine::convertPicture(
    const QString &picture, PictureFormat format, int longestSide, const QString &output, std::stop_token stop)
{
    static Workers workers(4);
    return write<Operations::convertPicture>(workers, output, stop, picture, format, longestSide);
}

QFuture<void> Engine::confine(const QString &original, const QString &result, const QList<QRectF> &areas, QRect piece,
    const QString &output, std::stop_token stop)
{
    static Workers workers(2);
    return write<Operations::confine>(workers, output, stop, original, result, areas, piece);
}
