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

    QTemporaryDir folder;
    StandInGateway gateway;
    Services services{folder.filePath(QStringLiteral("settings"))};
    Payment payment{services.shell, standIns({}, gateway.address())};
    BillingState &billing = payment.billing();
    AccountStore &account = payment.account();
};
