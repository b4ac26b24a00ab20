#pragma once

#include <QImage>

#include <functional>

// The short way for thumbnails, of which a gallery reads hundreds in a second: libvips takes ten times as long to get ready for
// such a file as to decode it, and its threads wait for each other meanwhile.
// Draws the picture in the size that `sizeFor` makes of its own. Null for all but small, whole JPEG files without a colour
// profile or an orientation.
QImage readPlainJpeg(const QString &path, const std::function<QSize(QSize)> &sizeFor);
