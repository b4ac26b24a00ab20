#include "billing/payment_test.h"
#include "model/built_in_models.h"
#include "providers/fal_catalog.h"
#include "shell/alerts.h"

#include <QSignalSpy>

namespace {

// A panel that orders something, without the prompt bar.
class SpendingTest : public PaymentTest {
protected:
    SpendingTest()
    {
        waited(account.refresh());
        billing.setPicked(Billing::credits);
    }
    static GenerationRequest requestFor(const QString &model)
    {
        GenerationRequest request;
        request.prompt = u"A fox"_s;
        request.model = model;
        return request;
    }
    void setPrice(const QString &model, int credits) { gateway.setPrice(model, QJsonObject{{"credits", credits}}); }

    Spending &spending = payment.spending();
};

TEST_F(SpendingTest, ThePriceLineTellsPriceAndPayer)
{
    PayingWithViewModel line(payment);
    // The shortfall is compared on every call, so leaving it out demands that there is none.
    const auto comesToSay = [&](const QString &text, const QString &shortfall = {}) {
        return soon([&] { return line.text() == text && line.shortfall() == shortfall; });
    };
    setPrice(u"clip"_s, 30);
    gateway.setPrice(u"unpaid"_s, QJsonValue());
    // "still" has no price set here and comes at 4 credits, so the total is 30 + 4 = 34; three of
    // them below make 12.
    line.setPurchase({.requests = {requestFor(u"clip"_s), requestFor(u"still"_s)}});
    EXPECT_TRUE(comesToSay(u"Paid with Pelora Credits · 34 credits"_s)) << qPrintable(line.text());
    line.setPurchase({.model = u"still"_s, .count = 3});
    EXPECT_TRUE(comesToSay(u"Paid with Pelora Credits · 12 credits"_s));
    // One request that credits cannot pay for blocks the whole purchase, and the advice depends on
    // whether the account may use its own key.
    line.setPurchase({.requests = {requestFor(u"still"_s), requestFor(u"unpaid"_s)}});
    EXPECT_TRUE(comesToSay(u"Credits cannot pay for this model yet. Switch Pay With to your fal.ai key in the composer."_s));
    EXPECT_FALSE(line.canPay());
    const auto mayUseOwnKey = [&](bool may) {
        gateway.setAccount(StandInGateway::token(), 1000 * StandInGateway::credit, may ? QStringList{u"byok"_s} : QStringList());
        waited(account.refresh());
    };
    mayUseOwnKey(false);
    EXPECT_TRUE(comesToSay(u"Credits cannot pay for this model yet. Choose another."_s));
    mayUseOwnKey(true);
    setPrice(u"film"_s, 1200);
    // A purchase can list its requests or just name a model; both must come to 1200 against a
    // balance of 1000.
    for (const Purchase &film : {Purchase{.requests = {requestFor(u"film"_s)}}, Purchase{.model = u"film"_s}}) {
        line.setPurchase(film);
        EXPECT_TRUE(comesToSay(u"Paid with Pelora Credits · 1,200 credits"_s,
            u"This needs %1 credits and you have %2."_s.arg(QLocale().toString(1200), QLocale().toString(1000))))
            << qPrintable(line.text() + line.shortfall());
    }

    const QSignalSpy changed(&line, &PayingWithViewModel::changed);
    billing.setPicked(Billing::ownKey);
    EXPECT_GT(changed.count(), 0);
    EXPECT_TRUE(comesToSay(u"Paid by your fal.ai key"_s));
    line.setPurchase({.model = u"film"_s, .usd = 0.05});
    EXPECT_TRUE(comesToSay(u"Paid by your fal.ai key · ≈ $0.050"_s));

    // Sounds take credits, whatever is picked for pictures.
    GenerationRequest sound = requestFor(u"still"_s);
    sound.provider = ProviderID::credits;
    line.setPurchase({.requests = {sound}});
    EXPECT_TRUE(comesToSay(u"Paid with Pelora Credits · 4 credits"_s));
    EXPECT_TRUE(line.tip().contains(u"Pelora balance"_s));
}

TEST_F(SpendingTest, AsksBeforeAnOrderTakesMoreThan500Credits)
{
    setPrice(u"all right"_s, 500);
    setPrice(u"dear"_s, 501);
    waited(billing.refresh({u"all right"_s, u"dear"_s}));
    Alerts &alerts = services.alerts;
    int orders = 0;
    auto panel = std::make_unique<QObject>();
    const auto order = [&](const QString &model) {
        spending.confirm(panel.get(), spending.cost({requestFor(model)}), {.answer = u"Animate"_s}, [&] { ++orders; });
    };
    order(u"all right"_s);
    // A price that is not known does not hold an order up. 500 passes as well, and the question
    // starts at 501.
    order(u"of unknown price"_s);
    EXPECT_EQ(orders, 2);

    order(u"dear"_s);
    EXPECT_EQ(orders, 2);
    EXPECT_EQ(alerts.question().title, u"Use 501 credits?"_s);
    EXPECT_EQ(alerts.question().message, u"This costs more than 500 credits. A generation that fails costs nothing."_s);
    EXPECT_EQ(alerts.question().answers.last().title, u"Animate"_s);
    // With -1 the Return key picks no answer, so a stray key press cannot spend the credits.
    // Answer 0 then declines and answer 1 orders.
    EXPECT_EQ(alerts.question().answerForReturn(), -1);
    alerts.answer(0);
    EXPECT_EQ(orders, 2);
    order(u"dear"_s);
    alerts.answer(1);
    EXPECT_EQ(orders, 3);

    order(u"dear"_s);
    // The panel goes while the question is open. The answer must not run the order, which could
    // reach into a deleted panel, yet the question still has to close.
    panel.reset();
    alerts.answer(1);
    EXPECT_EQ(orders, 3) << "nobody is there any more who could order";
    EXPECT_FALSE(alerts.asking());
}

} // namespace
