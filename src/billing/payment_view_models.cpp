#include "billing/payment_view_models.h"

#include "billing/account_store.h"
#include "billing/account_view_model.h"
#include "billing/credits_client.h"
#include "billing/payment.h"
#include "shell/pages.h"

CreditBalanceViewModel::CreditBalanceViewModel(const BillingState &billing, const AccountStore &account, SettingsTabs &tabs)
    : m_account(account)
    , m_tabs(tabs)
{
    connect(&billing, &BillingState::changed, this, &CreditBalanceViewModel::changed);
}

QString CreditBalanceViewModel::balance() const
{
    return m_account.signedIn() && m_account.info() ? CreditsClient::display(m_account.info()->credits.available) : QString();
}

QString CreditBalanceViewModel::tip() const
{
    return u"Your Pelora Credits balance: %1 credits. Click for account and credit settings."_s.arg(balance());
}

QString CreditBalanceViewModel::spoken() const
{
    return u"Credit balance, %1 credits"_s.arg(balance());
}

void CreditBalanceViewModel::open()
{
    m_tabs.show(AccountViewModel::title());
}

PayWithViewModel::PayWithViewModel(BillingState &billing)
    : m_billing(billing)
{
    connect(&billing, &BillingState::changed, this, &PayWithViewModel::changed);
}

QString PayWithViewModel::title() const
{
    return m_billing.current() == Billing::credits ? u"Pay with Credits"_s : u"Pay with fal.ai Key"_s;
}

QString PayWithViewModel::symbol() const
{
    return m_billing.current() == Billing::credits ? u"c.circle.fill"_s : u"key"_s;
}

QList<Choice> PayWithViewModel::menu()
{
    QList<Choice> choices;
    for (const Billing payer : {Billing::credits, Billing::ownKey}) {
        if (payer == Billing::credits || m_billing.ownKeyAllowed()) {
            choices.append({.title = payerTitle(payer),
                .action = [this, payer] { m_billing.setPicked(payer); },
                .selected = payer == m_billing.current()});
        }
    }
    return choices;
}

PayingWithViewModel::PayingWithViewModel(Payment &payment)
    : m_payment(payment)
{
    connect(&payment.billing(), &BillingState::changed, this, &PayingWithViewModel::askForPrice);
    connect(&payment.billing(), &BillingState::pricesChanged, this, &PayingWithViewModel::changed);
    connect(&payment.pricing(), &FalPricing::changed, this, &PayingWithViewModel::changed);
}

void PayingWithViewModel::setPurchase(const Purchase &purchase)
{
    m_purchase = purchase;
    askForPrice();
}

void PayingWithViewModel::askForPrice()
{
    const QList<GenerationRequest> priced = m_purchase.priced();
    QStringList models;
    for (const GenerationRequest &request : priced)
        models.append(request.model);
    m_payment.spending().askForPrices(models, priced.isEmpty() ? ProviderID::fal : priced.first().provider);
    Q_EMIT changed();
}

QString PayingWithViewModel::tip() const
{
    return payerExplanation(m_payment.spending().payer(m_purchase.priced()));
}

bool PayingWithViewModel::canPay() const
{
    return m_payment.spending().canPay(m_purchase.priced());
}

QString PayingWithViewModel::shortfall() const
{
    const Spending &spending = m_payment.spending();
    const auto shortfall = spending.shortfall(spending.cost(m_purchase.priced()));
    return shortfall ? shortfall->text() : QString();
}
