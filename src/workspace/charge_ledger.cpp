/*
 * Keeps charges in a list in the order they came, with m_places as an index from id to position.
 * Whatever adds, removes or moves entries must bring the index up to date through findPlaces
 * before find is used again. Changes are persisted at the end of each operation.
 */
#include "workspace/charge_ledger.h"

#include <algorithm>

ChargeLedger::ChargeLedger()
    : SideFile({.file = u"charges.json"_s,
        .id = u"spending"_s,
        .title = u"Additional spending records"_s,
        .subject = u"spending history"_s,
        .noWorkspace = u"Choose a workspace before saving your spending history."_s})
{
}

ChargeLedger::~ChargeLedger() = default;

void ChargeLedger::entriesLoaded()
{
    // Places from the entries held before would point into the wrong list.
    m_places.clear();
    findPlaces(0);
}

void ChargeLedger::append(const ExtraCharge &charge)
{
    entries.append(charge);
    findPlaces(entries.size() - 1);
}

// Of two entries with one id, the first is found.
void ChargeLedger::findPlaces(qsizetype from)
{
    // Going backwards lets the earliest win: for ids A, B, A from 0, A is first put at 2 and then
    // moved to 0. A place below from belongs to an earlier entry and stays.
    for (qsizetype at = entries.size() - 1; at >= from; --at) {
        const auto known = m_places.find(std::as_const(entries)[at].id);
        if (known == m_places.end())
            m_places.insert(std::as_const(entries)[at].id, at);
        else if (*known >= from)
            *known = at;
    }
}

const ExtraCharge *ChargeLedger::find(const QUuid &id) const
{
    const auto place = m_places.find(id);
    return place == m_places.end() ? nullptr : &entries[*place];
}

void ChargeLedger::add(QList<ExtraCharge> charges)
{
    if (charges.isEmpty())
        return;
    // Compares only with what the ledger holds; two new charges that share an id both go in.
    charges.removeIf([this](const ExtraCharge &charge) { return m_places.contains(charge.id); });
    const qsizetype first = entries.size();
    entries.append(std::move(charges));
    m_places.reserve(entries.size());
    findPlaces(first);
    persist();
}

void ChargeLedger::put(const ExtraCharge &charge)
{
    // An equal charge returns without writing the file.
    if (const ExtraCharge *known = find(charge.id); !known)
        append(charge);
    else if (*known != charge)
        entries[m_places.value(charge.id)] = charge;
    else
        return;
    persist();
}

void ChargeLedger::remove(const QSet<QUuid> &ids)
{
    // What is removed was mostly added not long ago, and the many charges before it stay where they are.
    qsizetype first = entries.size();
    // An unknown id yields first itself and so changes nothing. Of 10 entries with 7 and 9 to
    // remove, first becomes 7, and the seven before it are not touched.
    for (const QUuid &id : ids)
        first = std::min(first, m_places.value(id, first));
    if (first == entries.size())
        return;
    const auto removed = [&](const ExtraCharge &charge) { return ids.contains(charge.id); };
    entries.erase(std::remove_if(entries.begin() + first, entries.end(), removed), entries.end());
    // Entries that moved up still have their old places here, but none of those is below first, so
    // findPlaces replaces them.
    for (const QUuid &id : ids)
        m_places.remove(id);
    findPlaces(first);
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
        // A charge that the map doesn't name keeps its project, and the file is written only if at
        // least one differs.
        const auto project = projects.value(charge.id, charge.projectID);
        changed |= std::exchange(charge.projectID, project) != project;
    }
    if (changed)
        persist();
}
