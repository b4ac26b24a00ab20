#include "app/session.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"
#include "support/waited.h"
#include "support/window_driver.h"

#include <QGuiApplication>
#include <QTemporaryDir>

#include <gtest/gtest.h>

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

    const QWindowList windows = QGuiApplication::topLevelWindows();
    const auto found = std::ranges::find(windows, QStringLiteral("Settings"), &QWindow::title);
    ASSERT_NE(found, windows.end());
    auto &settings = static_cast<QQuickWindow &>(**found);
    const WindowDriver hand(settings);
    hand.item("12"); // the account comes first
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
