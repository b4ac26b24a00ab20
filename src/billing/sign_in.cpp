#include "billing/sign_in.h"

#include "base/secrets.h"
#include "base/settings.h"
#include "base/text.h"
#include "billing/account_store.h"
#include "billing/gateway.h"
#include "billing/outside.h"

#include <QRegularExpression>
#include <QSysInfo>
#include <QUrlQuery>

static const auto awaitedKey = u"awaitingLink"_s;

namespace {

QString newKey()
{
    return uuidText(QUuid::createUuid());
}

// Reads the text itself, since QUrl would take "PELORA://" for the same.
QString codeIn(const QString &link)
{
    static const QRegularExpression scheme(u"^[a-zA-Z][a-zA-Z0-9+.-]*:"_s);
    const QString code = QUrlQuery(QUrl(link)).queryItemValue(u"code"_s, QUrl::FullyDecoded);
    const QString found = code.isNull() ? link : code;
    if (found.isEmpty() || (scheme.match(link).hasMatch() && !link.startsWith(u"pelora:")))
        throw PeloraError(u"This is not a Pelora sign-in link."_s);
    return found;
}

void checkDone(const QJsonValue &done)
{
    if (!fromJson<bool>(done))
        throw PeloraError(u"The Pelora gateway could not complete this request."_s);
}

} // namespace

SignIn::SignIn(Settings &settings, Secrets &secrets, Gateway &gateway, AccountStore &account, const Outside &outside,
    std::function<Date()> now)
    : m_settings(settings)
    , m_secrets(secrets)
    , m_gateway(gateway)
    , m_account(account)
    , m_outside(outside)
    , m_now(std::move(now))
    , m_awaited(settings.get<Awaited>(awaitedKey).value_or(Awaited()))
{
    if (!expectsLink())
        m_awaited = {};
}

bool SignIn::isLink(const QString &text)
{
    static const QRegularExpression link(u"^pelora://auth(?:[/?#]|$)"_s);
    return link.match(text).hasMatch();
}

bool SignIn::expectsLink() const
{
    constexpr double oneHour = 3600;
    const double age = m_now() - m_awaited.since;
    return !m_awaited.email.isEmpty() && m_awaited.gateway == m_gateway.baseURL() && age >= 0 && age < oneHour;
}

void SignIn::await(const Awaited &awaited)
{
    m_awaited = awaited;
    if (awaited.email.isEmpty())
        m_settings.remove(awaitedKey);
    else
        m_settings.set(awaitedKey, awaited);
    Q_EMIT awaitingLinkChanged();
}

QCoro::Task<> SignIn::start(QString email)
{
    email = email.trimmed();
    const QString gateway = m_gateway.baseURL();
    const CreditsClient client = m_gateway.anonymousClient();
    const QString path = u"v1/auth/start"_s;
    const QJsonObject body{{"email", email}};
    const QString key = newKey();
    const QJsonValue reply = co_await m_whileAlive(client.post(path, body, key));
    checkDone(reply[u"sent"]);
    await({email, gateway, m_now()});
}

QCoro::Task<SignIn::Grant> SignIn::complete(QString link)
{
    const QString code = codeIn(link.trimmed());
    const int change = ++m_changes;
    const CreditsClient client = m_gateway.anonymousClient();
    QString device = QSysInfo::machineHostName();
    if (m_outside.computerName) {
        const QString name = co_await m_whileAlive(m_outside.computerName());
        if (!name.isEmpty())
            device = name;
    }
    if (device.isEmpty())
        device = u"Computer"_s;
    // A link works only once, so there must be a place for what it gives.
    co_await m_whileAlive(m_secrets.ready());
    m_gateway.token();

    const QString path = u"v1/auth/exchange"_s;
    const QJsonObject body{{"code", code}, {"device", device}};
    const QString key = newKey();
    const QJsonValue reply = co_await m_whileAlive(client.post(path, body, key));
    const QString token = fromJson<QString>(reply[u"token"]).trimmed();
    const QString email = fromJson<QString>(reply[u"email"]);
    checkDone(!token.isEmpty());
    if (change != m_changes)
        throw Cancelled();
    const bool unexpected = expectsLink() && email.trimmed().compare(m_awaited.email, Qt::CaseInsensitive) != 0;
    const Grant grant{email, token, client.baseURL, unexpected};
    if (!unexpected)
        co_await m_whileAlive(accept(grant));
    co_return grant;
}

QCoro::Task<> SignIn::accept(Grant grant)
{
    ++m_changes;
    co_await m_whileAlive(m_gateway.saveToken(grant.token, grant.gateway));
    await({});
}

QCoro::Task<> SignIn::signOut()
{
    const int change = ++m_changes;
    try {
        const CreditsClient client = m_gateway.client();
        const QString path = u"v1/auth/sign-out"_s;
        const QJsonObject nothing;
        const QString key = newKey();
        co_await m_whileAlive(client.post(path, nothing, key));
    } catch (const PeloraError &) {
        // The gateway may be out of reach, or gone for good.
    }
    if (change != m_changes)
        throw Cancelled();
    co_await m_whileAlive(m_gateway.saveToken({}));
    await({});
}

QCoro::Task<> SignIn::revoke(QString deviceID)
{
    const CreditsClient client = m_gateway.client();
    const QString path = u"v1/devices/%1/revoke"_s.arg(QString::fromLatin1(QUrl::toPercentEncoding(deviceID)));
    const QJsonObject nothing;
    const QString key = newKey();
    const QJsonValue reply = co_await m_whileAlive(client.post(path, nothing, key));
    checkDone(reply[u"revoked"]);
    co_await m_whileAlive(m_account.refresh());
}
