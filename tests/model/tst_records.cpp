/*
 * Assets, generations and jobs are checked as records built in memory. Texts in an asset are
 * turned into enum values, with a fallback for unknown ones. A job stores its request as it is,
 * while the generation made from that job keeps a recipe without the identifiers of the run. An
 * import yields a generation too, with the tool's name in place of model and provider.
 */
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
    EXPECT_EQ(asset.statusRaw, u"draft"_s);
    EXPECT_EQ(asset.type(), MediaType::image);
    // Types are compared with case, so Video is unknown and counts as image.
    asset.mediaType = u"Video"_s;
    EXPECT_EQ(asset.type(), MediaType::image);
    asset.mediaType = u"audio"_s;
    EXPECT_EQ(asset.type(), MediaType::audio);

    EXPECT_EQ(asset.sourceType(), AssetSourceType::generated);
    asset.importedAt = Date::now();
    EXPECT_EQ(asset.sourceType(), AssetSourceType::imported);
    // The date alone made the asset an import; a source stored as text outranks it.
    asset.sourceTypeRaw = u"clipboard"_s;
    EXPECT_EQ(asset.sourceType(), AssetSourceType::clipboard);

    asset.localFilePath = u"Inbox/generated/Sunset-001.png"_s;
    EXPECT_EQ(asset.filename(), u"Sunset-001.png"_s);
}

TEST(Records, AnImportedPromptBecomesAGenerationWithoutJob)
{
    const ImportedProvenance found{.tool = u"ComfyUI"_s, .prompt = u"a fox"_s, .settings = {{u"steps"_s, u"20"_s}}};
    const QUuid asset = QUuid::createUuid();
    const Generation generation(asset, found, Date{5});
    EXPECT_EQ(generation.model, u"ComfyUI"_s);
    EXPECT_EQ(generation.provider, u"ComfyUI"_s);
    EXPECT_EQ(generation.status, u"imported"_s);
    // No job ran, but the ID is still filled in, distinct from the generation's own.
    EXPECT_FALSE(generation.jobID.isNull());
    EXPECT_NE(generation.jobID, generation.id);
    const QJsonObject parameters = parseJson(generation.parametersJSON.unsaved()->toUtf8()).toObject();
    EXPECT_EQ(parameters.value(u"importedFrom").toString(), u"ComfyUI"_s);
    EXPECT_EQ(parameters.value(u"settings").toObject().value(u"steps").toString(), u"20"_s);
}

TEST(Records, AnOutputKeepsHowToMakeItAgain)
{
    GenerationRequest request;
    request.provider = ProviderID::credits;
    request.prompt = u"a fox"_s;
    request.creditRequestID = request.comparisonID = QUuid::createUuid();
    request.comparisonOrder = 1;
    const GenerationJob job(std::nullopt, request);
    const Generation generation(QUuid::createUuid(), job, request, nullptr, 2.5, std::nullopt);
    EXPECT_EQ(generation.provider, u"Pelora Credits"_s);
    EXPECT_EQ(generation.jobID, job.id);
    EXPECT_EQ(generation.status, u"completed"_s);
    const GenerationRequest recipe = decodeJson<GenerationRequest>(generation.recipeData.unsaved()->value());
    EXPECT_EQ(recipe.prompt, request.prompt);
    // Making it again is a new run, so it must not inherit the credit request or the place in a
    // comparison.
    EXPECT_FALSE(recipe.creditRequestID || recipe.comparisonID || recipe.comparisonOrder);
}

TEST(Records, AJobKeepsItsWholeRequest)
{
    GenerationRequest request;
    request.prompt = u"a fox"_s;
    request.creditRequestID = QUuid::createUuid();
    request.comparisonID = QUuid::createUuid();
    const GenerationJob job(std::nullopt, request);
    EXPECT_TRUE(job.isActive());
    // Unlike the recipe, the job's copy must keep the credit request and comparison IDs.
    EXPECT_EQ(decodeJson<GenerationRequest>(*job.requestData.unsaved()), request);
}
