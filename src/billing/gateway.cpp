/*
 * Keeps the address of the gateway and the token for it, and makes clients from them. The address
 * comes from the settings or else from the build; the token is stored together with the address
 * that gave it and counts only there. client() builds on anonymousClient() and adds the token, and
 * both throw when something they need is absent. Calls about operations take such a client first,
 * so they fail before anything is sent.
 */
#include "billing/gateway.h"

#include "base/settings.h"
#include "billing/outside.h"
#include "model/request.h"

static const auto addressKey = u"creditsURL"_s;

Gateway::Gateway(Settings &settings, Secrets &secrets, HttpSession &http, const Outside &outside)
    : m_settings(settings)
    , m_secrets(secrets)
    , m_http(http)
    , m_builtIn(outside.gateway)
    , m_pollEvery(outside.pollEvery.value_or(std::chrono::seconds(1)))
{
    connect(&settings, &Settings::changed, this, [this](const QString &key) {
        if (key == addressKey)
            Q_EMIT changed();
    });
    connect(&secrets, &Secrets::changed, this, [this](const QString &account) {
        if (account == rawText(ProviderID::credits))
            Q_EMIT changed();
    });
}

bool Gateway::exists() const
{
    return !m_builtIn.isEmpty() || !baseURL().isEmpty();
}

QString Gateway::baseURL() const
{
    // A saved address goes before the built-in one.
    return m_settings.get<QString>(addressKey).value_or(m_builtIn);
}

void Gateway::useBuiltIn()
{
    m_settings.set(addressKey, m_builtIn);
}

std::optional<QString> Gateway::token() const
{
    if (!exists())
        return std::nullopt;
    const QString record = m_secrets.read(rawText(ProviderID::credits)).value_or(QString());
    try {
        // A record with an empty token is the prefix that all records for this address share; what
        // follows it is the token. A token from another gateway doesn't match and is never sent to
        // this one.
        const QString ours = tokenRecord(CreditsClient::gateway(baseURL()), {});
        return record.startsWith(ours) ? std::optional(record.sliced(ours.size())) : std::nullopt;
    } catch (const PeloraError &) {
        return std::nullopt; // an unusable address has given none
    }
}

QCoro::Task<> Gateway::saveToken(QString token, QUrl from)
{
    // An empty token is saved as an empty record, which signs the user out. `from` is passed in
    // rather than read from the settings, since the address may have changed during the sign-in.
    token = token.trimmed();
    const QString record = token.isEmpty() ? QString() : tokenRecord(from, token);
    co_await m_secrets.save(rawText(ProviderID::credits), record);
}

void Gateway::require() const
{
    if (!exists()) {
        throw PeloraError(u"This request was made with Pelora Credits. It needs the Pelora gateway, and this copy "
                          "of Pelora has no address for one."_s);
    }
}

CreditsClient Gateway::anonymousClient() const
{
    require();
    // The saved address is checked each time, so an unusable one throws here.
    return {.baseURL = CreditsClient::gateway(baseURL()), .token = {}, .session = &m_http, .pollEvery = m_pollEvery};
}

CreditsClient Gateway::client() const
{
    CreditsClient client = anonymousClient();
    client.token = token().value_or(QString());
    if (client.token.isEmpty())
        throw PeloraError(u"Sign in under Settings → Account to use Pelora Credits."_s);
    return client;
}

static QString stateOf(const CreditsOperation &operation)
{
    // The gateway's "complete" and "completed" both come out as "completed", so callers compare
    // with one word.
    return operation.isComplete() ? u"completed"_s : operation.state;
}

QCoro::Task<QString> Gateway::cancelCredits(QString operationID)
{
    const CreditsClient signedIn = client();
    const CreditsOperation operation = co_await signedIn.cancel(operationID);
    co_return stateOf(operation);
}

QCoro::Task<QString> Gateway::creditState(QString operationID, std::stop_token stop)
{
    // Throws when the user isn't signed in, so a caller can't take that for a state of the
    // operation.
    const CreditsClient signedIn = client();
    const CreditsOperation operation = co_await signedIn.operation(operationID, stop);
    co_return stateOf(operation);
}
