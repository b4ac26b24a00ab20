#pragma once

#include <QImage>
#include <QSize>
#include <QString>

#include <string>

// Small pictures, clips and sounds, made on the spot. The name's extension chooses the format; the path is returned.

struct PictureLook {
    QSize size{64, 48};
    int orientation = 1;     // of a JPEG: the number that cameras write
    bool seeThrough = false; // in its middle
    int bits = 8;            // or 16, of a PNG or TIFF
    bool cmyk = false;       // of a JPEG or TIFF, for printing
};
// The quarters are red (upper left), green, blue (lower left) and white, as stored.
QString makePicture(const QString &path, const PictureLook &look = {});

// Hills before a sky, with a sun: each seed gives other colours and shapes.
QImage landscape(quint32 seed, QSize size);

// What these quarters show, read like a page, as "rgbw"; "?" for other colours.
std::string quartersOf(const QImage &picture);

struct ClipLook {
    QSize size{64, 48}; // as stored
    double seconds = 1;
    int framesPerSecond = 10;
    bool sound = true;
    int turned = 0; // degrees clockwise, by a flag in the file
};
// The same quarters; frame by frame a black bar moves to the right.
QString makeClip(const QString &path, const ClipLook &look = {});

struct SoundLook {
    double seconds = 1;
    double volume = 0.5; // of a sine
    int rate = 44'100;
    int channels = 1;
    bool cover = false; // a picture in the file
};
QString makeSound(const QString &path, const SoundLook &look = {});

// Any other file that the ffmpeg command can make.
void runFfmpeg(const QStringList &arguments);
