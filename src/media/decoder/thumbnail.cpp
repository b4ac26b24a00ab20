#include "media/thumbnail.h"

#include "media/decoder/limits.h"
#include "media/decoder/media_reader.h"
#include "media/decoder/picture_converter.h"
#include "media/decoder/picture_reader.h"
#include "media/operations.h"
#include "media/picture.h"
#include "media/transparency.h"
#include "media/waveform.h"

namespace {

constexpr int longestSide = 700;

QImage drawPicture(const QString &source)
{
    const QImage picture = readPicture(source, longestSide);
    return Transparency::found(picture) ? Transparency::onSquares(picture) : picture;
}

QImage drawFirstFrame(const QString &source)
{
    MediaReader reader(source);
    if (!reader.pictures())
        return {};
    reader.decode(reader.pictures());
    const AVFrame *frame = reader.nextFrame();
    if (!frame)
        return {};
    const QSize size = fittedInto(reader.shownSize(), {longestSide, longestSide});
    PictureConverter converter(AV_PIX_FMT_BGR0, size, reader.upright());
    return imageOf(converter.convert(frame)).copy();
}

} // namespace

QByteArray Operations::thumbnail(const QString &source, MediaType type)
{
    limitProcessorTime();
    QImage picture;
    switch (type) {
    case MediaType::image:
        picture = drawPicture(source);
        break;
    case MediaType::video:
        picture = drawFirstFrame(source);
        break;
    case MediaType::audio:
        picture = Waveform::picture(levels(source, 120), {longestSide, 420});
        break;
    }
    if (picture.isNull())
        throw PeloraError(nothingDrawn);
    const QByteArray jpeg = jpegOf(picture, 85);
    if (jpeg.isEmpty())
        throw PeloraError(u"Cannot finish thumbnail."_s);
    return jpeg;
}
