#pragma once

#include <QImage>

#include <stop_token>

namespace Transparency {

// Whether some part of a picture can visibly be seen through. A small copy of it is judged.
bool found(const QImage &picture);
// Whether the first picture in a file can be seen through; false when the file can't be read.
bool found(const QString &path, std::stop_token stop = {});

// Lays the picture on a checkerboard of two light greys, which makes it opaque. `square` is a square's side in pixels; 0 chooses
// one that suits the picture.
QImage onSquares(const QImage &picture, int square = 0);

} // namespace Transparency
