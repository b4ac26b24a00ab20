#include "billing/payment_texts.h"

#include "base/text.h"
#include "billing/payment.h"
#include "model/spend.h"

QString payerTitle(Billing billing)
{
    return billing == Billing::credits ? u"Pelora Credits"_s : u"My fal.ai Key (BYOK)"_s;
}

QString payerExplanation(Billing billing)
{
    return billing == Billing::credits ? u"Pay per image from your Pelora balance. No key to set up."_s
                                       : u"Bring your own key (BYOK). fal.ai bills your account directly."_s;
}

QStringList Purchase::models() const
{
    QStringList ids = model ? QStringList{*model} : QStringList();
    for (const GenerationRequest &request : requests)
        ids.append(request.model);
    return ids;
}

ProviderID Purchase::named() const
{
    return requests.isEmpty() ? ProviderID::fal : requests.first().provider;
}

Billing Purchase::payer(const BillingState &billing) const
{
    return billing.payer(named()) == ProviderID::credits ? Billing::credits : Billing::ownKey;
}

static std::optional<QString> creditsFor(const Purchase &purchase, const OrderCost &cost, const BillingState &billing)
{
    if (const auto credits = cost.allCredits())
        return counted(*credits, u"credit"_s);
    const std::optional<CreditPrice> price = purchase.model ? billing.price(*purchase.model) : std::nullopt;
    if (!price || cost.credits)
        return std::nullopt;
    return price->per == u"second"_s ? price->label() : counted(price->credits * purchase.count, u"credit"_s);
}

QString payingWithText(const Purchase &purchase, Payment &payment)
{
    const QString dot = u" · "_s;
    const BillingState &billing = payment.billing();
    const OrderCost cost = payment.spending().cost(purchase.requests);
    if (purchase.payer(billing) == Billing::ownKey) {
        const std::optional<double> usd = purchase.usd ? purchase.usd : cost.dollars;
        return u"Paid by your fal.ai key"_s + (usd ? dot + Spend::estimate(*usd, true) : QString());
    }
    if (!std::ranges::all_of(purchase.models(), [&](const QString &id) { return billing.accepts(id); })) {
        return u"Credits cannot pay for this model yet. "_s
            + (billing.ownKeyAllowed() ? u"Switch Pay With to your fal.ai key in the composer."_s : u"Choose another."_s);
    }
    const std::optional<QString> credits = creditsFor(purchase, cost, billing);
    return u"Paid with Pelora Credits"_s + (credits ? dot + *credits : QString());
}
