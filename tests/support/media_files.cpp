#include "support/media_files.h"

#include <QBuffer>
#include <QFile>
#include <QFileInfo>
#include <QPainter>
#include <QPainterPath>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QtEndian>

#include <cmath>

namespace {

QStringList words(const char *text)
{
    return QString::fromLatin1(text).split(u' ');
}

void run(const QString &program, const QStringList &arguments)
{
    QProcess process;
    process.start(program, arguments);
    if (!process.waitForFinished(-1) || process.exitCode() != 0)
        qFatal("%s failed: %s\n%s", qPrintable(program + u' ' + arguments.join(u' ')), qPrintable(process.errorString()),
            process.readAllStandardError().constData());
}

QImage quarters(const PictureLook &look)
{
    QImage image(look.size, look.seeThrough ? QImage::Format_ARGB32 : QImage::Format_RGB32);
    image.fill(Qt::white);
    const int w = look.size.width() / 2;
    const int h = look.size.height() / 2;
    QPainter painter(&image);
    painter.fillRect(0, 0, w, h, Qt::red);
    painter.fillRect(w, 0, look.size.width() - w, h, Qt::green);
    painter.fillRect(0, h, w, look.size.height() - h, Qt::blue);
    if (look.seeThrough) {
        painter.setCompositionMode(QPainter::CompositionMode_Clear);
        painter.fillRect(w / 2, h / 2, w, h, Qt::transparent);
    }
    return image;
}

QByteArray withOrientation(const QByteArray &jpeg, int orientation)
{
    // A block of camera data with that one field, right behind the start mark.
    QByteArray block = QByteArray::fromHex("ffe10022457869660000"
                                           "4d4d002a00000008"
                                           "0001"
                                           "011200030000000100000000"
                                           "00000000");
    block[29] = char(orientation);
    return jpeg.left(2) + block + jpeg.mid(2);
}

// The head of a clip's first track says how to turn it. The ffmpeg command sets that in each version otherwise.
QByteArray withTurn(QByteArray clip, int degrees)
{
    const QTransform turn = QTransform().rotate(degrees);
    char *matrix = clip.data() + clip.indexOf("tkhd", clip.indexOf("moov")) + 44;
    for (const auto &[place, factor] : {std::pair(0, turn.m11()), {1, turn.m12()}, {3, turn.m21()}, {4, turn.m22()}})
        qToBigEndian(qint32(factor * 65536), matrix + 4 * place);
    return clip;
}

} // namespace

void runFfmpeg(const QStringList &arguments)
{
    run(u"ffmpeg"_s, words("-nostdin -v error -y") + arguments);
}

QString makePicture(const QString &path, const PictureLook &look)
{
    QImage image = quarters(look);
    if (look.bits == 16)
        image.convertTo(look.seeThrough ? QImage::Format_RGBA64 : QImage::Format_RGBX64);
    const QString format = QFileInfo(path).suffix().toLower();
    if (format == u"jpg" && !look.cmyk) {
        QBuffer buffer;
        buffer.open(QIODevice::WriteOnly);
        image.save(&buffer, "JPEG", 95);
        QFile file(path);
        if (!file.open(QIODevice::WriteOnly) || file.write(withOrientation(buffer.data(), look.orientation)) < 0)
            qFatal("%s: %s", qPrintable(path), qPrintable(file.errorString()));
    } else if (format == u"png" || format == u"bmp") {
        if (!image.save(path))
            qFatal("%s can't be written", qPrintable(path));
    } else {
        const QTemporaryDir folder;
        const QString png = folder.filePath(u"picture.png"_s);
        image.save(png);
        run(u"vips"_s, look.cmyk ? words("colourspace") << png << path << words("cmyk") : words("copy") << png << path);
    }
    return path;
}

QImage photo(QSize size)
{
    QImage image(size / 2, QImage::Format_RGB32);
    quint32 noise = 1;
    for (int y = 0; y < image.height(); ++y) {
        auto *row = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            noise = noise * 1664525 + 1013904223;
            const int shade = int(110 + 50 * std::sin(x / 37.) + 50 * std::cos(y / 23. + x / 91.)) + int(noise >> 28);
            row[x] = qRgb(shade, 255 - shade, (shade + y / 8) & 255);
        }
    }
    return image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage landscape(quint32 seed, QSize size)
{
    QRandomGenerator random(seed);
    const int hue = random.bounded(360);
    const auto colour = [&](int turn, int saturation, int value) {
        return QColor::fromHsv((hue + turn) % 360, saturation, value);
    };
    QImage image(size, QImage::Format_RGB32);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);

    QLinearGradient sky(0, 0, 0, size.height());
    sky.setColorAt(0, colour(0, 150, 90 + random.bounded(90)));
    sky.setColorAt(0.7, colour(40, 90, 240));
    painter.fillRect(image.rect(), sky);
    const double sun = size.height() * (0.08 + random.generateDouble() * 0.08);
    painter.setBrush(colour(60, 40, 255));
    painter.drawEllipse(
        QPointF(size.width() * (0.2 + random.generateDouble() * 0.6), size.height() * (0.2 + random.generateDouble() * 0.25)),
        sun, sun);

    constexpr int ranges = 5;
    for (int range = 0; range < ranges; ++range) {
        const double top = size.height() * (0.45 + 0.11 * range);
        const double phase = random.generateDouble() * 6.3;
        const double waves = 0.6 + random.generateDouble() * 1.6;
        QPainterPath hill(QPointF(0, size.height()));
        for (int x = 0; x <= size.width(); x += 4) {
            const double at = x * waves * 6.3 / size.width() + phase;
            hill.lineTo(x, top + size.height() * 0.05 * (std::sin(at) + 0.4 * std::sin(2.7 * at)));
        }
        hill.lineTo(size.width(), size.height());
        painter.setBrush(colour(12 * range, 90 + 25 * range, 190 - 34 * range));
        painter.drawPath(hill);
    }
    return image;
}

std::string quartersOf(const QImage &picture)
{
    std::string found;
    for (const QPoint part : {QPoint(1, 1), QPoint(7, 1), QPoint(1, 7), QPoint(7, 7)}) {
        const QColor color = picture.pixelColor(picture.width() * part.x() / 8, picture.height() * part.y() / 8);
        constexpr int strong = 170;
        const int look = (color.red() > strong) * 4 + (color.green() > strong) * 2 + (color.blue() > strong);
        found += "?bg?r??w"[look];
    }
    return found;
}

QString makeClip(const QString &path, const ClipLook &look)
{
    const QTemporaryDir folder;
    const QString still = makePicture(folder.filePath(u"still.png"_s), {.size = look.size});
    QStringList arguments = words("-loop 1 -framerate") << QString::number(look.framesPerSecond) << words("-i") << still;
    if (look.sound)
        arguments << words("-f lavfi -i sine=r=44100");
    // Pictures with half as many colours as points need even sides.
    const bool even = look.size.width() % 2 == 0 && look.size.height() % 2 == 0;
    const QString bar = u"color=black:s=2x%1:r=%2[bar];[0][bar]overlay=x=2*n:format=rgb,format=%3"_s.arg(look.size.height())
                            .arg(look.framesPerSecond)
                            .arg(even ? u"yuv420p"_s : u"yuv444p"_s);
    arguments << words("-filter_complex") << bar << words("-t") << QString::number(look.seconds);
    runFfmpeg(arguments << path);
    if (look.turned) {
        QFile file(path);
        file.open(QIODevice::ReadWrite);
        const QByteArray clip = withTurn(file.readAll(), look.turned);
        file.seek(0);
        file.write(clip);
    }
    return path;
}

QString makeSound(const QString &path, const SoundLook &look)
{
    const QTemporaryDir folder;
    // The source itself has an eighth of full volume.
    const QString sine = u"sine=r=%1:d=%2,volume=%3:precision=float"_s;
    QStringList arguments = words("-f lavfi -i") << sine.arg(look.rate).arg(look.seconds).arg(look.volume * 8);
    if (look.cover)
        arguments << words("-i") << makePicture(folder.filePath(u"cover.png"_s))
                  << words("-map 0 -map 1 -c:v mjpeg -disposition:v attached_pic");
    runFfmpeg(arguments << words("-ac") << QString::number(look.channels) << path);
    return path;
}
