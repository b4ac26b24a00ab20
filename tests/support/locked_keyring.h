#pragma once

#include "billing/outside.h"
#include "support/memory_secrets.h"

#include <QPromise>

// Locks the keyring of stand-ins: it answers only when the user has unlocked it.
class LockedKeyring {
public:
    explicit LockedKeyring(Outside &outside)
    {
        m_unlocking.start();
        const QMap<QString, QString> keys = static_cast<MemorySecrets &>(*outside.keyring()).values;
        outside.keyring = [keys, unlocked = m_unlocking.future()] { return std::make_unique<LockedSecrets>(unlocked, keys); };
    }
    void unlock() { m_unlocking.finish(); }

private:
    QPromise<void> m_unlocking;
};
