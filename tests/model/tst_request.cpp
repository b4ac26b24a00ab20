/*
 * A GenerationRequest is followed from its stored JSON through its checks to what a model is sent
 * and what is recorded about the run. Storing and reading have to be exact inverses, with optional
 * fields left out while unset. validate refuses a request by the first rule it breaks,
 * submittedPrompt builds the text, pieceFor decides whether a marked picture goes whole or in
 * part, and parametersJSON describes the result. RemoteHandle has to survive storage as a whole
 * too, and PromptImprovement tells costs in the account's terms.
 */
#include "base/json.h"
#include "model/fal_model.h"
#include "model/remote_job.h"
#include "model/request.h"

#include <gtest/gtest.h>

#include <functional>

// The test compares the text itself, so the sorted keys and the escaped slash matter. These eight
// keys are written even when nothing was set.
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
    // 2^53 + 1, which a double would round, so the seed has to be kept as an integer.
    full.seed = 9'007'199'254'740'993;
    full.referenceIDs = {id};
    // The group is unset while the subject is an empty text; both must come back as they were.
    full.referenceBindings = {{id, u"Anna"_s, u"Character"_s, std::nullopt, QString()}};
    full.creditRequestID = full.comparisonID = full.layUnder = full.storyShot = id;
    full.comparisonOrder = 2;
    full.options = {{u"duration"_s, u"5"_s}};
    // An empty map and false count as set, so they are stored; leaving them out would read back as
    // unset.
    full.lengthByModel = QMap<QString, QString>();
    full.shapeChosen = full.keepOwnSound = full.confineToMarks = full.plainPrompt = false;
    full.shot = full.variance = u"bold"_s;
    full.improvements = {{u"before"_s, 0.5, std::nullopt}};
    full.markup = {{0.1, 0.2, 0.3, 0.4, u"add a moon"_s}};
    full.markupPiece = {1, 2, 300, 200, u"1536x1024"_s};
    const QJsonObject stored = toJson(full).toObject();
    // Eight default keys plus the eighteen optional fields set above, so a field left out on
    // writing shows here.
    EXPECT_EQ(stored.size(), 26);
    EXPECT_EQ(stored.value(u"layUnder"_s).toString(), uuidText(id));
    EXPECT_EQ(fromJson<GenerationRequest>(stored), full);
}

TEST(Request, UnreadableFormsAreRefused)
{
    const QJsonObject good = parseJson(defaultRequest).toObject();
    // Every default key is required: a missing one is not filled in with its default.
    for (const QString &key : good.keys()) {
        QJsonObject spoilt = good;
        spoilt.remove(key);
        EXPECT_THROW(fromJson<GenerationRequest>(spoilt), JsonError) << key.toStdString();
    }
    QJsonObject request = good;
    request.insert(u"provider"_s, u"openAI"_s); // the stored text is "OpenAI"
    EXPECT_THROW(fromJson<GenerationRequest>(request), JsonError);

    request = good;
    // A null for an optional field reads as unset, and an unknown key is skipped, so the result
    // equals the default request.
    request.insert(u"seed"_s, QJsonValue::Null);
    request.insert(u"later"_s, 1);
    EXPECT_EQ(fromJson<GenerationRequest>(request), GenerationRequest());
}

TEST(RemoteHandle, ReadsBackWholeOrNotAtAll)
{
    // The encoded slash in logs=a%2Fb has to survive, as a decoded one would make another address.
    const RemoteHandle handle{u"r1"_s, QUrl(u"https://queue.example/r1/status?logs=a%2Fb"_s), QUrl(u"https://queue.example/r1"_s),
        QUrl(u"https://queue.example/r1/cancel"_s)};
    const QJsonObject stored = toJson(handle).toObject();
    EXPECT_EQ(fromJson<RemoteHandle>(stored), handle);
    for (const QString &key : stored.keys()) {
        QJsonObject spoilt = stored;
        spoilt.remove(key);
        EXPECT_THROW(fromJson<RemoteHandle>(spoilt), JsonError) << key.toStdString();
    }
}

static ReferenceBinding binding(const QUuid &id, const char *label, const char *role = nullptr)
{
    return {id, label, role ? std::optional<QString>(role) : std::nullopt, std::nullopt, std::nullopt};
}

static QList<QUuid> ids(int count)
{
    QList<QUuid> list;
    while (list.size() < count)
        list.append(QUuid::createUuid());
    return list;
}

TEST(Request, EachReferenceHasABinding)
{
    const QList<QUuid> id = ids(3);
    GenerationRequest request;
    request.referenceIDs = {id[0], id[1]};
    // The result follows referenceIDs, not the bindings: id[2] is not attached and falls out, the
    // second binding of id[1] is ignored, and id[0], which has none, gets Reference1 from its
    // position.
    request.referenceBindings = {
        {binding(id[2], "Gone", "End frame"), binding(id[1], "Anna", "End frame"), binding(id[1], "Second")}};
    EXPECT_EQ(request.orderedReferences(), (QList{binding(id[0], "Reference1"), binding(id[1], "Anna", "End frame")}));
    EXPECT_EQ(request.endFrameIDs(), QList{id[1]});
    // Roles are matched with case, so this one no longer marks an end frame.
    request.referenceBindings->data()[1].role = "end frame";
    EXPECT_TRUE(request.endFrameIDs().isEmpty());
}

TEST(Request, SubmittedPromptHoldsReferencesAndMarks)
{
    GenerationRequest request;
    request.prompt = "A hat";
    EXPECT_EQ(request.submittedPrompt(), "A hat");
    request.markup = {{{0, 0, 1, 1, "red"}}};
    EXPECT_TRUE(request.submittedPrompt().startsWith("A hat\n\nThe first image has red numbered boxes"));
    request.referenceIDs = ids(1);
    EXPECT_TRUE(request.submittedPrompt().contains("\nImage 1: Reference1\n\nThe first image has"));

    request.prompt = "A hat for @Ben";
    EXPECT_THROW(request.submittedPrompt(), PeloraError);
    // A plain prompt skips the whole assembly: the unknown mention passes, and neither the image
    // list nor the marks are added, although both are still set.
    request.plainPrompt = true;
    EXPECT_EQ(request.submittedPrompt(), "A hat for @Ben");

    request.plainPrompt.reset();
    request.prompt.clear();
    EXPECT_EQ(request.submittedPrompt(), QString()); // nothing typed, nothing sent
}

// A model that takes up to eight images and an end frame.
static FalModel videoModel()
{
    FalModel model;
    model.id = "maker/video";
    model.name = "Video";
    model.output = MediaType::video;
    model.hasPrompt = true;
    // The default size 1024x1024 matches 1:1, so an otherwise unchanged request passes and each
    // case breaks just what it changes.
    model.sizing = {FalModel::Sizing::Kind::aspect, "aspect_ratio", {"16:9", "1:1"}};
    model.imageInput = {FalModel::ImageInput::Kind::list, "image_urls", false};
    model.endImageField = "end_image_url";
    return model;
}

static QString refusal(const GenerationRequest &request, const FalModel *model)
{
    try {
        request.validate(model);
        return {};
    } catch (const PeloraError &error) {
        return error.message();
    }
}

TEST(Request, RefusesWhatTheModelCannotDo)
{
    const QList<QUuid> nine = ids(9);
    // The first endFrames of the references get the end frame role; the others have no binding at
    // all. nine holds one more than the limit of eight images.
    const auto attach = [&](GenerationRequest &request, int count, int endFrames = 0) {
        request.referenceIDs = nine.first(count);
        request.referenceBindings.emplace();
        for (int i = 0; i < endFrames; ++i)
            request.referenceBindings->append({nine[i], u"End%1"_s.arg(i), "End frame"});
    };
    // Each case alters a valid request or model, and an empty message means that it still passes.
    // An unknown mention is told before too many images. An end frame counts neither towards the
    // eight images nor as the required input image, so nine with one end frame pass, while a
    // single end frame does not satisfy a model that needs an image.
    const std::pair<std::function<void(GenerationRequest &, FalModel &)>, const char *> cases[] = {
        {[](auto &, auto &) {}, ""},
        // Of several faults the first rule speaks.
        {[](auto &request, auto &) { request.count = 5, request.size = "1x1"; }, "Choose between 1 and 4 outputs."},
        {[](auto &request, auto &) { request.count = 0; }, "Choose between 1 and 4 outputs."},
        {[](auto &request, auto &) { request.size = "1000x1000"; }, "Unsupported image size."},
        {[](auto &request, auto &) { request.provider = ProviderID::openAI; },
            "This request used an OpenAI key, which Pelora no longer uses. Choose a model in the composer and generate again."},
        {[](auto &request, auto &) { request.prompt = " \n"; }, "Enter a prompt first."},
        {[](auto &request, auto &model) { request.prompt = " \n", model.hasPrompt = false; }, ""},
        {[](auto &request, auto &model) { request.markup = {{MarkupBox()}}, model.imageInput = {}; },
            "Marks need the image they were drawn on. Attach it as the first reference."},
        {[&](auto &request, auto &) { attach(request, 2, 2); }, "Mark only one reference as the end frame."},
        {[&](auto &request, auto &model) { attach(request, 2, 1), model.endImageField.reset(); },
            "Video does not accept an end frame. Change that reference's role or choose another model."},
        {[](auto &request, auto &) { request.size = "1024x1536"; },
            "Video supports these ratios: 16:9, 1:1. Choose one of these ratios."},
        {[](auto &request, auto &) { request.count = 2; }, "Video returns one output per request. Lower the image count."},
        {[](auto &request, auto &model) { request.count = 4, model.maxCount = 3; },
            "Video returns up to 3 outputs per request. Lower the image count."},
        {[&](auto &request, auto &model) { attach(request, 1), model.imageInput = {}; },
            "Video is text-only. Choose a model that accepts images to use references."},
        {[](auto &, auto &model) { model.imageInput.required = true; }, "Video needs an input image. Attach a reference first."},
        {[&](auto &request, auto &model) { attach(request, 1, 1), model.imageInput.required = true; },
            "Video needs an input image. Attach a reference first."},
        {[&](auto &request, auto &) { attach(request, 9), request.prompt = "@Ben"; },
            "@Ben is not attached. Add that reference or remove its mention before generating."},
        {[&](auto &request, auto &) {
             request.referenceIDs = {nine[0], nine[0]};
         },
            "A reference image is attached more than once."},
        {[&](auto &request, auto &) { attach(request, 9); }, "Use up to 8 reference images."},
        {[&](auto &request, auto &) { attach(request, 9, 1); }, ""},
        {[&](auto &request, auto &model) { attach(request, 2), model.imageInput.kind = FalModel::ImageInput::Kind::single; },
            "Video accepts one input image."},
    };
    for (const auto &[change, message] : cases) {
        // Request and model are made anew for each case, because the changes would otherwise carry
        // over to the next.
        GenerationRequest request;
        request.prompt = "A hat";
        FalModel model = videoModel();
        change(request, model);
        EXPECT_EQ(refusal(request, &model).toStdString(), message);
    }
    GenerationRequest request;
    // validate refuses a missing model, while validateResumed takes none and accepts this request
    // although its prompt is empty.
    EXPECT_EQ(refusal(request, nullptr), "Choose a supported model.");
    EXPECT_NO_THROW(request.validateResumed());
}

TEST(Request, SendsAPieceOfAMarkedPictureWhereTheWholeCouldNotBeLaidBack)
{
    using Kind = FalModel::Sizing::Kind;
    const FalModel same{.name = "Same"}, any{.sizing = {Kind::dimensions, "image_size"}};
    const FalModel ratios{.name = "Ratios", .sizing = {Kind::aspect, "aspect_ratio", {"auto", "1:1", "3:2", "16:9", "21:9"}}};
    const FalModel automatic{.sizing = {Kind::aspect, "aspect_ratio", {"auto", "21:9"}}};
    const FalModel sizes{.sizing = {Kind::sizes, "image_size", {"auto", "1024x1024", "1536x1024"}}};
    const QSize screen(1600, 1000), photo(3000, 2000);
    const MarkupBox small{0.4, 0.4, 0.2, 0.2}, wide{0.1, 0.4, 0.8, 0.1}, all{0, 0, 1, 1};
    // The screen is 1.6, too far from 3:2 to go whole. small is 320x200 pixels there and gets a
    // square of twice its longer side, 2 x 320 = 640. wide needs 1280, more than the 1000 a square
    // can have, and takes 3:2 at full height: 1000 x 1.5 = 1500. A photo of 3010x2000 is 1.505,
    // near enough to go whole even where all of it is marked.
    const struct {
        const char *what;
        const FalModel &model;
        QSize picture;
        MarkupBox box;
        QString sent;
    } cases[] = {
        {"the shape fits", ratios, photo, small, "whole"},
        {"the shape fits", any, photo, all, "whole"},
        {"16:10 is 6 % off", ratios, screen, small, "1024x1024 of 640x640"},
        {"16:10 is 6 % off", any, screen, small, "1024x1024 of 640x640"},
        {"too wide for a square", ratios, screen, wide, "1536x1024 of 1500x1000"},
        {"nothing holds it", ratios, screen, all, "refused"},
        {"no size is sent", same, screen, all, "whole"},
        {"the model chooses", automatic, screen, all, "whole"},
        {"of few sizes, always", sizes, photo, small, "1024x1024 of 1200x1200"},
        {"but it fits", sizes, {3010, 2000}, all, "whole"},
    };
    for (const auto &[what, model, picture, box, sent] : cases) {
        GenerationRequest request{.size = "1536x1024", .markup = {{box}}};
        QString answer = "whole";
        try {
            // No piece means that the whole picture is sent; a throw means that no shape holds the
            // box.
            if (const auto piece = request.pieceFor(model, picture))
                answer = u"%1 of %2x%3"_s.arg(piece->size, QString::number(piece->width), QString::number(piece->height));
        } catch (const PeloraError &) {
            answer = "refused";
        }
        EXPECT_EQ(answer, sent) << what;
        request.confineToMarks = false;
        // Without confinement no case gives a piece, and none throws either, even where the box
        // was just refused.
        EXPECT_EQ(request.pieceFor(model, picture), std::nullopt);
    }
}

TEST(Request, ParametersDescribeWhatTheModelMakes)
{
    GenerationRequest request;
    request.options.emplace();
    request.improvements.emplace();
    request.markup.emplace();
    EXPECT_EQ(request.parametersJSON(nullptr).toStdString(), R"({
  "billingSource" : "byok",
  "output_format" : "png",
  "outputs" : 1,
  "quality" : "default",
  "size" : "1024x1024"
})");

    const auto keys = [&](MediaType output) {
        FalModel model;
        model.output = output;
        return parseJson(request.parametersJSON(&model).toUtf8()).toObject().keys();
    };
    EXPECT_EQ(keys(MediaType::image), (QStringList{"billingSource", "output_format", "outputs", "quality", "size"}));
    EXPECT_EQ(keys(MediaType::video), (QStringList{"billingSource", "outputs", "size"}));
    EXPECT_EQ(keys(MediaType::audio), (QStringList{"billingSource", "outputs"}));
}

TEST(Request, ParametersTellHowTheOutputWasMade)
{
    GenerationRequest request;
    request.provider = ProviderID::credits;
    request.prompt = "A hat for @Reference1";
    request.creditRequestID = QUuid::createUuid();
    request.seed = 7;
    request.options = {{"duration", "5"}};
    request.variance = "bold";
    request.shot = "Front";
    request.improvements = {{{"hat", 1, std::nullopt}, {"a hat", std::nullopt, 0.01}}};
    request.markup = {{{0, 0, 1, 1, "red"}}};
    const auto document = [&] { return parseJson(request.parametersJSON(nullptr).toUtf8()).toObject(); };
    // @Reference1 matches nothing yet. The parameters are still written, just without the prompt
    // that could not be built.
    EXPECT_FALSE(document().contains(u"references"));
    EXPECT_FALSE(document().contains(u"submittedPrompt"));

    // An attached image without a binding is called Reference1, so now the mention resolves.
    request.referenceIDs = ids(1);
    const QJsonObject whole = document();
    EXPECT_EQ(whole.value(u"billingSource"), "peloraCredits");
    EXPECT_EQ(whole.value(u"creditRequestID"), uuidText(*request.creditRequestID));
    // The original is the text of the first improvement, not of the latest.
    EXPECT_EQ(whole.value(u"originalPrompt"), "hat");
    EXPECT_EQ(whole.value(u"improvements"), toJson(*request.improvements));
    EXPECT_EQ(whole.value(u"references"), toJson(request.orderedReferences()));
    EXPECT_EQ(whole.value(u"submittedPrompt"), request.submittedPrompt());
    EXPECT_EQ(whole.size(), 15);

    request.prompt = "A hat for @Ben";
    EXPECT_EQ(document().size(), 14);
    EXPECT_FALSE(document().contains(u"submittedPrompt"));
}

TEST(Request, RecipeForgetsTheRunItCameFrom)
{
    GenerationRequest request;
    request.prompt = "A hat";
    // Copied before the fields of the run are set, so it is what the recipe has to come back to;
    // markupPiece belongs to the run as well.
    const GenerationRequest reusable = request;
    request.creditRequestID = request.comparisonID = QUuid::createUuid();
    request.comparisonOrder = 1;
    request.markupPiece = {0, 0, 512, 512, "1024x1024"};
    EXPECT_EQ(GenerationRequest::fromRecipe(encodeJson(request)), reusable);
    // An unreadable recipe gives nothing instead of an exception, the same as a missing one.
    EXPECT_EQ(GenerationRequest::fromRecipe(QByteArray("{}")), std::nullopt);
    EXPECT_EQ(GenerationRequest::fromRecipe(std::nullopt), std::nullopt);
}

TEST(PromptImprovement, CostIsToldAsTheAccountPays)
{
    // Dollars alone are converted for credit accounts at a cent per credit: 0.0234 gives 2.3. With
    // an own key they are shown as an estimate, with three decimals at $0.05 and two at $0.25.
    // Where both are known, only the own key sees the dollars.
    const struct {
        std::optional<double> credits, usd;
        const char *withOwnKey, *withCreditsOnly;
    } cases[] = {
        {1, {}, "1 credit", "1 credit"},
        {0.5, {}, "0.50 credits", "0.50 credits"},
        {3, 0.03, "3 credits ($0.03)", "3 credits"},
        {{}, 0.25, "≈ $0.25", "25 credits"},
        {{}, 0.05, "≈ $0.050", "5 credits"},
        {{}, 0.01, "≈ $0.010", "1 credit"},
        {{}, 0.0234, "≈ $0.023", "2.3 credits"},
    };
    for (const auto &[credits, usd, withOwnKey, withCreditsOnly] : cases) {
        const PromptImprovement improvement{{}, credits, usd};
        EXPECT_EQ(improvement.costText(true), withOwnKey);
        EXPECT_EQ(improvement.costText(false), withCreditsOnly);
    }
    EXPECT_EQ(PromptImprovement::total({{"a"}, {"b"}}, true), std::nullopt);
    // Credits and dollars are added separately, so an entry lacking one still counts for the
    // other: 1 credit, and 0.02 + 0.01 = $0.03.
    EXPECT_EQ(PromptImprovement::total({{"a", 1}, {"b", {}, 0.02}, {"c", {}, 0.01}}, true), "1 credit ($0.03)");
}
