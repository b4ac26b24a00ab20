/*
 * Puts into a few words what a list tells of a sound: its kind, where it comes from and its
 * length. The kind follows from the model that made the sound, unless isMusic() has already
 * settled it. A sound of no known kind is still called "Audio" or "Sound", so the list of details
 * is never empty.
 */
#include "audio/sound_details.h"

#include "providers/fal_catalog.h"
#include "store/sound_lookups.h"

#include <cmath>

QString title(AudioKind kind)
{
    // Indexed by the value of AudioKind, so the titles must keep the order of its enumerators.
    static constexpr auto titles = std::to_array<const char *>({"Voice", "Music", "Sound Effect"});
    return QString::fromLatin1(titles[std::size_t(kind)]);
}

std::optional<AudioKind> kindOfModel(const Tables &tables, const Asset &sound)
{
    const Generation *made = tables.generationIndex.first(untrimmed(tables, sound).id);
    return made ? audioKindOf(made->model) : std::nullopt;
}

std::optional<AudioKind> kindOf(const Tables &tables, const Asset &sound)
{
    return isMusic(tables, sound) ? AudioKind::music : kindOfModel(tables, sound);
}

static QString lengthText(double seconds)
{
    // Short lengths are rounded, so 42.4 gives "42 s"; from a minute on the fraction is dropped,
    // so 65.9 gives "1:05".
    if (seconds < 60)
        return u"%1 s"_s.arg(std::nearbyint(seconds), 0, 'f', 0);
    // The cap keeps huge lengths within what a qint64 can hold.
    const auto whole = qint64(std::min(seconds, 1e15));
    return u"%1:%2"_s.arg(whole / 60).arg(whole % 60, 2, 10, QLatin1Char('0'));
}

QStringList soundDetails(const Tables &tables, const FalCatalog &catalog, const Asset &sound, std::optional<double> length)
{
    const Generation *made = tables.generationIndex.first(sound.id);
    QStringList parts;
    if (const std::optional<AudioKind> kind = kindOf(tables, sound))
        parts.append(title(*kind));
    else
        parts.append(made ? u"Audio"_s : u"Sound"_s);
    if (!made && sound.sourceTypeRaw == rawText(AssetSourceType::imported))
        parts.append(u"Imported"_s);
    else if (made && !made->isImported())
        parts.append(catalog.displayName(made->model));
    if (length && std::isfinite(*length))
        parts.append(lengthText(*length));
    return parts;
}
