// Getting pictures ready for upload. The yardstick reads the same picture and packs it as PNG the way QImage does by itself.

#include "media/uploads.h"

#include "measure.h"
#include "support/media_files.h"
#include "support/own_folders.h"

#include <QBuffer>
#include <QDir>
#include <QGuiApplication>
#include <QImage>

// Saves a photo in two sizes and times two ways of packing it: ProviderHTTP::compact with a limit
// of 8 MiB, and QImage writing PNG into a buffer in memory. Both start from the same JPEG file, so
// reading it counts for both. The last figure is our time divided by QImage's, so below 1 ours is
// faster: 50 ms against 200 ms gives 0.25.
int main(int argc, char **argv)
{
    const OwnFolders folders;
    const QGuiApplication application(argc, argv);
    const bool brief = application.arguments().contains(u"--brief"_s);
    const QString file = QDir(folders.path()).filePath(u"photo.jpg"_s);
    for (const QSize size : {QSize(2464, 1640), QSize(4096, 2732)}) {
        photo(brief ? size / 8 : size).save(file, nullptr, 90);
        constexpr qint64 limit = 8 << 20;
        PreparedReference sent;
        const double ours = measure([&] { sent = ProviderHTTP::compact({file}, limit); });
        const double theirs = measure([&] {
            QBuffer png;
            png.open(QIODevice::WriteOnly);
            QImage(file).save(&png, "PNG");
        });
        std::printf("%.1f megapixels: %.0f ms as %s of %.1f MB, packed by QImage %.0f ms: %.2f times\n",
            size.width() * size.height() / 1e6, ours, qPrintable(sent.type), double(sent.data.size()) / 1e6, theirs,
            ours / theirs);
    }
}
