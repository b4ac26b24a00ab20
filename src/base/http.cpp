/*
 * Hands requests over to a network thread and gives back a future. A session owns two lanes and
 * picks one by whether the reply goes to a file. The lane moves the request, its promise and its
 * stop token to the thread of its manager, where an exchange carries it out.
 */
#include "base/http.h"

#include "base/http_exchange.h"

#include <QNetworkAccessManager>
#include <QThread>

QByteArray HttpReply::header(const QByteArray &name) const
{
    // The first of several equal names wins; a missing header gives an empty value.
    for (const auto &[key, value] : headers) {
        if (key.compare(name, Qt::CaseInsensitive) == 0)
            return value;
    }
    return {};
}

QString HttpReply::reason() const
{
    static const QMap<int, QString> phrases{
        {400, u"bad request"_s},
        {401, u"unauthorized"_s},
        {402, u"payment required"_s},
        {403, u"forbidden"_s},
        {404, u"not found"_s},
        {405, u"method not allowed"_s},
        {408, u"request timeout"_s},
        {409, u"conflict"_s},
        {410, u"gone"_s},
        {413, u"content too large"_s},
        {415, u"unsupported media type"_s},
        {422, u"unprocessable content"_s},
        {429, u"too many requests"_s},
        {500, u"internal server error"_s},
        {501, u"not implemented"_s},
        {502, u"bad gateway"_s},
        {503, u"service unavailable"_s},
        {504, u"gateway timeout"_s},
    };
    static const QMap<int, QString> classes{
        {2, u"success"_s},
        {3, u"redirected"_s},
        {4, u"client error"_s},
        {5, u"server error"_s},
    };
    // 404 is "not found"; 418 has no phrase here and falls back to its class, 418 / 100 = 4,
    // "client error"; 0 and 700 give "unknown status".
    return phrases.value(status, classes.value(status / 100, u"unknown status"_s));
}

HttpFailure::HttpFailure(Kind kind, const QString &message, bool mayHaveArrived)
    : PeloraError(message)
    , kind(kind)
    , mayHaveArrived(mayHaveArrived)
{
}

// A thread with its manager. Downloads have one of their own, since the disk makes them wait.
class HttpSession::Lane {
public:
    Lane()
    {
        m_manager->moveToThread(&m_thread);
        // Deleting the manager on its own thread also deletes its children, the exchanges, whose
        // destructors keep the open promises with Cancelled.
        QObject::connect(&m_thread, &QThread::finished, m_manager, &QObject::deleteLater);
        m_thread.start();
    }

    ~Lane()
    {
        // Queued behind requests that haven't begun, so that these end with Cancelled like the others.
        QMetaObject::invokeMethod(m_manager, [this] { m_thread.quit(); });
        // A QThread must have ended before it is destroyed, as m_thread is right after this.
        m_thread.wait();
    }

    QFuture<HttpReply> send(HttpRequest request, std::stop_token stop)
    {
        QPromise<HttpReply> promise;
        promise.start();
        // Taken before the promise moves into the lambda, which leaves none to ask here.
        const QFuture<HttpReply> future = promise.future();
        auto begin = [manager = m_manager, request = std::move(request), stop = std::move(stop),
                         promise = std::move(promise)]() mutable {
            auto *exchange = new HttpExchange(std::move(request), std::move(promise), std::move(stop), manager);
            exchange->start();
        };
        QMetaObject::invokeMethod(m_manager, std::move(begin));
        return future;
    }

private:
    QThread m_thread;
    QNetworkAccessManager *const m_manager = new QNetworkAccessManager;
};

HttpSession::HttpSession()
    : m_messages(std::make_unique<Lane>())
    , m_downloads(std::make_unique<Lane>())
{
}

HttpSession::~HttpSession() = default;

QFuture<HttpReply> HttpSession::send(HttpRequest request, std::stop_token stop)
{
    Lane &lane = request.downloadFile.isEmpty() ? *m_messages : *m_downloads;
    return lane.send(std::move(request), std::move(stop));
}
