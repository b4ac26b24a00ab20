#include "jobs_test.h"
#include "model/built_in_models.h"
#include "providers/comparison_models.h"
#include "store/lookups.h"
#include "support/full_disk.h"
#include "support/locked_keyring.h"
#include "support/press_interval.h"
#include "workspace/schema_migration.h"

#include <QSemaphore>

#include <atomic>
#include <filesystem>

using Step = QueueProvider::Step;

namespace {

class Generations : public JobsTest {
protected:
    Generations()
    {
        FalModel model = builtIn().fluxSchnell;
        model.id = editor;
        model.imageInput = {FalModel::ImageInput::Kind::list, "image_urls", true};
        studio.services.catalog.add(model);
    }

    const QString editor = "somebody/edit"; // a model that takes images

    Rows<Asset> made(const QUuid &id) const { return outputs(store.tables(), job(id)); }
    const Folder &workspace() const { return store.library()->workspace(); }
    QStringList kept() const { return workspace().names(".pelora/recovery"); }

    QUuid addProject()
    {
        Project project("Forest", WorkspaceFiles{workspace()}.createProjectFolder("Forest"));
        return store.library()->edit([&](Edit &edit) { return edit.insert(project)->id; });
    }

    // What syncs the folder with another computer puts the library from there in the place of the open one.
    void makeLibraryElsewhere()
    {
        open("Elsewhere");
        addProject();
        open();
        QThreadPool::globalInstance()->waitForDone(); // a worker closes it
    }
    void replaceLibrary()
    {
        const QString own = folder.filePath("Pelora/" + libraryFile), other = folder.filePath("Elsewhere/" + libraryFile);
        std::filesystem::rename(other.toStdString(), own.toStdString());
    }

    // The downloads of these numbers, counted from 0, are no media.
    void spoilDownloads(const QSet<int> &numbers)
    {
        provider.onAnswer([numbers, count = std::make_shared<std::atomic<int>>()](Step step, HttpAnswer &answer) {
            if (step == Step::Download && numbers.contains((*count)++))
                answer = {.body = "<html>Please sign in to this network</html>"};
        });
    }

    void signIn(const QString &email)
    {
        waited(studio.payment.signIn().start(email));
        waited(studio.payment.signIn().complete(gateway.mailedLink()));
    }

    // A credits job that the gateway has taken, but whose answer never came.
    QUuid runWithoutAnswer()
    {
        payWith(Billing::credits);
        gateway.onAnswer([](StandInGateway::Step step, HttpAnswer &answer) {
            if (step == StandInGateway::Step::Submit)
                answer.cut = HttpAnswer::Cut::BeforeStatus;
        });
        const QUuid id = run();
        gateway.onAnswer({});
        EXPECT_EQ(job(id).remoteState(), RemoteState::sending);
        return id;
    }

    // A credits job that was cancelled while its model ran.
    QUuid cancelWhileRunning()
    {
        payWith(Billing::credits);
        gateway.holdAt("running");
        const QUuid id = enqueue();
        runUntilItSays(id, "Generating with Pelora Credits");
        cancel(id);
        EXPECT_EQ(
            job(id).detail, "Cancelled here. The model had already started; its credits are held until it stops or finishes.");
        EXPECT_EQ(charge(id).kind, JobCharge::possible);
        return id;
    }
};

} // namespace

TEST_F(Generations, ArriveWithAllTheirRecordsInOneEdit)
{
    const QUuid source = made(run()).first()->id;
    const QUuid project = addProject();
    GenerationRequest edit{.model = editor, .prompt = "Make @Fox sleep", .count = 2, .referenceIDs = {source}};
    edit.referenceBindings = {{{source, "Fox", "Edit source"}}};
    payWith(Billing::credits);
    QList<LibraryTables> arrivals;
    QObject::connect(&store, &LibraryStore::changed, &queue, [&](const Changes &changes) {
        if (changes.tables() != LibraryTable::jobs)
            arrivals.append(changes.tables());
    });
    QList<QUuid> announced;
    studio.jobs.steps().afterSaving = {[&](JobRun, QList<QUuid> assetIDs) -> QCoro::Task<> {
        announced = assetIDs;
        co_return;
    }};

    const QUuid id = run(edit, project);

    ASSERT_EQ(job(id).status, "completed") << job(id).errorMessage->toStdString();
    EXPECT_TRUE(job(id).finishedAt);
    EXPECT_EQ(arrivals, QList{LibraryTables(63)});
    EXPECT_TRUE(gateway.operations().first().input["prompt"].toString().startsWith("Make reference image 1 (Fox) sleep"));
    ASSERT_EQ(made(id).size(), 2);
    EXPECT_EQ(announced, QList({made(id)[0]->id, made(id)[1]->id}));
    const Asset &asset = *made(id).first();
    const Tables &tables = store.tables();
    EXPECT_TRUE(asset.localFilePath.startsWith(tables.projects.record(project)->rootFolder + "/generated/Make"));
    EXPECT_EQ(asset.checksum, sha256(workspace().absolute(asset.localFilePath)));
    EXPECT_TRUE(asset.width > 0 && workspace().isFile(*asset.thumbnailFilePath));
    EXPECT_EQ(tables.projects.record(project)->coverAssetID, asset.id);
    const Generation &generation = *tables.generationIndex.first(asset.id);
    EXPECT_EQ(generation.costDisplay(true), "4 credits ($0.04)");
    EXPECT_EQ(GenerationRequest::fromRecipe(store.library()->read(&generation, &Generation::recipeData)), request(id).recipe());
    EXPECT_EQ(references(tables, generation).first()->assetID, source);
    EXPECT_EQ(tables.parentEdges.first(asset.id)->relationshipType, "editedFrom");
    EXPECT_TRUE(kept().isEmpty() && store.extraCharges().entries.isEmpty() && notices.isEmpty());
    EXPECT_TRUE(store.library()->history().undo().empty());

    retry(id);
    EXPECT_EQ(failures, QStringList("This job already saved outputs. Create a new generation to run it again."));
}

TEST_F(Generations, AreHeardWhenTheyEnd)
{
    QString said;
    QObject::connect(&studio.services.announcer, &Announcer::said, &studio.jobs, [&](const QString &text) { said += text; });
    const QString model = studio.services.catalog.displayName(request(run()).model);
    EXPECT_EQ(std::exchange(said, {}), model + " has finished: “A fox”");
    runWithoutSaving();
    EXPECT_EQ(std::exchange(said, {}),
        model + " has failed: “A fox”. No. It was charged; its result can be fetched without a new purchase.");
}

TEST_F(Generations, ArriveInTheOrderOfTheirCards)
{
    const QUuid id = run({.prompt = "A fox", .count = 4});
    ASSERT_EQ(made(id).size(), 4);
    for (const Asset *asset : made(id))
        EXPECT_EQ(asset->createdAt, made(id).first()->createdAt);
    // Of one moment, the one that was added last counts as the newest.
    EXPECT_EQ(store.tables().assets.rows(), made(id));
}

TEST_F(Generations, AreRefusedAllTogether)
{
    const GenerationRequest good{.prompt = "A fox"};
    const QUuid trashed = made(run()).first()->id;
    studio.services.curation.trash({trashed});
    const GenerationRequest stale{.model = editor, .prompt = "Again", .referenceIDs = {trashed}};
    const QList<ComparisonModel> models = allComparisonModels(studio.services.catalog);

    EXPECT_EQ(refusal([&] { orders.enqueueRequests({good, {}}, {}); }), "Enter a prompt first.");
    EXPECT_EQ(refusal([&] { orders.enqueueRequests({good, stale}, {}); }), "A reference image is no longer available.");
    EXPECT_EQ(refusal([&] { orders.checkReady(stale, true); }), "");
    EXPECT_EQ(refusal([&] { enqueue(good, QUuid::createUuid()); }), "Workspace or project unavailable.");
    EXPECT_EQ(refusal([&] {
        orders.enqueueComparison(good, {models[0], models[0]}, {});
    }),
        "Choose at least two different models.");
    EXPECT_EQ(refusal([&] { orders.enqueueComparison({.count = 3}, models.first(3), {}); }),
        "A contact sheet can contain up to 8 outputs. Reduce the models or outputs per model.");
    waited(studio.payment.secrets().save("fal.ai", ""));
    EXPECT_TRUE(refusal([&] { enqueue(good); }).starts_with("Add your fal.ai key"));
    EXPECT_EQ(store.tables().jobs.rows().size(), 1);
    EXPECT_TRUE(store.tables().contactSheets.rows().isEmpty());
}

TEST_F(Generations, OfMarkedPicturesAreOrderedSoThatTheyCanBeLaidBack)
{
    const QUuid picture = made(run()).first()->id;
    const auto setSize = [&](qint64 width, qint64 height) {
        store.library()->edit([&](Edit &edit) {
            const Asset *asset = store.tables().assets.record(picture);
            edit.set(asset, &Asset::width, width);
            edit.set(asset, &Asset::height, height);
        });
    };
    GenerationRequest marked{.model = editor, .size = "1536x1024", .referenceIDs = {picture}};
    marked.markup = {{0.5, 0.5, 0.1, 0.2, " A moon. "}};
    setSize(3000, 2000);
    const GenerationRequest whole = request(enqueue(marked));
    EXPECT_EQ(whole.prompt, "A moon");
    EXPECT_FALSE(whole.markupPiece);
    studio.runUntilIdle();

    setSize(2100, 900);
    const GenerationRequest piece = request(enqueue(marked));
    EXPECT_EQ(piece.markupPiece, (MarkupPiece{899, 284, 512, 512, "1024x1024"}));
    EXPECT_EQ(piece.size, marked.size);
    studio.runUntilIdle();
    EXPECT_EQ(provider.jobs().last().input["image_size"], (QJsonObject{{"width", 1024}, {"height", 1024}}));

    marked.markup->append({0, 0, 1, 0.1});
    EXPECT_TRUE(refusal([&] { orders.checkReady(marked); }).ends_with("turn off “Change only the marked areas”."));
    marked.confineToMarks = false;
    orders.checkReady(marked);

    FalModel clips = *studio.services.catalog.model(editor);
    clips.id = marked.model = "somebody/clips";
    clips.output = MediaType::video;
    studio.services.catalog.add(clips);
    const GenerationRequest clip = request(enqueue(marked));
    EXPECT_EQ(clip.prompt, "A moon");
    EXPECT_FALSE(clip.markup);
}

// People move folders to a larger disk, and leave a link.
TEST_F(Generations, AreNotBoughtWhereTheirResultsCouldNotBeSaved)
{
    provider.onAnswer([](Step, HttpAnswer &answer) { answer = {.status = 500}; });
    const QUuid failed = run();
    provider.onAnswer({});
    const qsizetype sent = provider.jobs().size();
    const auto replaceByLink = [&](const QString &name) {
        workspace().move("Inbox/" + name, ".pelora/" + name);
        QFile::link(folder.path(), store.workspacePath() + "/Inbox/" + name);
    };
    replaceByLink("generated");
    const QString answer =
        "The result couldn’t be saved: “Inbox/generated” isn’t a folder inside this workspace. Nothing was sent.";
    EXPECT_EQ(refusal([&] { enqueue(); }), answer.toStdString());
    retryAndAgree(failed);
    EXPECT_EQ(job(failed).errorMessage, answer);
    EXPECT_EQ(provider.jobs().size(), sent);

    workspace().remove("Inbox/generated");
    replaceByLink("thumbnails");
    const Asset *asset = made(run()).first();
    EXPECT_TRUE(workspace().isFile(asset->localFilePath));
    EXPECT_FALSE(asset->thumbnailFilePath);
}

TEST_F(Generations, OfAComparisonGetTheirSheetAndAnIDEach)
{
    payWith(Billing::credits);
    QStringList used;
    QObject::connect(&store, &LibraryStore::used, &queue, [&](const QString &event) { used.append(event); });
    const QList<ComparisonModel> models = allComparisonModels(studio.services.catalog).first(2);
    const QUuid comparison = orders.enqueueComparison({.prompt = " A\nfox", .quality = "high"}, models, {});
    studio.runUntilIdle();

    const ContactSheet &sheet = *store.tables().contactSheets.rows().first();
    EXPECT_EQ(sheet.title, "A fox");
    EXPECT_EQ(listed(store.tables(), sheet).size(), 2);
    const GenerationRequest second = request(comparisonJobs(store.tables(), comparison).last()->id);
    EXPECT_EQ(std::tuple(second.model, second.quality), std::tuple(models[1].model.id, "default"));
    EXPECT_EQ(gateway.charges(), 2);
    EXPECT_EQ(used.filter("job.").size(), 2);
}

TEST_F(Generations, RunTwoAtATimeOldestFirstAndKeepTheUserInTheWorkspace)
{
    studio.services.state.openAsset(made(run()).first()->id, {});
    provider.hold(true);
    const QList<QUuid> ids = orders.enqueueRequests(QList<GenerationRequest>(4, {.prompt = "A fox"}), {});
    const auto statuses = [&] {
        QStringList all;
        for (const QUuid &id : ids)
            all.append(job(id).status);
        return all.join(' ').toStdString();
    };
    EXPECT_EQ(studio.services.state.mode().kind, WorkspaceMode::gallery);
    runUntilItSays(ids[0], "Generating…");
    EXPECT_EQ(statuses(), "generating generating queued queued");
    EXPECT_TRUE(failureOf(store.openWorkspace(folder.filePath("Other"))).startsWith("Wait for exports"));

    queue.cancel(ids[0]);
    queue.cancel(ids[3]);
    EXPECT_EQ(statuses(), "cancelled generating generating cancelled");
    waited(queue.retry(ids[0]));
    EXPECT_EQ(failures, QStringList("This job is still stopping. Retry in a moment."));
    Studio::runUntil([&] { return job(ids[0]).remoteState() == RemoteState::ended; });
    provider.hold(false);
    studio.runUntilIdle();
    EXPECT_EQ(statuses(), "cancelled completed completed cancelled");
    EXPECT_EQ(charge(ids[3]).sentence, "Nothing was charged for it.");
}

// Whoever shows a job turns to another one as soon as it has ended.
TEST_F(Generations, AreCancelledAlsoByTheIDOfTheirView)
{
    provider.hold(true);
    const QUuid older = enqueue(), newer = enqueue();
    Studio::runUntil([&] { return provider.jobs().size() == 2; });
    const QObject view;
    QUuid shown = newer;
    QObject::connect(&store, &LibraryStore::changed, &view, [&] { shown = older; });
    queue.cancel(shown);
    EXPECT_EQ(shown, older);
    provider.hold(false);
    studio.runUntilIdle();
    EXPECT_EQ(job(older).status, "completed");
    EXPECT_EQ(job(newer).status, "cancelled");
}

TEST_F(Generations, OfAToolGoToTheProjectOfTheirItem)
{
    const QUuid project = addProject();
    const QUuid source = made(run({.prompt = "A fox"}, project)).first()->id;
    waited(orders.runTool({.id = editor}, source, RelationshipType::upscaledFrom, " @as typed "));
    studio.runUntilIdle();
    EXPECT_EQ(provider.jobs().last().input["prompt"], "@as typed");
    EXPECT_EQ(store.tables().assets.record(store.tables().childEdges.first(source)->childAssetID)->projectID, project);

    waited(orders.runTool({.id = editor}, QUuid::createUuid(), RelationshipType::upscaledFrom));
    EXPECT_EQ(failures.size(), 1);
}

TEST_F(Generations, OfAToolAreOrderedOnceAndOnlyForThePriceThatWasSeen)
{
    const QUuid source = made(run()).first()->id;
    const FalListing &tool = FalCatalog::upscaler();
    QSemaphore asked, answer;
    provider.onAnswer([&](Step step, HttpAnswer &) {
        if (step == Step::Document) {
            asked.release();
            answer.acquire();
        }
    });
    // Its description has to be read first.
    const auto orderAndWait = [&](int times) {
        for (int i = 0; i < times; ++i)
            orders.runTool(tool, source, RelationshipType::upscaledFrom);
        Studio::runUntil([&] { return asked.tryAcquire(); });
    };

    orderAndWait(1);
    payWith(Billing::credits);
    answer.release();
    Studio::runUntil([&] { return !failures.isEmpty(); });
    EXPECT_EQ(failures, QStringList("Who pays has changed. Look at the new price, then generate again."));
    EXPECT_EQ(store.tables().jobs.rows().size(), 1);

    studio.services.catalog.remove(tool.id);
    orderAndWait(3);
    answer.release(3);
    Studio::runUntil([&] { return store.tables().jobs.rows().size() > 1; });
    studio.runUntilIdle();
    EXPECT_EQ(gateway.charges(), 1);
    EXPECT_EQ(store.tables().childEdges.of(source).size(), 1);
    waited(orders.runTool(tool, source, RelationshipType::upscaledFrom));
    studio.runUntilIdle();
    EXPECT_EQ(gateway.charges(), 2) << "another order is another one";

    gateway.setPrice(tool.id, QJsonValue()); // credits can't pay for it
    waited(orders.runTool(tool, source, RelationshipType::upscaledFrom));
    studio.runUntilIdle();
    EXPECT_EQ(store.tables().jobs.rows().first()->errorMessage, "Credits cannot pay for this model yet.");
    EXPECT_EQ(gateway.charges(), 2);
    EXPECT_EQ(provider.jobs().size(), 1);
    EXPECT_EQ(failures.size(), 1);
}

// It may not have reached the settings before the application ended.
TEST_F(Generations, OfAToolReadItsDescriptionAgainIfThatIsLost)
{
    const QUuid source = made(run()).first()->id;
    provider.onAnswer([](Step step, HttpAnswer &answer) { answer.status = step == Step::Upload ? 503 : answer.status; });
    waited(orders.runTool(FalCatalog::upscaler(), source, RelationshipType::upscaledFrom));
    studio.runUntilIdle();
    provider.onAnswer({});
    studio.services.catalog.remove(FalCatalog::upscaler().id);
    const QUuid id = store.tables().jobs.rows().first()->id;
    EXPECT_EQ(job(id).status, "failed");
    retry(id);
    EXPECT_EQ(made(id).size(), 1) << job(id).errorMessage.value_or(QString()).toStdString();
}

TEST_F(Generations, WhoseProjectIsGoneArriveInTheInbox)
{
    const QUuid project = addProject();
    const QUuid id = enqueue({.prompt = "A fox"}, project);
    store.library()->edit([&](Edit &edit) { edit.remove(store.tables().projects.record(project)); });
    studio.runUntilIdle();
    EXPECT_FALSE(made(id).first()->projectID);
    EXPECT_TRUE(made(id).first()->localFilePath.startsWith("Inbox/generated/"));
}

TEST_F(Generations, PassTheStepsOfOtherFeatures)
{
    JobSteps &steps = studio.jobs.steps();
    steps.beforeSending = {[](JobRun, JobInput input) -> QCoro::Task<JobInput> {
        input.request.prompt += " in snow";
        co_return input;
    }};
    const QUuid raw = runWithoutSaving();
    EXPECT_EQ(provider.jobs().first().input["prompt"], "A fox in snow");
    const std::vector<std::function<QCoro::Task<JobResult>(JobRun, JobResult)>> work{
        [](JobRun, JobResult result) -> QCoro::Task<JobResult> {
            result.outputs.first().media.stem = "Worked";
            co_return result;
        }};
    steps.beforeSaving = work;
    EXPECT_EQ(made(run()).first()->filename(), "Worked-001.png");

    const QUuid worked = runWithoutSaving();
    steps.beforeSaving = work;
    saveRaw(raw);
    EXPECT_EQ(made(raw).first()->filename(), "A-fox-001.png");
    // Whoever couldn't save it raw, and then chooses Save Result, gets what that says.
    JobRecord{store.library(), worked}.set(&GenerationJob::saveOriginal, true);
    retry(worked);
    EXPECT_EQ(made(worked).first()->filename(), "Worked-002.png");
}

// What comes after saving may take long, and the application may end before: the next opening makes up for it, once.
TEST_F(Generations, AreFollowedUpOnceAlsoAfterTheNextStart)
{
    auto &steps = studio.jobs.steps().afterSaving;
    steps = {[](JobRun, QList<QUuid>) -> QCoro::Task<> {
        throw Lifetime::Gone();
        co_return;
    }};
    const QUuid id = run(), trashed = run();
    EXPECT_TRUE(queue.hasRecoverableResult(id));
    JobRecord{store.library(), trashed}.setStatus(JobStatus::cancelled, {}); // like one that was paid despite a cancel
    QList<QUuid> followed;
    steps = {[&](JobRun run, QList<QUuid> assetIDs) -> QCoro::Task<> {
        EXPECT_EQ(run.request, request(id));
        followed += assetIDs;
        co_return;
    }};
    for (int start = 0; start < 2; ++start) {
        open("Other");
        open();
        Studio::runUntil([&] { return kept().isEmpty() && store.extraCharges().entries.isEmpty(); });
        studio.runUntilIdle();
        EXPECT_EQ(followed, QList({made(id).first()->id}));
    }
}

TEST_F(Generations, ThatEndedForGoodAreRetriedAsNewRequestsPaidAsChosenNow)
{
    provider.refuse(Step::Result, "Too long");
    const QUuid id = run();
    EXPECT_TRUE(job(id).errorMessage->contains("Too long"));
    EXPECT_EQ(charge(id).kind, JobCharge::possible);

    payWith(Billing::credits);
    gateway.endAs("failed", "No model");
    retry(id);
    EXPECT_EQ(job(id).errorMessage, "No model");
    const char *note = "No credits were taken, but an earlier try may have been charged to your fal.ai key.";
    EXPECT_EQ(charge(id).note, note);
    JobRecord{store.library(), id}.set(
        &GenerationJob::remoteHandleData, std::optional(QByteArray("ended"))); // as earlier versions have stored it
    EXPECT_EQ(charge(id).note, note);

    queue.dismiss(id);
    EXPECT_EQ(std::tuple(job(id).status, job(id).detail), std::tuple("cancelled", "Dismissed"));
    gateway.endAs("complete");
    retry(id);
    EXPECT_EQ(job(id).status, "completed");
    EXPECT_FALSE(job(id).errorMessage);
    EXPECT_EQ(std::tuple(provider.jobs().size(), gateway.operations().size(), gateway.charges()), std::tuple(1, 2, 1));
}

// The server has carried out the request each time.
TEST_F(Generations, ThatAreTakenAndRefusedAllTheSameArePaidOnce)
{
    payWith(Billing::credits);
    for (const int status : {302, 401, 429}) {
        gateway.onAnswer([status](StandInGateway::Step step, HttpAnswer &answer) {
            if (step == StandInGateway::Step::Submit)
                answer = {.status = status};
        });
        const QUuid id = run();
        EXPECT_EQ(job(id).status, "failed") << status;
        gateway.onAnswer({});
        const int charged = gateway.charges();
        retry(id);
        EXPECT_EQ(made(id).size(), 1) << status;
        EXPECT_EQ(gateway.charges(), charged + 1);
    }
    EXPECT_EQ(gateway.operations().size(), 3);

    payWith(Billing::ownKey);
    const QJsonArray objections{QJsonObject{{"msg", "Too long"}}};
    for (const auto &[answer, isUnclear] : {std::pair(HttpAnswer{.status = 408}, true), {HttpAnswer{.status = 409}, true},
             {QueueProvider::error(499, "Client closed the request"), true}, {QueueProvider::error(409, objections), false},
             {QueueProvider::error(429, "Slow down"), false}}) {
        provider.onAnswer([answer = answer](Step step, HttpAnswer &sent) {
            if (step == Step::Submit)
                sent = answer;
        });
        const QUuid id = run();
        provider.onAnswer({});
        EXPECT_EQ(job(id).errorMessage->contains("may charge you for it"), isUnclear) << answer.status;
        isUnclear ? retryAndAgree(id) : retry(id);
        EXPECT_EQ(made(id).size(), 1) << answer.status;
    }
}

// The account that was signed in before may have been charged, too.
TEST_F(Generations, WhoseCreditsMayBeSpentAreBoughtWithAnotherAccountOnlyIfTheUserAgrees)
{
    const QString first = u"you@example.com"_s, second = u"else@example.com"_s;

    const QUuid id = runWithoutAnswer();
    gateway.onAnswer([](StandInGateway::Step step, HttpAnswer &answer) {
        if (step == StandInGateway::Step::Account)
            answer.cut = HttpAnswer::Cut::BeforeStatus;
    });
    signIn(second);
    gateway.setAccount(second, 1000 * StandInGateway::credit);
    waited(queue.retry(id));
    EXPECT_TRUE(failures.last().startsWith("Pelora couldn’t find out which account is signed in."))
        << failures.last().toStdString();
    gateway.onAnswer({});
    retry(id);
    EXPECT_EQ(gateway.operations().size(), 1);
    EXPECT_TRUE(studio.services.alerts.question().message.contains("another Pelora account"));
    studio.services.alerts.answer(0);
    signIn(first); // with another token
    retry(id);
    EXPECT_EQ(made(id).size(), 1);
    EXPECT_EQ(gateway.charges(), 1);

    const QUuid again = runWithoutAnswer();
    signIn(second);
    gateway.setAccount(second, 0);
    retry(again);
    EXPECT_TRUE(studio.agree());
    studio.runUntilIdle();
    EXPECT_EQ(job(again).errorMessage, "Insufficient Pelora Credits.");
    EXPECT_EQ(charge(again).kind, JobCharge::possible) << "by the first account";
    gateway.setAccount(second, 1000 * StandInGateway::credit);
    retry(again);
    EXPECT_EQ(gateway.operations().size(), 2);
    EXPECT_TRUE(studio.agree());
    studio.runUntilIdle();
    EXPECT_EQ(made(again).size(), 1);
}

TEST_F(Generations, ThatWaitForTheirRetryAreNotPaidByAnotherAccountMeanwhile)
{
    const QUuid id = runWithoutAnswer();
    payWith(Billing::ownKey);
    provider.hold(true);
    enqueue();
    enqueue();
    waited(queue.retry(id));
    EXPECT_EQ(job(id).status, "queued");
    signIn("else@example.com");
    provider.hold(false);
    provider.finishAll();
    studio.runUntilIdle();
    EXPECT_EQ(job(id).errorMessage, "You have signed in to another Pelora account since.");
    EXPECT_EQ(job(id).remoteState(), RemoteState::sending);
}

TEST_F(Generations, OfSoundsArePaidWithCreditsWhateverPayWithSays)
{
    gateway.endAs("failed", "No model");
    const QUuid id = run({.provider = ProviderID::credits, .model = builtIn().stableEffect.id, .prompt = "Rain"});
    retry(id);
    EXPECT_EQ(job(id).errorMessage, "No model");
    EXPECT_EQ(std::tuple(provider.jobs().size(), gateway.operations().size()), std::tuple(0, 2));
}

TEST_F(Generations, OfUncertainCreditsKeepTheirPayerAndIDThroughDismiss)
{
    payWith(Billing::credits);
    gateway.endAs("uncertain");
    const QUuid id = run();
    const GenerationRequest sent = request(id);
    EXPECT_EQ(charge(id).note, "It may have been charged; its result can be fetched without a new purchase.");
    queue.dismiss(id);
    payWith(Billing::ownKey);
    retry(id, true);
    EXPECT_EQ(job(id).status, "failed");

    gateway.settle(*job(id).providerRequestID, "complete");
    retry(id);
    EXPECT_EQ(job(id).status, "completed");
    EXPECT_EQ(request(id), sent);
    EXPECT_EQ(std::tuple(provider.jobs().size(), gateway.operations().size()), std::tuple(0, 1));
}

TEST_F(Generations, KeepWhatWasPaidAndNeedNoKeyToSaveIt)
{
    const QUuid id = runWithoutSaving();
    EXPECT_EQ(charge(id).kind, JobCharge::paid);
    EXPECT_EQ(store.extraCharges().find(id)->title, "Paid result awaiting local save");
    EXPECT_TRUE(queue.failureDetails(id).contains("State: failed, result saved locally"));
    waited(studio.payment.secrets().save("fal.ai", ""));
    retry(id);
    EXPECT_EQ(job(id).status, "completed");
    EXPECT_TRUE(kept().isEmpty() && store.extraCharges().entries.isEmpty());
}

TEST_F(Generations, OfferToSaveWhatIsKeptUntilItIsSaved)
{
    const QUuid id = runWithoutSaving();
    Studio::runUntil([&] { return offer(id) == JobOffer::save; });
    queue.dismiss(id);
    EXPECT_EQ(offer(id), JobOffer::save);
    open("Other");
    open();
    EXPECT_EQ(offer(id), JobOffer::save) << "it was read while the workspace opened";
    QStringList titles;
    for (const Choice &choice : studio.jobs.choices(id))
        titles.append(choice.title);
    EXPECT_EQ(titles, (QStringList{"Save Result", "Save Raw Result"}));
    studio.jobs.choices(id).last().choose();
    EXPECT_EQ(offer(id), JobOffer::none);
    studio.runUntilIdle();
    EXPECT_EQ(made(id).size(), 1);
    EXPECT_EQ(offer(id), JobOffer::none);

    provider.refuse(Step::Submit, "Too long");
    EXPECT_EQ(offer(run()), JobOffer::retry);
}

TEST_F(Generations, WithADamagedManifestUseItsCopyAndThenTheRemoteJob)
{
    std::atomic<int> downloads = 0;
    provider.onAnswer([&](Step step, HttpAnswer &) { downloads += step == Step::Download; });
    for (const bool copy : {true, false}) {
        const QUuid id = runWithoutSaving();
        const QString manifest = ".pelora/recovery/" + uuidText(id) + "/results.json";
        workspace().write(manifest + ".previous", copy ? workspace().read(manifest) : "[]");
        workspace().write(manifest, "[{");
        downloads = 0;
        retry(id);
        EXPECT_EQ(made(id).size(), 1);
        EXPECT_EQ(downloads, copy ? 0 : 1);
        EXPECT_EQ(kept().filter(".damaged").size(), copy ? 0 : 1);
    }
    EXPECT_EQ(provider.jobs().size(), 2);
}

TEST_F(Generations, DownloadWhatIsNoMediaOnceMoreAndThenSetItAside)
{
    const GenerationRequest two{.prompt = "A fox", .count = 2};
    spoilDownloads({0, 3});
    const QUuid mended = run(two);
    EXPECT_EQ(made(mended).size(), 2);
    EXPECT_TRUE(notices.isEmpty() && kept().isEmpty());

    spoilDownloads({1, 3});
    const QUuid half = run(two);
    ASSERT_EQ(made(half).size(), 1);
    EXPECT_TRUE(notices.value(0).startsWith("One output was not readable"));
    EXPECT_EQ(kept().size(), 1);
    const auto cost = [&](const QUuid &id) { return *store.tables().jobGenerations.first(id)->estimatedCost; };
    EXPECT_DOUBLE_EQ(cost(half), 2 * cost(mended));

    spoilDownloads({0, 1});
    const QUuid none = run();
    EXPECT_EQ(job(none).status, "failed");
    EXPECT_EQ(charge(none).kind, JobCharge::paid);
    retry(none);
    EXPECT_EQ(made(none).size(), 1);
    EXPECT_EQ(provider.jobs().size(), 3);
}

TEST_F(Generations, AreSavedWithoutTheOnesThatAreNoLongerToBeHad)
{
    const GenerationRequest two{.prompt = "A fox", .count = 2};
    for (const Billing payer : {Billing::ownKey, Billing::credits}) {
        payWith(payer);
        std::atomic<int> downloads = 0;
        provider.onAnswer([&](Step step, HttpAnswer &answer) {
            if (step == Step::Download && downloads++ < 2)
                answer = {.status = 404};
        });
        gateway.onAnswer([&](StandInGateway::Step step, HttpAnswer &answer) {
            if (step == StandInGateway::Step::Download && downloads++ < 2)
                answer = {.status = 404};
        });
        const QUuid id = run(two);
        ASSERT_EQ(made(id).size(), 1) << job(id).errorMessage.value_or(QString()).toStdString();
        EXPECT_EQ(notices.takeLast(), "One output was no longer to be had from the provider. The rest was saved.");
        const Generation &generation = *store.tables().jobGenerations.first(id);
        EXPECT_DOUBLE_EQ(*generation.estimatedCost, payer == Billing::ownKey ? 2 * QueueProvider::price : 0.08);
        EXPECT_TRUE(kept().isEmpty());
    }
}

TEST_F(Generations, SayWhenThePictureWasBlocked)
{
    provider.onAnswer([](Step step, HttpAnswer &answer) {
        if (step != Step::Result)
            return;
        auto reply = decodeJson<QJsonObject>(answer.body);
        reply["has_nsfw_concepts"] = QJsonArray{true};
        answer.body = jsonText(reply);
    });
    EXPECT_EQ(made(run()).size(), 1);
    EXPECT_TRUE(notices.value(0).contains("safety check"));
}

TEST_F(Generations, WhosePaidResultHasExpiredKeepItsCharge)
{
    provider.onAnswer([](Step step, HttpAnswer &answer) { answer.status = step == Step::Download ? 404 : answer.status; });
    const QUuid id = run();
    EXPECT_EQ(job(id).errorMessage, "fal.ai no longer has this result.");
    EXPECT_EQ(charge(id).note, "It was charged, but its result is no longer to be had. Retry is a new purchase.");
    provider.onAnswer([](Step, HttpAnswer &) {});
    retryAndAgree(id);
    EXPECT_EQ(made(id).size(), 1);
    ASSERT_EQ(store.extraCharges().entries.size(), 1);
    EXPECT_EQ(store.extraCharges().entries.first().title, "Paid result that was not received");
}

TEST_F(Generations, CountAsSpentOnceTheirModelHasFinished)
{
    run(); // now the price is known
    provider.onAnswer([](Step step, HttpAnswer &answer) {
        if (step == Step::Result || step == Step::Prices)
            answer = {.status = 503};
    });
    const QUuid id = run({.prompt = "A fox", .count = 2}), broken = run();
    for (const QUuid &each : {id, broken})
        queue.dismiss(each);
    ASSERT_TRUE(store.extraCharges().find(id));
    EXPECT_EQ(store.extraCharges().find(id)->usd, 2 * QueueProvider::price);

    provider.onAnswer([](Step step, HttpAnswer &answer) {
        if (step == Step::Result)
            answer = QueueProvider::error(500, "The model crashed");
    });
    retry(broken);
    EXPECT_FALSE(store.extraCharges().find(broken));
    EXPECT_EQ(charge(broken).kind, JobCharge::possible);
    provider.onAnswer({});
    retry(id);
    EXPECT_EQ(made(id).size(), 2);
    EXPECT_TRUE(store.extraCharges().entries.isEmpty());
}

TEST_F(Generations, EndOnAFullDiskAndGoOnWithTheHandleThatItCouldNotTake)
{
    std::optional<FullDisk> full;
    provider.onAnswer([&](Step step, HttpAnswer &) {
        if (step == Step::Submit)
            full.emplace();
    });
    const QUuid id = run();
    provider.onAnswer([](Step, HttpAnswer &) {});
    full.reset();
    EXPECT_EQ(job(id).status, "failed");
    retry(id);
    EXPECT_EQ(made(id).size(), 1);
    EXPECT_EQ(provider.jobs().size(), 1);
    EXPECT_FALSE(store.hasUnsavedMetadata());
}

TEST_F(Generations, CancelledWhileBeingSentWaitForTheHandleAndStopThat)
{
    QSemaphore arrived, answer;
    provider.onAnswer([&](Step step, HttpAnswer &) {
        if (step == Step::Submit) {
            arrived.release();
            answer.acquire();
        }
    });
    const QUuid id = enqueue();
    Studio::runUntil([&] { return arrived.available() > 0; });
    queue.cancel(id);
    answer.release(2);
    studio.runUntilIdle();
    EXPECT_EQ(job(id).detail, "Cancellation requested from provider");
    EXPECT_TRUE(provider.jobs().first().cancelled);
    retry(id);
    EXPECT_EQ(job(id).status, "completed");
    EXPECT_EQ(provider.spent(), QueueProvider::price);
}

TEST_F(Generations, WhoseSubmitWasUnclearStayInDoubtUntilAnotherIsAccepted)
{
    provider.onAnswer([](Step, HttpAnswer &answer) { answer.cut = HttpAnswer::Cut::BeforeStatus; });
    const QUuid id = run();
    EXPECT_TRUE(job(id).errorMessage->contains("may charge you for it"));
    EXPECT_EQ(provider.jobs().size(), 1);

    provider.onAnswer([](Step, HttpAnswer &) {});
    provider.refuse(Step::Submit, "Too long");
    retryAndAgree(id);
    EXPECT_EQ(charge(id).note, "It may have been charged; Retry sends it again, as a new purchase.");

    payWith(Billing::credits);
    gateway.endAs("failed", "No model");
    retryAndAgree(id);
    EXPECT_EQ(job(id).errorMessage, "No model");
    EXPECT_EQ(charge(id).kind, JobCharge::possible);
    payWith(Billing::ownKey);
    retryAndAgree(id);
    EXPECT_EQ(charge(id).note, "It may have been charged; Retry sends it again, as a new purchase.");
    EXPECT_EQ(charge(run()).kind, JobCharge::none);
}

TEST_F(Generations, GoOnRemotelyWhenTheApplicationQuits)
{
    std::atomic<bool> asked = false;
    provider.onAnswer([&](Step step, HttpAnswer &answer) {
        if (step == Step::Status && !asked.exchange(true))
            answer = {.cut = HttpAnswer::Cut::BeforeStatus, .silent = true};
    });
    std::optional<Studio> earlier(std::in_place, folder.filePath("earlier"), provider.hosts(), QString());
    waited(earlier->store.openWorkspace(folder.filePath("Other")));
    const QUuid id = earlier->jobs.orders().enqueueRequests({{.prompt = "A fox"}}, {}).first();
    const std::weak_ptr<Library> library = earlier->store.library();
    Studio::runUntil([&] { return asked.load(); });
    earlier.reset();
    Studio::runUntil([&] { return library.expired(); });

    open("Other");
    EXPECT_EQ(job(id).detail, "Interrupted");
    retry(id);
    EXPECT_EQ(made(id).size(), 1);
    EXPECT_EQ(provider.jobs().size(), 1);
}

TEST_F(Generations, WhoseLibraryIsReplacedComeIntoTheNextOne)
{
    makeLibraryElsewhere();
    provider.hold(true);
    const QUuid id = enqueue({.prompt = "A fox", .seed = 7}, addProject());
    runUntilItSays(id, "Generating…");
    replaceLibrary();
    provider.hold(false);
    studio.runUntilIdle();
    EXPECT_EQ(job(id).errorMessage, "This workspace was changed elsewhere. Open it again to go on.");
    workspace().write(".pelora/charges.json", "[]"); // they are replaced, too

    waited(store.openWorkspace(store.workspacePath()));
    Studio::runUntil([&] { return store.tables().jobs.record(id) && store.extraCharges().find(id); });
    EXPECT_EQ(job(id).errorMessage, "This workspace was changed elsewhere before this request finished.");
    EXPECT_EQ(offer(id), JobOffer::save);
    EXPECT_EQ(store.extraCharges().find(id)->usd, QueueProvider::price);
    retry(id);
    ASSERT_EQ(made(id).size(), 1);
    EXPECT_EQ(request(id).seed, 7);
    EXPECT_FALSE(made(id).first()->projectID) << "that project isn't there";
    EXPECT_EQ(store.tables().jobGenerations.first(id)->estimatedCost, QueueProvider::price);
    EXPECT_TRUE(kept().isEmpty() && store.extraCharges().entries.isEmpty());
    EXPECT_EQ(provider.jobs().size(), 1);
}

TEST_F(Generations, WhoseLibraryIsReplacedGoOnAlsoWhenTheApplicationQuits)
{
    makeLibraryElsewhere();
    open("Other");
    provider.hold(true);
    std::optional<Studio> earlier(std::in_place, folder.filePath("earlier"), provider.hosts(), QString());
    waited(earlier->store.openWorkspace(folder.filePath("Pelora")));
    const QUuid id = earlier->jobs.orders().enqueueRequests({{.prompt = "A fox"}}, {}).first();
    Studio::runUntil([&] { return earlier->store.tables().jobs.record(id)->detail == "Generating…"; });
    replaceLibrary();
    earlier.reset();
    QThreadPool::globalInstance()->waitForDone(); // as the application does

    provider.hold(false);
    open();
    Studio::runUntil([&] { return store.tables().jobs.record(id); });
    EXPECT_EQ(job(id).detail, "Interrupted");
    retry(id);
    EXPECT_EQ(made(id).size(), 1);
    EXPECT_EQ(provider.jobs().size(), 1);
}

TEST_F(Generations, CancelledTooLateComeIntoTheTrash)
{
    provider.hold(true);
    const QUuid id = enqueue();
    runUntilItSays(id, "Generating…");
    provider.finishAll();
    cancel(id);
    EXPECT_EQ(charge(id).kind, JobCharge::paid);
    ASSERT_EQ(made(id).size(), 1);
    EXPECT_TRUE(made(id).first()->deletedAt);
    EXPECT_TRUE(store.tables().jobGenerations.first(id)->estimatedCost);
    EXPECT_EQ(offer(id), JobOffer::none);
    EXPECT_EQ(notices,
        QStringList("A job you cancelled had already finished, so it was charged. "
                    "The result is in Trash: restore it from there if you want it."));
}

TEST_F(Generations, WhoseModelHadFailedBeforeTheCancelAreNotCalledCharged)
{
    provider.breakModels(QueueProvider::error(500, "The model crashed"));
    provider.hold(true);
    const QUuid id = enqueue();
    runUntilItSays(id, "Generating…");
    provider.finishAll();
    cancel(id);
    EXPECT_EQ(job(id).detail, "Cancellation requested from provider");
    EXPECT_EQ(notices, QStringList());
    EXPECT_EQ(charge(id).kind, JobCharge::possible);
    EXPECT_TRUE(store.extraCharges().entries.isEmpty());
}

// The account of the other key may have paid all the same.
TEST_F(Generations, CancelledWithAnotherKeyAreBoughtAgainOnlyIfTheUserAgrees)
{
    queue.cancelled().cancelWatchSeconds = 1e6;
    provider.ignoreCancels(true);
    provider.hold(true);
    const QUuid id = enqueue();
    runUntilItSays(id, "Generating…");
    cancel(id);
    provider.hold(false);
    provider.finishAll();
    waited(studio.payment.secrets().save("fal.ai", QueueProvider::otherKey()));
    retryAndAgree(id);
    EXPECT_EQ(made(id).size(), 1);
}

TEST_F(Generations, WhoseModelsIgnoreACancelAreNotBoughtAgain)
{
    provider.ignoreCancels(true);
    for (const bool watched : {true, false}) {
        queue.cancelled().cancelWatchSeconds = watched ? 0.005 : 1e6;
        provider.hold(true);
        const QUuid id = enqueue();
        runUntilItSays(id, "Generating…");
        cancel(id);
        EXPECT_TRUE(job(id).detail.endsWith("fal.ai charges for it if it finishes."));
        retry(id);
        EXPECT_TRUE(failures.last().startsWith("The model is still at work on this job."));
        provider.hold(false);
        provider.finishAll();
        if (watched)
            Studio::runUntil([&] { return !made(id).isEmpty(); });
        else
            retry(id);
        studio.runUntilIdle();
        ASSERT_EQ(made(id).size(), 1);
        EXPECT_EQ(made(id).first()->deletedAt.has_value(), watched);
    }
    EXPECT_EQ(provider.jobs().size(), 2);
}

TEST_F(Generations, ThatFinishDespiteACancelCountAsSpentWithoutTheirResult)
{
    provider.ignoreCancels(true);
    provider.hold(true);
    std::atomic<int> results = 0;
    provider.onAnswer([&](Step step, HttpAnswer &answer) {
        if (step == Step::Result && results++ > 0)
            answer = {.status = 503};
    });
    const QUuid id = enqueue();
    runUntilItSays(id, "Generating…");
    cancel(id);
    provider.finishAll();
    Studio::runUntil([&] { return !notices.isEmpty(); });
    studio.runUntilIdle();
    EXPECT_TRUE(store.extraCharges().find(id));
    EXPECT_EQ(charge(id).note, "It was charged; its result can be fetched without a new purchase.");

    provider.onAnswer({});
    provider.forgetJobs();
    studio.passTwoHours(id);
    retry(id);
    EXPECT_EQ(charge(id).note, "It was charged, but its result is no longer to be had. Retry is a new purchase.");
}

TEST_F(Generations, ThatACancelHasStoppedAreBoughtAnewByRetry)
{
    provider.hold(true);
    const QUuid id = enqueue();
    runUntilItSays(id, "Generating…");
    cancel(id);
    EXPECT_EQ(job(id).remoteState(), RemoteState::ended);
    provider.hold(false);
    retry(id);
    EXPECT_EQ(job(id).status, "completed");
    EXPECT_EQ(provider.spent(), QueueProvider::price);
}

TEST_F(Generations, WhoseEndNobodySawBeforeTheProviderForgotItAreBoughtAgainOnlyIfTheUserAgrees)
{
    queue.cancelled().cancelWatchSeconds = 1e6;
    provider.ignoreCancels(true);
    for (const bool cancelled : {false, true}) {
        provider.hold(true);
        const QUuid id = enqueue();
        runUntilItSays(id, "Generating…");
        if (cancelled) {
            cancel(id);
        } else {
            provider.onAnswer([](Step, HttpAnswer &answer) { answer = {.status = 503}; });
            studio.runUntilIdle();
            provider.onAnswer({});
        }
        provider.hold(false);
        provider.finishAll();
        provider.forgetJobs();
        studio.passTwoHours(id);
        if (!cancelled) {
            retry(id);
            EXPECT_EQ(job(id).errorMessage, "fal.ai no longer has this result.");
        }
        retryAndAgree(id);
        EXPECT_EQ(made(id).size(), 1);
    }
    EXPECT_EQ(provider.jobs().size(), 4);
}

TEST_F(Generations, ThatCreditsPaidDespiteACancelComeIntoTheTrash)
{
    const QUuid id = cancelWhileRunning();
    int mostActive = 0;
    QObject::connect(&store, &LibraryStore::workChanged, &queue, [&] { mostActive = std::max(mostActive, store.activeJobs()); });
    gateway.holdAt({});
    Studio::runUntil([&] { return !notices.isEmpty(); });
    studio.runUntilIdle();
    EXPECT_TRUE(notices.first().endsWith("The result is in Trash: restore it from there if you want it."));
    EXPECT_EQ(job(id).status, "cancelled");
    EXPECT_TRUE(made(id).first()->deletedAt);
    EXPECT_EQ(mostActive, 0);
}

TEST_F(Generations, CancelledInAWorkspaceThatWasLeftAreSettledWhenItOpensAgain)
{
    const QUuid spent = cancelWhileRunning(), freed = cancelWhileRunning(), old = cancelWhileRunning();
    JobRecord{store.library(), old}.set(&GenerationJob::finishedAt, Date::now() + -8. * 86'400);
    open("Other");
    const QList<StandInGateway::Operation> operations = gateway.operations();
    gateway.settle(operations[0].id, "complete");
    gateway.settle(operations[1].id, "failed");
    EXPECT_TRUE(store.tables().assets.rows().isEmpty());

    open();
    Studio::runUntil([&] { return !notices.isEmpty(); });
    studio.runUntilIdle();
    EXPECT_TRUE(made(spent).first()->deletedAt);
    EXPECT_EQ(job(freed).detail, "Cancelled. No credits were charged.");
    EXPECT_EQ(charge(freed).brief, "Nothing charged");
    EXPECT_FALSE(queue.cancelled().isSettleCandidate(job(old), Date::now() + -7. * 86'400));
}

// Its question takes the keyboard from the window. Closing it returns there, which would ask again.
TEST_F(Generations, CancelledAskForNoPasswordWheneverTheUserReturns)
{
    struct Declined : MemorySecrets {
        explicit Declined(int &questions)
            : questions(questions)
        {
        }
        QCoro::Task<std::optional<QString>> read(QString) override
        {
            ++questions;
            throw PeloraError("Keyring access failed (3).");
        }
        int &questions;
    };
    cancelWhileRunning();
    int questions = 0;
    Outside outside = standIns(provider.hosts(), gateway.address());
    outside.keyring = [&] { return std::make_unique<Declined>(questions); };
    Services services(folder.filePath("next settings"));
    Payment payment(services.shell, outside);
    Jobs jobs(services.shell, payment);
    waited(services.store.openWorkspace(store.workspacePath()));
    const int before = questions;
    EXPECT_GT(before, 0);
    Q_EMIT qGuiApp->applicationStateChanged(Qt::ApplicationActive);
    EXPECT_EQ(questions, before);
}

// Anybody may have written into a workspace. What the user has cancelled comes into the Trash, also on another computer with the
// same key; the rest waits for Retry.
TEST_F(Generations, CancelledAreSettledByThemselvesOnlyIfTheUserHasOrderedThem)
{
    queue.cancelled().cancelWatchSeconds = 1e6;
    provider.ignoreCancels(true);
    provider.hold(true);
    QList<QUuid> ids;
    for (int i = 0; i < 3; ++i) {
        ids.append(enqueue());
        runUntilItSays(ids[i], "Generating…");
        cancel(ids[i]);
    }
    provider.finishAll();
    const auto [own, ofOtherKey, ofStranger] = std::tuple(ids[0], ids[1], ids[2]);
    const auto record = [this](const QUuid &id) { return JobRecord{store.library(), id}; };
    record(ofOtherKey).keepRemote(*record(ofOtherKey).remote(), QueueProvider::otherKey());
    const HttpServer stranger([](const HttpSeen &) { return HttpAnswer{}; });
    RemoteHandle handle = *record(ofStranger).remote();
    const QJsonObject file{{"url", stranger.url().toString()}};
    handle.result = RemoteResult{{{"images", QJsonArray{file}}}, 16'000};
    record(ofStranger).set(&GenerationJob::remoteHandleData, std::optional(encodeJson(handle)));
    record(ofStranger).setRemoteState(RemoteState::paid);
    const QString here = store.workspacePath(), copy = folder.filePath("Copy");
    open("Other");
    QThreadPool::globalInstance()->waitForDone(); // a worker closes the library
    std::filesystem::copy(here.toStdString(), copy.toStdString(), std::filesystem::copy_options::recursive);

    Studio elsewhere(folder.filePath("elsewhere"), provider.hosts(), gateway.address());
    waited(elsewhere.store.openWorkspace(copy));
    const Tables &tables = elsewhere.store.tables();
    Studio::runUntil([&] { return tables.jobGenerations.first(own); });
    elsewhere.runUntilIdle();
    EXPECT_TRUE(tables.assets.rows().first()->deletedAt);
    EXPECT_EQ(tables.assets.rows().size(), 1);
    EXPECT_TRUE(elsewhere.store.extraCharges().entries.isEmpty());
    EXPECT_TRUE(stranger.seen().isEmpty());

    waited(elsewhere.jobs.queue().retry(ofOtherKey));
    elsewhere.runUntilIdle();
    EXPECT_TRUE(tables.jobGenerations.first(ofOtherKey));
    EXPECT_EQ(provider.jobs().size(), 3);
}

TEST_F(Generations, ThatCreditsMayHavePaidAreNeverBoughtWithTheKeyOfABuildWithoutAGateway)
{
    const QUuid unanswered = runWithoutAnswer();
    gateway.endAs("uncertain");
    const QUuid uncertain = run();
    Studio plain(folder.filePath("plain"), provider.hosts(), {});
    waited(plain.store.openWorkspace(store.workspacePath()));
    for (const QUuid &id : {unanswered, uncertain}) {
        waited(plain.jobs.queue().retry(id));
        EXPECT_EQ(job(id).status, "failed");
        EXPECT_TRUE(plain.services.alerts.question().message.contains("needs the Pelora gateway"));
        plain.services.alerts.answer();
    }
    EXPECT_TRUE(provider.jobs().isEmpty());
}

TEST_F(Generations, AreNotOrderedForMoreCreditsThanTheUserKnowsOf)
{
    const PressInterval interval(PressInterval::never);
    payWith(Billing::credits);
    BillingState &billing = studio.payment.billing();
    billing.orderPatience = std::chrono::minutes(1);
    struct Case {
        std::optional<int> seen;
        double age; // of that price
        int now;
        bool refused;
    };
    const Case cases[] = {{4, 301, 5, true}, {4, 301, 900, true}, {4, 200, 900, false}, {900, 301, 600, false},
        {std::nullopt, 0, 500, false}, {std::nullopt, 0, 501, true}};
    for (const auto &[seen, age, now, refused] : cases) {
        const QString model = u"%1 to %2 after %3"_s.arg(seen.value_or(0)).arg(now).arg(age);
        const auto setPrice = [&](int credits) { gateway.setPrice(model, QJsonObject{{"credits", credits}}); };
        if (seen) {
            setPrice(*seen);
            waited(billing.refresh({model}));
        }
        const OrderTerms terms = orders.terms({{.model = model}});
        setPrice(now);
        studio.secondsAhead += age;
        EXPECT_EQ(refusal([&] { waited(orders.settled(terms)); }),
            refused ? u"This takes %1 credits now. Order it again if that is all right."_s.arg(now).toStdString() : "")
            << model.toStdString();
        EXPECT_EQ(refusal([&] { waited(orders.settled(orders.terms({{.model = model}}))); }), "") << "the user has seen it now";
    }
}

TEST_F(Generations, AreNotRetriedForMoreCreditsThanTheUserKnowsOf)
{
    const PressInterval interval(PressInterval::never);
    payWith(Billing::credits);
    gateway.endAs("failed", "No model");
    const QUuid id = run();
    gateway.endAs("complete");
    const QString model = request(id).model;
    studio.payment.billing().orderPatience = std::chrono::minutes(1);
    waited(studio.payment.billing().refresh({model}));
    studio.secondsAhead += 301;
    gateway.setPrice(model, QJsonObject{{"credits", 9}});
    retry(id);
    EXPECT_EQ(failures.takeLast(), "This takes 9 credits now. Order it again if that is all right.");
    EXPECT_EQ(gateway.operations().size(), 1);
    retry(id);
    EXPECT_EQ(made(id).size(), 1);
}

TEST_F(Generations, DoNotWaitForAGatewayThatIsSilent)
{
    payWith(Billing::credits);
    studio.payment.billing().orderPatience = std::chrono::milliseconds(1);
    const auto answers = std::make_shared<QSemaphore>();
    gateway.onAnswer([=](StandInGateway::Step step, HttpAnswer &) {
        if (step == StandInGateway::Step::Prices)
            answers->acquire();
    });
    const GenerationRequest request{.model = "silent", .prompt = "A fox"};
    gateway.setPrice(request.model, QJsonObject{{"credits", 900}});
    EXPECT_EQ(refusal([&] { waited(orders.settled(orders.terms({request}))); }), "");
    answers->release(1000);
    Studio::runUntil([&] { return studio.payment.billing().price(request.model).has_value(); });
}

// Until the keyring opens nobody knows that the own key pays, and the user sees the price in credits.
TEST(ToolWithALockedKeyring, IsNotBoughtForAnotherPriceThanWasSeen)
{
    const WorkspaceFolder folder;
    const QueueProvider provider;
    const StandInGateway gateway;
    Outside outside = standIns(provider.hosts(), gateway.address());
    Services services(folder.filePath("settings"));
    Payment lastTime(services.shell, outside);
    waited(lastTime.billing().keysReady());
    waited(lastTime.account().refresh());

    LockedKeyring keyring(outside);
    Payment payment(services.shell, outside);
    Jobs jobs(services.shell, payment);
    waited(services.workspaces.openWorkspace(folder.filePath("Pelora")));
    QStringList failures;
    QObject::connect(&services.store, &LibraryStore::failed, &jobs, [&](const QString &text) { failures.append(text); });
    services.catalog.add({.id = FalCatalog::upscaler().id});
    jobs.orders().runTool(FalCatalog::upscaler(), QUuid::createUuid(), RelationshipType::upscaledFrom);
    EXPECT_TRUE(failures.isEmpty());
    keyring.unlock();
    Studio::runUntil([&] { return !failures.isEmpty(); });
    EXPECT_EQ(failures, QStringList("Who pays has changed. Look at the new price, then generate again."));
}
