/*
 * Decides whether a request is paid with credits or with the user's own key, and keeps the credit
 * prices that the gateway has given. The decision is worked out at each call from the settings,
 * the keyring, the gateway and the account's info, so no copy of it can go stale; changed() tells
 * when to ask again. Prices come through refresh(), which hands what is unknown or old to fetch();
 * that asks in batches through pricesOf() and stores the answers with learn(). Overlapping calls
 * share one request by way of m_fetching.
 */
#include "billing/billing_state.h"

#include "base/secrets.h"
#include "base/settings.h"
#include "billing/account_store.h"
#include "billing/gateway.h"

#include <QCoroFuture>
#include <QPromise>

static const auto payWithKey = u"payWith"_s;
static constexpr double changesSoon = 300; // seconds after which a price, or that there is none, may be out of date

BillingState::BillingState(
    Settings &settings, Secrets &secrets, Gateway &gateway, const AccountStore &account, std::function<double()> now)
    : m_settings(settings)
    , m_secrets(secrets)
    , m_gateway(gateway)
    , m_account(account)
    , m_now(std::move(now))
{
    connect(&secrets, &Secrets::changed, this, &BillingState::changed);
    connect(&account, &AccountStore::infoChanged, this, &BillingState::changed);
    connect(&settings, &Settings::changed, this, [this](const QString &key) {
        if (key == payWithKey)
            Q_EMIT changed();
    });
    // Another gateway, or another account, has prices of its own.
    connect(&gateway, &Gateway::changed, this, [this] {
        m_prices.clear();
        m_answered.clear();
        // Whoever already waits for one of these futures holds a copy and is still released,
        // because fetch() finishes its promise even when it drops the answers.
        m_fetching.clear();
        m_tokenRefused = false;
        Q_EMIT changed();
        Q_EMIT pricesChanged();
    });
}

bool BillingState::hasGateway() const
{
    return m_gateway.exists();
}

bool BillingState::ownKeyAllowed() const
{
    // With a gateway, the own key counts only once the account's info has been loaded and lists
    // the feature; until then the answer is no.
    return !hasGateway() || (m_account.info() && m_account.info()->features.contains(u"byok"));
}

bool BillingState::hasFalKey() const
{
    try {
        return key(ProviderID::fal).has_value();
    } catch (const PeloraError &) {
        // An unreadable keyring counts as no key here, while lacksKey() doesn't report one as
        // missing either. The two aren't opposites.
        return false;
    }
}

bool BillingState::lacksKey(ProviderID provider) const
{
    try {
        return !key(provider);
    } catch (const PeloraError &) {
        return false;
    }
}

bool BillingState::mustSignInAgain() const
{
    return m_account.mustSignInAgain();
}

bool BillingState::canGenerate() const
{
    // True as well while the keyring can't be read, so work still has to go through
    // checkPayment().
    return !lacksKey(hasGateway() ? ProviderID::credits : ProviderID::fal);
}

Billing BillingState::picked() const
{
    if (!hasGateway())
        return Billing::ownKey;
    return m_settings.get<Billing>(payWithKey).value_or(hasFalKey() ? Billing::ownKey : Billing::credits);
}

void BillingState::setPicked(Billing billing)
{
    m_settings.set(payWithKey, billing);
}

Billing BillingState::current() const
{
    // A pick of the own key is overruled, not erased, while the account doesn't allow it, and
    // holds again once it does.
    return ownKeyAllowed() ? picked() : Billing::credits;
}

bool BillingState::creditsChosen() const
{
    return current() == Billing::credits;
}

ProviderID BillingState::payer(ProviderID named) const
{
    if (named == ProviderID::credits && !hasGateway())
        return ProviderID::fal;
    // A request that names fal goes to credits when these are what pays now; one that names
    // credits falls back to fal in a build without a gateway. Any other provider stays as named.
    return named == ProviderID::fal && current() == Billing::credits ? ProviderID::credits : named;
}

QCoro::Task<> BillingState::keysReady()
{
    return m_secrets.ready();
}

std::optional<QString> BillingState::key(ProviderID provider) const
{
    const auto key = provider == ProviderID::credits ? m_gateway.token() : m_secrets.read(rawText(provider));
    // An empty text counts as no key, so callers have only one case of absence to handle.
    return key && !key->isEmpty() ? key : std::nullopt;
}

std::optional<QString> BillingState::keyOrUnlock(ProviderID provider) const
{
    try {
        return key(provider);
    } catch (const PeloraError &) {
        m_secrets.ready(); // offers to unlock the keyring, for the user's next try
        throw;
    }
}

QString BillingState::checkPayment(ProviderID provider) const
{
    if (provider == ProviderID::credits)
        m_gateway.require();
    if (const auto found = keyOrUnlock(provider))
        return *found;
    if (provider != ProviderID::credits) {
        throw PeloraError(u"Add your fal.ai key under Settings → fal.ai Key"_s
            + (hasGateway() ? u", or switch Pay With to Pelora Credits."_s : u"."_s));
    }
    throw PeloraError(u"Sign in under Settings → Account to pay with Pelora Credits"_s
        + (ownKeyAllowed() ? u", or switch Pay With to your own fal.ai key."_s : u"."_s));
}

std::optional<ProviderID> BillingState::questionPayer() const
{
    // The own key comes first if it is also what pays now, then the signed-in account, and last
    // the own key even though credits are picked. So somebody who picked credits but is signed out
    // can still ask with a stored key.
    const bool hasKey = ownKeyAllowed() && hasFalKey();
    if (hasKey && current() == Billing::ownKey)
        return ProviderID::fal;
    if (hasGateway() && m_account.signedIn())
        return ProviderID::credits;
    return hasKey ? std::optional(ProviderID::fal) : std::nullopt;
}

ProviderID BillingState::checkQuestionPayer() const
{
    if (const auto payer = questionPayer())
        return *payer;
    if (!hasGateway())
        checkPayment(ProviderID::fal);
    // Called only for its exception: while the keyring is unreadable, the user gets that error and
    // not the advice to sign in.
    keyOrUnlock(ProviderID::credits);
    throw PeloraError(u"Sign in under Settings → Account to use Pelora Credits for this"_s
        + (ownKeyAllowed() ? u", or add your own fal.ai key under Settings → fal.ai Key."_s : u"."_s));
}

QCoro::Task<> BillingState::refresh(QStringList ids, double oldest)
{
    if (!hasGateway())
        co_return;
    ids.removeDuplicates();
    // These have to be collected before the list is cut down, which drops the ids that another
    // call is fetching. They are awaited at the end, so that this call also returns with their
    // answers.
    QList<QFuture<void>> running;
    for (const QString &id : ids) {
        if (m_fetching.contains(id))
            running.append(m_fetching.value(id));
    }
    ids.removeIf([&](const QString &id) {
        // With the default of 3600, a price that is 1000 seconds old is kept, but an answer
        // without a usable price is asked for again, since that holds for 300 seconds only.
        const bool isKnown = m_answered.contains(id) && m_now() - m_answered.value(id) <= (price(id) ? oldest : changesSoon);
        return isKnown || m_fetching.contains(id);
    });
    co_await m_whileAlive(fetch(ids));
    for (const QFuture<void> &other : running)
        co_await m_whileAlive(other);
}

QCoro::Task<> BillingState::refreshForOrder(QStringList ids)
{
    std::stop_source answered;
    // Not awaited, so it runs beside the pause below. If the patience runs out first, the request
    // goes on and its prices still arrive later. The copy of the stop source shares its state, so
    // it remains usable after this coroutine has ended.
    refreshUntil(answered, ids);
    const QFuture<void> waiting = pause(orderPatience, answered.get_token());
    try {
        co_await m_whileAlive(waiting);
    } catch (const Cancelled &) {
        // The prices are there.
    }
}

QCoro::Task<> BillingState::refreshUntil(std::stop_source answered, QStringList ids)
{
    co_await m_whileAlive(refresh(ids, changesSoon));
    answered.request_stop();
}

// Whoever has to sign in again sees the prices all the same, like anybody without an account.
QCoro::Task<QJsonObject> BillingState::pricesOf(QStringList ids, CreditsClient client)
{
    const QString path = u"v1/prices"_s;
    const QJsonObject body{{"models", toJson(ids)}};
    // Runs twice at most: a 401 to a request with a token clears the token and tries once more
    // without one, and any error to that second request is thrown.
    for (;;) {
        try {
            const QJsonValue reply = co_await m_whileAlive(client.post(path, body));
            // An answer to an anonymous request says nothing about the token, so it leaves the
            // flag alone.
            if (!client.token.isEmpty())
                m_tokenRefused = false;
            co_return fromJson<QJsonObject>(reply[u"prices"]);
        } catch (const GatewayError &error) {
            if (error.status != 401 || client.token.isEmpty())
                throw;
        }
        client.token.clear();
        // So the account finds out that its token isn't valid any more. It is told once: if the token is valid all the same, the
        // account's answer has whoever shows a price ask for it again.
        if (!std::exchange(m_tokenRefused, true))
            Q_EMIT m_gateway.peloraCreditsChanged();
    }
}

QCoro::Task<> BillingState::fetch(QStringList ids)
{
    constexpr qsizetype mostAtOnce = 30;
    bool isLeft = false; // the gateway or the account, which may have other prices than the next
    const QObject context;
    // The connection ends with the context object, and so with this coroutine, whose local flag
    // the lambda refers to.
    connect(&m_gateway, &Gateway::changed, &context, [&] { isLeft = true; });
    QPromise<void> done;
    done.start();
    // Entered before the first wait, so that a refresh() that comes in meanwhile finds them. All
    // ids share one future: with 70 of them, in batches of 30, 30 and 10, whoever waits for one
    // waits for all three batches.
    for (const QString &id : ids)
        m_fetching.insert(id, done.future());
    for (qsizetype first = 0; first < ids.size(); first += mostAtOnce) {
        const QStringList batch = ids.mid(first, mostAtOnce);
        std::optional<QJsonObject> answer; // none: what was known stays, and is asked for again next time
        try {
            const CreditsClient client = m_account.signedIn() ? m_gateway.client() : m_gateway.anonymousClient();
            answer = co_await m_whileAlive(pricesOf(batch, client));
        } catch (const std::exception &) {
            // Whoever needs it asks again.
        }
        // This must come before m_fetching is touched. The table has been emptied by then and may
        // already hold entries of a newer fetch for the same ids, which the removal below would
        // take out.
        if (isLeft)
            break;
        for (const QString &id : batch)
            m_fetching.remove(id);
        if (answer)
            learn(batch, *answer);
    }
    done.finish();
}

void BillingState::learn(const QStringList &ids, const QJsonObject &answer)
{
    // Compared at the end, so that a batch emits one signal at most, and none if it only confirms
    // what was known.
    const auto before = m_prices;
    for (const QString &id : ids) {
        m_answered.insert(id, m_now());
        try {
            m_prices.insert(id, fromJson<std::optional<Price>>(answer.value(id)));
        } catch (const JsonError &) {
            // Without an entry, accepts() stays true for this model, whereas a stored empty price
            // makes it false.
            m_prices.remove(id); // it has one, but none that can be shown
        }
    }
    if (m_prices != before)
        Q_EMIT pricesChanged();
}

std::optional<CreditPrice> BillingState::price(const QString &id) const
{
    // Empty both for a model that was never asked about and for one without a price; accepts()
    // tells them apart.
    return m_prices.value(id);
}

bool BillingState::accepts(const QString &id) const
{
    return !m_prices.contains(id) || price(id);
}

std::optional<QString> BillingState::label(const QString &id) const
{
    const auto known = price(id);
    return known ? std::optional(known->label()) : std::nullopt;
}

std::optional<qint64> BillingState::estimate(const GenerationRequest &request, const FalModel *model) const
{
    const auto known = price(request.model);
    return known ? std::optional(known->estimate(request, model)) : std::nullopt;
}
