#include "store/new_media.h"

#include "base/text.h"
#include "media/inspect.h"
#include "media/thumbnail.h"

#include <QFileInfo>

static std::optional<NewFile> drawThumbnail(
    const Folder &workspace, const QString &folder, const NewFile &media, MediaType type, const std::stop_token &stop)
{
    try {
        const QByteArray jpeg = thumbnail(media.path(), type, stop);
        workspace.makeFolder(folder);
        NewFile file = workspace.newFile(folder);
        file.write(jpeg);
        file.sync();
        return file;
    } catch (const PeloraError &) {
        return std::nullopt; // an item without one is better than none
    }
}

NewMedia copyMedia(const Folder &workspace, const QString &folder, const QString &source, const std::stop_token &stop)
{
    const MediaMetadata metadata = inspect(source, stop);
    const QString imported = folder + QStringLiteral("/imported");
    workspace.makeFolder(imported);
    QString checksum;
    NewFile file = workspace.copy(source, imported, stop, &checksum);
    std::optional<NewFile> small = drawThumbnail(workspace, folder + QStringLiteral("/thumbnails"), file, metadata.type, stop);
    file.sync();

    const auto nameOf = [&](const NewFile &file) { return file.path().mid(workspace.path().size() + 1); };
    const QFileInfo original(source);
    Asset asset(std::nullopt, metadata.type, nameOf(file), original.fileName(), metadata);
    if (small)
        asset.thumbnailFilePath = nameOf(*small);
    if (const QDateTime made = original.birthTime(); made.isValid())
        asset.createdAt = Date::from(made);
    asset.importedAt = Date::now();
    asset.fileSize = QFileInfo(file.path()).size(); // the original may have grown since it was inspected
    asset.sourceTypeRaw = rawText(AssetSourceType::imported);
    asset.checksum = checksum;
    return {std::move(asset), std::move(file), std::move(small)};
}
