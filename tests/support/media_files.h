#pragma once

#include <QImage>
#include <QSize>
#include <QString>

#include <string>

// Small pictures, clips and sounds, made on the spot. The name's extension chooses the format; the path is returned.

struct PictureLook {
    QSize size{64, 48};
    int orientation = 1;     // the number that cameras write into a JPEG
    bool seeThrough = false; // the middle of the picture is transparent
    int bits = 8;            // a PNG or TIFF may have 16 bits
    bool cmyk = false;       // a JPEG or TIFF has the colours for printing
};
// The quarters are red (upper left), green, blue (lower left) and white, as stored.
QString makePicture(const QString &path, const PictureLook &look = {});

// Hills before a sky, with a sun: each seed gives other colours and shapes.
QImage landscape(quint32 seed, QSize size);

// As soft, and as noisy, as a photo.
QImage photo(QSize size);

// What these quarters show, read like a page, as "rgbw"; "?" for other colours.
std::string quartersOf(const QImage &picture);

struct ClipLook {
    QSize size{64, 48}; // the size of the frames as they are stored
    double seconds = 1;
    int framesPerSecond = 10;
    bool sound = true;
    int turned = 0; // degrees clockwise, by a flag in the file
};
// A clip shows the same quarters as a picture; frame by frame a black bar moves to the right.
QString makeClip(const QString &path, const ClipLook &look = {});

struct SoundLook {
    double seconds = 1;
    double volume = 0.5; // the amplitude of the sine
    int rate = 44'100;
    int channels = 1;
    bool cover = false; // the file also holds a picture
};
QString makeSound(const QString &path, const SoundLook &look = {});

// Any other file that the ffmpeg command can make.
void runFfmpeg(const QStringList &arguments);
