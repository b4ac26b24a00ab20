#include "composer/composer_costs.h"

#include "base/text.h"
#include "billing/payment.h"
#include "model/spend.h"

ComposerCosts::ComposerCosts(const ComposerState &state, const IntentPreview &preview, Payment &payment)
    : m_state(state)
    , m_preview(preview)
    , m_payment(payment)
{
    connect(&state, &ComposerState::requestChanged, this, &ComposerCosts::change);
    connect(&state, &ComposerState::modelsChanged, this, &ComposerCosts::change);
    connect(&state, &ComposerState::modeChanged, this, &ComposerCosts::change);
    connect(&state, &ComposerState::textChanged, this, [this] {
        const bool hasPrompt = !std::ranges::all_of(m_state.text(), [](QChar each) { return each.isSpace(); });
        if (std::exchange(m_hasPrompt, hasPrompt) != hasPrompt)
            change();
    });
    connect(&preview, &IntentPreview::changed, this, &ComposerCosts::change);
    connect(&payment.billing(), &BillingState::changed, this, &ComposerCosts::change);
    connect(&payment.billing(), &BillingState::pricesChanged, this, &ComposerCosts::change);
    connect(&payment.pricing(), &FalPricing::changed, this, &ComposerCosts::change);
    change();
}

void ComposerCosts::change()
{
    m_figures.reset();
    if (!std::exchange(m_telling, true))
        QMetaObject::invokeMethod(this, &ComposerCosts::tell, Qt::QueuedConnection);
}

void ComposerCosts::tell()
{
    m_telling = false;
    askForPrices();
    Q_EMIT changed();
}

void ComposerCosts::askForPrices()
{
    BillingState &billing = m_payment.billing();
    QStringList ids;
    for (const ComparisonModel &chosen : m_state.availableModels())
        ids.append(chosen.model.id);
    if (billing.current() == Billing::credits)
        billing.refresh(ids);
    const std::pair asked(ids, billing.hasFalKey() ? billing.key(ProviderID::fal).value() : QString());
    if (std::exchange(m_askedPrices, asked) != asked)
        m_payment.pricing().refresh(asked.first, asked.second, m_payment.providerSession());
}

qint64 ComposerCosts::count() const
{
    const auto *generation = std::get_if<Intent::GenerateMedia>(&m_preview.intent());
    return generation && generation->count ? *generation->count : m_state.request().count;
}

const ComposerCosts::Figures &ComposerCosts::figures() const
{
    if (!m_figures)
        m_figures = workOut();
    return *m_figures;
}

ComposerCosts::Figures ComposerCosts::workOut() const
{
    const BillingState &billing = m_payment.billing();
    const QList<FalModel> models = m_state.catalogModels();
    GenerationRequest request = m_state.request();
    request.count = count();

    Figures figures;
    std::optional<double> dollars = models.isEmpty() || billing.creditsChosen() ? std::nullopt : std::optional(0.);
    bool held = false;
    if (!models.isEmpty() && billing.creditsChosen())
        figures.credits.emplace();
    for (const FalModel &model : models) {
        // Each model gets a length that it offers, just as when the request is sent.
        const GenerationRequest one = request.forModel(model.id, &model, billing.creditsChosen());
        if (!figures.credits) {
            const auto cost = m_payment.pricing().estimate(one, model);
            dollars = dollars && cost ? std::optional(*dollars + *cost) : std::nullopt;
            continue;
        }
        if (const auto cost = billing.estimate(one, &model))
            figures.credits->total += *cost;
        else
            figures.credits->missing.append(model.name);
        const auto price = billing.price(model.id);
        held = held || (price && price->upTo == true);
    }
    describe(figures, dollars, held);
    figures.shortfall = findShortfall(figures.credits);
    figures.paymentNote = findPaymentNote(models);
    return figures;
}

void ComposerCosts::describe(Figures &figures, std::optional<double> dollars, bool held) const
{
    const QString credit = u"credit"_s;
    const bool complete = figures.credits && figures.credits->missing.isEmpty();
    const bool partial = figures.credits && !complete && figures.credits->total > 0;
    if (dollars) {
        figures.label = figures.spokenLabel = Spend::estimate(*dollars, true);
        figures.tip = u"Paid by your own fal.ai key. Estimated from fal.ai's list prices; your actual charge may differ."_s;
    } else if (complete) {
        figures.label = (held ? u"up to "_s : QString()) + counted(figures.credits->total, credit);
        figures.spokenLabel = figures.label;
        figures.tip = held ? u"The most this can cost. That many credits are held, and you are charged what the "
                             "generation turns out to cost; a failed generation costs nothing."_s
                           : u"Paid from your Pelora Credits. Large sizes can cost more; a failed generation "
                             "costs nothing."_s;
    } else if (partial) {
        figures.label = u"%1+ credits"_s.arg(figures.credits->total);
        figures.spokenLabel = u"%1 or more credits"_s.arg(figures.credits->total);
        figures.tip = u"At least this many credits. No estimate for %1: a video needs a set length, and a price "
                      "may still be loading."_s.arg(figures.credits->missing.join(u", "_s));
    } else {
        figures.tip = m_preview.isEmpty() ? u"Focus generation input · Ctrl+L"_s : ::label(m_preview.intent()) + u" · Return"_s;
    }
    if (!m_hasPrompt || m_state.mode() != ComposerMode::generation)
        figures.label = figures.spokenLabel = QString();
}

std::optional<ComposerCosts::Shortfall> ComposerCosts::findShortfall(const std::optional<Credits> &credits) const
{
    constexpr qint64 microcredits = 1'000'000;
    const AccountStore &account = m_payment.account();
    const bool asks = m_state.mode() == ComposerMode::generation && m_hasPrompt && credits && credits->missing.isEmpty();
    if (!asks || !account.signedIn() || !account.info())
        return std::nullopt;
    const AccountInfo::Credits &balance = account.info()->credits;
    if ((balance.available + std::max<qint64>(balance.reserved, 0)) / microcredits >= credits->total)
        return std::nullopt;
    return Shortfall{credits->total, CreditsClient::display(balance.available)};
}

// Without a gateway there is nothing but the key. While the keyring is unreadable nobody knows whether there is one.
static bool needsKey(const BillingState &billing)
{
    try {
        return !billing.hasGateway() && !billing.key(ProviderID::fal);
    } catch (const PeloraError &) {
        return false;
    }
}

QString ComposerCosts::findPaymentNote(const QList<FalModel> &models) const
{
    const BillingState &billing = m_payment.billing();
    if (m_state.mode() == ComposerMode::command)
        return {};
    if (!billing.creditsChosen())
        return needsKey(billing) ? u"Add your fal.ai key under Settings → fal.ai Key."_s : QString();
    const QString otherwise = billing.ownKeyAllowed() ? u", or switch Pay With to your own fal.ai key."_s : u"."_s;
    if (!m_payment.account().signedIn())
        return u"Paying with Pelora Credits needs an account. Sign in under Settings → Account"_s + otherwise;
    QStringList unpaid;
    for (const FalModel &model : models) {
        if (!billing.accepts(model.id))
            unpaid.append(model.name);
    }
    if (unpaid.isEmpty())
        return {};
    return u"Credits cannot pay for %1 yet. Choose another model"_s.arg(unpaid.join(u", "_s)) + otherwise;
}
