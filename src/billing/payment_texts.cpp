#include "billing/payment_texts.h"

#include "base/text.h"
#include "model/spend.h"

QString payerTitle(Billing billing)
{
    return billing == Billing::credits ? QStringLiteral("Pelora Credits") : QStringLiteral("My fal.ai Key (BYOK)");
}

QString payerExplanation(Billing billing)
{
    return billing == Billing::credits ? QStringLiteral("Pay per image from your Pelora balance. No key to set up.")
                                       : QStringLiteral("Bring your own key (BYOK). fal.ai bills your account directly.");
}

static std::optional<QString> creditsFor(const Purchase &purchase, const FalModel *model, const BillingState &billing)
{
    const std::optional<CreditPrice> price = purchase.model ? billing.price(*purchase.model) : std::nullopt;
    if (!price)
        return std::nullopt;
    if (purchase.request)
        return counted(price->estimate(*purchase.request, model), QStringLiteral("credit"));
    if (price->per != QStringLiteral("second"))
        return counted(price->credits * purchase.count, QStringLiteral("credit"));
    return price->label();
}

QString payingWithText(const Purchase &purchase, const FalModel *model, const BillingState &billing)
{
    const QString dot = QStringLiteral(" · ");
    if (billing.current() == Billing::ownKey)
        return QStringLiteral("Paid by your fal.ai key")
            + (purchase.usd ? dot + Spend::estimate(*purchase.usd, true) : QString());
    if (purchase.model && !billing.accepts(*purchase.model)) {
        return QStringLiteral("Credits cannot pay for this model yet. ")
            + (billing.ownKeyAllowed() ? QStringLiteral("Switch Pay With to your fal.ai key in the composer.")
                                       : QStringLiteral("Choose another."));
    }
    const std::optional<QString> credits = creditsFor(purchase, model, billing);
    return QStringLiteral("Paid with Pelora Credits") + (credits ? dot + *credits : QString());
}
