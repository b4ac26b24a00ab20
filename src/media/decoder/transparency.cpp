/*
 * Reads the pixels, at a limit of 128, only when pictureInfo() reports alpha.
 */
#include "media/transparency.h"

#include "media/decoder/picture_reader.h"
#include "media/operations.h"

bool Operations::isSeeThrough(const QString &path)
{
    const auto info = pictureInfo(path);
    return info && info->hasAlpha && Transparency::found(readPicture(path, 128));
}
