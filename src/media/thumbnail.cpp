#include "media/thumbnail.h"

#include "media/media_reader.h"
#include "media/picture.h"
#include "media/picture_converter.h"
#include "media/transparency.h"
#include "media/waveform.h"

namespace {

constexpr int longestSide = 700;

QImage drawPicture(const QString &source, const std::stop_token &stop)
{
    const QImage picture = readPicture(source, longestSide, stop);
    return Transparency::found(picture) ? Transparency::onSquares(picture) : picture;
}

QImage drawFirstFrame(const QString &source, const std::stop_token &stop)
{
    MediaReader reader(source, stop);
    if (!reader.pictures())
        return {};
    reader.decode(reader.pictures());
    const AVFrame *frame = reader.nextFrame();
    return frame ? frameImage(reader, frame, {longestSide, longestSide}) : QImage();
}

} // namespace

QByteArray thumbnail(const QString &source, MediaType type, std::stop_token stop)
{
    QImage picture;
    switch (type) {
    case MediaType::image:
        picture = drawPicture(source, stop);
        break;
    case MediaType::video:
        picture = drawFirstFrame(source, stop);
        break;
    case MediaType::audio:
        picture = Waveform::picture(source, longestSide, 420, stop);
        break;
    }
    if (picture.isNull())
        throw PeloraError(QStringLiteral("Thumbnail could not be created."));
    const QByteArray jpeg = jpegOf(picture, 85);
    if (jpeg.isEmpty())
        throw PeloraError(QStringLiteral("Cannot finish thumbnail."));
    return jpeg;
}
