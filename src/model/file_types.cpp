/*
 * Answers two questions from one constant table: what an extension says of a file, and which
 * extensions are known. fileType() searches the rows for one extension and mediaExtensions()
 * filters them by kind, so a row added to the table reaches both at once. Neither function changes
 * anything, so the order of calls doesn't matter.
 */
#include "model/file_types.h"

namespace {

struct FileTypeRow {
    const char *extension;
    MediaType kind;
    const char *mimeType;
};

// Extensions stand here in small letters and without a dot, and mediaExtensions() hands them out
// as written and in this order. Several may share a MIME type, as "jpg" and "jpeg" do, but an
// extension that stood twice would be listed twice and found only in its first row.
constexpr auto rows = std::to_array<FileTypeRow>({
    {"png", MediaType::image, "image/png"},
    {"jpg", MediaType::image, "image/jpeg"},
    {"jpeg", MediaType::image, "image/jpeg"},
    {"heic", MediaType::image, "image/heic"},
    {"heif", MediaType::image, "image/heif"},
    {"avif", MediaType::image, "image/avif"},
    {"webp", MediaType::image, "image/webp"},
    {"tif", MediaType::image, "image/tiff"},
    {"tiff", MediaType::image, "image/tiff"},
    {"gif", MediaType::image, "image/gif"},
    {"bmp", MediaType::image, "image/bmp"},
    {"mp4", MediaType::video, "video/mp4"},
    {"mov", MediaType::video, "video/quicktime"},
    {"qt", MediaType::video, "video/quicktime"},
    {"m4v", MediaType::video, "video/x-m4v"},
    {"mkv", MediaType::video, "video/x-matroska"},
    {"webm", MediaType::video, "video/webm"},
    {"avi", MediaType::video, "video/x-msvideo"},
    {"mpg", MediaType::video, "video/mpeg"},
    {"mpeg", MediaType::video, "video/mpeg"},
    {"mts", MediaType::video, "video/mp2t"},
    {"m2ts", MediaType::video, "video/mp2t"},
    {"3gp", MediaType::video, "video/3gpp"},
    {"3g2", MediaType::video, "video/3gpp2"},
    {"mp3", MediaType::audio, "audio/mpeg"},
    {"wav", MediaType::audio, "audio/wav"},
    {"m4a", MediaType::audio, "audio/mp4"},
    {"aac", MediaType::audio, "audio/aac"},
    {"aif", MediaType::audio, "audio/aiff"},
    {"aiff", MediaType::audio, "audio/aiff"},
    {"aifc", MediaType::audio, "audio/aiff"},
    {"flac", MediaType::audio, "audio/flac"},
    {"caf", MediaType::audio, "audio/x-caf"},
    {"ogg", MediaType::audio, "audio/ogg"},
    {"oga", MediaType::audio, "audio/ogg"},
    {"opus", MediaType::audio, "audio/ogg"},
    {"amr", MediaType::audio, "audio/amr"},
});

} // namespace

std::optional<FileType> fileType(const QString &extension)
{
    for (const FileTypeRow &row : rows) {
        // Only letter case is forgiven: "JPG" gives "image/jpeg", while ".jpg" with its dot
        // matches no row.
        if (extension.compare(QLatin1String(row.extension), Qt::CaseInsensitive) == 0)
            return FileType{row.kind, QString::fromLatin1(row.mimeType)};
    }
    return std::nullopt;
}

QStringList mediaExtensions(std::optional<MediaType> kind)
{
    QStringList extensions;
    for (const FileTypeRow &row : rows) {
        // Without a kind each row passes, and the empty optional isn't read.
        if (!kind || row.kind == *kind)
            extensions.append(QString::fromLatin1(row.extension));
    }
    return extensions;
}
