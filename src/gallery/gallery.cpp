/*
 * Connects the gallery's parts to billing, the shell's pages, sheets and commands, and the search.
 * Billing decides what the items and filters are told, and a changed search switches between the
 * gallery and its results, two modes that share one view.
 */
#include "gallery/gallery.h"

#include "billing/billing_state.h"
#include "shell/app_bus.h"
#include "shell/commands.h"
#include "shell/pages.h"
#include "shell/sheets.h"

Gallery::Gallery(const Shell &shell, const BillingState &billing, Jobs &jobs)
    : m_shell(shell)
    , m_jobs(jobs)
    , m_gettingStarted(shell, billing)
{
    const auto followBilling = [this, &billing] {
        m_items.setOwnKeyAllowed(billing.ownKeyAllowed());
        m_filters.setCreditsKnown(billing.hasGateway());
    };
    connect(&billing, &BillingState::changed, this, followBilling);
    // The signal reports only later changes, so the present state is applied once by hand.
    followBilling();
    addPages();
    shell.sheets.add({"Gallery/ItemDialogsView", &m_dialogs});
    connect(&shell.state, &WorkspaceState::filterChanged, this, &Gallery::followSearch);
    shell.commands.add(WorkspaceMenu::search, [this] {
        return Choice{.title = u"Search Media"_s, .action = [this] { Q_EMIT m_shell.bus.peloraSearch(); }, .keys = u"Ctrl+F"_s};
    });
}

void Gallery::addPages()
{
    CentralPage page{.mode = WorkspaceMode::gallery,
        .page = {"Gallery/GalleryView", &m_grid},
        .listsPlace = [] { return true; },
        .controls = {"Gallery/GalleryControls", &m_filters}};
    // Copied before the tab is set: the results get the same view and controls but no tab of their
    // own.
    CentralPage results = page;
    page.tab = {.rank = 10, .symbol = "square.grid.2x2", .keys = u"Ctrl+1"_s};
    m_shell.pages.add(page);
    results.mode = WorkspaceMode::searchResults;
    results.under = [] { return WorkspaceMode::gallery; };
    m_shell.pages.add(results);
}

// While the gallery shows, a search turns it into its results.
void Gallery::followSearch()
{
    WorkspaceState &state = m_shell.state;
    const QString search = state.filter().search;
    // The search is remembered even while another page shows. Other filter changes leave it equal,
    // and so don't touch the mode.
    if (std::exchange(m_search, search) != search && state.mode().isGallery())
        state.setMode({search.isEmpty() ? WorkspaceMode::gallery : WorkspaceMode::searchResults});
}
