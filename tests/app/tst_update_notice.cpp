/*
 * Checks which releases a running build tells about and which gateways it asks for them. The
 * running build and the releases are handed straight to UpdateNotice, and what the user puts off
 * is kept in the settings, which two notices share here. The address test needs no notice, since
 * the function is static.
 */
#include "app/update_notice.h"
#include "billing/payment.h"
#include "shell/services.h"

#include <QSignalSpy>
#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(UpdateNotice, OffersNewerReleasesUntilTheyAreDismissed)
{
    const QTemporaryDir folder;
    Services services(folder.path());
    Payment payment(services.shell, {});
    const auto release = [](qint64 build, const char *url = "https://pelora.example/new") {
        return AppRelease{u"1.2"_s, build, QString::fromLatin1(url), std::nullopt};
    };
    UpdateNotice notice(services.settings, payment.gateway(), services.http, 41);
    const QSignalSpy changes(&notice, &UpdateNotice::availableChanged);
    notice.consider(release(41));
    // Build 42 is newer than 41, yet it is passed over if its page is not a lower-case https
    // address with a host. No release at all changes nothing either.
    for (const char *url : {"http://pelora.example/new", "HTTPS://pelora.example/new", "https:///new", "new"})
        notice.consider(release(42, url));
    notice.consider(std::nullopt);
    EXPECT_EQ(changes.count(), 0);

    notice.consider(release(42));
    notice.consider(release(42));
    EXPECT_EQ(changes.count(), 1);
    EXPECT_EQ(notice.title(), u"Pelora 1.2 is available"_s);
    notice.later();
    EXPECT_TRUE(notice.title().isEmpty());

    // Stands for the next start on the same settings: build 42 stays dismissed, while 43 is
    // offered.
    UpdateNotice next(services.settings, payment.gateway(), services.http, 41);
    next.consider(release(42));
    EXPECT_FALSE(next.available());
    next.consider(release(43));
    EXPECT_TRUE(next.available());
}

TEST(UpdateNotice, AsksOnlySecureGateways)
{
    for (const auto &[gateway, address] : {std::pair("https://pelora.example", "https://pelora.example/v1/app"),
             {"https://pelora.example/", "https://pelora.example/v1/app"},
             {"https://pelora.example/api", "https://pelora.example/api/v1/app"}, {"http://127.0.0.1:4000", ""},
             {"HTTPS://pelora.example", ""}, {" https://pelora.example", ""}, {"", ""}})
        EXPECT_EQ(UpdateNotice::address(QString::fromLatin1(gateway)).toString(), QLatin1String(address)) << gateway;
}
