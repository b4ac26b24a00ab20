#include "gallery/gallery.h"

#include "billing/billing_state.h"
#include "shell/app_bus.h"
#include "shell/commands.h"
#include "shell/pages.h"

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
    followBilling();
    shell.pages.add({WorkspaceMode::gallery, WorkspaceMode::searchResults}, {"Gallery/GalleryView", &m_grid});
    shell.commands.add(WorkspaceMenu::search, [this] {
        return Choice{.title = u"Search Media"_s, .action = [this] { Q_EMIT m_shell.bus.peloraSearch(); }, .keys = u"Ctrl+F"_s};
    });
}
