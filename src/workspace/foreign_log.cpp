#include "workspace/foreign_log.h"

#include "workspace/schema_migration.h"
#include "workspace/side_file.h"

#include <QFile>
#include <QRandomGenerator>
#include <QtEndian>

namespace {

// Whether something is true of every page in a log of SQLite's, given its number, how it begins there, and how the library's
// first page does. False also if there is none, or anything can't be read.
template<class Is>
bool isEachPage(const Folder &workspace, const QString &logPath, std::optional<qint64> length, Is is)
{
    constexpr int logHeader = 32;
    constexpr int frameHeader = 24; // begins with the number of the page that follows
    QFile library(workspace.absolute(libraryFile));
    QFile log(logPath);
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
    const QByteArray salt = start.sliced(16, 8); // what has another one is left of an earlier log
    for (qint64 at = logHeader; at + frameHeader + pageSize <= log.size(); at += frameHeader + pageSize) {
        const QByteArray found = log.seek(at) ? log.read(frameHeader + wanted) : QByteArray();
        if (found.size() != frameHeader + wanted)
            return false;
        if (found.sliced(8, 8) != salt)
            break;
        if (!is(qFromBigEndian<quint32>(found.constData()), found.mid(frameHeader), first))
            return false;
    }
    return true;
}

// In a library's first page: how often that has changed, and the number that renumber() changes.
constexpr int counter = 24;
constexpr int identity = 68;

quint32 numberAt(int offset, const QByteArray &firstPage)
{
    return qFromBigEndian<quint32>(firstPage.constData() + offset);
}

// Whether a log may have begun with this first page, if the next one in the log is that.
bool goesOn(const QByteArray &present, const QByteArray &next)
{
    const quint32 was = numberAt(identity, present);
    const quint32 is = numberAt(identity, next);
    return (is == was || is >> 16 == (was & 0xffff)) && numberAt(counter, next) >= numberAt(counter, present);
}

// Whether a log is surely of another library, or of an earlier or later version of this one.
//
// Whatever SQLite copies from the log into the library, the log holds as well. So the header beside a log of its own is either
// one that the log holds, or the one from before the log.
bool isForeign(const Folder &workspace)
{
    constexpr int header = 100;
    bool isFirst = true;
    const auto isOther = [&](quint32 number, const QByteArray &page, const QByteArray &present) {
        if (number != 1)
            return true;
        const bool isOwn = page == present || (isFirst && goesOn(present, page));
        isFirst = false;
        return !isOwn;
    };
    return isEachPage(workspace, workspace.absolute(libraryLog), header, isOther) && !isFirst;
}

} // namespace

void renumber(Database &library)
{
    library.transaction([&] {
        // Half of it is from the last number, half is random.
        const quint32 last = quint32(library.integer("PRAGMA application_id"));
        const quint32 next = last << 16 | QRandomGenerator::global()->bounded(1u << 16);
        library.run("PRAGMA application_id = " + QByteArray::number(qint32(next)));
    });
}

bool logChangesNothing(const Folder &workspace, const QString &log)
{
    const auto withoutCounts = [](QByteArray page) {
        constexpr int counterAgain = 92; // with SQLite's version
        return page.replace(counter, 4, "----").replace(identity, 4, "----").replace(counterAgain, 8, "--------");
    };
    return isEachPage(workspace, log, {}, [&](quint32 number, const QByteArray &page, const QByteArray &present) {
        return number == 1 && withoutCounts(page) == withoutCounts(present);
    });
}

void setLogAside(const Folder &workspace)
{
    const bool onlyCounts =
        isEachPage(workspace, workspace.absolute(libraryLog), 100, [](quint32 number, auto &&...) { return number == 1; });
    if (onlyCounts)
        return setAside(workspace, libraryLog, u"foreign"_s);
    for (int number = 1; !workspace.move(libraryLog, u".pelora/library.lost-%1.store-wal"_s.arg(number)); ++number) { }
}

void setForeignLogAside(const Folder &workspace)
{
    if (workspace.isFile(libraryLog) && isForeign(workspace)
        && Database(workspace.absolute(libraryFile), Database::Open::WithoutLog).faults().isEmpty())
        setLogAside(workspace);
}
