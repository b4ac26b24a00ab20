/*
 * Turns the outputs of a cut-out job into one see-through picture where needed. Outputs are sorted
 * into pictures and masks by label; a picture that is already see-through is kept, otherwise the
 * mask is applied to the original. The slow work runs outside the coroutine and gets the job's
 * stop token.
 */
#include "actions/see_through.h"

#include "base/task.h"
#include "media/engine.h"
#include "media/transparency.h"
#include "providers/fal_catalog.h"
#include "providers/result_files.h"

static bool isCutOut(const GenerationRequest &request)
{
    const QList<FalListing> &tools = FalCatalog::cutOutTools();
    return std::ranges::find(tools, request.model, &FalListing::id) != tools.end();
}

// The original is the first reference of the request. It may have been removed while the job ran,
// so both the record and the file are checked.
static QString originalOf(const JobRun &run)
{
    const Asset *original = run.library->tables().assets.record(run.request.referenceIDs.value(0));
    if (!original || !run.library->workspace().isFile(original->localFilePath))
        throw PeloraError(u"The original is gone, so what the model found can’t be cut out of it."_s);
    return run.library->workspace().absolute(original->localFilePath);
}

QCoro::Task<JobResult> seeThrough(JobRun run, JobResult result)
{
    if (!isCutOut(run.request))
        co_return result;
    QList<JobResult::Output> pictures, masks;
    for (const JobResult::Output &output : std::as_const(result.outputs))
        (output.delivered.label == maskLabel ? masks : pictures).append(output);

    if (!pictures.isEmpty()) {
        const QFuture<bool> looking =
            onWorker([file = pictures.first().media.file, stop = run.stop] { return Transparency::found(file.path(), stop); });
        const bool isCut = co_await looking;
        if (!isCut && masks.isEmpty())
            result.notices.append(u"Nothing was cut out: no part of the result is see-through."_s);
        // A see-through picture makes the masks needless, so they are dropped. An opaque one is
        // kept only if no mask came along, with the notice above; an opaque picture with a mask
        // goes on to be cut below.
        if (isCut || masks.isEmpty()) {
            result.outputs = pictures;
            co_return result;
        }
    }

    const NewMedia mask = masks.first().media;
    const WorkFile file(run.library->workspace(), u"png"_s);
    const QFuture<void> cutting = Engine::cutOut(originalOf(run), mask.file.path(), file.path(), run.stop);
    co_await cutting;
    const QFuture<NewMedia> measuring = onWorker([=, stop = run.stop] { return generatedMedia(file, mask.stem, stop); });
    const NewMedia made = co_await measuring;
    // Keeps the delivery details of the picture if there was one, so that the result isn't
    // labelled as a mask.
    result.outputs = {{pictures.isEmpty() ? masks.first().delivered : pictures.first().delivered, made}};
    co_return result;
}
