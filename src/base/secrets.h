#pragma once

#include "base/lifetime.h"

#include <QHash>
#include <QObject>

#include <memory>
#include <optional>

// This computer has no keyring, as opposed to one that is locked or fails.
class NoKeyring : public PeloraError {
public:
    using PeloraError::PeloraError;
};

// Where secrets are kept. The real one is the desktop's keyring; tests have one in memory.
class SecretStore {
public:
    virtual ~SecretStore() = default;
    // The account's secret, or none when nothing is stored. Throws PeloraError with the keyring's status.
    virtual QCoro::Task<std::optional<QString>> read(QString account) = 0;
    virtual QCoro::Task<> write(QString account, QString value) = 0;
    virtual QCoro::Task<> remove(QString account) = 0; // succeeds also when nothing is stored
};

// The store for this service's items in the keyring. It never falls back to a plain file: without a keyring every operation
// fails. It reads once `mayAsk` has ended, since the keyring may then ask the user for a password.
std::unique_ptr<SecretStore> keyringStore(const QString &service, const std::function<QCoro::Task<>()> &mayAsk = {});

// The secrets of the given accounts, read once at start into memory. Without a keyring, or a store, what is saved stays there
// until the application quits.
class Secrets : public QObject {
    Q_OBJECT

public:
    Secrets(std::unique_ptr<SecretStore> store, const QStringList &accounts, QObject *parent = nullptr);

    // Ends when the keyring has answered for all accounts. Asks again for those that were unreadable, so that work that pays,
    // which awaits it, goes on once the user has unlocked the keyring.
    QCoro::Task<> ready();

    // The secret, or none when there is none. Throws PeloraError while it is unreadable.
    std::optional<QString> read(const QString &account) const;

    bool hasKeyring(const QString &account) const; // whether there was one when this account was last read or saved

    // Saves a secret without the blanks around it; an empty value removes it. Memory follows when the keyring has confirmed.
    QCoro::Task<> save(QString account, QString value);

Q_SIGNALS:
    void changed(const QString &account); // also when the keyring first answers for the account
    void loaded();

private:
    struct Answer {
        std::optional<QString> value;
        QString failure; // empty once the keyring has answered
        bool noKeyring = false;

        // A keyring may yet be unlocked, or start after the application.
        bool isOpen() const { return !failure.isEmpty() || (noKeyring && !value); }
        bool operator==(const Answer &) const = default;
    };

    QCoro::Task<> load();
    void remember(const QString &account, const Answer &answer);

    const std::unique_ptr<SecretStore> m_store;
    QHash<QString, Answer> m_answers;
    bool m_loading = false;
    Lifetime m_whileAlive;
};
