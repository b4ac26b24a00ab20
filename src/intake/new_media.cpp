/*
 * Makes files into NewMedia values and enters these into the library. importedMedia() copies a
 * file from elsewhere into the work folder, while generatedMedia() takes a work file as it is;
 * both measure it, find its checksum and draw its thumbnail. addMedia() then hands
 * Library::addFiles() two functions: one lists the files with the places they go to, the other
 * inserts the rows in one edit. The paths that the second gets are in the order in which filesOf()
 * listed the files, and insertAssets() relies on that.
 */
#include "intake/new_media.h"

#include "base/text.h"
#include "media/import_metadata.h"
#include "media/inspect.h"
#include "media/thumbnail.h"
#include "store/lookups.h"
#include "workspace/media_folder.h"

#include <QFileInfo>

#include <future>

// Gives nothing if drawing or writing fails with a PeloraError; other exceptions pass through to
// the caller.
static std::optional<WorkFile> drawThumbnail(
    const WorkFile &media, MediaType type, const std::stop_token &stop, Folder::Sync sync = Folder::Sync::Now)
{
    try {
        const QByteArray jpeg = thumbnail(media.path(), type, stop);
        const WorkFile small(media.workspace(), u"jpg"_s);
        NewFile file = media.workspace().newFile(workFolder);
        file.write(jpeg);
        small.take(std::move(file), sync);
        return small;
    } catch (const PeloraError &) {
        return std::nullopt; // an item without one is better than none
    }
}

// A failure of the media file goes to the caller, since the item is nothing without it. One of the
// thumbnail just drops the thumbnail.
void NewMedia::sync()
{
    file.sync();
    try {
        if (thumbnail)
            thumbnail->sync();
    } catch (const PeloraError &) {
        thumbnail.reset();
    }
}

NewMedia importedMedia(
    const Folder &workspace, const QString &source, PortableProvenance &provenance, const std::stop_token &stop)
{
    // Comes before the copy, so that a file that is no readable media is refused before time and
    // space go into copying it.
    const MediaMetadata metadata = inspect(source, stop);
    const QFileInfo original(source);
    const WorkFile file(workspace, original.suffix());
    QString checksum;
    // The checksum comes from the copying itself, so the source isn't read once more for it. The
    // wait for the disk is left to NewMedia::sync().
    file.take(workspace.copy(source, workFolder, stop, &checksum), Folder::Sync::Later);

    Asset asset(std::nullopt, metadata.type, {}, original.fileName(), metadata);
    // Not every file system knows when a file was made. Without that time the asset keeps the
    // createdAt it was built with.
    if (const QDateTime made = original.birthTime(); made.isValid())
        asset.createdAt = Date::from(made);
    asset.importedAt = Date::now();
    asset.fileSize = QFileInfo(file.path()).size(); // the original may have grown since it was inspected
    asset.sourceTypeRaw = rawText(AssetSourceType::imported);
    asset.checksum = checksum;
    // Needs the checksum of the copy, and throws if the history belongs to other content. It is
    // applied after the fields above, because its identity and date replace those of the new
    // asset.
    const std::optional<PortableHistory> history = provenance.read(source, checksum);
    if (history)
        history->applyTo(asset);
    // A history may bring its own generation. If the metadata inside the picture were read as
    // well, insertAssets() could insert two generations for one asset.
    const bool mayTell = metadata.type == MediaType::image && !history;
    return {asset, u"imported"_s, original.completeBaseName(), original.suffix(), file,
        drawThumbnail(file, metadata.type, stop, Folder::Sync::Later),
        mayTell ? ImportMetadata::read(file.path(), stop) : std::nullopt, history};
}

NewMedia generatedMedia(const WorkFile &file, const QString &stem, const std::stop_token &stop)
{
    // Syncs and reads the file on a second thread while this one inspects it and draws. The lambda
    // refers to locals and parameters, which works even if inspect() throws: the future of
    // std::async waits for its thread when it is destroyed.
    std::future<QString> checksum = std::async(std::launch::async, [&] {
        file.sync();
        return sha256(file.path(), stop);
    });
    const MediaMetadata metadata = inspect(file.path(), stop);
    const std::optional<WorkFile> small = drawThumbnail(file, metadata.type, stop);

    Asset asset(std::nullopt, metadata.type, {}, {}, metadata);
    asset.sourceTypeRaw = rawText(AssetSourceType::generated);
    // Waits for the other thread and throws what went wrong there, so nothing is returned before
    // the file is synced.
    asset.checksum = checksum.get();
    return {asset, u"generated"_s, stem, QFileInfo(file.name()).suffix(), file, small, std::nullopt, std::nullopt};
}

// Each media file, and behind it its thumbnail.
static QList<ArrivingFile> filesOf(const QList<NewMedia> &media, const QString &home, const std::shared_ptr<UniqueNames> &names)
{
    QList<ArrivingFile> files;
    for (const NewMedia &one : media) {
        // The name is picked when this function is called, not now. It holds copies, so later
        // changes to the media don't matter to it, and the shared names serve the whole list.
        files.append({one.file, [names, folder = home + u'/' + one.folder, stem = one.stem, extension = one.extension] {
                          return names->uniquePath(folder, stem, extension);
                      }});
        if (one.thumbnail)
            files.append({*one.thumbnail, [path = thumbnailPath(home, one.asset.id)] { return path; }});
    }
    return files;
}

// Of items with one time, views show the one that was added last as the newest. So the first one comes last.
static Rows<Asset> insertAssets(
    Edit &edit, const Tables &tables, const QList<NewMedia> &media, QStringList paths, const Project *project)
{
    Rows<Asset> assets;
    // Both the media and their paths are used up from the end. For A with a thumbnail and B
    // without one, the paths are A, A's thumbnail, B: B takes the last, then A takes its
    // thumbnail's and its own.
    for (auto one = media.crbegin(); one != media.crend(); ++one) {
        Asset asset = one->asset;
        asset.projectID = project ? std::optional(project->id) : std::nullopt;
        asset.thumbnailFilePath = one->thumbnail ? std::optional(paths.takeLast()) : std::nullopt;
        asset.localFilePath = paths.takeLast();
        // Has to follow the line that sets localFilePath, since the name comes from the file's new
        // place.
        if (asset.originalFilename.isEmpty())
            asset.originalFilename = asset.filename();
        if (one->provenance)
            edit.insert(Generation(asset.id, *one->provenance, asset.createdAt));
        if (one->history)
            one->history->insertRows(edit, tables);
        // Putting each in front turns the backward walk round again, so the result has the order
        // of the list. The asset is moved away here, so its last use must be above.
        assets.prepend(edit.insert(std::move(asset)));
    }
    if (project)
        edit.set(project, &Project::updatedAt, Date::now());
    return assets;
}

QCoro::Task<QList<QUuid>> addMedia(std::shared_ptr<Library> library, QList<NewMedia> media, std::optional<QUuid> projectID,
    MoreRows more, UndoStep step, std::shared_ptr<UniqueNames> names)
{
    if (!names)
        names = std::make_shared<UniqueNames>(library->workspace());
    // Both functions refer to the coroutine's own variables, which stay alive while addFiles() is
    // awaited below.
    const std::function<QList<ArrivingFile>()> files = [&] {
        const QString home = mediaFolder(library->tables(), projectID);
        // Without a folder for them the thumbnails are dropped, and before filesOf() runs:
        // insertAssets() takes one path for each thumbnail that is still set, so both must see the
        // same ones.
        if (!makeMediaFolder(library->workspace(), home + u"/thumbnails"_s)) {
            for (NewMedia &one : media)
                one.thumbnail.reset();
        }
        return filesOf(media, home, names);
    };
    const std::function<void(const QStringList &)> insert = [&](const QStringList &paths) {
        library->edit(step, [&](Edit &edit) {
            // Looked up inside the edit, because the project may have gone since the call. Then
            // the assets get no project.
            const Project *project = projectID ? library->tables().projects.record(*projectID) : nullptr;
            const Rows<Asset> assets = insertAssets(edit, library->tables(), media, paths, project);
            if (more)
                more(edit, assets);
        });
    };
    co_await library->addFiles(files, insert);
    QList<QUuid> ids;
    for (const NewMedia &one : std::as_const(media))
        ids.append(one.asset.id);
    co_return ids;
}
