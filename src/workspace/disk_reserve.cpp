#include "workspace/disk_reserve.h"

#include "base/descriptor.h"
#include "workspace/disk.h"

#include <QFile>

#include <fcntl.h>

#include <algorithm>

namespace {

constexpr qint64 toOpen = 1 << 20;
constexpr qint64 toTrash = 1 << 20;
constexpr qint64 toPurge = 7 << 20;

// A file for each, so that one step leaves something for the next: whatever filled the disk takes free room at once.
struct Part {
    QLatin1String file;
    qint64 size;
};
constexpr Part parts[] = {{QLatin1String(".pelora/reserve-1"), toOpen}, {QLatin1String(".pelora/reserve-2"), toTrash},
    {QLatin1String(".pelora/reserve-3"), toPurge}};

void makeRoom(const Folder &workspace, qint64 needed)
{
    try {
        qint64 room = freeRoom(workspace).value_or(needed);
        for (const Part &part : parts) {
            if (room < needed && workspace.exists(part.file)) {
                workspace.remove(part.file);
                room += part.size;
            }
        }
    } catch (const PeloraError &error) {
        qWarning("The reserve can't be given up: %s", error.what());
    }
}

} // namespace

void DiskReserve::keep(const Folder &workspace)
{
    try {
        for (const Part &part : parts) {
            if (workspace.exists(part.file) || freeRoom(workspace).value_or(0) < part.size + 2 * toPurge)
                continue;
            // Allocated, not written: a disk that compresses would keep nothing for zeros.
            NewFile file = workspace.newFile(u".pelora"_s);
            const Descriptor opened(open(QFile::encodeName(file.path()).constData(), O_RDWR | O_CLOEXEC));
            if (posix_fallocate(opened, 0, part.size) == 0)
                workspace.place(file, part.file, Folder::Sync::Later);
        }
    } catch (const PeloraError &error) {
        qWarning("No reserve is kept: %s", error.what());
    }
}

void DiskReserve::makeRoomToOpen(const Folder &workspace)
{
    makeRoom(workspace, toOpen);
}

void DiskReserve::makeRoomToTrash(const Folder &workspace)
{
    makeRoom(workspace, toTrash);
}

void DiskReserve::makeRoomToPurge(const Folder &workspace)
{
    makeRoom(workspace, toPurge);
}

bool DiskReserve::holds(const QString &path)
{
    return std::ranges::any_of(parts, [&](const Part &part) { return path == part.file; });
}
