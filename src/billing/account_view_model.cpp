/*
 * Drives the account page of the settings: it passes the user's actions to sign-in, checkout and
 * gateway, and shows what the account store knows. Most actions go through start(), which drops
 * the previous text, link and remembered plan before it runs a task; what belongs to the new
 * action must therefore be set afterwards. Results come back as signals, which rebuild the lists
 * in update() or choose the text in updateMessage(). Which face the page has is worked out from
 * token and record at each call, not stored.
 */
#include "billing/account_view_model.h"

#include "base/secrets.h"
#include "billing/account_store.h"
#include "billing/billing_state.h"
#include "billing/credit_checkout.h"
#include "billing/gateway.h"
#include "billing/outside.h"
#include "billing/sign_in.h"
#include "shell/alerts.h"
#include "shell/pages.h"
#include "shell/shell.h"

AccountViewModel::AccountViewModel(const Shell &shell, const Outside &outside, Secrets &secrets, Gateway &gateway,
    AccountStore &account, const BillingState &billing, SignIn &signIn, CreditCheckout &checkout)
    : m_shell(shell)
    , m_outside(outside)
    , m_secrets(secrets)
    , m_gateway(gateway)
    , m_account(account)
    , m_billing(billing)
    , m_signIn(signIn)
    , m_checkout(checkout)
{
    // The tab is added even without a gateway, just not offered, so that the handler below can
    // bring it in once there is one.
    shell.settingsTabs.add({.rank = 10,
        .title = title(),
        .symbol = u"person.crop.circle"_s,
        .page = {"Billing/AccountSettings", this},
        .offered = gateway.exists()});
    connect(&gateway, &Gateway::changed, this, [this] {
        // The choice goes before update(), which reads it: the packs may be others now, and the
        // first is marked again.
        m_chosenPack.clear();
        update();
        m_shell.settingsTabs.setOffered(title(), m_gateway.exists());
    });
    connect(&account, &AccountStore::infoChanged, this, &AccountViewModel::followAccount);
    connect(&account, &AccountStore::packsChanged, this, &AccountViewModel::update);
    connect(&account, &AccountStore::stateChanged, this, &AccountViewModel::updateMessage);
    connect(&signIn, &SignIn::awaitingLinkChanged, this, &AccountViewModel::changed);
    connect(&checkout, &CreditCheckout::arrivedChanged, this, [this] {
        // Once something has arrived, an old error or the note that checkout has opened would be
        // out of date.
        if (!m_checkout.arrived().isEmpty()) {
            dismissError();
            say({});
        }
    });
    connect(this, &ViewModel::errorChanged, this, &AccountViewModel::updateMessage);
    connect(this, &ViewModel::busyChanged, this, &AccountViewModel::updateMessage);
    update();
}

void AccountViewModel::followAccount()
{
    const std::optional<AccountInfo> &info = m_account.info();
    // Fills in the address for signing in again. A record without an email leaves what was typed.
    if (info && m_account.mustSignInAgain())
        m_email = info->email.value_or(m_email);
    // The plan differs from the one before subscribe(), so the text that announced the change has
    // served its purpose.
    if (info && m_planBefore && *m_planBefore != planText())
        say({});
    update();
}

void AccountViewModel::update()
{
    // Without a record, an empty one stands in and gives no plans and no devices.
    const AccountInfo info = m_account.info().value_or(AccountInfo());
    m_packs.set(m_checkout.isOffered() ? packCards(m_account.packs(), m_chosenPack) : QList<PackCard>());
    m_plans.set(m_checkout.isOffered() ? planRows(info) : QList<AccountRow>());
    m_devices.set(deviceRows(info));
    Q_EMIT infoChanged();
    updateMessage();
}

// Reading the token may throw, which is not the same as having none: the user then sees a locked
// keyring instead of a sign-in form. With a token but no record, a refused token counts as signed
// out, any other as not loaded yet.
AccountViewModel::Face AccountViewModel::face() const
{
    try {
        if (!m_gateway.token())
            return Face::SignedOut;
    } catch (const PeloraError &) {
        return Face::Locked;
    }
    if (m_account.info())
        return Face::SignedIn;
    return m_account.mustSignInAgain() ? Face::SignedOut : Face::NotLoaded;
}

bool AccountViewModel::mustSignIn() const
{
    // The second test is needed because face() stays at SignedIn while a record is at hand, even
    // if its token was refused.
    return face() == Face::SignedOut || m_account.mustSignInAgain();
}

// While something is under way the last text stays: the page would move under the pointer without it. Whoever has to sign in
// again reads that at the top of the page.
void AccountViewModel::updateMessage()
{
    // An error of the user's own action comes first, then the failure of the last refresh, then
    // what say() left.
    QString text = error();
    if (text.isEmpty() && !m_account.mustSignInAgain())
        text = m_account.message();
    if (text.isEmpty())
        text = m_said;
    if (!text.isEmpty() || !isRefreshing())
        m_message = text;
    Q_EMIT changed();
}

bool AccountViewModel::isRefreshing() const
{
    return busy() || m_account.busy();
}

QString AccountViewModel::otherService() const
{
    return m_gateway.baseURL() == m_gateway.builtIn() ? QString() : m_gateway.baseURL();
}

bool AccountViewModel::canUseBuiltIn() const
{
    return !m_gateway.builtIn().isEmpty();
}

QString AccountViewModel::introduction() const
{
    if (m_account.mustSignInAgain())
        return u"You are no longer signed in on this computer. Sign in again to use your credits."_s;
    return u"An account gives you Pelora Credits%1. Your library works without one, and your media never leaves "
           "this computer."_s.arg(
               m_billing.ownKeyAllowed() ? u", so you can generate without setting up a provider key"_s : u" to generate with"_s);
}

void AccountViewModel::setEmail(const QString &email)
{
    if (std::exchange(m_email, email) != email)
        Q_EMIT changed();
}

bool AccountViewModel::isAwaitingLink() const
{
    return !m_signIn.awaitingLink().isEmpty();
}

AccountSummary AccountViewModel::summary() const
{
    return summaryOf(m_account.info().value_or(AccountInfo()), m_outside.support);
}

// The period is part of the text, so a new renewal date counts as a change even when the plan
// keeps its name.
QString AccountViewModel::planText() const
{
    return summary().plan + summary().period;
}

QString AccountViewModel::packsNote() const
{
    return (m_account.packsTestMode() ? u"Test mode: no real payment. "_s : QString())
        + u"Prices are before tax. Credit packs are not refundable. Checkout opens in your browser."_s;
}

// Also forgets the plan to compare with, so a caller that wants its text to go when the plan
// changes sets m_planBefore after this.
void AccountViewModel::say(const QString &text)
{
    m_said = text;
    m_planBefore.reset();
    updateMessage();
}

template<class Task, class Then>
void AccountViewModel::start(Task task, Then then)
{
    m_link.clear();
    m_said.clear();
    m_planBefore.reset();
    run(std::move(task), std::move(then));
}

void AccountViewModel::shown()
{
    if (m_account.signedIn())
        m_account.refreshSoon();
}

// The wait for the keyring can outlast the account store, hence the QPointer and the test after
// it.
static QCoro::Task<> unlockAndRefresh(Secrets *secrets, QPointer<AccountStore> account)
{
    co_await secrets->ready();
    if (account)
        co_await account->refresh();
}

void AccountViewModel::refresh()
{
    // The keyring comes first, since the store's own refresh doesn't ask the user to unlock it.
    start(unlockAndRefresh(&m_secrets, &m_account), [] {});
}

void AccountViewModel::useBuiltIn()
{
    if (!m_account.signedIn())
        return m_gateway.useBuiltIn();
    // The switch waits in the continuation, so that signing out begins while the present address
    // still holds.
    start(m_signIn.signOut(), [this] { m_gateway.useBuiltIn(); });
}

void AccountViewModel::send()
{
    // Only a text without an @ is turned away here, without a word.
    if (!m_email.contains(u'@'))
        return;
    start(
        m_signIn.start(m_email), [this] { say(u"Check %1 and open the link on this computer."_s.arg(m_signIn.awaitingLink())); });
}

void AccountViewModel::finish(const QString &link)
{
    // After an error the same link may be tried again.
    if (link == m_link && error().isEmpty())
        return; // a link works once, and is easily opened twice
    start(m_signIn.complete(link), [this](const SignIn::Grant &grant) {
        // A grant that this computer didn't ask for is accepted only once the user agrees. The
        // answer comes later, so the inner functions hold copies of the grant.
        if (!grant.unexpected)
            return saySignedIn(grant.email);
        askToSignIn(u"It leads to the account of %1. "_s.arg(grant.email),
            [=, this] { start(m_signIn.accept(grant), [=, this] { saySignedIn(grant.email); }); });
    });
    // Must follow start(), which clears it.
    m_link = link;
}

void AccountViewModel::saySignedIn(const QString &email)
{
    say(u"Signed in as %1."_s.arg(email)
        + (m_secrets.hasKeyring(rawText(ProviderID::credits))
                ? QString()
                : u" This computer has no keyring, so you stay signed in only until you quit."_s));
}

// The account sentence may be empty, as from openLink(), where the link has not been looked up
// yet. Declining does nothing.
void AccountViewModel::askToSignIn(const QString &account, const std::function<void()> &signIn)
{
    m_shell.alerts.ask({.title = u"Sign in with this link?"_s,
        .message = u"This computer didn’t ask for it. "_s + account
            + u"If it comes from someone else, what you make and buy goes to their account."_s
            + (m_account.info() ? u" You are signed in as %1."_s.arg(summary().name) : QString()),
        .answers = {{.title = u"Sign In"_s, .action = signIn}, {.title = u"Don’t Sign In"_s, .action = [] {}}},
        .ofProgram = true});
}

void AccountViewModel::signOut()
{
    start(m_signIn.signOut(), [] {});
}

void AccountViewModel::revoke(const QString &deviceID)
{
    start(m_signIn.revoke(deviceID), [] {});
}

void AccountViewModel::choose(const QString &packID)
{
    m_chosenPack = packID;
    // Makes the cards again, so that the mark moves to the chosen pack.
    update();
}

void AccountViewModel::buy()
{
    if (busy())
        return;
    // The same fallback as in packCards(): what is bought is the pack that is marked. With no
    // packs the id is empty.
    const QString first = m_account.packs().isEmpty() ? QString() : m_account.packs().first().id;
    start(m_checkout.buy(m_chosenPack.isEmpty() ? first : m_chosenPack),
        [this] { say(u"Checkout opened in your browser. Your credits appear here once the payment is confirmed."_s); });
}

void AccountViewModel::subscribe(const QString &planID)
{
    if (busy())
        return;
    // The plan is noted before checkout starts, so a change that arrives while it opens still
    // differs from it.
    start(m_checkout.subscribe(planID), [this, before = planText()] {
        say(u"Checkout opened in your browser. Your plan appears here once the payment is confirmed."_s);
        // After say(), which resets it.
        m_planBefore = before;
    });
}

void AccountViewModel::openLink(const QString &link)
{
    if (!m_gateway.exists() || !SignIn::isLink(link))
        return;
    // Shows the tab as well, since the link was opened outside the application and its outcome is
    // told there.
    const auto signIn = [this, link] {
        finish(link);
        m_shell.settingsTabs.show(title());
    };
    // A link that is awaited needs no question, nor does one that was just used: finish() ignores
    // that unless it failed.
    if (m_signIn.expectsLink() || link == m_link)
        return signIn();
    askToSignIn({}, signIn);
}
