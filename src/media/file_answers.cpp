#include "media/file_answers.h"

#include "media/channel.h"

#include <QFile>

#include <sys/stat.h>

QByteArray fileStamp(const QString &file)
{
    struct stat status;
    if (stat(QFile::encodeName(file).constData(), &status) != 0)
        return {};
    return packed(
        file, quint64(status.st_ino), qint64(status.st_size), qint64(status.st_ctim.tv_sec), qint64(status.st_ctim.tv_nsec));
}
