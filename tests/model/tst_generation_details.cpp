/*
 * A GenerationRequest writes its parameters as JSON, and GenerationDetails reads them back and can
 * also take details from the prompt. The cost test adds a cost to a Generation's parameters
 * afterwards and reads it the same way. The remaining tests cover the neighbouring rules for video
 * lengths, lineage and comparison titles. Each test builds its own values and needs no other to
 * run first.
 */
#include "model/collections.h"
#include "model/fal_model.h"
#include "model/generation.h"
#include "model/generation_details.h"
#include "model/video_length.h"

#include <gtest/gtest.h>

TEST(GenerationDetails, ReadsBackWhatARequestWrote)
{
    GenerationRequest request{.prompt = "@Fox", .referenceIDs = {QUuid::createUuid()}, .shot = "Back", .variance = "bold"};
    request.referenceBindings = {{{request.referenceIDs.first(), "Fox"}}};
    request.improvements = {{{"a fox", 1, 0.01}}};
    request.options = {{{"horizontal_angle", "45.0"}, {"vertical_angle", "-30"}, {"zoom", "8.5"}}};
    const GenerationDetails details(request.parametersJSON(nullptr), request.prompt);
    EXPECT_EQ(details.referenceDetails, *request.referenceBindings);
    EXPECT_EQ(details.submittedPrompt, request.submittedPrompt());
    EXPECT_EQ(details.improvements, *request.improvements);
    EXPECT_EQ(details.shot, "Back");
    EXPECT_EQ(details.variance, Variance::bold);
    EXPECT_EQ(details.cameraPosition, "45° round · 30° below eye level · distance 8.5 of 10");
}

TEST(GenerationDetails, FallsBackToThePrompt)
{
    const QString older = "Show the same subject and scene as @Reference1 from a low camera angle looking up. Keep it.";
    // Unlike in the first test, zoom is a number here and not a text; the stored Back is then
    // passed over for the shot that the prompt's first sentence tells.
    EXPECT_EQ(GenerationDetails(R"({"shot":"Back","options":{"zoom":5}})", older).shot, "Low angle");
    EXPECT_FALSE(GenerationDetails("{}", "A fox from a side profile view. ").shot);
    EXPECT_EQ(GenerationDetails("[", instruction(Variance::subtle) + " More").variance, Variance::subtle);
    // Broken JSON lets the prompt tell the variance, but readable JSON with an unknown text gives
    // none, even though the prompt would have told one.
    EXPECT_FALSE(GenerationDetails(R"({"variation":"wild"})", instruction(Variance::subtle)).variance);
    EXPECT_EQ(GenerationDetails(R"({"originalPrompt":"a fox"})", {}).improvements, QList<PromptImprovement>{{"a fox"}});
    // "-0" shows as 0° above, a leading space drops the whole position, and 1e300 still has to
    // give a text although no integer type holds it.
    const QString camera = R"({"options":{"horizontal_angle":"-0","vertical_angle":"0","zoom":"%1"}})";
    EXPECT_EQ(GenerationDetails(camera.arg("5"), {}).cameraPosition, "0° round · 0° above eye level · distance 5 of 10");
    EXPECT_FALSE(GenerationDetails(camera.arg(" 5"), {}).cameraPosition);
    EXPECT_TRUE(GenerationDetails(camera.arg("1e300"), {}).cameraPosition);
}

TEST(GenerationCost, IsRecordedBesideTheOtherParametersOrNotAtAll)
{
    Generation generation;
    generation.provider = "fal.ai";
    // 2^53 + 1 is the first whole number that a double cannot hold, so a rewrite of the JSON
    // through doubles would change its last digit.
    generation.parametersJSON = QString(R"({"seed":9007199254740993})");
    // JSON has no NaN, so this cost is left out entirely, its valid credit included.
    GenerationCost cost{.perImageUSD = std::nan(""), .basis = "peloraCredits", .credits = 1};
    generation.recordCost(cost);
    EXPECT_EQ(generation.costBrief(true), "Not recorded");

    cost.perImageUSD = 0.01;
    generation.recordCost(cost);
    EXPECT_EQ(GenerationDetails(*generation.parametersJSON.unsaved(), {}).costRecord, cost);
    EXPECT_TRUE(generation.parametersJSON.unsaved()->contains("9007199254740993"));
    EXPECT_EQ(generation.costBrief(true), "1 credit");
    EXPECT_EQ(generation.costDisplay(true), "1 credit ($0.01)");
    // The same record yields both answers, so the argument decides here and not the recorded
    // basis.
    EXPECT_EQ(generation.paidWith(true), "My fal.ai key");
    EXPECT_EQ(generation.paidWith(false), "Pelora Credits");
    EXPECT_FALSE(GenerationDetails(R"({"cost":{"perImageUSD":1}})", {}).costRecord);
}

TEST(VideoLength, ARequestGetsALengthThatItsModelMakes)
{
    FalModel model{.id = "clips", .output = MediaType::video};
    model.settings = {{{.field = "duration", .values = {"auto", "4s", "6s", "10s"}}}};
    const auto length = [&](const GenerationRequest &request, bool credits) {
        const GenerationRequest aimed = request.forModel(model.id, &model, credits);
        EXPECT_FALSE(aimed.lengthByModel);
        return aimed.options->value("duration");
    };
    GenerationRequest request;
    EXPECT_EQ(length(request, false), "auto");
    // With credits, auto gives way to 4s, the first length with a number.
    EXPECT_EQ(length(request, true), "4s");
    request.options = {{{"duration", "6s"}}};
    // The model does not offer 7s, so the result stays 6s; 10s is offered and beats the general
    // option.
    request.lengthByModel = {{{"clips", "7s"}}};
    EXPECT_EQ(length(request, false), "6s");
    request.lengthByModel = {{{"clips", "10s"}}};
    EXPECT_EQ(length(request, false), "10s");
    EXPECT_EQ(request.forModel("unknown", nullptr, false).options, request.options);

    EXPECT_EQ(VideoLength::shared({{.values = {"5", "7", "10"}}, {.values = {"10", "5", "15"}}}), QStringList({"5", "10"}));
    EXPECT_EQ(VideoLength::fixed({"auto"}), QStringList{"auto"});
    EXPECT_FALSE(VideoLength::closest(5, {"auto"}));
    EXPECT_EQ(VideoLength::label("7.5") + VideoLength::label("5s"), "7.5 s5s");
    EXPECT_EQ(VideoLength::mentioned("a 5-SEC shot"), 5);
    for (const char *text : {"0s", "1000 seconds", "5ss", "the 3rd shot"})
        EXPECT_FALSE(VideoLength::mentioned(text)) << text;
}

TEST(Lineage, TheSourceOfAnEditIsNamedSoButNotThatOfAVariation)
{
    const QUuid source = QUuid::createUuid(), style = QUuid::createUuid();
    GenerationRequest request{.referenceIDs = {source, style}};
    request.referenceBindings = {{{source, "A", "Edit source"}, {style, "B", "Style"}}};
    EXPECT_EQ(request.relationshipFor(source), RelationshipType::editedFrom);
    EXPECT_EQ(request.relationshipFor(style), RelationshipType::referenceFor);
    // A relationship set on the request outranks the role in the binding.
    request.relationship = RelationshipType::variationOf;
    EXPECT_EQ(request.relationshipFor(source), RelationshipType::variationOf);
}

TEST(ContactSheet, IsTitledByItsPrompt)
{
    EXPECT_EQ(contactSheetTitle(" A\n fox "), "A fox");
    EXPECT_EQ(contactSheetTitle(" "), "Untitled comparison");
    // One fox takes two UTF-16 units, so the limit of 80 counts whole characters and splits no
    // pair.
    EXPECT_EQ(contactSheetTitle(QString("🦊").repeated(90)), QString("🦊").repeated(80));
}
