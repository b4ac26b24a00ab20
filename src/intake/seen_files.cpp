#include "intake/seen_files.h"

#include <QFile>

#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

// It only ever grows: by a line for each file, its checksum and its stamp.
static const auto listFile = u".pelora/watched-files"_s;
static constexpr qsizetype checksumSize = 64;
const QString SeenFiles::never(checksumSize, u'0');

SeenFiles::SeenFiles(const Folder &workspace)
    : m_workspace(workspace)
{
    if (!workspace.exists(listFile))
        return;
    for (const QByteArray &line : workspace.read(listFile).split('\n')) {
        if (line.size() <= checksumSize)
            continue; // the power failed while it was written
        takeContents(line.first(checksumSize), line.mid(checksumSize + 1));
        m_stamps.insert(line.mid(checksumSize + 1));
    }
}

std::optional<SeenFiles::Stamp> SeenFiles::stamp(const QString &path)
{
    struct stat file;
    if (::stat(QFile::encodeName(path).constData(), &file) != 0)
        return std::nullopt;
    return Stamp{file.st_size, file.st_mtim.tv_sec * 1'000'000'000 + file.st_mtim.tv_nsec, path};
}

QByteArray SeenFiles::lineOf(const Stamp &stamp)
{
    // A path may hold a line break, but never this.
    const QString path = QString(stamp.path).replace(u'\n', u"//"_s);
    return u"%1 %2 %3"_s.arg(QString::number(stamp.size), QString::number(stamp.modified), path).toUtf8();
}

void SeenFiles::takeContents(const QByteArray &checksum, const QByteArray &stamp)
{
    m_checksums.insert(checksum);
    m_sizes.insert(stamp.left(stamp.indexOf(' ')).toLongLong());
}

void SeenFiles::add(const QList<File> &files)
{
    QByteArray lines;
    QSet<QByteArray> stamps;
    for (const File &file : files) {
        const QByteArray checksum = file.checksum.toLatin1();
        // A file that went before it could be read may come back as it was.
        if (checksum.isEmpty() && stamp(file.stamp.path) != file.stamp)
            continue;
        stamps.insert(lineOf(file.stamp));
        if (checksum.isEmpty())
            continue;
        takeContents(checksum, lineOf(file.stamp));
        lines += checksum + ' ' + lineOf(file.stamp) + '\n';
    }
    if (!lines.isEmpty()) {
        QFile list(m_workspace.absolute(listFile));
        lines.prepend('\n'); // ends a line that a power failure has cut off
        if (!list.open(QIODevice::Append) || list.write(lines) < 0 || !list.flush() || fdatasync(list.handle()) != 0)
            throw FileError(u"Couldn’t write “%1”"_s.arg(list.fileName()), errno);
    }
    // Not before, or what a full disk has refused would never be written.
    m_stamps += stamps;
}
