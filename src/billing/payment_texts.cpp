#include "billing/payment_texts.h"

#include "base/text.h"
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

static std::optional<QString> creditsFor(const Purchase &purchase, const FalModel *model, const BillingState &billing)
{
    const std::optional<CreditPrice> price = purchase.model ? billing.price(*purchase.model) : std::nullopt;
    if (!price)
        return std::nullopt;
    if (purchase.request)
        return counted(price->estimate(*purchase.request, model), u"credit"_s);
    if (price->per != u"second"_s)
        return counted(price->credits * purchase.count, u"credit"_s);
    return price->label();
}

QString payingWithText(const Purchase &purchase, const FalModel *model, const BillingState &billing)
{
    const QString dot = u" · "_s;
    if (billing.current() == Billing::ownKey)
        return u"Paid by your fal.ai key"_s + (purchase.usd ? dot + Spend::estimate(*purchase.usd, true) : QString());
    if (purchase.model && !billing.accepts(*purchase.model)) {
        return u"Credits cannot pay for this model yet. "_s
            + (billing.ownKeyAllowed() ? u"Switch Pay With to your fal.ai key in the composer."_s : u"Choose another."_s);
    }
    const std::optional<QString> credits = creditsFor(purchase, model, billing);
    return u"Paid with Pelora Credits"_s + (credits ? dot + *credits : QString());
}
