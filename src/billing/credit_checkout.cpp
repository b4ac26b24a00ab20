/*
 * Opens the payment page for a pack or a plan in the browser, and learns from the account's
 * purchased total when bought credits have come. After the page has opened, buy() has watch()
 * reload the account at intervals; each new info reaches landed(), which compares the total with
 * m_before and announces a rise. A change of the gateway goes to forget(), which ends the watch
 * and raises m_signIns, so that a checkout still waiting for its reply is cancelled.
 */
#include "billing/credit_checkout.h"

#include "base/task.h"
#include "base/text.h"
#include "billing/account_store.h"
#include "billing/gateway.h"
#include "billing/outside.h"

using namespace std::chrono_literals;

static QString newKey()
{
    return uuidText(QUuid::createUuid());
}

CreditCheckout::CreditCheckout(Gateway &gateway, AccountStore &account, const Outside &outside)
    : m_gateway(gateway)
    , m_account(account)
    , m_outside(outside)
    , m_purchaseKey(newKey())
{
    connect(&account, &AccountStore::infoChanged, this, &CreditCheckout::landed);
    connect(&gateway, &Gateway::changed, this, &CreditCheckout::forget);
}

CreditCheckout::~CreditCheckout()
{
    m_watch.request_stop();
}

bool CreditCheckout::isOffered() const
{
    return !m_outside.checkoutHosts.isEmpty() && m_outside.browse;
}

// What was bought with another account is none of this one's.
void CreditCheckout::forget()
{
    ++m_signIns;
    m_watch.request_stop();
    m_awaiting = false;
    m_purchaseKey = newKey();
    m_arrivedCredits = 0;
    setSeen();
}

void CreditCheckout::setSeen()
{
    m_arrived.clear();
    Q_EMIT arrivedChanged();
}

QCoro::Task<> CreditCheckout::buy(QString packID)
{
    const QString path = u"v1/checkout"_s;
    const QJsonObject body{{"pack_id", packID}};
    // Ordering the same pack again sends the same key until credits have landed or the gateway has
    // changed. The pack's ID keeps orders of different packs apart.
    const QString key = m_purchaseKey + u':' + packID;
    co_await m_whileAlive(checkout(path, body, key));
    watchForPurchase();
}

QCoro::Task<> CreditCheckout::subscribe(QString planID)
{
    return checkout(u"v1/subscribe"_s, {{"plan_id", planID}}, newKey());
}

QCoro::Task<> CreditCheckout::checkout(QString path, QJsonObject body, QString key)
{
    const int signIn = m_signIns;
    const CreditsClient client = m_gateway.client();
    const QJsonValue reply = co_await m_whileAlive(client.post(path, body, key));
    // The reply belongs to the account that asked. If that has changed during the wait, its page
    // must not open.
    if (signIn != m_signIns)
        throw Cancelled();
    if (!m_outside.browse(checkoutURL(reply)))
        throw PeloraError(u"Your browser could not be opened."_s);
}

QUrl CreditCheckout::checkoutURL(const QJsonValue &reply) const
{
    const QString address = fromJson<QString>(reply[u"checkout_url"]);
    const QUrl url(address, QUrl::StrictMode);
    if (!url.isValid() || !address.startsWith(u"https://") || !m_outside.checkoutHosts.contains(url.host())
        || url.authority().contains(u'@'))
        throw PeloraError(u"Invalid checkout address."_s);
    return url;
}

void CreditCheckout::watchForPurchase()
{
    m_watch.request_stop();
    m_watch = {};
    m_awaiting = true;
    // Without info there is nothing to compare with yet, so the first info that landed() gets
    // becomes the starting point.
    m_before = m_account.info() ? std::optional(m_account.info()->credits.purchased) : std::nullopt;
    watch(m_watch.get_token());
}

// A payment takes its time. What is confirmed only later arrives with any other refresh.
QCoro::Task<> CreditCheckout::watch(std::stop_token stop)
{
    constexpr int mostPolls = 90;
    const std::chrono::milliseconds pollEvery = m_outside.pollEvery.value_or(4s);
    // At the default interval, 90 polls take six minutes, plus the time of the reloads.
    for (int poll = 0; poll < mostPolls; ++poll) {
        try {
            co_await m_whileAlive(pause(pollEvery, stop));
            throwIfStopped(stop);
            co_await m_whileAlive(m_account.reload());
        } catch (const Cancelled &) {
            co_return;
        } catch (const PeloraError &) {
            // The next one may succeed.
        }
    }
}

void CreditCheckout::landed()
{
    if (!m_awaiting || !m_account.info())
        return;
    const qint64 purchased = m_account.info()->credits.purchased;
    // The starting point follows the total down. If it goes from 500 to 480 credits and then to
    // 980, 500 have arrived, not 480.
    if (!m_before || purchased <= *m_before) { // work that ends meanwhile takes from them
        m_before = purchased;
        return;
    }
    // Cleared before the signals below, so that a reload they may cause doesn't count the same
    // rise again.
    m_awaiting = false;
    m_watch.request_stop();
    m_purchaseKey = newKey();
    m_arrivedCredits = purchased - *m_before;
    m_arrived = arrival(m_arrivedCredits);
    Q_EMIT arrivedChanged();
    Q_EMIT m_gateway.peloraCreditsChanged();
}

QString CreditCheckout::arrival(qint64 microcredits)
{
    constexpr qint64 oneCredit = 1'000'000;
    if (microcredits < 1)
        return {};
    return CreditsClient::display(microcredits) + (microcredits == oneCredit ? u" credit added"_s : u" credits added"_s);
}
