#include "support/model_outputs.h"

#include "model/built_in_models.h"
#include "support/language_model.h"
#include "support/media_files.h"

#include <QBuffer>
#include <QDataStream>
#include <QFile>
#include <QRandomGenerator>
#include <QTemporaryDir>

#include <cmath>
#include <numbers>

static ModelOutput pngOf(const QImage &image)
{
    QBuffer buffer;
    image.save(&buffer, "PNG");
    return {buffer.data(), "image/png"};
}

static QSize sizeOf(const QJsonObject &input, int longerSide)
{
    QSize shape(input[u"image_size"][u"width"].toInt(), input[u"image_size"][u"height"].toInt());
    if (shape.isEmpty()) {
        const QString ratio = input[u"aspect_ratio"].toString();
        shape = {ratio.section(u':', 0, 0).toInt(), ratio.section(u':', 1, 1).toInt()};
    }
    const QSize size = (shape.isEmpty() ? QSize(16, 9) : shape).scaled(longerSide, longerSide, Qt::KeepAspectRatio);
    return {size.width() & ~1, size.height() & ~1};
}

static double secondsOf(const QJsonObject &input, double longest)
{
    double seconds = input[u"music_length_ms"].toDouble() / 1000;
    for (const char *field : {"duration", "duration_seconds", "seconds_total"})
        seconds = std::max(seconds, input[QLatin1String(field)].toVariant().toString().remove(u's').toDouble());
    return std::min(seconds > 0 ? seconds : 5, longest);
}

// Plucked notes of a scale in which nothing sounds wrong, as WAV.
static ModelOutput tune(quint32 seed, double seconds)
{
    constexpr int rate = 22'050;
    constexpr int steps[] = {0, 2, 4, 7, 9, 12, 14, 16};
    QRandomGenerator random(seed);
    std::vector<double> samples(std::size_t(seconds * rate));
    for (std::size_t start = 0; start < samples.size(); start += rate / 4 * (1 + random.bounded(2))) {
        const double pitch = 262 * std::exp2(steps[random.bounded(8)] / 12.0);
        const double volume = 0.15 + random.bounded(0.25);
        const std::size_t length = std::min<std::size_t>(rate, samples.size() - start);
        for (std::size_t i = 0; i < length; ++i) {
            const double time = double(i) / rate;
            const double swell = std::min({1.0, time * 200, double(length - i) / 200}) * std::exp(-5 * time);
            samples[start + i] += volume * swell * std::sin(2 * std::numbers::pi * pitch * time);
        }
    }

    QByteArray bytes;
    QDataStream wav(&bytes, QIODevice::WriteOnly);
    wav.setByteOrder(QDataStream::LittleEndian);
    const auto size = quint32(2 * samples.size());
    wav.writeRawData("RIFF", 4);
    wav << size + 36;
    wav.writeRawData("WAVEfmt ", 8);
    wav << 16 << qint16(1) << qint16(1) << rate << 2 * rate << qint16(2) << qint16(16); // one channel of 16 bits
    wav.writeRawData("data", 4);
    wav << size;
    for (const double sample : samples)
        wav << qint16(sample * 32'767);
    return {bytes, "audio/wav"};
}

static ModelOutput flight(quint32 seed, QSize size, double seconds)
{
    const QTemporaryDir folder;
    const QString still = folder.filePath("still.bmp");
    landscape(seed, size * 3).save(still); // larger, so that it moves by less than whole points
    QFile sound(folder.filePath("tune.wav"));
    if (sound.open(QIODevice::WriteOnly))
        sound.write(tune(seed, seconds).bytes);
    sound.close();

    const QString zoom = u"zoompan=z=1+on/600:x=(iw-iw/zoom)/2:y=(ih-ih/zoom)/2:d=%1:s=%2x%3:fps=24,format=yuv420p"_s
                             .arg(std::lround(seconds * 24))
                             .arg(size.width())
                             .arg(size.height());
    QFile clip(folder.filePath("clip.mp4"));
    runFfmpeg({"-i", still, "-i", sound.fileName(), "-vf", zoom, "-preset", "ultrafast", clip.fileName()});
    return {clip.open(QIODevice::ReadOnly) ? clip.readAll() : QByteArray(), "video/mp4"};
}

QList<ModelOutput> plainPictures(const QString &, const QJsonObject &input)
{
    QList<ModelOutput> outputs;
    for (int i = 0; i < input[u"num_images"].toInt(1); ++i) {
        QImage image(64, 48, QImage::Format_RGB32);
        image.fill(QColor::fromHsv(i * 90, 200, 200));
        outputs.append(pngOf(image));
    }
    return outputs;
}

QList<ModelOutput> pleasantOutputs(const QString &model, const QJsonObject &input)
{
    if (model.startsWith(u"openrouter/"))
        return {ModelOutput::answer(languageModelAnswer(input))};
    const auto seed = quint32(input[u"seed"].toInteger(QRandomGenerator::global()->generate()));
    const BuiltInModels &known = builtIn();
    const bool makesSound = std::any_of(known.all.begin(), known.all.end(),
        [&](const FalModel &each) { return each.id == model && each.output == MediaType::audio; });

    QList<ModelOutput> outputs;
    if (makesSound) {
        const QStringList labels = model == known.splitParts.id ? QStringList{"vocals", "drums", "bass", "other"}
            : model == known.pullOut.id                         ? QStringList{"target", "residual"}
                                                                : QStringList(input[u"num_samples"].toInt(1), QString());
        for (const QString &label : labels) {
            outputs.append(tune(seed + quint32(outputs.size()), secondsOf(input, 30)));
            outputs.last().label = label;
        }
    } else if (model.contains(u"video") || input.contains(u"duration")) {
        outputs.append(flight(seed, sizeOf(input, 480), secondsOf(input, 5)));
    } else {
        for (int i = 0; i < input[u"num_images"].toInt(1); ++i)
            outputs.append(pngOf(landscape(seed + i, sizeOf(input, 768))));
    }
    return outputs;
}
