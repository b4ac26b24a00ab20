#pragma once

#include <QImage>

#include <optional>

// Picture files of any origin: PNG, JPEG, WebP, HEIC, AVIF, TIFF, GIF and BMP. Of animations and pages, the first picture.

struct PictureInfo {
    QSize size; // upright
    bool hasAlpha = false;
};

// From the header alone. None when the file is no picture; PeloraError "This image could not be read." when it is damaged.
std::optional<PictureInfo> pictureInfo(const QString &path);

enum class PictureColors { Srgb, OwnProfile };

// Upright, and scaled down to where neither side is longer than `longestSide`. Null when the file is no picture, a damaged
// one, or one of more pixels than time and memory should be spent on.
QImage readPicture(const QString &path, int longestSide, PictureColors colors = PictureColors::Srgb);

// The size unless it is larger than the box, else the largest of its shape that fits in.
QSize fittedInto(QSize size, QSize box);

// A see-through picture is laid on white first. Empty when it can't be written.
QByteArray jpegOf(const QImage &picture, int quality);
QByteArray pngOf(const QImage &picture);
