#include "base/secrets.h"
#include "support/memory_secrets.h"
#include "support/waited.h"

#include <QDBusConnection>
#include <QDBusConnectionInterface>
#include <QDBusMessage>
#include <QProcess>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

#include <csignal>

static QString readFailure(const Secrets &secrets, const QString &account)
{
    return failureOf([&] { secrets.read(account); });
}

TEST(Secrets, ThereNoneOrUnreadable)
{
    const QString fal = QStringLiteral("fal.ai");
    auto made = std::make_unique<MemorySecrets>();
    MemorySecrets &store = *made;
    store.values = {{fal, QStringLiteral("key")}};
    store.failure = QStringLiteral("Keyring access failed (7).");
    Secrets secrets(std::move(made), {fal, QStringLiteral("Pelora Credits")});
    QSignalSpy changed(&secrets, &Secrets::changed);

    waited(secrets.ready());
    EXPECT_EQ(readFailure(secrets, fal), store.failure);

    // The user has unlocked the keyring.
    store.failure.clear();
    waited(secrets.ready());
    EXPECT_EQ(secrets.read(fal), QStringLiteral("key"));
    EXPECT_EQ(secrets.read(QStringLiteral("Pelora Credits")), std::nullopt);
    EXPECT_EQ(changed.count(), 2);

    waited(secrets.save(fal, QStringLiteral(" new\n")));
    EXPECT_EQ(secrets.read(fal), QStringLiteral("new"));
    EXPECT_EQ(store.values.value(fal), QStringLiteral("new"));

    // What the keyring refused is not believed.
    store.failure = QStringLiteral("Keyring removal failed (4).");
    EXPECT_EQ(failureOf(secrets.save(fal, QStringLiteral(" "))), store.failure);
    EXPECT_EQ(secrets.read(fal), QStringLiteral("new"));
    store.failure.clear();
    waited(secrets.save(fal, QStringLiteral(" ")));
    EXPECT_EQ(secrets.read(fal), std::nullopt);
    EXPECT_FALSE(store.values.contains(fal));
}

TEST(Secrets, KeyringMayAnswerTooLate)
{
    std::make_unique<Secrets>(keyringStore(QStringLiteral("app.pelora.test")), QStringList{QStringLiteral("fal.ai")}).reset();
    QTest::qWait(50);
}

// A keyring service of our own on a session bus of our own.
class Keyring : public testing::Test {
protected:
    void SetUp() override
    {
        QFile config(m_folder.filePath(QStringLiteral("bus.conf")));
        ASSERT_TRUE(config.open(QFile::WriteOnly));
        config.write(
            "<busconfig><type>session</type><listen>unix:tmpdir=/tmp</listen><policy context='default'>"
            "<allow send_destination='*' eavesdrop='true'/><allow eavesdrop='true'/><allow own='*'/></policy></busconfig>");
        config.close();
        m_bus.start(QStringLiteral("dbus-daemon"),
            {QStringLiteral("--config-file=") + config.fileName(), QStringLiteral("--nofork"),
                QStringLiteral("--print-address")});
        ASSERT_TRUE(m_bus.waitForReadyRead());
        qputenv("DBUS_SESSION_BUS_ADDRESS", m_bus.readLine().trimmed());
    }

    void TearDown() override
    {
        std::signal(SIGTERM, SIG_IGN); // the keyring's library ends a process whose bus has gone
        for (QProcess *process : {&m_keyring, &m_bus}) {
            process->kill();
            process->waitForFinished();
        }
    }

    void startKeyring()
    {
        m_keyring.start(QStringLiteral("gnome-keyring-daemon"),
            {QStringLiteral("--foreground"), QStringLiteral("--components=secrets"), QStringLiteral("--unlock")});
        m_keyring.write("password");
        m_keyring.closeWriteChannel();
        ASSERT_TRUE(QTest::qWaitFor([] {
            return QDBusConnection::sessionBus()
                .interface()
                ->isServiceRegistered(QStringLiteral("org.freedesktop.secrets"))
                .value();
        }));
    }

    static void lockKeyring()
    {
        auto lock = QDBusMessage::createMethodCall(QStringLiteral("org.freedesktop.secrets"),
            QStringLiteral("/org/freedesktop/secrets"), QStringLiteral("org.freedesktop.Secret.Service"), QStringLiteral("Lock"));
        const QList<QDBusObjectPath> collections{QDBusObjectPath(QStringLiteral("/org/freedesktop/secrets/collection/login"))};
        lock << QVariant::fromValue(collections);
        ASSERT_EQ(QDBusConnection::sessionBus().call(lock).type(), QDBusMessage::ReplyMessage);
    }

private:
    QTemporaryDir m_folder;
    QProcess m_bus;
    QProcess m_keyring;
};

TEST_F(Keyring, TellsNothingStoredFromUnreadable)
{
    const QString fal = QStringLiteral("fal.ai");
    const auto store = keyringStore(QStringLiteral("app.pelora.test"));
    const auto readFailure = [&] { return failureOf(store->read(fal)); };

    // No service: an answer at once, and nothing written elsewhere.
    EXPECT_EQ(readFailure(), QStringLiteral("Keyring access failed (7)."));
    EXPECT_EQ(failureOf(store->write(fal, QStringLiteral("key"))), QStringLiteral("Keyring save failed (7)."));

    startKeyring();
    EXPECT_EQ(waited(store->read(fal)), std::nullopt);
    waited(store->remove(fal));
    waited(store->write(fal, QStringLiteral("schlüssel")));
    EXPECT_EQ(waited(store->read(fal)), QStringLiteral("schlüssel"));

    // Nobody is there to unlock it.
    lockKeyring();
    EXPECT_EQ(readFailure(), QStringLiteral("Keyring access failed (3)."));
    EXPECT_EQ(failureOf(store->remove(fal)), QStringLiteral("Keyring removal failed (3)."));
}
