#include "workspace/disk.h"

#include <QFile>

#include <sys/statvfs.h>

#include <cerrno>

std::optional<qint64> freeRoom(const Folder &folder)
{
    struct statvfs disk;
    qint64 room = 0;
    // Some network disks tell of no blocks at all, others of more bytes than there are numbers.
    if (statvfs(QFile::encodeName(folder.path()).constData(), &disk) != 0 || disk.f_blocks == 0
        || __builtin_mul_overflow(disk.f_bavail, disk.f_frsize, &room))
        return std::nullopt;
    return room;
}

bool isGone(const Folder &folder, const QString &within)
{
    const int error = folder.writingError(within);
    return error != 0 && error != ENOSPC && error != EDQUOT;
}
