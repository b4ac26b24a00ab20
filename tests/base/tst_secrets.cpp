#include "base/secrets.h"
#include "support/keyring_test.h"
#include "support/memory_secrets.h"
#include "support/waited.h"

#include <QSignalSpy>
#include <QTest>
#include <QThread>

#include <gtest/gtest.h>

static QString readFailure(const Secrets &secrets, const QString &account)
{
    return failureOf([&] { secrets.read(account); });
}

namespace {

// Plasma's wallet, which takes longer for its first answer than QtKeychain waits for one.
class SlowWallet : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.kde.KWallet")

public:
    SlowWallet()
    {
        moveToThread(&m_thread);
        m_thread.start();
        auto bus = QDBusConnection::connectToBus(qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS"), u"wallet"_s);
        EXPECT_TRUE(bus.registerObject(u"/modules/kwalletd5"_s, this, QDBusConnection::ExportScriptableSlots));
        EXPECT_TRUE(bus.registerService(u"org.kde.kwalletd5"_s));
    }
    ~SlowWallet() override
    {
        QDBusConnection::disconnectFromBus(u"wallet"_s);
        m_thread.quit();
        m_thread.wait();
    }

public Q_SLOTS:
    Q_SCRIPTABLE QString networkWallet()
    {
        QThread::msleep(std::exchange(m_startsIn, 0));
        return u"kdewallet"_s;
    }
    Q_SCRIPTABLE int open(const QString &, qlonglong, const QString &) { return 1; }
    Q_SCRIPTABLE int entryType(int, const QString &, const QString &, const QString &) { return 1; } // a password
    Q_SCRIPTABLE QString readPassword(int, const QString &, const QString &, const QString &) { return u"schlüssel"_s; }

private:
    QThread m_thread;
    unsigned long m_startsIn = 1500;
};

} // namespace

TEST(Secrets, ThereNoneOrUnreadable)
{
    const QString fal = u"fal.ai"_s;
    auto made = std::make_unique<MemorySecrets>();
    MemorySecrets &store = *made;
    store.values = {{fal, u"key"_s}};
    store.failure = u"Keyring access failed (7)."_s;
    Secrets secrets(std::move(made), {fal, u"Pelora Credits"_s});
    QSignalSpy changed(&secrets, &Secrets::changed);

    waited(secrets.ready());
    EXPECT_EQ(readFailure(secrets, fal), store.failure);

    // The user has unlocked the keyring.
    store.failure.clear();
    waited(secrets.ready());
    EXPECT_EQ(secrets.read(fal), u"key"_s);
    EXPECT_EQ(secrets.read(u"Pelora Credits"_s), std::nullopt);
    EXPECT_EQ(changed.count(), 2);

    waited(secrets.save(fal, u" new\n"_s));
    EXPECT_EQ(secrets.read(fal), u"new"_s);
    EXPECT_EQ(store.values.value(fal), u"new"_s);

    // What the keyring refused is not believed.
    store.failure = u"Keyring removal failed (4)."_s;
    EXPECT_EQ(failureOf(secrets.save(fal, u" "_s)), store.failure);
    EXPECT_EQ(secrets.read(fal), u"new"_s);
    store.failure.clear();
    waited(secrets.save(fal, u" "_s));
    EXPECT_EQ(secrets.read(fal), std::nullopt);
    EXPECT_FALSE(store.values.contains(fal));
}

TEST(Secrets, KeyringMayAnswerTooLate)
{
    std::make_unique<Secrets>(keyringStore(u"app.pelora.test"_s), QStringList{u"fal.ai"_s}).reset();
    QTest::qWait(50);
}

TEST_F(Keyring, TellsNothingStoredFromUnreadable)
{
    const QString fal = u"fal.ai"_s;
    const auto store = keyringStore(u"app.pelora.test"_s);
    const auto readFailure = [&] { return failureOf(store->read(fal)); };

    // No service: an answer at once, and nothing written elsewhere.
    EXPECT_EQ(readFailure(), u"Keyring access failed (7)."_s);
    EXPECT_EQ(failureOf(store->write(fal, u"key"_s)), u"Keyring save failed (7)."_s);

    startKeyring();
    EXPECT_EQ(waited(store->read(fal)), std::nullopt);
    waited(store->remove(fal));
    waited(store->write(fal, u"schlüssel"_s));
    EXPECT_EQ(waited(store->read(fal)), u"schlüssel"_s);

    endKeyring();
    startKeyring();
    EXPECT_EQ(waited(store->read(fal)), u"schlüssel"_s);

    // Nobody is there to unlock it.
    lockKeyring();
    EXPECT_EQ(readFailure(), u"Keyring access failed (3)."_s);
    EXPECT_EQ(failureOf(store->remove(fal)), u"Keyring removal failed (3)."_s);
}

TEST_F(Keyring, WaitsForPlasmasWalletToStart)
{
    qputenv("XDG_CURRENT_DESKTOP", "KDE");
    qputenv("KDE_SESSION_VERSION", "5");
    const SlowWallet wallet;
    bool asked = false;
    const auto store = keyringStore(u"app.pelora.test"_s, [&asked]() -> QCoro::Task<> {
        asked = true;
        co_return;
    });
    EXPECT_EQ(waited(store->read(u"fal.ai"_s)), u"schlüssel"_s);
    EXPECT_TRUE(asked);
}

#include "tst_secrets.moc"
