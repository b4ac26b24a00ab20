#include "store/backfills.h"

#include "base/json.h"
#include "library/library.h"
#include "model/markup.h"
#include "model/openai_image_pricing.h"
#include "model/request.h"

#include <algorithm>

// Nobody is kept out of the library for want of these, say by a full disk. The next opening tries again.
static void editIfPossible(Library &library, const std::function<void(Edit &)> &function)
{
    try {
        library.edit(function);
    } catch (const PeloraError &error) {
        qWarning("The library lacks some prices or notes: %s", error.what());
    }
}

void backfillOutputCostEstimates(Library &library)
{
    const RecordTable<Generation> &generations = library.tables().generations;
    const Rows<Generation> unpriced =
        generations.where<&Generation::estimatedCost, &Generation::hasListedSize, &Generation::provider>(
            [](const std::optional<double> &cost, bool hasListedSize, const QString &provider) {
                return !cost && hasListedSize && provider == u"OpenAI";
            });
    if (unpriced.isEmpty())
        return;
    editIfPossible(library, [&](Edit &edit) {
        for (const Generation *generation : unpriced) {
            const QJsonObject parameters =
                decodeJsonIfValid<QJsonObject>(library.read(generation, &Generation::parametersJSON).toUtf8())
                    .value_or(QJsonObject());
            const auto cost = OpenAIImagePricing::outputEstimate(
                generation->model, parameters.value(u"size").toString(), parameters.value(u"quality").toString());
            if (!cost)
                continue;
            Generation priced;
            priced.parametersJSON = QString::fromUtf8(jsonText(parameters));
            priced.recordCost(*cost);
            edit.set(generation, &Generation::parametersJSON, *priced.parametersJSON.unsaved());
            edit.set(generation, &Generation::estimatedCost, priced.estimatedCost);
        }
    });
}

void backfillMarkNotes(Library &library)
{
    const Tables &tables = library.tables();
    QList<std::pair<const Generation *, QString>> prompts;
    // The requests of jobs with a remote state have the notes in their prompts.
    const Rows<GenerationJob> marked = tables.jobs.where<&GenerationJob::hasMarks, &GenerationJob::remoteStateRaw>(
        [](bool hasMarks, const QString &remoteState) { return hasMarks && remoteState.isEmpty(); });
    for (const GenerationJob *job : marked) {
        const Rows<Generation> made = tables.jobGenerations.of(job->id);
        const auto request =
            made.isEmpty() ? std::nullopt : decodeJsonIfValid<GenerationRequest>(library.read(job, &GenerationJob::requestData));
        const QList<MarkupBox> marks = request ? request->markup.value_or(QList<MarkupBox>()) : QList<MarkupBox>();
        if (std::ranges::all_of(marks, [](const MarkupBox &mark) { return mark.note.trimmed().isEmpty(); }))
            continue;
        for (const Generation *generation : made) {
            const QString prompt = Markup::prompt(generation->prompt, marks);
            if (!generation->isImported() && prompt != generation->prompt)
                prompts.append({generation, prompt});
        }
    }
    if (prompts.isEmpty())
        return;
    editIfPossible(library, [&](Edit &edit) {
        for (const auto &[generation, prompt] : prompts)
            edit.set(generation, &Generation::prompt, prompt);
    });
}
