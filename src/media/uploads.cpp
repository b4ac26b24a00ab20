/*
 * Turns local files into bytes for upload by running MediaProcess jobs. The file's suffix decides
 * which job runs, and prepared() goes through a store of answers that its callers share. canSend()
 * runs no job: it works out from the facts of a sound whether it would fit.
 */
#include "media/uploads.h"

#include "media/file_answers.h"
#include "media/media_process.h"
#include "model/file_types.h"

#include <QFileInfo>

// Shifting by 20 counts in MiB, so this is 8,388,608 bytes.
constexpr qint64 pictureLimit = 8 << 20;
constexpr qint64 clipLimit = 24 << 20;
constexpr qint64 soundLimit = 48 << 20;

QString PreparedReference::extension() const
{
    const QStringList known = mediaExtensions();
    // The first extension with this MIME type wins; without a match the result is empty. The
    // dereference needs fileType() to know every extension in the list.
    const auto found =
        std::find_if(known.begin(), known.end(), [&](const QString &each) { return fileType(each)->mimeType == type; });
    return found == known.end() ? QString() : *found;
}

static PreparedReference prepare(const ReferenceInput &reference, const std::stop_token &stop)
{
    // A suffix that has no known type is handled as a picture.
    const std::optional<FileType> type = fileType(QFileInfo(reference.file).suffix());
    const MediaType kind = type ? type->kind : MediaType::image;
    if (kind == MediaType::audio)
        return MediaProcess::run<Operations::sound>(stop, reference.file, soundLimit);
    if (kind == MediaType::video)
        return MediaProcess::run<Operations::clip>(stop, reference.file, clipLimit);
    return ProviderHTTP::compact(reference, pictureLimit, stop);
}

PreparedReference ProviderHTTP::prepared(const ReferenceInput &reference, std::stop_token stop)
{
    // The jobs of an order send the same files, at once or one after another, and so do orders that follow each other.
    constexpr qsizetype mostBytes = 32 << 20;
    // Answers are stored under the file's path alone, so prepare() must depend on nothing else in
    // the reference. Each is weighed by its bytes.
    static FileAnswers<PreparedReference> known(mostBytes, [](const PreparedReference &each) { return each.data.size(); });
    return known.get(reference.file, stop, [&] { return prepare(reference, stop); });
}

bool ProviderHTTP::canSend(const QString &sound, const MediaFacts &facts)
{
    const QFileInfo file(sound);
    // An MP3 is judged by its size on disk, any other sound by its size as 16-bit samples.
    if (file.suffix().compare(u"mp3", Qt::CaseInsensitive) == 0)
        return file.size() <= soundLimit;
    constexpr int header = 44;
    // Stereo at 48,000 Hz takes 192,000 bytes a second, so about 262 seconds fit into the 48 MiB.
    const qint64 samples = nearestCount(facts.length, facts.sampleRate) * facts.channels;
    return samples * qint64(sizeof(qint16)) + header <= soundLimit;
}

PreparedReference ProviderHTTP::compact(const ReferenceInput &reference, qint64 limit, std::stop_token stop)
{
    return MediaProcess::run<Operations::picture>(stop, reference.file, limit);
}

QByteArray ProviderHTTP::soundTrack(const QString &clip, std::stop_token stop)
{
    return MediaProcess::run<Operations::soundTrack>(stop, clip);
}
