#include "app/own_key_test.h"
#include "jobs/job_record.h"
#include "model/built_in_models.h"
#include "store/clip_lookups.h"
#include "store/lookups.h"
#include "support/media_files.h"
#include "ui/announcer.h"

#include <QSignalSpy>

namespace {

// The provider keeps jobs running until a test lets them finish.
class Arrivals : public OwnKeyTest<> {
protected:
    Arrivals()
    {
        session.window()->resize(1360, 880);
        provider.hold(true);
        FalModel editor = builtIn().fluxSchnell;
        editor.id = "somebody/brush";
        editor.name = "Brush";
        editor.imageInput = {FalModel::ImageInput::Kind::list, "image_urls", true};
        services.catalog.add(editor);
    }

    QUuid enqueue(const GenerationRequest &request)
    {
        return session.root().jobs()->orders().enqueueRequests({request}, std::nullopt).first();
    }
    QUuid addPicture()
    {
        const QUuid id = addItem([](Asset &asset) {
            asset.width = 32;
            asset.height = 24;
        });
        makePicture(services.store.workspacePath() + u'/' + item(id).localFilePath, {.size = {32, 24}});
        return id;
    }
    QUuid workOn(const QUuid &id, RelationshipType relationship)
    {
        return enqueue({.model = "somebody/brush", .prompt = "Snow", .referenceIDs = {id}, .relationship = relationship});
    }
    void finish()
    {
        provider.hold(false);
        EXPECT_TRUE(soon([&] { return !services.store.isBusy(); }));
    }
    Rows<Asset> made(const QUuid &jobID) const
    {
        const Tables &tables = services.store.tables();
        return outputs(tables, *tables.jobs.record(jobID));
    }
    bool opens(const QUuid &assetID) const
    {
        return soon([&] { return state.mode() == WorkspaceMode{.kind = WorkspaceMode::asset, .id = assetID}; });
    }
    const std::optional<Arrival> &arrival() { return session.root().arrivals()->arrival(); }

    WorkspaceState &state = services.state;
};

} // namespace

TEST_F(Arrivals, TakeThePlaceOfTheJobThatWasWatched)
{
    const QUuid older = addItem();
    const QUuid id = enqueue({.prompt = "A fox", .count = 2});
    hand().click(u"FLUX.1 Schnell, output 2, generating"_s);
    hand().key(Qt::Key_Return);
    hand().item("Output 2");
    hand().item("Cancel Generation");
    hand().item("Generating with FLUX.1 Schnell");
    hand().key(Qt::Key_Right);
    hand().item("Output 2");

    finish();
    ASSERT_EQ(made(id).size(), 2);
    ASSERT_TRUE(opens(made(id)[1]->id));
    EXPECT_EQ(state.assetSequence(), (QList{older, made(id)[0]->id, made(id)[1]->id}));
    EXPECT_EQ(arrival()->figure, "");
    hand().item("3 of 3");
    EXPECT_TRUE(soon([&] { return !arrival() && runningAnimations(*session.window()).isEmpty(); }));
    hand().key(Qt::Key_Escape);
    hand().item("A fox");
}

TEST_F(Arrivals, LandOnTheItemThatIsShown)
{
    const QUuid source = addPicture();
    const QUuid last = addItem();
    state.openAsset(source, {source, last});
    const QUuid id = workOn(source, RelationshipType::upscaledFrom);
    hand().item("Upscaling with Brush");
    bool stoodBare = false;
    const AssetViewModel &shown = *session.root().asset();
    QObject::connect(&shown, &AssetViewModel::changed, [&] { stoodBare |= shown.item().id == source && !shown.isWorked(); });

    finish();
    const Asset &result = *made(id).first();
    ASSERT_TRUE(opens(result.id));
    EXPECT_EQ(state.assetSequence(), (QList{source, result.id, last}));
    hand().item("2×");
    EXPECT_FALSE(stoodBare) << "nothing told that the result was on its way";
    hand().item("32 × 24   →   64 × 48");
    hand().item("2 of 3");
}

TEST_F(Arrivals, LeaveWhoeverTypesInTheInspectorWithTheItem)
{
    const QUuid source = addPicture();
    state.openAsset(source, {source});
    const QUuid id = workOn(source, RelationshipType::editedFrom);
    hand().click("Add a note…");
    hand().type("For ");
    finish();
    const QUuid result = made(id).first()->id;
    ASSERT_TRUE(opens(result));
    hand().type("Anna");
    EXPECT_TRUE(soon([&] { return item(source).notes == "For Anna"; }));
    EXPECT_FALSE(item(result).notes);

    Inspector &inspector = *session.root().inspector();
    EXPECT_EQ(inspector.preview()->item().id, source);
    hand().key(Qt::Key_Tab);
    EXPECT_EQ(inspector.preview()->item().id, result);
}

TEST_F(Arrivals, LeaveWhoeverMarksTheItem)
{
    const QUuid source = addPicture();
    state.openAsset(source, {source});
    Marking &marking = *session.root().marking();
    const QList<MarkupBox> boxes{{.width = 0.5, .height = 0.5}};
    marking.begin(source);
    marking.setBoxes(source, boxes);
    workOn(source, RelationshipType::upscaledFrom);
    hand().item("Upscaling with Brush");
    finish();
    EXPECT_TRUE(vanishes("Upscaling with Brush"));
    EXPECT_TRUE(opens(source) && marking.markedItem() == source);
    EXPECT_EQ(marking.boxes(source), boxes);
}

TEST_F(Arrivals, LeaveWhoeverHasGoneElsewhere)
{
    const QUuid source = addPicture();
    const QUuid other = addItem();
    state.openAsset(source, {source, other});
    workOn(source, RelationshipType::editedFrom);
    hand().item("Editing with Brush");
    hand().key(Qt::Key_Right);
    ASSERT_TRUE(opens(other));
    finish();
    EXPECT_TRUE(opens(other));
    EXPECT_FALSE(arrival());

    // Whoever opens the item while a job works on it waits for that job.
    provider.refuse(QueueProvider::Step::Result, "Not this one");
    provider.hold(true);
    workOn(source, RelationshipType::editedFrom);
    state.openAsset(source, {source, other});
    hand().item("Editing with Brush");
    const QSignalSpy said(&services.announcer, &Announcer::said);
    finish();
    const QString told =
        "The edit did not finish: Provider error 422: Not this one. A request that fails before the model runs is "
        "not billed by fal.ai.";
    hand().item(told);
    EXPECT_EQ(said, (QList<QVariantList>{{told}}));
    EXPECT_TRUE(opens(source));
}

TEST_F(Arrivals, ThatWereOnlyKeptAreSavedFromThePromptBar)
{
    const QUuid source = addPicture();
    state.openAsset(source, {source});
    session.root().jobs()->steps().beforeSaving.push_back(
        [](JobRun, JobResult) -> QCoro::Task<JobResult> { throw PeloraError("The original is gone."); });
    const QUuid id = workOn(source, RelationshipType::editedFrom);
    hand().item("Editing with Brush");
    finish();
    const QString told = "The edit did not finish: The original is gone. It was charged; its result can be fetched without a new "
                         "purchase.";
    hand().item(told);
    hand().item("Save Result");
    hand().click("Save Raw Result");
    EXPECT_TRUE(vanishes(told));
    EXPECT_TRUE(opens(made(id).first()->id));
    EXPECT_FALSE(hand().shows("Save Raw Result"));
}

TEST_F(Arrivals, FailuresExplainThemselvesInTheJobsPlace)
{
    addItem();
    const QUuid id = enqueue({.prompt = "A fox"});
    const QQuickItem &card = hand().item("FLUX.1 Schnell, output 1, generating");
    QTest::mouseDClick(session.window(), Qt::LeftButton, {}, card.mapToScene({card.width() / 2, card.height() / 3}).toPoint());
    const QQuickItem &cancel = hand().item("Cancel Generation");
    // The second click isn't meant for the button that comes to stand there.
    QTest::mouseDClick(
        session.window(), Qt::LeftButton, {}, cancel.mapToScene({cancel.width() - 10, cancel.height() / 2}).toPoint());
    hand().item("Generation cancelled");
    EXPECT_EQ(services.store.tables().jobs.record(id)->status, JobStatus::cancelled);

    finish();
    provider.refuse(QueueProvider::Step::Submit, "Not this one");
    hand().click("Retry");
    hand().item("Generation did not finish");
    hand().item("Provider error 422: Not this one");
    hand().item("A request that fails before the model runs is not billed by fal.ai.");
    services.store.requireLibrary().edit([&](Edit &edit) { edit.remove(services.store.tables().jobs.record(id)); });
    hand().item("Generation unavailable");
    hand().click("Back to Gallery");
    EXPECT_TRUE(vanishes("Generation unavailable"));
}

TEST_F(Arrivals, ShowAClipOnceItHasItsSound)
{
    const QUuid clip = addItem([](Asset &asset) { asset.mediaType = rawText(MediaType::video); });
    state.openAsset(clip, {clip});
    Library &library = services.store.requireLibrary();
    const GenerationRequest request{.model = builtIn().clipSound.id, .referenceIDs = {clip}, .layUnder = clip};
    const QUuid job = library.edit([&](Edit &edit) {
        const GenerationJob *job = edit.insert(GenerationJob(std::nullopt, request));
        setStatus(edit, job, JobStatus::generating, {});
        return job->id;
    });
    const auto insert = [&](Edit &edit, MediaType type) {
        return edit.insert(Asset(std::nullopt, type, u"Inbox/made"_s, {}, {}))->id;
    };
    const QUuid sound = library.edit([&](Edit &edit) {
        const QUuid id = insert(edit, MediaType::audio);
        Generation generation;
        generation.id = QUuid::createUuid();
        generation.assetID = id;
        generation.jobID = job;
        edit.insert(generation);
        setStatus(edit, services.store.tables().jobs.record(job), JobStatus::completed, {});
        return id;
    });
    EXPECT_TRUE(opens(clip));
    const QUuid made = library.edit([&](Edit &edit) {
        const QUuid id = insert(edit, MediaType::video);
        edit.insert(AssetRelationship(sound, id, RelationshipType::soundFrom));
        return id;
    });
    EXPECT_TRUE(opens(made));
    EXPECT_EQ(state.autoplayID(), made);
}

TEST_F(Arrivals, LeaveTheKeyboardToWhoTypes)
{
    const QUuid id = addPicture();
    const auto goesOn = [&](const QString &field, const std::function<void()> &open) {
        provider.hold(true);
        open();
        const QUuid job = workOn(id, RelationshipType::editedFrom);
        hand().click(field);
        hand().type("a");
        const QQuickItem *typedIn = session.window()->activeFocusItem();
        finish();
        EXPECT_EQ(made(job).size(), 1);
        hand().settles();
        hand().type("b");
        EXPECT_EQ(session.window()->activeFocusItem(), typedIn) << field.toStdString();
        EXPECT_EQ(typedIn->property("text"), u"ab"_s) << field.toStdString();
    };
    goesOn("Search media", [] {});
    goesOn("Describe the image or edit you want to create…", [&] { state.openAsset(id, {id}); });
    goesOn("Add a note…", [&] { state.openAsset(id, {id}); });
}
