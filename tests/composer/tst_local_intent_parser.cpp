#include "composer/local_intent_parser.h"
#include "composer/remote_app_action.h"
#include "support/waited.h"

#include <gtest/gtest.h>

using namespace Intent;

static const Unknown unknownCommand{
    "That command isn’t supported. Try “find temple images”, “compare selected images”, or “create "
    "a project called Campaign”."};
static const Unsupported noVideo{"Video and audio generation aren’t available yet. You can import and play existing media."};

TEST(LocalIntentParser, ReadsCommandsByTheFirstPhraseThatFits)
{
    const std::pair<const char *, PeloraIntent> cases[] = {
        {" \n ", Unknown{"Describe an image or enter a library command."}},
        {"Mark selected as Approved", SetAssetStatus{AssetStatus::approved}},
        {"mark these as final", SetAssetStatus{AssetStatus::final}},
        {"shortlist selected", SetAssetStatus{AssetStatus::shortlist}},
        {"show final media", FilterAssets{.status = AssetStatus::final}},
        {"reject these", SetAssetStatus{AssetStatus::rejected}},
        {"Create a new project called “Summer Shoot”", CreateProject{"Summer Shoot"}},
        {"create a new project", unknownCommand},
        {"create project named “ Summer ”", CreateProject{" Summer "}},
        {"move these images to Campaign", MoveAssets{"Campaign"}},
        {"move these to \"Black & White\"", MoveAssets{"Black & White"}},
        {"favourite these please", FavoriteAssets{true}},
        {"unfavorite all of them", FavoriteAssets{false}},
        {"remove favorites", FavoriteAssets{false}},
        {"compare selected images", CompareAssets()},
        {"show lineage", ShowLineage()},
        {"show all images", ShowGallery()},
        {"find images I generated last week", FilterAssets{.generatedLastWeek = true}},
        {"show images from last week", Unknown{"Try “find images I generated last week” or search by a keyword."}},
        {"show flux images", FilterAssets{.model = "flux"}},
        {"filter openai", FilterAssets{.model = "gpt-image"}},
        {"show temple images", FilterAssets{.media = MediaType::image}},
        {"find my temple images", SearchAssets{"temple"}},
        {"search for Temple Photos", SearchAssets{"Temple"}},
        {"show something", unknownCommand},
        {"animate this", noVideo},
        {"make music for the intro", noVideo},
        {"remove the selected images",
            Unknown{"Removing library items isn’t supported through the composer. Use the library’s Move to Trash action."}},
        {"remove the redness", GenerateMedia{.prompt = "remove the redness"}},
        {"/help", unknownCommand},
        {"Generate three foxes in snow", GenerateMedia{.prompt = "foxes in snow", .count = 3}},
        {"make 2 logos", GenerateMedia{.prompt = "logos", .count = 2}},
        {"make a logo", GenerateMedia{.prompt = "make a logo"}},
        {"draw 0 cats", GenerateMedia{.prompt = "0 cats"}},
        {"generate 3", GenerateMedia{.prompt = "generate 3", .count = 3}},
        {"generate 40 cats", GenerateMedia{.prompt = "cats", .count = 40}},
        {"generate 99999999999999999999 cats", GenerateMedia{.prompt = "cats"}},
        {"generate seventeen birds", GenerateMedia{.prompt = "seventeen birds"}},
        {"a variation of this image at dusk",
            GenerateMedia{.prompt = "a variation of this image at dusk",
                .usesSelection = true,
                .relationship = RelationshipType::variationOf}},
        {"make the selected image warmer",
            GenerateMedia{
                .prompt = "make the selected image warmer", .usesSelection = true, .relationship = RelationshipType::editedFrom}},
    };
    for (const auto &[text, intent] : cases)
        EXPECT_TRUE(LocalIntentParser::parse(text) == intent) << text;
}

TEST(LocalIntentParser, KeepsPromptsAndCommandsApart)
{
    EXPECT_TRUE(
        LocalIntentParser::parse(" show lineage\n", ComposerMode::generation) == PeloraIntent(GenerateMedia{"show lineage"}));
    EXPECT_TRUE(LocalIntentParser::parse("show lineage", ComposerMode::command) == PeloraIntent(ShowLineage()));
    EXPECT_TRUE(LocalIntentParser::parse("a red fox", ComposerMode::command)
        == PeloraIntent(Unknown{"Enter an app command, or switch to Generate to create an image."}));
}

static RemoteAppAction action(const char *json)
{
    return decodeJson<RemoteAppAction>(json);
}

TEST(RemoteAppAction, IsCarriedOutOnlyIfEverythingInItIsRight)
{
    const std::pair<const char *, PeloraIntent> cases[] = {
        {R"({"action": "search", "query": " temple ", "more": 1, "model": null})", SearchAssets{" temple "}},
        {R"({"action": "filter"})", FilterAssets{.compound = true}},
        {R"({"action": "filter", "query": "a", "model": "flux", "status": "final", "media": "video", "orientation": "square",
             "favorites": true, "days": 3650})",
            FilterAssets{.query = "a",
                .model = "flux",
                .status = AssetStatus::final,
                .media = MediaType::video,
                .orientation = "square",
                .favorites = true,
                .days = 3650,
                .compound = true}},
        {R"({"action": "favorite", "enabled": false})", FavoriteAssets{false}},
        {R"({"action": "status", "status": "draft"})", SetAssetStatus{AssetStatus::draft}},
        {R"({"action": "compare"})", CompareAssets()},
        {R"({"action": "lineage"})", ShowLineage()},
        {R"({"action": "move", "project": "Campaign"})", MoveAssets{"Campaign"}},
        {R"({"action": "createProject", "project": "Campaign"})", CreateProject{"Campaign"}},
        {R"({"action": "generate", "prompt": "a fox"})", GenerateMedia{"a fox"}},
        {R"({"action": "generate", "prompt": "a fox", "count": 4, "useSelection": true})",
            GenerateMedia{"a fox", 4, true, RelationshipType::editedFrom}},
        {R"({"action": "unknown", "message": "Which one?"})", Unknown{"Which one?"}},
        {R"({"action": "unknown"})", Unknown{"Please clarify the action you want Pelora to perform."}},
    };
    for (const auto &[json, intent] : cases)
        EXPECT_TRUE(action(json).intent() == intent) << json;

    const char *incomplete = "The interpreter returned an incomplete action.";
    const std::pair<const char *, const char *> refusals[] = {
        {R"({"action": "search", "query": "  "})", incomplete},
        {R"({"action": "move"})", incomplete},
        {R"({"action": "filter", "status": "Approved"})", "Unsupported status filter."},
        {R"({"action": "filter", "media": "text"})", "Unsupported media filter."},
        {R"({"action": "filter", "orientation": "wide"})", "Unsupported orientation."},
        {R"({"action": "filter", "days": 0})", "Invalid date range."},
        {R"({"action": "filter", "days": 3651})", "Invalid date range."},
        {R"({"action": "favorite"})", "Missing favorite value."},
        {R"({"action": "status"})", "Unsupported status."},
        {R"({"action": "generate", "count": 5})", "Choose 1–4 outputs."},
        {R"({"action": "generate", "count": 1})", incomplete},
        {R"({"action": "Search", "query": "a"})", "The interpreter returned an unsupported action. Nothing was executed."},
    };
    for (const auto &[json, refusal] : refusals)
        EXPECT_EQ(failureOf([&] { action(json).intent(); }), refusal) << json;

    RemoteAppAction longest{.action = "search", .query = QString(8000, u'a')};
    EXPECT_EQ(failureOf([&] { longest.intent(); }), "");
    longest.query->append(u'a');
    EXPECT_EQ(failureOf([&] { longest.intent(); }), incomplete);

    EXPECT_THROW(action(R"({"query": "a"})"), JsonError);
    EXPECT_THROW(action(R"({"action": "filter", "days": "7"})"), JsonError);
}

TEST(RemoteAppAction, SaysWhatItWouldDo)
{
    EXPECT_EQ(action(R"({"action": "generate", "prompt": "a red fox", "count": 2, "useSelection": true})").summary(),
        "generate · a red fox · 2 outputs · using selected images");
    EXPECT_EQ(action(R"({"action": "filter", "media": "video", "days": 7, "favorites": true})").summary(),
        "filter · video · last 7 days");
    EXPECT_EQ(action(R"({"action": "favorite", "enabled": false})").summary(), "favorite · off");
}
