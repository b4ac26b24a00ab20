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
    return {{.symbol = QStringLiteral("square.and.arrow.down"),
                .title = QStringLiteral("Bring in your AI images"),
                .text = QStringLiteral(
                    "Import a folder from Midjourney, ComfyUI or anywhere else. Prompts saved inside the files are recovered."),
                .action = {.title = QStringLiteral("Import a Folder…"),
                    .action = [bus = &m_shell.bus] { Q_EMIT bus->peloraImport(true); }},
                .prominent = true},
        {.symbol = QStringLiteral("folder.badge.gearshape"),
            .title = QStringLiteral("Keep it up to date"),
            .text = QStringLiteral("Watch your downloads or output folder and new files appear here on their own."),
            .action = {.title = QStringLiteral("Watched Folders…"),
                .action = [tabs = &m_shell.settingsTabs] { tabs->show(QStringLiteral("Watched Folders")); }}},
        generate()};
}

GettingStartedCard GettingStarted::generate() const
{
    GettingStartedCard card{.symbol = QStringLiteral("sparkles"), .title = QStringLiteral("Generate")};
    if (m_billing.canGenerate()) {
        card.text = QStringLiteral("Describe an image below and press Return.");
        card.action = {
            .title = QStringLiteral("Write a Prompt"), .action = [bus = &m_shell.bus] { Q_EMIT bus->peloraWritePrompt(); }};
        return card;
    }
    const QString tab = m_billing.hasGateway() ? AccountViewModel::title() : OwnKeyViewModel::title();
    card.action.action = [tabs = &m_shell.settingsTabs, tab] { tabs->show(tab); };
    if (!m_billing.hasGateway()) {
        card.text = QStringLiteral("Add your own fal.ai key.");
        card.action.title = QStringLiteral("Add a Key…");
    } else if (m_billing.ownKeyAllowed()) {
        card.text = QStringLiteral("Sign in to pay with Pelora Credits, or add your own fal.ai key.");
        card.action.title = QStringLiteral("Sign In or Add a Key…");
    } else {
        card.text = QStringLiteral("Sign in to generate with Pelora Credits.");
        card.action.title = QStringLiteral("Sign In…");
    }
    return card;
}
