#include "providers/provider_http.h"

#include "base/json.h"

#include <QCoroFuture>
#include <QUrlQuery>

#include <algorithm>

static bool isSameServer(const QUrl &a, const QUrl &b)
{
    const int standard = 443;
    return a.scheme() == b.scheme() && a.host() == b.host() && a.port(standard) == b.port(standard);
}

bool ProviderHosts::mayGetKey(const QUrl &url) const
{
    return isSameServer(url, queue) || isSameServer(url, storage) || isSameServer(url, api);
}

bool ProviderHosts::own(const QUrl &url) const
{
    return std::any_of(domains.begin(), domains.end(),
        [host = url.host()](const QString &domain) { return host == domain || host.endsWith(u'.' + domain); });
}

QUrl ProviderHTTP::address(const QUrl &host, const QString &path, const QList<std::pair<QString, QString>> &query)
{
    QUrlQuery encoded;
    for (const auto &[name, value] : query)
        encoded.addQueryItem(name, QString::fromLatin1(QUrl::toPercentEncoding(value, "/")));
    QUrl url = host.resolved(QUrl(path));
    url.setQuery(encoded);
    return url;
}

HttpRequest ProviderHTTP::withKey(HttpRequest request, const QString &key, const ProviderHosts &hosts)
{
    if (!hosts.mayGetKey(request.url))
        throw PeloraError(QStringLiteral("Unexpected provider job URL."));
    request.headers.append({"Authorization", "Key " + key.toUtf8()});
    request.allows = [hosts](const QUrl &url) { return hosts.mayGetKey(url); };
    return request;
}

// Why the provider refused, as it says itself.
static QString reasonOf(const HttpReply &reply)
{
    const QJsonObject body = decodeJsonIfValid<QJsonObject>(reply.body).value_or(QJsonObject());
    for (const QJsonValue &text : {body[u"error"][u"message"], body[u"detail"], body[u"error"]}) {
        if (text.isString())
            return text.toString();
    }
    return reply.reason();
}

static ProviderError refusal(const HttpReply &reply, const ProviderHosts &hosts)
{
    const QString reason = QStringLiteral("%1: %2").arg(QString::number(reply.status), reasonOf(reply));
    if ((reply.status == 401 || reply.status == 403) && hosts.own(reply.url))
        return {reply.status,
            QStringLiteral("fal.ai refused your key for this request (%1). Check that the key is still valid, that it may use "
                           "this model, and that your fal.ai balance is not empty. Or switch the payment method to Pelora "
                           "Credits.")
                .arg(reason)};
    return {reply.status, QStringLiteral("Provider error ") + reason};
}

QCoro::Task<HttpReply> ProviderHTTP::send(HttpRequest request, ProviderSession session, std::stop_token stop)
{
    const HttpReply reply = co_await session.http->send(request, stop);
    if (!reply.ok())
        throw refusal(reply, session.hosts);
    co_return reply;
}

QCoro::Task<QJsonObject> ProviderHTTP::sendForObject(HttpRequest request, ProviderSession session, std::stop_token stop)
{
    const HttpReply reply = co_await send(request, session, stop);
    const QJsonValue value = parseJson(reply.body);
    if (!value.isObject())
        throw PeloraError(QStringLiteral("Invalid provider response."));
    co_return value.toObject();
}
