#include "comparison/open_contact_sheet.h"

#include "store/lookups.h"
#include "store/saved_sheets.h"

#include <algorithm>

const ContactSheet *OpenContactSheet::saved() const
{
    return m_shell.savedSheets.sheet(m_shell.state.mode().sheet);
}

std::optional<QUuid> OpenContactSheet::comparisonID() const
{
    if (const ContactSheet *sheet = saved())
        return sheet->comparisonID;
    const ContactSheetSource &source = m_shell.state.mode().sheet;
    return source.kind == ContactSheetSource::batch ? std::optional(source.ids.value(0)) : std::nullopt;
}

Rows<GenerationJob> OpenContactSheet::jobs() const
{
    const std::optional<QUuid> id = comparisonID();
    return id ? comparisonJobs(m_shell.store.tables(), *id) : Rows<GenerationJob>();
}

QList<QUuid> OpenContactSheet::firstIDs() const
{
    const std::optional<QUuid> id = comparisonID();
    const ContactSheetSource &source = m_shell.state.mode().sheet;
    return id                                       ? comparisonOutputs(m_shell.store.tables(), *id)
        : source.kind == ContactSheetSource::assets ? source.ids
                                                    : QList<QUuid>();
}

bool OpenContactSheet::isTrashed(const QUuid &id) const
{
    const Asset *asset = m_shell.store.tables().assets.record(id);
    return asset && asset->deletedAt;
}

QList<QUuid> OpenContactSheet::assetIDs() const
{
    const Tables &tables = m_shell.store.tables();
    if (const ContactSheet *sheet = saved())
        return shown(tables, *sheet);
    QList<QUuid> ids = firstIDs() + m_shell.state.extraContactIDs();
    ids.removeIf([&](const QUuid &id) {
        return !tables.assets.record(id) || isTrashed(id) || m_shell.state.excludedContactIDs().contains(id);
    });
    return ids;
}

void OpenContactSheet::show(const QList<QUuid> &assetIDs)
{
    if (const ContactSheet *sheet = saved())
        return m_shell.savedSheets.setContactSheetAssets(sheet->id, assetIDs);
    const QList<QUuid> first = firstIDs();
    const QSet<QUuid> &excludedBefore = m_shell.state.excludedContactIDs();
    QSet<QUuid> excluded;
    for (const QUuid &id : first) {
        if (!assetIDs.contains(id) && (!isTrashed(id) || excludedBefore.contains(id)))
            excluded.insert(id);
    }
    QList<QUuid> extra = assetIDs;
    extra.removeIf([&](const QUuid &id) { return first.contains(id); });
    std::ranges::copy_if(
        m_shell.state.extraContactIDs(), std::back_inserter(extra), [this](const QUuid &id) { return isTrashed(id); });
    m_shell.state.setContactIDs(excluded, extra);
}

void OpenContactSheet::remove(const QUuid &assetID)
{
    if (saved()) {
        QList<QUuid> left = assetIDs();
        left.removeAll(assetID);
        return show(left);
    }
    QList<QUuid> extra = m_shell.state.extraContactIDs();
    extra.removeAll(assetID);
    m_shell.state.setContactIDs(m_shell.state.excludedContactIDs() + QSet{assetID}, extra);
}

bool OpenContactSheet::hasRemoved() const
{
    return !m_shell.state.excludedContactIDs().isEmpty();
}

void OpenContactSheet::restoreRemoved()
{
    m_shell.state.setContactIDs({}, {});
}
