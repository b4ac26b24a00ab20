#include "workspace/foreign_log.h"

#include "base/database.h"
#include "workspace/schema_migration.h"
#include "workspace/side_file.h"

#include <QFile>
#include <QtEndian>

// Whether a log is surely of an earlier library. Reading is enough to tell, and what can't be read proves nothing.
//
// A library's header counts the changes to it. A log of ours begins with such a change, and holds every later one, and SQLite
// copies them from there into the library before it begins the log anew. So the header beside a log of its own is either one that
// the log holds as well, or the one from before the log, which has counted no further than that begins.
static bool isForeign(const Folder &workspace)
{
    constexpr int headerSize = 100;
    constexpr int logHeader = 32;
    constexpr int frameHeader = 24; // begins with the number of the page that follows
    const auto changes = [](const QByteArray &header) { return qFromBigEndian<quint32>(header.constData() + 24); };
    QFile library(workspace.absolute(libraryFile));
    QFile log(workspace.absolute(libraryLog));
    if (!library.open(QFile::ReadOnly | QFile::Unbuffered) || !log.open(QFile::ReadOnly | QFile::Unbuffered))
        return false;
    const QByteArray present = library.read(headerSize);
    const QByteArray start = log.read(logHeader);
    if (present.size() != headerSize || start.size() != logHeader)
        return false;
    const qint64 frame = frameHeader + qFromBigEndian<quint32>(start.constData() + 8);
    bool isNewer = false;
    for (qint64 at = logHeader; at + frame <= log.size(); at += frame) {
        const QByteArray found = log.seek(at) ? log.read(frameHeader + headerSize) : QByteArray();
        if (found.size() != frameHeader + headerSize)
            return false;
        const bool isFirstPage = qFromBigEndian<quint32>(found.constData()) == 1;
        const QByteArray header = found.mid(frameHeader);
        if (at == logHeader)
            isNewer = isFirstPage && changes(present) > changes(header);
        if (!isNewer || (isFirstPage && header == present))
            return false;
    }
    return isNewer;
}

void setForeignLogAside(const Folder &workspace)
{
    if (workspace.isFile(libraryLog) && isForeign(workspace)
        && Database(workspace.absolute(libraryFile), Database::Open::WithoutLog).faults().isEmpty())
        setAside(workspace, libraryLog, u"foreign"_s);
}
