/*
 * Holds newly bought credits back from the displayed balance until it is in sight and the
 * application is active, then lets them in after a short delay and keeps them announced for a
 * while. A new arrival or a change of visibility goes to begin(), which cancels the current run
 * and may start reveal(). A run that reaches its end marks the arrival as seen in CreditCheckout,
 * whose signal leads back to begin() and so to rest.
 */
#include "billing/arriving_credits.h"

#include "base/task.h"
#include "billing/account_store.h"
#include "billing/credit_checkout.h"
#include "billing/credits_client.h"

#include <QGuiApplication>

#include <cmath>

ArrivingCredits::ArrivingCredits(const AccountStore &account, CreditCheckout &checkout, Milliseconds before, Milliseconds shown)
    : m_account(account)
    , m_checkout(checkout)
    , m_before(before)
    , m_shown(shown)
{
    connect(&account, &AccountStore::infoChanged, this, &ArrivingCredits::balanceChanged);
    connect(&checkout, &CreditCheckout::arrivedChanged, this, &ArrivingCredits::begin);
    // A run under way goes on when the application loses the focus; only an idle object tries
    // again.
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this] {
        if (!m_running)
            begin();
    });
}

ArrivingCredits::~ArrivingCredits()
{
    m_run.request_stop();
}

double ArrivingCredits::balance() const
{
    if (!m_account.info())
        return 0;
    // With 700 credits available, of which 500 have just arrived, this gives 200 until they are
    // revealed.
    const bool waits = !m_checkout.arrived().isEmpty() && !m_revealed;
    return double(std::max<qint64>(0, m_account.info()->credits.available - (waits ? m_checkout.arrivedCredits() : 0)));
}

QString ArrivingCredits::shown(double microcredits)
{
    constexpr double oneCredit = 1'000'000;
    // A fraction marks a value in mid-roll: 1234567.5 is cut to 1000000, while 1234567 is passed
    // on whole.
    const bool rests = std::floor(microcredits) == microcredits;
    return CreditsClient::display(qint64(rests ? microcredits : std::floor(microcredits / oneCredit) * oneCredit));
}

void ArrivingCredits::setWatched(bool watched)
{
    if (std::exchange(m_watched, watched) != watched)
        begin();
}

void ArrivingCredits::begin()
{
    m_run.request_stop();
    m_run = {};
    setRevealed(false);
    m_running = m_watched && !m_checkout.arrived().isEmpty() && QGuiApplication::applicationState() == Qt::ApplicationActive;
    if (m_running)
        reveal(m_run.get_token());
}

// The balance changes only after whoever animates it knows that it will.
void ArrivingCredits::setRevealed(bool revealed)
{
    m_revealed = revealed;
    if (revealed)
        m_text = m_checkout.arrived();
    Q_EMIT revealedChanged();
    Q_EMIT balanceChanged();
}

QCoro::Task<> ArrivingCredits::reveal(std::stop_token stop)
{
    try {
        co_await m_whileAlive(pause(m_before, stop));
        throwIfStopped(stop);
        setRevealed(true);
        co_await m_whileAlive(pause(m_shown, stop));
        throwIfStopped(stop);
        m_checkout.setSeen(); // which ends this, too
    } catch (const Cancelled &) {
        // Begun anew, or out of sight.
    }
}
