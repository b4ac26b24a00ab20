#include "workspace/foreign_log.h"

#include "base/database.h"
#include "workspace/schema_migration.h"
#include "workspace/side_file.h"

#include <QFile>
#include <QtEndian>

namespace {

// Whether something is true of every page in SQLite's log, given its number, how it begins there, and how the library's first
// page does. False also if there is none, or anything can't be read.
template<class Is>
bool isEachPage(const Folder &workspace, std::optional<qint64> length, Is is)
{
    constexpr int logHeader = 32;
    constexpr int frameHeader = 24; // begins with the number of the page that follows
    QFile library(workspace.absolute(libraryFile));
    QFile log(workspace.absolute(libraryLog));
    if (!library.open(QFile::ReadOnly | QFile::Unbuffered) || !log.open(QFile::ReadOnly | QFile::Unbuffered))
        return false;
    const QByteArray start = log.read(logHeader);
    if (start.size() != logHeader)
        return false;
    const qint64 pageSize = qFromBigEndian<quint32>(start.constData() + 8);
    const qint64 wanted = length.value_or(pageSize);
    const QByteArray first = library.read(wanted);
    if (wanted < 100 || first.size() != wanted || log.size() < logHeader + frameHeader + pageSize)
        return false;
    for (qint64 at = logHeader; at + frameHeader + pageSize <= log.size(); at += frameHeader + pageSize) {
        const QByteArray found = log.seek(at) ? log.read(frameHeader + wanted) : QByteArray();
        if (found.size() != frameHeader + wanted
            || !is(qFromBigEndian<quint32>(found.constData()), found.mid(frameHeader), first))
            return false;
    }
    return true;
}

// A library's first page counts the changes to it.
constexpr int counter = 24;

quint32 changes(const QByteArray &firstPage)
{
    return qFromBigEndian<quint32>(firstPage.constData() + counter);
}

// Whether a log is surely of an earlier library.
//
// A log of ours begins with a change to the first page, and holds every later one, and SQLite copies them from there into the
// library before it begins the log anew. So the header beside a log of its own is either one that the log holds as well, or the
// one from before the log, which has counted no further than that begins.
bool isForeign(const Folder &workspace)
{
    constexpr int header = 100;
    bool isNewer = false;
    return isEachPage(workspace, header, [&](quint32 number, const QByteArray &page, const QByteArray &present) {
        isNewer = isNewer || (number == 1 && changes(present) > changes(page));
        return isNewer && (number != 1 || page != present);
    });
}

} // namespace

bool logChangesNothing(const Folder &workspace)
{
    const auto withoutCounts = [](QByteArray page) {
        constexpr int counterAgain = 92; // with SQLite's version
        return page.replace(counter, 4, "----").replace(counterAgain, 8, "--------");
    };
    return isEachPage(workspace, {}, [&](quint32 number, const QByteArray &page, const QByteArray &present) {
        return number == 1 && withoutCounts(page) == withoutCounts(present);
    });
}

void setForeignLogAside(const Folder &workspace)
{
    if (workspace.isFile(libraryLog) && isForeign(workspace)
        && Database(workspace.absolute(libraryFile), Database::Open::WithoutLog).faults().isEmpty())
        setAside(workspace, libraryLog, u"foreign"_s);
}
