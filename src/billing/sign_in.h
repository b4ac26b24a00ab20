#pragma once

#include "base/date.h"
#include "base/fields.h"
#include "base/lifetime.h"

#include <QObject>
#include <QUrl>

class AccountStore;
class Gateway;
class Secrets;
class Settings;
struct Outside;

// Signs this computer in to the gateway by a link that comes by e-mail, and out again.
class SignIn : public QObject {
    Q_OBJECT

public:
    SignIn(Settings &settings, Secrets &secrets, Gateway &gateway, AccountStore &account, const Outside &outside,
        std::function<Date()> now = Date::now);

    static bool isLink(const QString &text); // as the system hands them to the application

    const QString &awaitingLink() const { return m_awaited.email; } // the address that a link was sent to, or empty
    // Whether a link that is opened now may sign in without a question: any web page could have opened it.
    bool expectsLink() const;

    // These throw PeloraError, or Cancelled when the user has signed in or out otherwise by then.
    QCoro::Task<> start(QString email);
    // What a link has given.
    struct Grant {
        QString email;
        QString token;
        QUrl gateway;
        bool unexpected = false; // the awaited link is for another address
    };
    // Takes a link, or only its code. Signs in with it, unless it is unexpected: accept() does that once the user agrees.
    QCoro::Task<Grant> complete(QString link);
    QCoro::Task<> accept(Grant grant);
    QCoro::Task<> signOut();                // also when the gateway can't be reached
    QCoro::Task<> revoke(QString deviceID); // signs another computer out

    struct Awaited {
        QString email;
        QString gateway;
        Date since;
    };

Q_SIGNALS:
    void awaitingLinkChanged();

private:
    void await(const Awaited &awaited);

    Settings &m_settings;
    Secrets &m_secrets;
    Gateway &m_gateway;
    AccountStore &m_account;
    const Outside &m_outside;
    const std::function<Date()> m_now;
    Awaited m_awaited;
    int m_changes = 0; // counts what the user has asked for, of which only the last holds
    Lifetime m_whileAlive;
};
template<>
inline constexpr auto describe<SignIn::Awaited> = table("Awaited", field("email", &SignIn::Awaited::email),
    field("gateway", &SignIn::Awaited::gateway), field("since", &SignIn::Awaited::since));
