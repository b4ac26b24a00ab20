/*
 * Exercises the planning of a film's shots by a language model and the making of storyboards from
 * plans. A test sets the film, the project and the model's answer, then calls plan(), which asks
 * through planShots and flattens the outcome, good or bad, into one string to compare. What went
 * out is read from the provider's jobs and the gateway's operations, and what it cost from the
 * purchases and the charges. Plans, purchases and charges carry over between calls within a test,
 * so the order of the calls matters.
 */
#include "shell/services.h"
#include "store/store_test.h"
#include "storyboards/storyboards_test.h"

#include <QJsonArray>

namespace {

class StoryPlansTest : public StoryboardsTest {
protected:
    // Has the film planned, and returns what a person would read: "Title: first picture / first motion, …", or why it failed.
    std::string plan(qint64 count = 2)
    {
        QString told;
        // Runs once a plan is there. Its result tells planShots whether the plan was put to use;
        // on false the plan is kept and handed out again for the same question.
        const auto use = [&](const StoryPlans::Plan &plan) {
            QStringList shots;
            for (const StoryShot &shot : plan.shots)
                shots.append(shot.picture + u" / "_s + shot.motion);
            told = plan.title + u": "_s + shots.join(u", "_s);
            return usable;
        };
        const QString failure = failureOf(plans.planShots({}, film, count, project, use));
        // The "! " keeps a failure apart from a plan. A plan without a title begins with ": "
        // instead, as in ": Rain / ".
        return (failure.isEmpty() ? told : u"! "_s + failure).toStdString();
    }

    Storyboard film{.script = u"@anna waits at the pier.\nHer boat comes."_s, .style = u"watercolour"_s, .shape = u"9:16"_s};
    std::optional<QUuid> project;
    // What the callback in plan() returns. Set it to false to play a caller that cannot take the
    // plan.
    bool usable = true;
};

} // namespace

TEST_F(StoryPlansTest, TellsTheModelWhatTheFilmIs)
{
    project = services.projects.createProject(u"Pier"_s);
    saveReference(u"Anna"_s, 1, {}, u"Style"_s); // the one of the project is meant
    saveReference(u"Anna"_s, 3, project, u"Character"_s);
    answer = plannedShots(2);
    // The same film is planned once with each way of paying. The first round leaves the job read
    // from the provider below, the second the operation read from the gateway, and both must carry
    // the same rules.
    for (const Billing billing : {Billing::ownKey, Billing::credits}) {
        payment.billing().setPicked(billing);
        EXPECT_EQ(plan(), "The Pier: Picture 1 / Motion 1, Picture 2 / Motion 2");
    }

    const QJsonObject sent = provider.jobs().first().input;
    EXPECT_EQ(sent[u"prompt"].toString(), film.script);
    const QString rules = sent[u"system_prompt"].toString();
    EXPECT_TRUE(rules.contains(u"Number of shots: 2. Reply with one JSON object"_s));
    EXPECT_TRUE(rules.contains(u"The shape of the pictures is 9:16. Every picture gets this look by itself, so leave it out: "
                               "watercolour\n\nA word starting with @ names reference pictures"_s));
    // The script says @anna in small letters and still finds Anna. "Character" and "3 pictures"
    // belong only to the second reference saved above; the other one is a Style with 1 picture.
    EXPECT_TRUE(rules.section(u'\n', -1).startsWith(u"@Anna: Character ("_s)) << rules.toStdString();
    EXPECT_TRUE(rules.endsWith(u"); it shows a woman in a green coat, 3 pictures"_s)) << rules.toStdString();
    EXPECT_EQ(gateway.operations().first().input[u"system_prompt"].toString(), rules);
    EXPECT_EQ(gateway.operations().first().feature, u"storyboard-plan");

    ASSERT_EQ(charges().size(), 2);
    for (const ExtraCharge &charge : charges()) {
        EXPECT_EQ(charge.title, u"Plan Storyboard");
        EXPECT_EQ(charge.detail, film.script);
        EXPECT_EQ(charge.projectID, project);
    }
}

TEST_F(StoryPlansTest, ReadsWhatTheModelAnswers)
{
    // Each pair holds a reply of the model and what plan() makes of it when 2 shots are asked for.
    // Three shots inside prose and a code fence are cut to 2, and a single shot is accepted. In
    // the third reply the 7 and the blank picture are skipped, " Rain " is trimmed, and both the
    // motion that is no text and the missing title become empty.
    const std::pair<QString, std::string> answers[] = {
        {u"Here it is:\n```json\n%1\n```"_s.arg(plannedShots(3)), "The Pier: Picture 1 / Motion 1, Picture 2 / Motion 2"},
        {plannedShots(1), "The Pier: Picture 1 / Motion 1"},
        {u"{\"shots\": [7, {\"picture\": \" \"}, {\"picture\": \" Rain \", \"motion\": 3}]}"_s, ": Rain / "},
        {u"{\"title\": \"The Pier\", \"shots\": []}"_s, "! The plan came back empty. Try again."},
        {u"I can't do {that}."_s, "! The plan came back in a form Pelora could not read. Try again."},
    };
    saveReference(u"Anna"_s, 1);
    for (const auto &[text, read] : answers) {
        answer = text;
        const qsizetype before = charges().size();
        EXPECT_EQ(plan(), read);
        EXPECT_EQ(charges().size(), before + 1); // it is paid, whatever it is good for
    }
}

TEST_F(StoryPlansTest, KeepsAPlanUntilItIsUsed)
{
    answer = plannedShots(2);
    // Neither a callback that returns false nor one that throws uses up the plan, so three
    // requests are served by one purchase. The third takes the plan, and the next request has to
    // buy again.
    usable = false;
    plan();
    EXPECT_EQ(
        failureOf(plans.planShots({}, film, 2, {}, [](const auto &) -> bool { throw PeloraError(u"The disk is full."_s); })),
        u"The disk is full."_s);
    EXPECT_EQ(purchases(), 1);
    usable = true;
    EXPECT_EQ(plan(), "The Pier: Picture 1 / Motion 1, Picture 2 / Motion 2");
    EXPECT_EQ(purchases(), 1);
    plan(); // who asks again wants other shots
    EXPECT_EQ(purchases(), 2);
    usable = false;
    // Buys the third plan, which stays unused. Asking for 3 shots instead of 2 does not match it,
    // so a fourth is bought.
    plan();
    plan(3); // another question
    EXPECT_EQ(purchases(), 4);
}

// As after a restart: the answer comes when whoever asked is gone.
TEST_F(StoryPlansTest, MakesANewStoryboardFromALatePlan)
{
    payment.billing().setPicked(Billing::ownKey);
    answer = plannedShots(3);
    // With so little patience planShots gives up while the provider still holds its answer back,
    // which is the failure expected below.
    assistant.falAssistant().patience.answering = 5;
    QString notice;
    QObject::connect(&store, &LibraryStore::notice, &plans, [&](const QString &text) { notice = text; });
    provider.hold(true);
    const auto use = [](const StoryPlans::Plan &) { return true; };
    EXPECT_NE(failureOf(plans.planShots({}, film, 2, {}, use, u"Her Boat"_s)), QString());
    provider.hold(false);
    // Leaving the workspace and returning to it takes the place of the restart. The callback is
    // not what makes the storyboard: its title comes from the last argument of planShots.
    waited(store.openWorkspace(folder.filePath(u"Other"_s)));
    waited(store.openWorkspace(folder.filePath(u"Pelora"_s)));
    runUntil([&] { return !notice.isEmpty(); });
    EXPECT_EQ(notice, u"“Her Boat” is planned · ≈ $0.0005. Find it under Sequences."_s);
    const Storyboard made = *store.tables().sequences.rows().first()->storyboard();
    EXPECT_EQ(made.script, film.script);
    // The answer has 3 shots, but the late plan is cut to the 2 asked for, just as a prompt one
    // is.
    EXPECT_EQ(made.shots.size(), 2);
    // Picking the work up again neither asks the model a second time nor records a second charge.
    EXPECT_EQ(purchases(), 1);
    EXPECT_EQ(charges().size(), 1);
}

TEST_F(StoryPlansTest, AsksNothingForAReferenceWithoutImages)
{
    saveReference(u"Anna"_s, 1);
    // The script mentions @anna, and her only picture goes to Trash. The request must fail before
    // anything is bought, and must not leave the store busy.
    services.curation.trash({store.tables().assets.rows().first()->id});
    EXPECT_EQ(plan(), "! This reference's images are missing or in Trash. Restore one, or edit the reference and choose others.");
    EXPECT_EQ(purchases(), 0);
    EXPECT_FALSE(store.isBusy());
}

TEST_F(StoryPlansTest, MakesAStoryboardInOneStep)
{
    // An ID that belongs to no project. The storyboard is made all the same, without a project.
    const QUuid gone = QUuid::createUuid();
    film.shots = {{.id = QUuid::createUuid(), .picture = u"Rain"_s}};
    const ClipSequence &made = *store.tables().sequences.record(plans.createStoryboard(film, u" Pier "_s, gone));
    EXPECT_EQ(made.title, u"Pier"_s);
    EXPECT_EQ(made.storyboard(), film);
    EXPECT_EQ(made.projectID, std::nullopt);
    // A title of blanks counts as none and gets a numbered default. The number is 1 although
    // "Pier" is already there.
    EXPECT_EQ(store.tables().sequences.record(plans.createStoryboard(film, u" "_s, {}))->title, u"Sequence 1"_s);
    // Two storyboards give two steps, so making one together with its shots is undone at once.
    ASSERT_EQ(store.library()->history().undo().size(), 2);
    EXPECT_EQ(store.library()->history().undo().back().name, u"New Storyboard"_s);

    // During a backup the call throws and leaves nothing half made: the count of sequences stays
    // at 2.
    store.library()->setBackingUp(true);
    EXPECT_THROW(plans.createStoryboard(film, {}, {}), PeloraError);
    store.library()->setBackingUp(false);
    EXPECT_EQ(store.tables().sequences.rows().size(), 2);
}

TEST_F(StoryPlansTest, TellsThePrice)
{
    payment.billing().setPicked(Billing::ownKey);
    EXPECT_EQ(plans.priceText(), u"Costs about a cent, billed to your fal.ai key."_s);
    payment.billing().setPicked(Billing::credits);
    EXPECT_EQ(plans.priceText(), u"Costs about 1 credit."_s);
}
