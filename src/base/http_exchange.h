#pragma once

#include "base/http_download.h"

#include <QNetworkReply>
#include <QPointer>
#include <QPromise>
#include <QTimer>

class OneTimeBody;

// One request on its way, until its promise is kept. Lives on the thread of its manager, and deletes itself.
class HttpExchange : public QObject {
public:
    HttpExchange(HttpRequest request, QPromise<HttpReply> promise, std::stop_token stop, QNetworkAccessManager *shared);
    ~HttpExchange() override;

    void start();

private:
    void check(const QUrl &next) const;
    bool carriesSecret() const;
    void send();
    void receive();
    void receiveHead();
    void finish();
    void finishWhole();
    void interrupt(const HttpFailure &failure);
    void stall();
    void drop();
    void end(std::exception_ptr error = {});
    HttpFailure failure(QNetworkReply::NetworkError error) const;

    HttpRequest m_request;
    QPromise<HttpReply> m_promise;
    const std::stop_token m_stop;
    std::optional<std::stop_callback<std::function<void()>>> m_onStop;

    QNetworkAccessManager *const m_shared;
    std::unique_ptr<OneTimeBody> m_body;
    std::unique_ptr<QNetworkAccessManager> m_own;
    QPointer<QNetworkReply> m_reply;
    HttpReply m_answer;
    int m_redirects = 0;
    bool m_ended = false;

    std::unique_ptr<HttpDownload> m_download;
    bool m_toFile = false;
    bool m_gained = false; // the file grew since the request was last sent

    QTimer m_idle;
    QTimer m_total;
    QTimer m_again;
};
