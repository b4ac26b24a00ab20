/*
 * Finds the paid rewrites behind a generation's prompt in the list of extra charges, for when the
 * stored ones lack a cost. It gathers the charges that fit, looks for the last different prompt
 * sent before, and keeps the charges after that. Where this yields nothing, the stored list is
 * returned.
 */
#include "store/prompt_improvements.h"

#include "store/library_store.h"

#include <algorithm>

// The generation's own date serves only when its job isn't on record.
static Date askedAt(const Tables &tables, const Generation &generation)
{
    const GenerationJob *job = tables.jobs.record(generation.jobID);
    return job ? job->createdAt : generation.createdAt;
}

QList<PromptImprovement> improvements(
    const LibraryStore &store, const Generation &generation, const QList<PromptImprovement> &stored)
{
    const Tables &tables = store.tables();
    const auto hasCost = [](const PromptImprovement &improvement) { return improvement.credits || improvement.usd; };
    const Asset *asset = tables.assets.record(generation.assetID);
    // all_of() is true for an empty list, hence the extra test: with nothing stored, the charges
    // are searched too.
    if ((!stored.isEmpty() && std::ranges::all_of(stored, hasCost)) || generation.isImported() || !asset)
        return stored;

    // There is rarely a charge that fits, so the other generations are seldom looked at.
    const Date asked = askedAt(tables, generation);
    QList<ExtraCharge> charges;
    for (const ExtraCharge &charge : store.extraCharges().entries) {
        if (charge.title == QLatin1String("Improve Prompt with AI") && charge.projectID == asset->projectID && charge.date < asked
            && !charge.detail.isEmpty() && charge.detail != generation.prompt)
            charges.append(charge);
    }
    if (charges.isEmpty())
        return stored;

    std::optional<Date> before; // when the last other prompt of the project was sent
    const Date lastCharge = std::ranges::max(charges, {}, &ExtraCharge::date).date;
    for (qsizetype at = tables.generations.size() - 1; at >= 0; --at) {
        const Generation *other = tables.generations.at(at);
        if (other->prompt == generation.prompt)
            continue;
        const Date date = askedAt(tables, *other);
        if (date >= asked || (before && date <= *before))
            continue;
        const Asset *made = tables.assets.record(other->assetID);
        if ((made ? made->projectID : std::nullopt) != asset->projectID)
            continue;
        // Every charge found is as old as this other prompt or older, so none could remain.
        if (date >= lastCharge)
            return stored; // mostly so, and soon found: the newest come first
        before = date;
    }
    // With charges at 10:00 and 10:20 and the other prompt at 10:10, only the later one stays.
    charges.removeIf([&](const ExtraCharge &charge) { return before && charge.date <= *before; });
    std::ranges::stable_sort(charges, {}, &ExtraCharge::date);

    QList<PromptImprovement> found;
    for (const ExtraCharge &charge : std::as_const(charges))
        found.append({charge.detail, charge.credits, charge.usd});
    return found.isEmpty() ? stored : found;
}
