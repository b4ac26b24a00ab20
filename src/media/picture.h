#pragma once

#include <QImage>

#include <algorithm>

// These functions decode nothing, so any process may call them.

inline int longerSide(QSize size)
{
    return std::max(size.width(), size.height());
}

// Shrinks a size, keeping its shape, until it fits into the box. A size that fits stays as it is.
QSize fittedInto(QSize size, QSize box);

// These encode a picture, and return nothing when they can't. For JPEG, a see-through picture is laid on white first.
QByteArray jpegOf(const QImage &picture, int quality);
// A quickly packed PNG takes a fifth of the time, and a tenth to a half more room.
enum class Packing { Quick, Tight };
QByteArray pngOf(const QImage &picture, Packing packing = Packing::Tight);

enum class PictureFormat { png, jpeg };
