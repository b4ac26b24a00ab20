#pragma once

#include "base/task.h"
#include "store/lookups.h"
#include "workspace/work_file.h"

#include <QFileInfo>

// Where the files of an item lie in the workspace.
struct ItemFiles {
    QString media;
    std::optional<QString> thumbnail;
};

struct ItemFileCopies {
    WorkFile media;
    std::optional<WorkFile> thumbnail; // none when it is missing: it can be drawn again
};

// Copies the files of an item into the work folder of a workspace, its own or another one. Thousands are quicker together: they
// are safe on the disk after destination.syncAll() only. For workers.
inline ItemFileCopies copyFiles(
    const Folder &workspace, const ItemFiles &files, const Folder &destination, const std::stop_token &stop)
{
    const auto copyOf = [&](const QString &file) {
        const WorkFile copy(destination, QFileInfo(file).suffix());
        copy.take(destination.copy(workspace.absolute(file), workFolder, stop), Folder::Sync::Later);
        return copy;
    };
    ItemFileCopies copies{copyOf(files.media), {}};
    if (files.thumbnail && workspace.isFile(*files.thumbnail))
        copies.thumbnail = copyOf(*files.thumbnail);
    return copies;
}

// Has a worker read the files of an item, and ends with what `read(files)` returns. The item may be renamed or moved meanwhile.
// Then the files are read once more, from where they are now.
template<class Read>
QCoro::Task<std::invoke_result_t<Read, ItemFiles>> readItemFiles(
    std::shared_ptr<Library> library, QUuid assetID, Read read, QThreadPool *workers, std::stop_token stop)
{
    QString tried;
    std::exception_ptr error;
    for (;;) {
        const Asset *asset = required(library->tables().assets, assetID);
        if (asset->localFilePath == tried)
            std::rethrow_exception(error);
        tried = asset->localFilePath;
        const auto work = [read, stop, files = ItemFiles{tried, asset->thumbnailFilePath}] {
            throwIfStopped(stop);
            return read(files);
        };
        const auto reading = onWorker(work, workers);
        try {
            co_return co_await reading;
        } catch (const PeloraError &) {
            error = std::current_exception();
        }
        co_await library->filesAtRest();
        throwIfStopped(stop);
    }
}
