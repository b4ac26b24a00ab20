/*
 * Tests a model's description: its stored JSON and the answers derived from it. fullModel() gives
 * a richly filled description that is written, read back and spoilt in single places to see what
 * the reader refuses. The remaining tests build small models and ask which ratios and references
 * they offer, whether they need a prompt, when animating reshapes an image and which values a
 * setting allows. The last one looks up image formats by size.
 */
#include "model/fal_model.h"
#include "model/image_format.h"

#include <gtest/gtest.h>

using Sizing = FalModel::Sizing;
using ImageInput = FalModel::ImageInput;

// Optional flags are set to false here as well as to true, so that the tests can tell a stored
// false from a missing value. The initialisers must keep the order in which FalModel declares its
// fields, or this won't compile.
static FalModel fullModel()
{
    return {
        .id = "a/b",
        .name = "B",
        .category = "text-to-video",
        .summary = "Makes clips.",
        .output = MediaType::video,
        .hasPrompt = true,
        .promptRequired = false,
        .settings = {{{.field = "duration",
            .label = "Length",
            .kind = FalModel::Setting::Kind::number,
            .values = {"5", "10"},
            .defaultValue = "5",
            .accepts = WholeRange{2, 4},
            .onlyWith = "lyrics"}}},
        .endImageField = "end_image_url",
        .maxCount = 4,
        .sizing = {Sizing::Kind::aspect, "aspect_ratio", {"16:9", "9:16"}},
        .hasSeed = true,
        .pngOutput = true,
        .imageInput = {ImageInput::Kind::list, "image_urls", true},
        .defaultsJSON = "{}",
        .camera = true,
        .dialogue = false,
        .promptField = "text",
        .videoInput = false,
        .promptLimit = 500,
        .billedPerMinute = true,
        .billedEvery = 10,
        .audioInput = false,
        .texts = {{{.field = "lyrics", .label = "Lyrics", .placeholder = "Words", .required = true, .limit = 300}}},
    };
}

TEST(FalModel, JsonHoldsEveryFieldThatIsSet)
{
    // Compared as exact text: keys are sorted, slashes are escaped, a range is a pair of numbers,
    // and the kind of sizing or image input is the single key of its object.
    EXPECT_EQ(encodeJson(fullModel()).toStdString(),
        R"({"audioInput":false,"billedEvery":10,"billedPerMinute":true,"camera":true,"category":"text-to-video","defaultsJSON":"{}",)"
        R"("dialogue":false,"endImageField":"end_image_url","hasPrompt":true,"hasSeed":true,"id":"a\/b",)"
        R"("imageInput":{"list":{"field":"image_urls","required":true}},"maxCount":4,"name":"B","output":"video","pngOutput":true,)"
        R"("promptField":"text","promptLimit":500,"promptRequired":false,)"
        R"("settings":[{"accepts":[2,4],"defaultValue":"5","field":"duration","kind":"number","label":"Length","onlyWith":"lyrics",)"
        R"("values":["5","10"]}],"sizing":{"aspect":{"field":"aspect_ratio","values":["16:9","9:16"]}},"summary":"Makes clips.",)"
        R"("texts":[{"field":"lyrics","label":"Lyrics","limit":300,"placeholder":"Words","required":true}],"videoInput":false})");
    // Fields that always have a value are written with their defaults, and optional ones that
    // aren't set are left out.
    EXPECT_EQ(encodeJson(FalModel{.id = "a"}).toStdString(),
        R"({"category":"","hasPrompt":false,"hasSeed":false,"id":"a","imageInput":{"none":{}},"maxCount":1,"name":"","output":"image",)"
        R"("pngOutput":false,"sizing":{"none":{}},"summary":""})");
}

TEST(FalModel, JsonReadsBackAsTheSameModel)
{
    // One model lacks its lists and the other has empty ones.
    FalModel absent{.id = "a"};
    FalModel empty{
        .id = "a", .promptRequired = false, .settings = QList<FalModel::Setting>(), .texts = QList<FalModel::TextInput>()};
    for (const FalModel &model : {fullModel(), absent, empty})
        EXPECT_EQ(decodeJson<FalModel>(encodeJson(model)), model);
    // Without this difference the loop above couldn't notice a missing list that is read back as
    // an empty one.
    EXPECT_NE(absent, empty);

    // The kinds of sizing that fullModel() doesn't cover.
    const Sizing sizings[] = {{}, {Sizing::Kind::dimensions, "s"}, {Sizing::Kind::sizes, "s", {"auto"}}};
    for (const Sizing &sizing : sizings)
        EXPECT_EQ(fromJson<Sizing>(toJson(sizing)), sizing);
    const ImageInput single{ImageInput::Kind::single, "image_url", false};
    EXPECT_EQ(fromJson<ImageInput>(toJson(single)), single);
}

TEST(FalModel, JsonOfAnotherFormIsRefused)
{
    const QByteArray good = encodeJson(fullModel());
    // Each pair spoils one place: a key, a type, a range that is reversed or has one end, an
    // unknown kind, a missing field, or an object that names two kinds at once.
    const std::pair<const char *, const char *> spoilt[] = {
        {"\"id\":", "\"ID\":"},
        {"\"maxCount\":4", "\"maxCount\":\"4\""},
        {"\"accepts\":[2,4]", "\"accepts\":[4,2]"},
        {"\"accepts\":[2,4]", "\"accepts\":[2]"},
        {"\"kind\":\"number\"", "\"kind\":\"slider\""},
        {"\"sizing\":{\"aspect\":{\"field\":\"aspect_ratio\",", "\"sizing\":{\"aspect\":{"},
        {"\"sizing\":{", "\"sizing\":{\"none\":{},"},
        {"{\"aspect\":", "{\"shape\":"},
        {"{\"list\":{\"field\":\"image_urls\",\"required\":true}}", "{\"none\":true}"},
    };
    for (const auto &[from, to] : spoilt) {
        QByteArray text = good;
        // A pattern that no longer occurs would leave the text intact, so the test stops and names
        // it.
        ASSERT_TRUE(text.contains(from)) << from;
        EXPECT_THROW(decodeJson<FalModel>(text.replace(from, to)), JsonError) << to;
    }
    // Unknown keys are passed over, even beside the key that names the kind of sizing, and null
    // counts as not set. This lets a description with additional fields still be read.
    QByteArray newer = good;
    newer.replace("{\"aspect\":", "{\"later\":1,\"aspect\":").replace("\"camera\":true", "\"camera\":null,\"later\":1");
    FalModel expected = fullModel();
    expected.camera.reset();
    EXPECT_EQ(decodeJson<FalModel>(newer), expected);
}

TEST(FalModel, OptionTellsTheRatios)
{
    using Ratios = std::optional<QStringList>;
    // No value means that the ratios can't be told, which differs from an empty list. "adaptive"
    // or "auto" among the values leads to that. Sizes are reduced to ratios: 864x1536 divided by
    // 96 is 9:16. The size 1x1 adds nothing, as the last case shows, so 1:1 comes from 1024x1024.
    const std::pair<Sizing, Ratios> cases[] = {
        {{}, {}},
        {{Sizing::Kind::dimensions, "s"}, {}},
        {{Sizing::Kind::aspect, "s", {"16:9", "9:16"}}, {{"16:9", "9:16"}}},
        {{Sizing::Kind::aspect, "s", {"16:9", "adaptive"}}, {}},
        {{Sizing::Kind::aspect, "s"}, QStringList()},
        {{Sizing::Kind::sizes, "s", {"864x1536", "1x1", "1024x1024"}}, {{"9:16", "1:1"}}},
        {{Sizing::Kind::sizes, "s", {"1024x1024", "auto"}}, {}},
        {{Sizing::Kind::sizes, "s", {"1x1"}}, {}},
    };
    for (const auto &[sizing, ratios] : cases)
        EXPECT_EQ((FalModel{.sizing = sizing}.option().ratios), ratios) << jsonText(toJson(sizing)).toStdString();
}

TEST(FalModel, OptionTellsWhatARequestNeeds)
{
    using Kind = ImageInput::Kind;
    struct Case {
        bool hasPrompt;
        std::optional<bool> promptRequired;
        ImageInput input;
        bool needsPrompt;
        int maxReferences;
    };
    // Having a prompt that isn't required is not enough to go without one: in these cases that
    // also takes a required image. A single image field allows one reference and a list allows 8.
    const Case cases[] = {
        {true, {}, {}, true, 0},
        {false, {}, {Kind::single, "i", false}, false, 1},
        {true, false, {}, true, 0},
        {true, false, {Kind::list, "i", false}, true, 8},
        {true, false, {Kind::single, "i", true}, false, 1},
        {true, {}, {Kind::list, "i", true}, true, 8},
    };
    for (const Case &each : cases) {
        const FalModel model{.hasPrompt = each.hasPrompt, .promptRequired = each.promptRequired, .imageInput = each.input};
        const ModelOption option = model.option();
        SCOPED_TRACE(encodeJson(model).toStdString());
        EXPECT_EQ(option.needsPrompt, each.needsPrompt);
        EXPECT_EQ(option.maxReferences, each.maxReferences);
        EXPECT_EQ(option.supportsReferences, each.maxReferences > 0);
        EXPECT_EQ(option.requiresReference, each.input.required);
    }
}

TEST(FalModel, AnimatingReshapesImagesThatFitNoRatio)
{
    // "odd" and "1:0" are no usable ratios and must neither match an image nor divide by zero.
    FalModel model{.output = MediaType::video, .sizing = {Sizing::Kind::aspect, "s", {"16:9", "9:16", "odd", "1:0"}}};
    const QStringList all = model.sizing.values;
    EXPECT_EQ(model.reshapes(1920, 1080), std::nullopt);
    EXPECT_EQ(model.reshapes(1850, 1080), std::nullopt); // 3.8 % off
    // 16:9 is 1.778 and this image is 1.704, about 4.3 % off, so the limit lies between this and
    // the line above. The result holds the model's values as they stand, unusable ones included.
    EXPECT_EQ(model.reshapes(1840, 1080), all);
    EXPECT_EQ(model.reshapes(1000, 1000), all);
    // An image without width has no ratio to compare.
    EXPECT_EQ(model.reshapes(0, 1000), std::nullopt);
    // With "adaptive" among the values even a square image is left as it is.
    model.sizing.values.append("adaptive");
    EXPECT_EQ(model.reshapes(1000, 1000), std::nullopt);
    model.sizing.values.removeLast();
    model.output = MediaType::image;
    EXPECT_EQ(model.reshapes(1000, 1000), std::nullopt);
}

TEST(FalModel, SettingAllowsItsValuesAndRange)
{
    FalModel::Setting setting{.field = "duration", .values = {"5", "10", "auto"}};
    EXPECT_TRUE(setting.allows("auto"));
    EXPECT_FALSE(setting.allows("7"));
    // The range adds to the listed values: 7 was refused above and is now allowed. Both ends
    // belong to it, and a plus sign is fine, but a fraction, a space or empty text is not.
    setting.accepts = WholeRange{1, 20};
    for (const char *value : {"10", "7", "+7", "1", "20"})
        EXPECT_TRUE(setting.allows(value)) << value;
    for (const char *value : {"7.5", "21", "", " 7", "0"})
        EXPECT_FALSE(setting.allows(value)) << value;
}

TEST(ImageFormat, IsFoundByItsExactSize)
{
    // The lookup gives a pointer, null when nothing matches, and neither a capital X nor a space
    // is forgiven.
    EXPECT_EQ(ImageFormat::find("1536x864")->name, "Widescreen");
    EXPECT_EQ(ImageFormat::find("1536X864"), nullptr);
    EXPECT_EQ(ImageFormat::find(" 1536x864"), nullptr);
}
