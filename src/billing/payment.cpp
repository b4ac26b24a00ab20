#include "billing/payment.h"

#include "billing/credits_provider.h"
#include "providers/fal_provider.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

Payment::Payment(const Shell &shell, const Outside &outside)
    : m_shell(shell)
    , m_outside(outside)
    , m_secrets(outside.keyring ? outside.keyring() : nullptr, {rawText(ProviderID::fal), rawText(ProviderID::credits)})
{
    m_providerSession.offersCredits = [gateway = QPointer(&m_gateway)] { return gateway && gateway->exists(); };
    const std::chrono::milliseconds pollEvery = outside.pollEvery.value_or(std::chrono::seconds(2));
    m_providers.add(ProviderID::fal, std::make_unique<FalProvider>(m_providerSession, shell.catalog, m_pricing, pollEvery));
    m_providers.add(ProviderID::credits, std::make_unique<CreditsImageProvider>(m_gateway, shell.catalog));

    connect(&shell.store, &LibraryStore::used, &m_usage, &UsageStats::note);
    connect(&shell.state, &WorkspaceState::used, &m_usage, [this](const QString &event) { m_usage.note(event); });
}

void Payment::start()
{
    m_account.followCreditChanges();
    m_usage.start();
}
