#include "store/import_candidates.h"

#include "media/file_types.h"

#include <QDirIterator>

QStringList importCandidates(const QString &path)
{
    if (!QFileInfo(path).isDir())
        return {path};
    QStringList files;
    QDirIterator found(path, QDir::Files | QDir::NoSymLinks, QDirIterator::Subdirectories);
    while (found.hasNext()) {
        found.next();
        if (fileType(found.fileInfo().suffix()))
            files.append(found.filePath());
    }
    files.sort();
    return files;
}
