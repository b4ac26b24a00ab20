#include "audio/audio_model_picker_view_model.h"

#include "billing/payment.h"
#include "model/spend.h"

#include <algorithm>

AudioModelPickerViewModel::AudioModelPickerViewModel(Payment &payment)
    : m_payment(payment)
{
    connect(&payment.billing(), &BillingState::changed, this, [this] {
        update();
        refresh(); // another account has other prices
    });
    connect(&payment.billing(), &BillingState::pricesChanged, this, &AudioModelPickerViewModel::update);
    connect(&payment.pricing(), &FalPricing::changed, this, &AudioModelPickerViewModel::update);
    update();
}

void AudioModelPickerViewModel::setChosen(AudioKind kind, const QString &modelID)
{
    m_kind = kind;
    m_modelID = modelID;
    update();
}

QString AudioModelPickerViewModel::title() const
{
    const QString names[]{u"Voice"_s, u"Music"_s, u"Sound Effect"_s};
    return names[int(m_kind)] + u" model"_s;
}

int AudioModelPickerViewModel::firstChosen() const
{
    const QList<ModelPickerItem> &items = m_items.values();
    const auto chosen = std::ranges::find(items, true, &ModelPickerItem::marked);
    return chosen == items.end() ? 0 : int(chosen - items.begin());
}

QString AudioModelPickerViewModel::note() const
{
    return paysWithCredits() ? u"Paid from your Pelora Credits. A generation that fails costs nothing."_s : QString();
}

bool AudioModelPickerViewModel::paysWithCredits() const
{
    return m_payment.billing().payer(ProviderID::credits) == ProviderID::credits;
}

void AudioModelPickerViewModel::setOpen(bool open)
{
    m_open = open;
    refresh();
}

void AudioModelPickerViewModel::refresh()
{
    if (!m_open)
        return;
    QStringList ids;
    for (const FalModel &model : models(m_kind))
        ids.append(model.id);
    BillingState &billing = m_payment.billing();
    if (paysWithCredits())
        run(billing.refresh(ids));
    else if (billing.hasFalKey())
        run(m_payment.pricing().refresh(ids, *billing.key(ProviderID::fal), m_payment.providerSession()));
}

// The list price, in the units of the credit prices.
static std::optional<QString> dollarPrice(const FalModel &model, const FalPricing &pricing)
{
    const QString unit = pricing.price(model.id).value_or(ModelPrice()).unit;
    const bool byLength = unit.contains(u"second", Qt::CaseInsensitive) || unit.contains(u"minute", Qt::CaseInsensitive);
    const bool byText = unit.contains(u"character", Qt::CaseInsensitive);
    GenerationRequest request;
    if (byLength)
        request.options = {{u"duration"_s, u"60"_s}};
    else if (byText)
        request.prompt = QString(1000, u'a');
    const std::optional<double> dollars = pricing.estimate(request, model);
    if (!dollars)
        return std::nullopt;
    return Spend::text(*dollars, true) + (byLength ? u" / min"_s : byText ? u" / 1,000 chars"_s : QString());
}

std::optional<QString> AudioModelPickerViewModel::price(const FalModel &model) const
{
    if (!paysWithCredits())
        return dollarPrice(model, m_payment.pricing());
    const std::optional<CreditPrice> price = m_payment.billing().price(model.id);
    return price ? std::optional(price->soundLabel()) : std::nullopt;
}

ModelPickerItem AudioModelPickerViewModel::item(const FalModel &model) const
{
    const bool accepted = !paysWithCredits() || m_payment.billing().accepts(model.id);
    const std::optional<QString> price = this->price(model);
    const QString unknown = !paysWithCredits() ? QString() : accepted ? u"Price unavailable"_s : u"Unavailable"_s;
    return {.id = model.id,
        .name = model.name,
        .price = price.value_or(unknown),
        .note = accepted ? model.summary : u"Not available with credits yet"_s,
        .hint = model.summary,
        .spoken = price ? model.name + u", "_s + *price : model.name,
        .marked = model.id == m_modelID,
        .available = accepted || model.id == m_modelID}; // what is chosen already stays usable
}

void AudioModelPickerViewModel::update()
{
    QList<ModelPickerItem> items;
    for (const FalModel &model : models(m_kind))
        items.append(item(model));
    m_items.set(items);
    Q_EMIT changed();
}

void AudioModelPickerViewModel::choose(const QString &id)
{
    const QList<FalModel> offered = models(m_kind);
    const auto model = std::ranges::find(offered, id, &FalModel::id);
    if (model != offered.end() && item(*model).available)
        Q_EMIT chosen(*model);
}
