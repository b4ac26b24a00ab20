#include "gallery/getting_started.h"

#include "billing/account_view_model.h"
#include "billing/billing_state.h"
#include "billing/own_key_view_model.h"
#include "shell/app_bus.h"
#include "shell/pages.h"

GettingStarted::GettingStarted(const Shell &shell, const BillingState &billing)
    : m_shell(shell)
    , m_billing(billing)
{
    connect(&billing, &BillingState::changed, this, &GettingStarted::changed);
}

QList<GettingStartedCard> GettingStarted::cards() const
{
    return {
        {.symbol = u"square.and.arrow.down"_s,
            .title = u"Bring in your AI images"_s,
            .text = u"Import a folder from Midjourney, ComfyUI or anywhere else. Prompts saved inside the files are recovered."_s,
            .action = {.title = u"Import a Folder…"_s, .action = [bus = &m_shell.bus] { Q_EMIT bus->importFolderAsked(); }},
            .prominent = true},
        {.symbol = u"folder.badge.gearshape"_s,
            .title = u"Keep it up to date"_s,
            .text = u"Watch your downloads or output folder and new files appear here on their own."_s,
            .action = {.title = u"Watched Folders…"_s,
                .action = [tabs = &m_shell.settingsTabs] { tabs->show(u"Watched Folders"_s); }}},
        generate()};
}

GettingStartedCard GettingStarted::generate() const
{
    GettingStartedCard card{.symbol = u"sparkles"_s, .title = u"Generate"_s};
    if (m_billing.canGenerate()) {
        card.text = u"Describe an image below and press Return."_s;
        card.action = {.title = u"Write a Prompt"_s, .action = [bus = &m_shell.bus] { Q_EMIT bus->peloraWritePrompt(); }};
        return card;
    }
    const QString tab = m_billing.hasGateway() ? AccountViewModel::title() : OwnKeyViewModel::title();
    card.action.action = [tabs = &m_shell.settingsTabs, tab] { tabs->show(tab); };
    if (!m_billing.hasGateway()) {
        card.text = u"Add your own fal.ai key."_s;
        card.action.title = u"Add a Key…"_s;
    } else if (m_billing.ownKeyAllowed()) {
        card.text = u"Sign in to pay with Pelora Credits, or add your own fal.ai key."_s;
        card.action.title = u"Sign In or Add a Key…"_s;
    } else {
        card.text = u"Sign in to generate with Pelora Credits."_s;
        card.action.title = u"Sign In…"_s;
    }
    return card;
}
