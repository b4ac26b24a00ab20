/*
 * Tests what a model picker lists, what it says of prices and limits, and what becomes of a
 * choice. The plain tests give tables to static functions, while the fixture's tests act on view
 * models and read the outcome from the rows, the chosen models, the catalog and the button's
 * title. A model that isn't in the catalog yet is marked at once, and the selection follows when
 * the provider's answers have brought it. To look in between, tests hold the answers back with a
 * semaphore and let them go later.
 */
#include "picker/model_picker_pricing.h"
#include "picker/model_picker_row.h"
#include "picker_test.h"

#include <QSemaphore>
#include <QSignalSpy>

#include <gtest/gtest.h>

using Step = QueueProvider::Step;

namespace {

const auto schnell = u"fal.ai:fal-ai/flux/schnell"_s;
const auto banana = u"fal.ai:fal-ai/nano-banana-2"_s;
const auto flux = u"fal.ai:blackforestlabs/flux-3/text-to-image"_s;
const auto wan = u"fal.ai:alibaba/wan-3.0/text-to-video"_s;

class ModelPicker : public PickerTest {
protected:
    ModelPickerItem row(const QString &id) const
    {
        for (const ModelPickerItem &row : rows()) {
            if (row.id == id)
                return row;
        }
        ADD_FAILURE() << qPrintable(id);
        return {};
    }
    QList<ModelPickerItem> rows() const
    {
        QList<ModelPickerItem> rows;
        for (int i = 0; i < picker.rows()->rowCount(); ++i)
            rows.append(picker.rows()->index(i, 0).data(Qt::UserRole).value<ModelPickerItem>());
        return rows;
    }
    // From here on the provider publishes nothing of its models.
    void goOffline()
    {
        provider.onAnswer([](Step, HttpAnswer &answer) { answer.cut = HttpAnswer::Cut::BeforeStatus; });
    }

    ModelPickerViewModel &picker = *controls.picker();
    ModelButtonViewModel &button = *controls.button();
};

FalModel saved(const QString &id, const QString &category, const QString &summary = {})
{
    // The name is what follows the first slash, so a/mine is called mine.
    return {.id = id, .name = id.section(u'/', 1), .category = category, .summary = summary, .hasPrompt = true};
}

} // namespace

TEST(ModelPickerRows, RecommendedFirstThenWhatTheUserAdded)
{
    const QString kind = u"image-to-image"_s;
    // Six listings make two rows. The second a/new yields to the first, and the upscaler, the
    // background remover and the camera tool get no row.
    const QList<FalListing> recommended{{"a/new", "New One", kind, "Its summary", "New"}, {"a/held", "Held", kind, "Listed", ""},
        {"a/new", "Again", kind, "", ""}, FalCatalog::upscaler(), FalCatalog::backgroundRemover(),
        {FalCatalog::cameraTool().id, "Camera", kind, "", "New"}};
    // Of these six, a/mine and a/bare get rows of their own: a/held is listed already, a/other is
    // of another kind, and the last two are tools.
    const QList<FalModel> added{saved("a/held", kind), saved("a/mine", kind, "My own"), saved("a/other", "text-to-image"),
        saved("a/bare", kind), saved(FalCatalog::cameraTool().id, kind), saved(FalCatalog::cutOutTools().last().id, kind)};
    // The listing is carried along where the model has yet to be added, as for a/new; a/held is
    // saved, so it has none but keeps the listing's words. The last text is the id, with the
    // user's summary below it if there is one.
    const QList<ModelPickerRow> expected{
        {"fal.ai:a/new", "New One", recommended[0], "Its summary", "New", false, "a/new"},
        {"fal.ai:a/held", "Held", std::nullopt, "Listed", "", false, "a/held"},
        {"fal.ai:a/mine", "mine", std::nullopt, "Saved model", "", true, "a/mine\nMy own"},
        {"fal.ai:a/bare", "bare", std::nullopt, "Saved model", "", true, "a/bare"},
    };
    EXPECT_EQ(ModelPickerRow::rows(kind, recommended, added), expected);
    EXPECT_EQ(expected[0].modelID(), u"a/new"_s);
}

TEST(ModelPickerRows, SayWhatAModelTakes)
{
    const QStringList five{"16:9", "9:16", "1:1", "4:3", "3:4"};
    // A maxCount of 4 goes unmentioned while 1 and 3 are told, 14 references are shown as 8, and
    // two ratios are named where five are counted.
    const std::pair<ModelOption, const char *> cases[] = {
        {{.maxCount = 4}, "Text only"},
        {{.maxCount = 1}, "Text only | 1 image per run"},
        {{.maxCount = 3}, "Text only | Up to 3 per run"},
        {{.supportsReferences = true, .maxCount = 4, .maxReferences = 1}, "Takes 1 image"},
        {{.supportsReferences = true, .maxCount = 4, .maxReferences = 1, .requiresReference = true}, "Needs 1 image"},
        {{.supportsReferences = true, .maxCount = 4, .maxReferences = 14, .requiresReference = true}, "Needs 1–8 images"},
        {{.supportsReferences = true, .maxCount = 4, .maxReferences = 8, .ratios = five}, "Takes up to 8 references | 5 ratios"},
        {{.supportsReferences = true,
             .mediaType = MediaType::video,
             .maxReferences = 1,
             .ratios = {{"16:9", "9:16"}},
             .needsPrompt = false,
             .supportsEndFrame = true},
            "Takes 1 image | Start and end frame | No prompt needed | Ratios 16:9, 9:16"},
    };
    for (const auto &[option, texts] : cases)
        EXPECT_EQ(ModelPickerRow::constraints(&option, "text-to-image").join(" | "), QString(texts));
    EXPECT_EQ(ModelPickerRow::constraints(nullptr, "text-to-video"), QStringList("Text only"));
    EXPECT_EQ(ModelPickerRow::constraints(nullptr, "image-to-video"), QStringList("Needs an image"));
}

TEST_F(ModelPicker, ChoosesOneOrComparesSomeOfOneKind)
{
    for (const char *id : {"a/edit", "b/edit"})
        addModel(saved(id, "image-to-image"));
    // Opening the picker starts to add recommended models; without answers the catalog stays as it
    // was set up here.
    goOffline();
    picker.setOpen(true);
    EXPECT_EQ(picker.category(), u"text-to-image"_s);
    EXPECT_EQ(picker.summary(), u"Using Nano Banana 2"_s);
    EXPECT_TRUE(row(banana).marked);
    picker.choose(schnell);
    EXPECT_EQ(models.selectedModels(), QSet{schnell});
    EXPECT_FALSE(row(banana).marked);

    // Comparing starts from the present choice, and from here a choice is added to it. The summary
    // follows an order of its own: schnell was chosen first but is named second.
    picker.setComparing(true);
    EXPECT_EQ(models.selectedModels(), QSet{schnell});
    picker.choose(banana);
    EXPECT_EQ(picker.summary(), u"Comparing Nano Banana 2, FLUX.1 Schnell"_s);
    EXPECT_EQ(button.title(), u"2 models"_s);

    picker.setCategory("image-to-image");
    picker.choose("fal.ai:b/edit");
    EXPECT_EQ(models.selectedModels(), QSet<QString>{"fal.ai:b/edit"}) << "models of two kinds can't be compared";
    // In a comparison, choosing a model again takes it out, even the last one.
    picker.choose("fal.ai:a/edit");
    picker.choose("fal.ai:b/edit");
    EXPECT_EQ(models.selectedModels(), QSet<QString>{"fal.ai:a/edit"});
    picker.choose("fal.ai:a/edit");
    EXPECT_EQ(picker.summary(), u"Using no model"_s);
    EXPECT_EQ(button.title(), u"Select Model"_s);

    // b/edit goes first so that a/edit, which stays in the end, can't owe that to having been
    // chosen first.
    picker.choose("fal.ai:b/edit");
    picker.choose("fal.ai:a/edit");
    picker.setOpen(false);
    picker.setOpen(true);
    EXPECT_TRUE(picker.isComparing());
    EXPECT_EQ(picker.category(), u"image-to-image"_s);
    picker.setComparing(false);
    EXPECT_EQ(models.selectedModels(), QSet<QString>{"fal.ai:a/edit"}) << "the first in the catalog's order";
}

TEST_F(ModelPicker, RemovesTheUsersModels)
{
    for (const char *id : {"a/one", "a/two", "a/three"})
        addModel(saved(id, "text-to-image"));
    goOffline();
    picker.setOpen(true);
    picker.setComparing(true);
    picker.choose("fal.ai:a/one");
    picker.choose("fal.ai:a/two");
    // Comparing began with banana, the default, still chosen; false takes it out, so that the
    // user's two models are left.
    models.selectModel({.model = services.catalog.model("fal-ai/nano-banana-2")->option()}, false);
    picker.remove("fal.ai:a/three");
    EXPECT_EQ(models.selectedModels(), QSet<QString>({"fal.ai:a/one", "fal.ai:a/two"}));
    picker.remove("fal.ai:a/two");
    EXPECT_EQ(models.selectedModels(), QSet<QString>{"fal.ai:a/one"});
    // The menu's first entry removes as remove() does. With the last chosen model gone from the
    // catalog the default steps in, whereas unchoosing the last one leaves none.
    picker.menu("fal.ai:a/one").first().choose();
    EXPECT_EQ(models.selectedModels(), QSet{banana});
    EXPECT_EQ(services.catalog.model("a/one"), std::nullopt);

    picker.remove(schnell);
    EXPECT_TRUE(services.catalog.model("fal-ai/flux/schnell"));
    EXPECT_TRUE(picker.menu(schnell).isEmpty());
}

TEST_F(ModelPicker, AddsTheRecommendedModelsOfTheShownKind)
{
    picker.setOpen(true);
    const QString grok = u"fal.ai:xai/grok-imagine-image/v2.0/text-to-image"_s;
    // Without its option a text model is just called Text only, so this constraint shows that the
    // model's details have come.
    runUntil([&] { return row(grok).constraints.contains("1 image per run"); });

    // None of the kind before comes any more, also when its answer is on the way.
    picker.setCategory("text-to-video");
    // Counted before events run again, so that what lies beyond this index came after the change
    // of kind. This relies on the catalog appending new models.
    const qsizetype before = services.catalog.models().size();
    runUntil([&] { return services.catalog.model("fal-ai/veo3.1").has_value(); });
    const QList<FalModel> added = services.catalog.models().mid(before);
    EXPECT_TRUE(std::ranges::all_of(added, [](const FalModel &each) { return each.category == u"text-to-video"; }));
    for (const ModelPickerItem &each : rows())
        EXPECT_FALSE(each.removable) << qPrintable(each.id);
    EXPECT_EQ(models.selectedModels(), QSet{banana});
}

TEST_F(ModelPicker, AddsAndChoosesARecommendedModel)
{
    QSemaphore answers; // else an answer may be there before the next line
    // Each answer takes a permit and waits while there is none. The hook refers to the local
    // semaphore, so it is replaced before the test ends.
    provider.onAnswer([&](Step, HttpAnswer &answer) {
        answers.acquire();
        answer = {.status = 500};
    });
    picker.setOpen(true);
    picker.choose(flux);
    EXPECT_TRUE(row(flux).adding);
    EXPECT_TRUE(row(flux).marked);
    EXPECT_FALSE(row(banana).marked);
    EXPECT_EQ(button.title(), u"FLUX 3"_s);
    EXPECT_TRUE(models.isWaiting());
    const QSignalSpy gaveUp(&models, &ChosenModels::gaveUp);
    answers.release(1000);
    runUntil([&] { return !row(flux).adding; });
    EXPECT_TRUE(row(flux).failed);
    EXPECT_FALSE(row(flux).note.isEmpty());
    EXPECT_EQ(gaveUp.count(), 1);
    // The failed choice is dropped and the model chosen before counts again.
    EXPECT_EQ(models.selectedModels(), QSet{banana});
    EXPECT_TRUE(row(banana).marked);
    EXPECT_EQ(button.title(), u"Nano Banana 2"_s);
    EXPECT_FALSE(models.isWaiting());

    // The second try ends after the picker has been closed.
    provider.onAnswer({});
    picker.choose(flux);
    EXPECT_FALSE(row(flux).failed);
    picker.setOpen(false);
    // The wait belongs to the chosen models and not to the open picker, so closing it loses
    // nothing.
    runUntil([&] { return models.selectedModels() == QSet{flux}; });

    // Whoever chooses another one meanwhile wants that.
    picker.setOpen(true);
    picker.setCategory("text-to-video");
    picker.setComparing(true);
    picker.choose(wan); // of another kind, so it is the only one
    picker.setComparing(false);
    EXPECT_EQ(models.wanted(), QSet{wan});
    picker.setCategory("text-to-image");
    // schnell is in the catalog, so it is chosen at once and the wish for wan is dropped, though
    // wan is still being added.
    picker.choose(schnell);
    EXPECT_FALSE(models.isWaiting());
    // Waits for wan to arrive; before that, the last check would hold without proving anything.
    runUntil([&] { return services.catalog.model("alibaba/wan-3.0/text-to-video").has_value(); });
    EXPECT_EQ(models.selectedModels(), QSet{schnell});
}

TEST_F(ModelPicker, ComparesModelsOnceAllOfThemAreThere)
{
    QSemaphore answers;
    provider.onAnswer([&](Step, HttpAnswer &) { answers.acquire(); });
    const QString ideogram = u"fal.ai:ideogram/v4.5"_s;
    picker.setOpen(true);
    picker.setComparing(true);
    // banana is chosen from the start, so choosing it here takes it out and three remain.
    for (const QString &id : {flux, ideogram, schnell, banana})
        picker.choose(id);
    EXPECT_EQ(picker.summary(), u"Comparing FLUX.1 Schnell, FLUX 3, Ideogram 4.5"_s);
    EXPECT_EQ(button.title(), u"3 models"_s);
    // The old selection stays in force until the whole comparison can be used.
    EXPECT_EQ(models.selectedModels(), QSet{banana});
    picker.choose(ideogram); // not that one after all
    answers.release(1000);
    runUntil([&] { return !models.isWaiting(); });
    provider.onAnswer({});
    EXPECT_EQ(models.selectedModels(), QSet({schnell, flux}));

    // What the user removes meanwhile isn't waited for.
    models.selectModel({.model = {.id = "a/coming"}}, true);
    // flux leaves the wanted models along with the catalog; giving up a/coming then ends the wait
    // with schnell alone.
    services.catalog.remove("blackforestlabs/flux-3/text-to-image");
    EXPECT_EQ(models.wanted(), QSet<QString>({schnell, "fal.ai:a/coming"}));
    models.giveUp("fal.ai:a/coming", {});
    EXPECT_EQ(models.selectedModels(), QSet{schnell});
}

TEST_F(ModelPicker, SaysWhyAModelCannotBeUsed)
{
    gateway.setPrice("fal-ai/flux/schnell", QJsonValue::Null);
    waited(payment.account().refresh());
    payment.billing().setPicked(Billing::credits);
    goOffline();
    picker.setOpen(true);
    EXPECT_EQ(row(schnell).price, u"Price unavailable"_s);
    QSemaphore answers;
    gateway.onAnswer([&](StandInGateway::Step, HttpAnswer &) { answers.acquire(); });
    button.setShown(true);
    EXPECT_EQ(row(schnell).price, u"Loading price…"_s);
    answers.release(1000);
    runUntil([&] { return row(schnell).price != u"Loading price…"; });
    gateway.onAnswer({});
    EXPECT_EQ(row(banana).price, u"4 credits"_s);
    EXPECT_EQ(row(schnell).price, u"Unavailable"_s);
    EXPECT_EQ(row(schnell).note, u"Needs your own fal.ai key; credits cannot pay for it yet"_s);
    picker.choose(schnell);
    EXPECT_EQ(models.selectedModels(), QSet{banana});

    picker.setPayer("ownKey");
    EXPECT_EQ(row(schnell).note, u"Fastest, cheapest drafts"_s);
    picker.setHasReferences(true);
    EXPECT_EQ(row(schnell).note, u"Text-only; remove references to use it"_s);
    EXPECT_FALSE(row(schnell).available);
    EXPECT_FALSE(row(flux).available) << "judged by its kind while it isn't in the catalog";
    models.chooseOnly({.model = services.catalog.model("fal-ai/flux/schnell")->option()});
    EXPECT_TRUE(row(schnell).available) << "it is chosen already";
}

TEST(ModelPickerPrices, NameWhatTheProviderBillsBy)
{
    // The prices below ten cents have three decimals, as 0.099 does, while 0.1 and 1.5 have two;
    // less than a tenth of a cent is given as a bound. The unit is found within longer words and
    // whatever its case, and a request, which is no such unit, gives no price.
    const std::tuple<double, const char *, const char *> cases[] = {
        {0.04, "Image", "$0.040 / image"},
        {0.1, "processed megapixels", "$0.10 / megapixel"},
        {0.099, "second", "$0.099 / second"},
        {1.5, "megapixels of the image", "$1.50 / megapixel"},
        {0.0002, "second", "< $0.001 / second"},
        {0.05, "request", ""},
    };
    for (const auto &[price, unit, text] : cases)
        EXPECT_EQ(ModelPickerPricing::listPrice({price, unit}).value_or(""), QString(text));
}

TEST_F(ModelPicker, OpensWithWhatIsKnownWhenPricesDontCome)
{
    provider.onAnswer([](Step, HttpAnswer &answer) {
        answer.cut = HttpAnswer::Cut::BeforeStatus;
        answer.silent = true;
    });
    ModelPickerPricing pricing(services.catalog, payment);
    // A patience of one millisecond makes the button open the picker before the silent provider
    // has sent a price.
    ModelButtonViewModel impatient(models, payment, pricing, picker, std::chrono::milliseconds(1));
    impatient.press();
    // A second press while it prepares neither opens the picker nor calls the opening off.
    impatient.press();
    EXPECT_EQ(impatient.title(), u"Loading prices…"_s);
    runUntil([&] { return picker.isOpen(); });
    EXPECT_EQ(impatient.title(), u"Nano Banana 2"_s);
    EXPECT_TRUE(pricing.busy());
    impatient.press();
    EXPECT_FALSE(picker.isOpen());

    // It doesn't open over a window that has gone elsewhere.
    impatient.setShown(true);
    // Hiding the button ends the preparation that this press began.
    impatient.press();
    impatient.setShown(false);
    EXPECT_FALSE(impatient.isPreparing());
}
