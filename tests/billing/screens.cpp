#include "support/shots/screens.h"

#include "support/memory_secrets.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QCoreApplication>

namespace {

Outside signedIn()
{
    struct Server : QObject {
        using QObject::QObject;
        StandInGateway gateway;
    };
    Outside outside = standIns({}, (new Server(QCoreApplication::instance()))->gateway.address());
    outside.demo = true;
    return outside;
}

QQuickWindow *balance(Session &session)
{
    waited(session.root().payment()->account().refresh());
    return library(session);
}

QQuickWindow *ownKey(Session &session)
{
    WindowDriver(*balance(session)).click(u"Settings"_s);
    QQuickWindow *settings = windowTitled("Settings");
    WindowDriver(*settings).click(u"fal.ai Key"_s);
    return settings;
}

QQuickWindow *replacedKey(Session &session)
{
    const WindowDriver hand(*ownKey(session));
    hand.click(u"Enter a replacement fal.ai key"_s);
    hand.type(u"another"_s);
    hand.click(u"Save Key"_s);
    return windowTitled("Settings");
}

QQuickWindow *usageSwitch(Session &session)
{
    const WindowDriver hand(*ownKey(session));
    hand.click(u"Workspace"_s);
    QQuickItem *pane = &hand.item(u"Share anonymous usage statistics"_s);
    while (!pane->inherits("QQuickFlickable"))
        pane = pane->parentItem();
    pane->setProperty("contentY", pane->property("contentHeight").toReal() - pane->height());
    return windowTitled("Settings");
}

QQuickWindow *account(Session &session)
{
    balance(session);
    session.showSettings();
    return windowTitled("Settings");
}

// A panel with an order that the credits pay for, and one for which they won't do.
QQuickWindow *ordering(Session &session)
{
    Payment &payment = *session.root().payment();
    waited(payment.account().refresh());
    payment.billing().setPicked(Billing::credits);
    const auto line = [&](qsizetype requests) {
        GenerationRequest clip;
        clip.model = u"maker/clip"_s;
        auto *line = new PayingWithViewModel(payment);
        line->setParent(&payment);
        line->setPurchase({.requests = QList<GenerationRequest>(requests, clip)});
        return QVariant::fromValue(line);
    };
    QQuickWindow *window =
        session.open(QUrl(u"qrc:/Pelora/Shots/Ordering.qml"_s), {{u"affordable"_s, line(1)}, {u"dear"_s, line(300)}});
    window->show();
    WindowDriver(*window).item(u"Paid with Pelora Credits · 1,200 credits"_s);
    return window;
}

// The pane as if the window were as high as it.
QQuickWindow *wholeAccount(Session &session)
{
    QQuickWindow *settings = account(session);
    WindowDriver(*settings).item(u"Sign Out"_s);
    settings->setMaximumHeight(2000);
    settings->setHeight(1100);
    return settings;
}

// A gateway whose account and packs have these members, too.
std::function<Outside()> describedAs(const char *account, const char *packs)
{
    return [=] {
        auto *server = new StandInGateway;
        QObject::connect(qApp, &QObject::destroyed, [server] { delete server; });
        server->describeAccounts(decodeJson<QJsonObject>(account));
        server->describePacks(decodeJson<QJsonObject>(packs));
        return standIns({}, server->address());
    };
}

QQuickWindow *signedOut(Session &session)
{
    waited(session.root().payment()->signIn().signOut());
    session.services().settings.set(u"creditsURL"_s, u"http://localhost:4000/"_s);
    session.showSettings();
    return windowTitled("Settings");
}

QQuickWindow *awaitingLink(Session &session)
{
    waited(session.root().payment()->signIn().signOut());
    session.root().payment()->accountPane()->setEmail(u"you@example.com"_s);
    session.root().payment()->accountPane()->send();
    session.showSettings();
    QQuickWindow *settings = windowTitled("Settings");
    WindowDriver(*settings).item(u"Finish Sign-In"_s);
    return settings;
}

QQuickWindow *unexpectedLink(Session &session)
{
    QQuickWindow *window = balance(session);
    session.openLink(u"pelora://auth?code=1"_s);
    WindowDriver(*window).item(u"Sign In"_s);
    return window;
}

QQuickWindow *notLoaded(Session &session)
{
    session.showSettings();
    return windowTitled("Settings");
}

QQuickWindow *arriving(Session &session)
{
    QQuickWindow *settings = wholeAccount(session);
    WindowDriver(*settings).click(u"Buy Credits"_s);
    WindowDriver(*settings).item(u"500 credits added"_s);
    return settings;
}

Outside paidAtOnce()
{
    auto *server = new StandInGateway;
    QObject::connect(qApp, &QObject::destroyed, [server] { delete server; });
    Outside outside = standIns({}, server->address());
    outside.browse = [server](const QUrl &page) {
        server->pay(page);
        return true;
    };
    return outside;
}

QQuickWindow *signInAgain(Session &session)
{
    QQuickWindow *settings = wholeAccount(session);
    waited(session.root().payment()->account().refresh());
    WindowDriver(*settings).item(u"Sign in to Pelora"_s);
    return settings;
}

// Another computer signs this one out after the first look at the account.
Outside signedOutElsewhere()
{
    auto *server = new StandInGateway;
    QObject::connect(qApp, &QObject::destroyed, [server] { delete server; });
    server->onAnswer([looks = 0](StandInGateway::Step step, HttpAnswer &answer) mutable {
        if (step == StandInGateway::Step::Account && ++looks > 1)
            answer = {.status = 401, .body = R"({"error": "Sign in again."})"};
    });
    return standIns({}, server->address());
}

Outside outOfReach()
{
    return standIns({}, u"http://localhost:9"_s);
}

Outside lockedKeyring()
{
    Outside outside = outOfReach();
    outside.keyring = [] {
        auto keyring = std::make_unique<MemorySecrets>();
        keyring->failure = u"Keyring access failed (3)."_s;
        return keyring;
    };
    return outside;
}

QQuickWindow *update(Session &session)
{
    QQuickWindow *window = library(session);
    session.root().updateNotice()->consider(AppRelease{
        u"1.2"_s, 42, u"https://pelora.example/1.2"_s, u"Sequences with sound, and a faster gallery for large libraries."_s});
    return window;
}

const Screens screens("billing",
    {
        {"account", account, signedIn},
        {"ordering", ordering, signedIn},
        {"account-signed-out", signedOut, signedIn},
        {"account-awaiting-link", awaitingLink, signedIn},
        {"account-not-loaded", notLoaded, outOfReach},
        {"account-sign-in-again", signInAgain, signedOutElsewhere},
        {"account-locked", notLoaded, lockedKeyring},
        {"account-arrival", arriving, paidAtOnce},
        {"account-full", wholeAccount,
            describedAs(R"({"email": "the.longest.address.that.anybody.has.ever.had@a-department.of.an-institute.example",
                "plan": "plus", "period_end": 1805000000, "renews": false,
                "credits": {"included": 200000000, "purchased": 1234560000, "reserved": 12000000, "review": 4000000,
                    "available": 1422560000},
                "plans": [
                    {"id": "a", "plan": "plus", "microcredits": 1000000000, "title": "Plus", "price_minor": 900, "currency": "USD"},
                    {"id": "b", "plan": "pro", "microcredits": 5000000000, "title": "Pro", "currency": "USD"}],
                "devices": [
                    {"id": "1", "name": "Studio", "created": 1, "last_seen": 1, "current": true},
                    {"id": "2", "name": "Laptop", "created": 1, "last_seen": 1, "current": false},
                    {"id": "3", "name": "The workstation in the far corner of the attic, behind the plants and all the books",
                        "created": 1, "last_seen": 1, "current": false}],
                "spend_limit": {"microcredits": 2000000000, "spent": 250000000, "until": 1805000000}})",
                R"({"packs": [
                    {"id": "1", "title": "", "microcredits": 500000000, "price_minor": 500, "currency": "USD"},
                    {"id": "2", "title": "", "microcredits": 1050000000, "price_minor": 1000, "currency": "USD"},
                    {"id": "3", "title": "", "microcredits": 2200000000, "price_minor": 2000, "currency": "USD"},
                    {"id": "4", "title": "", "microcredits": 6000000000, "price_minor": 5000, "currency": "USD"}]})")},
        {"account-many-packs", wholeAccount, describedAs("{}", R"({"test_mode": false, "packs": [
                    {"id": "1", "title": "", "microcredits": 500000000, "price_minor": 500, "currency": "USD"},
                    {"id": "2", "title": "", "microcredits": 1050000000, "price_minor": 1000, "currency": "USD"},
                    {"id": "3", "title": "", "microcredits": 2200000000, "price_minor": 2000, "currency": "USD"},
                    {"id": "4", "title": "", "microcredits": 6000000000, "price_minor": 5000, "currency": "USD"},
                    {"id": "5", "title": "", "microcredits": 13000000000, "price_minor": 10000, "currency": "USD"},
                    {"id": "6", "title": "", "microcredits": 130000000000, "price_minor": 100000, "currency": "USD"},
                    {"id": "7", "title": "", "microcredits": 1300000000000, "price_minor": 1000000, "currency": "USD"}]})")},
        {"unexpected-link", unexpectedLink, signedIn},
        {"update", update},
        {"demo", balance, signedIn},
        {"own-key", replacedKey, signedIn},
        {"own-key-only", ownKey},
        {"usage-switch", usageSwitch, signedIn},
    });

} // namespace
