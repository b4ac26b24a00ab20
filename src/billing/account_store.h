#pragma once

#include "base/lifetime.h"
#include "billing/account_info.h"

#include <QObject>

class Gateway;
class Secrets;
class Settings;

// The user's account at the gateway. Its last record is kept, so that the balance and who may pay are known from the start.
class AccountStore : public QObject {
    Q_OBJECT

public:
    using Pack = CreditPack;

    AccountStore(Settings &settings, const Secrets &secrets, Gateway &gateway);

    bool signedIn() const; // a token is at hand; it changes with Gateway::changed
    // The gateway doesn't accept the token any more: it has expired, or the user has signed this computer out from another one.
    bool mustSignInAgain() const { return m_tokenRefused; }
    const std::optional<AccountInfo> &info() const { return m_info; }
    const QList<Pack> &packs() const { return m_packs; }
    bool packsTestMode() const { return m_packsTestMode; } // buying them takes no real money

    bool busy() const { return m_running > 0; }
    const QString &message() const { return m_message; } // why the last refresh failed

    // Never fails: the last known record stays.
    QCoro::Task<> refresh();
    void refreshSoon();     // also while another refresh is under way
    QCoro::Task<> reload(); // only the record, without a word to the user. Throws PeloraError
    // Refreshes now, after paid work, and whenever the user returns to the application.
    void followCreditChanges();

Q_SIGNALS:
    void infoChanged(); // `info` and `mustSignInAgain`
    void packsChanged();
    void stateChanged(); // `busy` and `message`

private:
    void followSignIn();
    QCoro::Task<> load();
    void store(const std::optional<AccountInfo> &info);
    void setTokenRefused(bool refused);
    void setPacks(const QList<Pack> &packs, bool testMode);

    Settings &m_settings;
    const Secrets &m_secrets;
    Gateway &m_gateway;

    std::optional<AccountInfo> m_info;
    QList<Pack> m_packs;
    bool m_packsTestMode = false;
    QString m_message;

    std::optional<QString> m_token; // that the record belongs to, once the keyring has told it
    int m_signInChanges = 0;        // a reply that was asked for before one of them is about another account
    bool m_tokenRefused = false;
    int m_asked = 0; // how often the record was asked for, and for which of these times it was told last
    int m_told = 0;
    int m_running = 0;
    bool m_following = false;
    bool m_again = false;
    Lifetime m_whileAlive;
};
