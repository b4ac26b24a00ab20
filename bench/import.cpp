// Importing pictures, beside vipsthumbnail, which only draws their thumbnails; and the checksum of a large file, beside openssl.

#include "intake/media_import.h"
#include "support/own_folders.h"
#include "support/waited.h"

#include <QCoreApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QImage>
#include <QProcess>
#include <QTimer>

#include <cmath>

namespace {

constexpr int workers = 8;

// With as much detail as a model's picture has.
QImage scene(int number)
{
    QImage image(1280, 960, QImage::Format_RGB32);
    // The number is the seed, so a scene looks the same in every run and differs from the others.
    quint32 noise = quint32(number);
    for (int y = 0; y < image.height(); ++y) {
        auto *row = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            // The product is meant to overflow: unsigned arithmetic wraps at 2^32, which makes
            // this a simple random sequence.
            noise = noise * 1664525 + 1013904223;
            // The shift leaves the top three bits, a grain of 0 to 7. The waves give -20 to 220,
            // so the shade can fall below 0; qRgb keeps the low eight bits of each channel, and
            // -20 becomes 236.
            const int shade = int(100 + 60 * std::sin(x / 37. + number) + 60 * std::cos(y / 23. + x / 91.)) + int(noise >> 29);
            row[x] = qRgb(shade, 255 - shade, (shade + y / 8) & 255);
        }
    }
    image.setText(u"parameters"_s, u"a wide plain at dusk\nSteps: 20, Seed: %1"_s.arg(number));
    return image;
}

QStringList makePictures(const QDir &folder, int count)
{
    // Only four scenes are drawn, and the other files are copies of them. The number must be even,
    // so that a copy has the format its name says: file 5 comes from file 1, and both are PNG.
    constexpr int different = 4;
    QStringList files;
    for (int i = 0; i < count; ++i) {
        files << folder.filePath(u"%1.%2"_s.arg(i).arg(i % 2 ? u"png"_s : u"jpg"_s));
        if (i < different)
            scene(i).save(files.last(), nullptr, i % 2 ? -1 : 90);
        else
            QFile::copy(files[i % different], files.last());
        // The scenes get their number before they are copied, so file 5 ends in "15". Decoders
        // stop at the picture's end, while the checksum covers these bytes too.
        QFile file(files.last());
        if (file.open(QIODevice::Append))
            file.write(QByteArray::number(i)); // or the library would skip it
    }
    return files;
}

template<class Work>
double seconds(Work work)
{
    QElapsedTimer time;
    time.start();
    work();
    return double(time.nsecsElapsed()) / 1e9;
}

void run(const QString &program, const QStringList &arguments)
{
    if (QProcess::execute(program, arguments) != 0)
        qFatal("%s failed.", qPrintable(program));
}

void comparePictures(const QDir &folder, int count)
{
    const QStringList files = makePictures(folder, count);
    LibraryStore store;
    waited(store.openWorkspace(folder.filePath(u"Pelora"_s)));
    store.library()->workspace().syncAll(); // what was just made is not the import's to wait for
    MediaImport import(store);
    QEventLoop loop;
    // Ends the wait once the store reports a change in its work. A signal during importFiles does
    // no harm, since quit() has no effect on a loop that isn't running yet.
    QObject::connect(&store, &LibraryStore::workChanged, &loop, &QEventLoop::quit);
    // A window would stand still for as long as this doesn't tick.
    QTimer tick;
    QElapsedTimer sinceTick;
    qint64 longest = 0;
    // restart() returns the time since the last tick. The timer is due every millisecond, so a gap
    // of 40 ms means that the loop was held up for about that long.
    QObject::connect(&tick, &QTimer::timeout, [&] { longest = std::max(longest, sinceTick.restart()); });
    const double ours = seconds([&] {
        import.importFiles(files, std::nullopt);
        // The gaps are counted from here. The call above is part of the total time, but not of the
        // longest standstill.
        sinceTick.start();
        tick.start(1);
        loop.exec();
    });

    folder.mkdir(u"yardstick"_s);
    const double theirs = seconds([&] {
        std::vector<std::unique_ptr<QProcess>> processes;
        for (int i = 0; i < workers; ++i) {
            QStringList arguments{u"--size=700x700"_s, u"-o"_s, folder.filePath(u"yardstick/%s.jpg[Q=85]"_s)};
            // The files are dealt out in turn: process 0 gets 0, 8, 16 and so on. Of 500 files,
            // the first four processes get 63 each and the others 62.
            for (int j = i; j < files.size(); j += workers)
                arguments << files[j];
            processes.push_back(std::make_unique<QProcess>());
            processes.back()->start(u"vipsthumbnail"_s, arguments);
        }
        // start() returns without waiting, so by now all the processes run side by side; -1 waits
        // without a time limit.
        for (const auto &process : processes)
            process->waitForFinished(-1);
    });
    std::printf(
        "%d pictures: import %.0f a second, vipsthumbnail in %d processes %.0f a second: %.2f times; the event loop stood "
        "still for %lld ms at most\n",
        int(store.tables().assets.rows().size()), count / ours, workers, count / theirs, theirs / ours, longest);
}

void compareChecksums(const QDir &folder, qint64 size)
{
    QFile file(folder.filePath(u"large"_s));
    if (!file.open(QIODevice::WriteOnly))
        qFatal("%s", qPrintable(file.errorString()));
    // Written in parts of 1 MiB until the size is reached, so the size should be a multiple of
    // that for the rates to be right.
    const QByteArray part(1 << 20, 'x');
    while (file.size() < size)
        file.write(part);
    file.close();
    const double ours = seconds([&] { sha256(file.fileName()); });
    const double theirs = seconds([&] {
        run(u"openssl"_s, {u"dgst"_s, u"-sha256"_s, u"-out"_s, file.fileName() + u".sum"_s, file.fileName()});
    });
    // Megabytes of a million bytes: 1024 << 20 is 1,073,741,824 bytes, or about 1,074 MB.
    const double megabytes = double(size) / 1e6;
    std::printf(
        "SHA-256: %.0f MB a second, openssl %.0f MB a second: %.2f times\n", megabytes / ours, megabytes / theirs, theirs / ours);
}

} // namespace

int main(int argc, char **argv)
{
    const OwnFolders folders;
    const QCoreApplication application(argc, argv);
    const bool brief = application.arguments().contains(u"--brief"_s);
    comparePictures(QDir(folders.path()), brief ? 8 : 500);
    compareChecksums(QDir(folders.path()), qint64(brief ? 16 : 1024) << 20);
}
