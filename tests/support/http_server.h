#pragma once

#include <QByteArray>
#include <QList>
#include <QMap>
#include <QUrl>
#include <QUrlQuery>

#include <chrono>
#include <functional>
#include <memory>

// What a server saw of one whole request.
struct HttpSeen {
    QByteArray method;
    QString path;
    QUrlQuery query;
    QMap<QByteArray, QByteArray> headers; // names in lower case
    QByteArray body;
};

// One scripted reply, and what goes wrong with it.
struct HttpAnswer {
    enum class Cut { Nowhere, BeforeStatus, AfterStatus, InBody };

    int status = 200;
    QList<std::pair<QByteArray, QByteArray>> headers;
    QByteArray body;

    std::chrono::milliseconds late{0};
    Cut cut = Cut::Nowhere;
    bool silent = false; // the connection stays open after the cut
    bool twice = false;  // the whole reply is sent two times
    QByteArray nonsense; // sent instead of a reply
};

// A real HTTP server on this computer, in a thread of its own, for tests and the demo.
class HttpServer {
public:
    using Handler = std::function<HttpAnswer(const HttpSeen &)>; // called on the server's thread

    explicit HttpServer(Handler handler);
    ~HttpServer();

    QUrl url(const QString &path = u"/"_s) const;

    QList<HttpSeen> seen() const;
    qsizetype count(const QByteArray &method, const QString &path) const;

    // Refuses and cuts off every connection until it comes back at the same address.
    void goAway();
    void comeBack();

private:
    class Thread;
    std::unique_ptr<Thread> m_thread;
};

// Answers a download as servers of files do: with the part asked for while `etag` still holds.
HttpAnswer fileAnswer(const HttpSeen &request, const QByteArray &file, const QByteArray &etag);
