#pragma once

#include "billing/account_store.h"
#include "billing/account_view_model.h"
#include "billing/billing_state.h"
#include "billing/credit_checkout.h"
#include "billing/gateway.h"
#include "billing/outside.h"
#include "billing/own_key_view_model.h"
#include "billing/payment_view_models.h"
#include "billing/sign_in.h"
#include "billing/spending.h"
#include "billing/usage_stats.h"
#include "providers/fal_pricing.h"
#include "providers/generation_provider.h"
#include "shell/part.h"
#include "shell/shell.h"

// Paying, by the user's own key or by credits: who pays, the providers that run requests either way, the account, and the usage
// counts that go to the same gateway.
class Payment : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool demo READ isDemo CONSTANT)

public:
    Payment(const Shell &shell, const Outside &outside);

    void start(); // as the application starts: follows the balance, and reports usage
    bool isDemo() const { return m_outside.demo; }
    const Outside &outside() const { return m_outside; }

    Secrets &secrets() { return m_secrets; }
    Gateway &gateway() { return m_gateway; }
    AccountStore &account() { return m_account; }
    BillingState &billing() { return m_billing; }
    SignIn &signIn() { return m_signIn; }
    CreditCheckout &checkout() { return m_checkout; }
    const ProviderSession &providerSession() const { return m_providerSession; }
    FalPricing &pricing() { return m_pricing; }
    const ProviderRegistry &providers() const { return m_providers; }
    Spending &spending() { return m_spending; }

private:
    const Shell &m_shell;
    const Outside m_outside;
    Secrets m_secrets;
    Gateway m_gateway{m_shell.settings, m_secrets, m_shell.http, m_outside};
    AccountStore m_account{m_shell.settings, m_secrets, m_gateway};
    BillingState m_billing{m_shell.settings, m_secrets, m_gateway, m_account, m_outside.now};
    SignIn m_signIn{m_shell.settings, m_secrets, m_gateway, m_account, m_outside};
    CreditCheckout m_checkout{m_gateway, m_account, m_outside};
    ProviderSession m_providerSession{&m_shell.http, m_outside.hosts};
    FalPricing m_pricing{m_shell.settings, m_outside.now};
    ProviderRegistry m_providers;
    Spending m_spending{m_shell.alerts, m_shell.catalog, *this};
    PART(UsageStats, usage, m_shell.settings, m_gateway, m_shell.http)
    PART(AccountViewModel, accountPane, m_shell, m_outside, m_secrets, m_gateway, m_account, m_billing, m_signIn, m_checkout)
    PART(OwnKeyViewModel, ownKey, m_secrets, m_billing, m_shell.settingsTabs)
    PART(CreditBalanceViewModel, balance, m_billing, m_account, m_shell.settingsTabs)
    PART(PayWithViewModel, payWith, m_billing)
};
