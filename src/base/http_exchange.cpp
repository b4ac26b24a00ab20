/*
 * Carries one request from its first check to the kept promise. start() checks the address and
 * calls send(); the reply's signals lead to receive() for arriving bytes and to finish() for the
 * end, which follows a redirect, hands over the answer or goes to interrupt(). A begun download
 * that breaks is sent again after a pause and asks for the rest, as long as the idle timer allows.
 * Success, failure and cancelling all pass through end(), which acts once and schedules the
 * deletion.
 */
#include "base/http_exchange.h"

#include <QHostAddress>
#include <QNetworkAccessManager>

static constexpr qint64 memoryLimit = 64 << 20;
static constexpr int mostRedirects = 10;

// A body that can be read once: the platform's client silently repeats a request whose body it can rewind.
class OneTimeBody : public QIODevice {
public:
    explicit OneTimeBody(const QByteArray &bytes)
        : m_bytes(bytes)
        , m_left(m_bytes)
    {
        open(ReadOnly | Unbuffered);
    }

    // An empty body counts as read from the start, so a failure then says that the request may
    // have arrived.
    bool wasRead() const { return m_left.isEmpty(); }

    bool isSequential() const override { return true; }
    bool reset() override { return false; }
    qint64 bytesAvailable() const override { return m_left.size(); }

protected:
    qint64 readData(char *to, qint64 most) override
    {
        if (m_left.isEmpty())
            return -1;
        const auto part = m_left.first(std::min<qsizetype>(most, m_left.size()));
        std::copy(part.begin(), part.end(), to);
        m_left = m_left.sliced(part.size());
        return part.size();
    }
    qint64 writeData(const char *, qint64) override { return -1; }

private:
    const QByteArray m_bytes;
    // Points into m_bytes, which therefore has to stand before it.
    QByteArrayView m_left;
};

static bool isOnThisComputer(const QUrl &url)
{
    return url.scheme() == u"http" && (url.host() == u"localhost" || QHostAddress(url.host()).isLoopback());
}

HttpExchange::HttpExchange(HttpRequest request, QPromise<HttpReply> promise, std::stop_token stop, QNetworkAccessManager *shared)
    : QObject(shared)
    , m_request(std::move(request))
    , m_promise(std::move(promise))
    , m_stop(std::move(stop))
    , m_shared(shared)
{
    for (QTimer *timer : {&m_idle, &m_total, &m_again})
        timer->setSingleShot(true);
    m_idle.setInterval(m_request.idle);
    m_total.setInterval(m_request.total);
    // With the default of 60,000 ms a broken download waits 1,000 ms before it asks again, so at
    // most about 60 tries fit into one idle time.
    m_again.setInterval(m_request.idle / 60);
    connect(&m_idle, &QTimer::timeout, this, &HttpExchange::stall);
    connect(&m_total, &QTimer::timeout, this, [this] { end(std::make_exception_ptr(failure(QNetworkReply::TimeoutError))); });
    connect(&m_again, &QTimer::timeout, this, &HttpExchange::send);
}

HttpExchange::~HttpExchange()
{
    end(std::make_exception_ptr(Cancelled()));
}

void HttpExchange::start()
{
    const auto cancel = [this] { end(std::make_exception_ptr(Cancelled())); };
    // The callback may run on whatever thread asks for the stop, or right here if that has
    // happened already, so it only queues the cancelling for this object's thread.
    m_onStop.emplace(m_stop, [this, cancel] { QMetaObject::invokeMethod(this, cancel, Qt::QueuedConnection); });
    // Ends before a file is created, without waiting for the queued call.
    if (m_stop.stop_requested())
        return cancel();
    try {
        check(m_request.url);
        // Opening empties a file that exists already, so the address is checked first.
        if (!m_request.downloadFile.isEmpty())
            m_download = std::make_unique<HttpDownload>(m_request.downloadFile);
    } catch (...) {
        return end(std::current_exception());
    }
    m_idle.start();
    if (!m_download)
        m_total.start();
    send();
}

bool HttpExchange::carriesSecret() const
{
    return std::any_of(m_request.headers.begin(), m_request.headers.end(),
        [](const auto &header) { return header.first.compare("Authorization", Qt::CaseInsensitive) == 0; });
}

void HttpExchange::check(const QUrl &next) const
{
    // A redirect from elsewhere mustn't reach services of this computer.
    const bool safe = next.scheme() == u"https" || (isOnThisComputer(next) && isOnThisComputer(m_request.url));
    // A line break in a value would start another header.
    const bool wholeLines = std::none_of(m_request.headers.begin(), m_request.headers.end(),
        [](const auto &header) { return header.second.contains('\n') || header.second.contains('\r'); });
    const bool allowed = m_request.allows ? m_request.allows(next) : !carriesSecret();
    if (!safe || !wholeLines || !allowed)
        throw HttpFailure(HttpFailure::Kind::Refused, u"This request may not go to %1."_s.arg(next.host()), false);
}

void HttpExchange::send()
{
    m_gained = false;
    // The status is 0 again, which makes receive() read the head anew for each attempt or
    // redirect.
    m_answer = {.url = m_request.url};
    QNetworkRequest request(m_request.url);
    request.setRawHeader("User-Agent", "Pelora Studio");
    for (const auto &[name, value] : m_request.headers)
        request.setRawHeader(name, value);
    // Uncompressed, so that byte counts match Content-Length and the ranges of a resumed download.
    request.setRawHeader("Accept-Encoding", "identity");
    request.setAttribute(QNetworkRequest::Http2AllowedAttribute, false);
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    request.setAttribute(QNetworkRequest::CookieLoadControlAttribute, QNetworkRequest::Manual);
    request.setAttribute(QNetworkRequest::CookieSaveControlAttribute, QNetworkRequest::Manual);
    request.setAttribute(QNetworkRequest::AuthenticationReuseAttribute, QNetworkRequest::Manual);
    if (m_request.method == "GET") {
        if (m_download) {
            for (const auto &[name, value] : m_download->rangeHeaders())
                request.setRawHeader(name, value);
        }
        m_reply = m_shared->get(request);
    } else {
        // The body is read straight from OneTimeBody instead of being copied first; as that is
        // sequential, the length has to be given by hand.
        request.setAttribute(QNetworkRequest::DoNotBufferUploadDataAttribute, true);
        request.setHeader(QNetworkRequest::ContentLengthHeader, m_request.body.size());
        m_body = std::make_unique<OneTimeBody>(m_request.body);
        m_own = std::make_unique<QNetworkAccessManager>();
        m_reply = m_own->sendCustomRequest(request, m_request.method, m_body.get());
    }
    // Caps what piles up in the reply at 1 MiB while the disk is slow.
    m_reply->setReadBufferSize(1 << 20);
    connect(m_reply, &QNetworkReply::uploadProgress, this, [this] { m_idle.start(); });
    connect(m_reply, &QNetworkReply::readyRead, this, &HttpExchange::receive);
    connect(m_reply, &QNetworkReply::finished, this, &HttpExchange::finish);
}

void HttpExchange::receiveHead()
{
    m_answer.status = m_reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    for (const auto &[name, value] : m_reply->rawHeaderPairs())
        m_answer.headers.append({name, value});
    // The body of an error goes to memory and leaves the file so far untouched.
    m_toFile = m_download && m_answer.ok();
    if (m_toFile && !m_download->begin(m_answer))
        throw failure(QNetworkReply::ProtocolFailure);
}

void HttpExchange::receive()
{
    try {
        if (m_answer.status == 0)
            receiveHead();
        const QByteArray bytes = m_reply->readAll();
        if (!m_toFile) {
            m_idle.start();
            m_answer.body += bytes;
            if (m_answer.body.size() > memoryLimit)
                throw HttpFailure(HttpFailure::Kind::Broken, u"The reply of %1 is too long."_s.arg(m_request.url.host()), true);
            return;
        }
        // Only bytes beyond the longest point reached restart the idle time, so a server that
        // keeps breaking at the same place can't hold the download up forever.
        if (m_download->write(bytes)) {
            m_gained = true;
            m_idle.start();
        }
        if (m_request.progress)
            m_request.progress(m_download->size(), m_download->total());
    } catch (...) {
        end(std::current_exception());
    }
}

void HttpExchange::finish()
{
    // Reads what is left, and also the head of a reply without a body, for which readyRead never
    // came.
    if (m_reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).isValid())
        receive();
    // receive() may have ended the exchange, and then m_reply is already cleared.
    if (m_ended)
        return;
    // Replies such as 404 are errors to the platform, with codes beyond those of the connection.
    const QNetworkReply::NetworkError error = m_reply->error();
    // 404 gives ContentNotFoundError, which lies beyond ContentAccessDenied and so isn't broken.
    // The two errors named first lie beyond it too, but mean that no proper reply came.
    const bool broken = error == QNetworkReply::ContentReSendError || error == QNetworkReply::ProtocolFailure
        || (error != QNetworkReply::NoError && error < QNetworkReply::ContentAccessDenied);
    // A file can also end short without an error: 1,500 of 2,000 bytes aren't whole.
    if (broken || m_answer.status == 0 || (m_toFile && !m_download->isWhole()))
        return interrupt(failure(error));
    // While a server recovers, or when the file has changed meanwhile.
    if (m_download && m_download->begun() && (m_answer.status >= 500 || m_answer.status == 416))
        return interrupt(failure(error));
    try {
        finishWhole();
    } catch (...) {
        end(std::current_exception());
    }
}

void HttpExchange::finishWhole()
{
    static constexpr auto redirects = std::to_array({301, 302, 303, 307, 308});
    const QByteArray location = m_answer.header("Location");
    if (std::ranges::count(redirects, m_answer.status) && m_request.method == "GET" && !location.isEmpty() && !carriesSecret()) {
        const QUrl next = m_request.url.resolved(QUrl::fromEncoded(location));
        // Ten redirects are followed; the eleventh fails.
        if (++m_redirects > mostRedirects)
            throw failure(QNetworkReply::ProtocolFailure);
        // Must come before the assignment: check() compares the next address with the present one,
        // and an address on this computer would otherwise vouch for itself.
        check(next);
        m_request.url = next;
        drop();
        send();
        return;
    }
    // Has to come before end(), which removes a file that isn't finished.
    if (m_toFile)
        m_download->finish();
    end();
}

void HttpExchange::interrupt(const HttpFailure &failure)
{
    if (!m_download || !m_download->begun())
        return end(std::make_exception_ptr(failure));
    // The failure is dropped, since the download may still go on. m_idle keeps running, so tries
    // that bring nothing new end with a timeout.
    drop();
    m_again.start();
}

void HttpExchange::stall()
{
    // m_gained is never set for replies kept in memory, so these end at the first stall.
    if (!m_gained)
        return end(std::make_exception_ptr(failure(QNetworkReply::TimeoutError)));
    drop();
    m_idle.start();
    send();
}

void HttpExchange::drop()
{
    m_again.stop();
    if (!m_reply)
        return;
    // abort() emits finished(), which would lead back into finish().
    m_reply->disconnect(this);
    m_reply->abort();
    // Later, because a signal of this reply may be what led here.
    m_reply->deleteLater();
    m_reply.clear();
}

void HttpExchange::end(std::exception_ptr error)
{
    // The destructor calls this again, and a queued stop may come late, but the promise can be
    // kept only once.
    if (std::exchange(m_ended, true))
        return;
    drop();
    m_download.reset(); // whoever awaits the end finds the file as it stays
    if (error)
        m_promise.setException(error);
    else
        m_promise.addResult(std::move(m_answer));
    m_promise.finish();
    deleteLater();
}

HttpFailure HttpExchange::failure(QNetworkReply::NetworkError error) const
{
    using Kind = HttpFailure::Kind;
    const QString host = m_request.url.host();
    // While part of the body is unread, the server can't have seen the request whole. A GET has no
    // m_body and counts as sent.
    const bool bodySent = !m_body || m_body->wasRead();
    switch (error) {
    case QNetworkReply::SslHandshakeFailedError:
        return {Kind::Offline, u"A secure connection to %1 isn’t possible."_s.arg(host), bodySent};
    case QNetworkReply::ConnectionRefusedError:
    case QNetworkReply::HostNotFoundError:
        return {Kind::Offline, u"%1 can’t be reached. Check your internet connection."_s.arg(host), bodySent};
    case QNetworkReply::TimeoutError:
        return {Kind::TimedOut, u"%1 took too long to answer."_s.arg(host), bodySent};
    default:
        return {Kind::Broken, u"The connection to %1 was interrupted."_s.arg(host), bodySent};
    }
}
