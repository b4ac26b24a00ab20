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
    shell.pages.add({WorkspaceMode::contactSheet}, {"Comparison/ContactSheetWorkspace", &m_sheet});
    shell.pages.add({WorkspaceMode::contactSheets}, {"Comparison/SheetBrowserView", &m_browser});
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
    if (!SavedSheets::canCompare(items.ids.size()))
        return {};
    return Choice{.title = u"Compare %1 Items"_s.arg(items.ids.size()), .action = compare, .enabled = !items.clicked.deletedAt};
}
