#include "base/http.h"

#include "base/http_exchange.h"

#include <QNetworkAccessManager>
#include <QThread>

QByteArray HttpReply::header(const QByteArray &name) const
{
    for (const auto &[key, value] : headers) {
        if (key.compare(name, Qt::CaseInsensitive) == 0)
            return value;
    }
    return {};
}

QString HttpReply::reason() const
{
    static const QMap<int, QString> phrases{
        {400, QStringLiteral("bad request")},
        {401, QStringLiteral("unauthorized")},
        {402, QStringLiteral("payment required")},
        {403, QStringLiteral("forbidden")},
        {404, QStringLiteral("not found")},
        {405, QStringLiteral("method not allowed")},
        {408, QStringLiteral("request timeout")},
        {409, QStringLiteral("conflict")},
        {410, QStringLiteral("gone")},
        {413, QStringLiteral("content too large")},
        {415, QStringLiteral("unsupported media type")},
        {422, QStringLiteral("unprocessable content")},
        {429, QStringLiteral("too many requests")},
        {500, QStringLiteral("internal server error")},
        {501, QStringLiteral("not implemented")},
        {502, QStringLiteral("bad gateway")},
        {503, QStringLiteral("service unavailable")},
        {504, QStringLiteral("gateway timeout")},
    };
    static const QMap<int, QString> classes{
        {2, QStringLiteral("success")},
        {3, QStringLiteral("redirected")},
        {4, QStringLiteral("client error")},
        {5, QStringLiteral("server error")},
    };
    return phrases.value(status, classes.value(status / 100, QStringLiteral("unknown status")));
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
        QObject::connect(&m_thread, &QThread::finished, m_manager, &QObject::deleteLater);
        m_thread.start();
    }

    ~Lane()
    {
        // Queued behind requests that haven't begun, so that these end with Cancelled like the others.
        QMetaObject::invokeMethod(m_manager, [this] { m_thread.quit(); });
        m_thread.wait();
    }

    QFuture<HttpReply> send(HttpRequest request, std::stop_token stop)
    {
        QPromise<HttpReply> promise;
        promise.start();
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
