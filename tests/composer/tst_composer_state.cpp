#include "composer/composer_test.h"
#include "model/built_in_models.h"

namespace {

class State : public ComposerTest {
protected:
    static FalModel maker(const QString &id, MediaType output = MediaType::image)
    {
        FalModel model;
        model.id = id;
        model.name = id;
        model.output = output;
        model.hasPrompt = true;
        model.maxCount = 4;
        model.imageInput = {FalModel::ImageInput::Kind::list, QStringLiteral("image_urls"), false};
        return model;
    }
    static FalModel clipMaker(const QString &id, const QStringList &lengths)
    {
        FalModel model = maker(id, MediaType::video);
        model.settings = {{.field = QStringLiteral("duration"), .label = QStringLiteral("Duration"), .values = lengths}};
        return model;
    }
    static FalModel shaped(const QString &id, const QStringList &ratios)
    {
        FalModel model = maker(id);
        model.sizing = {FalModel::Sizing::Kind::aspect, QStringLiteral("aspect_ratio"), ratios};
        return model;
    }
    QStringList names() const
    {
        QStringList labels;
        for (const ReferenceBinding &reference : state.request().orderedReferences())
            labels.append(reference.label);
        return labels;
    }
};

TEST_F(State, KnowsWhetherItIsUntouched)
{
    EXPECT_TRUE(state.isUntouched());
    state.updateLiveDraft(QStringLiteral(" \n"));
    state.setMode(ComposerMode::command);
    state.setProjectID(QUuid::createUuid());
    EXPECT_TRUE(state.isUntouched());

    const std::function<void()> touches[] = {
        [&] { state.updateLiveDraft(QStringLiteral("a fox")); },
        [&] { state.chooseOnly(model(builtIn().fluxSchnell.id)); },
        [&] { state.selectModel(state.availableModels().first(), false); },
        [&] { attach({addItem()}); },
        [&] { state.edit([](GenerationRequest &request) { request.size = QStringLiteral("1024x1024"); }); },
        [&] { state.edit([](GenerationRequest &request) {
                  request.options = {{QStringLiteral("a"), QStringLiteral("b")}};
              }); },
        [&] { state.setSeedText(QStringLiteral("1")); },
    };
    for (const auto &touch : touches) {
        touch();
        EXPECT_FALSE(state.isUntouched());
        state.reset();
        EXPECT_TRUE(state.isUntouched());
    }
    EXPECT_TRUE(state.projectID() && state.mode() == ComposerMode::command);
}

TEST_F(State, RewritesGoWithTheirText)
{
    state.setText(QStringLiteral("a fox in the snow"));
    state.setImprovements({{.from = QStringLiteral("fox")}});
    state.updateLiveDraft(QStringLiteral("a fox"));
    EXPECT_EQ(state.improvements().size(), 1);
    state.updateLiveDraft({});
    EXPECT_TRUE(state.improvements().isEmpty());
}

TEST_F(State, TheRequestFollowsTheFirstChosenModelOfTheCatalog)
{
    addModel(maker(QStringLiteral("one")));
    addModel(maker(QStringLiteral("two")));
    state.chooseOnly(model(QStringLiteral("two")));
    state.selectModel(model(QStringLiteral("one")), true);
    EXPECT_EQ(state.request().model, QStringLiteral("one"));
    state.selectModel(model(QStringLiteral("one")), false);
    EXPECT_EQ(state.request().model, QStringLiteral("two"));

    services.catalog.remove(QStringLiteral("two")); // it was the only one
    EXPECT_EQ(state.selectedModels(), QSet{ComposerState::defaultModel()});
    state.selectModel(state.availableModels().first(), false);
    services.catalog.remove(QStringLiteral("one"));
    EXPECT_TRUE(state.selectedModels().isEmpty());
}

TEST_F(State, FindsAModelThatTakesAnImage)
{
    FalModel upscaler = maker(QStringLiteral("upscaler"));
    upscaler.hasPrompt = false;
    addModel(upscaler);
    addModel(maker(QStringLiteral("editor")));
    state.chooseOnly(model(upscaler.id));
    EXPECT_TRUE(state.useModel(false));
    EXPECT_EQ(state.request().model, QStringLiteral("editor"));
    EXPECT_FALSE(state.useModel(true)); // the catalog has none that makes clips
    addModel(maker(QStringLiteral("animator"), MediaType::video));
    EXPECT_TRUE(state.useModel(true));
    EXPECT_EQ(state.request().model, QStringLiteral("animator"));
}

TEST_F(State, FitsTheRequestToTheChosenModels)
{
    FalModel single = maker(QStringLiteral("single"));
    single.maxCount = 1;
    single.settings = {{.field = QStringLiteral("style"), .values = {QStringLiteral("ink")}}};
    for (const FalModel &model : {single, shaped(QStringLiteral("tall"), {QStringLiteral("1:1"), QStringLiteral("9:16")}),
             shaped(QStringLiteral("wide"), {QStringLiteral("3:4")}),
             clipMaker(QStringLiteral("short"), {QStringLiteral("5"), QStringLiteral("10")}),
             clipMaker(QStringLiteral("long"), {QStringLiteral("8s"), QStringLiteral("10")})})
        addModel(model);

    state.edit([](GenerationRequest &request) { request.count = 4; });
    state.chooseOnly(model(QStringLiteral("single")));
    EXPECT_EQ(state.request().count, 1);
    state.edit([](GenerationRequest &request) { request.options = {{QStringLiteral("style"), QStringLiteral("ink")}}; });
    state.selectModel(model(QStringLiteral("tall")), true);
    EXPECT_FALSE(state.request().options);
    EXPECT_EQ(state.request().size, QStringLiteral("1024x1024"));
    state.selectModel(model(QStringLiteral("wide")), true); // nothing suits both
    EXPECT_EQ(state.request().size, QStringLiteral("1024x1024"));

    state.chooseOnly(model(QStringLiteral("short")));
    state.selectModel(model(QStringLiteral("long")), true);
    state.edit([](GenerationRequest &request) {
        request.lengthByModel = {{QStringLiteral("short"), QStringLiteral("7")}, {QStringLiteral("long"), QStringLiteral("8s")}};
    });
    state.fitOutputSettings();
    EXPECT_EQ(state.request().lengthByModel, (QMap<QString, QString>{{QStringLiteral("long"), QStringLiteral("8s")}}));
    state.selectModel(model(QStringLiteral("short")), false);
    EXPECT_FALSE(state.request().lengthByModel);
}

TEST_F(State, GivesReferencesFreeNames)
{
    const QUuid castle = addItem(), fox = addItem(), logo = addItem();
    attach({castle, fox});
    EXPECT_EQ(names(), (QStringList{"Reference1", "Reference2"}));
    state.setText(QStringLiteral("put @reference1 behind @Reference2"));
    state.renameReference(castle, QStringLiteral(" Old Tower "), QStringLiteral("Location"));
    EXPECT_EQ(state.text(), QStringLiteral("put @OldTower behind @Reference2"));
    EXPECT_THROW(state.renameReference(fox, QStringLiteral("oldtower"), {}), PeloraError);
    EXPECT_EQ(names(), (QStringList{"Old Tower", "Reference2"}));
    attach({castle, fox, logo});
    EXPECT_EQ(names().last(), QStringLiteral("Reference1"));

    // A name is kept while the text may mention it.
    attach({fox});
    EXPECT_EQ(state.request().referenceBindings->size(), 3);
    state.setText({});
    state.synchronizeReferenceNames();
    EXPECT_EQ(state.request().referenceBindings->size(), 1);
}

TEST_F(State, CountsUnnamedReferencesAnewForANewPrompt)
{
    const QUuid a = addItem(), b = addItem(), c = addItem(), own = addItem();
    state.edit([&](GenerationRequest &request) {
        request.referenceIDs = {a, own, b, c};
        request.referenceBindings = {{a, "Reference3"}, {own, "Reference 2"}, {b, "Reference1"}, {c, "Reference4"}};
    });
    state.setText(QStringLiteral("@Reference3 meets @reference1 and @Reference2"));
    state.resetReferenceNamesForNewPrompt();
    EXPECT_EQ(names(), (QStringList{"Reference1", "Reference 2", "Reference3", "Reference4"}));
    EXPECT_EQ(state.text(), QStringLiteral("@Reference1 meets @Reference3 and @Reference2"));
}

TEST_F(State, MarksBelongToTheFirstReference)
{
    const QUuid first = addItem(), second = addItem();
    attach({first, second});
    state.setMarkup(
        {{.note = QStringLiteral("a hat")}, {.note = QStringLiteral(" ")}, {.note = QStringLiteral("red shoes")}}, first);
    EXPECT_EQ(state.text(), QStringLiteral("a hat. red shoes"));
    state.setMarkup({{.note = QStringLiteral("other")}}, first);
    EXPECT_EQ(state.text(), QStringLiteral("a hat. red shoes"));
    attach({second, first});
    EXPECT_FALSE(state.request().markup || state.markupAssetID());
}

TEST_F(State, TakesUpAnUnfinishedPrompt)
{
    const QUuid project = QUuid::createUuid(), kept = addItem(), gone = addItem();
    attach({gone, kept});
    state.setMarkup({{.note = QStringLiteral("a hat")}}, gone);
    state.edit([](GenerationRequest &request) { request.comparisonID = request.creditRequestID = QUuid::createUuid(); });
    state.setProjectID(project);
    state.setSeedText(QStringLiteral("7"));
    state.setImprovements({{.from = QStringLiteral("hat")}});
    SavedComposer form = state.saved();
    form.selectedModels.append(QStringLiteral("fal.ai:gone"));
    EXPECT_EQ(decodeJson<SavedComposer>(encodeJson(form)), form);

    ComposerState other(services.catalog);
    const auto usable = [&](const QUuid &id) { return id == kept; };
    ASSERT_TRUE(other.restore(form, usable, [](const QUuid &) { return false; }));
    EXPECT_EQ(other.text(), QStringLiteral("a hat"));
    EXPECT_EQ(other.request().referenceIDs, QList{kept});
    EXPECT_EQ(other.request().referenceBindings->size(), 1);
    EXPECT_FALSE(
        other.request().markup || other.markupAssetID() || other.request().comparisonID || other.request().creditRequestID);
    EXPECT_FALSE(other.projectID());
    EXPECT_EQ(other.seedText(), QStringLiteral("7"));
    EXPECT_EQ(other.improvements().size(), 1);
    EXPECT_EQ(other.selectedModels(), QSet{ComposerState::defaultModel()});

    form.request = "{";
    EXPECT_FALSE(other.restore(form, usable, usable));
    EXPECT_EQ(other.text(), QStringLiteral("a hat"));
}

TEST_F(State, OnlyNotesGoByThemselves)
{
    state.noteTime = std::chrono::milliseconds(1);
    state.report(QStringLiteral("Done."), false);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !state.message(); }));
    state.report(QStringLiteral("Done."), false);
    state.report(QStringLiteral("Done."), true);
    bool later = false;
    QTimer::singleShot(5, [&] { later = true; });
    EXPECT_TRUE(QTest::qWaitFor([&] { return later; }));
    EXPECT_TRUE(state.message() && state.isError());
}

} // namespace
