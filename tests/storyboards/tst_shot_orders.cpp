#include "film.h"
#include "jobs/jobs_test.h"
#include "store/lookups.h"
#include "storyboards/shot_orders.h"
#include "support/locked_keyring.h"

namespace {

class ShotOrdersTest : public JobsTest {
protected:
    ShotOrdersTest()
        : JobsTest(picturesAndClips)
    {
    }

    const ClipSequence &film() const { return *store.tables().sequences.record(filmID); }
    Storyboard plan() const { return *film().storyboard(); }
    StoryShot shot(int index) const { return plan().shots[index]; }
    void change(const std::function<void(Storyboard &)> &change)
    {
        EXPECT_TRUE(studio.services.savedSequences.changeStoryboard(filmID, u"Edit Storyboard"_s, change));
    }
    // Places the order and waits for its jobs, and for what becomes of them.
    void place(ShotPart part, const std::optional<QUuid> &shotID = {})
    {
        shots.place({filmID, part, shotID}, u"Draw"_s);
        settle();
    }
    void settle()
    {
        // While an order begins it may have no jobs yet, so waiting only for the studio to be idle
        // could end too early. An order that stops at a question no longer counts as beginning, so
        // a test answers it and settles again.
        Studio::runUntil([this] { return !shots.isBeginning(filmID); });
        studio.runUntilIdle();
    }
    qsizetype jobs() const { return store.tables().jobs.rows().size(); }
    int bought() const { return int(provider.jobs().size() + gateway.operations().size()); }

    const QUuid filmID = addFilm(studio.services, studio.payment);
    bool planning = false;
    ShotOrders shots{studio.services.shell, studio.payment, studio.jobs, [this](const QUuid &) { return planning; }};
};

class PaidBy : public ShotOrdersTest, public testing::WithParamInterface<Billing> { };

} // namespace

TEST_P(PaidBy, EveryModelGetsWhatItsShotNeeds)
{
    payWith(GetParam());
    const bool credits = GetParam() == Billing::credits;
    // A finished job gives the picture that serves as Anna's face. It was bought too, which is why
    // purchases are counted from before.
    const QUuid face = outputs(store.tables(), job(run())).first()->id;
    store.library()->edit([&](Edit &edit) { edit.insert(SavedReference(u"Anna"_s, u"Character"_s, {}, {face}, {}, {})); });
    change([](Storyboard &plan) {
        plan.shots[0].picture = u"@Anna on the quay"_s;
        plan.shots[0].motion = u" @Anna turns "_s;
        plan.length = u"10"_s;
    });
    EXPECT_EQ(shots.openShots(filmID, ShotPart::still).size(), 2);
    // A clip needs its shot's still, so none is open until the stills are made.
    EXPECT_EQ(shots.openShots(filmID, ShotPart::clip).size(), 0);
    const int before = bought();
    place(ShotPart::still);
    EXPECT_EQ(shots.problem(filmID), QString());
    ASSERT_EQ(bought(), before + 2);
    EXPECT_EQ(shots.openShots(filmID, ShotPart::clip).size(), 2);
    place(ShotPart::clip);
    ASSERT_EQ(bought(), before + 4);

    QList<std::pair<QString, QJsonObject>> seen;
    // The purchases made for the face are skipped at the payer who did them: with the own key the
    // provider's jobs are cut by before and the gateway's taken whole, with credits the other way
    // round.
    for (const QueueProvider::Job &job : provider.jobs().mid(credits ? 0 : before))
        seen.append({job.model, job.input});
    for (const StandInGateway::Operation &operation : gateway.operations().mid(credits ? before : 0))
        seen.append({operation.model, operation.input});
    ASSERT_EQ(seen.size(), 4);
    const auto colourOf = [](const QByteArray &picture) { return QImage::fromData(picture).pixel(0, 0); };
    const auto sent = [&](const QJsonValue &address) {
        return colourOf(credits ? gateway.uploaded(address.toString()) : provider.uploaded(address.toString()));
    };
    const auto kept = [&](const Asset *asset) { return colourOf(store.library()->workspace().read(asset->localFilePath)); };

    // Two are sent at a time.
    std::ranges::sort(seen.begin(), seen.begin() + 2, {}, [](const auto &job) { return job.first; });
    // Both clips use the same model, so the prompt orders them: “Anna turns” before “Waves”. That
    // is also the order of the shots, which lets seen[i + 2] stand for shot(i) below.
    std::ranges::sort(seen.begin() + 2, seen.end(), {}, [](const auto &job) { return job.second[u"prompt"].toString(); });

    EXPECT_EQ(seen[0].first, u"my/painter"_s);
    EXPECT_EQ(seen[0].second[u"prompt"].toString(), u"The sea\n\nLook: Noir"_s);
    EXPECT_FALSE(seen[0].second.contains(u"image_urls"));
    // A shot with a reference goes to the model's edit variant, with the picture attached and the
    // mention turned into its number; one without goes to the plain model.
    EXPECT_EQ(seen[1].first, u"my/painter/edit"_s);
    const QString prompt = seen[1].second[u"prompt"].toString();
    EXPECT_TRUE(prompt.startsWith(u"reference image 1 (Anna) on the quay\n\nLook: Noir\n"_s)) << prompt.toStdString();
    EXPECT_EQ(seen[1].second[u"aspect_ratio"].toString(), u"9:16"_s);
    ASSERT_EQ(seen[1].second[u"image_urls"].toArray().size(), 1);
    EXPECT_EQ(sent(seen[1].second[u"image_urls"][0]), kept(store.tables().assets.record(face)));

    for (int i = 0; i < 2; ++i) {
        const auto &[model, input] = seen[i + 2];
        EXPECT_EQ(model, u"my/camera"_s);
        EXPECT_TRUE(input[u"prompt"].toString().startsWith(i == 0 ? u"Anna turns"_s : u"Waves"_s));
        EXPECT_EQ(input[u"duration"].toString(), u"10"_s);
        EXPECT_EQ(sent(input[u"image_url"]), kept(still(store.tables(), shot(i))));
        // The film plays them, though no editor is open.
        EXPECT_EQ(film().clips().value(i).assetID, clip(store.tables(), shot(i))->id);
    }
}

INSTANTIATE_TEST_SUITE_P(EachWay, PaidBy, testing::Values(Billing::ownKey, Billing::credits),
    [](const auto &info) { return info.param == Billing::credits ? "Credits" : "OwnKey"; });

TEST_F(ShotOrdersTest, AreBoughtOnceHoweverOftenTheyArePlaced)
{
    // None of these waits for the order before it to settle, so the later ones meet one that is
    // still beginning.
    for (int i = 0; i < 5; ++i)
        shots.place({filmID, ShotPart::still}, u"Draw"_s);
    settle();
    // Both shots have their still now, so an order for the whole film finds nothing open and the
    // count stays at 2. Naming a shot is what draws it again, which makes 3.
    place(ShotPart::still);
    EXPECT_EQ(bought(), 2);
    EXPECT_EQ(jobs(), 2);
    place(ShotPart::still, shot(0).id); // drawn again
    EXPECT_EQ(bought(), 3);
}

TEST(ShotOrdersWithALockedKeyring, BuyWhatWasAskedForAndIsStillWanted)
{
    const WorkspaceFolder folder;
    QueueProvider provider(picturesAndClips);
    Outside outside = standIns(provider.hosts(), {});
    LockedKeyring keyring(outside);
    Services services(folder.filePath(u"settings"_s));
    Payment payment(services.shell, outside);
    Jobs jobs(services.shell, payment);
    waited(services.workspaces.openWorkspace(folder.filePath(u"Pelora"_s)));
    const QUuid filmID = addFilm(services, payment);
    ShotOrders shots(services.shell, payment, jobs, [](const QUuid &) { return false; });

    shots.place({filmID, ShotPart::still}, u"Draw"_s);
    shots.place({filmID, ShotPart::still}, u"Draw"_s);
    EXPECT_TRUE(shots.isBeginning(filmID));
    // The locked keyring keeps the order waiting while the film changes. The order holds on to the
    // words it was placed with, so the provider gets “A quay”. The removed shot is no longer
    // wanted and isn't bought, which leaves one job of the two.
    services.savedSequences.changeStoryboard(filmID, u"Edit Shot"_s, [](Storyboard &plan) {
        plan.shots.first().picture = u"Another quay"_s;
        plan.shots.removeLast();
    });
    shots.place({filmID, ShotPart::still}, u"Draw"_s);
    keyring.unlock();
    Studio::runUntil([&] { return !shots.isBeginning(filmID) && !services.store.isBusy(); });
    ASSERT_EQ(provider.jobs().size(), 1);
    EXPECT_EQ(provider.jobs().first().input[u"prompt"].toString(), u"A quay\n\nLook: Noir"_s);
}

TEST_F(ShotOrdersTest, WaitForAPlanningThatReplacesTheShots)
{
    planning = true;
    EXPECT_FALSE(shots.isReady({filmID, ShotPart::still}));
    // isReady() only informs, so place() has to refuse by itself as well.
    place(ShotPart::still);
    EXPECT_EQ(jobs(), 0);
}

TEST_F(ShotOrdersTest, AFailureIsTakenUpAgainWhereItWasForTheSame)
{
    const auto nothing = [] {};
    const auto setText = [this] { change([](Storyboard &plan) { plan.shots[0].picture += u"!"_s; }); };
    const auto setModel = [this] { change([](Storyboard &plan) { plan.imageModel = u"my/brush"_s; }); };
    const auto setShape = [this] { change([](Storyboard &plan) { plan.shape = u"1:1"_s; }); };
    const auto setPayer = [this] { payWith(Billing::credits); };
    // By the model, before saving, or on the way to the provider
    enum Failure { Refused, Kept, Lost };
    // Each case fails once, applies change and orders again. The last three fields tell what that
    // second order does: whether it asks, how many jobs it adds and how many purchases it makes.
    // So “refused” runs the same job again for one more purchase (0, 1), “kept” has an answer that
    // only needs saving (0, 0), and “lost, other text” is a new job without a question (1, 1).
    const struct {
        const char *name;
        Failure failure;
        std::function<void()> change;
        bool asks;
        int newJobs;
        int bought;
    } cases[] = {
        {"refused", Refused, nothing, false, 0, 1},
        {"refused, other text", Refused, setText, false, 1, 1},
        {"refused, other model", Refused, setModel, false, 1, 1},
        {"refused, other payer", Refused, setPayer, false, 0, 1},
        {"kept", Kept, nothing, false, 0, 0},
        {"kept, other model", Kept, setModel, false, 0, 0},
        {"kept, other payer", Kept, setPayer, false, 0, 0},
        {"kept, other shape", Kept, setShape, false, 1, 1},
        {"lost", Lost, nothing, true, 0, 1},
        {"lost, other model", Lost, setModel, true, 1, 1},
        {"lost, other payer", Lost, setPayer, true, 0, 1},
        {"lost, other text", Lost, setText, false, 1, 1},
    };
    const Storyboard plan = this->plan();
    for (const auto &[name, failure, change, asks, newJobs, cost] : cases) {
        SCOPED_TRACE(name);
        payWith(Billing::ownKey);
        // Each case starts from the same plan and one shot with a new id, so jobs of earlier
        // cases, which stay in the library, can't count as its own.
        this->change([&](Storyboard &next) {
            next = plan;
            next.shots = {{.id = QUuid::createUuid(), .picture = u"A quay"_s}};
        });
        // Throws after the model has answered, so the work is bought but never saved.
        if (failure == Kept)
            studio.jobs.steps().beforeSaving = {[](JobRun, JobResult) -> QCoro::Task<JobResult> { throw PeloraError(u"No."_s); }};
        else
            provider.breakModels(QueueProvider::error(422, u"No."_s));
        place(ShotPart::still);
        studio.jobs.steps().beforeSaving.clear();
        provider.breakModels({});
        // Relies on the newest job being the first row, as the library still has those of earlier
        // cases.
        const JobRecord failed{store.library(), store.tables().jobs.rows().first()->id};
        ASSERT_TRUE(failed.is(JobStatus::failed));
        // The job now can't tell what became of it at the provider, so the same work may already
        // be paid for and has to be agreed to again.
        if (failure == Lost)
            failed.forgetRemote();

        change();
        const qsizetype jobsBefore = jobs();
        const int boughtBefore = bought();
        // The price shown before the order has to agree with the table: it says that nothing is to
        // be paid exactly when the case expects no purchase.
        EXPECT_EQ(shots.cost({filmID, ShotPart::still}) == u"Nothing more to pay."_s, cost == 0);
        place(ShotPart::still);
        EXPECT_EQ(studio.services.alerts.asking(), asks);
        if (asks) {
            EXPECT_EQ(bought(), boughtBefore);
            studio.services.alerts.answer(1);
            settle();
        }
        EXPECT_EQ(shots.problem(filmID), QString());
        EXPECT_TRUE(still(store.tables(), shot(0)));
        EXPECT_EQ(jobs() - jobsBefore, newJobs);
        EXPECT_EQ(bought() - boughtBefore, cost);
    }
}

TEST_F(ShotOrdersTest, WhatMayHaveBeenPaidIsLeftOutWithoutConsent)
{
    provider.breakModels(QueueProvider::error(422, u"No."_s));
    // Shot 0 fails and then forgets its provider, while shot 1 was never ordered. Below, Escape
    // buys neither, 1 is the consent to buy the doubtful one too, and 0 leaves it out and buys the
    // other, so the count ends at 2.
    place(ShotPart::still, shot(0).id);
    provider.breakModels({});
    JobRecord{store.library(), store.tables().jobs.rows().first()->id}.forgetRemote();

    Alerts &alerts = studio.services.alerts;
    place(ShotPart::still);
    EXPECT_EQ(alerts.question().answerForReturn(), -1) << "Return may still be down from the press";
    alerts.answer(); // Escape
    settle();
    EXPECT_EQ(bought(), 1);

    place(ShotPart::still);
    // The consent was asked for under another payer, so it no longer holds and the order ends
    // without a purchase.
    payWith(Billing::credits);
    alerts.answer(1);
    settle();
    EXPECT_EQ(shots.problem(filmID), u"Who pays has changed. Look at the new price, then generate again."_s);
    EXPECT_EQ(bought(), 1);

    payWith(Billing::ownKey);
    place(ShotPart::still);
    alerts.answer(0);
    settle();
    EXPECT_EQ(shots.problem(filmID), QString());
    EXPECT_EQ(bought(), 2);
    EXPECT_FALSE(still(store.tables(), shot(0)));
    EXPECT_TRUE(still(store.tables(), shot(1)));
}

TEST_F(ShotOrdersTest, ACancelledOneIsNotBoughtAgainWhileItsModelWorks)
{
    provider.hold(true);
    provider.ignoreCancels(true);
    change([](Storyboard &plan) { plan.shots.removeLast(); });
    shots.place({filmID, ShotPart::still}, u"Draw"_s);
    // Cancelled only after several polls, so that the model is surely at work by then.
    Studio::runUntil([&] { return provider.jobs().size() == 1 && provider.jobs().first().polls > 2; });
    queue.cancel(store.tables().jobs.rows().first()->id);
    studio.runUntilIdle();
    // The provider ignores the cancel and the model goes on. A new order now would pay twice for
    // one still, so it is refused and adds no job.
    place(ShotPart::still);
    EXPECT_TRUE(shots.problem(filmID).startsWith(u"The model is still at work on this job."_s));
    EXPECT_EQ(bought(), 1);
    EXPECT_EQ(jobs(), 1);
    provider.finishAll();
}

TEST_F(ShotOrdersTest, ARefusalBuysNothingAndSaysWhy)
{
    change([](Storyboard &plan) { plan.shots[1].picture = u"@Nobody waits"_s; });
    // One shot with an unknown mention stops the whole order, even for shot 0, which has no such
    // mention and can be ordered by itself below.
    place(ShotPart::still);
    EXPECT_EQ(shots.problem(filmID), u"@Nobody is not attached. Add that reference or remove its mention before generating."_s);
    EXPECT_EQ(jobs(), 0);
    place(ShotPart::still, shot(0).id);
    EXPECT_EQ(shots.problem(filmID), QString());
    EXPECT_EQ(jobs(), 1);
}

TEST_F(ShotOrdersTest, ManyCreditsAreAskedForFirst)
{
    payWith(Billing::credits);
    FalModel oil = *studio.services.catalog.model(u"my/brush"_s);
    oil.id = u"my/oil"_s;
    studio.services.catalog.add(oil);
    gateway.setPrice(oil.id, QJsonObject{{"credits", 300}});
    // The new price has to be fetched before cost() is asked. Two open shots at 300 make the 600.
    waited(studio.payment.billing().refresh({oil.id}));
    change([&](Storyboard &plan) { plan.imageModel = oil.id; });
    EXPECT_EQ(shots.cost({filmID, ShotPart::still}), u"Paid with Pelora Credits · 600 credits"_s);
    place(ShotPart::still);
    EXPECT_EQ(studio.services.alerts.question().title, u"Use 600 credits?"_s);
    EXPECT_EQ(jobs(), 0);
    studio.services.alerts.answer(1);
    settle();
    EXPECT_EQ(bought(), 2);
}

TEST_F(ShotOrdersTest, TheTrashSeparatesNoShotFromItsStill)
{
    SavedSequences &sequences = studio.services.savedSequences;
    shots.place({filmID, ShotPart::still}, u"Draw"_s);
    // The film is trashed while its order is under way, since shots.place(), unlike the helper,
    // doesn't wait. The stills have to find their shots all the same, and so do the clips further
    // down.
    sequences.trashSequence(filmID);
    settle();
    EXPECT_FALSE(shots.isReady({filmID, ShotPart::clip}));
    sequences.restoreSequence(filmID);
    EXPECT_TRUE(still(store.tables(), shot(1)));
    shots.place({filmID, ShotPart::clip}, u"Animate"_s);
    sequences.trashSequence(filmID);
    settle();
    sequences.restoreSequence(filmID);
    EXPECT_EQ(film().clips().size(), 2);
    EXPECT_EQ(bought(), 4);
}

TEST_F(ShotOrdersTest, UndoLeavesAFilmTheClipsThatCameSince)
{
    SavedSequences &sequences = studio.services.savedSequences;
    place(ShotPart::still);
    place(ShotPart::clip, shot(0).id);
    sequences.changeSequence(filmID, u"Trim Clip"_s, [](SequenceDraft &draft) { draft.clips[0].start = 0.5; });
    place(ShotPart::clip, shot(1).id);
    ASSERT_EQ(film().clips().size(), 2);
    // The state before the trim had only the first clip, so going back to it alone would drop the
    // second, which came later. The film has to take that one up again, and this may happen a
    // moment after the undo, hence soon().
    waited(studio.services.undo.applyHistory(HistoryAction::undo));
    EXPECT_EQ(film().clips()[0].start, 0);
    EXPECT_TRUE(soon([&] { return film().clips().size() == 2; }));
}

TEST_F(ShotOrdersTest, AFilmKeepsItsModel)
{
    change([](Storyboard &plan) { plan.imageModel = plan.videoModel = QString(); });
    const QString preferred = shots.models().row(ShotPart::still, plan())->modelID();
    // The model chosen for the film is written into its plan without a step of its own, so the
    // number of steps must stay the same.
    const std::size_t steps = store.library()->history().undo().size();
    place(ShotPart::still);
    EXPECT_EQ(plan().imageModel, preferred);
    EXPECT_EQ(plan().videoModel, QString());
    EXPECT_EQ(store.library()->history().undo().size(), steps);
}

TEST_F(ShotOrdersTest, ModelsAreReadWhenTheFilmNeedsThem)
{
    // A recommended model that isn't in the catalog yet, and knows only text
    const QString id = u"blackforestlabs/flux-3/text-to-image"_s;
    change([&](Storyboard &plan) { plan.imageModel = id; });
    EXPECT_FALSE(shots.isReady({filmID, ShotPart::still}));
    provider.onAnswer([](QueueProvider::Step step, HttpAnswer &answer) {
        if (step == QueueProvider::Step::Document)
            answer = {.status = 404};
    });
    shots.models().prepare(filmID);
    Studio::runUntil([&] { return !shots.problem(filmID).isEmpty(); });
    EXPECT_TRUE(shots.problem(filmID).startsWith(u"Could not read FLUX 3's settings: "_s));
    provider.onAnswer({});
    // A failed reading isn't final: once the document can be had, a second prepare() makes the
    // film ready and clears the problem.
    shots.models().prepare(filmID);
    Studio::runUntil([&] { return shots.isReady({filmID, ShotPart::still}); });
    EXPECT_EQ(shots.problem(filmID), QString());
}
