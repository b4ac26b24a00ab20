/*
 * Gives the card browser what is particular to contact sheets: its wording, its cards and what can
 * be done with a sheet. Renaming, trashing, restoring and deleting are handed to SavedSheets,
 * while finding is left to m_index. A selection becomes a sheet in openComparison(), which has
 * comparable() judge it, stores the sheet and then switches the window to it.
 */
#include "comparison/sheet_browser_view_model.h"

#include "comparison/sheet_card.h"
#include "store/lookups.h"
#include "store/saved_sheets.h"

SheetBrowserViewModel::SheetBrowserViewModel(const Shell &shell)
    : CardBrowser(shell, WorkspaceMode::contactSheets,
        {.thing = u"contact sheet"_s,
            .brief = u"sheet"_s,
            .open = u"Compare"_s,
            .searched = u"Try another title, project, or model."_s,
            .beginning = u"Use Generate & Compare, or select 2–8 items in Gallery and choose Compare Selected. Your comparisons "
                         "will be saved here."_s,
            .kept = u"Its media, prompts, and generation history stay in your library."_s})
    , m_index(shell.store)
{
}

std::optional<SavedCard> SheetBrowserViewModel::card(const QUuid &id) const
{
    // The record may be gone by the time its card is asked for; then there is no card.
    const ContactSheet *sheet = m_shell.store.tables().contactSheets.record(id);
    return sheet ? std::optional(sheetCard(*m_shell.store.library(), m_shell.catalog, *sheet)) : std::nullopt;
}

QList<QUuid> SheetBrowserViewModel::comparable() const
{
    const Tables &tables = m_shell.store.tables();
    QSet<QUuid> live;
    for (const QUuid &id : m_shell.state.selection()) {
        if (isLive(tables.assets.record(id)))
            live.insert(id);
        // One item over the limit settles the answer, so with a limit of 8 the loop ends at the
        // ninth live item, however many are selected.
        if (live.size() > SavedSheets::mostItems) // everything may be selected
            break;
    }
    if (!SavedSheets::canCompare(live.size()))
        return {};
    // A QSet has no dependable order, so the list is built from what assets() returns and not from
    // `live`.
    QList<QUuid> ids;
    for (const Asset *asset : assets(tables, live))
        ids.append(asset->id);
    return ids;
}

void SheetBrowserViewModel::openComparison()
{
    const QList<QUuid> ids = comparable();
    // Empty stands for too few items as well as for too many.
    if (ids.isEmpty()) {
        m_shell.state.setMode({WorkspaceMode::contactSheets});
        return;
    }
    attempt([&] {
        // The sheet has to exist first, because the mode needs its ID. If creating it throws, the
        // next line is skipped and the window stays where it was.
        const ContactSheet &sheet = m_shell.savedSheets.createContactSheet(ids, m_shell.state.filter().location.projectID());
        m_shell.state.openContactSheet({ContactSheetSource::saved, {sheet.id}});
    });
}

void SheetBrowserViewModel::show(const QUuid &id)
{
    // Cleared before the sheet opens, so that whatever reacts to the new mode no longer finds the
    // old selection.
    m_shell.state.select({}, std::nullopt);
    m_shell.state.openContactSheet({ContactSheetSource::saved, {id}});
}

void SheetBrowserViewModel::setTitle(const QUuid &id, const QString &title)
{
    m_shell.savedSheets.renameContactSheet(id, title);
}

void SheetBrowserViewModel::moveToTrash(const QUuid &id)
{
    m_shell.savedSheets.deleteContactSheet(id);
}

void SheetBrowserViewModel::takeFromTrash(const QUuid &id)
{
    m_shell.savedSheets.restoreContactSheet(id);
}

void SheetBrowserViewModel::deletePermanently(const QUuid &id)
{
    m_shell.savedSheets.deletePermanently(id);
}
