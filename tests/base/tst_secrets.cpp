#include "base/secrets.h"
#include "support/keyring_test.h"
#include "support/memory_secrets.h"
#include "support/waited.h"

#include <QSignalSpy>
#include <QTest>

#include <gtest/gtest.h>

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
