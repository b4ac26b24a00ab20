#pragma once

#include "billing/credits_client.h"

#include <QObject>

class Secrets;
class Settings;
struct Outside;

// The service that sells credits: whether there is one, where it is, and the token that it knows this computer by.
class Gateway : public QObject {
    Q_OBJECT

public:
    Gateway(Settings &settings, Secrets &secrets, HttpSession &http, const Outside &outside);

    // Without one nothing is sent to a gateway, and the user's own key pays for everything.
    bool exists() const;
    void require() const;    // throws PeloraError without one
    QString baseURL() const; // as it is set, also when it is unusable
    const QString &builtIn() const { return m_builtIn; }
    void useBuiltIn();

    // A token exists only for the gateway that gave it. Throws PeloraError while the keyring is unreadable.
    std::optional<QString> token() const;
    QCoro::Task<> saveToken(QString token, QUrl from = {}); // with the gateway that gave it; an empty one signs out
    static QString tokenRecord(const QUrl &gateway, const QString &token) { return gateway.toString() + u' ' + token; }

    // They throw PeloraError without a usable address, and the first also without a token.
    CreditsClient client() const;
    CreditsClient anonymousClient() const;

    // What has become of an operation: "queued", "running", "completed", "failed" or "uncertain". They throw PeloraError.
    QCoro::Task<QString> cancelCredits(QString operationID);
    QCoro::Task<QString> creditState(QString operationID, std::stop_token stop = {});

Q_SIGNALS:
    void changed();              // its address or the token
    void peloraCreditsChanged(); // whoever may have changed the balance says so

private:
    Settings &m_settings;
    Secrets &m_secrets;
    HttpSession &m_http;
    const QString m_builtIn;
    const std::chrono::milliseconds m_pollEvery;
};
