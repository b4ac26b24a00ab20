/*
 * Finishes the sounds that jobs bring back before they are saved. finished() runs the steps in a
 * fixed order: clips become plain sounds, what the sound tools made is named after its source,
 * extensions are spliced onto the original, and silent parts of a split are left out. Each step
 * works on the outputs as the one before left them. Slow work goes to worker threads or the
 * engine, with the job's stop token, while the coroutines wait.
 */
#include "audio/sound_results.h"

#include "base/task.h"
#include "base/text.h"
#include "jobs/jobs.h"
#include "media/engine.h"
#include "media/uploads.h"
#include "media/waveform.h"
#include "model/built_in_models.h"
#include "model/sound_request.h"
#include "providers/fal_catalog.h"
#include "store/sound_lookups.h"

#include <algorithm>

using Output = JobResult::Output;

static QThreadPool &workers()
{
    static QThreadPool pool; // a result doesn't wait behind an import
    return pool;
}

// The track is written in full to a new file before the m4a work file takes it over, and
// generatedMedia() then builds the media from that. The clip's stem carries over to the sound.
static NewMedia soundOf(const NewMedia &clip, const std::stop_token &stop)
{
    const QByteArray bytes = ProviderHTTP::soundTrack(clip.file.path(), stop);
    const WorkFile file(clip.file.workspace(), u"m4a"_s);
    NewFile sound = clip.file.workspace().newFile(workFolder);
    sound.write(bytes);
    file.take(std::move(sound));
    return generatedMedia(file, clip.stem, stop);
}

// Some models for the sound of a clip give back that clip, with the sound in it or beside it.
static QCoro::Task<JobResult> withoutClips(JobRun run, JobResult result)
{
    const auto isClip = [](const Output &output) { return output.media.asset.type() == MediaType::video; };
    // One output that isn't a clip is enough: it is taken for the sound, and the clips beside it
    // are dropped. Only where all are clips is the track taken out of each.
    if (!std::ranges::all_of(result.outputs, isClip)) {
        result.outputs.removeIf(isClip);
        co_return result;
    }
    for (Output &output : result.outputs) {
        // The worker gets copies of the media and the stop token, as it runs on another thread and
        // mustn't depend on this coroutine's variables.
        const QFuture<NewMedia> taking =
            onWorker([clip = output.media, stop = run.stop] { return soundOf(clip, stop); }, &workers());
        const NewMedia sound = co_await taking;
        output.media = sound;
    }
    co_return result;
}

// The model makes the whole sound anew. The library's own is kept as it is, and gets only what was added.
static QList<SoundPiece> spliced(const SoundPiece &original, const SoundPiece &made, const ExtensionStep &step)
{
    // At most a quarter of a second, and never more than half of either sound, so that a very
    // short one isn't all fade.
    const MediaTime crossfade = std::min({mediaTime(0.25), original.end() / 2, made.end() / 2});
    // The crossfade is taken in addition, since the overlap uses it up again. For 10 s extended by
    // 5 s to 15 s, the last 5.25 s are taken and start at 9.75 s, so the whole lasts 15 s. If the
    // model made less than was asked for, all of it is taken.
    const MediaTime taken = std::min(mediaTime(step.seconds) + crossfade, made.end());
    SoundPiece first = original, second = made;
    // At the start the roles swap: the new sound leads with its beginning, and the original
    // follows whole.
    if (step.atStart) {
        std::swap(first, second);
        first.to = taken;
    } else {
        second.from = made.end() - taken;
    }
    second.at = first.end() - crossfade;
    first.fadeOut = second.fadeIn = crossfade;
    return {first, second};
}

static QCoro::Task<NewMedia> extended(NewMedia made, QString original, ExtensionStep step, std::stop_token stop)
{
    // Both probes are asked for before either is awaited, so that they can run side by side.
    const QFuture<MediaFacts> askingOriginal = Engine::probe(original, stop);
    const QFuture<MediaFacts> askingMade = Engine::probe(made.file.path(), stop);
    const MediaFacts originalFacts = co_await askingOriginal;
    const MediaFacts madeFacts = co_await askingMade;
    if (!originalFacts.hasSound || !madeFacts.hasSound)
        throw PeloraError(u"The extended sound could not be read."_s);

    const WorkFile file(made.file.workspace(), u"m4a"_s);
    const QList<SoundPiece> pieces =
        spliced({.file = original, .to = originalFacts.length}, {.file = made.file.path(), .to = madeFacts.length}, step);
    const QFuture<void> joining = Engine::renderSound(pieces, file.path(), stop);
    co_await joining;
    const QFuture<NewMedia> finishing = onWorker([=, stem = made.stem] { return generatedMedia(file, stem, stop); }, &workers());
    co_return co_await finishing;
}

static QString partName(const GeneratedOutput &part, const QString &prompt, const QString &tool)
{
    if (!part.label)
        return tool;
    // The part that was asked for is named by the first four words of the prompt: "a dog barking
    // in the rain" gives "a dog barking in".
    if (*part.label == u"target")
        return prompt.simplified().section(u' ', 0, 3);
    if (*part.label == u"residual")
        return u"Everything Else"_s;
    if (*part.label == u"other")
        return u"Other Parts"_s;
    return capitalized(part.label->toLower());
}

// What can't be measured may hold something.
static bool isSilent(const WorkFile &sound, const std::stop_token &stop)
{
    constexpr float audible = -45;
    try {
        // The peak decides, not the average, so one audible moment is enough to keep a part.
        return Waveform::peakDecibels(sound.path(), stop) < audible;
    } catch (const PeloraError &) {
        return false;
    }
}

// Few songs have all the parts for which the model looks. One part always stays, since it was paid for.
static QCoro::Task<JobResult> withoutSilence(JobRun run, JobResult result, QString tool)
{
    // All measurements are queued first and can overlap; awaiting them in order keeps the parts in
    // the order of the result.
    QList<QFuture<bool>> measuring;
    for (const Output &output : std::as_const(result.outputs))
        measuring.append(onWorker([file = output.media.file, stop = run.stop] { return isSilent(file, stop); }, &workers()));
    QList<Output> heard;
    QStringList silent;
    for (qsizetype i = 0; i < measuring.size(); ++i) {
        const QFuture<bool> measured = measuring[i];
        const bool leftOut = co_await measured;
        // Of four silent parts the first three are left out and the last stays, as 3 + 1 is no
        // longer below 4. A single part stays in any case.
        if (leftOut && silent.size() + 1 < measuring.size())
            silent.append(partName(result.outputs[i].delivered, {}, tool));
        else
            heard.append(result.outputs[i]);
    }
    result.outputs = heard;
    if (!silent.isEmpty())
        result.notices.append(u"Silent throughout, and left out: %1."_s.arg(silent.join(u", ")));
    co_return result;
}

static QCoro::Task<JobResult> finished(const FalCatalog *catalog, JobRun run, JobResult result)
{
    const BuiltInModels &known = builtIn();
    const std::optional<FalModel> model = catalog->model(run.request.model);
    if (!model || model->output != MediaType::audio)
        co_return result;
    result = co_await withoutClips(run, result);

    // Looked up after the wait above, and not used again once extended() is awaited, since the
    // tables may change during a wait.
    const Asset *source = run.library->tables().assets.record(run.request.referenceIDs.value(0));
    if (!known.soundTools.contains(*model) || !source || source->type() != MediaType::audio)
        co_return result;
    const bool isExtension = known.extendModels.contains(*model);
    for (Output &output : result.outputs) {
        const QString name = isExtension ? u"Extended"_s : partName(output.delivered, run.request.prompt, model->name);
        // The stem must be set before extended(), which gives it to the spliced sound.
        output.media.stem = partStem(*source, name);
    }
    // Without a step there is nothing to splice, and the outputs stay as the model made them.
    if (const auto step = isExtension ? extensionStep(run.request) : std::nullopt) {
        const QString original = run.library->workspace().absolute(source->localFilePath);
        for (Output &output : result.outputs) {
            const NewMedia longer = co_await extended(output.media, original, *step, run.stop);
            output.media = longer;
        }
    }
    if (model->id == known.splitParts.id)
        result = co_await withoutSilence(run, result, model->name);
    co_return result;
}

void finishSounds(const Shell &shell, Jobs &jobs)
{
    // finished() takes the run and the result by value: a coroutine outlives the call that started
    // it, and references to the arguments would dangle after its first wait. The catalog is held
    // by pointer and must outlast the jobs.
    jobs.steps().beforeSaving.push_back(
        [catalog = &shell.catalog](const JobRun &run, const JobResult &result) { return finished(catalog, run, result); });
}
