#include "base/settings.h"
#include "model/built_in_models.h"
#include "providers/fal_pricing.h"
#include "support/queue_provider.h"
#include "support/waited.h"

#include <QJsonDocument>
#include <QSignalSpy>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <latch>

namespace {

class Pricing : public testing::Test {
protected:
    ProviderSession at(const HttpServer &server)
    {
        return {&m_http, {.queue = server.url(), .storage = server.url(), .api = server.url(), .web = server.url()}};
    }

    const QTemporaryDir m_folder;
    Settings m_settings{m_folder.path()};
    HttpSession m_http;
    double m_now = 0;
    FalPricing m_pricing{m_settings, [this] { return m_now; }};
};

QStringList askedModels(const HttpSeen &request)
{
    return request.query.allQueryItemValues("endpoint_id", QUrl::FullyDecoded);
}

} // namespace

TEST_F(Pricing, AsksForEachPriceOnceADay)
{
    bool broken = true;
    std::latch askedTwice(1);
    HttpServer server([&](const HttpSeen &) {
        askedTwice.wait();
        if (broken)
            return HttpAnswer{.status = 500};
        return HttpAnswer{.body = R"({"prices":[{"endpoint_id":"a","unit_price":0.03,"unit":"Megapixels","currency":"USD"}]})"};
    });
    QSignalSpy changed(&m_pricing, &FalPricing::changed);

    waited(m_pricing.refresh({"a", "b"}, "", at(server)));
    EXPECT_EQ(server.seen().size(), 0);
    auto first = m_pricing.refresh({"a", "b"}, "the-key", at(server));
    auto second = m_pricing.refresh({"b", "a"}, "the-key", at(server));
    askedTwice.count_down();
    waited(std::move(second));
    EXPECT_TRUE(first.isReady());
    EXPECT_EQ(server.seen().size(), 1) << "who comes while an answer is on its way waits for that";
    EXPECT_EQ(m_pricing.price("a"), std::nullopt);
    broken = false;
    waited(m_pricing.refresh({"a", "b"}, "the-key", at(server)));
    EXPECT_EQ(m_pricing.price("a"), (ModelPrice{0.03, "Megapixels"}));
    EXPECT_EQ(server.seen().last().headers.value("authorization"), "Key the-key");

    // The provider has no price for "b", and isn't asked for it over and over.
    m_now += 86'400;
    waited(m_pricing.refresh({"a", "b", "c"}, "the-key", at(server)));
    EXPECT_EQ(askedModels(server.seen().last()), QStringList("c"));
    m_now += 1;
    waited(m_pricing.refresh({"a", "b", "c"}, "the-key", at(server)));
    EXPECT_EQ(askedModels(server.seen().last()), QStringList({"a", "b"}));
    EXPECT_EQ(changed.count(), 1);

    // After a restart.
    FalPricing next(m_settings);
    EXPECT_EQ(next.price("a"), m_pricing.price("a"));
    waited(next.refresh({"a"}, "the-key", at(server)));
    EXPECT_EQ(server.seen().size(), 5);
}

TEST_F(Pricing, AsksForManyInPortionsThatTheProviderAccepts)
{
    const QueueProvider remote;
    QStringList ids;
    for (int i = 0; i < 151; ++i)
        ids.append(u"a-provider/a-model-with-a-long-name/v%1/image-to-video"_s.arg(i));
    waited(m_pricing.refresh(ids, QueueProvider::key(), {&m_http, remote.hosts()}));
    for (const QString &id : ids)
        ASSERT_TRUE(m_pricing.price(id)) << id.toStdString();
}

// The provider tells no price at all if it has withdrawn one of the models.
TEST_F(Pricing, OfTheOthersAreToldWhenModelsAreWithdrawn)
{
    QByteArray refusal = "<html>"; // from something in between
    HttpServer server([&](const HttpSeen &seen) {
        QJsonArray prices;
        for (const QString &id : askedModels(seen)) {
            if (id.startsWith("withdrawn"))
                return HttpAnswer{.status = 404, .body = refusal};
            prices.append(QJsonObject{{"endpoint_id", id}, {"unit_price", 1}, {"unit", "image"}});
        }
        return HttpAnswer{.body = QJsonDocument(QJsonObject{{"prices", prices}}).toJson()};
    });
    const QStringList ids{"a", "b", "withdrawn", "c", "d"};
    waited(m_pricing.refresh(ids, "the-key", at(server)));
    EXPECT_EQ(server.seen().size(), 1);

    refusal = R"({"error":{"type":"not_found","message":"Endpoint(s) not found"}})";
    waited(m_pricing.refresh(ids, "the-key", at(server)));
    EXPECT_EQ(m_settings.value("falPrices").toObject().keys(), QStringList({"a", "b", "c", "d"}));
    qsizetype asked = server.seen().size();
    waited(m_pricing.refresh(ids, "the-key", at(server)));
    EXPECT_EQ(server.seen().size(), asked) << "once a day";

    QStringList none;
    for (int i = 0; i < 200; ++i)
        none.append(u"withdrawn %1"_s.arg(i));
    waited(m_pricing.refresh(none, "the-key", at(server)));
    EXPECT_LT(server.seen().size(), asked + 70);
    asked = server.seen().size();
    waited(m_pricing.refresh(none, "the-key", at(server)));
    EXPECT_EQ(server.seen().size(), asked);
}

TEST_F(Pricing, OnlyWholePricesInDollarsCount)
{
    QByteArray body = R"({"prices":[
        {"endpoint_id":"good","unit_price":1,"unit":"image"}, {"endpoint_id":"odd","unit_price":2,"unit":"image","currency":5},
        {"endpoint_id":"euro","unit_price":1,"unit":"image","currency":"EUR"}, {"endpoint_id":"text","unit_price":"1","unit":"image"},
        {"endpoint_id":"unitless","unit_price":1}, {"unit_price":1,"unit":"image"}, 5, null, {}]})";
    HttpServer server([&](const HttpSeen &) { return HttpAnswer{.body = body}; });
    waited(m_pricing.refresh({"good"}, "the-key", at(server)));
    EXPECT_EQ(m_settings.value("falPrices").toObject().keys(), QStringList({"good", "odd"}));

    for (const char *other : {"[]", R"({"prices":{"endpoint_id":"good"}})", "<html>", ""}) {
        body = other;
        m_now += 100'000;
        waited(m_pricing.refresh({"good"}, "the-key", at(server)));
        EXPECT_EQ(m_pricing.price("good"), (ModelPrice{1, "image"})) << other;
    }
    m_settings.setValue("falPrices", QJsonObject{{"good", 5}});
    EXPECT_EQ(FalPricing(m_settings).price("good"), std::nullopt);
}

TEST_F(Pricing, TheKeyStaysWithTheProvider)
{
    HttpServer server([](const HttpSeen &) { return HttpAnswer{.body = "{}"}; });
    HttpServer other([](const HttpSeen &) { return HttpAnswer{.body = "{}"}; });
    HttpServer redirect([&](const HttpSeen &) {
        return HttpAnswer{.status = 302, .headers = {{"Location", other.url().toEncoded()}}};
    });
    waited(m_pricing.refresh({"a"}, "the-key", at(redirect)));
    EXPECT_EQ(other.seen().size(), 0);
}

TEST_F(Pricing, EstimatesByTheUnit)
{
    struct Case {
        const char *unit;
        const char *size;
        qint64 count;
        std::optional<QString> duration;
        std::optional<double> cost; // at 0.03 a unit
    };
    const Case cases[] = {
        {"megapixel", "1024x1024", 2, {}, 0.12},
        {"Megapixels", "512x512", 0, {}, 0.03},
        {"megapixel", "16:9", 1, {}, {}},
        {"megapixel", "1e300x1e300", 1, {}, {}},
        {"second", "", 3, "5", 0.15},
        {"video second", "", 1, "5s", 0.15},
        {"second", "", 1, "auto", {}},
        {"second", "", 1, QString(400, u'9'), {}},
        {"second", "", 1, {}, 0.3},
        {"10 seconds", "", 1, "5", 0.015},
        {"0 seconds", "", 1, "5", {}},
        {"compute seconds", "", 1, "5", {}},
        {"images", "", 4, {}, 0.12},
        {"compute unit", "", 1, {}, 0.03},
        {"million tokens", "", 1, {}, {}},
        {"", "", 1, {}, {}},
    };
    FalModel model{.id = "a", .sizing = {FalModel::Sizing::Kind::dimensions, "image_size"}};
    model.settings = QList{FalModel::Setting{.field = "duration", .defaultValue = "10"}};
    for (const Case &c : cases) {
        m_settings.set("falPrices", QMap<QString, ModelPrice>{{"a", {0.03, c.unit}}});
        GenerationRequest request{.size = c.size, .count = c.count, .options = QMap<QString, QString>{{"seed", "1"}}};
        if (c.duration)
            request.options->insert("duration", *c.duration);
        const std::optional<double> cost = FalPricing(m_settings).estimate(request, model);
        EXPECT_EQ(cost.has_value(), c.cost.has_value()) << c.unit << c.size;
        EXPECT_NEAR(cost.value_or(0), c.cost.value_or(0), 1e-9) << c.unit << c.size;
    }
    EXPECT_EQ(m_pricing.estimate({}, {.id = "unknown"}), std::nullopt);
    m_settings.set("falPrices", QMap<QString, ModelPrice>{{"upscaler", {0.001, "megapixels"}}});
    EXPECT_EQ(FalPricing(m_settings).estimate({}, {.id = "upscaler"}), std::nullopt) << "it isn't told any size";
    EXPECT_EQ(FalPricing(m_settings).estimate({}, {.id = "upscaler"}, QSize(2000, 1500)), 0.003);

    m_settings.set("falPrices", QMap<QString, ModelPrice>{{"tokens", {1, "units"}}, {"clip", {0.002, "megapixels"}}});
    EXPECT_EQ(FalPricing(m_settings).estimate({}, {.id = "tokens"}), std::nullopt);
    EXPECT_EQ(FalPricing(m_settings).estimate({}, {.id = "clip", .output = MediaType::video}), std::nullopt);
}

TEST_F(Pricing, EstimatesSoundsAsTheyAreBilled)
{
    const BuiltInModels &models = builtIn();
    const std::tuple<FalModel, const char *, GenerationRequest, double> cases[] = {
        {models.speech, "1000 characters", {.prompt = QString(500, u'a')}, 0.5},
        {models.speech, "1,000 characters", {.prompt = QString(500, u'a')}, 0.5},
        {models.kokoroHindi, "1000 characters", {.prompt = QString(1001, u'a')}, 2},
        {models.music, "minute", {.options = {{{"music_length_ms", "61000"}}}}, 2},
        {models.soundEffect, "second", {}, 5},
        {models.clipSound, "seconds", {.options = {{{"duration", "7"}}}}, 14},
        {models.stableMusic, "audio", {}, 1},
        {models.extendSound, "seconds", {.options = {{{"extend_seconds_after", "10"}, {"extend_seconds_before", "0"}}}}, 10},
        {models.extendSound, "seconds", {.options = {{{"extend_seconds_after", "10"}, {"duration", "72"}}}}, 72},
    };
    for (const auto &[model, unit, request, units] : cases) {
        m_settings.set("falPrices", QMap<QString, ModelPrice>{{model.id, {0.5, unit}}});
        EXPECT_EQ(FalPricing(m_settings).estimate(request, model), 0.5 * units) << model.name.toStdString();
    }
}
