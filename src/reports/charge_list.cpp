/*
 * Holds only the ids of charges and puts each row together from the store when a view asks for it.
 * `show` replaces the ids; `data` looks up the charge with its project and item, decides what
 * became of a missing item, and words the row accordingly. Nothing of a row is kept here, so it
 * tells what the store holds at that moment.
 */
#include "reports/charge_list.h"

#include "billing/billing_state.h"
#include "model/spend.h"
#include "providers/fal_catalog.h"
#include "store/charges.h"
#include "store/generation_lookups.h"
#include "store/lookups.h"

ChargeList::ChargeList(const Shell &shell, const BillingState &billing)
    : m_shell(shell)
    , m_billing(billing)
{
}

void ChargeList::show(std::vector<QUuid> ids, bool anew)
{
    setIds(std::move(ids), anew);
    refreshRows();
}

static QString noteOf(const LibraryStore &store, const QUuid &id)
{
    // An extra charge carries its own note; for a generation it comes from the cost record, if
    // there is one.
    if (const ExtraCharge *extra = store.extraCharges().find(id))
        return extra->note;
    const auto cost = detailsOf(store, store.tables().generations.record(id)).costRecord;
    return cost ? Spend::note(cost->note) : QString();
}

// One line of a text that may be long.
static QString line(const QString &text)
{
    // Cut before it is simplified, so that a huge prompt isn't gone through as a whole. Line
    // breaks become single spaces.
    return text.left(300).simplified();
}

QVariant ChargeList::data(const QModelIndex &index, int) const
{
    const LibraryStore &store = m_shell.store;
    const auto charge =
        checkIndex(index, CheckIndexOption::IndexIsValid) ? ::charge(store, ids()[index.row()]) : std::optional<Charge>();
    if (!charge) // the list follows soon
        return QVariant::fromValue(ChargeRow());

    const Tables &tables = store.tables();
    const Project *project = charge->projectID ? tables.projects.record(*charge->projectID) : nullptr;
    const Asset *asset = charge->assetID ? tables.assets.record(*charge->assetID) : nullptr;
    // Of what has no item, some never came, and some is paid and not saved yet: its charge has the id of the job. The rest was in
    // the Trash.
    const bool lost = !asset && charge->title == lostResult;
    // The order counts: lost comes before awaited, and awaited before deleted, so at most one of
    // the three holds. A charge without a media type is never called deleted.
    const bool awaited = !lost && tables.jobs.contains(charge->id);
    const bool deleted = charge->mediaType && !asset && !lost && !awaited;
    ChargeRow row{.title = line(charge->title),
        .detail = dateText(charge->date, u"yMMMdjm"_s) + u" · "_s + m_shell.catalog.displayName(charge->model) + u" · "_s
            + (project ? project->name : u"Inbox"_s) + (deleted ? u" · deleted"_s : QString()),
        .payer = Spend::payer(charge->provider),
        .cost = Spend::cost(charge->usd, charge->credits, m_billing.ownKeyAllowed()),
        .note = noteOf(store, charge->id)};
    // Without a media type the title alone says little, so the prompt follows it, cut on its own.
    if (!charge->mediaType && !charge->prompt.isEmpty())
        row.title += u": "_s + line(charge->prompt);
    if (row.note.isEmpty())
        row.note = u"No cost was recorded for this charge."_s;
    // A row has either a picture and a type or a symbol. Sparkles are left for what is neither
    // lost, deleted nor awaited.
    if (asset) {
        row.picture = thumbnailURL(*store.library(), *asset);
        row.type = rawText(asset->type());
    } else {
        row.symbol = lost ? u"exclamationmark.triangle"_s : deleted ? u"trash"_s : awaited ? u"hourglass"_s : u"sparkles"_s;
    }
    return QVariant::fromValue(row);
}
