#include "intake/watched_folder_scan.h"

#include "intake/import_candidates.h"

#include <QFile>
#include <QFileInfo>
#include <QSet>

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <filesystem>

namespace {

// Other computers change the files of such disks, and the system doesn't hear of it.
bool isRemote(const QString &folder)
{
    constexpr quint32 smb2 = 0xfe534d42;
    constexpr quint32 cifs = 0xff534d42;
    constexpr quint32 fuse = 0x65735546;
    static const QSet<quint32> remote{NFS_SUPER_MAGIC, SMB_SUPER_MAGIC, smb2, cifs, fuse, V9FS_MAGIC, CEPH_SUPER_MAGIC,
        AFS_SUPER_MAGIC, AFS_FS_MAGIC, CODA_SUPER_MAGIC};
    struct statfs disk;
    return statfs(QFile::encodeName(folder).constData(), &disk) == 0 && remote.contains(quint32(disk.f_type));
}

// Whether any program has the file open for writing. False where the system doesn't tell, as for other people's files.
bool isBeingWritten(const QString &path)
{
    const Descriptor file(open(QFile::encodeName(path).constData(), O_RDONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC));
    // The system grants a lease only while nobody writes. Should somebody begin to in this very moment, it sends a signal: one
    // that does nothing, where the usual one would end the process.
    if (!file.isOpen() || fcntl(file, F_SETSIG, SIGURG) != 0)
        return false;
    if (fcntl(file, F_SETLEASE, F_RDLCK) != 0)
        return errno == EAGAIN;
    fcntl(file, F_SETLEASE, F_UNLCK);
    return false;
}

// Browsers give a download its own name when it is complete.
bool isUnfinished(const QString &path)
{
    static const QSet<QString> unfinished{u"crdownload"_s, u"download"_s, u"part"_s, u"tmp"_s};
    return unfinished.contains(QFileInfo(path).suffix().toLower());
}

} // namespace

// A file may be dated in the future, or keep the date of the one that it was copied from.
bool WatchedFolderScan::hasSettled(const SeenFiles::Stamp &stamp)
{
    using namespace std::chrono;
    const nanoseconds age = system_clock::now().time_since_epoch() - nanoseconds(stamp.modified);
    if (age >= m_settle)
        return true;
    const auto now = steady_clock::now();
    Waiting &waiting = m_waiting[stamp.path];
    if (waiting.stamp != stamp)
        waiting = {stamp, now};
    return now - waiting.since >= m_settle;
}

WatchedFolderScan::Result WatchedFolderScan::scan(const QString &folder, const QString &workspace, const SeenFiles &seen,
    const FolderEvents::Watch &watch, const std::stop_token &stop)
{
    Result result;
    const QFileInfo info(folder);
    if (!info.isDir() || !info.isReadable() || liesIn(folder, workspace))
        return result;
    result.state = isRemote(folder) ? State::Unwatched : State::Watched;
    const std::string root = folder.toStdString();
    int folders = 0;
    const auto enter = [&](const std::string &each) {
        std::error_code error;
        if (each != root && std::filesystem::is_directory(each + "/.pelora", error))
            return false; // another workspace, or a backup of this one
        // Watched before it is listed, so that nothing is missed in between.
        if (result.state == State::Watched && (++folders > m_mostFolders || !watch(each)))
            result.state = State::Unwatched;
        return true;
    };
    const QStringList files = importCandidates({folder}, workspace, stop, enter).files;

    QHash<QString, Waiting> waiting;
    for (const QString &path : files) {
        const auto stamp = SeenFiles::stamp(path);
        if (!stamp || seen.contains(*stamp) || isUnfinished(path) || access(QFile::encodeName(path).constData(), R_OK) != 0)
            continue;
        if (!hasSettled(*stamp)) {
            result.changing = true;
            waiting.insert(path, m_waiting.value(path));
        } else if (isBeingWritten(path)) {
            result.open = true;
        } else {
            result.ready.append(*stamp);
        }
    }
    m_waiting = waiting;
    return result;
}
