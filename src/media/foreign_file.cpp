#include "media/foreign_file.h"

#include "base/files.h"

#include <QFile>

#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>

ForeignFile::ForeignFile(const QString &path)
    // Without blocking on a pipe that somebody named like a picture.
    : m_file(open(QFile::encodeName(path).constData(), O_RDONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC))
{
    struct stat status;
    if (!m_file.isOpen() && errno == ENOENT)
        throw FileError(u"“%1” is missing."_s.arg(path.section(u'/', -1)), ENOENT);
    if (!m_file.isOpen() || fstat(m_file, &status) != 0)
        throw FileError(u"Couldn’t read “%1”"_s.arg(path), errno);
    if (!S_ISREG(status.st_mode))
        throw PeloraError(u"Choose a media file, not a folder."_s);
    m_size = status.st_size;
    m_mark.emplace(m_file, m_size);
}

qint64 ForeignFile::read(void *to, qint64 count) const
{
    ssize_t result;
    do {
        result = ::read(m_file, to, std::size_t(count));
    } while (result < 0 && errno == EINTR);
    return result;
}

qint64 ForeignFile::seek(qint64 offset, int whence) const
{
    return lseek(m_file, offset, whence);
}
