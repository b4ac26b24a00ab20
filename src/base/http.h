#pragma once

#include "base/error.h"

#include <QByteArray>
#include <QFuture>
#include <QList>
#include <QUrl>

#include <chrono>
#include <functional>
#include <memory>
#include <stop_token>

struct HttpRequest {
    QByteArray method = "GET";
    QUrl url;
    QList<std::pair<QByteArray, QByteArray>> headers;
    QByteArray body;

    // A successful reply's body is written to this file instead of kept in memory; anything else leaves no file. A download
    // that breaks goes on where it ended, if the server can, as long as it gets any further; `total` doesn't hold for it.
    QString downloadFile;

    std::chrono::milliseconds idle{60'000}; // the longest time without traffic
    std::chrono::milliseconds total{1'200'000};

    // Says whether the address, and each redirect, may be asked. A request with an "Authorization" header needs this, and is
    // never redirected; others follow redirects of GET.
    std::function<bool(const QUrl &)> allows;

    // Is told, on any thread, how many bytes have come and how many are expected (-1 if the server doesn't say).
    std::function<void(qint64, qint64)> progress;
};

struct HttpReply {
    int status = 0;
    QList<std::pair<QByteArray, QByteArray>> headers;
    QByteArray body;
    QUrl url; // the address that answered, after redirects

    bool ok() const { return status >= 200 && status < 300; }
    QByteArray header(const QByteArray &name) const; // the name's letter case doesn't matter
    QString reason() const;                          // the standard phrase of the status, such as "not found"
};

// The failure of a request to which no whole reply arrived. Any status, also 500, is a reply and no failure.
class HttpFailure : public PeloraError {
public:
    enum class Kind { Offline, TimedOut, Broken, Refused };
    HttpFailure(Kind kind, const QString &message, bool mayHaveArrived);

    const Kind kind;
    // Whether the server may have acted on the request. False only when it surely never saw it whole.
    const bool mayHaveArrived;
};

// All requests of the application. What isn't a GET is sent once, on a connection of its own: never repeated behind the
// caller's back, as the platform's own client does when a connection closes early. No cookies, no cache. Addresses are
// https, or http to this computer.
class HttpSession {
public:
    HttpSession();
    ~HttpSession(); // cancels what is under way

    // Sends a request. The future fails with HttpFailure, Cancelled, or FileError if the download can't be written.
    QFuture<HttpReply> send(HttpRequest request, std::stop_token stop = {});

private:
    class Lane;
    std::unique_ptr<Lane> m_messages;
    std::unique_ptr<Lane> m_downloads;
};
