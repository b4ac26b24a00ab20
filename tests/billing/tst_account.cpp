#include "billing/payment_test.h"
#include "support/memory_secrets.h"

#include <QGuiApplication>
#include <QSemaphore>
#include <QWindow>

#include <latch>

namespace {

struct Account : PaymentTest {
    using Face = AccountViewModel::Face;

    bool ends()
    {
        return soon([&] { return !pane.isRefreshing(); });
    }
    // The token has been there since the start, without a link.
    void leave()
    {
        waited(payment.gateway().saveToken({}));
        EXPECT_EQ(pane.face(), Face::SignedOut);
    }
    void askForLink(AccountViewModel &pane)
    {
        pane.setEmail(" you@example.com\n");
        pane.send();
        EXPECT_TRUE(soon([&] { return !pane.busy(); }));
        EXPECT_TRUE(pane.isAwaitingLink()) << pane.message().toStdString();
    }
    // Keeps the gateway from answering this step until the latch is counted down. Without it the answer may be there, and all
    // that waits for it done, before the test's next line.
    std::shared_ptr<std::latch> hold(Step held)
    {
        const auto release = std::make_shared<std::latch>(1);
        gateway.onAnswer([=](Step step, HttpAnswer &) {
            if (step == held)
                release->wait();
        });
        return release;
    }
    qsizetype exchanges() const { return gateway.server().count("POST", "/v1/auth/exchange"); }

    AccountViewModel &pane = *payment.accountPane();
    Alerts &alerts = services.alerts;
};

} // namespace

TEST_F(Account, ALinkThatWasAskedForSignsInAlsoAfterARestart)
{
    leave();
    askForLink(pane);
    EXPECT_EQ(pane.message(), "Check you@example.com and open the link on this computer.");

    Outside without = outside();
    without.keyring = {};
    services.settings.flush();
    Services again(folder.filePath("settings"));
    Payment next(again.shell, without);
    next.start();
    const QString link = gateway.mailedLink();
    next.accountPane()->openLink(link);
    next.accountPane()->openLink(link); // by a double click
    EXPECT_TRUE(soon([&] { return next.accountPane()->face() == Face::SignedIn && !next.account().busy(); }));
    EXPECT_EQ(exchanges(), 1);
    EXPECT_FALSE(again.alerts.asking());
    EXPECT_EQ(next.accountPane()->message(),
        "Signed in as you@example.com. This computer has no keyring, so you stay signed in only until you quit.");
    EXPECT_FALSE(next.accountPane()->isAwaitingLink());
}

TEST_F(Account, ALinkThatNobodyAskedForNeedsAnAnswer)
{
    waited(account.refresh());
    const QString token = *payment.gateway().token();
    const QString link = "pelora://auth?code=of-someone-else";
    for (const char *other : {"PELORA://auth?code=x", "pelora://authority?code=x", "pelora:auth", "https://auth?code=x", ""}) {
        pane.openLink(other);
        EXPECT_FALSE(alerts.asking()) << other;
    }
    pane.openLink(link);
    ASSERT_TRUE(alerts.asking());
    EXPECT_TRUE(alerts.question().message.contains("you@example.com"));
    EXPECT_EQ(alerts.question().answers.at(alerts.question().answerForReturn()).title, "Don’t Sign In");
    alerts.answer(alerts.question().answerForReturn());
    EXPECT_EQ(exchanges(), 0);

    pane.openLink(link);
    alerts.answer(0);
    EXPECT_TRUE(ends());
    EXPECT_EQ(exchanges(), 1);
    EXPECT_EQ(pane.message(), "This sign-in link has been used, or is too old.");
    EXPECT_EQ(payment.gateway().token(), token);

    // One that was asked for long ago, or of another gateway, is no longer awaited.
    SignIn::Awaited awaited{"you@example.com", gateway.address(), Date::now() + -3601};
    const auto expects = [&] {
        services.settings.set("awaitingLink", awaited);
        return SignIn(services.settings, payment.secrets(), payment.gateway(), account, {}).expectsLink();
    };
    EXPECT_FALSE(expects());
    awaited.since = Date::now();
    EXPECT_TRUE(expects());
    awaited.gateway = "https://elsewhere.example";
    EXPECT_FALSE(expects());
}

TEST_F(Account, ALinkForAnotherAddressNeedsAnAnswer)
{
    leave();
    askForLink(pane);
    const QString own = gateway.mailedLink();
    for (const bool agreed : {false, true}) {
        const QJsonObject stranger{{"email", "mallory@example.com"}};
        waited(payment.gateway().anonymousClient().post("v1/auth/start", stranger, agreed ? "1" : "0"));
        pane.openLink(gateway.mailedLink());
        EXPECT_TRUE(ends());
        ASSERT_TRUE(alerts.asking());
        EXPECT_TRUE(alerts.question().message.contains("mallory@example.com"));
        EXPECT_FALSE(account.signedIn());
        alerts.answer(agreed ? 0 : alerts.question().answerForReturn());
        EXPECT_TRUE(ends());
        EXPECT_EQ(account.signedIn(), agreed);
        if (!agreed) {
            pane.openLink(own);
            EXPECT_TRUE(ends());
            EXPECT_EQ(pane.message(), "Signed in as you@example.com.");
            leave();
            askForLink(pane);
        }
    }
}

TEST_F(Account, ReadsTheCodeOfWhatIsPasted)
{
    const std::pair<const char *, const char *> links[] = {{" abc-123\n", "abc-123"},
        {"pelora://auth?a=1&code=a%2Bb+c%20d&code=2", "a+b+c d"}, {"pelora://auth?code", "pelora://auth?code"},
        {"pelora://auth?Code=x", "pelora://auth?Code=x"}, {"pelora://auth?code=", nullptr}, {"https://auth?code=x", nullptr},
        {"PELORA://auth?code=x", nullptr}, {"  ", nullptr}};
    for (const auto &[link, code] : links) {
        const qsizetype before = exchanges();
        pane.finish(link);
        EXPECT_TRUE(ends());
        EXPECT_EQ(exchanges() - before, code ? 1 : 0) << link;
        if (code)
            EXPECT_EQ(parseJson(gateway.server().seen().last().body)[u"code"], code);
        else
            EXPECT_EQ(pane.message(), "This is not a Pelora sign-in link.");
    }
    for (const HttpSeen &request : gateway.server().seen())
        EXPECT_FALSE(request.headers.contains("authorization"));
}

TEST_F(Account, OnlyTheLastOfSeveralWishesHolds)
{
    leave();
    askForLink(pane);
    const auto exchange = hold(Step::Exchange);
    auto late = payment.signIn().complete(gateway.mailedLink());
    waited(payment.signIn().signOut());
    exchange->count_down();
    EXPECT_THROW(waited(std::move(late)), Cancelled);
    EXPECT_EQ(pane.face(), Face::SignedOut);

    // The other way round: a sign-out that the gateway answers late must not undo the next sign-in.
    askForLink(pane);
    waited(payment.signIn().complete(gateway.mailedLink()));
    askForLink(pane);
    const QString link = gateway.mailedLink();
    const auto goodbye = hold(Step::SignOut);
    auto signingOut = payment.signIn().signOut();
    auto signingIn = payment.signIn().complete(link);
    goodbye->count_down();
    waited(std::move(signingIn));
    EXPECT_THROW(waited(std::move(signingOut)), Cancelled);
    EXPECT_TRUE(account.signedIn());

    // What is no link is no wish.
    signingOut = payment.signIn().signOut();
    EXPECT_EQ(failureOf(payment.signIn().complete("https://auth?code=x")), "This is not a Pelora sign-in link.");
    waited(std::move(signingOut));
    EXPECT_FALSE(account.signedIn());
}

TEST_F(Account, ATokenBelongsToTheGatewayThatGaveIt)
{
    StandInGateway other;
    leave();
    askForLink(pane);
    auto signingIn = payment.signIn().complete(gateway.mailedLink());
    services.settings.set("creditsURL", other.address());
    waited(std::move(signingIn));
    EXPECT_EQ(pane.face(), Face::SignedOut);
    EXPECT_EQ(pane.otherService(), other.address());
    waited(account.refresh());
    EXPECT_TRUE(other.server().seen().isEmpty());

    // Back to the built-in one only when the user has left the other.
    pane.useBuiltIn();
    EXPECT_EQ(pane.otherService(), "");
    EXPECT_EQ(services.settings.value("creditsURL"), gateway.address());
    EXPECT_EQ(pane.face(), Face::NotLoaded);
}

TEST_F(Account, ALockedKeyringIsNoSignOutAndSpendsNoLink)
{
    waited(account.refresh());
    auto made = outside().keyring();
    auto &keyring = static_cast<MemorySecrets &>(*made);
    Outside locked = outside();
    locked.keyring = [&] { return std::move(made); };
    keyring.failure = "Keyring access failed (3).";
    Services nextServices(folder.filePath("other settings"));
    Payment next(nextServices.shell, locked);
    AccountViewModel &pane = *next.accountPane();
    EXPECT_EQ(pane.face(), Face::Locked);
    pane.finish("the code");
    pane.signOut();
    EXPECT_TRUE(soon([&] { return !pane.busy(); }));
    EXPECT_EQ(exchanges(), 0);
    EXPECT_EQ(pane.message(), keyring.failure);

    keyring.failure.clear();
    pane.refresh();
    EXPECT_TRUE(soon([&] { return pane.face() == Face::SignedIn; }));

    keyring.failure = "Keyring removal failed (3).";
    pane.signOut();
    EXPECT_TRUE(soon([&] { return !pane.busy(); }));
    EXPECT_EQ(pane.message(), keyring.failure);
    EXPECT_EQ(pane.face(), Face::SignedIn);
}

TEST_F(Account, SaysWhatTheGatewayHasNotDone)
{
    gateway.signInElsewhere("Laptop / attic");
    waited(account.refresh());
    ASSERT_EQ(pane.devices()->rowCount(), 2);
    const auto device = pane.devices()->index(1, 0).data(Qt::UserRole).value<AccountRow>();
    EXPECT_TRUE(device.active);
    const QString failed = "The Pelora gateway could not complete this request.";

    refuse(Step::Revoke, 200, R"({"revoked": false})");
    pane.revoke(device.id);
    EXPECT_TRUE(ends());
    EXPECT_EQ(pane.message(), failed);
    refuse(Step::Mail, 200, R"({"sent": false})");
    pane.setEmail("you@example.com");
    pane.send();
    EXPECT_TRUE(ends());
    EXPECT_EQ(pane.message(), failed);
    EXPECT_FALSE(pane.isAwaitingLink());
    refuse(Step::Exchange, 200, R"({"token": "", "email": "you@example.com"})");
    pane.finish("code");
    EXPECT_TRUE(ends());
    EXPECT_EQ(pane.message(), failed);
    EXPECT_EQ(pane.face(), Face::SignedIn);

    gateway.onAnswer({});
    pane.revoke("a/../b");
    EXPECT_TRUE(ends());
    EXPECT_EQ(gateway.server().count("POST", "/v1/devices/a/../b/revoke"), 1);
    pane.revoke(device.id);
    EXPECT_TRUE(ends());
    EXPECT_EQ(pane.devices()->rowCount(), 0);

    // Here the user leaves in any case.
    refuse(Step::SignOut, 500);
    pane.signOut();
    EXPECT_TRUE(ends());
    EXPECT_EQ(pane.message(), "");
    EXPECT_EQ(pane.face(), Face::SignedOut);
    EXPECT_FALSE(account.info());
}

TEST_F(Account, BoughtCreditsAreAnnouncedOnce)
{
    CreditCheckout &checkout = payment.checkout();
    waited(account.refresh());
    QStringList announced;
    QObject::connect(&checkout, &CreditCheckout::arrivedChanged, &pane, [&] { announced.append(checkout.arrived()); });

    const auto reply = hold(Step::Checkout);
    pane.buy();
    pane.buy(); // an impatient user
    reply->count_down();
    EXPECT_TRUE(ends());
    ASSERT_EQ(browsed.size(), 1);
    EXPECT_TRUE(pane.message().startsWith("Checkout opened in your browser. Your credits"));
    pane.buy(); // who has closed the page
    EXPECT_TRUE(ends());
    ASSERT_EQ(browsed.size(), 2);
    EXPECT_EQ(browsed.at(0), browsed.at(1));

    gateway.pay(browsed.at(0));
    Q_EMIT payment.gateway().peloraCreditsChanged(); // the watch may have ended by now
    waited(account.refresh());
    EXPECT_EQ(announced, QStringList("500 credits added"));
    EXPECT_EQ(checkout.arrivedCredits(), 500 * StandInGateway::credit);
    EXPECT_EQ(pane.message(), "");

    pane.buy();
    EXPECT_TRUE(ends());
    EXPECT_NE(browsed.last(), browsed.first());

    // Another account's credits aren't bought ones.
    waited(payment.gateway().saveToken({}));
    gateway.setAccount("rich", 5000 * StandInGateway::credit);
    waited(payment.gateway().saveToken("rich", QUrl(gateway.address())));
    waited(account.refresh());
    EXPECT_EQ(checkout.arrived(), "");
    EXPECT_EQ(announced.count("500 credits added"), 1);
}

TEST_F(Account, WorkThatIsChargedMeanwhileHidesNoPurchase)
{
    for (const int spent : {11, 600}) {
        SCOPED_TRACE(spent);
        payment.checkout().setSeen();
        gateway.setAccount(StandInGateway::token(), 1000 * StandInGateway::credit);
        waited(account.refresh());
        pane.buy();
        EXPECT_TRUE(ends());
        gateway.setAccount(StandInGateway::token(), (1000 - spent) * StandInGateway::credit);
        waited(account.refresh());
        gateway.pay(browsed.last());
        waited(account.refresh());
        EXPECT_EQ(payment.checkout().arrived(), "500 credits added");
    }
    EXPECT_NE(browsed.first(), browsed.last());
}

TEST_F(Account, AnAnswerThatWasOvertakenChangesNothing)
{
    gateway.onAnswer([first = true](Step step, HttpAnswer &answer) mutable {
        if (step == Step::Account && std::exchange(first, false))
            answer.late = std::chrono::milliseconds(300);
    });
    auto old = account.reload();
    EXPECT_TRUE(soon([&] { return gateway.server().count("GET", "/v1/me") == 1; }));
    gateway.setAccount(StandInGateway::token(), 989 * StandInGateway::credit);
    waited(account.reload());
    waited(std::move(old));
    EXPECT_EQ(account.info()->credits.purchased, 989 * StandInGateway::credit);
}

// The token has expired, or the user has signed this computer out from another one.
TEST_F(Account, WhoIsNoLongerSignedInCanSignInAgain)
{
    payment.start();
    waited(account.refresh());
    EXPECT_FALSE(pane.mustSignIn());

    gateway.expire(StandInGateway::token());
    GenerationRun run{.request = {.provider = ProviderID::credits, .prompt = "a lighthouse"},
        .results = ResultRecovery(Folder(folder.path()), QUuid::createUuid())};
    run.request.creditRequestID = QUuid::createUuid();
    run.update = [](const ProviderUpdate &) -> QCoro::Task<> { co_return; };
    EXPECT_EQ(failureOf(payment.providers().provider(ProviderID::credits).generateImage(run)), "Sign in again.");
    EXPECT_TRUE(soon([&] { return pane.mustSignIn(); })) << "The failed job tells it.";
    EXPECT_EQ(pane.face(), Face::SignedIn);
    EXPECT_EQ(pane.email(), "you@example.com");
    refuse(Step::Account, 500);
    EXPECT_TRUE(ends());
    waited(account.refresh());
    EXPECT_TRUE(pane.mustSignIn()) << "A gateway that is out of order knows nothing of it.";

    gateway.onAnswer({});
    pane.send();
    EXPECT_TRUE(ends());
    EXPECT_EQ(pane.message(), "Check you@example.com and open the link on this computer.");
    pane.openLink(gateway.mailedLink());
    EXPECT_TRUE(soon([&] { return !pane.mustSignIn() && account.info(); }));
    EXPECT_EQ(pane.face(), Face::SignedIn);
}

TEST_F(Account, WhoIsNoLongerSignedInSeesPricesLikeAnybody)
{
    payment.start();
    waited(account.refresh());
    EXPECT_TRUE(ends());
    gateway.expire(StandInGateway::token());
    waited(billing.refresh({"model"}));
    EXPECT_EQ(billing.label("model"), "4 credits");
    EXPECT_TRUE(soon([&] { return pane.mustSignIn(); })) << "The refused token tells it.";
}

TEST_F(Account, WhoIsNoLongerSignedInHearsItAlsoWithoutPrices)
{
    payment.start();
    waited(account.refresh());
    EXPECT_TRUE(ends());
    gateway.expire(StandInGateway::token());
    refuse(Step::Prices, 401);
    waited(billing.refresh({"model"}));
    EXPECT_TRUE(soon([&] { return pane.mustSignIn(); }));
}

// Each answer tells anew when this computer was last seen, and whoever shows a price asks again then.
TEST_F(Account, PricesThatNobodyIsToldAreNotAskedForOnAndOn)
{
    gateway.onAnswer([seen = 1.8e9](Step step, HttpAnswer &answer) mutable {
        if (step == Step::Prices)
            answer = {.status = 401};
        if (step != Step::Account)
            return;
        answer.body.replace("1800000000", QByteArray::number(++seen, 'f', 0));
        answer.late = std::chrono::milliseconds(5); // than the prices
    });
    billing.setPicked(Billing::credits);
    PayingWithViewModel line(payment);
    line.setPurchase({.model = "model"});
    payment.start();
    const auto asked = [&] { return gateway.server().count("POST", "/v1/prices"); };
    EXPECT_FALSE(QTest::qWaitFor([&] { return asked() > 20; }, 500));
    EXPECT_GT(asked(), 0);
    EXPECT_FALSE(pane.mustSignIn());
}

TEST_F(Account, PricesThatAnotherAccountHasAskedForDoNotCount)
{
    QSemaphore asked, answer;
    gateway.onAnswer([&](Step step, HttpAnswer &) {
        if (step == Step::Prices) {
            asked.release();
            answer.acquire();
        }
    });
    auto old = billing.refresh({"model"});
    EXPECT_TRUE(soon([&] { return asked.available() > 0; }));
    waited(payment.gateway().saveToken("another", QUrl(gateway.address())));
    auto now = billing.refresh({"model"});
    gateway.setAccount("another", 0);
    gateway.setPrice("model", QJsonObject{{"credits", 9}});
    answer.release(2);
    waited(std::move(old));
    waited(std::move(now));
    EXPECT_EQ(billing.label("model"), "9 credits");
}

// Without it the page would be higher, and a second press at the same place would meet something else.
TEST_F(Account, TheLastMessageStaysWhileSomethingIsUnderWay)
{
    waited(account.refresh());
    pane.finish("https://auth?code=x");
    EXPECT_TRUE(ends());
    QStringList seen{pane.message()};
    EXPECT_FALSE(seen.first().isEmpty());
    QObject::connect(&pane, &AccountViewModel::changed, &pane, [&] {
        if (seen.last() != pane.message())
            seen.append(pane.message());
    });
    pane.buy();
    EXPECT_TRUE(ends());
    pane.refresh();
    EXPECT_TRUE(ends());
    ASSERT_EQ(seen.size(), 3);
    EXPECT_TRUE(seen.at(1).startsWith("Checkout opened"));
    EXPECT_EQ(seen.at(2), "");
}

TEST_F(Account, ANewPlanTakesBackThatItIsAwaited)
{
    waited(account.refresh());
    pane.subscribe("plan");
    EXPECT_TRUE(ends());
    gateway.setAccount(StandInGateway::token(), 990 * StandInGateway::credit);
    waited(account.refresh());
    EXPECT_TRUE(pane.message().startsWith("Checkout opened"));
    gateway.describeAccounts({{"plan", "plus"}});
    waited(account.refresh());
    EXPECT_EQ(pane.message(), "");
}

TEST_F(Account, OpensOnlyAddressesWhereOneMayPay)
{
    const std::pair<const char *, bool> addresses[] = {{"https://pay.example/1", true}, {"https://test.pay.example:444?a", true},
        {"http://pay.example/1", false}, {"HTTPS://pay.example/1", false}, {"https://www.pay.example/1", false},
        {"https://me@pay.example/1", false}, {"https://pay.example@elsewhere.example/1", false}, {"https:///1", false},
        {"file:///etc/passwd", false}, {"", false}};
    for (const auto &[address, good] : addresses) {
        browsed.clear();
        refuse(Step::Checkout, 200, jsonText(QJsonObject{{"checkout_url", address}}));
        refuse(Step::Subscribe, 200, jsonText(QJsonObject{{"checkout_url", address}}));
        pane.subscribe("plan");
        EXPECT_TRUE(ends());
        EXPECT_EQ(browsed.size(), good ? 1 : 0) << address;
        EXPECT_EQ(pane.message(),
            good ? "Checkout opened in your browser. Your plan appears here once the payment is confirmed."
                 : "Invalid checkout address.");
    }
}

TEST_F(Account, NothingIsSoldWhereNobodyKnowsWhereToPay)
{
    Outside noCheckout = outside();
    noCheckout.checkoutHosts = {};
    gateway.describeAccounts({{"plans",
        QJsonArray{QJsonObject{{"id", "p"}, {"plan", "plus"}, {"title", "Plus"}, {"microcredits", 1}, {"currency", "USD"}}}}});
    Payment next(services.shell, noCheckout);
    for (Payment *each : {&payment, &next}) {
        waited(each->account().refresh());
        EXPECT_EQ(each->accountPane()->packs()->rowCount(), each == &next ? 0 : 1);
        EXPECT_EQ(each->accountPane()->plans()->rowCount(), each == &next ? 0 : 1);
    }
}

TEST_F(Account, TheBalanceRollsOnceTheUserLooks)
{
    waited(account.refresh());
    ArrivingCredits balance(account, payment.checkout(), std::chrono::milliseconds(1), std::chrono::milliseconds(1));
    QList<double> seen;
    QObject::connect(&balance, &ArrivingCredits::revealedChanged, &balance, [&] { seen.append(balance.balance() / 1e6); });
    waited(payment.checkout().buy("small"));
    gateway.pay(browsed.first());
    waited(account.refresh());
    EXPECT_EQ(balance.balance(), 1000e6);

    balance.setWatched(true);
    EXPECT_EQ(balance.balance(), 1000e6) << "The application isn't in front.";
    QWindow window;
    window.show();
    window.requestActivate();
    EXPECT_TRUE(soon([&] { return payment.checkout().arrived().isEmpty(); }));
    EXPECT_TRUE(seen.contains(1500));
    EXPECT_FALSE(balance.isRevealed());
    EXPECT_EQ(balance.balance(), 1500e6);
    EXPECT_EQ(balance.text(), "500 credits added");
}

TEST(AccountTexts, TellWhereCreditsComeFromAndWhatHoldsThem)
{
    constexpr qint64 credit = 1'000'000;
    const auto figures = [](const AccountInfo::Credits &credits) {
        QStringList texts;
        for (const CreditFigure &figure : summaryOf({.plan = "free", .credits = credits}, "help@pelora.example").figures)
            texts.append(figure.label + u' ' + figure.amount);
        return texts.join(u'|');
    };
    EXPECT_EQ(figures({.purchased = 5 * credit}), "");
    EXPECT_EQ(figures({.included = 200 * credit}), "From your plan 200|From top-ups 0");
    EXPECT_EQ(figures({.reserved = 3 * credit, .review = 5 * credit}), "Held while a request is checked 3");
    EXPECT_EQ(figures({.reserved = 5 * credit}), "Held for jobs in progress 5");
    EXPECT_EQ(summaryOf({.credits = {.review = 2}}, {}).reviewNote, "");

    const AccountSummary free = summaryOf({.plan = "free", .periodEnd = 1.8e9}, {});
    EXPECT_EQ(free.name + free.initial + free.plan + free.period, "Pelora account?");
    const AccountSummary paid = summaryOf({.email = "éva@example.com", .plan = "plus", .periodEnd = 1.8e9, .renews = true}, {});
    EXPECT_EQ(paid.initial + paid.plan, "ÉPLUS PLAN");
    EXPECT_TRUE(paid.period.startsWith("Renews ") && paid.period.contains("2027")) << paid.period.toStdString();

    const std::tuple<int, int, const char *> bonuses[] = {{1200, 1000, "20% extra"}, {1000, 1000, ""}, {1015, 1000, "1% extra"},
        {1025, 1000, "2% extra"}, {1005, 1000, ""}, {1250, 999, "25% extra"}, {5, 0, ""}, {900, 1000, ""}};
    for (const auto &[credits, price, text] : bonuses)
        EXPECT_EQ(extra(credits * credit, price), text) << credits;
    EXPECT_EQ(packCards({{"a", {}, 1'234'560'000, 1999, "USD"}}, {}).first().price, "USD 19.99");

    const std::pair<qint64, const char *> arrivals[] = {
        {credit, "1 credit added"}, {500'000, "0.5 credits added"}, {1'234'567'890, "1,234.57 credits added"}, {0, ""}};
    QLocale::setDefault(QLocale(QLocale::English));
    for (const auto &[microcredits, text] : arrivals)
        EXPECT_EQ(CreditCheckout::arrival(microcredits), text);
    EXPECT_EQ(ArrivingCredits::shown(12'345'678), "12.35");
    EXPECT_EQ(ArrivingCredits::shown(8'500'000.5), "8");
    QLocale::setDefault(QLocale());
}
