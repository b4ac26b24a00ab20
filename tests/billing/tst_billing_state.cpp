/*
 * Pins down who pays for an order, the user's own fal.ai key or credits, and which account, price
 * and usage data survive failures, sign-outs and restarts. A refresh of the account brings its
 * rights and balance, the settings hold the user's pick, and a secret store holds key and token;
 * BillingState decides from these. Much of the work is asynchronous, so waited() or soon() has to
 * come before a result is checked. A restart is played by building a second object over the same
 * settings.
 */
#include "billing/payment_test.h"
#include "model/built_in_models.h"
#include "support/keyring_test.h"
#include "support/memory_secrets.h"

#include <QPromise>
#include <QSemaphore>
#include <QSignalSpy>

using Paying = PaymentTest;

TEST_F(Paying, TheOwnKeyPaysOnlyWithTheAccountsRight)
{
    // The pick alone is not enough: until a refresh has brought the account's right, even an order
    // for fal goes to credits and the second settings tab stays away.
    billing.setPicked(Billing::ownKey);
    EXPECT_EQ(billing.payer(ProviderID::fal), ProviderID::credits);
    EXPECT_EQ(services.settingsTabs.tabs().size(), 1);

    waited(account.refresh());
    EXPECT_EQ(billing.payer(ProviderID::fal), ProviderID::fal);
    EXPECT_EQ(billing.payer(ProviderID::credits), ProviderID::credits);
    EXPECT_EQ(services.settingsTabs.tabs().size(), 2);
    EXPECT_EQ(payment.balance()->balance(), QLocale().toString(1000));
    payment.payWith()->menu().first().choose();
    EXPECT_EQ(services.settings.value("payWith"), "credits");
    EXPECT_EQ(payment.ownKey()->payer(), "credits");

    // Until the user has picked, a key is a choice.
    services.settings.remove("payWith");
    // With no stored pick the saved key decides: ownKey while there is one, credits once the save
    // below has emptied it.
    EXPECT_EQ(billing.current(), Billing::ownKey);
    waited(payment.secrets().save("fal.ai", {}));
    EXPECT_EQ(billing.current(), Billing::credits);
    EXPECT_EQ(failureOf([&] { billing.checkPayment(ProviderID::fal); }),
        "Add your fal.ai key under Settings → fal.ai Key, or switch Pay With to Pelora Credits.");

    waited(payment.gateway().saveToken({}));
    EXPECT_FALSE(billing.ownKeyAllowed());
    EXPECT_EQ(payment.balance()->balance(), "");
    EXPECT_EQ(failureOf([&] { billing.checkPayment(ProviderID::credits); }),
        "Sign in under Settings → Account to pay with Pelora Credits.");
}

// Whoever can pay does.
TEST_F(Paying, AQuestionIsPaidByTheOwnKeyOrByCredits)
{
    waited(account.refresh());
    billing.setPicked(Billing::ownKey);
    EXPECT_EQ(billing.checkQuestionPayer(), ProviderID::fal);
    billing.setPicked(Billing::credits);
    EXPECT_EQ(billing.checkQuestionPayer(), ProviderID::credits);

    // A missing key makes checkPayment(fal) fail, but a question moves on to credits. It has no
    // payer only when the token is gone too.
    billing.setPicked(Billing::ownKey);
    waited(payment.secrets().save("fal.ai", {}));
    EXPECT_EQ(billing.checkQuestionPayer(), ProviderID::credits);
    waited(payment.gateway().saveToken({}));
    EXPECT_EQ(billing.questionPayer(), std::nullopt);
    EXPECT_EQ(
        failureOf([&] { billing.checkQuestionPayer(); }), "Sign in under Settings → Account to use Pelora Credits for this.");
}

// The empty second argument gives Payment neither a gateway nor a keyring, so the own key is the
// one way to pay, even against a stored pick of credits, and the texts may not send the user
// there.
TEST(WithoutAGateway, TheOwnKeyPaysForEverythingAndCreditsAreNeverNamed)
{
    const QTemporaryDir folder;
    Services services(folder.path());
    services.settings.set("payWith", Billing::credits);
    Payment payment(services.shell, {});
    payment.start();
    BillingState &billing = payment.billing();
    OwnKeyViewModel &tab = *payment.ownKey();

    EXPECT_TRUE(billing.ownKeyAllowed());
    EXPECT_FALSE(billing.creditsChosen());
    // payer() turns even credits into fal, while checkPayment() below refuses an order for credits
    // instead of switching it.
    EXPECT_EQ(billing.payer(ProviderID::credits), ProviderID::fal);
    EXPECT_EQ(failureOf([&] { billing.checkPayment(ProviderID::fal); }), "Add your fal.ai key under Settings → fal.ai Key.");
    EXPECT_EQ(failureOf([&] { billing.checkQuestionPayer(); }), "Add your fal.ai key under Settings → fal.ai Key.");
    EXPECT_TRUE(failureOf([&] { billing.checkPayment(ProviderID::credits); }).contains("needs the Pelora gateway"));
    EXPECT_EQ(services.settingsTabs.tabs().size(), 1);
    payment.accountPane()->openLink("pelora://auth?code=x");
    EXPECT_FALSE(services.alerts.asking());
    EXPECT_FALSE(tab.isChoosing() || payment.payWith()->isOffered() || payment.usage()->isOffered());
    EXPECT_FALSE(tab.introduction().contains("Credits") || tab.introduction().contains("Optional"));
    EXPECT_EQ(payingWithText({.model = "any", .usd = 0.05}, payment), "Paid by your fal.ai key · ≈ $0.050");
    Q_EMIT services.store.used("favorite");
    EXPECT_TRUE(payment.usage()->counts().isEmpty());

    // Nor is there a keyring.
    tab.save(" the key\n");
    waited(billing.keysReady());
    EXPECT_EQ(billing.checkPayment(ProviderID::fal), "the key");
    EXPECT_EQ(tab.status(), "fal.ai key kept until you quit");
    EXPECT_TRUE(tab.message().contains("no keyring"));
    // Without the flush the file might lag behind the settings, and its lack of the key would
    // prove nothing.
    services.settings.flush();
    EXPECT_FALSE(Folder(folder.path()).read("settings.json").contains("the key"));
}

TEST_F(Keyring, KeepsTheOwnKeyOverARestart)
{
    const QTemporaryDir folder;
    Services services(folder.path());
    const Outside outside{.keyring = Outside::real().keyring};
    const auto save = [](Payment &payment, const QString &key) {
        payment.ownKey()->save(key);
        EXPECT_TRUE(soon([&] { return !payment.ownKey()->busy(); }));
        return payment.ownKey()->message();
    };
    // A new Payment stands for a restart: it has none of the first one's memory, so a key it
    // returns was read from the keyring.
    const auto atNextStart = [&] {
        Payment next(services.shell, outside);
        waited(next.billing().keysReady());
        return next.ownKey()->saved() ? next.billing().checkPayment(ProviderID::fal) : next.ownKey()->message();
    };

    Payment payment(services.shell, outside);
    EXPECT_TRUE(save(payment, "for now").contains("no keyring"));
    EXPECT_EQ(payment.billing().key(ProviderID::fal), "for now");

    startKeyring();
    EXPECT_EQ(save(payment, " for good "), "Saved securely in keyring.");
    EXPECT_EQ(atNextStart(), "for good");
    EXPECT_EQ(save(payment, ""), "Key removed.");
    EXPECT_EQ(atNextStart(), "");

    save(payment, "locked in");
    // A locked keyring must give an error, not the empty text that a removed key gives above.
    lockKeyring();
    EXPECT_EQ(atNextStart(), "Keyring access failed (3).");
}

TEST_F(Paying, ALockedKeyringIsNoSignOutAndLosesNoTypedKey)
{
    waited(account.refresh());
    // The reference stays good after the move below, since only ownership changes hands, and lets
    // the test switch the failure on and off inside next.
    auto made = standIns({}, gateway.address()).keyring();
    auto &keyring = static_cast<MemorySecrets &>(*made);
    keyring.failure = "Keyring access failed (3).";
    Payment next(services.shell, {.keyring = [&] { return std::move(made); }, .gateway = gateway.address()});
    next.start();
    EXPECT_EQ(next.account().message(), keyring.failure);
    EXPECT_EQ(next.account().info(), account.info());
    EXPECT_EQ(failureOf([&] { next.billing().checkPayment(ProviderID::credits); }), keyring.failure);
    EXPECT_TRUE(next.billing().canGenerate());

    OwnKeyViewModel &tab = *next.ownKey();
    tab.setKey("new");
    tab.save(tab.key());
    // The field is emptied only by a save that worked, so the user can try again without typing
    // the key a second time.
    EXPECT_EQ(tab.message(), keyring.failure);
    EXPECT_EQ(tab.key(), "new");

    keyring.failure.clear();
    tab.save(tab.key());
    EXPECT_EQ(tab.message(), "Saved securely in keyring.");
    EXPECT_EQ(tab.key(), "");
    EXPECT_EQ(keyring.values.value("fal.ai"), "new");
    EXPECT_TRUE(next.account().signedIn());
    EXPECT_TRUE(soon([&] { return !next.account().busy(); }));
    EXPECT_EQ(next.account().message(), "");
}

TEST_F(Paying, AFailedRefreshKeepsWhatWasKnown)
{
    waited(account.refresh());
    const auto known = account.info();
    ASSERT_TRUE(known);
    const QSignalSpy changes(&account, &AccountStore::infoChanged);
    // Step to refuse, status, body and expected message. nullptr stands for JsonError's own text:
    // {"plan": "free"} arrives with 200 but does not decode as an account. Faults of the packs
    // expect no message, as the account itself was read.
    const std::tuple<Step, int, const char *, const char *> faults[] = {
        {Step::Account, 401, R"({"error": "Sign in again."})", "Sign in again."},
        {Step::Account, 500, "", "The Pelora gateway could not complete this request."},
        {Step::Account, 200, R"({"plan": "free"})", nullptr}, {Step::Packs, 500, "", ""}, {Step::Packs, 200, "null", ""},
        {Step::Packs, 200, R"({"packs": []})", ""}};
    for (const auto &[step, status, body, message] : faults) {
        refuse(step, status, body);
        waited(account.refresh());
        EXPECT_EQ(account.message(), message ? QString(message) : JsonError().message());
        EXPECT_EQ(services.settings.get<AccountInfo>("accountInfo"), known);
        EXPECT_EQ(account.packs().size(), 1);
    }
    EXPECT_EQ(changes.count(), 2) << "The user has to sign in again, and then not.";

    services.settings.set("creditsURL", QString());
    waited(account.refresh());
    EXPECT_EQ(account.message(), "Use an HTTPS gateway URL, or HTTP on localhost for development.");
}

TEST_F(Paying, TheRecordOfAnAccountThatWasLeftDoesNotComeBack)
{
    // The refresh is under way but not awaited, so its answer for the old account can arrive after
    // the sign-out. Storing it would bring that account back.
    auto refreshing = account.refresh();
    waited(payment.gateway().saveToken({}));
    waited(std::move(refreshing));
    EXPECT_FALSE(account.info());
    EXPECT_TRUE(services.settings.value("accountInfo").isUndefined());
}

TEST_F(Paying, TheBalanceFollowsAChangeDuringARefresh)
{
    QSemaphore answered;
    gateway.onAnswer([&](Step, HttpAnswer &) { answered.release(); });
    payment.start();
    // Blocks this thread until the gateway, on its own thread, has an answer with the old balance
    // in hand. The signal below thus falls into a running refresh; if it were dropped for that
    // reason, 7 would not appear.
    answered.acquire();
    gateway.setAccount(StandInGateway::token(), 7 * StandInGateway::credit);
    Q_EMIT payment.gateway().peloraCreditsChanged();
    EXPECT_TRUE(soon([&] { return payment.balance()->balance() == u"7" && !account.busy(); }));
}

TEST_F(Paying, PricesAreAskedInBatchesOnceAndAgainWhenOld)
{
    double now = 0;
    BillingState prices(services.settings, payment.secrets(), payment.gateway(), account, [&] { return now; });
    const auto asked = [&] { return gateway.server().count("POST", "/v1/prices"); };
    QStringList ids;
    for (int i = 0; i < 31; ++i)
        ids.append(QString::number(i));
    gateway.setPrice("0", QJsonValue());

    EXPECT_TRUE(prices.accepts("0"));
    auto first = prices.refresh(ids);
    // Asked while the first refresh still runs, "30" has to wait for that one: 31 ids make two
    // requests, and this call adds none.
    waited(prices.refresh({"30"}));
    EXPECT_EQ(prices.label("30"), "4 credits");
    waited(std::move(first));
    EXPECT_EQ(asked(), 2);
    EXPECT_FALSE(prices.accepts("0"));

    // 301 seconds are enough to ask again for "0", which got no price, but not for the 30 models
    // that have one.
    now += 301;
    waited(prices.refresh(ids));
    EXPECT_EQ(gateway.server().seen().last().body, R"({"models":["0"]})");

    now += 3600;
    // One request covers both ids, so the count goes from 3 to 4. Its failure leaves the old price
    // of "1" in use and "new" unknown, which counts as payable.
    refuse(Step::Prices, 500);
    waited(prices.refresh({"1", "new"}));
    EXPECT_EQ(asked(), 4);
    EXPECT_TRUE(prices.price("1"));
    EXPECT_TRUE(prices.accepts("new"));
}

TEST(CreditPrice, EstimatesAndLabels)
{
    const BuiltInModels &models = builtIn();
    struct Case {
        const char *price;
        const FalModel *model;
        QMap<QString, QString> options;
        qint64 estimate; // of two outputs
        const char *label;
    };
    // Without a size the plain rate counts: two outputs of 8 s cost 2 × 8 × 10 = 160. At 480p, 5 s
    // give 2 × 5 × 4.5 = 45. "auto" names no length, so the flat 50 is taken twice, 100. The label
    // rounds the lowest rate, 4.5, up to 5.
    const char *const bySize = R"({"credits": 50, "per": "second", "rate": 10, "rates": {"size": {"480p": 4.5, "4K": 30}}})";
    const Case cases[] = {
        {R"({"credits": 1})", nullptr, {}, 2, "1 credit"},
        {R"({"credits": 0, "upTo": true})", nullptr, {}, 1, "up to 1 credit"},
        {R"({"credits": 8, "rates": {"size": {"4K": 16}}})", nullptr, {{"size", "4K"}}, 32, "8 credits"},
        {bySize, nullptr, {{"duration", "8s"}}, 160, "from 5 credits / s"},
        {bySize, nullptr, {{"duration", "5"}, {"size", "480p"}}, 45, "from 5 credits / s"},
        {bySize, nullptr, {{"duration", "auto"}}, 100, "from 5 credits / s"},
        {R"({"credits": 9, "per": "second", "rate": 0.07})", nullptr, {{"duration", "50"}}, 7, "1 credit / s"},
        {R"({"credits": 9, "per": "second", "rate": 1})", &models.soundEffect, {}, 10, "1 credit / s"},
        {R"({"credits": 9, "per": "second", "rate": 1})", &models.music, {{"music_length_ms", "90000"}}, 240, "1 credit / s"},
        {R"({"credits": 9, "per": "character", "rate": 1})", nullptr, {}, 10, "9 credits"},
        {R"({"credits": 9, "per": "byte", "rate": 1})", nullptr, {}, 14, "9 credits"},
        {R"({"credits": 9, "per": "character", "rate": 0.002})", &models.kokoroHindi, {}, 4, "9 credits"},
    };
    for (const Case &each : cases) {
        const auto price = decodeJson<CreditPrice>(each.price);
        // The prompt has 5 characters but 7 bytes in UTF-8, as ü and ß take two each, so two
        // outputs cost 10 by character and 14 by byte. Rounding comes last: 0.07 × 50 × 2 is 7,
        // where 3.5 rounded up for each output would give 8.
        EXPECT_EQ(price.estimate({.prompt = "Grüße", .count = 2, .options = each.options}, each.model), each.estimate)
            << each.price;
        EXPECT_EQ(price.label().toStdString(), each.label);
    }
}

TEST_F(Paying, WhatTheUserDoesIsCountedAlsoWhenItIsRefused)
{
    const QList<QUuid> two{QUuid::createUuid(), QUuid::createUuid()};
    // The ids are new and belong to no picture. failureOf() catches what the calls throw, and the
    // counts have to rise all the same.
    failureOf([&] { services.curation.toggleFavorite(two[0]); });
    failureOf([&] { services.curation.setRating(two, 3); });
    failureOf([&] { services.curation.trash(two); });
    services.import.importFiles({"a", "b", "c"}, {});
    services.import.importFiles({}, {});
    Q_EMIT services.state.used("sort.name");
    EXPECT_EQ(encodeJson(payment.usage()->counts()),
        R"({"favorite":1,"import":2,"import.files":3,"rating":2,"sort.name":1,"trash":1})");
}

TEST_F(Paying, AReportIsSentAgainAsItIsUntilItIsTaken)
{
    QList<HttpRequest> sent;
    int status = 204;
    const UsageStats::Send send = [&](const HttpRequest &request) {
        sent.append(request);
        QPromise<HttpReply> reply;
        reply.start();
        reply.addResult(HttpReply{.status = status});
        reply.finish();
        return reply.future();
    };
    UsageStats &usage = *payment.usage();
    usage.note("trash");
    waited(usage.report(true, send));
    EXPECT_TRUE(sent.isEmpty()); // not over plain HTTP

    services.settings.set("creditsURL", QString("https://gateway.example"));
    // The 204 does not count as taken: the report stays pending, and the favorite noted next has
    // to wait for a later one.
    waited(usage.report(true, send));
    usage.note("favorite");

    // Plays the restart. The three calls below send the pending report again, then the favorite,
    // then nothing, which makes 3 requests with the first.
    UsageStats next(services.settings, payment.gateway(), services.http);
    status = 200;
    for (int i = 0; i < 3; ++i)
        waited(next.report(false, send));
    ASSERT_EQ(sent.size(), 3);
    EXPECT_EQ(sent[0].url, QUrl("https://gateway.example/v1/t/app"));
    EXPECT_EQ(sent[0].headers.size(), 1);
    // The body is the same down to its report id, so a repeat can be told from a new report, which
    // gets another id.
    EXPECT_EQ(sent[1].body, sent[0].body);
    const QJsonObject first = decodeJson<QJsonObject>(sent[0].body), last = decodeJson<QJsonObject>(sent[2].body);
    EXPECT_EQ(first.keys(), QStringList({"build", "events", "install", "launch", "os", "report", "version"}));
    EXPECT_EQ(jsonText(first["events"]), R"({"trash":1})");
    EXPECT_EQ(jsonText(last["events"]), R"({"favorite":1})");
    EXPECT_EQ(last["install"], first["install"]);
    EXPECT_NE(last["report"], first["report"]);

    next.note("trash");
    // Switching off clears what was counted and leaves bare empty counts in the settings; the note
    // and the report after it do nothing.
    next.setEnabled(false);
    next.note("trash");
    waited(next.report(true, send));
    EXPECT_EQ(sent.size(), 3);
    EXPECT_EQ(jsonText(services.settings.value("usageState")), R"({"counts":{}})");
}
