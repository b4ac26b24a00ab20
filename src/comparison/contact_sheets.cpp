#include "comparison/contact_sheets.h"

#include "shell/commands.h"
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
    shell.commands.addForItems(107, [this](const ItemTargets &items) -> QList<Choice> {
        if (!SavedSheets::canCompare(items.ids.size()))
            return {};
        return {{.title = u"Compare %1 Items"_s.arg(items.ids.size()),
            .action = [this] { m_browser.openComparison(); },
            .enabled = !items.clicked.deletedAt}};
    });
}
