#pragma once

#include "base/secrets.h"

#include <QMap>

// Secrets in memory, in place of the user's keyring. With a `failure`, every operation fails with that sentence.
class MemorySecrets : public SecretStore {
public:
    QMap<QString, QString> values;
    QString failure;

    QCoro::Task<std::optional<QString>> read(QString account) override
    {
        refuse();
        co_return values.contains(account) ? std::optional(values.value(account)) : std::nullopt;
    }
    QCoro::Task<> write(QString account, QString value) override
    {
        refuse();
        values.insert(account, value);
        co_return;
    }
    QCoro::Task<> remove(QString account) override
    {
        refuse();
        values.remove(account);
        co_return;
    }

private:
    void refuse() const
    {
        if (!failure.isEmpty())
            throw PeloraError(failure);
    }
};

// A keyring that answers when the user has unlocked it.
struct LockedSecrets : MemorySecrets {
    LockedSecrets(const QFuture<void> &unlocked, const QMap<QString, QString> &known)
        : unlocked(unlocked)
    {
        values = known;
    }
    QCoro::Task<std::optional<QString>> read(QString account) override
    {
        co_await unlocked;
        co_return values.contains(account) ? std::optional(values.value(account)) : std::nullopt;
    }
    const QFuture<void> unlocked;
};
