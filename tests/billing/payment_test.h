#pragma once

#include "billing/payment.h"
#include "shell/services.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

// Signed in at a stand-in gateway, with an own key, too.
class PaymentTest : public testing::Test {
protected:
    using Step = StandInGateway::Step;

    // Answers of this step get another status and body.
    void refuse(Step refused, int status, const QByteArray &body = {})
    {
        gateway.onAnswer([=](Step step, HttpAnswer &answer) {
            if (step == refused)
                answer = {.status = status, .body = body};
        });
    }

    Outside outside()
    {
        Outside outside = standIns({}, gateway.address());
        outside.browse = [this](const QUrl &page) {
            browsed.append(page);
            return true;
        };
        return outside;
    }

    QTemporaryDir folder;
    QList<QUrl> browsed;
    StandInGateway gateway;
    Services services{folder.filePath(u"settings"_s)};
    Payment payment{services.shell, outside()};
    BillingState &billing = payment.billing();
    AccountStore &account = payment.account();
};
