#pragma once

#include <QDateTime>
#include <QImage>

#include <memory>
#include <mutex>
#include <stop_token>

// A picture file that views show. pelora-media decodes it, and the result is kept for as long as somebody holds this object: a
// picture that is enlarged step by step, or shown in two places, is decoded once, and one that can't be read is tried once.
class PictureFile {
public:
    // The same object for everybody who asks for this path while it is held.
    static std::shared_ptr<PictureFile> of(const QString &path);
    explicit PictureFile(QString path);

    // The picture, upright, with enough pixels to be scaled down to the box in that mode, unless the file has fewer or they would
    // be more than mostPixels. Null when it can't be read. It waits, so it belongs on a worker; a stop ends the decoder and
    // throws Cancelled.
    QImage read(QSize box, Qt::AspectRatioMode mode, const std::stop_token &stop);

    static constexpr int mostPixels = 1 << 25;
    static constexpr int largestTile = 700; // on its longer side; what is shown larger may be enlarged next

private:
    const QString m_path;
    std::mutex m_mutex;
    QImage m_picture;
    bool m_final = false;                  // decoding it again would give no more
    std::pair<qint64, QDateTime> m_source; // size and date of the file that was decoded
};

// What pelora-media answers for a PictureFile.
struct DecodedPicture {
    QImage picture;
    bool whole = false; // there are no more pixels to be had
};
QDataStream &operator<<(QDataStream &stream, const DecodedPicture &decoded);
QDataStream &operator>>(QDataStream &stream, DecodedPicture &decoded);
