/*
 * Turns generations and ledger entries into one kind of charge, and decides which of them count.
 * charge() tries the id as a generation first and as a ledger entry only after that, so a cost
 * that stands in both places is taken once. The list of rules is small: costsHere() judges the
 * generation, billedItem() adds that its item exists, and isBilled() judges the ledger.
 */
#include "store/charges.h"

DateInterval calendarMonth(QDate day)
{
    // For 15 December this gives the start of 1 December and the start of 1 January, as
    // addMonths() carries the year.
    const QDate first(day.year(), day.month(), 1);
    return {Date::from(first.startOfDay()), Date::from(first.addMonths(1).startOfDay())};
}

Charge::Charge(const Generation &generation)
    : id(generation.id)
    , date(generation.createdAt)
    , title(generation.prompt)
    , prompt(generation.prompt)
    , model(generation.model)
    , provider(generation.provider)
    , usd(generation.estimatedCost)
    , credits(generation.credits)
{
}

void Charge::setItem(const Asset &asset)
{
    projectID = asset.projectID;
    mediaType = asset.type();
    filename = asset.filename();
    assetID = asset.id;
    // The title was the prompt so far; an output without one goes by its file name.
    if (title.isEmpty())
        title = filename;
}

Charge::Charge(const Tables &tables, const ExtraCharge &extra)
    : id(extra.id)
    , date(extra.date)
    , title(extra.title)
    , prompt(extra.detail)
    , model(extra.model)
    , provider(extra.provider)
    , projectID(extra.projectID)
    , usd(extra.usd)
    , credits(extra.credits)
    , basis(extra.basis)
{
    if (extra.mediaType) {
        mediaType = fromRawText<MediaType>(*extra.mediaType);
        filename = extra.title;
    }
    // An id whose item is gone is left out.
    if (extra.assetID && tables.assets.record(*extra.assetID))
        assetID = extra.assetID;
}

bool costsHere(const Generation &generation)
{
    return !generation.isImported() && !generation.isCopy();
}

const Asset *billedItem(const Tables &tables, const Generation &generation)
{
    return costsHere(generation) ? tables.assets.record(generation.assetID) : nullptr;
}

bool isBilled(const Tables &tables, const ExtraCharge &charge)
{
    // The entry's id may be that of a generation or of a job with outputs; either one means that
    // the library has the cost.
    return !tables.generations.contains(charge.id) && !tables.jobGenerations.first(charge.id);
}

std::optional<Charge> charge(const LibraryStore &store, const QUuid &id)
{
    const Tables &tables = store.tables();
    if (const Generation *generation = tables.generations.record(id)) {
        const Asset *asset = billedItem(tables, *generation);
        if (!asset)
            return {};
        Charge charge(*generation);
        charge.setItem(*asset);
        return charge;
    }
    const ExtraCharge *extra = store.extraCharges().find(id);
    return extra && isBilled(tables, *extra) ? std::optional(Charge(tables, *extra)) : std::nullopt;
}
