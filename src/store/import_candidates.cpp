#include "store/import_candidates.h"

#include "media/file_types.h"

#include <QDirIterator>
#include <QRegularExpression>

// Some systems show folders of these names as one file. What is in them was made by programs, and for programs.
static bool liesInPackage(const QString &path)
{
    static const QRegularExpression package(
        QStringLiteral("\\.(app|bundle|framework|photoslibrary)/"), QRegularExpression::CaseInsensitiveOption);
    return path.contains(package);
}

static bool isThumbnail(const QFileInfo &file)
{
    const QString folder = file.path();
    return folder.endsWith(QLatin1String("/thumbnails")) && QFileInfo(folder + QStringLiteral("/../../.pelora")).isDir();
}

QStringList importCandidates(const QString &path, const std::stop_token &stop)
{
    if (!QFileInfo(path).isDir())
        return {path};
    QList<QByteArray> found; // in UTF-8 they sort by code point
    QDirIterator files(path, QDir::Files | QDir::NoSymLinks, QDirIterator::Subdirectories);
    while (files.hasNext() && !stop.stop_requested()) {
        files.next();
        const QFileInfo file = files.fileInfo();
        if (fileType(file.suffix()) && !liesInPackage(file.filePath().mid(path.size())) && !isThumbnail(file))
            found.append(file.filePath().toUtf8());
    }
    std::sort(found.begin(), found.end());
    return {found.begin(), found.end()};
}
