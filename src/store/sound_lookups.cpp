/*
 * Answers questions about a sound by walking its lineage in the library's tables and looking at
 * the model in each generation record. Separated parts are recognised by their model, grouped by
 * job, and named from their files, where partStem() put the name. The other questions first go
 * back from a cut to the whole sound, and some go on from a lengthened sound to the one it began
 * with, since the model that lengthened it doesn't tell what the sound is. Each walk has a fixed
 * number of steps, so a lineage that loops can't hang it. Nothing here changes the library.
 */
#include "store/sound_lookups.h"

#include "base/text.h"
#include "model/audio_kind.h"
#include "model/built_in_models.h"
#include "model/request.h"
#include "providers/fal_catalog.h"
#include "store/clip_lookups.h"
#include "store/lookups.h"
#include "workspace/workspace_files.h"

#include <QRegularExpression>

#include <algorithm>

static bool lists(const QList<FalModel> &models, const QString &modelID)
{
    return std::ranges::find(models, modelID, &FalModel::id) != models.end();
}

static bool isPartTool(const QString &modelID)
{
    return modelID == builtIn().splitParts.id || modelID == builtIn().pullOut.id;
}

static bool isExtendModel(const QString &modelID)
{
    return lists(builtIn().extendModels, modelID);
}

// Takes the first parent of this type and doesn't ask whether it is in the Trash. Null when there
// is none or its record is gone, which callers have to expect.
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
    // A dot at the very start doesn't count, so a name like ".m4a" stays whole; "a.b.m4a" gives
    // "a.b".
    const qsizetype dot = name.lastIndexOf(u'.');
    return dot > 0 ? name.left(dot) : name;
}

// A long name of the sound gives way to that of the part.
static QString stemWithEnd(const Asset &source, const QString &end)
{
    return WorkspaceFiles::safeName(stem(source), end);
}

QString partStem(const Asset &source, const QString &part)
{
    constexpr qsizetype mostCharacters = 40;
    constexpr qsizetype mostBytes = 100; // the sound's name needs some, too
    QString end = WorkspaceFiles::safeName(part);
    // Both limits have to hold. Forty characters of three bytes each are 120 bytes, so the end is
    // cut one character at a time until 33 are left, which are 99 bytes.
    for (qsizetype count = mostCharacters; end.size() > mostCharacters || end.toUtf8().size() > mostBytes; --count)
        end = firstCharacters(end, count);
    return stemWithEnd(source, u'-' + end);
}

// A part's file is called "song-Everything-Else-002.m4a". Of a long name of the song, it has only the beginning.
static QString partName(const Asset &part, const Asset *source)
{
    static const QRegularExpression number(u"-[0-9]{3}$"_s);
    const QString name = stem(part).remove(number);
    // Tries each hyphen from the right and builds the name again as partStem() would; the shortest
    // end that gives the same name is the part's. For "song-Everything-Else", "-Else" gives
    // "song-Else", which differs, and "-Everything-Else" fits. This finds the part even where the
    // song's name was shortened, but depends on stemWithEnd() shortening as it did when the file
    // was named. Without a source or a match, the whole name is used.
    for (qsizetype dash = name.size(); source && (dash = name.lastIndexOf(u'-', dash - 1)) > 0;) {
        if (stemWithEnd(*source, name.mid(dash)) == name)
            return name.mid(dash + 1).replace(u'-', u' ');
    }
    return QString(name).replace(u'-', u' ');
}

QString SoundPartRun::name(const Asset &part) const
{
    return partName(part, source);
}

static SoundPartRun partRun(const Tables &tables, const Generation &made, const Asset *source, const FalCatalog &catalog)
{
    // A model that the catalog doesn't know is shown as the tool that splits parts.
    SoundPartRun run{made.jobID, catalog.model(made.model).value_or(builtIn().splitParts), source, made.createdAt, {}};
    for (const Generation *generation : tables.jobGenerations.of(made.jobID)) {
        if (const Asset *part = tables.assets.record(generation->assetID); isLive(part))
            run.parts.append(part);
    }
    // Parts with the same date are ordered by file name, so their order doesn't depend on the
    // table's.
    std::ranges::sort(run.parts, [](const Asset *a, const Asset *b) {
        return a->createdAt != b->createdAt ? a->createdAt < b->createdAt : a->filename() < b->filename();
    });
    return run;
}

QList<SoundPartRun> partRuns(const Tables &tables, const Asset &asset, const FalCatalog &catalog)
{
    if (asset.type() != MediaType::audio)
        return {};
    // A part answers with the run that made it, even if it has itself been separated further. That
    // run is returned also when its source is gone.
    if (const Generation *made = separation(tables, asset))
        return {partRun(tables, *made, parent(tables, asset, RelationshipType::editedFrom), catalog)};
    QList<SoundPartRun> runs;
    QSet<QUuid> jobs;
    for (const QUuid &id : children(tables, asset.id, RelationshipType::editedFrom)) {
        const Asset *part = tables.assets.record(id);
        const Generation *made = part ? separation(tables, *part) : nullptr;
        // The parts of one job are separate children of the sound, so the job is remembered and
        // gives one run, not one for each part.
        if (!made || jobs.contains(made->jobID))
            continue;
        jobs.insert(made->jobID);
        runs.append(partRun(tables, *made, &asset, catalog));
    }
    // A run is left out when its parts are all in the Trash or gone.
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
    // The source is named by its prompt, or by its file without the ending when the prompt is
    // empty or only spaces.
    const Generation *made = tables.generationIndex.first(source->id);
    const QString prompt = made ? made->prompt.trimmed() : QString();
    return name + u" · "_s + (prompt.isEmpty() ? stem(*source) : prompt);
}

QString listedName(const Tables &tables, const Asset &asset)
{
    if (const QString part = partTitle(tables, asset); !part.isEmpty())
        return part;
    const Generation *made = tables.generationIndex.first(asset.id);
    const QString prompt = made ? made->prompt.trimmed() : QString();
    return prompt.isEmpty() ? asset.filename() : prompt;
}

// Climbs from cut to cut until a sound has a generation record of its own or no parent is found.
// The result may be the very object passed in, so it must not outlive that.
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
        // Tested before the extend models, so one that counts as music itself settles the
        // question. Any other extend model leaves it to the sound that was extended.
        if (audioKindOf(made->model) == AudioKind::music || made->model.startsWith(QLatin1String("sonilo/")))
            return true;
        if (!isExtendModel(made->model))
            return false;
        looked = parent(tables, whole, RelationshipType::editedFrom);
    }
    return false;
}

// Takes turns between undoing cuts and undoing extensions: from a cut of B, to B, to the cut of A
// that B extended, to A. An ace-step sound with no editedFrom parent is its own original.
const Asset &originalSound(const Tables &tables, const Asset &sound)
{
    const Asset *found = &sound;
    for (int moves = 0; moves < 16; ++moves) {
        found = &untrimmed(tables, *found);
        const Generation *made = tables.generationIndex.first(found->id);
        const bool isLonger = made && (isExtendModel(made->model) || made->model.startsWith(u"fal-ai/ace-step/"));
        const Asset *shorter = isLonger ? parent(tables, *found, RelationshipType::editedFrom) : nullptr;
        if (!shorter)
            break;
        found = shorter;
    }
    return *found;
}

// The record of a sound that a model has made; null for one from outside.
static const Generation *making(const Tables &tables, const Asset &sound)
{
    const Generation *made = tables.generationIndex.first(sound.id);
    return made && !made->isImported() ? made : nullptr;
}

bool isSung(const Library &library, const Asset &sound)
{
    const BuiltInModels &known = builtIn();
    const Asset &original = originalSound(library.tables(), sound);
    const Generation *made = making(library.tables(), original);
    if (!made)
        return false;
    // For models other than known.music, the ID alone decides. For that one the request does: it
    // counts as sung unless force_instrumental is "true", so also when no request or options can
    // be found.
    if (made->model != known.music.id)
        return made->model == known.minimaxMusic.id || made->model == known.murekaSong.id;
    const auto request = ::request(library, original);
    return !request || !request->options || request->options->value(u"force_instrumental"_s) != u"true";
}

std::optional<ExtendStart> extendStart(const Tables &tables, const Asset &sound)
{
    const BuiltInModels &known = builtIn();
    const Generation *made = making(tables, untrimmed(tables, sound));
    if (!made)
        return ExtendStart{ExtendKind::music, known.extendSound, false};
    const QString &model = made->model;
    // The order of these tests matters. A sound that an extend model made goes on with that same
    // model; then come the makers told by their ID, and only then the general kind, so a voice is
    // refused only if none of the earlier tests matched.
    for (const ExtendKind kind : {ExtendKind::music, ExtendKind::effect}) {
        for (const FalModel &each : models(kind)) {
            if (each.id == model)
                return ExtendStart{kind, each, true};
        }
    }
    if (model.startsWith(u"mirelo-ai/"))
        return ExtendStart{ExtendKind::effect, known.extendMirelo, true};
    if (model.contains(u"stable-audio"))
        return model.contains(u"sfx") ? ExtendStart{ExtendKind::effect, known.extendEffectsSmall, true}
                                      : ExtendStart{ExtendKind::music, known.extendSound, true};
    const std::optional<AudioKind> kind = audioKindOf(model);
    if (kind == AudioKind::voice)
        return std::nullopt;
    // Models for clip effects count as effects whatever audioKindOf() says. Anything still unknown
    // is treated as music.
    const bool isEffect = kind == AudioKind::effect || lists(known.clipEffectModels, model);
    return isEffect ? ExtendStart{ExtendKind::effect, known.extendMirelo, false}
                    : ExtendStart{ExtendKind::music, known.extendSound, false};
}

std::optional<FalModel> longerVersion(const Tables &tables, const Asset &sound, const FalCatalog &catalog)
{
    // Asks about the original, as an extended sound's own record names the model that extended it.
    // A maker without an audio kind gives no answer, even if it has a setting for length.
    const Generation *made = making(tables, originalSound(tables, sound));
    const std::optional<FalModel> model = made && audioKindOf(made->model) ? catalog.model(made->model) : std::nullopt;
    // Models name their length differently; having one of these settings is enough.
    for (const char *field : {"duration", "duration_seconds", "seconds_total", "music_length_ms"}) {
        if (model && model->setting(QLatin1String(field)))
            return model;
    }
    return std::nullopt;
}
