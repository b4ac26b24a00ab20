// Laying the result of a marked edit back into a photo. The yardstick is `vips copy`, which makes the same photo a PNG, packed as
// quickly and on one thread.

#include "measure.h"
#include "media/engine.h"
#include "media/media_process.h"
#include "support/media_files.h"
#include "support/own_folders.h"

#include <QDir>
#include <QGuiApplication>
#include <QProcess>
#include <QThread>

int main(int argc, char **argv)
{
    const OwnFolders folders;
    const QGuiApplication application(argc, argv);
    const bool brief = application.arguments().contains(u"--brief"_s);
    qputenv("VIPS_CONCURRENCY", "1");
    const auto path = [&](const char *name) { return QDir(folders.path()).filePath(QString::fromUtf8(name)); };

    const QSize size = brief ? QSize(600, 400) : QSize(6000, 4000);
    photo(size).save(path("photo.jpg"), nullptr, 90);
    photo({1536, 1024}).save(path("result.png"));
    const struct {
        const char *what;
        QList<QRectF> areas;
    } cases[] = {{"three small areas", {{0.1, 0.1, 0.2, 0.2}, {0.5, 0.4, 0.1, 0.3}, {0.7, 0.7, 0.2, 0.1}}},
        {"nearly all of it", {{0.05, 0.05, 0.9, 0.9}}}};
    for (const auto &[what, areas] : cases) {
        const auto work = [&, areas = areas] {
            Engine::confine(path("photo.jpg"), path("result.png"), areas, {}, path("whole.png")).waitForFinished();
        };
        // The process that does it starts while the model works.
        const double ours = measure(work, [] {
            MediaProcess::keepSpare();
            QThread::sleep(1);
        });
        const double theirs = measure([&] {
            QProcess::execute(u"vips"_s, {u"copy"_s, path("photo.jpg"), path("copy.png") + u"[compression=1,filter=sub]"_s});
        });
        std::printf("%.1f megapixels, %s: %.0f ms, vips copy %.0f ms: %.2f times\n", size.width() * size.height() / 1e6, what,
            ours, theirs, ours / theirs);
    }
}
