/*
 * Stands behind the sheets in which a paid model works on one library sound: it measures the
 * sound, prices the order, tells what speaks against it and places it. Measuring starts in the
 * constructor and ends in m_facts; until then length() is 0, which holds back both price and
 * readiness. Subclasses give the model, its options and the seconds billed, and priced() makes of
 * these the one request on which price, refusal, shortfall and the terms of the order rest. What
 * the sheet shows is read again whenever changed() is emitted.
 */
#include "audio/paid_tool_sheet.h"

#include "base/text.h"
#include "billing/payment.h"
#include "media/engine.h"
#include "media/uploads.h"
#include "model/audio_length.h"
#include "model/spend.h"
#include "shell/sheets.h"
#include "store/library_store.h"

#include <cmath>

// Members are initialised in the order in which the header declares them. m_id must stay before
// m_name and m_file, as sound() looks the record up by it.
PaidToolSheet::PaidToolSheet(
    const Shell &shell, Payment &payment, Assistant &assistant, SoundOrders &orders, const QUuid &soundID)
    : ToolSheet(shell)
    , m_id(soundID)
    , m_name(sound().filename())
    , m_payment(payment)
    , m_orders(orders)
    , m_file(shell.store.requireLibrary().workspace().absolute(sound().localFilePath))
    , m_improvement(
          payment, assistant, [this] { return written(); },
          [this](const AudioPromptImprovement &texts) {
              setExtras(texts.extras);
              setDescribing(texts.text);
          })
{
    connect(this, &ViewModel::busyChanged, this, &PaidToolSheet::changed);
    connect(&payment.billing(), &BillingState::changed, this, &PaidToolSheet::changed);
    connect(&payment.billing(), &BillingState::pricesChanged, this, &PaidToolSheet::changed);
    connect(&payment.pricing(), &FalPricing::changed, this, &PaidToolSheet::changed);
    // A QCoro task starts at once and runs on though its handle is dropped, so the constructor
    // doesn't wait for the length.
    measure();
}

PaidToolSheet::~PaidToolSheet()
{
    m_stop.request_stop();
}

const Asset &PaidToolSheet::sound() const
{
    // The record must exist. Code that may run after the sound is gone looks it up itself and
    // checks for null, as written() does.
    return *m_shell.store.tables().assets.record(m_id);
}

QCoro::Task<> PaidToolSheet::measure()
{
    const QFuture<MediaFacts> measuring = Engine::probe(m_file, m_stop.get_token());
    try {
        const MediaFacts facts = co_await m_whileAlive(measuring);
        m_facts = facts;
    } catch (const PeloraError &) {
        // m_facts stays as it was, so length() remains 0 and isReady() false.
        co_return; // no model could read it either
    }
    Q_EMIT changed();
}

ImproveAudioViewModel::Sound PaidToolSheet::written() const
{
    constexpr qsizetype mostCharacters = 400;
    QMap<QString, QString> known = knownOptions();
    const Generation *made = m_shell.store.tables().generationIndex.first(m_id);
    // The prompt that made the sound tells what is in it. It takes the place of any "source" among
    // the known options.
    if (const QString prompt = made ? made->prompt.trimmed() : QString(); !prompt.isEmpty())
        known.insert(u"source"_s, firstCharacters(prompt, mostCharacters));
    const Asset *sound = m_shell.store.tables().assets.record(m_id); // it may be gone while the sheet fades
    return {.texts = {m_describing, extras()},
        .model = model(),
        .options = known,
        .projectID = sound ? sound->projectID : std::nullopt};
}

void PaidToolSheet::askForPrices(const QList<FalModel> &models)
{
    QStringList ids;
    for (const FalModel &model : models)
        ids.append(model.id);
    m_payment.spending().askForPrices(ids, ProviderID::credits);
}

GenerationRequest PaidToolSheet::priced(const FalModel &model) const
{
    GenerationRequest request = soundToolRequest(model, m_id, m_describing, options());
    // A price may depend on the length, so the billed seconds stand in where the options name no
    // duration: with 42 billed seconds, "42" is priced. The request that SoundOrders builds for
    // the job doesn't get this addition.
    if (!request.options->contains(u"duration"_s))
        request.options->insert(u"duration"_s, QString::number(billedSeconds()));
    return request;
}

OrderCost PaidToolSheet::cost(const FalModel &model) const
{
    return length() > 0 ? m_payment.spending().cost({priced(model)}) : OrderCost();
}

std::optional<QString> PaidToolSheet::price(const FalModel &model) const
{
    const OrderCost cost = this->cost(model);
    // Credits go before dollars. A cost that is held is an upper limit, hence "up to"; with
    // neither sum known there is no price at all.
    if (const std::optional<qint64> credits = cost.allCredits())
        return (cost.held ? u"up to "_s : u"about "_s) + Spend::price(*credits);
    return cost.dollars ? std::optional(Spend::estimate(*cost.dollars, true)) : std::nullopt;
}

QString PaidToolSheet::titleOf(const FalModel &model) const
{
    const BillingState &billing = m_payment.billing();
    const bool inCredits = billing.payer(ProviderID::credits) == ProviderID::credits;
    const std::optional<QString> price = inCredits ? billing.label(model.id) : this->price(model);
    return price ? model.name + u" · "_s + *price : model.name;
}

QString PaidToolSheet::summary() const
{
    const QString seconds = QString::number(std::llround(length()));
    const QString text = (length() > 0 ? audioLength(u"duration"_s, seconds) : unknownLength()) + u" of sound"_s;
    const std::optional<QString> price = this->price(model());
    return price ? text + u" · "_s + *price : text;
}

// Tells only the first reason that applies; empty means that none does. The file is judged only
// once it has been measured, since canSend() needs its facts.
QString PaidToolSheet::refusal() const
{
    if (length() > 0 && !ProviderHTTP::canSend(m_file, m_facts))
        return u"This sound is too long to send. Trim it first."_s;
    if (!m_payment.spending().canPay({priced(model())}))
        return u"Credits cannot pay for %1 yet."_s.arg(model().name);
    return promptTooLong(m_describing, model()).value_or(QString());
}

QString PaidToolSheet::shortfall() const
{
    const std::optional<Shortfall> shortfall = m_payment.spending().shortfall(cost(model()));
    return shortfall ? shortfall->text() : QString();
}

bool PaidToolSheet::isReady() const
{
    const FalModel used = model();
    // Blanks don't count as a description, and only an explicit false in promptRequired lets a
    // model with a prompt go without one.
    const bool isDescribed = !used.hasPrompt || used.promptRequired == false || !m_describing.trimmed().isEmpty();
    return isOpen() && !busy() && length() > 0 && isDescribed && refusal().isEmpty();
}

void PaidToolSheet::setDescribing(const QString &text)
{
    // The new text is stored before the comparison with the old one, so setting the same text
    // again emits nothing.
    if (std::exchange(m_describing, text) != text)
        Q_EMIT changed();
}

void PaidToolSheet::order()
{
    if (!isReady())
        return;
    const OrderTerms seen = m_orders.terms(priced(model()));
    // The text is made now, for the model that was ordered. The notice comes even if the sheet has
    // closed meanwhile, but then the clip tool is left alone, as it may be another one by now.
    run(m_orders.runSoundTool(seen, model(), m_id, m_describing, options()), [this, text = orderedText()] {
        Q_EMIT m_shell.store.notice(text);
        if (isOpen())
            m_shell.sheets.setClipTool(std::nullopt);
    });
}
