#include "base/json.h"
#include "model/asset.h"
#include "model/collections.h"
#include "model/generation.h"
#include "model/generation_job.h"
#include "model/request.h"

#include <gtest/gtest.h>

TEST(Records, UnknownTextsOfAnAssetFallBack)
{
    Asset asset;
    EXPECT_EQ(asset.statusRaw, QStringLiteral("draft"));
    EXPECT_EQ(asset.type(), MediaType::image);
    asset.mediaType = QStringLiteral("Video");
    EXPECT_EQ(asset.type(), MediaType::image);
    asset.mediaType = QStringLiteral("audio");
    EXPECT_EQ(asset.type(), MediaType::audio);

    EXPECT_EQ(asset.sourceType(), AssetSourceType::generated);
    asset.importedAt = Date::now();
    EXPECT_EQ(asset.sourceType(), AssetSourceType::imported);
    asset.sourceTypeRaw = QStringLiteral("clipboard");
    EXPECT_EQ(asset.sourceType(), AssetSourceType::clipboard);

    asset.localFilePath = QStringLiteral("Inbox/generated/Sunset-001.png");
    EXPECT_EQ(asset.filename(), QStringLiteral("Sunset-001.png"));
}

TEST(Records, AnImportedPromptBecomesAGenerationWithoutJob)
{
    const ImportedProvenance found{.tool = QStringLiteral("ComfyUI"),
        .prompt = QStringLiteral("a fox"),
        .settings = {{QStringLiteral("steps"), QStringLiteral("20")}}};
    const QUuid asset = QUuid::createUuid();
    const Generation generation(asset, found, Date{5});
    EXPECT_EQ(generation.model, QStringLiteral("ComfyUI"));
    EXPECT_EQ(generation.provider, QStringLiteral("ComfyUI"));
    EXPECT_EQ(generation.status, QStringLiteral("imported"));
    EXPECT_FALSE(generation.jobID.isNull());
    EXPECT_NE(generation.jobID, generation.id);
    const QJsonObject parameters = parseJson(generation.parametersJSON.unsaved()->toUtf8()).toObject();
    EXPECT_EQ(parameters.value(u"importedFrom").toString(), QStringLiteral("ComfyUI"));
    EXPECT_EQ(parameters.value(u"settings").toObject().value(u"steps").toString(), QStringLiteral("20"));
}

TEST(Records, AnOutputKeepsHowToMakeItAgain)
{
    GenerationRequest request;
    request.provider = ProviderID::credits;
    request.prompt = QStringLiteral("a fox");
    request.creditRequestID = request.comparisonID = QUuid::createUuid();
    request.comparisonOrder = 1;
    const GenerationJob job(std::nullopt, request);
    const Generation generation(QUuid::createUuid(), job, request, nullptr, 2.5, std::nullopt);
    EXPECT_EQ(generation.provider, QStringLiteral("Pelora Credits"));
    EXPECT_EQ(generation.jobID, job.id);
    EXPECT_EQ(generation.status, QStringLiteral("completed"));
    const GenerationRequest recipe = decodeJson<GenerationRequest>(generation.recipeData.unsaved()->value());
    EXPECT_EQ(recipe.prompt, request.prompt);
    EXPECT_FALSE(recipe.creditRequestID || recipe.comparisonID || recipe.comparisonOrder);
}

TEST(Records, AJobKeepsItsWholeRequest)
{
    GenerationRequest request;
    request.prompt = QStringLiteral("a fox");
    request.creditRequestID = QUuid::createUuid();
    request.comparisonID = QUuid::createUuid();
    const GenerationJob job(std::nullopt, request);
    EXPECT_TRUE(job.isActive());
    EXPECT_EQ(decodeJson<GenerationRequest>(*job.requestData.unsaved()), request);
}
