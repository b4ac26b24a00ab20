/*
 * Tests how the choices of a generate panel become a GenerationRequest, how they survive as a
 * draft, what text they begin with, and which models are offered for each kind of work. editor()
 * and animator() describe two plain models, one for images and one for clips, and the tests change
 * copies of them one trait at a time. Within a test the same choices object is altered step by
 * step, so a check depends on the lines above it. Only the test of the offers needs a catalog.
 */
#include "actions/generate_choices.h"
#include "base/settings.h"
#include "model/built_in_models.h"
#include "providers/fal_catalog.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

using Kind = FalModel::ImageInput::Kind;

// The tests lean on these values: a count above 2 is cut to maxCount, "quality" is the one option
// that gets through, and the three ratios decide which sizes can come out.
FalModel editor()
{
    return {.id = u"my/editor"_s,
        .name = u"Editor"_s,
        .category = u"image-to-image"_s,
        .hasPrompt = true,
        .settings = {{{.field = u"quality"_s, .label = u"Quality"_s, .values = {"low", "high"}}}},
        .maxCount = 2,
        .sizing = {FalModel::Sizing::Kind::aspect, u"aspect_ratio"_s, {"1:1", "16:9", "4:5"}},
        .imageInput = {Kind::list, u"image_urls"_s, true}};
}

FalModel animator()
{
    // The prompt and the ratios stay those of editor(). The settings are replaced as a whole, so
    // "quality" is no option here, and a single image is taken instead of a list.
    FalModel model = editor();
    model.id = u"my/animator"_s;
    model.category = u"image-to-video"_s;
    model.output = MediaType::video;
    model.settings = {
        {{.field = u"duration"_s, .label = u"Duration"_s, .values = {"auto", "4", "8"}, .defaultValue = u"auto"_s}}};
    model.maxCount = 1;
    model.imageInput = {Kind::single, u"image_url"_s, true};
    return model;
}

Asset picture(qint64 width, qint64 height)
{
    Asset asset;
    asset.id = QUuid::createUuid();
    asset.width = width;
    asset.height = height;
    return asset;
}

// Has to match the code's own wording letter by letter, as it is compared with the start of a
// variation's prompt and has to be recognised again by descriptionOf().
const auto noticeable =
    u"Make a clearly different take on the reference image. Keep the same subject, setting and style, but change the "
    "camera angle or framing and rearrange the details, so it is not a copy."_s;

} // namespace

TEST(GenerateChoices, AreOrderedAsTheyStand)
{
    const Asset wide = picture(1920, 1080);
    const QList<MarkupBox> boxes{{0.1, 0.1, 0.5, 0.5, u"red"_s}};
    GenerateChoices choices;
    choices.text = u" a fox \n"_s;
    choices.options = {{u"quality"_s, u"high"_s}, {u"duration"_s, u"8"_s}};

    GenerationRequest edit = choices.request(GenerateKind::edit, wide, editor(), {}, false);
    // The whole request is compared, so a field that is set without need fails too. 1920 by 1080
    // is 16:9, which gives 1536x864, and the text loses the blanks around it.
    const GenerationRequest expected{.model = u"my/editor"_s,
        .prompt = u"a fox"_s,
        .size = u"1536x864"_s,
        .referenceIDs = {wide.id},
        .referenceBindings = {{{.assetID = wide.id, .label = u"Reference1"_s, .role = u"Edit source"_s}}},
        .options = {{{u"quality"_s, u"high"_s}}}};
    EXPECT_EQ(edit, expected) << "options of other models stay behind";

    edit = choices.request(GenerateKind::edit, wide, editor(), boxes, false);
    EXPECT_EQ(edit.markup, boxes);
    // Nothing is written while the choice stands at its default. Only a departure from it, as in
    // the next check, appears in the request.
    EXPECT_EQ(edit.confineToMarks, std::nullopt);
    choices.confine = false;
    EXPECT_EQ(choices.request(GenerateKind::edit, wide, editor(), boxes, false).confineToMarks, false);

    choices.count = 4;
    GenerationRequest variation = choices.request(GenerateKind::variation, wide, editor(), boxes, false);
    EXPECT_EQ(variation.prompt, noticeable + u" What it shows: a fox"_s);
    EXPECT_EQ(variation.variance, u"noticeable"_s);
    EXPECT_EQ(variation.relationship, RelationshipType::variationOf);
    EXPECT_EQ(variation.referenceBindings->first().role, std::nullopt);
    EXPECT_EQ(variation.count, 2) << "as many as the model makes";
    EXPECT_EQ(variation.markup, std::nullopt);
    choices.text = u" "_s;
    // The count is held between 1 and the model's maximum: 4 became 2 above, and 0 becomes 1 here.
    // With blank text the " What it shows:" part goes too.
    choices.count = 0;
    variation = choices.request(GenerateKind::variation, wide, editor(), {}, false);
    EXPECT_EQ(variation.prompt, noticeable);
    EXPECT_EQ(variation.count, 1);

    EXPECT_EQ(choices.request(GenerateKind::edit, picture(1000, 1000), editor(), {}, false).size, u"1024x1024"_s);
    FalModel odd = editor();
    // No size is made for 32:9, so the request falls back to the square one, however wide the
    // picture is.
    odd.sizing.values = {"32:9"};
    EXPECT_EQ(choices.request(GenerateKind::edit, wide, odd, {}, false).size, u"1024x1024"_s);
}

TEST(GenerateChoices, OfClipsNameTheLengthThatCreditsPayFor)
{
    GenerateChoices choices;
    const Asset wide = picture(1920, 1080);
    GenerationRequest clip = choices.request(GenerateKind::animate, wide, animator(), {}, false);
    EXPECT_EQ(clip.relationship, RelationshipType::imageToVideo);
    EXPECT_EQ(clip.options, std::nullopt);
    EXPECT_EQ(clip.shapeChosen, std::nullopt);
    // The last argument says that credits pay. "auto" leaves the price open, so the first fixed
    // length, "4", is named; without credits the option was left out altogether.
    clip = choices.request(GenerateKind::animate, wide, animator(), {}, true);
    EXPECT_EQ(clip.options->value(u"duration"_s), u"4"_s) << "\"auto\" may cost twelve times as much";

    // 1024 by 1280 is 4:5, which the animator offers, so the choice stands. 864 by 1536 below is
    // 9:16, which it doesn't offer, so the picture's own 16:9 is used and the shape no longer
    // counts as chosen.
    choices.shape = u"1024x1280"_s;
    clip = choices.request(GenerateKind::animate, wide, animator(), {}, false);
    EXPECT_EQ(clip.size, u"1024x1280"_s);
    EXPECT_EQ(clip.shapeChosen, true);
    choices.shape = u"864x1536"_s; // chosen for another model
    clip = choices.request(GenerateKind::animate, wide, animator(), {}, false);
    EXPECT_EQ(clip.size, u"1536x864"_s);
    EXPECT_EQ(clip.shapeChosen, std::nullopt);
}

TEST(GenerateChoices, OutliveTheirPanel)
{
    GenerateChoices choices;
    choices.model = u"fal.ai:my/editor"_s;
    choices.text = u"a fox\nat dusk"_s;
    choices.improvements = {{.from = u"a fox"_s, .credits = 1}};
    choices.confine = false;
    choices.count = 3;
    choices.shape = u"1024x1024"_s;
    choices.difference = Variance::bold;
    choices.options = {{u"quality"_s, u"high"_s}};
    // A field that draft() forgot would come back at its default and make the two differ, so a new
    // field should be set above to something else than its default.
    EXPECT_EQ(GenerateChoices(choices.draft()), choices);
    EXPECT_EQ(GenerateChoices(PanelDrafts::Draft()), GenerateChoices());
    // Values that can't be read, a count that is no number and a name with a capital, leave the
    // defaults in place instead of failing.
    EXPECT_EQ(GenerateChoices({{u"count"_s, u"many"_s}, {u"difference"_s, u"Bold"_s}}), GenerateChoices());
}

TEST(GenerateChoices, BeginWithWhatIsKnownOfTheItem)
{
    const auto description = [](const QString &prompt, const QString &parameters = u"{}"_s) {
        return GenerateChoices::descriptionOf(prompt, GenerationDetails(parameters, prompt));
    };
    EXPECT_EQ(description(u"a fox"_s), u"a fox"_s);
    // The text is cut at the first "What it shows:" only, so the same words within the user's own
    // description survive.
    EXPECT_EQ(description(noticeable + u" What it shows: a fox. What it shows: snow"_s), u"a fox. What it shows: snow"_s);
    EXPECT_EQ(description(noticeable), u""_s);
    EXPECT_EQ(description(u"Show it from behind."_s, u"{\"shot\":\"Back\"}"_s), u""_s);
    EXPECT_EQ(GenerateChoices::notesOf({{.note = u"red "_s}, {.note = u"  "_s}, {.note = u"blue"_s}}), u"red . blue"_s);
}

TEST(GenerateModels, AreThoseThatCanDoIt)
{
    const QTemporaryDir folder;
    Settings settings(folder.path());
    FalCatalog catalog(settings);
    const auto offers = [&](GenerateKind kind, const QString &id) {
        const auto rows = GenerateModels::rows(kind, catalog);
        return std::ranges::any_of(rows, [&](const ModelPickerRow &row) { return row.modelID() == id; });
    };
    const QString recommended = u"minimax/h3-max/image-to-video"_s;
    EXPECT_TRUE(offers(GenerateKind::animate, recommended)) << "not read yet";
    EXPECT_FALSE(offers(GenerateKind::animate, u"bytedance/seedance-2.5/reference-to-video"_s));
    EXPECT_EQ(GenerateModels::preferred(GenerateModels::rows(GenerateKind::extend, catalog))->modelID(), recommended);

    // Each copy differs in what should decide: no image input, no prompt, or a list where one
    // image is expected. The last has nothing but another id, and is preferred to "my/animator"
    // for it.
    FalModel blind = editor(), mute = editor(), collage = animator(), read = animator();
    blind.id = u"my/blind"_s;
    blind.imageInput = {};
    mute.id = u"my/mute"_s;
    mute.hasPrompt = false;
    collage.id = u"my/collage"_s;
    collage.imageInput.kind = Kind::list;
    read.id = u"fal-ai/veo3.1/fast/image-to-video"_s;
    for (const FalModel &model : {editor(), animator(), blind, mute, collage, read})
        catalog.add(model);
    for (const GenerateKind kind : {GenerateKind::edit, GenerateKind::variation}) {
        EXPECT_TRUE(offers(kind, u"my/editor"_s));
        EXPECT_FALSE(offers(kind, u"my/animator"_s) || offers(kind, u"my/blind"_s) || offers(kind, u"my/mute"_s));
        EXPECT_FALSE(offers(kind, FalCatalog::upscaler().id) || offers(kind, FalCatalog::cameraTool().id));
    }
    for (const GenerateKind kind : {GenerateKind::animate, GenerateKind::extend}) {
        EXPECT_TRUE(offers(kind, u"my/animator"_s));
        EXPECT_FALSE(offers(kind, u"my/editor"_s) || offers(kind, u"my/collage"_s)) << "a clip that may begin otherwise";
        EXPECT_EQ(GenerateModels::preferred(GenerateModels::rows(kind, catalog))->modelID(), read.id) << "the user's own first";
    }
    // The same id was offered above while nothing was known of the model. Once the catalog has its
    // description, that decides, and a list of images rules it out.
    collage.id = recommended; // turns out to take a list
    catalog.add(collage);
    EXPECT_FALSE(offers(GenerateKind::animate, recommended));
}
