#include "base/json.h"
#include "model/remote_job.h"
#include "model/request.h"

#include <gtest/gtest.h>

static const char defaultRequest[] =
    R"({"count":1,"model":"fal-ai\/flux\/schnell","prompt":"","provider":"fal.ai","quality":"default","referenceIDs":[],)"
    R"("relationship":"referenceFor","size":"1024x1024"})";

TEST(Request, StoredFormHoldsOnlyWhatIsSet)
{
    EXPECT_EQ(encodeJson(GenerationRequest()).toStdString(), defaultRequest);
    EXPECT_EQ(decodeJson<GenerationRequest>(defaultRequest), GenerationRequest());

    const QUuid id = QUuid::createUuid();
    GenerationRequest full;
    full.provider = ProviderID::credits;
    full.seed = 9'007'199'254'740'993;
    full.referenceIDs = {id};
    full.referenceBindings = {{id, QStringLiteral("Anna"), QStringLiteral("Character"), std::nullopt, QString()}};
    full.creditRequestID = full.comparisonID = full.layUnder = full.storyShot = id;
    full.comparisonOrder = 2;
    full.options = {{QStringLiteral("duration"), QStringLiteral("5")}};
    full.lengthByModel = QMap<QString, QString>();
    full.shapeChosen = full.keepOwnSound = full.confineToMarks = full.plainPrompt = false;
    full.shot = full.variance = QStringLiteral("bold");
    full.improvements = {{QStringLiteral("before"), 0.5, std::nullopt}};
    full.markup = {{0.1, 0.2, 0.3, 0.4, QStringLiteral("add a moon")}};
    const QJsonObject stored = toJson(full).toObject();
    EXPECT_EQ(stored.size(), 25);
    EXPECT_EQ(stored.value(QStringLiteral("layUnder")).toString(), uuidText(id));
    EXPECT_EQ(fromJson<GenerationRequest>(stored), full);
}

TEST(Request, UnreadableFormsAreRefused)
{
    const QJsonObject good = parseJson(defaultRequest).toObject();
    for (const QString &key : good.keys()) {
        QJsonObject spoilt = good;
        spoilt.remove(key);
        EXPECT_THROW(fromJson<GenerationRequest>(spoilt), JsonError) << key.toStdString();
    }
    QJsonObject request = good;
    request.insert(QStringLiteral("provider"), QStringLiteral("openAI")); // the stored text is "OpenAI"
    EXPECT_THROW(fromJson<GenerationRequest>(request), JsonError);

    request = good;
    request.insert(QStringLiteral("seed"), QJsonValue::Null);
    request.insert(QStringLiteral("later"), 1);
    EXPECT_EQ(fromJson<GenerationRequest>(request), GenerationRequest());
}

TEST(RemoteHandle, ReadsBackWholeOrNotAtAll)
{
    const RemoteHandle handle{QStringLiteral("r1"), QUrl(QStringLiteral("https://queue.example/r1/status?logs=a%2Fb")),
        QUrl(QStringLiteral("https://queue.example/r1")), QUrl(QStringLiteral("https://queue.example/r1/cancel"))};
    const QJsonObject stored = toJson(handle).toObject();
    EXPECT_EQ(fromJson<RemoteHandle>(stored), handle);
    for (const QString &key : stored.keys()) {
        QJsonObject spoilt = stored;
        spoilt.remove(key);
        EXPECT_THROW(fromJson<RemoteHandle>(spoilt), JsonError) << key.toStdString();
    }
}
