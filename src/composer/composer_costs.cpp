/*
 * Works out what the next request would cost, whether credits suffice, and the texts that say so.
 * A change of the state, the preview, billing or prices drops the cached figures at once and
 * queues one notification, so a burst of changes is told once. The figures are computed again when
 * a getter next asks for them. For that, workOut() makes one request for each chosen model, prices
 * them together, and derives the label, the shortfall and the payment note.
 */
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
    connect(&state.models(), &ChosenModels::changed, this, &ComposerCosts::change);
    connect(&state, &ComposerState::modeChanged, this, &ComposerCosts::change);
    // Typing counts here only when the prompt turns from blank to filled or back, since the label
    // and the shortfall depend on that. A count written in the text arrives through the preview
    // instead.
    connect(&state, &ComposerState::textChanged, this, [this] {
        const bool hasPrompt = m_state.hasPrompt();
        if (std::exchange(m_hasPrompt, hasPrompt) != hasPrompt)
            change();
    });
    connect(&preview, &IntentPreview::changed, this, &ComposerCosts::change);
    connect(&payment.billing(), &BillingState::changed, this, &ComposerCosts::change);
    connect(&payment.billing(), &BillingState::pricesChanged, this, &ComposerCosts::change);
    connect(&payment.pricing(), &FalPricing::changed, this, &ComposerCosts::change);
    // Queues the first notification, and with it the first request for prices, without waiting for
    // a change.
    change();
}

void ComposerCosts::change()
{
    // The cache goes now although the signal comes later, so a getter called in between works with
    // the new values.
    m_figures.reset();
    // The first change since the last tell() queues a call; those that follow find m_telling true
    // and add none.
    if (!std::exchange(m_telling, true))
        QMetaObject::invokeMethod(this, &ComposerCosts::tell, Qt::QueuedConnection);
}

void ComposerCosts::tell()
{
    // Cleared first, so that a change set off by asking for prices or by a listener queues another
    // round instead of being swallowed.
    m_telling = false;
    askForPrices();
    Q_EMIT changed();
}

void ComposerCosts::askForPrices()
{
    QStringList ids;
    for (const ComparisonModel &chosen : m_state.models().chosenModels())
        ids.append(chosen.model.id);
    m_payment.spending().askForPrices(ids);
}

qint64 ComposerCosts::count() const
{
    // A count in the prompt wins over the chosen one: if the text asks for 4 and the request says
    // 1, the result is 4.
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
    const ChosenModels &chosen = m_state.models(); // while it waits for a model, nobody knows what that will cost
    const QList<FalModel> models = chosen.isWaiting() ? QList<FalModel>() : chosen.catalogModels();
    GenerationRequest request = m_state.request();
    request.count = count();
    QList<GenerationRequest> requests; // each model gets a length that it offers, just as when the request is sent
    for (const FalModel &model : models)
        requests.append(request.forModel(model.id, &model, m_payment.billing().creditsChosen()));

    const Spending &spending = m_payment.spending();
    Figures figures{.cost = spending.cost(requests)};
    describe(figures);
    // The shortfall stays unset in command mode and for a blank prompt, where nothing would be
    // generated.
    if (m_state.mode() == ComposerMode::generation && m_hasPrompt)
        figures.shortfall = spending.shortfall(figures.cost);
    figures.paymentNote = findPaymentNote(models);
    return figures;
}

void ComposerCosts::describe(Figures &figures) const
{
    const auto &[credits, dollars, held] = figures.cost;
    // Complete means that no model is missing from the total. If some are missing, a total of 30
    // reads as "30+ credits", while a total of 0 tells nothing and falls through to the plain tip.
    const bool complete = credits && credits->missing.isEmpty();
    const bool partial = credits && !complete && credits->total > 0;
    if (dollars) {
        figures.label = figures.spokenLabel = Spend::estimate(*dollars, true);
        figures.tip = u"Paid by your own fal.ai key. Estimated from fal.ai's list prices; your actual charge may differ."_s;
    } else if (complete) {
        figures.label = (held ? u"up to "_s : QString()) + Spend::price(credits->total);
        figures.spokenLabel = figures.label;
        figures.tip = held ? u"The most this can cost. That many credits are held, and you are charged what the "
                             "generation turns out to cost; a failed generation costs nothing."_s
                           : u"Paid from your Pelora Credits. Large sizes can cost more; a failed generation "
                             "costs nothing."_s;
    } else if (partial) {
        figures.label = grouped(credits->total) + u"+ credits"_s;
        figures.spokenLabel = grouped(credits->total) + u" or more credits"_s;
        figures.tip = u"At least this many credits. No estimate for %1: a video needs a set length, and a price "
                      "may still be loading."_s.arg(credits->missing.join(u", "_s));
    } else {
        figures.tip = m_preview.isEmpty() ? u"Focus generation input · Ctrl+L"_s : ::label(m_preview.intent()) + u" · Return"_s;
    }
    // Done last because the branches above fill the labels without looking at the prompt or the
    // mode. The tip is kept.
    if (!m_hasPrompt || m_state.mode() != ComposerMode::generation)
        figures.label = figures.spokenLabel = QString();
}

QString ComposerCosts::findPaymentNote(const QList<FalModel> &models) const
{
    const BillingState &billing = m_payment.billing();
    if (m_state.mode() == ComposerMode::command)
        return {};
    if (!billing.creditsChosen()) { // without a gateway there is nothing but the key
        return !billing.hasGateway() && billing.lacksKey(ProviderID::fal) ? u"Add your fal.ai key under Settings → fal.ai Key."_s
                                                                          : QString();
    }
    const QString otherwise = billing.ownKeyAllowed() ? u", or switch Pay With to your own fal.ai key."_s : u"."_s;
    if (billing.lacksKey(ProviderID::credits))
        return u"Paying with Pelora Credits needs an account. Sign in under Settings → Account"_s + otherwise;
    QStringList unpaid;
    for (const FalModel &model : models) {
        if (!billing.accepts(model.id))
            unpaid.append(model.name);
    }
    // Reached only when credits are to pay and an account is there; no note is needed if they
    // cover each chosen model.
    if (unpaid.isEmpty())
        return {};
    return u"Credits cannot pay for %1 yet. Choose another model"_s.arg(unpaid.join(u", "_s)) + otherwise;
}
