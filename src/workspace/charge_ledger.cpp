#include "workspace/charge_ledger.h"

#include <algorithm>

ChargeLedger::ChargeLedger()
    : SideFile(QStringLiteral("charges.json"), QStringLiteral("spending history"),
        QStringLiteral("Choose a workspace before saving your spending history."))
{
}

ChargeLedger::~ChargeLedger() = default;

const ExtraCharge *ChargeLedger::find(const QUuid &id) const
{
    const auto found = std::ranges::find(entries, id, &ExtraCharge::id);
    return found == entries.end() ? nullptr : &*found;
}

void ChargeLedger::add(const QList<ExtraCharge> &charges)
{
    if (charges.isEmpty())
        return;
    QSet<QUuid> held;
    for (const ExtraCharge &charge : std::as_const(entries))
        held.insert(charge.id);
    for (const ExtraCharge &charge : charges) {
        if (!held.contains(charge.id))
            entries.append(charge);
    }
    persist();
}

void ChargeLedger::remove(const QSet<QUuid> &ids)
{
    if (entries.removeIf([&](const ExtraCharge &charge) { return ids.contains(charge.id); }) > 0)
        persist();
}

void ChargeLedger::removeProject(const QUuid &projectID)
{
    for (ExtraCharge &charge : entries) {
        if (charge.projectID == projectID)
            charge.projectID.reset();
    }
    persist();
}

void ChargeLedger::restoreProjects(const QHash<QUuid, std::optional<QUuid>> &projectIDs)
{
    for (ExtraCharge &charge : entries)
        charge.projectID = projectIDs.value(charge.id, charge.projectID);
    persist();
}
