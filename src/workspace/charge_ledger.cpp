#include "workspace/charge_ledger.h"

#include <algorithm>

ChargeLedger::ChargeLedger()
    : SideFile(u"charges.json"_s, u"spending history"_s, u"Choose a workspace before saving your spending history."_s)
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

void ChargeLedger::put(const ExtraCharge &charge)
{
    const auto known = std::ranges::find(entries, charge.id, &ExtraCharge::id);
    if (known == entries.end())
        entries.append(charge);
    else if (*known != charge)
        *known = charge;
    else
        return;
    persist();
}

void ChargeLedger::remove(const QSet<QUuid> &ids)
{
    if (entries.removeIf([&](const ExtraCharge &charge) { return ids.contains(charge.id); }) > 0)
        persist();
}

ProjectLinks::Projects ChargeLedger::projects() const
{
    Projects projects;
    for (const ExtraCharge &charge : entries)
        projects.insert(charge.id, charge.projectID);
    return projects;
}

void ChargeLedger::restoreProjects(const Projects &projects)
{
    bool changed = false;
    for (ExtraCharge &charge : entries) {
        const auto project = projects.value(charge.id, charge.projectID);
        changed |= std::exchange(charge.projectID, project) != project;
    }
    if (changed)
        persist();
}
