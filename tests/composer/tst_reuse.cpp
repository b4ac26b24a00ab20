/*
 * Checks what the composer holds after an item's settings are reused, or after an edit, a
 * reference, a variation or an animation is begun from an item. The fixture stores finished
 * generations; requests then arrive through the bus, the item menu or direct calls, and the tests
 * compare the resulting request, text, models, project and message. What can't come back, such as
 * deleted references or missing models, is left out with a message, and earlier content of the
 * composer must not leak into what is loaded. Sounds take another path: they open a sheet or go
 * out as a signal.
 */
#include "base/json.h"
#include "composer/composer_test.h"
#include "model/built_in_models.h"
#include "shell/app_bus.h"

namespace {

class Reuse : public ComposerTest {
protected:
    Reuse() { state.noteTime = std::chrono::hours(1); }

    // An item that this request has made; it may keep the request, or only the prompt.
    QUuid addResult(const GenerationRequest &request, bool keepsRequest = true)
    {
        // This is 16:9, so work begun with this item should choose 1536x864 in the tests below.
        const QUuid id = addItem(u"fox.png"_s, [](Asset &asset) { asset.width = 1920, asset.height = 1080; });
        store.requireLibrary().edit([&](Edit &edit) {
            GenerationJob job({}, request);
            job.status = u"completed"_s;
            Generation generation(id, job, request, nullptr, 1, {});
            // Without the recipe, the stored prompt is what remains to be reused.
            if (!keepsRequest)
                generation.recipeData = std::optional<QByteArray>();
            edit.insert(generation);
        });
        return id;
    }
    // Doesn't wait: callers expect the item to count as trashed on the next line.
    void trash(const QUuid &id) { services.curation.trash({id}); }
    std::string message() const { return state.message().value_or(QString()).toStdString(); }

    ReusedSettings &reused = composer.reusedSettings();
    WorkFromItem &work = composer.workFromItem();
    const QString fast = builtIn().fluxSchnell.id, usual = builtIn().nanoBanana2.id;
};

} // namespace

TEST_F(Reuse, SettingsComeBackAsTheyWere)
{
    const QUuid harbour = addItem(), project = addProject(u"Rome"_s);
    const GenerationRequest request{.provider = ProviderID::credits,
        .model = usual,
        .prompt = u"@Boat at dusk"_s,
        .size = u"1024x1280"_s,
        .count = 2,
        .seed = 7,
        .referenceIDs = {harbour},
        .referenceBindings = {{{.assetID = harbour, .label = u"Boat"_s}}},
        .creditRequestID = QUuid::createUuid(),
        .comparisonID = QUuid::createUuid(),
        .comparisonOrder = 1,
        .markup = {{{.x = 0.1, .y = 0.1, .width = 0.2, .height = 0.2, .note = u"red"_s}}},
        .confineToMarks = false};
    const QUuid result = addResult(request);
    store.requireLibrary().edit([&](Edit &edit) { edit.set(store.tables().assets.record(result), &Asset::projectID, project); });
    // These are set to something other than what the request holds, so a value left over from
    // before would show.
    state.setMode(ComposerMode::command);
    state.models().chooseOnly(model(fast));
    state.setText(u"only the tall ones"_s);
    state.setImprovements({{.from = u"tall"_s}});

    Q_EMIT services.bus.reuseAsked(result);
    // The comparison is with the recipe, not the request as sent, and with fal as the provider
    // although the item was made with credits.
    GenerationRequest expected = request.recipe();
    expected.provider = ProviderID::fal;
    EXPECT_EQ(encodeJson(state.request()), encodeJson(expected));
    EXPECT_EQ(state.mode(), ComposerMode::generation);
    EXPECT_EQ(state.models().selectedModels(), QSet{u"fal.ai:"_s + usual});
    EXPECT_EQ(state.text(), request.prompt);
    EXPECT_EQ(state.seedText(), u"7"_s);
    // The request holds just the boxes; the image they belong to is its first reference.
    EXPECT_EQ(state.markupAssetID(), harbour);
    EXPECT_EQ(state.projectID(), project);
    EXPECT_TRUE(state.improvements().isEmpty());
    EXPECT_EQ(message(), "Settings loaded from fox.png.");

    state.setText(u"changed"_s);
    Q_EMIT services.bus.reuseAsked(QUuid::createUuid());
    EXPECT_EQ(state.text(), u"changed"_s);
    Q_EMIT services.bus.reuseAsked(result);
    EXPECT_EQ(state.text(), request.prompt);
    // A prompt passed along takes the place of the stored one; the references still come from the
    // item.
    Q_EMIT services.bus.reuseAsked(result, u"@Boat at noon"_s);
    EXPECT_EQ(state.text(), u"@Boat at noon"_s);
    EXPECT_EQ(state.request().referenceIDs, request.referenceIDs);
}

TEST_F(Reuse, AnEditIsPreparedOnlyForAPictureThatIsThere)
{
    const QUuid fox = addItem(u"fox.png"_s), trashed = addItem(u"b.png"_s);
    trash(trashed);
    state.setText(u"mine"_s);
    for (const QUuid &id : {trashed, QUuid::createUuid()}) {
        Q_EMIT services.bus.editAsked(id, u"Less red"_s);
        EXPECT_EQ(state.text(), u"mine"_s);
    }
    state.setImprovements({{.from = u"my"_s}});
    Q_EMIT services.bus.editAsked(fox, u"Less red"_s);
    EXPECT_EQ(state.text(), u"Less red"_s);
    EXPECT_EQ(state.request().referenceIDs, QList{fox});
    EXPECT_TRUE(state.improvements().isEmpty());
}

TEST_F(Reuse, WhatHasGoneIsLeftOut)
{
    const QUuid kept = addItem(u"a.png"_s), trashed = addItem(u"b.png"_s);
    GenerationRequest request{.model = usual, .prompt = u"a fox"_s, .referenceIDs = {trashed, kept}};
    // The marks belong to the first reference, which goes to the Trash. They must go with it and
    // not pass to the kept one.
    request.markup = {{{.x = 0.1, .y = 0.1, .width = 0.2, .height = 0.2}}};
    trash(trashed);
    reused.load(request, u"the failed attempt"_s);
    EXPECT_EQ(state.request().referenceIDs, QList{kept});
    EXPECT_EQ(state.request().referenceBindings->size(), 1);
    EXPECT_FALSE(state.request().markup || state.markupAssetID());
    EXPECT_EQ(message(), "Settings loaded. 1 reference is no longer available and was left out.");

    // The same missing image twice counts twice: the message counts the entries of the list, three
    // here, not different images.
    request.referenceIDs = {trashed, trashed, QUuid::createUuid()};
    request.relationship = RelationshipType::editedFrom;
    reused.load(request, u"the failed attempt"_s);
    EXPECT_TRUE(state.request().referenceIDs.isEmpty());
    EXPECT_EQ(state.request().relationship, GenerationRequest().relationship) << "what comes next is no edit";
    EXPECT_EQ(message(), "Settings loaded. 3 references are no longer available and were left out.");

    state.setSeedText(u"5"_s);
    request = {.model = usual, .prompt = u"a fox"_s};
    // The origin is named in the message when nothing was left out; in the two loads above, the
    // count of lost references takes its place.
    reused.load(request, u"the failed attempt"_s);
    EXPECT_EQ(state.seedText(), QString());
    EXPECT_EQ(message(), "Settings loaded from the failed attempt.");
}

TEST_F(Reuse, OnlyThePromptWhereTheModelIsMissing)
{
    state.models().chooseOnly(model(fast));
    const GenerationRequest before = state.request();
    const auto expectPromptOnly = [&](const char *text, const char *said, bool error) {
        EXPECT_EQ(state.text(), QLatin1String(text));
        EXPECT_EQ(message(), said);
        EXPECT_EQ(state.isError(), error);
        EXPECT_EQ(state.request(), before);
        EXPECT_EQ(state.models().selectedModels(), QSet{u"fal.ai:"_s + fast});
    };
    reused.load({.model = u"old/one"_s, .prompt = u"a fox"_s}, QString());
    expectPromptOnly("a fox",
        "Prompt loaded. old/one is no longer in your model list; add it again from the model picker to reuse its settings.",
        true);
    // A provider that is no longer used isn't shown as an error, unlike a model that the user can
    // add again.
    reused.load({.provider = ProviderID::openAI, .model = u"old"_s, .prompt = u"a hare"_s}, QString());
    expectPromptOnly("a hare",
        "Prompt loaded. This image was made with an OpenAI key, which Pelora no longer uses; choose a model to generate with it.",
        false);
    const char *none = "Prompt loaded. Choose a model to generate with it.";
    reused.reuse(addResult({.prompt = u"an owl"_s}, false));
    expectPromptOnly("an owl", none, false);
    reused.reuse(addItem(u"imported.png"_s));
    // An imported item has no prompt, so the text becomes empty instead of keeping the owl.
    expectPromptOnly("", none, false);
}

TEST_F(Reuse, SoundsOpenWhereTheyAreMade)
{
    const auto makeAudio = [](Asset &asset) { asset.mediaType = u"audio"_s; };
    QList<GenerationRequest> loaded;
    QObject::connect(
        &services.bus, &AppBus::audioSettingsAsked, &state, [&](const GenerationRequest &request) { loaded.append(request); });
    ClipTool opened;
    // Both tools are registered for video and audio, as a sheet belongs to a tool and a media
    // type. The factory notes the tool it was given, which shows what was opened and for which
    // item.
    for (const auto kind : {ClipTool::addSound, ClipTool::soundTool}) {
        for (const MediaType type : {MediaType::video, MediaType::audio}) {
            services.sheets.add(kind, type, "", [&](const ClipTool &tool) {
                opened = tool;
                return std::make_unique<ToolSheet>(services.shell);
            });
        }
    }
    const QUuid clip = addItem(u"fox.mp4"_s, [](Asset &asset) { asset.mediaType = u"video"_s; });
    const QUuid sound = addItem(u"fox.wav"_s, makeAudio), project = addProject(u"Rome"_s);
    state.setText(u"a fox"_s);

    const QUuid music = addResult({.model = builtIn().music.id, .prompt = u"drums"_s});
    store.requireLibrary().edit([&](Edit &edit) {
        edit.set(store.tables().assets.record(music), &Asset::mediaType, u"audio"_s);
        edit.set(store.tables().assets.record(music), &Asset::projectID, std::optional(project));
    });
    // Music goes out over the bus with its request; the composer takes over the project and shows
    // the message, but its own text stays.
    reused.reuse(music);
    ASSERT_EQ(loaded.size(), 1);
    EXPECT_EQ(loaded.first().prompt, u"drums"_s);
    EXPECT_EQ(state.projectID(), project);
    EXPECT_EQ(message(), "Settings loaded from fox.png. Change anything, then Generate.");

    // A sound laid under a clip opens the sheet for that clip, and a sound tool's settings open
    // the tool on their reference. The prompt in the composer stays as it was.
    reused.load({.model = u"some/foley"_s, .prompt = u"steps"_s, .layUnder = clip}, QString());
    EXPECT_EQ(opened, (ClipTool{ClipTool::addSound, {clip}}));
    const QString tool = builtIn().cleanUp.id;
    reused.load({.model = tool, .referenceIDs = {sound}}, QString());
    EXPECT_EQ(opened, (ClipTool{ClipTool::soundTool, {sound}, tool}));
    EXPECT_EQ(state.text(), u"a fox"_s);

    // With the clip in the Trash there is nothing to lay the sound under, so the prompt goes to
    // the composer instead.
    trash(clip);
    reused.load({.model = u"some/foley"_s, .prompt = u"steps"_s, .layUnder = clip}, QString());
    EXPECT_EQ(state.text(), u"steps"_s);
}

TEST_F(Reuse, WorkBeginsWithAnItem)
{
    const QUuid fox = addResult({.prompt = u"a fox"_s}), other = addItem(u"other.png"_s);
    // Nothing in this test chooses a model, so it relies on this one being chosen from the start.
    const QString name = services.catalog.displayName(usual);
    attach({other});
    state.setText(u"@Reference1 in the snow"_s);
    const auto expect = [&](const QUuid &id, RelationshipType stored, const std::optional<QString> &role, const QString &text,
                            const QString &size, const QString &said) {
        const GenerationRequest &request = state.request();
        EXPECT_EQ(request.referenceIDs, QList{id});
        EXPECT_EQ(request.referenceBindings, (QList<ReferenceBinding>{{.assetID = id, .label = u"Reference1"_s, .role = role}}));
        EXPECT_EQ(request.relationship, stored);
        EXPECT_EQ(state.text(), text);
        EXPECT_EQ(request.size, size);
        EXPECT_EQ(state.message(), said);
    };
    using enum RelationshipType;
    // A square size first, to tell the step that leaves the size alone from those that match it to
    // the picture.
    state.edit([](GenerationRequest &request) { request.size = u"1024x1024"_s; });
    for (const Choice &choice : services.itemActions.menu({*store.tables().assets.record(fox), {fox}})) {
        if (choice.title == u"Use as Reference")
            choice.choose();
    }
    expect(fox, referenceFor, {}, {}, u"1024x1024"_s,
        u"Attached as a reference. Describe what to make with it, then press Generate."_s);
    // An edit is stored as referenceFor; what marks it as an edit is the role. The size follows
    // the picture: 1920x1080 and 1536x864 are both 16:9.
    work.compose(fox, editedFrom);
    expect(fox, referenceFor, u"Edit source"_s, {}, u"1536x864"_s,
        u"Describe the change, then press Generate. %1 will edit this image."_s.arg(name));
    work.compose(fox, variationOf);
    expect(fox, variationOf, {}, u"a fox"_s, u"1536x864"_s,
        u"Adjust the prompt if you like, then press Generate. %1 will use this image as a reference."_s.arg(name));
    work.compose(other, variationOf); // its size isn't known
    EXPECT_EQ(state.text(), u"Create a variation of the reference image"_s);
    EXPECT_EQ(state.request().size, u"1536x864"_s);
    // Once the image has been taken out, attaching it by hand starts afresh as a plain reference.
    attach({});
    attach({other});
    EXPECT_EQ(state.request().relationship, referenceFor) << "nobody has asked for a variation of this one";
    trash(fox);
    work.compose(fox, referenceFor);
    EXPECT_EQ(state.request().referenceIDs, QList{other});
}

TEST_F(Reuse, TheClosestShapeThatAllModelsMake)
{
    const auto chosen = [&](int width, int height) {
        Asset asset;
        asset.width = width;
        asset.height = height;
        work.matchShape(asset);
        return state.request().size.toStdString();
    };
    state.models().chooseOnly(model(fast));
    EXPECT_EQ(chosen(1920, 1080), "1536x864");
    // The picture's ratio is 1.2. 1408x1056 has 1.33, a factor of 1.11 away, while a square is a
    // factor of 1.2 away, so the wider shape wins.
    EXPECT_EQ(chosen(1200, 1000), "1408x1056");
    EXPECT_EQ(chosen(1080, 1350), "1024x1280");
    EXPECT_EQ(chosen(1000, 1000), "1024x1024");
    FalModel wide = builtIn().fluxSchnell;
    // This model makes two shapes, 9:16 and 16:9. With both models chosen the size must suit both,
    // so a square picture can no longer have a square.
    wide.id = u"somebody/wide"_s;
    wide.sizing = {FalModel::Sizing::Kind::aspect, u"aspect_ratio"_s, {"9:16", "16:9"}};
    addModel(wide);
    state.models().selectModel(model(wide.id), true);
    EXPECT_EQ(chosen(1000, 1000), "1536x864"); // both are as close
    // A width of zero gives no shape to match, so the size from the line above stays.
    EXPECT_EQ(chosen(0, 1000), "1536x864");
}

// The model comes from the provider's list, in the time that this takes.
TEST_F(Reuse, AnimatingFetchesAModelOnceAndKeepsWhatIsWritten)
{
    const QUuid fox = addResult({.prompt = u"a fox"_s});
    const FalListing first = FalCatalog::recommended(u"image-to-video"_s).first();
    QMutex underWay; // a quick answer could come before anything is written
    // Answers wait here for as long as the test holds the mutex, which keeps the fetch underway.
    provider.onAnswer([&](auto, HttpAnswer &) { const QMutexLocker waiting(&underWay); });
    const auto animate = [&](const std::function<void()> &meanwhile) {
        // Clears the old message, because the wait below ends as soon as there is one.
        state.dismissMessage();
        {
            const QMutexLocker fetching(&underWay);
            work.compose(fox, RelationshipType::imageToVideo);
            EXPECT_FALSE(state.message());
            meanwhile();
        }
        Studio::runUntil([&] { return state.message().has_value(); });
    };
    // Text written during the fetch wins: the model is added, but the item isn't attached.
    animate([&] { state.setText(u"a hare"_s); });
    EXPECT_EQ(message(), first.name.toStdString() + " was added to your models.");
    EXPECT_EQ(state.text(), u"a hare"_s);
    EXPECT_TRUE(state.request().referenceIDs.isEmpty());

    // Removed so that it has to be fetched again. Asking twice for the same item meanwhile must
    // still end in one attachment.
    services.catalog.remove(first.id);
    animate([&] { work.compose(fox, RelationshipType::imageToVideo); });
    EXPECT_EQ(message(), "Describe the motion, then press Generate. " + first.name.toStdString() + " will animate this image.");
    EXPECT_EQ(state.request().referenceIDs, QList{fox});
    EXPECT_EQ(state.request().relationship, RelationshipType::imageToVideo);
    // The handler refers to the mutex, which ends with this function, while the provider outlives
    // it.
    provider.onAnswer({});
}
