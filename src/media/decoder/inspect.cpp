#include "media/decoder/limits.h"
#include "media/decoder/media_reader.h"
#include "media/decoder/picture_reader.h"
#include "media/operations.h"
#include "model/file_types.h"

#include <QFileInfo>

MediaMetadata Operations::inspect(const QString &path)
{
    limitProcessorTime();
    const QFileInfo file(path);
    const auto named = fileType(file.suffix());
    MediaMetadata result;
    result.fileSize = ForeignFile(path).size();
    if (named)
        result.mimeType = named->mimeType;

    // The name decides for clips; a picture is known by its contents, whatever sound its name promises.
    if (!named || named->kind != MediaType::video) {
        if (const auto picture = pictureInfo(path)) {
            result.type = MediaType::image;
            result.width = picture->size.width();
            result.height = picture->size.height();
            return result;
        }
        if (!named || named->kind != MediaType::audio)
            throw PeloraError(u"Unsupported media: %1"_s.arg(file.fileName()));
    }
    result.type = named->kind;
    MediaReader reader(path);
    const QSize size = reader.shownSize();
    result.width = size.width();
    result.height = size.height();
    result.duration = reader.measureDuration();
    return result;
}
