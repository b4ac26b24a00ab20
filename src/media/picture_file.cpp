/*
 * Keeps one decoded copy of a picture file for all who hold it, and decodes again when a larger
 * one is needed or the file has changed. The operators at the top carry the decoded pixels between
 * the processes.
 */
#include "media/picture_file.h"

#include "base/task.h"
#include "media/media_process.h"
#include "media/picture.h"

#include <QFileInfo>

// The pixels go as they are. QImage's own operator would compress them.
QDataStream &operator<<(QDataStream &stream, const DecodedPicture &decoded)
{
    // Both formats take 4 bytes a pixel, so the rows have no padding and the reader can work out
    // the length from the size alone.
    const QImage picture = decoded.picture.convertToFormat(
        decoded.picture.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
    stream << decoded.whole << picture.size() << picture.hasAlphaChannel();
    stream.writeRawData(reinterpret_cast<const char *>(picture.constBits()), int(picture.sizeInBytes()));
    return stream;
}

QDataStream &operator>>(QDataStream &stream, DecodedPicture &decoded)
{
    QSize size;
    bool hasAlpha = false;
    stream >> decoded.whole >> size >> hasAlpha;
    // Checked before any memory is taken for the claimed size: 100x50 needs 20000 bytes to be
    // left. The picture must therefore be the last thing in its message.
    if (qint64(size.width()) * size.height() != stream.device()->bytesAvailable() / 4) { // it claims to be of another size
        stream.setStatus(QDataStream::ReadCorruptData);
        return stream;
    }
    decoded.picture = QImage(size, hasAlpha ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
    stream.readRawData(reinterpret_cast<char *>(decoded.picture.bits()), int(decoded.picture.sizeInBytes()));
    return stream;
}

std::shared_ptr<PictureFile> PictureFile::of(const QString &path)
{
    static std::mutex mutex;
    static QHash<QString, std::weak_ptr<PictureFile>> files;
    const std::scoped_lock lock(mutex);
    std::shared_ptr<PictureFile> file = files.value(path).lock();
    if (!file) {
        // Entries of released files are swept out whenever a new one is added, so the table
        // doesn't grow with each path ever shown.
        files.removeIf([](const auto &each) { return each.value().expired(); });
        file = std::make_shared<PictureFile>(path);
        files.insert(path, file);
    }
    return file;
}

PictureFile::PictureFile(QString path)
    : m_path(std::move(path))
{
}

QImage PictureFile::read(QSize box, Qt::AspectRatioMode mode, const std::stop_token &stop)
{
    // Held while decoding, so a second caller waits and then finds the picture. The stop is looked
    // at afterwards, since it may have come during that wait.
    const std::scoped_lock lock(m_mutex);
    throwIfStopped(stop);
    const QFileInfo file(m_path);
    if (!file.isFile())
        return {};
    if (const std::pair source(file.size(), file.lastModified()); source != m_source) {
        m_source = source;
        m_picture = {};
        m_final = false;
    }
    // Good enough if scaling to the box wouldn't enlarge it: a kept 400x300 serves a box of
    // 200x200, which needs 200x150.
    if (m_final || (!m_picture.isNull() && longerSide(m_picture.size().scaled(box, mode)) <= longerSide(m_picture.size())))
        return m_picture;
    try {
        // What has outgrown a large picture once is being enlarged, and will go on growing.
        const bool whole = longerSide(m_picture.size()) > largestTile;
        const DecodedPicture decoded = MediaProcess::run<Operations::shownPicture>(stop, m_path, box, mode, whole);
        m_final = decoded.whole;
        if (!decoded.picture.isNull())
            m_picture = decoded.picture;
    } catch (const PeloraError &) {
        // A failure counts as final too, until the file's size or date changes. What was decoded
        // earlier is still returned.
        m_final = true;
    }
    return m_picture;
}
