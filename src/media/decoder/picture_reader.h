#pragma once

#include <QImage>

#include <optional>

class ForeignFile;

// These functions read picture files of any origin: PNG, JPEG, WebP, HEIC, AVIF, TIFF, GIF and BMP. Of an animation, or of
// several pages, they read the first picture.

struct PictureInfo {
    QSize size; // upright
    bool hasAlpha = false;
    bool shrinks = false; // it takes less time to decode at a smaller size
};

// Reads a picture's header. Returns none when the file is no picture, and throws PeloraError when it is damaged.
std::optional<PictureInfo> pictureInfo(const QString &path);
// Whether a file is a picture, and neither an animation nor several pages.
bool isSinglePicture(const QString &path);

// What cameras and programs say of a picture, as it stands in the file; empty where they say nothing.
struct PictureBlocks {
    QByteArray exif;
    QByteArray iptc;
};
PictureBlocks pictureBlocks(const ForeignFile &file);

enum class PictureColors { Srgb, OwnProfile };

// Reads a picture upright, scaled down until neither side is longer than `longestSide`. The result is null when the file is no
// picture, a damaged one, or one of more pixels than time and memory should be spent on. With a part, in pixels of the upright
// picture, it reads only that.
QImage readPicture(const QString &path, int longestSide, PictureColors colors = PictureColors::Srgb, const QRect &part = {});
// The same, but null for a file that ends too soon. The function above leaves blank what is missing, as this does of a JPEG.
QImage readWholePicture(const QString &path, int longestSide, PictureColors colors);
