#include "providers/provider_http.h"

#include "base/json.h"
#include "base/task.h"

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
        throw PeloraError(u"Unexpected provider job URL."_s);
    request.headers.append({"Authorization", "Key " + key.toUtf8()});
    request.allows = [hosts](const QUrl &url) { return hosts.mayGetKey(url); };
    return request;
}

static QJsonObject bodyOf(const HttpReply &reply)
{
    return decodeJsonIfValid<QJsonObject>(reply.body).value_or(QJsonObject());
}

// What the provider finds wrong with a request: {"detail": [{"loc": …, "msg": …, "type": …}]}
static QStringList objectionsOf(const QJsonObject &body)
{
    QStringList texts;
    for (const QJsonValue &objection : body[u"detail"].toArray()) {
        if (const QString text = objection[u"msg"].toString(); !text.isEmpty() && !texts.contains(text))
            texts.append(text);
    }
    return texts;
}

// Why the provider refused, as it says itself.
static QString reasonOf(const HttpReply &reply)
{
    const QJsonObject body = bodyOf(reply);
    for (const QJsonValue &text : {body[u"error"][u"message"], body[u"detail"], body[u"error"]}) {
        if (text.isString())
            return text.toString();
    }
    const QStringList objections = objectionsOf(body);
    return objections.isEmpty() ? reply.reason() : objections.join(u"; "_s);
}

static QString refusalText(const HttpReply &reply, const ProviderSession &session)
{
    const QString reason = u"%1: %2"_s.arg(QString::number(reply.status), reasonOf(reply));
    if ((reply.status != 401 && reply.status != 403) || !session.hosts.own(reply.url))
        return u"Provider error "_s + reason;
    const QString advice = u"fal.ai refused your key for this request (%1). Check that the key is still valid, that "
                           "it may use this model, and that your fal.ai balance is not empty."_s.arg(reason);
    const bool offersCredits = session.offersCredits && session.offersCredits();
    return offersCredits ? advice + u" Or switch the payment method to Pelora Credits."_s : advice;
}

// The provider's own errors are JSON: a text in "detail" is about the account or the request, a list there, or an "error_type",
// comes from the model. Overload looks the same whatever it says.
Refusal refusalOf(const HttpReply &reply)
{
    const QJsonObject body = bodyOf(reply);
    const QJsonValue detail = body[u"detail"];
    const bool named = body[u"error_type"].isString();
    const bool isDown = 502 <= reply.status && reply.status <= 504;
    if (reply.status == 408 || reply.status == 429 || (isDown && !named))
        return Refusal::Later;
    if (reply.status == 422 || named || !detail.toArray().isEmpty() || (reply.status == 500 && detail.isString()))
        return Refusal::Final;
    if (body.isEmpty() || reply.status >= 500)
        return Refusal::Later;
    return reply.status == 404 || reply.status == 410 ? Refusal::Unknown : Refusal::Account;
}

static bool isBusy(const HttpReply &reply)
{
    return reply.status == 429 || reply.status >= 500;
}

ProviderError::ProviderError(const HttpReply &reply, const ProviderSession &session)
    : PeloraError(refusalText(reply, session))
    , status(reply.status)
    , refusal(refusalOf(reply))
{
}

QCoro::Task<HttpReply> ProviderHTTP::send(HttpRequest request, ProviderSession session, std::stop_token stop)
{
    const HttpReply reply = co_await session.http->send(request, stop);
    if (!reply.ok())
        throw ProviderError(reply, session);
    co_return reply;
}

QCoro::Task<QJsonObject> ProviderHTTP::sendForObject(HttpRequest request, ProviderSession session, std::stop_token stop)
{
    const HttpReply reply = co_await session.http->send(request, stop);
    co_return objectOf(reply, session);
}

QJsonObject ProviderHTTP::objectOf(const HttpReply &reply, const ProviderSession &session)
{
    if (!reply.ok())
        throw ProviderError(reply, session);
    const QJsonValue value = parseJson(reply.body);
    if (!value.isObject())
        throw PeloraError(u"Invalid provider response."_s);
    return value.toObject();
}

QCoro::Task<HttpReply> ProviderHTTP::sendPatiently(
    HttpSession *http, HttpRequest request, std::chrono::milliseconds firstPause, std::stop_token stop)
{
    const int repeats = request.method == "GET" ? 5 : 0;
    for (int repeat = 0; repeat < repeats; ++repeat) {
        try {
            const HttpReply reply = co_await http->send(request, stop);
            if (!isBusy(reply))
                co_return reply;
        } catch (const HttpFailure &failure) {
            if (failure.kind == HttpFailure::Kind::Refused)
                throw;
        }
        co_await pause(firstPause * (1 << repeat), stop);
    }
    co_return co_await http->send(request, stop);
}
