/*
 * Turns a stored job into the texts and flags that its entry in History shows. Model, prompt and
 * payer come from the given facts; outcome, cost and output pictures come from the job and the
 * store. Where the facts name no provider, fixed texts such as "Unknown" say so.
 */
#include "history/history_entry.h"

#include "base/text.h"
#include "history/history_cost.h"
#include "jobs/job_charge.h"
#include "jobs/job_record.h"
#include "model/spend.h"
#include "providers/fal_catalog.h"
#include "store/library_store.h"
#include "store/lookups.h"

// A job without outputs may have been paid for all the same.
static QString costOf(const LibraryStore &store, const GenerationJob &job, bool ownKeyAllowed)
{
    QList<std::optional<double>> dollars, credits;
    store.tables().jobGenerations.each<&Generation::estimatedCost, &Generation::credits>(
        job.id, [&](std::optional<double> usd, std::optional<double> paid) {
            dollars.append(usd);
            credits.append(paid);
        });
    if (dollars.isEmpty() && job.isActive())
        return u"Pending"_s;
    // A charge recorded for the job itself goes first if it has dollars; otherwise jobCharge tells
    // the cost. A job that ended in another status without outputs gets "Not recorded" from
    // historyCost.
    if (dollars.isEmpty() && (job.status == JobStatus::failed || job.status == JobStatus::cancelled)) {
        const ExtraCharge *charge = store.extraCharges().find(job.id);
        return charge && charge->usd ? Spend::cost(charge->usd, charge->credits, ownKeyAllowed) : jobCharge(store, job).brief;
    }
    return historyCost(dollars, credits, ownKeyAllowed);
}

// outcomeTitle reads the member failed, which therefore has to stay declared before it.
HistoryEntry::HistoryEntry(const LibraryStore &store, const GenerationJob &job, const JobFacts &facts, JobOffer offer,
    const FalCatalog &catalog, bool ownKeyAllowed)
    : id(job.id)
    , date(dateText(job.createdAt, u"MMMdjm"_s))
    , status(capitalized(job.status.toLower()))
    , active(job.isActive())
    , failed(job.status == JobStatus::failed)
    , model(facts.provider ? catalog.displayName(facts.model) : u"Unknown"_s)
    , modelID(facts.model)
    , prompt(!facts.provider           ? u"Request unavailable"_s
              : facts.prompt.isEmpty() ? u"None"_s
                                       : facts.prompt)
    , hasPrompt(!facts.prompt.isEmpty())
    , outcomeTitle(failed ? u"Error"_s : u"Result"_s)
    , outcome(outcomeOf(job))
    , hasError(job.errorMessage.has_value())
    , cost(costOf(store, job, ownKeyAllowed))
    , paidWith(facts.provider ? Spend::payer(rawText(*facts.provider)) : u"Unknown"_s)
    , compared(job.comparisonID.has_value())
    , offer(offer)
{
    // This can't move to the initializer list: spoken is declared before status, date, model and
    // prompt, so they wouldn't be set yet.
    spoken = QStringList{status, date, model, prompt}.join(u", "_s);
    constexpr int mostPictures = 4;
    const QList<QUuid> made = outputIDs(store.tables(), job.id);
    for (const QUuid &id : made.first(std::min<qsizetype>(made.size(), mostPictures))) {
        if (const auto asset = store.tables().assets.copy(id))
            outputs.append({id, u"Show "_s + asset->filename(), rawText(asset->type()), thumbnailURL(*store.library(), *asset)});
    }
    // Six outputs give "+2" beside the first four.
    if (made.size() > mostPictures)
        moreOutputs = u"+%1"_s.arg(made.size() - mostPictures);
}
