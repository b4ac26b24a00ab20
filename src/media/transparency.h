#pragma once

#include <QImage>

#include <stop_token>

namespace Transparency {

// Whether some part can visibly be seen through, judged on a small copy.
bool found(const QImage &picture);
// Of the first picture in a file; false when it can't be read.
bool found(const QString &path, std::stop_token stop = {});

// The picture on a checkerboard of two light greys, without transparency. The squares have sides of so many pixels; 0: as suits
// the picture.
QImage onSquares(const QImage &picture, int square = 0);

} // namespace Transparency
