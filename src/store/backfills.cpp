/*
 * Fills in contact sheets, cost estimates and mark notes that stored records lack. Each function
 * first picks candidates from the tables, then reads the larger stored fields of just those, and
 * opens one edit if candidates remain. What can't be worked out is skipped without a mark, so it
 * is looked at again the next time. A PeloraError from the edit ends as a warning, and the caller
 * goes on.
 */
#include "store/backfills.h"

#include "base/json.h"
#include "library/library.h"
#include "model/markup.h"
#include "model/openai_image_pricing.h"
#include "model/request.h"

#include <algorithm>
#include <ranges>

// Nobody is kept out of the library for want of these, say by a full disk. The next opening tries again.
static void editIfPossible(Library &library, const std::function<void(Edit &)> &function)
{
    try {
        library.edit(function);
    } catch (const PeloraError &error) {
        qWarning("The library lacks some contact sheets, prices or notes: %s", error.what());
    }
}

void backfillContactSheets(Library &library)
{
    const Tables &tables = library.tables();
    // Starts with the comparisons that have a sheet, deleted ones included, and later grows with
    // those that get one below.
    QSet<QUuid> known;
    for (const ContactSheet *sheet : tables.contactSheets.rows()) {
        if (sheet->comparisonID)
            known.insert(*sheet->comparisonID);
    }
    const Rows<GenerationJob> candidates = tables.jobs.where<&GenerationJob::comparisonID, &GenerationJob::sheetDeleted>(
        [&](const std::optional<QUuid> &comparisonID, bool deleted) {
            return comparisonID && !deleted && !known.contains(*comparisonID);
        });
    std::vector<ContactSheet> missing;
    // The oldest job of a comparison speaks for it.
    for (const GenerationJob *job : std::views::reverse(candidates)) {
        // The filter ran before any sheet was planned, so several jobs of one comparison can be
        // among the candidates. With three such jobs, the first readable one plans the sheet and
        // the others stop here.
        if (known.contains(*job->comparisonID))
            continue;
        const auto request = decodeJsonIfValid<GenerationRequest>(library.read(job, &GenerationJob::requestData));
        if (!request)
            continue;
        // Marked as known only once the request could be decoded. If the oldest job's request is
        // unreadable, the next job of the comparison gets its turn.
        known.insert(*job->comparisonID);
        missing.emplace_back(
            job->projectID, contactSheetTitle(request->prompt), job->comparisonID, QList<QUuid>(), job->createdAt);
    }
    if (missing.empty())
        return;
    editIfPossible(library, [&](Edit &edit) {
        for (const ContactSheet &sheet : missing)
            edit.insert(sheet);
    });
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
            // Unreadable parameters count as an empty object, so size and quality are then empty
            // texts for the estimate.
            const QJsonObject parameters =
                decodeJsonIfValid<QJsonObject>(library.read(generation, &Generation::parametersJSON).toUtf8())
                    .value_or(QJsonObject());
            const auto cost = OpenAIImagePricing::outputEstimate(
                generation->model, parameters.value(u"size").toString(), parameters.value(u"quality").toString());
            if (!cost)
                continue;
            // A scratch record takes the parameters and then the cost, so that recordCost() works
            // on what was stored. Both fields are copied to the real row, which keeps the estimate
            // and its parameters in step.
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
        // The request is read only if the job has outputs, since there is no prompt to change
        // otherwise.
        const auto request =
            made.isEmpty() ? std::nullopt : decodeJsonIfValid<GenerationRequest>(library.read(job, &GenerationJob::requestData));
        const QList<MarkupBox> marks = request ? request->markup.value_or(QList<MarkupBox>()) : QList<MarkupBox>();
        // This also holds for an empty list, so it covers a request that is absent or unreadable
        // and one without marks, besides notes that are all blank.
        if (std::ranges::all_of(marks, [](const MarkupBox &mark) { return mark.note.trimmed().isEmpty(); }))
            continue;
        for (const Generation *generation : made) {
            const QString prompt = Markup::prompt(generation->prompt, marks);
            // Imported outputs keep their prompts. Unchanged prompts aren't queued, so a run that
            // finds no difference doesn't write.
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
