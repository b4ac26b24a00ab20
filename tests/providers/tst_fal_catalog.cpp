#include "base/settings.h"
#include "base/task.h"
#include "providers/fal_catalog.h"
#include "support/http_server.h"
#include "support/waited.h"

#include <QFile>
#include <QSignalSpy>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <latch>

namespace {

const auto storedKey = u"falModels.v2"_s;
const auto readerKey = u"falReaderVersion"_s;

FalModel model(const QString &id)
{
    return {.id = id, .name = id.toUpper(), .category = "text-to-image"};
}

QStringList addedIDs(const FalCatalog &catalog)
{
    QStringList ids;
    for (const FalModel &model : catalog.models()) {
        if (model.id.startsWith(u"my/"))
            ids.append(model.id);
    }
    return ids;
}

// What the provider publishes of a model that takes a prompt.
QByteArray document(const QString &id)
{
    return uR"({"paths":{
        "/%1":{"post":{"requestBody":{"content":{"application/json":{"schema":{"$ref":"/In"}}}}}},
        "/%1/requests/{request_id}":{"get":{"responses":{"200":{"content":{"application/json":{"schema":{"$ref":"/Out"}}}}}}}},
        "components":{"schemas":{"In":{"properties":{"prompt":{}}},"Out":{"properties":{"images":{}}}}}})"_s.arg(id)
        .toUtf8();
}

QString askedModel(const HttpSeen &request)
{
    return request.query.queryItemValue("endpoint_id", QUrl::FullyDecoded);
}

class Catalog : public testing::Test {
protected:
    ProviderSession at(const HttpServer &server)
    {
        return {&m_http, {.queue = server.url(), .storage = server.url(), .api = server.url(), .web = server.url()}};
    }

    const QTemporaryDir m_folder;
    HttpSession m_http;
};

} // namespace

TEST_F(Catalog, KeepsTheUsersModels)
{
    {
        Settings settings(m_folder.path());
        FalCatalog catalog(settings);
        QSignalSpy changed(&catalog, &FalCatalog::changed);
        catalog.add(model("fal-ai/flux/schnell"));
        EXPECT_EQ(changed.count(), 0) << "built in";
        for (const char *id : {"my/a", "my/b", "my/c", "my/a"})
            catalog.add(model(id));
        catalog.remove("my/c");
        EXPECT_EQ(changed.count(), 5);
        EXPECT_EQ(addedIDs(catalog), QStringList({"my/b", "my/a"}));
    }
    Settings settings(m_folder.path());
    const FalCatalog catalog(settings);
    EXPECT_EQ(addedIDs(catalog), QStringList({"my/b", "my/a"}));
    EXPECT_EQ(catalog.model("my/a"), model("my/a"));
    EXPECT_EQ(catalog.model("MY/A"), std::nullopt);
    EXPECT_EQ(catalog.models().first().id, u"fal-ai/nano-banana-2"_s);
    EXPECT_EQ(catalog.model("fal-ai/flux/schnell")->name, u"FLUX.1 Schnell"_s);
}

TEST_F(Catalog, SurvivesATornFile)
{
    {
        Settings settings(m_folder.path());
        FalCatalog catalog(settings);
        catalog.add(model("my/a"));
        settings.flush();
        catalog.add(model("my/b"));
    }
    QFile file(m_folder.filePath("settings.json"));
    ASSERT_TRUE(file.resize(file.size() / 2));
    Settings settings(m_folder.path());
    EXPECT_EQ(addedIDs(FalCatalog(settings)), QStringList("my/a"));
}

TEST_F(Catalog, KeepsAListThatItCannotRead)
{
    Settings settings(m_folder.path());
    settings.set(storedKey, QList{model("my/a"), model("my/b")});
    QJsonArray list = settings.value(storedKey).toArray();
    QJsonObject second = list[1].toObject();
    second.remove(u"sizing");
    list[1] = second;
    settings.setValue(storedKey, list);

    FalCatalog catalog(settings);
    EXPECT_EQ(addedIDs(catalog), QStringList());
    catalog.add(model("my/c"));
    EXPECT_EQ(addedIDs(FalCatalog(settings)), QStringList("my/c"));
    EXPECT_EQ(settings.value("falModels.v2.unreadable"), list);
}

TEST_F(Catalog, NamesEveryModel)
{
    Settings settings(m_folder.path());
    FalCatalog catalog(settings);
    catalog.add(model("my/a"));
    const std::pair<const char *, const char *> cases[] = {
        {"my/a", "MY/A"},
        {"fal-ai/flux/schnell", "FLUX.1 Schnell"},
        {"ideogram/v4.5", "Ideogram 4.5"},
        {"fal-ai/birefnet/v2", "Remove Background (BiRefNet)"},
        {"fal-ai/sam-3/image", "SAM 3"},
        {"fal-ai/clarity-upscaler", "Clarity Upscaler"},
        {"fal-ai/qwen-image-edit-2511-multiple-angles", "Qwen Multiple Angles"},
        {"gpt-image-1-mini", "GPT Image Mini"},
        {"fal-ai/gone/v1", "gone/v1"},
        {"gone/v1", "gone/v1"},
        {"", ""},
    };
    for (const auto &[id, name] : cases)
        EXPECT_EQ(catalog.displayName(id), QString(name));
}

TEST_F(Catalog, SearchesTheProvidersList)
{
    HttpServer server([](const HttpSeen &) {
        return HttpAnswer{.body = R"({"models":[
            {"endpoint_id":"a/full","metadata":{"display_name":"Full","category":"image-to-video","description":"All of it"}},
            {"endpoint_id":"a/bare","metadata":{}},
            {"endpoint_id":"a/odd","metadata":{"display_name":7,"category":null,"description":["x"]}},
            {"endpoint_id":"a/none"}, {"endpoint_id":5,"metadata":{}}, {"metadata":{}}, "text", null, []]})"};
    });
    const QList<FalListing> found = waited(FalCatalog::search("text-to-video", " c++ & 50% é\n", 100, at(server)));
    const QList<FalListing> expected{{"a/full", "Full", "image-to-video", "All of it", ""},
        {"a/bare", "a/bare", "text-to-video", "", ""}, {"a/odd", "a/odd", "text-to-video", "", ""}};
    EXPECT_EQ(found, expected);
    waited(FalCatalog::search("text-to-video", "  ", 100, at(server)));

    const QList<HttpSeen> seen = server.seen();
    EXPECT_EQ(seen[0].path, u"/v1/models"_s);
    EXPECT_EQ(seen[0].query.queryItemValue("q", QUrl::FullyEncoded), u"c%2B%2B%20%26%2050%25%20%C3%A9"_s);
    EXPECT_EQ(seen[1].query.toString(), u"limit=100&status=active&category=text-to-video"_s);
    EXPECT_FALSE(seen[0].headers.contains("authorization"));
}

TEST_F(Catalog, AnswersOfAnotherFormDoNoHarm)
{
    const QByteArray deep = QByteArray(100'000, '[');
    const QByteArray many = R"({"models":[)" + QByteArray(R"({"endpoint_id":"a","metadata":{}},)").repeated(200'000) + "0]}";
    struct Case {
        QByteArray body;
        qsizetype found;
        const char *failure;
    };
    const Case cases[] = {
        {"{}", 0, ""},
        {R"({"models":{"endpoint_id":"a"}})", 0, ""},
        {many, 200'000, ""},
        {"[]", 0, "Invalid provider response."},
        {"", 0, nullptr},
        {R"({"models":[)", 0, nullptr},
        {deep, 0, nullptr},
    };
    for (const Case &c : cases) {
        HttpServer server([&](const HttpSeen &) { return HttpAnswer{.body = c.body}; });
        QList<FalListing> found;
        const QString failure = failureOf([&] { found = waited(FalCatalog::search("text-to-video", {}, 100, at(server))); });
        EXPECT_EQ(found.size(), c.found) << c.body.left(40).constData();
        if (c.failure)
            EXPECT_EQ(failure, QString(c.failure));
        else
            EXPECT_NE(failure, QString()) << c.body.left(40).constData();

        // The same instead of a model's document.
        EXPECT_NE(failureOf(FalCatalog::load({.id = "a", .name = "A"}, at(server))), QString());
    }
}

TEST_F(Catalog, ReadsAddedModelsAgainWhileTheyAreUsed)
{
    Settings settings(m_folder.path());
    FalCatalog catalog(settings);
    for (const char *id : {"my/a", "my/gone", "my/refused", "my/b"})
        catalog.add(model(id));
    std::atomic<bool> refuses = true;
    std::latch changed(1);
    HttpServer server([&](const HttpSeen &request) {
        changed.wait();
        const QString id = askedModel(request);
        if (id == u"my/refused" && refuses)
            return HttpAnswer{.status = 500};
        return HttpAnswer{.body = document(id)};
    });

    // A request holds its model, and the user goes on changing the list.
    const std::optional<FalModel> used = catalog.model("my/a");
    auto reading = catalog.rereadIfStale(at(server));
    catalog.remove("my/gone");
    catalog.add(model("my/new"));
    changed.count_down();
    waited(std::move(reading));
    EXPECT_EQ(used, model("my/a"));
    EXPECT_TRUE(catalog.model("my/a")->hasPrompt);
    EXPECT_EQ(addedIDs(catalog), QStringList({"my/refused", "my/new", "my/a", "my/b"}));
    EXPECT_EQ(settings.get<int>(readerKey), std::nullopt);

    // The next starts.
    refuses = false;
    waited(catalog.rereadIfStale(at(server)));
    EXPECT_TRUE(catalog.model("my/refused")->hasPrompt);
    EXPECT_EQ(settings.get<int>(readerKey), 5);
    const qsizetype asked = server.seen().size();
    waited(catalog.rereadIfStale(at(server)));
    EXPECT_EQ(server.seen().size(), asked);
}

TEST_F(Catalog, StartsOffline)
{
    HttpServer server([](const HttpSeen &) { return HttpAnswer{}; });
    server.goAway();
    Settings settings(m_folder.path());
    FalCatalog catalog(settings);
    catalog.add(model("my/a"));
    waited(catalog.rereadIfStale(at(server)));
    EXPECT_EQ(catalog.model("my/a"), model("my/a"));
    EXPECT_EQ(settings.get<int>(readerKey), std::nullopt);
}

TEST(FalListings, ToolsStandAmongTheRecommended)
{
    for (const FalCatalog::Category &category : FalCatalog::categories())
        EXPECT_GE(FalCatalog::recommended(category.id).size(), 11) << qPrintable(category.id);
    EXPECT_TRUE(FalCatalog::recommended("text-to-speech").isEmpty());
    EXPECT_EQ(FalCatalog::upscaleTools().first().id, FalCatalog::upscaler().id);
    EXPECT_EQ(FalCatalog::cutOutTools().first().id, FalCatalog::backgroundRemover().id);
}
