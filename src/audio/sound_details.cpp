#include "audio/sound_details.h"

#include "base/date.h"
#include "providers/fal_catalog.h"
#include "store/sound_lookups.h"

#include <cmath>

QString title(AudioKind kind)
{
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

QString soundName(const Tables &tables, const Asset &sound)
{
    if (const QString part = partTitle(tables, sound); !part.isEmpty())
        return part;
    const Generation *made = tables.generationIndex.first(sound.id);
    const QString prompt = made ? made->prompt.trimmed() : QString();
    return prompt.isEmpty() ? sound.filename() : prompt;
}

static QString lengthText(double seconds)
{
    if (seconds < 60)
        return u"%1 s"_s.arg(std::nearbyint(seconds), 0, 'f', 0);
    const auto whole = qint64(std::min(seconds, 1e15));
    return u"%1:%2"_s.arg(whole / 60).arg(whole % 60, 2, 10, QLatin1Char('0'));
}

// "Mar 14". Formatting a date takes longer than all the rest, and many sounds are of the same few days.
static QString dayText(Date date)
{
    static QHash<QDate, QString> texts;
    QString &text = texts[date.toDateTime().toLocalTime().date()];
    if (text.isEmpty())
        text = dateText(date, u"MMMd"_s);
    return text;
}

static const QString separator = u" · "_s;

QString soundDetail(const Tables &tables, const FalCatalog &catalog, const Asset &sound, std::optional<double> length)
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
    parts.append(dayText(sound.createdAt));
    return parts.join(separator);
}

QString withPlace(const Tables &tables, const Asset &sound, QString detail)
{
    const Project *project = tables.projects.record(sound.projectID.value_or(QUuid()));
    return detail.insert(detail.lastIndexOf(separator), separator + (project ? project->name : u"Inbox"_s));
}
