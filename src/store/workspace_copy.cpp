#include "store/workspace_copy.h"

#include "base/disk_names.h"
#include "base/task.h"
#include "base/text.h"
#include "library/file_moves.h"
#include "library/library_database.h"
#include "workspace/database_snapshot.h"
#include "workspace/disk.h"
#include "workspace/disk_reserve.h"
#include "workspace/schema_migration.h"
#include "workspace/work_file.h"

#include <QLocale>
#include <QSet>

namespace {

// The library is copied by SQLite. Opened and closed like other files, it would lose the locks of this process.
bool isLeftOut(const QString &path)
{
    static const QSet<QString> paths{libraryFile, libraryFile + u"-wal"_s, libraryFile + u"-shm"_s, libraryFile + u"-journal"_s,
        u".pelora/workspace.lock"_s, u".pelora/backups"_s, workFolder,
        u"lost+found"_s}; // of the disk, where a workspace fills it
    return paths.contains(path) || DiskReserve::holds(path);
}

// Calls see(path, info) for all that belongs into a copy, for a folder before what is in it.
template<class See>
void visit(const Folder &workspace, const QString &folder, const std::stop_token &stop, See see)
{
    for (const QString &name : workspace.names(folder)) {
        throwIfStopped(stop);
        const QString path = folder.isEmpty() ? name : folder + u'/' + name;
        if (isLeftOut(path))
            continue;
        const auto found = workspace.info(path);
        if (!found) {
            if (name.contains(QChar::ReplacementCharacter))
                throw PeloraError(u"Could not copy %1: Its name can’t be read. Give it another one."_s.arg(path));
            continue; // another program has just removed it
        }
        if (found->link)
            throw PeloraError(u"The workspace contains a symbolic link. Resolve it before making a portable backup."_s);
        see(path, *found);
        if (found->kind == FileInfo::Kind::Folder)
            visit(workspace, path, stop, see);
    }
}

QString nameOf(const QString &path)
{
    return path.section(u'/', -1);
}

// A path whose name other disks may refuse, or take for that of its neighbour.
struct OddName {
    QString path;
    QString neighbour; // may be empty
};

struct Contents {
    qint64 size = 0;
    QList<OddName> oddNames;
};

Contents contentsOf(const Folder &workspace, const std::stop_token &stop)
{
    const auto library = workspace.info(libraryFile);
    Contents contents{library ? library->size : 0, {}};
    QHash<size_t, QString> seen; // by hashes of the folder, and of the name without case
    visit(workspace, {}, stop, [&](const QString &path, const FileInfo &info) {
        if (info.kind == FileInfo::Kind::File)
            contents.size += info.size;
        const QString name = nameOf(path);
        const QString neighbour = std::exchange(seen[qHashMulti(0, path.chopped(name.size()), withoutCase(name))], path);
        if (!neighbour.isEmpty() || plainName(name) != name)
            contents.oddNames.append({path, neighbour});
    });
    return contents;
}

// Tries them all, so that the user hears of them at once and not one by one, each after an hour of copying.
void requireNames(const Folder &copy, const QList<OddName> &oddNames, const std::stop_token &stop)
{
    QStringList refused, alike;
    for (const OddName &odd : oddNames) {
        throwIfStopped(stop);
        const QString name = nameOf(odd.path), neighbour = nameOf(odd.neighbour);
        NewFile file = copy.newFile({}), other = copy.newFile({});
        try {
            if (copy.place(file, name, Folder::Sync::Later) && !neighbour.isEmpty()
                && !copy.place(other, neighbour, Folder::Sync::Later))
                alike.append(odd.path);
        } catch (const FileError &) {
            if (plainName(name) == name)
                throw; // something else is wrong
            refused.append(odd.path);
            continue;
        }
        copy.remove(name);
        if (!neighbour.isEmpty())
            copy.remove(neighbour);
    }
    if (!refused.isEmpty())
        throw PeloraError(u"This disk allows no names with signs such as “:” or “?”. Rename %1."_s.arg(quotedNames(refused)));
    if (!alike.isEmpty())
        throw PeloraError(u"This disk ignores upper and lower case in names. Rename or move one of each two files that differ "
                          "only in that: %1."_s.arg(quotedNames(alike)));
}

void requireRoom(const Folder &destination, qint64 size)
{
    if (freeRoom(destination).value_or(size) < size)
        throw PeloraError(u"There isn’t enough free space for this backup. Choose a disk with %1 free."_s.arg(
            QLocale(QLocale::English).formattedDataSize(size, 1, QLocale::DataSizeSIFormat)));
}

} // namespace

WorkspaceCopy::WorkspaceCopy(const Folder &workspace, const QString &destination, const QString &name)
    : m_workspace(workspace)
    , m_destination(destination)
    , m_name(name)
{
}

double WorkspaceCopy::progress() const
{
    return m_size > 0 ? std::min(1.0, double(m_copied) / double(m_size)) : 0;
}

QString WorkspaceCopy::make(const std::stop_token &stop)
try {
    const Folder folder(m_destination);
    const Contents contents = contentsOf(m_workspace, stop);
    m_size = contents.size;
    requireRoom(folder, m_size);
    const Folder &copy = m_copy.emplace(folder, m_name).contents();
    requireNames(copy, contents.oddNames, stop);
    copyFiles(copy, stop);
    snapshotDatabase(m_workspace, copy, libraryFile); // puts everything on the disk
    throwIfStopped(stop);
    return m_copy->finish();
} catch (const PeloraError &) {
    if (isGone(m_workspace))
        throw DiskGone();
    if (m_copy && isGone(m_copy->contents(), {}))
        throw PeloraError(u"The disk of the destination can’t be reached."_s);
    throw;
}

// Goes through the workspace until nothing has changed since the last time.
void WorkspaceCopy::copyFiles(const Folder &copy, const std::stop_token &stop)
{
    constexpr int mostRounds = 5;
    QHash<size_t, size_t> copied; // hashes of paths, and of what the files were like just before
    for (int round = 0; round < mostRounds; ++round) {
        bool complete = true;
        visit(m_workspace, {}, stop, [&](const QString &path, const FileInfo &info) {
            if (info.kind == FileInfo::Kind::Folder)
                copy.makeFolder(path);
            if (info.kind != FileInfo::Kind::File)
                return;
            const size_t state = qHashMulti(0, info.size, info.modified.seconds, info.inode);
            size_t &known = copied[qHash(path)];
            if (known == state)
                return;
            complete = false;
            if (copyFile(copy, path, round > 0, stop))
                known = state;
            m_copied += info.size;
        });
        if (complete)
            return;
    }
    throw PeloraError(
        u"Other programs keep changing files in this workspace. Wait until they have finished, then back up again."_s);
}

// False when another program has just removed the file.
bool WorkspaceCopy::copyFile(const Folder &copy, const QString &path, bool again, const std::stop_token &stop)
{
    try {
        NewFile file = copy.copy(m_workspace.absolute(path), path.section(u'/', 0, -2), stop);
        if (again)
            copy.remove(path);
        if (!copy.place(file, path, Folder::Sync::Later)) // where upper and lower case are the same
            refuseTakenName();
        return true;
    } catch (const PeloraError &error) {
        if (m_workspace.exists(path))
            throw PeloraError(u"Could not copy %1: %2"_s.arg(path, error.message()));
        return false;
    }
}
