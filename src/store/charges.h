#pragma once

#include "store/gallery_filter.h"
#include "store/library_store.h"

#include <QDate>

DateInterval calendarMonth(QDate day); // the month that holds the day

// One thing that was paid: an output of a model, or the answer of a language model.
struct Charge {
    explicit Charge(const Generation &generation); // lacks what setItem() tells
    void setItem(const Asset &asset);
    Charge(const Tables &tables, const ExtraCharge &extra);

    QUuid id; // of the generation or of the ledger's entry
    Date date;
    QString title;
    QString prompt;
    QString model;
    QString provider;
    std::optional<QUuid> projectID;
    std::optional<MediaType> mediaType; // none for a language model
    std::optional<double> usd;
    std::optional<double> credits;
    QString basis; // how the amount was found; of a generation it is in its cost record, which must be read
    QString filename;
    std::optional<QUuid> assetID; // while the item is in the library
};

// The title by which the ledger knows a result that was paid for and never came.
inline constexpr QLatin1String lostResult("Paid result that was not received");

// What counts as spent is decided here, for every figure: each thing that was paid counts once, wherever its cost stands.
//
// A copy cost nothing, nor did a file that tells how it was made elsewhere.
bool costsHere(const Generation &generation);
// The item of a generation; null if that cost nothing here, or if the item is gone.
const Asset *billedItem(const Tables &tables, const Generation &generation);
// The ledger keeps a charge until its result is safely saved, and gets that of an item just before the item is deleted for good.
// Meanwhile the library has the same cost.
bool isBilled(const Tables &tables, const ExtraCharge &charge);

// The charge with this id, if it counts.
std::optional<Charge> charge(const LibraryStore &store, const QUuid &id);
