/*
 * Builds the HTTP requests to the gateway and turns the replies into JSON, operations or files.
 * Calls for JSON pass through requestFor(), which sets the headers and signs, and through
 * jsonOf(), which makes an error of any reply that isn't a success. Downloads build their own
 * request and are signed only for the gateway's own origin. The work is done by free coroutines
 * that hold copies of what they need, so a client may be gone before its reply arrives. The base
 * address is expected in the form that gateway() returns, without a path.
 */
#include "billing/credits_client.h"

#include "base/task.h"
#include "providers/generation_provider.h"
#include "providers/provider_http.h"

#include <QLocale>

namespace {

QUrl originOf(const QUrl &url)
{
    return url.adjusted(QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment);
}

void sign(HttpRequest &request, const CreditsClient &client)
{
    if (!client.token.isEmpty())
        request.headers.append({"Authorization", "Bearer " + client.token.toUtf8()});
    // The address is copied into the check, which therefore doesn't depend on this request object
    // staying where it is.
    request.allows = [own = request.url](const QUrl &url) { return url == own; }; // no redirects, also without a token
}

HttpRequest requestFor(const CreditsClient &client, const QString &path, const CreditsClient::Message &message)
{
    // A body that is present but empty still makes a POST; only a missing one makes a GET. The
    // slash is added here, so a base address that ended in one would give two.
    HttpRequest request{.method = message.body ? "POST" : "GET",
        .url = QUrl(client.baseURL.toString() + u'/' + path),
        .headers = {{"Content-Type", message.contentType}},
        .body = message.body.value_or(QByteArray()),
        .idle = message.timeout};
    if (!message.idempotencyKey.isEmpty())
        request.headers.append({"Idempotency-Key", message.idempotencyKey.toUtf8()});
    if (!message.feature.isEmpty())
        request.headers.append({"X-Pelora-Feature", message.feature.toUtf8()});
    sign(request, client);
    return request;
}

QString pathOf(const QString &operationID)
{
    // Encoded, so that an ID stays a single segment of the path: "a/b" becomes "a%2Fb".
    return u"v1/operations/"_s + QString::fromLatin1(QUrl::toPercentEncoding(operationID));
}

QJsonValue jsonOf(const HttpReply &reply)
{
    if (reply.ok())
        return parseJson(reply.body);
    // The body of a failure need not be JSON. If it isn't, or has no text under "error", the
    // general sentence is used. The status goes along because submitOnce() decides by it whether
    // to try again.
    const QJsonObject body = decodeJsonIfValid<QJsonObject>(reply.body).value_or(QJsonObject());
    throw GatewayError(reply.status, body[u"error"].toString(u"The Pelora gateway could not complete this request."_s));
}

template<class Reply, class Pending>
QCoro::Task<Reply> decoded(Pending pending)
{
    // `pending` was taken by value and lives in this coroutine's frame, so the caller may return
    // at once.
    const HttpReply reply = co_await pending;
    co_return fromJson<Reply>(jsonOf(reply));
}

QCoro::Task<QString> addressIn(QCoro::Task<QJsonValue> sending)
{
    const QJsonValue reply = co_await sending;
    co_return fromJson<QString>(reply[u"url"]);
}

// Takes the client and the operation by value, as the caller's may be gone after the first pause.
// The given operation is judged before anything is asked, so one that is already complete returns
// without a request.
QCoro::Task<CreditsOperation> waitFor(
    CreditsClient client, CreditsOperation operation, int seconds, std::stop_token stop, CreditsClient::Seen seen)
{
    for (int round = 0;; ++round) {
        throwIfStopped(stop);
        if (operation.isComplete())
            co_return operation;
        const QString failure = operation.failure.value_or(u"Request failed."_s);
        if (operation.state == u"failed")
            throw RemoteJobEnded(failure);
        if (operation.state == u"uncertain")
            throw PeloraError(failure);
        // Counts looks, not time on the clock: with 2, there are two pauses and two looks, and
        // slow replies come on top. It stands after the check for completion, so the result of the
        // last look still counts.
        if (round >= seconds)
            throw PeloraError(u"This request is still processing. Retry reconnects using the same request ID."_s);
        if (seen)
            co_await seen(operation);
        co_await pause(client.pollEvery, stop);
        // A stop that came during the pause is noticed before another request goes out.
        throwIfStopped(stop);
        operation = co_await client.operation(operation.id, stop);
    }
}

} // namespace

QUrl CreditsClient::gateway(const QString &address)
{
    const QUrl url(address, QUrl::StrictMode);
    const QStringList loopback{u"127.0.0.1"_s, u"localhost"_s, u"::1"_s};
    const bool safe = url.scheme() == u"https" || (url.scheme() == u"http" && loopback.contains(url.host()));
    // A lone "/" is accepted, since originOf() cuts it off. A user name, a query or any longer
    // path is refused rather than dropped silently.
    const bool bare =
        !url.authority().contains(u'@') && !url.hasQuery() && !url.hasFragment() && (url.path().isEmpty() || url.path() == u"/");
    if (!url.isValid() || url.host().isEmpty() || !safe || !bare)
        throw PeloraError(u"Use an HTTPS gateway URL, or HTTP on localhost for development."_s);
    return originOf(url);
}

QString CreditsClient::display(qint64 microcredits)
{
    // Works in hundredths to find how many decimals are needed: 1,234,500,000 microcredits are
    // 123,450 hundredths, which 10 divides but 100 doesn't, so one decimal is shown. 1,000,000
    // gives "1" and 1,230,000 gives "1.23".
    const double hundredths = std::nearbyint(double(microcredits) / 10'000);
    const int decimals = std::fmod(hundredths, 100) == 0 ? 0 : std::fmod(hundredths, 10) == 0 ? 1 : 2;
    return QLocale().toString(hundredths / 100, 'f', decimals);
}

QCoro::Task<QJsonValue> CreditsClient::send(const QString &path, const Message &message, std::stop_token stop) const
{
    // The request is complete before the coroutine takes over, so nothing refers to this client
    // afterwards.
    return decoded<QJsonValue>(session->send(requestFor(*this, path, message), std::move(stop)));
}

QCoro::Task<QJsonValue> CreditsClient::get(const QString &path, std::stop_token stop) const
{
    return send(path, {.body = std::nullopt}, std::move(stop));
}

QCoro::Task<QJsonValue> CreditsClient::post(const QString &path, const QJsonObject &body, const QString &idempotencyKey) const
{
    return send(path, {.body = jsonText(body), .idempotencyKey = idempotencyKey});
}

QCoro::Task<QString> CreditsClient::upload(const QByteArray &bytes, const QString &type, std::stop_token stop) const
{
    // Three minutes instead of the usual 30 seconds, as references can be large.
    const Message message{.body = bytes, .contentType = type.toUtf8(), .timeout = std::chrono::seconds(180)};
    return addressIn(send(u"v1/uploads"_s, message, std::move(stop)));
}

QCoro::Task<CreditsOperation> CreditsClient::submit(
    const QString &model, const QJsonObject &input, const QString &idempotencyKey, const QString &feature) const
{
    const Message message{
        .body = jsonText(QJsonObject{{"model", model}, {"input", input}}), .idempotencyKey = idempotencyKey, .feature = feature};
    return decoded<CreditsOperation>(session->send(requestFor(*this, u"v1/images"_s, message)));
}

QCoro::Task<CreditsOperation> CreditsClient::interpret(const QJsonObject &command, const QString &idempotencyKey) const
{
    const Message message{.body = jsonText(command), .idempotencyKey = idempotencyKey};
    return decoded<CreditsOperation>(session->send(requestFor(*this, u"v1/interpret"_s, message)));
}

QCoro::Task<CreditsOperation> CreditsClient::operation(const QString &id, std::stop_token stop) const
{
    const HttpRequest request = requestFor(*this, pathOf(id), {.body = std::nullopt});
    return decoded<CreditsOperation>(ProviderHTTP::sendPatiently(session, request, pollEvery, std::move(stop)));
}

QCoro::Task<CreditsOperation> CreditsClient::cancel(const QString &id) const
{
    // The empty object is there to make this a POST; without a body requestFor() would send a GET.
    const Message message{.body = "{}"};
    return decoded<CreditsOperation>(session->send(requestFor(*this, pathOf(id) + u"/cancel"_s, message)));
}

QCoro::Task<CreditsOperation> CreditsClient::wait(CreditsOperation operation, int seconds, std::stop_token stop, Seen seen) const
{
    return waitFor(*this, std::move(operation), seconds, std::move(stop), std::move(seen));
}

QUrl CreditsClient::fileAddress(const QUrl &given) const
{
    const QUrl url = baseURL.resolved(given);
    return url.scheme() == u"https" || url.scheme() == baseURL.scheme() ? url : QUrl();
}

QCoro::Task<HttpReply> CreditsClient::download(const QUrl &url, const QString &file, std::stop_token stop) const
{
    HttpRequest request{.url = fileAddress(url), .downloadFile = file};
    if (request.url.isEmpty())
        throw PeloraError(u"Invalid output URL."_s);
    // The comparison works because baseURL is itself a bare origin. A file on another host is
    // asked for without the token.
    if (originOf(request.url) == baseURL)
        sign(request, *this);
    return ProviderHTTP::sendPatiently(session, request, pollEvery, std::move(stop));
}
