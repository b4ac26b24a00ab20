#include "workspace/purge_journal.h"

#include "base/disk_names.h"
#include "workspace/disk_reserve.h"
#include "workspace/side_file.h"

namespace {

const QString journal = u".pelora/pending-purge.json"_s;

struct StagedFile {
    QString path;
    QString target; // links resolved: records may know the file by this name too
};

// None for what is never deleted. The journal of a workspace from elsewhere may name a folder, the library itself, or somebody's
// letters.
std::optional<StagedFile> stagedFile(const Folder &workspace, const QString &entry)
{
    const auto path = normalizedPath(entry);
    if (!path || !liesIn(workspace.path() + u'/' + *path, workspace.path()))
        return std::nullopt;
    StagedFile file{*path, *path};
    if (const auto found = workspace.info(*path)) {
        if (found->kind != FileInfo::Kind::File)
            return std::nullopt;
        file.target = workspace.absolute(*path).mid(workspace.absolute({}).size() + 1);
    }
    const auto isOwn = [](const QString &name) {
        return name.section(u'/', 0, 0).compare(QLatin1String(".pelora"), Qt::CaseInsensitive) == 0;
    };
    if (isOwn(file.path) || isOwn(file.target))
        return std::nullopt;
    return file;
}

// Where case is ignored, the file may by now be another one, whose record writes the name in other letters.
bool isUsed(const Folder &workspace, const StagedFile &file, const PurgeJournal::InUse &inUse)
{
    return inUse(file.path) || inUse(file.target) || (inUse(withoutCase(file.path)) && ignoresCase(workspace, file.path));
}

} // namespace

QStringList PurgeJournal::pendingCleanupPaths() const
{
    if (!m_workspace.exists(journal))
        return {};
    if (!m_workspace.isFile(journal))
        throw JsonError();
    return decodeJson<QStringList>(m_workspace.read(journal));
}

QStringList PurgeJournal::readOrSetAside() const
{
    try {
        return pendingCleanupPaths();
    } catch (const JsonError &) {
        setAside(m_workspace, journal); // or the Trash could never be emptied again
        return {};
    }
}

void PurgeJournal::stagePurge(const QStringList &paths) const
{
    DiskReserve::makeRoomToPurge(m_workspace);
    QStringList staged = readOrSetAside() + paths;
    staged.sort();
    staged.removeDuplicates();
    WorkspaceJSON::write(staged, m_workspace, journal);
}

bool PurgeJournal::canCleanUp(const QString &path, const InUse &inUse) const
{
    try {
        const auto file = stagedFile(m_workspace, path);
        return file && !isUsed(m_workspace, *file, inUse);
    } catch (const PeloraError &) {
        return false;
    }
}

PurgeJournal::Leftovers PurgeJournal::leftovers(const InUse &inUse) const
{
    Leftovers leftovers;
    for (const QString &path : pendingCleanupPaths()) {
        if (!canCleanUp(path, inUse))
            leftovers.areKept = true;
        else if (m_workspace.exists(path))
            ++leftovers.count;
    }
    return leftovers;
}

void PurgeJournal::retryPendingPurge(const InUse &inUse) const
{
    if (!m_workspace.exists(journal))
        return;
    QStringList left;
    bool refused = false;
    for (const QString &path : readOrSetAside()) {
        try {
            const auto file = stagedFile(m_workspace, path);
            if (!file)
                refused = true;
            else if (!isUsed(m_workspace, *file, inUse))
                m_workspace.remove(file->path);
        } catch (const PeloraError &) {
            left.append(path);
        }
    }
    WorkspaceJSON::write(left, m_workspace, journal);
    if (!left.isEmpty())
        throw PeloraError(u"The items were removed from Trash, but some files are still on disk. Open Workspace "
                          "Health to see whether Pelora can try removing them again."_s);
    if (refused)
        throw PeloraError(u"Some files may still be needed by this workspace. Pelora has kept them safe."_s);
}
