#include "billing/account_store.h"

#include "base/secrets.h"
#include "base/settings.h"
#include "billing/gateway.h"
#include "model/request.h"

#include <QGuiApplication>

static const auto infoKey = u"accountInfo"_s;

static std::optional<QString> tokenIfReadable(const Gateway &gateway)
{
    try {
        return gateway.token();
    } catch (const PeloraError &) {
        return std::nullopt;
    }
}

AccountStore::AccountStore(Settings &settings, const Secrets &secrets, Gateway &gateway)
    : m_settings(settings)
    , m_secrets(secrets)
    , m_gateway(gateway)
    , m_info(settings.get<AccountInfo>(infoKey))
    , m_token(tokenIfReadable(gateway))
{
    connect(&gateway, &Gateway::changed, this, &AccountStore::followSignIn);
}

bool AccountStore::signedIn() const
{
    return tokenIfReadable(m_gateway).has_value();
}

void AccountStore::followSignIn()
{
    ++m_signInChanges;
    const std::optional<QString> before = std::exchange(m_token, tokenIfReadable(m_gateway));
    if (before != m_token)
        setTokenRefused(false);
    if (before && before != m_token)
        store({});
    if (m_following)
        refreshSoon();
}

void AccountStore::followCreditChanges()
{
    if (std::exchange(m_following, true))
        return;
    connect(&m_gateway, &Gateway::peloraCreditsChanged, this, &AccountStore::refreshSoon);
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        if (state == Qt::ApplicationActive)
            refreshSoon();
    });
    refreshSoon();
}

// A refresh that is under way may have been answered before the change, so one more follows it.
void AccountStore::refreshSoon()
{
    m_again = busy();
    if (!m_again)
        refresh();
}

QCoro::Task<> AccountStore::refresh()
{
    if (!m_gateway.exists())
        co_return;
    const int signIn = m_signInChanges;
    ++m_running;
    m_message.clear();
    Q_EMIT stateChanged();
    QString failure;
    try {
        co_await m_whileAlive(load());
    } catch (const std::exception &) {
        failure = messageOf(std::current_exception());
    }
    --m_running;
    if (signIn == m_signInChanges)
        m_message = failure;
    Q_EMIT stateChanged();
    if (m_again)
        refreshSoon();
}

// A keyring that is locked, or isn't there yet, is no sign-out: the record decides who may pay. Nor is the user asked to unlock
// it, since closing that question returns to the application, which would ask again.
QCoro::Task<> AccountStore::load()
{
    m_gateway.anonymousClient(); // an unusable address is a failure, not a sign-out
    if (!m_gateway.token()) {
        if (m_secrets.hasKeyring(rawText(ProviderID::credits)))
            store({});
        setPacks({}, m_packsTestMode);
        co_return;
    }
    const int signIn = m_signInChanges;
    const CreditsClient client = m_gateway.client();
    co_await m_whileAlive(reload());
    if (signIn != m_signInChanges)
        co_return;
    try {
        const QString packs = u"v1/credit-packs"_s;
        const QJsonValue offer = co_await m_whileAlive(client.get(packs));
        if (signIn == m_signInChanges)
            setPacks(fromJson<QList<Pack>>(offer[u"packs"]), fromJson<bool>(offer[u"test_mode"]));
    } catch (const PeloraError &) {
        // Also when there is no offer. The packs that were known stay.
    }
}

// Of two answers under way the older one may come last, and counts no more.
QCoro::Task<> AccountStore::reload()
{
    const int signIn = m_signInChanges;
    const int asked = ++m_asked;
    const auto isNews = [&] { return signIn == m_signInChanges && asked > m_told; };
    const CreditsClient client = m_gateway.client();
    const QString me = u"v1/me"_s;
    QJsonValue record;
    try {
        record = co_await m_whileAlive(client.get(me));
    } catch (const GatewayError &error) {
        if (error.status == 401 && isNews())
            setTokenRefused(true);
        throw;
    }
    if (!isNews())
        co_return;
    const auto info = fromJson<AccountInfo>(record);
    m_told = asked;
    setTokenRefused(false);
    store(info);
}

void AccountStore::setTokenRefused(bool refused)
{
    if (std::exchange(m_tokenRefused, refused) != refused)
        Q_EMIT infoChanged();
}

void AccountStore::store(const std::optional<AccountInfo> &info)
{
    if (info)
        m_settings.set(infoKey, *info);
    else
        m_settings.remove(infoKey);
    if (std::exchange(m_info, info) != info)
        Q_EMIT infoChanged();
}

void AccountStore::setPacks(const QList<Pack> &packs, bool testMode)
{
    if (packs == m_packs && testMode == m_packsTestMode)
        return;
    m_packs = packs;
    m_packsTestMode = testMode;
    Q_EMIT packsChanged();
}
