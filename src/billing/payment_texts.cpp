#include "billing/payment_texts.h"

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

QList<GenerationRequest> Purchase::priced() const
{
    if (!requests.isEmpty() || !model)
        return requests;
    GenerationRequest request;
    request.model = *model;
    request.count = count;
    return {request};
}

QString payingWithText(const Purchase &purchase, Payment &payment)
{
    const QString dot = u" · "_s;
    const Spending &spending = payment.spending();
    const QList<GenerationRequest> priced = purchase.priced();
    if (spending.payer(priced) == Billing::ownKey) {
        const std::optional<double> usd = purchase.usd ? purchase.usd : spending.cost(purchase.requests).dollars;
        return u"Paid by your fal.ai key"_s + (usd ? dot + Spend::estimate(*usd, true) : QString());
    }
    if (!spending.canPay(priced)) {
        return u"Credits cannot pay for this model yet. "_s
            + (payment.billing().ownKeyAllowed() ? u"Switch Pay With to your fal.ai key in the composer."_s
                                                 : u"Choose another."_s);
    }
    const std::optional<qint64> credits = spending.cost(priced).allCredits();
    return u"Paid with Pelora Credits"_s + (credits ? dot + Spend::price(*credits) : QString());
}
