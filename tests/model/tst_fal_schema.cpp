/*
 * Tests how FalSchema turns a provider's OpenAPI document into a model. Helpers build a small
 * document around the properties under test, read it, and return either the model's JSON or the
 * message of the error as text. Each case then names only what differs from a plain model. The
 * cases cover inputs, settings, required fields and the type of output, and then documents that
 * are malformed, circular or very large.
 */
#include "model/fal_schema.h"

#include <gtest/gtest.h>

// The usual wrapping of a body in OpenAPI, which points to a named schema and doesn't hold it in
// place.
static QByteArray reference(const char *schema)
{
    return QByteArray(R"({"content":{"application/json":{"schema":{"$ref":"#/components/schemas/)") + schema + R"("}}}})";
}

// A document of the usual form for "owner/model".
static QJsonObject document(
    const QByteArray &properties, const QByteArray &required = "[]", const QByteArray &output = R"({"images":{}})")
{
    // The inputs are found through the post request of the model's path and the output through the
    // get request for a finished job. Both lead to schemas under components, where the three
    // arguments are inserted as raw JSON.
    return decodeJson<QJsonObject>(R"({"paths":{"/owner/model":{"post":{"requestBody":)" + reference("Input")
        + R"(}},"/owner/model/requests/{request_id}":{"get":{"responses":{"200":)" + reference("Output")
        + R"(}}}},"components":{"schemas":{"Input":{"properties":)" + properties + R"(,"required":)" + required
        + R"(},"Output":{"properties":)" + output + "}}}}");
}

// Gives success and refusal the same type, so one table can expect either. An exception of another
// type isn't caught and fails the test.
static std::string read(const QJsonObject &openAPI)
{
    try {
        const FalModel model = FalSchema::model("owner/model", "Model", "text-to-image", "Draws.", openAPI);
        return encodeJson(model).toStdString();
    } catch (const PeloraError &error) {
        return error.message().toStdString();
    }
}

// The stored form of the model that takes nothing, but for what is given.
static std::string model(const QByteArray &differences)
{
    QJsonObject expected = decodeJson<QJsonObject>(R"({"id":"owner/model","name":"Model","category":"text-to-image",
        "summary":"Draws.","output":"image","hasPrompt":false,"promptRequired":false,"maxCount":1,"sizing":{"none":{}},
        "hasSeed":false,"pngOutput":false,"imageInput":{"none":{}}})");
    const auto given = decodeJson<QJsonObject>(differences);
    // Replaces whole top-level values without merging them, so a case must give an object such as
    // sizing in full.
    for (auto it = given.begin(); it != given.end(); ++it)
        expected.insert(it.key(), it.value());
    // Compared as text with the encoded model, which works because Qt keeps the keys of an object
    // sorted.
    return jsonText(expected).toStdString();
}

TEST(FalSchema, ReadsWhatAModelTakes)
{
    // The count is held between 1 and 4, and a maximum of 2.5 is ignored. For the size, free
    // dimensions come first, then listed sizes if one has the form 1024x1024, then ratios, with a
    // standard list if any text is taken. A list of images is preferred to a single one, and a
    // declared array to a matching name. Being listed as required isn't the only sign that a
    // prompt is needed: a default such as "wheel" leads to that too, but an empty default doesn't,
    // nor does one next to upscale_factor.
    const std::pair<const char *, const char *> cases[] = {
        {R"({})", R"({})"},
        {R"({"prompt":{},"seed":{}})", R"({"hasPrompt":true,"hasSeed":true})"},
        {R"({"output_format":{"enum":["jpeg","png"]}})", R"({"pngOutput":true})"},
        {R"({"output_format":{"enum":["jpeg"]}})", R"({})"},
        {R"({"horizontal_angle":{},"vertical_angle":{},"zoom":{}})", R"({"camera":true})"},
        {R"({"horizontal_angle":{},"zoom":{}})", R"({})"},

        {R"({"num_images":{}})", R"({"maxCount":4})"},
        {R"({"num_images":{"maximum":8}})", R"({"maxCount":4})"},
        {R"({"num_images":{"maximum":2}})", R"({"maxCount":2})"},
        {R"({"num_images":{"maximum":2.5}})", R"({"maxCount":4})"},
        {R"({"num_images":{"maximum":0}})", R"({"maxCount":1})"},

        {R"({"image_size":{"anyOf":[{"enum":["1x1"]},{"$ref":"#/components/schemas/ImageSize"}]},"aspect_ratio":{"enum":["1:1"]}})",
            R"({"sizing":{"dimensions":{"field":"image_size"}}})"},
        {R"({"image_size":{"enum":["square","1024x1024"]},"aspect_ratio":{"enum":["1:1"]}})",
            R"({"sizing":{"sizes":{"field":"image_size","values":["square","1024x1024"]}}})"},
        {R"({"image_size":{"enum":["square","1x2x3","axb"]},"aspect_ratio":{"enum":["auto","1:1"]}})",
            R"({"sizing":{"aspect":{"field":"aspect_ratio","values":["auto","1:1"]}}})"},
        {R"({"aspect_ratio":{"anyOf":[{"type":"string"},{"type":"null"}]}})",
            R"({"sizing":{"aspect":{"field":"aspect_ratio","values":["16:9","1:1","2:3","3:2","3:4","4:3","4:5","9:16"]}}})"},
        {R"({"aspect_ratio":{"type":"string","const":"1:1"}})", R"({})"},

        {R"({"image_url":{},"image_urls":{}})", R"({"imageInput":{"list":{"field":"image_urls","required":false}}})"},
        {R"({"b_image_urls":{"type":"array"},"a_image_urls":{},"image_url":{}})",
            R"({"imageInput":{"list":{"field":"b_image_urls","required":false}}})"},
        {R"({"input_image_url":{},"first_frame_url":{},"last_frame_url":{}})",
            R"({"imageInput":{"single":{"field":"first_frame_url","required":false}},"endImageField":"last_frame_url"})"},
        {R"({"mask_image_url":{}})", R"({})"},
        {R"({"image_urls":{"anyOf":[{"type":"null"},{"type":"array","maxItems":3}]}})",
            R"({"imageInput":{"list":{"field":"image_urls","required":false}},"maxReferences":3})"},

        {R"({"prompt":{},"multi_prompt":{}})", R"({"hasPrompt":true,"promptRequired":true})"},
        {R"({"prompt":{"default":"wheel"}})", R"({"hasPrompt":true,"promptRequired":true})"},
        {R"({"prompt":{"default":"best quality"},"upscale_factor":{}})", R"({"hasPrompt":true})"},
        {R"({"prompt":{"default":""}})", R"({"hasPrompt":true})"},
    };
    for (const auto &[properties, differences] : cases)
        EXPECT_EQ(read(document(properties)), model(differences)) << properties;
}

TEST(FalSchema, OffersTheSettingsThatItKnows)
{
    // A range becomes its whole numbers from 1 up, so 0.5 to 3.9 gives 1, 2 and 3, and 10.0 is
    // written as 10. Nothing is offered when a single value is left or the range is as long as 0
    // to 61. Enlarging has rules of its own: 1 to 8 gives 2, 3 and 4, a single value is enough,
    // and the first is the default. Toggles keep a fixed order, with sound before draft, whatever
    // the order in the document.
    const std::pair<const char *, const char *> cases[] = {
        {R"("duration":{"enum":["5","10"],"default":"5"})",
            R"({"field":"duration","label":"Duration","kind":"choice","values":["5","10"],"defaultValue":"5"})"},
        {R"("duration":{"anyOf":[{"type":"null"},{"enum":[5,10.0,2.5,true,"auto"]}],"default":10.0})",
            R"({"field":"duration","label":"Duration","kind":"number","values":["5","10","2.5","auto"],"defaultValue":"10"})"},
        {R"("quality":{"minimum":0.5,"maximum":3.9,"default":true})",
            R"({"field":"quality","label":"Quality","kind":"number","values":["1","2","3"]})"},
        {R"("resolution":{"minimum":-5,"maximum":2})",
            R"({"field":"resolution","label":"Resolution","kind":"number","values":["1","2"]})"},
        {R"("resolution":{"enum":["720p"]})", ""},
        {R"("duration":{"minimum":0,"maximum":61})", ""},
        {R"("duration":{"minimum":5,"maximum":5})", ""},
        {R"("duration":{"minimum":-5,"maximum":0})", ""},
        {R"("duration":{"minimum":"1","maximum":9})", ""},

        {R"("upscale_factor":{"minimum":1,"maximum":8},"scale":{"minimum":4,"maximum":4})",
            R"({"field":"upscale_factor","label":"Enlarge by","kind":"number","values":["2","3","4"],"defaultValue":"2"})"},
        {R"("scale":{"minimum":2.5,"maximum":3})",
            R"({"field":"scale","label":"Enlarge by","kind":"number","values":["3"],"defaultValue":"3"})"},
        {R"("scale":{"minimum":5,"maximum":8})", ""},
        {R"("scale":{"maximum":8})", ""},

        {R"("draft":{"type":"boolean"},"generate_audio":{"anyOf":[{"type":"boolean"}],"default":true},"audio":{"type":"string"})",
            R"({"field":"generate_audio","label":"Sound","kind":"toggle","values":["true","false"],"defaultValue":"true"},
               {"field":"draft","label":"Draft preview","kind":"toggle","values":["true","false"]})"},
    };
    for (const auto &[properties, settings] : cases) {
        // Empty text stands for a model without settings, where the key must be missing and not
        // hold an empty list.
        const QByteArray differences = *settings ? QByteArray(R"({"settings":[)") + settings + "]}" : "{}";
        EXPECT_EQ(read(document(QByteArray("{") + properties + "}")), model(differences)) << properties;
    }
}

TEST(FalSchema, SuppliesRequiredInputsOrNamesThem)
{
    // A required input that the program doesn't know is filled from its default if that is text, a
    // number or a boolean. In the second case d has a default but isn't required, so it stays out,
    // and the 7 among the names is ignored. sync_mode is turned off if it would be on by default.
    // In the last case a_image_url becomes the image input, and what can't be filled is named in
    // alphabetical order, even when it isn't declared at all.
    const std::tuple<const char *, const char *, std::string> cases[] = {
        {R"({"prompt":{},"image_url":{}})", R"(["prompt","image_url"])",
            model(R"({"hasPrompt":true,"promptRequired":true,"imageInput":{"single":{"field":"image_url","required":true}}})")},
        {R"({"b":{"default":""},"a":{"default":2.5},"c":{"default":false},"d":{"default":1}})", R"(["a","b","c",7])",
            model(R"({"defaultsJSON":"{\"a\":2.5,\"b\":\"\",\"c\":false}"})")},
        {R"({"sync_mode":{"default":true}})", "[]", model(R"({"defaultsJSON":"{\"sync_mode\":false}"})")},
        {R"({"sync_mode":{"default":false}})", "[]", model("{}")},
        {R"({"z_image_url":{},"a_image_url":{},"mask":{"default":null},"list":{"default":[1]}})",
            R"(["z_image_url","mask","a_image_url","list","nowhere"])",
            "Model needs inputs Pelora cannot supply yet: list, mask, nowhere, z_image_url."},
    };
    for (const auto &[properties, required, expected] : cases)
        EXPECT_EQ(read(document(properties, required)), expected) << properties;
}

TEST(FalSchema, TellsClipsFromImages)
{
    // A video decides the type even when images are returned as well.
    EXPECT_EQ(read(document("{}", "[]", R"({"images":{},"video":{}})")), model(R"({"output":"video"})"));
    EXPECT_EQ(read(document("{}", "[]", R"({"image":{}})")), model("{}"));
    // Sound alone, no output and properties of the wrong type end in the same message.
    for (const char *output : {R"({"audio":{}})", "{}", "[]"})
        EXPECT_EQ(read(document("{}", "[]", output)), "Model does not return an image or a video.") << output;
}

TEST(FalSchema, RefusesDocumentsOfAnotherForm)
{
    // Qt writes slashes as \/, so the patterns below must contain them in that form.
    const QByteArray good = jsonText(document("{}"));
    // Where a value is replaced, the old content moves to an unused key "x", so the braces still
    // match and the document stays valid JSON. What must fail is the reading of the schema, not
    // the parsing. A body described in place is refused as well.
    const std::pair<const char *, const char *> spoilt[] = {
        {R"("paths":{)", R"("paths":[],"x":{)"},
        {R"("components":{)", R"("components":null,"x":{)"},
        {R"("schemas":{)", R"("schemas":{"Other":true,)"},
        {R"("\/owner\/model")", R"("\/owner")"},
        {R"(requests\/{request_id})", "requests"},
        {R"("$ref":"#\/components\/schemas\/Input")", R"("properties":{})"}, // in place
        {R"(schemas\/Input")", R"(schemas\/Missing")"},
        {R"(schemas\/Input")", R"(schemas\/Loop")"},
        {R"("$ref":"#\/components\/schemas\/Output")", R"("$ref":7)"},
        {R"("Input":{"properties":{})", R"("Input":{"properties":[])"},
        {R"("Input":{"properties":{})", R"("Input":{"properties":{"prompt":true})"},
    };
    for (const auto &[from, to] : spoilt) {
        QByteArray text = good;
        ASSERT_TRUE(text.contains(from)) << from;
        // Adds a schema that refers to itself. It is reached in the case that points to Loop,
        // where following references without end would hang the test; the other cases merely carry
        // it along.
        text.replace(from, to).replace(R"("Input":{)", R"("Loop":{"$ref":"#/components/schemas/Loop"},"Input":{)");
        EXPECT_EQ(read(decodeJson<QJsonObject>(text)), "The model provider has not published usable settings for Model.") << to;
    }
    EXPECT_EQ(read({}), "The model provider has not published usable settings for Model.");
}

// Everything below is read in one pass, whatever the document claims.
TEST(FalSchema, StaysSmallWithHostileDocuments)
{
    // Ranges far too long to list, one whose length overflows a double, one at the top of 64-bit
    // integers, where counting on would overflow, references back to the inputs, and alternatives
    // nested 400 deep. The model must come out as if the property weren't there.
    const QByteArray endless[] = {
        R"({"minimum":1,"maximum":1e18})",
        R"({"minimum":-1e308,"maximum":1e308})",
        R"({"minimum":9223372036854775806,"maximum":9223372036854775807})",
        R"({"$ref":"#/components/schemas/Input"})",
        R"({"anyOf":[{"$ref":"#/components/schemas/Input"}],"properties":{"$ref":"#/components/schemas/Input"}})",
        QByteArray(R"({"anyOf":[)").repeated(400) + "{}" + QByteArray("]}").repeated(400),
    };
    for (const QByteArray &property : endless)
        EXPECT_EQ(read(document("{\"duration\":" + property + "}")), model("{}")) << property.left(80).toStdString();
    // 200,000 alternatives that lead to nothing, each with a minimum but no maximum, and then an
    // empty list. Work that grew with the square of their number would show as a very slow test.
    const QByteArray many = "[" + QByteArray("{\"minimum\":1},").repeated(200'000) + "{\"enum\":[]}]";
    EXPECT_EQ(read(document("{\"duration\":{\"anyOf\":" + many + "}}")), model("{}"));
}
