#include "app/window_test.h"
#include "support/memory_secrets.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"

TEST(PaymentViews, SignsInWithALinkBuysOnceAndSignsOut)
{
    const QTemporaryDir folder;
    StandInGateway gateway;
    int pages = 0;
    Outside outside = standIns({}, gateway.address());
    outside.keyring = [] { return std::make_unique<MemorySecrets>(); };
    outside.browse = [&](const QUrl &page) {
        gateway.pay(page);
        return ++pages > 0;
    };
    Session session(folder.filePath("settings"), outside);
    session.root().payment()->start();
    QQuickWindow &settings = settingsOf(session);
    settings.setMaximumHeight(900);
    settings.setHeight(900);
    const WindowDriver hand(settings);
    hand.click("Email address");
    hand.type("you@example.com");
    hand.key(Qt::Key_Return);
    hand.item("Check you@example.com and open the link on this computer.");
    session.openLink(gateway.mailedLink());
    hand.item("Signed in as you@example.com.");

    const QQuickItem &buy = hand.item("Buy Credits");
    QTest::mouseDClick(&settings, Qt::LeftButton, {}, buy.mapToScene(buy.boundingRect().center()).toPoint());
    hand.item("500 credits added");
    hand.item(QLocale().toString(1500));
    EXPECT_EQ(pages, 1);
    hand.click("Sign Out"); // of the other computer
    EXPECT_TRUE(hand.vanishes("Studio"));
    hand.click("Sign Out");
    hand.item("Sign in to Pelora");
    EXPECT_FALSE(session.root().payment()->account().info());

    // The link may have been opened on another device.
    hand.click("Email address");
    hand.key(Qt::Key_Return);
    hand.click("Paste the sign-in link");
    hand.type(gateway.mailedLink());
    hand.key(Qt::Key_Return);
    hand.item("Signed in as you@example.com.");
}

TEST(PaymentViews, ShowTheBalanceAsBoughtCreditsArrive)
{
    const QTemporaryDir folder;
    StandInGateway gateway;
    Outside outside = standIns({}, gateway.address());
    outside.browse = [&](const QUrl &page) {
        gateway.pay(page);
        return true;
    };
    Session session(folder.filePath("settings"), outside);
    QQuickWindow &settings = settingsOf(session);
    const WindowDriver hand(settings);
    QQuickItem *page = &hand.item("Buy Credits");
    while (!page->inherits("QQuickFlickable"))
        page = page->parentItem();
    page->setProperty("contentY", page->property("contentHeight").toReal() - page->height());
    hand.click("Buy Credits");
    hand.item("500 credits added");
    EXPECT_EQ(page->property("contentY"), 0);
}

TEST(PaymentViews, TheBalanceLeadsToTheKeyAndTheUsageSwitch)
{
    const QTemporaryDir folder;
    StandInGateway gateway;
    gateway.setAccount(StandInGateway::token(), 12 * StandInGateway::credit);
    Session session(folder.filePath("settings"), standIns({}, gateway.address()));
    Payment &payment = *session.root().payment();
    waited(session.services().workspaces.openWorkspace(folder.filePath("Pelora")));
    session.showWindow();
    waited(payment.account().refresh());
    WindowDriver(*session.window()).click("Credit balance, 12 credits");

    QQuickWindow &settings = settingsOf(session);
    const WindowDriver hand(settings);
    hand.item("12"); // the account comes first
    EXPECT_EQ(hand.tabFaults(), QStringList());
    hand.click("fal.ai Key");
    hand.click("Remove Key");
    hand.item("Key removed.");
    hand.click("fal.ai API key");
    hand.type("abc");
    hand.click("Save Key");
    hand.item("fal.ai key saved in keyring");
    EXPECT_FALSE(hand.shows("abc"));
    EXPECT_EQ(payment.billing().key(ProviderID::fal), "abc");
    hand.click("Pelora Credits");
    EXPECT_EQ(payment.billing().current(), Billing::credits);

    // What was typed and not saved is gone the next time.
    hand.click("Enter a replacement fal.ai key");
    hand.type("half");
    EXPECT_EQ(payment.ownKey()->key(), "half");
    settings.close();
    session.showSettings();
    EXPECT_TRUE(hand.vanishes("half"));
    EXPECT_EQ(payment.ownKey()->key(), "");
    EXPECT_FALSE(hand.shows("Saved securely in keyring."));

    // The tab goes with the right to it.
    gateway.setAccount(StandInGateway::token(), 0, {});
    waited(payment.account().refresh());
    EXPECT_TRUE(hand.vanishes("Save Key"));
    hand.click("Workspace");
    hand.item("Share anonymous usage statistics").forceActiveFocus();
    hand.key(Qt::Key_Space);
    EXPECT_FALSE(payment.usage()->enabled());
}

// With an account and in a project the head of the window has the most to hold.
TEST(PaymentViews, TheHeadOfTheWindowHoldsTheBalanceAtAnyWidth)
{
    const QTemporaryDir folder;
    StandInGateway gateway;
    Session session(folder.filePath("settings"), standIns({}, gateway.address()));
    Services &services = session.services();
    waited(services.workspaces.openWorkspace(folder.filePath("Pelora")));
    waited(session.root().payment()->account().refresh());
    services.pages.changeLocation(services.projects.createProject("A walk along the shore"));
    session.showWindow();
    const WindowDriver hand(*session.window());
    hand.item("Contact Sheets");
    for (int width = 1400; width >= 900; width -= 25) {
        session.window()->resize(width, 700);
        hand.settles();
        const QQuickItem &last = hand.item("Show or hide the Inspector");
        const QQuickItem &header = *last.parentItem()->parentItem();
        EXPECT_LE(last.mapToItem(&header, {last.width(), 0}).x(), header.width()) << width;
        const QQuickItem *name = nullptr;
        for (const QQuickItem *part : header.childItems()) {
            for (const QQuickItem *item : part->childItems()) {
                if (item->property("text") == u"A walk along the shore"_s)
                    name = item;
            }
        }
        ASSERT_TRUE(name);
        EXPECT_GE(name->width(), width < 1000 ? 0 : 80) << width;
    }
}
