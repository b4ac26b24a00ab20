/*
 * Asks for the prices of the offered models and puts them into words, from one of two sources: the
 * billing state when credits pay, the fal price list otherwise. Prices aren't stored here;
 * `text()` reads the source that fits the current payer at the time of the call.
 */
#include "picker/model_picker_pricing.h"

#include "billing/payment.h"
#include "model/spend.h"
#include "picker/model_picker_row.h"

ModelPickerPricing::ModelPickerPricing(const FalCatalog &catalog, Payment &payment)
    : m_catalog(catalog)
    , m_payment(payment)
{
    connect(&payment.billing(), &BillingState::pricesChanged, this, &ModelPickerPricing::changed);
    connect(&payment.pricing(), &FalPricing::changed, this, &ModelPickerPricing::changed);
    // The busy state counts as a change too, since the picker words a missing price differently
    // while prices are loading.
    connect(this, &ViewModel::busyChanged, this, &ModelPickerPricing::changed);
}

QStringList ModelPickerPricing::modelIDs(const FalCatalog &catalog)
{
    const QList<FalModel> models = catalog.models();
    QStringList ids;
    for (const FalCatalog::Category &category : FalCatalog::categories()) {
        for (const ModelPickerRow &row : ModelPickerRow::rows(category.id, FalCatalog::recommended(category.id), models))
            ids.append(row.modelID());
    }
    // Sorted, so that `refresh()` can compare two lists without regard to the order in the
    // catalog. A model listed under two categories is asked for once.
    ids.sort();
    ids.removeDuplicates();
    return ids;
}

void ModelPickerPricing::refresh()
{
    const QStringList ids = modelIDs(m_catalog);
    BillingState &billing = m_payment.billing();
    const bool inCredits = billing.current() == Billing::credits;
    const QString key = !inCredits && billing.hasFalKey() ? *billing.key(ProviderID::fal) : QString();
    const std::pair asked(ids, inCredits);
    // A repeated call joins the running request, but a new payer or another set of models starts
    // its own.
    if (busy() && asked == m_asked)
        return;
    m_asked = asked;
    run(inCredits ? billing.refresh(ids) : m_payment.pricing().refresh(ids, key, m_payment.providerSession()));
}

std::optional<QString> ModelPickerPricing::text(const QString &modelID) const
{
    if (m_payment.billing().current() == Billing::credits)
        return m_payment.billing().label(modelID);
    const std::optional<ModelPrice> price = m_payment.pricing().price(modelID);
    return price ? listPrice(*price) : std::nullopt;
}

std::optional<QString> ModelPickerPricing::listPrice(const ModelPrice &price)
{
    // The first word found in the unit wins: 0.1 per "Images" becomes "$0.10 / image", while a
    // price below 0.1 gets a third decimal. A unit with none of these words gives no price.
    for (const char *unit : {"megapixel", "image", "second"}) {
        if (price.unit.contains(QLatin1String(unit), Qt::CaseInsensitive)) {
            const QString dollars = Spend::dollars(price.unitPrice, price.unitPrice < 0.1 ? 3 : 2);
            return u"%1 / %2"_s.arg(dollars, QLatin1String(unit));
        }
    }
    return std::nullopt;
}
