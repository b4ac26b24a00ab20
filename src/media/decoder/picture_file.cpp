#include "media/picture_file.h"

#include "media/decoder/picture_reader.h"
#include "media/operations.h"
#include "media/picture.h"

#include <cmath>

DecodedPicture Operations::shownPicture(const QString &path, QSize box, Qt::AspectRatioMode mode, bool whole)
{
    const auto info = pictureInfo(path);
    if (!info || info->size.isEmpty())
        return {.whole = true};
    const double share = std::min(1., std::sqrt(PictureFile::mostPixels / (double(info->size.width()) * info->size.height())));
    const int most = int(longerSide(info->size) * share);
    // A large view may be enlarged next. Only a file that is quicker to decode for fewer pixels is worth decoding twice.
    whole = whole || (longerSide(box) > PictureFile::largestTile && !info->shrinks);
    const int side = whole ? most : std::min(most, longerSide(info->size.scaled(box + QSize(1, 1), mode)));
    const QImage picture = readPicture(path, side);
    return {picture, side == most || picture.isNull()};
}
