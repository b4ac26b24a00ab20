#pragma once

#include "intake/portable_history.h"
#include "workspace/work_file.h"

// A media file that is ready for the library: measured, with checksum and thumbnail, and whole on the disk. Its files vanish
// with the last copy of this value, unless addMedia() has given them their places.
struct NewMedia {
    Asset asset;    // addMedia() fills in project and paths, and an empty originalFilename with the file's new name
    QString folder; // "imported" or "generated", in the folder of its project
    QString stem;   // the start of the file's name: "Sunset" for "Sunset-001.png"
    QString extension;
    WorkFile file;
    std::optional<WorkFile> thumbnail;
    std::optional<ImportedProvenance> provenance; // addMedia() makes a generation of it
    std::optional<PortableHistory> history;       // addMedia() adds its rows; the asset has the identity that it tells

    void sync(); // puts the files on the disk, on a worker
};

// These two get a file ready, on a worker. They throw PeloraError when it is no readable media, FileError when the disk fails.
// Copies the file, with the history that an earlier export has left beside it. The copy still needs its sync(), which mostly
// waits for the disk, and so is better done while other files are copied.
NewMedia importedMedia(
    const Folder &workspace, const QString &source, PortableProvenance &provenance, const std::stop_token &stop);
NewMedia generatedMedia(const WorkFile &file, const QString &stem, const std::stop_token &stop = {});

// Gives new media free names in the folder of a project, or in the Inbox if there is none or it is gone, and makes one edit:
// their assets, the project's time, and whatever `more` adds, which gets the assets in the order of the list. All or nothing,
// whatever fails or ends the process; after a failure the media are used up. Ends with the assets' ids as soon as views show
// them: await library->durable() before removing the only other copy. An operation with many calls gives them one `names`.
//
//   const QFuture<NewMedia> making = onWorker([=] { return generatedMedia(file, stem); });
//   const QList<NewMedia> media{co_await making};
//   const MoreRows lineage = [&](Edit &edit, const Rows<Asset> &made) { edit.insert(AssetRelationship(…)); };
//   const QList<QUuid> ids = co_await addMedia(library, media, projectID, lineage);
using MoreRows = std::function<void(Edit &edit, const Rows<Asset> &assets)>;
QCoro::Task<QList<QUuid>> addMedia(std::shared_ptr<Library> library, QList<NewMedia> media, std::optional<QUuid> projectID,
    MoreRows more = {}, UndoStep step = {}, std::shared_ptr<UniqueNames> names = {});
