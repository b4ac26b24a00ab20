#include "composer/composer_test.h"
#include "support/memory_secrets.h"

#include <atomic>

namespace {

class Costs : public ComposerTest {
protected:
    Costs() { waited(studio.payment.account().refresh()); }

    // Two models that make pictures, of which the first is chosen.
    void choose(const QStringList &ids)
    {
        for (const QString &id : ids)
            addModel({.id = id, .name = id, .hasPrompt = true, .maxCount = 4});
        state.models().chooseOnly(model(ids.first()));
        for (const QString &id : ids)
            state.models().selectModel(model(id), true);
    }
    // What the button says as soon as the prices are there.
    bool comesToSay(const QString &label)
    {
        return soon([&] { return costs.label() == label; });
    }

    IntentPreview preview{state};
    ComposerCosts costs{state, preview, studio.payment};
    BillingState &billing = studio.payment.billing();
};

TEST_F(Costs, OfCredits)
{
    const QJsonObject one{{"credits", 1}}, two{{"credits", 2}}, most{{"credits", 12}, {"upTo", true}};
    const struct {
        QList<QJsonValue> prices;
        QString label;
        QString spoken;
        QString tip;
    } cases[] = {
        {{one}, "1 credit", "1 credit", "Paid from your Pelora Credits."},
        {{two}, "2 credits", "2 credits", "Paid from your Pelora Credits."},
        {{two, most}, "up to 14 credits", "up to 14 credits", "The most this can cost."},
        {{QJsonValue(), most}, "12+ credits", "12 or more credits",
            "At least this many credits. No estimate for model3 0: a video"},
    };
    billing.setPicked(Billing::credits);
    state.setText("a fox");
    for (int number = 0; const auto &[prices, label, spoken, tip] : cases) {
        QStringList ids;
        for (const QJsonValue &price : prices) {
            ids.append(u"model%1 %2"_s.arg(number).arg(ids.size()));
            gateway.setPrice(ids.last(), price);
        }
        ++number;
        choose(ids);
        EXPECT_TRUE(comesToSay(label)) << costs.label().toStdString();
        EXPECT_EQ(costs.spokenLabel(), spoken);
        EXPECT_TRUE(costs.tip().startsWith(tip)) << costs.tip().toStdString();
    }
    EXPECT_EQ(costs.paymentNote(),
        "Credits cannot pay for model3 0 yet. Choose another model, or switch Pay With to your own fal.ai key.");

    state.setText(" ");
    EXPECT_EQ(costs.label(), "");
    state.setText("a fox");
    state.setMode(ComposerMode::command);
    EXPECT_TRUE(costs.label().isEmpty() && costs.paymentNote().isEmpty());
}

TEST_F(Costs, OfTheOwnKey)
{
    state.models().selectModel(state.models().chosenModels().first(), false);
    EXPECT_EQ(costs.tip(), "Focus generation input · Ctrl+L");
    state.setText("a fox");
    EXPECT_TRUE(soon([&] { return !preview.isEmpty(); }));
    choose({"one"});
    EXPECT_TRUE(comesToSay("≈ $0.25")) << costs.label().toStdString();
    EXPECT_TRUE(costs.tip().startsWith("Paid by your own fal.ai key."));
    EXPECT_FALSE(costs.cost().credits);
    state.edit([](GenerationRequest &request) { request.count = 3; });
    EXPECT_EQ(costs.label(), "≈ $0.75");
    choose({"two"});
    EXPECT_EQ(costs.label(), ""); // its price is on the way
    EXPECT_EQ(costs.tip(), "Generate · Return");
    EXPECT_TRUE(comesToSay("≈ $0.75"));
}

TEST_F(Costs, AreToldAsSoonAsTheyCanBeHadAfterAStartWithoutANetwork)
{
    const auto down = std::make_shared<std::atomic<bool>>(), refused = std::make_shared<std::atomic<bool>>();
    const auto refuse = [=](auto, HttpAnswer &answer) {
        if (*down)
            answer = {.status = 502};
        *refused = bool(*down);
    };
    provider.onAnswer(refuse);
    gateway.onAnswer(refuse);
    state.setText("a fox");
    for (const Billing payer : {Billing::ownKey, Billing::credits}) {
        *down = true;
        billing.setPicked(payer);
        choose({rawText(payer)});
        EXPECT_TRUE(soon([&] { return bool(*refused); }));
        EXPECT_EQ(costs.label(), "");
        *down = false;
        EXPECT_TRUE(soon([&] {
            state.edit([](GenerationRequest &request) { request.count = 3 - request.count; }); // whatever the user changes
            return !costs.label().isEmpty();
        })) << rawText(payer).toStdString();
    }
}

// What is held counts for the balance, since most of it comes back.
TEST_F(Costs, TellsOfATooSmallBalance)
{
    gateway.setPrice("dear", QJsonObject{{"credits", 500}});
    billing.setPicked(Billing::credits);
    choose({"dear"});
    state.setText("a fox");
    EXPECT_TRUE(comesToSay("500 credits"));
    state.edit([](GenerationRequest &request) { request.count = 2; });
    EXPECT_FALSE(costs.shortfall()); // the account has just as many
    state.edit([](GenerationRequest &request) { request.count = 3; });
    ASSERT_TRUE(costs.shortfall());
    EXPECT_EQ(costs.shortfall()->needed, 1500);
    EXPECT_EQ(costs.shortfall()->balance, QLocale().toString(1000));
    state.setText({});
    EXPECT_FALSE(costs.shortfall());

    waited(studio.payment.gateway().saveToken({}));
    EXPECT_EQ(costs.paymentNote(), "Paying with Pelora Credits needs an account. Sign in under Settings → Account.");
}

// A clip is priced at the length that is shown for it, and sent.
TEST_F(Costs, OfAClipWithoutAChosenLength)
{
    addModel({.id = "clips",
        .name = "clips",
        .output = MediaType::video,
        .hasPrompt = true,
        .settings = {{{.field = "duration", .values = {"auto", "6", "12"}, .defaultValue = "auto"}}}});
    gateway.setPrice("clips", QJsonObject{{"credits", 100}, {"per", "second"}, {"rate", 3}});
    billing.setPicked(Billing::credits);
    state.models().chooseOnly(model("clips"));
    state.setText("a fox");
    EXPECT_TRUE(comesToSay("18 credits")) << costs.label().toStdString();
}

TEST(WithALockedKeyring, NobodyIsToldToSignIn)
{
    const WorkspaceFolder folder;
    const auto locked = [] {
        auto secrets = std::make_unique<MemorySecrets>();
        secrets->failure = "Keyring access failed (3).";
        return secrets;
    };
    Services services(folder.filePath("settings"));
    Payment payment(services.shell, {.keyring = locked, .gateway = "http://localhost:1"});
    ComposerState state(services.catalog);
    const IntentPreview preview(state);
    const ComposerCosts costs(state, preview, payment);
    waited(payment.billing().keysReady());
    state.setText("a fox");
    EXPECT_EQ(costs.paymentNote(), "");
}

TEST(WithoutAGateway, CostsNeverSpeakOfCredits)
{
    const WorkspaceFolder folder;
    Studio studio(folder.path(), {}, {});
    Gallery gallery(studio.services.shell, studio.payment.billing(), studio.jobs);
    Assistant assistant(studio.services.shell, studio.payment);
    Composer composer(studio.services.shell, studio.payment, assistant, gallery, studio.jobs);
    IntentPreview preview(composer.state());
    ComposerCosts costs(composer.state(), preview, studio.payment);
    composer.state().setText("a fox");
    EXPECT_FALSE(costs.cost().credits || costs.shortfall());
    EXPECT_EQ(costs.paymentNote(), "");
    waited(studio.payment.secrets().save("fal.ai", {}));
    EXPECT_EQ(costs.paymentNote(), "Add your fal.ai key under Settings → fal.ai Key.");
}

} // namespace
