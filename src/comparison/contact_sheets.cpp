/*
 * Registers two pages with the shell, one for the open contact sheet and one for the saved sheets,
 * and offers Compare for items. The open sheet lies under the saved ones, so only the latter has a
 * tab and a search. Both places that offer Compare end in the same call to the browser, which
 * reads the selection anew and gets nothing of the items that were offered.
 */
#include "comparison/contact_sheets.h"

#include "shell/item_actions.h"
#include "shell/pages.h"
#include "store/saved_sheets.h"

ContactSheets::ContactSheets(const Shell &shell, const BillingState &billing, Gallery &gallery, Jobs &jobs)
    : m_shell(shell)
    , m_billing(billing)
    , m_gallery(gallery)
    , m_jobs(jobs)
{
    const auto listsPlace = [this] { return m_browser.listsPlace(); };
    shell.pages.add({.mode = WorkspaceMode::contactSheet, .page = {"Comparison/ContactSheetWorkspace", &m_sheet}, .under = [] {
                         return WorkspaceMode::contactSheets;
                     }});
    shell.pages.add({.mode = WorkspaceMode::contactSheets,
        .page = {"Gallery/CardBrowserView", &m_browser},
        .tab = {{.rank = 20, .symbol = "rectangle.split.2x2", .keys = u"Ctrl+2"_s, .offered = listsPlace}},
        .listsPlace = listsPlace,
        .search = {.placeholder = u"Search contact sheets"_s}});
    shell.itemActions.add(ItemMenu::compare, ActionPlace::menu | ActionPlace::selectionStrip,
        [this](const ItemTargets &items) { return offerComparison(items); });
}

std::optional<Choice> ContactSheets::offerComparison(const ItemTargets &items)
{
    const auto compare = [this] { m_browser.openComparison(); };
    if (items.place == ActionPlace::selectionStrip) {
        if (!m_shell.state.mode().isGallery() || m_browser.comparable().isEmpty())
            return {};
        return Choice{.title = u"Compare"_s, .action = compare};
    }
    // Here the targets are counted whether or not they are in the Trash: 3 items with one of them
    // there still read “Compare 3 Items”, though openComparison() then takes just the 2 live ones.
    if (!SavedSheets::canCompare(items.ids.size()))
        return {};
    return Choice{.title = u"Compare %1 Items"_s.arg(items.ids.size()), .action = compare, .enabled = isLive(&items.clicked)};
}
