#include "video/make_sound_view_model.h"

#include "billing/payment.h"
#include "model/built_in_models.h"
#include "model/spend.h"

#include <algorithm>

MakeSoundViewModel::MakeSoundViewModel(
    const Shell &shell, Payment &payment, Assistant &assistant, SoundOrders &orders, const QUuid &clipID)
    : m_shell(shell)
    , m_payment(payment)
    , m_assistant(assistant)
    , m_orders(orders)
    , m_clipID(clipID)
{
    connect(&m_sound, &SoundControlsViewModel::changed, this, &MakeSoundViewModel::changed);
    connect(&m_voice, &VoiceControlsViewModel::changed, this, &MakeSoundViewModel::changed);
    connect(&payment.billing(), &BillingState::changed, this, &MakeSoundViewModel::changed);
    connect(&payment.billing(), &BillingState::pricesChanged, this, &MakeSoundViewModel::changed);
    connect(&payment.pricing(), &FalPricing::changed, this, &MakeSoundViewModel::changed);
}

void MakeSoundViewModel::setClip(double seconds, bool hasSound)
{
    m_length = seconds;
    m_hasOwn = hasSound;
    m_sound.setLength(seconds);
    m_voice.setLength(seconds);
}

bool MakeSoundViewModel::paysWithCredits() const
{
    return m_payment.billing().payer(ProviderID::credits) == ProviderID::credits;
}

void MakeSoundViewModel::askForPrices()
{
    QStringList ids;
    for (const FalModel &model : builtIn().clipModels + ::models(AudioKind::voice))
        ids.append(model.id);
    m_payment.spending().askForPrices(ids, ProviderID::credits);
}

QList<ChipChoice> MakeSoundViewModel::kinds()
{
    return {{.value = u"effects"_s, .label = u"Sound Effects"_s}, {.value = u"music"_s, .label = u"Music"_s},
        {.value = u"voice"_s, .label = u"Voice"_s}};
}

QString MakeSoundViewModel::kind() const
{
    return kinds()[m_kind].value;
}

void MakeSoundViewModel::setKind(const QString &kind)
{
    const QList<ChipChoice> all = kinds();
    m_kind = Kind(std::ranges::find(all, kind, &ChipChoice::value) - all.begin());
    if (speaks())
        Q_EMIT changed();
    else
        m_sound.setMusic(m_kind == Music);
}

QString MakeSoundViewModel::message() const
{
    return (speaks() ? u"A voice reads your line."_s : u"A model makes sound for the clip."_s)
        + u" When it arrives it is laid under the clip as a new clip, and kept in the gallery too."_s;
}

QString MakeSoundViewModel::titleOf(const FalModel &model) const
{
    if (paysWithCredits()) {
        const std::optional<QString> price = m_payment.billing().label(model.id);
        return price ? model.name + u" · "_s + *price : model.name;
    }
    const std::optional<double> dollars = price(model).dollars;
    return dollars ? model.name + u" · "_s + Spend::estimate(*dollars, true) : model.name;
}

QList<Choice> MakeSoundViewModel::models()
{
    QList<Choice> choices;
    for (const FalModel &model : speaks() ? ::models(AudioKind::voice) : m_sound.models()) {
        choices.append({.title = titleOf(model),
            .action = [this, id = model.id] { speaks() ? m_voice.setModel(id) : m_sound.setModel(id); },
            .selected = model.id == chosen().id});
    }
    return choices;
}

QList<GenerationRequest> MakeSoundViewModel::requests(const FalModel &model) const
{
    if (speaks()) {
        GenerationRequest request = m_voice.request();
        request.model = model.id;
        return request.prompt.isEmpty() ? QList<GenerationRequest>() : QList{request};
    }
    if (m_length <= 0 || unsuitableLength(m_length, model))
        return {};
    return {soundRequest(m_clipID, model, m_sound.prompt(), m_length, m_sound.options())};
}

OrderCost MakeSoundViewModel::price(const FalModel &model) const
{
    return m_payment.spending().cost(requests(model));
}

QString MakeSoundViewModel::warning() const
{
    if (!m_payment.spending().canPay(requests(chosen())))
        return u"Credits cannot pay for %1 yet. Choose another model."_s.arg(chosen().name);
    const std::optional<Shortfall> shortfall = m_payment.spending().shortfall(price());
    return shortfall ? shortfall->text() : QString();
}

QString MakeSoundViewModel::cost() const
{
    const OrderCost price = this->price();
    const QString &name = chosen().name;
    if (const std::optional<qint64> credits = price.allCredits())
        return name + (price.held ? u" · up to "_s : u" · about "_s) + Spend::price(*credits);
    return price.dollars ? name + u" · "_s + Spend::estimate(*price.dollars, true) : name;
}

QString MakeSoundViewModel::action() const
{
    const QString actions[]{u"Make Sound"_s, u"Make Music"_s, u"Make Voice"_s};
    return actions[m_kind];
}

QString MakeSoundViewModel::made() const
{
    const QString things[]{u"a sound"_s, u"music"_s, u"a voice"_s};
    return things[m_kind];
}

bool MakeSoundViewModel::isReady() const
{
    return m_length > 0 && (speaks() ? m_voice.isReady() : m_sound.warning().isEmpty())
        && m_payment.spending().canPay(requests(chosen()));
}

OrderTerms MakeSoundViewModel::terms() const
{
    return m_orders.terms(requests(chosen()).first());
}

QCoro::Task<> MakeSoundViewModel::order(OrderTerms seen)
{
    if (!speaks())
        return m_orders.makeSound(seen, m_clipID, m_sound.model(), m_sound.prompt(), m_length, m_sound.options());
    GenerationRequest request = m_voice.request();
    request.layUnder = m_clipID;
    request.keepOwnSound = m_hasOwn && m_keepOwn;
    return m_orders.order(seen, request, m_clipID);
}
