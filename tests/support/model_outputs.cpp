/*
 * Answers a request from the model's id, its JSON and, where there is one, an uploaded picture.
 * `outputsOf` tries text, sound, clip, tool and picture in that order, and the first kind that
 * fits wins. Small helpers read shape and length from fields whose names and forms differ by
 * model, others draw or compute the content and encode it. One seed goes down to pictures, tunes
 * and clips, with a counter added where several are made. Only clips need a temporary folder,
 * because ffmpeg works on files.
 */
#include "support/model_outputs.h"

#include "model/built_in_models.h"
#include "providers/result_files.h"
#include "support/language_model.h"
#include "support/media_files.h"

#include <QBuffer>
#include <QDataStream>
#include <QFile>
#include <QPainter>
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

// A shape that is left to the model is the one of the picture that it got.
static QSize sizeOf(const QJsonObject &input, int longerSide, const QImage &given)
{
    // Where "image_size" is a text or absent, both lookups give 0. The shape is then empty, which
    // lets the next source have its turn.
    QSize shape(input[u"image_size"][u"width"].toInt(), input[u"image_size"][u"height"].toInt());
    // "1024x768" and "16:9" both parse; a word without the sign gives 0 and leaves the shape
    // empty.
    const std::pair<QString, QChar> texts[] = {
        {input[u"image_size"].toString(), u'x'}, {input[u"aspect_ratio"].toString(), u':'}};
    for (const auto &[text, sign] : texts) {
        if (shape.isEmpty())
            shape = {text.section(sign, 0, 0).toInt(), text.section(sign, 1, 1).toInt()};
    }
    if (shape.isEmpty())
        shape = given.isNull() ? QSize(16, 9) : given.size();
    // Only the proportions of the shape count: 21:9 at a longer side of 480 becomes 480x205.
    // Clearing the last bit makes that 480x204, since the yuv420p of `flight` halves the colours
    // in both directions and needs even sides.
    const QSize size = shape.scaled(longerSide, longerSide, Qt::KeepAspectRatio);
    return {size.width() & ~1, size.height() & ~1};
}

// The longest length that any field names wins. With none, or with one that is no number, it is 5
// seconds; `longest` caps the result, so 30,000 ms under a cap of 20 gives 20 seconds.
static double secondsOf(const QJsonObject &input, double longest)
{
    double seconds = input[u"music_length_ms"].toDouble() / 1000;
    // A duration may be the number 8, "8" or "8s". Going through a variant turns each into a text,
    // and a word such as "auto" counts as 0.
    for (const char *field : {"duration", "duration_seconds", "seconds_total"})
        seconds = std::max(seconds, input[QLatin1String(field)].toVariant().toString().remove(u's').toDouble());
    for (const char *field : {"extend_seconds_before", "extend_seconds_after", "append_duration"}) {
        if (input.contains(QLatin1String(field)))
            seconds = std::max(seconds, input[QLatin1String(field)].toDouble() + 5); // and some of what was there
    }
    return std::min(seconds > 0 ? seconds : 5, longest);
}

// Samples per second. `minutesOf` in the queue provider counts its minutes from the size of these
// files, so the two rates must change together.
static constexpr int rate = 22'050;

// One channel of 16 bits.
static ModelOutput wavOf(const std::vector<double> &samples)
{
    QByteArray bytes;
    QDataStream wav(&bytes, QIODevice::WriteOnly);
    wav.setByteOrder(QDataStream::LittleEndian);
    const auto size = quint32(2 * samples.size());
    wav.writeRawData("RIFF", 4);
    // RIFF counts what follows this field: the samples and the remaining 36 of the header's 44
    // bytes.
    wav << size + 36;
    wav.writeRawData("WAVEfmt ", 8);
    // The type of each number decides its width in the header: a plain int writes 4 bytes, a
    // qint16 writes 2. `rate` must therefore stay a 32-bit int. In order: length of the format
    // block, PCM, one channel, samples per second, bytes per second, bytes per sample, bits.
    wav << 16 << qint16(1) << qint16(1) << rate << 2 * rate << qint16(2) << qint16(16);
    wav.writeRawData("data", 4);
    wav << size;
    // Samples must lie between -1 and 1 to fit. `tune` keeps to that: notes start at least about a
    // quarter of a second apart and die away, so even four at the full 0.4 add up to about 0.56.
    for (const double sample : samples)
        wav << qint16(sample * 32'767);
    return {bytes, "audio/wav"};
}

static ModelOutput silence(double seconds)
{
    return wavOf(std::vector<double>(std::size_t(seconds * rate)));
}

// Plucked notes of a scale in which nothing sounds wrong.
static ModelOutput tune(quint32 seed, double seconds)
{
    // Semitones above the lowest note, 262 Hz. Twelve of them double the pitch to 524 Hz.
    constexpr int steps[] = {0, 2, 4, 7, 9, 12, 14, 16};
    QRandomGenerator random(seed);
    std::vector<double> samples(std::size_t(seconds * rate));
    // The next note starts a quarter or half a second later, while each rings for up to a second.
    // Notes overlap, which is why samples are added to and not set.
    for (std::size_t start = 0; start < samples.size(); start += rate / 4 * (1 + random.bounded(2))) {
        const double pitch = 262 * std::exp2(steps[random.bounded(8)] / 12.0);
        const double volume = 0.15 + random.bounded(0.25);
        // The last notes are cut short so that nothing is written past the end.
        const std::size_t length = std::min<std::size_t>(rate, samples.size() - start);
        for (std::size_t i = 0; i < length; ++i) {
            const double time = double(i) / rate;
            // The volume rises within 5 ms and falls to nothing over the last 200 samples; an
            // abrupt start or end would click. In between, the exponential makes the note die away
            // like a plucked string.
            const double swell = std::min({1.0, time * 200, double(length - i) / 200}) * std::exp(-5 * time);
            samples[start + i] += volume * swell * std::sin(2 * std::numbers::pi * pitch * time);
        }
    }
    return wavOf(samples);
}

// Covers the whole size without distortion and cuts off what juts out, equally on both sides: a
// square picture for 160x90 is scaled to 160x160 and loses 35 rows above and below.
static QImage filling(const QImage &picture, QSize size)
{
    const QImage large = picture.scaled(size, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation);
    return large.copy({QPoint((large.width() - size.width()) / 2, (large.height() - size.height()) / 2), size});
}

static ModelOutput flight(quint32 seed, QSize size, double seconds, const QImage &given)
{
    const QTemporaryDir folder;
    const QString still = folder.filePath("still.bmp");
    const QSize large = size * 3; // so that it moves by less than whole points
    (given.isNull() ? landscape(seed, large) : filling(given, large)).save(still);
    QFile sound(folder.filePath("tune.wav"));
    if (sound.open(QIODevice::WriteOnly))
        sound.write(tune(seed, seconds).bytes);
    // Closing writes out what is still buffered; ffmpeg would otherwise read a sound that lacks
    // its end.
    sound.close();

    // One still becomes all the frames: 5 seconds are 120 of them, and the zoom grows by 1/600
    // with each, to about 1.2. The offsets keep the middle of the picture in place.
    const QString zoom = u"zoompan=z=1+on/600:x=(iw-iw/zoom)/2:y=(ih-ih/zoom)/2:d=%1:s=%2x%3:fps=24,format=yuv420p"_s
                             .arg(std::lround(seconds * 24))
                             .arg(size.width())
                             .arg(size.height());
    QFile clip(folder.filePath("clip.mp4"));
    runFfmpeg({"-i", still, "-i", sound.fileName(), "-vf", zoom, "-preset", "ultrafast", clip.fileName()});
    // The bytes are read before the folder goes away with this scope. A clip that can't be opened
    // gives empty bytes.
    return {clip.open(QIODevice::ReadOnly) ? clip.readAll() : QByteArray(), "video/mp4"};
}

// What a model for sounds gives back: one sound, several to choose from, named parts, or a clip with the sound in it or beside
// it.
static QList<ModelOutput> soundsOf(const FalModel &model, const QJsonObject &input, quint32 seed)
{
    const BuiltInModels &known = builtIn();
    const double seconds = secondsOf(input, 130);
    if (model == known.clipFoley || model == known.clipMMAudio)
        return {flight(seed, {480, 270}, seconds, {})};

    // Without names there are as many unlabelled sounds as "num_samples" asks for, and at least
    // one even for 0. The models below replace this list with their fixed names.
    QStringList labels(std::max(input[u"num_samples"].toInt(1), 1), QString());
    if (model == known.splitParts)
        labels = {"vocals", "drums", "bass", "guitar", "piano", "other"};
    else if (model == known.pullOut)
        labels = {"target", "residual"};
    else if (model == known.cassetteEffect)
        labels = {"audio_file"};
    else if (model == known.clipKling)
        labels = {"audio"};
    QList<ModelOutput> sounds;
    for (const QString &label : labels) {
        // Each sound takes the next seed, so that several to choose from differ. The piano part
        // holds only zeros.
        ModelOutput sound = label == u"piano" ? silence(seconds) : tune(seed + quint32(sounds.size()), seconds);
        sound.label = label;
        sounds.append(sound);
    }
    if (model == known.clipKling) {
        // `flight` makes its tune from the same seed and length as the first sound, so the clip
        // carries the tune that is also given beside it.
        sounds.append(flight(seed, {480, 270}, seconds, {}));
        sounds.last().label = "video";
    }
    return sounds;
}

QList<ModelOutput> plainPictures(const QString &, const QJsonObject &input)
{
    QList<ModelOutput> outputs;
    for (int i = 0; i < input[u"num_images"].toInt(1); ++i) {
        QImage image(64, 48, QImage::Format_RGB32);
        // Hues a quarter turn apart tell the first four pictures from each other.
        image.fill(QColor::fromHsv(i * 90, 200, 200));
        outputs.append(pngOf(image));
    }
    return outputs;
}

// What every cut-out finds: something round in the middle.
static QImage maskFor(const QImage &picture)
{
    // Grey values serve both uses: as a visible mask and, in `setAlphaChannel`, directly as
    // opacity. The smoothed edge thus becomes partly transparent.
    QImage mask(picture.size(), QImage::Format_Grayscale8);
    mask.fill(Qt::black);
    QPainter painter(&mask);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(Qt::white);
    painter.drawEllipse(
        QRectF(mask.rect()).adjusted(mask.width() * 0.2, mask.height() * 0.1, mask.width() * -0.2, mask.height() * -0.1));
    return mask;
}

// Lays the other picture half transparent over a copy. It is drawn unscaled from the upper left
// corner, so callers hand over two pictures of equal size.
static QImage mixed(QImage picture, const QImage &other)
{
    QPainter painter(&picture);
    painter.setOpacity(0.5);
    painter.drawImage(0, 0, other);
    return picture;
}

// What the tools make of a picture; none for other models.
static std::optional<QList<ModelOutput>> toolOutputs(const QString &model, const QJsonObject &input, const QImage &given)
{
    if (given.isNull())
        return std::nullopt;
    // The field alone makes a model an enlarger, whatever its id: a factor of 2 turns 64x48 into
    // 128x96.
    if (const double factor = input[u"upscale_factor"].toDouble(); factor > 0)
        return QList{pngOf(given.scaled(given.size() * factor, Qt::IgnoreAspectRatio, Qt::SmoothTransformation))};
    const QImage mask = maskFor(given);
    if (model == u"fal-ai/birefnet/v2" || model == u"fal-ai/bria/background/remove") {
        QImage cut = given.convertToFormat(QImage::Format_ARGB32);
        cut.setAlphaChannel(mask);
        return QList{pngOf(cut)};
    }
    if (model != u"fal-ai/sam-3/image")
        return std::nullopt;
    // An empty list says that the tool ran and found nothing. `nullopt` would make `outputsOf` go
    // on and paint a landscape.
    if (input[u"prompt"].toString().contains(u"nothing"))
        return QList<ModelOutput>();
    ModelOutput found = pngOf(mask);
    found.label = maskLabel;
    return QList{pngOf(mixed(given.convertToFormat(QImage::Format_RGB32), mask)), found}; // a preview, which hides nothing
}

static QList<ModelOutput> outputsOf(const QString &model, const QJsonObject &input, const QImage &given)
{
    if (model.startsWith(u"openrouter/"))
        return {ModelOutput::answer(languageModelAnswer(input))};
    // Without a whole number as seed each request gets a random one, so only requests that name a
    // seed can be repeated.
    const auto seed = quint32(input[u"seed"].toInteger(QRandomGenerator::global()->generate()));
    const QList<FalModel> &known = builtIn().all;
    const auto built = std::ranges::find(known, model, &FalModel::id);

    QList<ModelOutput> outputs;
    if (built != known.end() && built->output == MediaType::audio) {
        outputs = soundsOf(*built, input, seed);
    } else if (model.contains(u"video") || input.contains(u"duration")) {
        // Sounds had to be sorted out before this, because they may have a "duration" too, and
        // that field alone is enough for a clip here.
        outputs.append(flight(seed, sizeOf(input, 480, given), secondsOf(input, 20), given));
    } else if (const auto made = toolOutputs(model, input, given)) {
        outputs = *made;
    } else {
        const QSize size = sizeOf(input, given.isNull() ? 768 : 1024, given);
        // A picture with marks drawn on it would show them through.
        const bool anew = given.isNull() || input[u"prompt"].toString().contains(u"numbered boxes");
        for (int i = 0; i < input[u"num_images"].toInt(1); ++i) {
            const QImage made = landscape(seed + i, size);
            // The given picture is first cut to the new size, as `mixed` needs, and RGB32 drops
            // its transparency. The landscape over it shows that something has changed.
            outputs.append(pngOf(anew ? made : mixed(filling(given, size).convertToFormat(QImage::Format_RGB32), made)));
        }
    }
    return outputs;
}

QList<ModelOutput> pleasantOutputs(const QString &model, const QJsonObject &input)
{
    return outputsOf(model, input, {});
}

std::function<QList<ModelOutput>(const QString &, const QJsonObject &)> pleasantOutputsOf(
    std::function<QByteArray(const QString &address)> uploaded)
{
    return [uploaded = std::move(uploaded)](const QString &model, const QJsonObject &input) {
        // The first of several pictures stands for all. If neither field is there, or the bytes
        // are no picture, the image is null and the answer is the one that `pleasantOutputs`
        // gives.
        const QString address = input[u"image_url"].toString(input[u"image_urls"][0].toString());
        return outputsOf(model, input, QImage::fromData(uploaded(address)));
    };
}
