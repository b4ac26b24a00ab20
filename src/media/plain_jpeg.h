#pragma once

#include <QImage>

#include <functional>

// Reads a thumbnail directly, since a gallery needs hundreds in a second: libvips takes ten times as long to get ready
// for such a file as to decode it, and its threads wait for each other meanwhile.
// Draws the picture in the size that `sizeFor` makes of its own. The result is null unless the file is a small, whole JPEG
// without a colour profile or an orientation.
QImage readPlainJpeg(const QString &path, const std::function<QSize(QSize)> &sizeFor);
