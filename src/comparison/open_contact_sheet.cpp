/*
 * Works out which items the open sheet shows, by one of two paths. A saved sheet is read from the
 * library and written back to it. For anything else the items that the mode names, or the outputs
 * of its comparison, are combined with m_removed and m_added, which exist only in memory. Changes
 * to these two go through set(), which tells of them once both are in place.
 */
#include "comparison/open_contact_sheet.h"

#include "store/lookups.h"
#include "store/saved_sheets.h"

#include <algorithm>

OpenContactSheet::OpenContactSheet(const Shell &shell)
    : m_shell(shell)
{
    connect(&shell.state, &WorkspaceState::modeChanged, this, &OpenContactSheet::follow);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] {
        m_opened = {};
        set({}, {});
    });
}

void OpenContactSheet::follow()
{
    const WorkspaceMode &mode = m_shell.state.mode();
    // The exchange runs only for contact sheets, so m_opened outlasts a visit to another page:
    // sheet, gallery and the same sheet again keeps the changes, while going on to a different
    // sheet drops them.
    if (mode.kind == WorkspaceMode::contactSheet && std::exchange(m_opened, mode) != mode)
        set({}, {});
}

void OpenContactSheet::set(const QSet<QUuid> &removed, const QList<QUuid> &added)
{
    if (removed == m_removed && added == m_added)
        return;
    m_removed = removed;
    m_added = added;
    Q_EMIT changed();
}

const ContactSheet *OpenContactSheet::saved() const
{
    return m_shell.savedSheets.sheet(m_shell.state.mode().sheet);
}

std::optional<QUuid> OpenContactSheet::comparisonID() const
{
    if (const ContactSheet *sheet = saved())
        return sheet->comparisonID;
    const ContactSheetSource &source = m_shell.state.mode().sheet;
    // A batch has the ID of its comparison as its first ID; value(0) gives a null ID instead of
    // failing if the list is empty.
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
    return ::isTrashed(m_shell.store.tables().assets.record(id));
}

QList<QUuid> OpenContactSheet::assetIDs() const
{
    const Tables &tables = m_shell.store.tables();
    if (const ContactSheet *sheet = saved())
        return shown(tables, *sheet);
    // Added items follow the first ones. Those removed or in the Trash are filtered out on each
    // call and stay in the lists, which is how a restored item gets its place back.
    QList<QUuid> ids = firstIDs() + m_added;
    ids.removeIf([&](const QUuid &id) { return !tables.assets.record(id) || isTrashed(id) || m_removed.contains(id); });
    return ids;
}

void OpenContactSheet::show(const QList<QUuid> &assetIDs)
{
    if (const ContactSheet *sheet = saved())
        return m_shell.savedSheets.setContactSheetAssets(sheet->id, assetIDs);
    const QList<QUuid> first = firstIDs();
    QSet<QUuid> removed;
    for (const QUuid &id : first) {
        // The caller doesn't see what is in the Trash, so its absence from assetIDs isn't a
        // removal unless it was removed before. With A, B and C at first, B in the Trash and only
        // A passed, `removed` becomes C alone, and B shows again once it is restored.
        if (!assetIDs.contains(id) && (!isTrashed(id) || m_removed.contains(id)))
            removed.insert(id);
    }
    QList<QUuid> added = assetIDs;
    added.removeIf([&](const QUuid &id) { return first.contains(id); });
    // Added items in the Trash are missing from assetIDs for the same reason. They are carried
    // over, but now stand behind the others.
    std::ranges::copy_if(m_added, std::back_inserter(added), [this](const QUuid &id) { return isTrashed(id); });
    set(removed, added);
}

void OpenContactSheet::remove(const QUuid &assetID)
{
    if (saved()) {
        QList<QUuid> left = assetIDs();
        left.removeAll(assetID);
        return show(left);
    }
    // An added item leaves m_added and enters m_removed as well. The next show() works m_removed
    // out from the first items only, so such an ID doesn't stay there.
    QList<QUuid> added = m_added;
    added.removeAll(assetID);
    set(m_removed + QSet{assetID}, added);
}

bool OpenContactSheet::hasRemoved() const
{
    return !m_removed.isEmpty();
}

void OpenContactSheet::restoreRemoved()
{
    set({}, {});
}
