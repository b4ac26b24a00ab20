/*
 * Checks the JSON body that FalModel::body builds from a model's description and a set of Inputs,
 * and the messages of the PeloraError it throws when the model can't serve them. Most tests
 * describe a small model with just the fields in question; the others take real entries from
 * builtIn(). Expected and actual bodies both go through jsonText before they are compared as text,
 * so the spacing of a literal doesn't matter.
 */
#include "model/built_in_models.h"

#include <gtest/gtest.h>

using Inputs = FalModel::Inputs;
using Sizing = FalModel::Sizing;
using ImageInput = FalModel::ImageInput;

// Gives the message of the refusal. If nothing is thrown it gives "accepted: " and the body
// instead, so a case that slips through fails its comparison and shows what would have been sent.
static std::string refusal(const FalModel &model, const Inputs &inputs)
{
    try {
        return "accepted: " + jsonText(model.body(inputs)).toStdString();
    } catch (const PeloraError &error) {
        return error.message().toStdString();
    }
}

static std::string json(const char *text)
{
    return jsonText(parseJson(text)).toStdString();
}

// Doesn't catch anything: a refusal here fails the test that calls it.
static std::string body(const FalModel &model, const Inputs &inputs)
{
    return jsonText(model.body(inputs)).toStdString();
}

static const Inputs scene(const char *script)
{
    return {.prompt = script};
}

TEST(RequestBody, RefusesWhatTheModelCannotDo)
{
    const FalModel plain{.name = "M"};
    const FalModel aspect{.name = "M", .sizing = {Sizing::Kind::aspect, "a", {"16:9", "9:16"}}};
    const FalModel dimensions{.name = "M", .sizing = {Sizing::Kind::dimensions, "d"}};
    // The third value makes the image required: with it, a request without images is refused.
    const FalModel needsImage{.name = "M", .imageInput = {ImageInput::Kind::single, "i", true}};
    const FalModel needsImages{.name = "M", .imageInput = {ImageInput::Kind::list, "i", true}};
    const BuiltInModels &m = builtIn();
    // Each row has a model, the inputs and the full message. Lyrics of nothing but blanks count as
    // missing, and a size must be two numbers around an x. 1600x900 is refused although 1600:900
    // equals 16:9, so dividing the sides isn't enough to match a ratio.
    const std::tuple<FalModel, Inputs, const char *> cases[] = {
        {m.minimaxMusic, {.options = {{"lyrics", " \n"}}}, "MiniMax Music 3 needs lyrics."},
        {m.minimaxMusic, {.count = 9}, "MiniMax Music 3 needs lyrics."}, // the first of two faults
        {plain, {.endImageURL = "e"}, "M does not accept an end frame."},
        {plain, {.count = 2}, "M returns at most 1 output per request."},
        {m.fluxSchnell, {.count = 5}, "FLUX.1 Schnell returns at most 4 outputs per request."},
        {dimensions, {.size = "1024"}, "Unsupported image size."},
        {dimensions, {.size = "axb"}, "Unsupported image size."},
        {aspect, {.size = "1024x1024"}, "M supports these ratios: 16:9, 9:16."},
        {aspect, {.size = "1600x900"}, "M supports these ratios: 16:9, 9:16."},
        {needsImage, {}, "M needs an input image."},
        {needsImage, {.imageURLs = {"a", "b"}}, "M accepts one input image."},
        {needsImages, {}, "M needs at least one input image."},
        {plain, {.imageURLs = {"a"}}, "M does not accept reference images."},
    };
    for (const auto &[model, inputs, message] : cases)
        EXPECT_EQ(refusal(model, inputs), message);
}

// A required prompt replaces the default one even when it is empty. An optional prompt left empty
// lets "usual" stand.
TEST(RequestBody, StartsFromTheDefaults)
{
    FalModel model{.hasPrompt = true, .defaultsJSON = R"({"a":{"b":1},"prompt":"usual"})"};
    EXPECT_EQ(body(model, {}), json(R"({"a":{"b":1},"prompt":""})"));
    model.promptRequired = false;
    EXPECT_EQ(body(model, {}), json(R"({"a":{"b":1},"prompt":"usual"})"));
    // Defaults that aren't a JSON object count as none. The prompt is optional by now, so nothing
    // is left to send and the body is {}.
    for (const char *unreadable : {"[1]", "{", ""}) {
        model.defaultsJSON = unreadable;
        EXPECT_EQ(body(model, {}), "{}") << unreadable;
    }
}

TEST(RequestBody, SendsSettingsInTheirOwnKind)
{
    using Kind = FalModel::Setting::Kind;
    // The default "group" is deliberately a text: it shows below whether a dotted field can
    // replace it with an object.
    const FalModel model{
        .settings = {{
            {.field = "choice", .kind = Kind::choice, .values = {"5"}},
            {.field = "number", .kind = Kind::number, .values = {"2.5", "auto"}, .accepts = WholeRange{1, 10}},
            {.field = "toggle", .kind = Kind::toggle, .values = {"true", "false", "yes"}},
            {.field = "group.member", .values = {"x"}},
            {.field = "a.b.c", .values = {"x"}},
        }},
        .defaultsJSON = R"({"group":"text"})",
    };
    // A value that the setting can't take is left out, not refused. For "number", +7 isn't listed
    // but lies in the whole range 1 to 10 and goes out as 7; 2.5 and auto are listed; 3.5 is
    // neither. A toggle sends a JSON boolean, and "yes" becomes false. One dot in a field means a
    // member of an object, while a field with two dots is sent as a plain key.
    const std::tuple<const char *, const char *, const char *> cases[] = {
        {"choice", "5", R"({"group":"text","choice":"5"})"},
        {"choice", "6", R"({"group":"text"})"},
        {"number", "+7", R"({"group":"text","number":7})"},
        {"number", "2.5", R"({"group":"text","number":2.5})"},
        {"number", "auto", R"({"group":"text","number":"auto"})"},
        {"number", "3.5", R"({"group":"text"})"},
        {"toggle", "yes", R"({"group":"text","toggle":false})"},
        {"group.member", "x", R"({"group":{"member":"x"}})"},
        {"a.b.c", "x", R"({"group":"text","a.b.c":"x"})"},
        {"unknown", "x", R"({"group":"text"})"},
    };
    for (const auto &[field, value, expected] : cases)
        EXPECT_EQ(body(model, {.options = {{field, value}}}), json(expected)) << field << ' ' << value;
}

// The blanks around the text go first, then the limit counts characters as people see them. The
// accented e takes two UTF-16 units and the astronaut five, yet together they are just the two
// allowed, and x is cut. Counting units would split the accent or the emoji.
TEST(RequestBody, CutsLongTextsBetweenCharacters)
{
    const FalModel model{.texts = {{{.field = "t", .limit = 2}}}};
    EXPECT_EQ(body(model, {.options = {{"t", " e\u0301👩‍🚀x "}}}), json("{\"t\":\"e\u0301👩‍🚀\"}"));
}

TEST(RequestBody, AsksForTheSingerInWordsWithoutLyrics)
{
    // The singer is added to the prompt unless the prompt has that word already, in upper or lower
    // case. It must be a whole word: the "male" inside "female" doesn't count. An unknown singer
    // such as "child" adds nothing.
    const std::tuple<const char *, const char *, const char *> cases[] = {
        {"Jazz", "female", "Jazz, female vocals"},
        {"A Female voice", "female", "A Female voice"},
        {"About a female pilot", "male", "About a female pilot, male vocals"},
        {"Jazz", "child", "Jazz"},
    };
    for (const auto &[prompt, singer, sent] : cases) {
        const QJsonObject body = builtIn().murekaSong.body({.prompt = prompt, .options = {{"gender", singer}, {"lyrics", " "}}});
        // Comparing the whole object also shows that neither the gender nor the blank lyrics are
        // sent. The extra parentheses keep the macro from splitting its argument at the comma.
        EXPECT_EQ(body, (QJsonObject{{"prompt", sent}}));
    }
}

TEST(RequestBody, KeepsTheMinuteThatWasPaid)
{
    // toInteger gives 0 for anything but a whole number, so a length sent as text would fail here
    // too.
    const auto length = [](const char *chosen) {
        return builtIn().music.body({.options = {{"music_length_ms", chosen}}}).value(u"music_length_ms").toInteger();
    };
    // Exactly a minute goes out one second shorter, while 90 seconds stay as they are.
    EXPECT_EQ(length("60000"), 59000);
    EXPECT_EQ(length("90000"), 90000);
}

TEST(RequestBody, LetsAClipKeepTheShapeOfItsImage)
{
    FalModel model{
        .output = MediaType::video,
        .sizing = {Sizing::Kind::aspect, "a", {"16:9", "adaptive", "auto"}},
        .imageInput = {ImageInput::Kind::single, "i", false},
    };
    // 1536x864 stands for 16:9, so a ratio that fits is on offer and the flag alone decides
    // between it and "adaptive".
    const Inputs animate{.size = "1536x864", .keepImageShape = true, .imageURLs = {"u"}};
    EXPECT_EQ(body(model, animate), json(R"({"a":"adaptive","i":"u"})"));
    // Without an image there is no shape to keep, so the flag changes nothing.
    EXPECT_EQ(body(model, {.size = "1536x864", .keepImageShape = true}), json(R"({"a":"16:9"})"));
    // The list has no square ratio. With an automatic value in the list, that is sent instead of
    // the refusal that a list of plain ratios brings.
    EXPECT_EQ(body(model, {.size = "1024x1024"}), json(R"({"a":"adaptive"})"));
    // The image's shape is kept just for video; the same inputs now send the ratio.
    model.output = MediaType::image;
    EXPECT_EQ(body(model, animate), json(R"({"a":"16:9","i":"u"})"));
}

TEST(RequestBody, SendsASizeOnlyIfTheModelHasIt)
{
    FalModel model{.sizing = {Sizing::Kind::sizes, "s", {"1024x1024", "auto"}}, .defaultsJSON = R"({"s":"usual"})"};
    EXPECT_EQ(body(model, {.size = "1024x1024"}), json(R"({"s":"1024x1024"})"));
    EXPECT_EQ(body(model, {.size = "1536x864"}), json(R"({"s":"auto"})"));
    // Drops "auto". With nothing to fall back on, the size isn't sent and the default stays.
    model.sizing.values.removeLast();
    EXPECT_EQ(body(model, {.size = "1536x864"}), json(R"({"s":"usual"})"));
}

TEST(RequestBody, SendsAnglesAndFramesAndImages)
{
    const FalModel model{
        .endImageField = "end",
        .imageInput = {ImageInput::Kind::list, "images", false},
        .camera = true,
    };
    // Angles and zoom go out as numbers. "up" isn't one, so vertical_angle is missing from the
    // body.
    EXPECT_EQ(body(model,
                  {.imageURLs = {"a", "b"},
                      .options = {{"horizontal_angle", "-45"}, {"vertical_angle", "up"}, {"zoom", "2.5"}},
                      .endImageURL = "e"}),
        json(R"({"end":"e","images":["a","b"],"horizontal_angle":-45,"zoom":2.5})"));
}

TEST(RequestBody, ReadsScriptsLineByLine)
{
    const FalModel &model = builtIn().elevenDialogue;
    // A line starts a new entry if a known voice stands before its first colon, whatever the case
    // and the blanks around it; later colons belong to the text. "Bill & I" is no voice, so that
    // line continues River's text after a space. A voice with nothing to say, like Bill in the
    // second script, gets no entry.
    const std::pair<const char *, const char *> scripts[] = {
        {"Aria: Look: a fox.\r\n\r\n  RIVER :  Where?\u2028Bill & I: no voice", R"([{"voice":"Aria","text":"Look: a fox."},
            {"voice":"River","text":"Where? Bill & I: no voice"}])"},
        {"Aria: Hi.\nBill:\nLily: Hello.", R"([{"voice":"Aria","text":"Hi."},{"voice":"Lily","text":"Hello."}])"},
    };
    for (const auto &[script, entries] : scripts)
        EXPECT_EQ(jsonText(model.body(scene(script)).value(u"inputs")).toStdString(), json(entries));

    EXPECT_EQ(refusal(model, scene("Hello there.")),
        "Start each line with a voice's name and a colon, such as \"Aria: Hello there.\" The voices are Rachel, Aria, Sarah, "
        "Laura, "
        "Charlotte, Alice, Matilda, Jessica, Lily, Roger, Charlie, George, Callum, Liam, Will, Eric, Chris, Brian, Daniel, Bill, "
        "River.");
    // A voice without words gets a different message from words without a voice.
    EXPECT_EQ(refusal(model, scene("\n Aria: \n")), "Write the scene, a line per speaker, such as \"Aria: Hello there.\"");
}
