/*
 * Exercises the composer's state directly: its text, chosen models, generation request,
 * references, marks and messages. Most tests change one of these and check how the others follow,
 * for example how the request adapts to the chosen models or how renaming a reference rewrites the
 * text. Small factories build catalog models that differ only in what a test needs. The saved form
 * is also restored into a second state that shares the same catalog.
 */
#include "composer/composer_test.h"
#include "model/built_in_models.h"

namespace {

class State : public ComposerTest {
protected:
    // The base for the other factories: a model that takes a prompt and a list of images and makes
    // up to four results.
    static FalModel maker(const QString &id, MediaType output = MediaType::image)
    {
        FalModel model;
        model.id = id;
        model.name = id;
        model.output = output;
        model.hasPrompt = true;
        model.maxCount = 4;
        model.imageInput = {FalModel::ImageInput::Kind::list, u"image_urls"_s, false};
        return model;
    }
    static FalModel clipMaker(const QString &id, const QStringList &lengths)
    {
        FalModel model = maker(id, MediaType::video);
        model.settings = {{.field = u"duration"_s, .label = u"Duration"_s, .values = lengths}};
        return model;
    }
    static FalModel shaped(const QString &id, const QStringList &ratios)
    {
        FalModel model = maker(id);
        model.sizing = {FalModel::Sizing::Kind::aspect, u"aspect_ratio"_s, ratios};
        return model;
    }
    // Labels in the order of the references, leaving out bindings of pictures that are no longer
    // attached.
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
    // White space, the mode and the project don't count as work on a prompt.
    state.updateLiveDraft(u" \n"_s);
    state.setMode(ComposerMode::command);
    state.setProjectID(QUuid::createUuid());
    EXPECT_TRUE(state.isUntouched());

    // Each of these alone must count as a touch. The loop resets after each, so none can hide
    // behind the one before.
    const std::function<void()> touches[] = {
        [&] { state.updateLiveDraft(u"a fox"_s); },
        [&] { state.models().chooseOnly(model(builtIn().fluxSchnell.id)); },
        [&] { state.models().chooseOnly({.model = {.id = u"coming"_s}}); },
        [&] { state.models().selectModel(state.models().chosenModels().first(), false); },
        [&] { attach({addItem()}); },
        [&] { state.edit([](GenerationRequest &request) { request.size = u"1024x1024"_s; }); },
        [&] { state.edit([](GenerationRequest &request) {
                  request.options = {{u"a"_s, u"b"_s}};
              }); },
        [&] { state.setSeedText(u"1"_s); },
    };
    for (const auto &touch : touches) {
        touch();
        EXPECT_FALSE(state.isUntouched());
        state.reset();
        EXPECT_TRUE(state.isUntouched());
    }
    // A reset clears the prompt but keeps the project and the mode, which were set before the
    // loop.
    EXPECT_TRUE(state.projectID() && state.mode() == ComposerMode::command);
}

TEST_F(State, RewritesGoWithTheirText)
{
    state.setText(u"a fox in the snow"_s);
    state.setImprovements({{.from = u"fox"_s}});
    // Editing keeps the rewrites; only an emptied text drops them.
    state.updateLiveDraft(u"a fox"_s);
    EXPECT_EQ(state.improvements().size(), 1);
    state.updateLiveDraft({});
    EXPECT_TRUE(state.improvements().isEmpty());
}

TEST_F(State, TheRequestFollowsTheFirstChosenModelOfTheCatalog)
{
    addModel(maker(u"one"_s));
    addModel(maker(u"two"_s));
    state.models().chooseOnly(model(u"two"_s));
    state.models().selectModel(model(u"one"_s), true);
    // “two” was chosen first, but “one” comes first in the catalog, and that order decides.
    EXPECT_EQ(state.request().model, u"one"_s);
    state.models().selectModel(model(u"one"_s), false);
    EXPECT_EQ(state.request().model, u"two"_s);

    services.catalog.remove(u"two"_s); // it was the only one
    EXPECT_EQ(state.models().selectedModels(), QSet{ChosenModels::defaultModel()});
    // Choosing nothing is allowed. The default steps in when a chosen model vanishes, so removing
    // “one”, which isn't chosen, must not bring it back.
    state.models().selectModel(state.models().chosenModels().first(), false);
    services.catalog.remove(u"one"_s);
    EXPECT_TRUE(state.models().selectedModels().isEmpty());
}

TEST_F(State, FindsAModelThatTakesAnImage)
{
    FalModel upscaler = maker(u"upscaler"_s);
    upscaler.hasPrompt = false;
    addModel(upscaler);
    const FalModel cutOut = maker(FalCatalog::describedCutOut().id);
    addModel(cutOut);
    // Neither model will do, though both take images: the upscaler has no prompt, and the cut-out
    // model is passed over. The choice stays as it was.
    EXPECT_FALSE(state.models().useModel(false));
    EXPECT_EQ(state.request().model, builtIn().nanoBanana2.id);
    state.models().chooseOnly(model(cutOut.id)); // as "Reuse Settings" does
    EXPECT_FALSE(state.models().useModel(false));
    // False means that no fitting model was found, not that the choice is kept: the request is on
    // the default instead of the cut-out.
    EXPECT_EQ(state.request().model, builtIn().nanoBanana2.id);
    addModel(maker(u"editor"_s));
    state.models().chooseOnly(model(upscaler.id));
    EXPECT_TRUE(state.models().useModel(false));
    EXPECT_EQ(state.request().model, u"editor"_s);
    EXPECT_FALSE(state.models().useModel(true)); // the catalog has none that makes clips
    addModel(maker(u"animator"_s, MediaType::video));
    EXPECT_TRUE(state.models().useModel(true));
    EXPECT_EQ(state.request().model, u"animator"_s);

    state.models().chooseOnly({.model = {.id = u"coming"_s}}); // it isn't in the catalog yet
    EXPECT_TRUE(state.models().useModel(true));
    // Its arrival in the catalog must not undo the choice made in the meantime.
    addModel(maker(u"coming"_s));
    EXPECT_EQ(state.request().model, u"animator"_s);
}

TEST_F(State, FitsTheRequestToTheChosenModels)
{
    FalModel single = maker(u"single"_s);
    single.maxCount = 1;
    single.settings = {{.field = u"style"_s, .values = {u"ink"_s}}};
    for (const FalModel &model : {single, shaped(u"tall"_s, {u"1:1"_s, u"9:16"_s}), shaped(u"wide"_s, {u"3:4"_s}),
             clipMaker(u"short"_s, {u"5"_s, u"10"_s}), clipMaker(u"long"_s, {u"8s"_s, u"10"_s})})
        addModel(model);

    state.edit([](GenerationRequest &request) { request.count = 4; });
    state.models().chooseOnly(model(u"single"_s));
    // Four is more than this model can make at once, so the count is cut to its maximum of one.
    EXPECT_EQ(state.request().count, 1);
    state.edit([](GenerationRequest &request) { request.options = {{u"style"_s, u"ink"_s}}; });
    state.models().selectModel(model(u"tall"_s), true);
    // Only “single” has a style, so the option can't hold for both models and is dropped.
    EXPECT_FALSE(state.request().options);
    // The second model offers 1:1 and 9:16, and the square size is its 1:1.
    EXPECT_EQ(state.request().size, u"1024x1024"_s);
    state.models().selectModel(model(u"wide"_s), true); // nothing suits both
    EXPECT_EQ(state.request().size, u"1024x1024"_s);

    state.models().chooseOnly(model(u"short"_s));
    state.models().selectModel(model(u"long"_s), true);
    state.edit([](GenerationRequest &request) { request.lengthByModel = {{u"short"_s, u"7"_s}, {u"long"_s, u"8s"_s}}; });
    state.fitOutputSettings();
    // “7” isn't among the lengths 5 and 10 of “short”, so its entry goes; “8s” is one that “long”
    // offers and stays.
    EXPECT_EQ(state.request().lengthByModel, (QMap<QString, QString>{{u"long"_s, u"8s"_s}}));
    state.models().selectModel(model(u"short"_s), false);
    // Lengths per model are kept only while several models are chosen; with “long” alone the whole
    // map goes.
    EXPECT_FALSE(state.request().lengthByModel);
}

TEST_F(State, GivesReferencesFreeNames)
{
    const QUuid castle = addItem(), fox = addItem(), logo = addItem();
    attach({castle, fox});
    EXPECT_EQ(names(), (QStringList{"Reference1", "Reference2"}));
    state.setText(u"put @reference1 behind @Reference2"_s);
    state.renameReference(castle, u" Old Tower "_s, u"Location"_s);
    // The mention was found despite its small r. The label loses its outer spaces, and the mention
    // its inner one as well.
    EXPECT_EQ(state.text(), u"put @OldTower behind @Reference2"_s);
    // Names that differ only in case and spaces would give the same mention, so this is refused,
    // and the labels stay as they were.
    EXPECT_THROW(state.renameReference(fox, u"oldtower"_s, {}), PeloraError);
    EXPECT_EQ(names(), (QStringList{"Old Tower", "Reference2"}));
    attach({castle, fox, logo});
    // Renaming the castle freed “Reference1”, and a new picture takes the first free number.
    EXPECT_EQ(names().last(), u"Reference1"_s);

    // A name is kept while the text may mention it.
    attach({fox});
    EXPECT_EQ(state.request().referenceBindings->size(), 3);
    state.setText({});
    state.synchronizeReferenceNames();
    // With the text empty no mention can depend on the old names, so of three bindings only that
    // of the attached fox is left.
    EXPECT_EQ(state.request().referenceBindings->size(), 1);
}

TEST_F(State, MarksBelongToTheFirstReference)
{
    const QUuid first = addItem(), second = addItem();
    attach({first, second});
    state.setMarkup({{.note = u"a hat"_s}, {.note = u" "_s}, {.note = u"red shoes"_s}}, first);
    // The notes become the prompt because the text was empty. They are joined by full stops, and
    // the blank one is skipped.
    EXPECT_EQ(state.text(), u"a hat. red shoes"_s);
    state.setMarkup({{.note = u"other"_s}}, first);
    // Text that is already there is never replaced by later notes.
    EXPECT_EQ(state.text(), u"a hat. red shoes"_s);
    state.edit([](GenerationRequest &request) { request.confineToMarks = false; });
    // The first reference is the same, so adding a third leaves the setting for the marks alone.
    attach({first, second, addItem()});
    EXPECT_EQ(state.request().confineToMarks, false);
    // The same pictures in another order: the marks were drawn on the one that is no longer first,
    // so they and their setting go.
    attach({second, first});
    EXPECT_FALSE(state.request().markup || state.markupAssetID() || state.request().confineToMarks);
}

TEST_F(State, TakesUpAnUnfinishedPrompt)
{
    const QUuid project = QUuid::createUuid(), kept = addItem(), gone = addItem();
    attach({gone, kept});
    state.setMarkup({{.note = u"a hat"_s}}, gone);
    state.edit([](GenerationRequest &request) { request.comparisonID = request.creditRequestID = QUuid::createUuid(); });
    state.setProjectID(project);
    state.setSeedText(u"7"_s);
    state.setImprovements({{.from = u"hat"_s}});
    SavedComposer form = state.saved();
    // A model that the catalog doesn't have, as when it was removed after the prompt was saved.
    form.selectedModels.append(u"fal.ai:gone"_s);
    EXPECT_EQ(decodeJson<SavedComposer>(encodeJson(form)), form);

    ComposerState other(services.catalog);
    const auto usable = [&](const QUuid &id) { return id == kept; };
    // The two callbacks say which pictures can still be used and whether the project still exists;
    // here only one picture passes and the project doesn't.
    ASSERT_TRUE(other.restore(form, usable, [](const QUuid &) { return false; }));
    EXPECT_EQ(other.text(), u"a hat"_s);
    EXPECT_EQ(other.request().referenceIDs, QList{kept});
    EXPECT_EQ(other.request().referenceBindings->size(), 1);
    // The marks go with the picture they were drawn on. The two ids belong to an earlier
    // submission and aren't taken up again.
    EXPECT_FALSE(
        other.request().markup || other.markupAssetID() || other.request().comparisonID || other.request().creditRequestID);
    EXPECT_FALSE(other.projectID());
    EXPECT_EQ(other.seedText(), u"7"_s);
    EXPECT_EQ(other.improvements().size(), 1);
    EXPECT_EQ(other.models().selectedModels(), QSet{ChosenModels::defaultModel()});

    form.request = "{";
    // A form whose request can't be read is refused as a whole and leaves the state from the first
    // restore in place.
    EXPECT_FALSE(other.restore(form, usable, usable));
    EXPECT_EQ(other.text(), u"a hat"_s);
}

TEST_F(State, OnlyNotesGoByThemselves)
{
    state.noteTime = std::chrono::milliseconds(1);
    state.report(u"Done."_s);
    EXPECT_TRUE(soon([&] { return !state.message(); }));
    state.report(u"Done."_s);
    // The same words as the note before it, so the note's timer can't tell them apart by text and
    // must still leave the error standing.
    state.reportError(u"Done."_s);
    bool later = false;
    // Five milliseconds outlast the note's one, so its timer is due before the last check.
    QTimer::singleShot(5, [&] { later = true; });
    EXPECT_TRUE(soon([&] { return later; }));
    EXPECT_TRUE(state.message() && state.isError());
}

} // namespace
