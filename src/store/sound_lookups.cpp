#include "store/sound_lookups.h"

#include "model/audio_kind.h"
#include "model/built_in_models.h"
#include "providers/fal_catalog.h"
#include "store/clip_lookups.h"

#include <QRegularExpression>

#include <algorithm>

static bool isPartTool(const QString &modelID)
{
    return modelID == builtIn().splitParts.id || modelID == builtIn().pullOut.id;
}

static bool isExtendModel(const QString &modelID)
{
    return std::ranges::find(builtIn().extendModels, modelID, &FalModel::id) != builtIn().extendModels.end();
}

static const Asset *parent(const Tables &tables, const Asset &asset, RelationshipType type)
{
    const QList<QUuid> ids = parents(tables, asset.id, type);
    return ids.isEmpty() ? nullptr : tables.assets.record(ids.first());
}

// The record of the job that separated this part from another sound; null for every other item.
static const Generation *separation(const Tables &tables, const Asset &asset)
{
    if (asset.type() != MediaType::audio)
        return nullptr;
    const Generation *generation = tables.generationIndex.first(asset.id);
    return generation && isPartTool(generation->model) ? generation : nullptr;
}

static QString stem(const Asset &asset)
{
    const QString name = asset.filename();
    const qsizetype dot = name.lastIndexOf(u'.');
    return dot > 0 ? name.left(dot) : name;
}

// A part's file is called "song-Everything-Else-002.m4a".
static QString partName(const Asset &part, const Asset *source)
{
    static const QRegularExpression number(u"-[0-9]{3}$"_s);
    QString name = stem(part);
    if (source && name.startsWith(stem(*source) + u'-'))
        name.remove(0, stem(*source).size() + 1);
    return name.remove(number).replace(u'-', u' ');
}

QString SoundPartRun::name(const Asset &part) const
{
    return partName(part, source);
}

static SoundPartRun partRun(const Tables &tables, const Generation &made, const Asset *source, const FalCatalog &catalog)
{
    SoundPartRun run{made.jobID, catalog.model(made.model).value_or(builtIn().splitParts), source, made.createdAt, {}};
    for (const Generation *generation : tables.jobGenerations.of(made.jobID)) {
        if (const Asset *part = tables.assets.record(generation->assetID); isLive(part))
            run.parts.append(part);
    }
    std::ranges::sort(run.parts, [](const Asset *a, const Asset *b) {
        return a->createdAt != b->createdAt ? a->createdAt < b->createdAt : a->filename() < b->filename();
    });
    return run;
}

QList<SoundPartRun> partRuns(const Tables &tables, const Asset &asset, const FalCatalog &catalog)
{
    if (asset.type() != MediaType::audio)
        return {};
    if (const Generation *made = separation(tables, asset))
        return {partRun(tables, *made, parent(tables, asset, RelationshipType::editedFrom), catalog)};
    QList<SoundPartRun> runs;
    QSet<QUuid> jobs;
    for (const QUuid &id : children(tables, asset.id, RelationshipType::editedFrom)) {
        const Asset *part = tables.assets.record(id);
        const Generation *made = part ? separation(tables, *part) : nullptr;
        if (!made || jobs.contains(made->jobID))
            continue;
        jobs.insert(made->jobID);
        runs.append(partRun(tables, *made, &asset, catalog));
    }
    runs.removeIf([](const SoundPartRun &run) { return run.parts.isEmpty(); });
    std::ranges::stable_sort(runs, std::greater(), &SoundPartRun::date);
    return runs;
}

QString partTitle(const Tables &tables, const Asset &asset)
{
    if (!separation(tables, asset))
        return {};
    const Asset *source = parent(tables, asset, RelationshipType::editedFrom);
    const QString name = partName(asset, source);
    if (!source)
        return name;
    const Generation *made = tables.generationIndex.first(source->id);
    const QString prompt = made ? made->prompt.trimmed() : QString();
    return name + u" · "_s + (prompt.isEmpty() ? stem(*source) : prompt);
}

const Asset &untrimmed(const Tables &tables, const Asset &sound)
{
    const Asset *found = &sound;
    for (int moves = 0; moves < 16 && !tables.generationIndex.first(found->id); ++moves) {
        const Asset *whole = parent(tables, *found, RelationshipType::trimmedFrom);
        if (!whole)
            break;
        found = whole;
    }
    return *found;
}

bool isMusic(const Tables &tables, const Asset &sound)
{
    const Asset *looked = &sound;
    for (int sounds = 0; sounds < 8 && looked; ++sounds) {
        const Asset &whole = untrimmed(tables, *looked);
        const Generation *made = tables.generationIndex.first(whole.id);
        if (!made)
            return false;
        if (audioKindOf(made->model) == AudioKind::music || made->model.startsWith(QLatin1String("sonilo/")))
            return true;
        if (!isExtendModel(made->model))
            return false;
        looked = parent(tables, whole, RelationshipType::editedFrom);
    }
    return false;
}
