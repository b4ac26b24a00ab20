#include "assistant/assistant.h"
#include "film.h"
#include "gallery/gallery.h"
#include "jobs/jobs_test.h"
#include "store/lookups.h"
#include "storyboards/storyboards.h"
#include "ui/view_test.h"

#include <QJsonArray>

namespace {

QList<ModelOutput> made(const QString &model, const QJsonObject &input)
{
    // Models under "my/" make media; any other model is taken for the planner. Its three shots are
    // one more than the film has, so a planning has to cut them to two.
    if (model.startsWith(u"my/"))
        return picturesAndClips(model, input);
    return {
        ModelOutput::answer(uR"({"title": "", "shots": [{"picture": "A gull"}, {"picture": "A rock"}, {"picture": "Fog"}]})"_s)};
}

class StoryboardPanelTest : public JobsTest {
protected:
    StoryboardPanelTest()
        : JobsTest(made)
    {
        // The members below are all built before this body runs, so the panel already exists when
        // the film opens.
        studio.services.state.openSequence(film());
    }

    const ClipSequence &film() const { return *store.tables().sequences.record(filmID); }
    Storyboard plan() const { return *film().storyboard(); }
    // Reads the model afresh and returns a copy. A row fetched before an edit does not follow it,
    // so tests call this again after each step.
    ShotRow row(int index) { return shots.rows()->index(index, 0).data(Qt::UserRole).value<ShotRow>(); }
    void choose(int shot, const QString &title)
    {
        // A title that is missing or switched off does nothing and reports nothing, so what the
        // choice did has to be checked afterwards.
        for (const Choice &choice : shots.menu(row(shot).id)) {
            if (choice.title == title && choice.enabled)
                choice.choose();
        }
    }
    void draw()
    {
        panel.drawStills();
        settle();
    }
    void settle()
    {
        // An order needs some time before its jobs exist. Waiting for idleness alone could end in
        // that gap, before anything has started.
        Studio::runUntil([this] { return !storyboards.orders().isBeginning(filmID); });
        studio.runUntilIdle();
    }
    QStringList pictures() const
    {
        QStringList pictures;
        for (const StoryShot &shot : plan().shots)
            pictures.append(shot.picture);
        return pictures;
    }
    void undo() { waited(studio.services.undo.applyHistory(HistoryAction::undo)); }

    const Shell &shell = studio.services.shell;
    // The order of these members matters: the film needs the studio, the storyboards need the
    // assistant and the gallery, and the last two references point into the storyboards.
    const QUuid filmID = addFilm(studio.services, studio.payment);
    Assistant assistant{shell, studio.payment};
    Gallery gallery{shell, studio.payment.billing(), studio.jobs};
    Storyboards storyboards{shell, studio.payment, assistant, gallery, studio.jobs};
    StoryboardPanelViewModel &panel = *storyboards.panel();
    ShotRowsViewModel &shots = *panel.shots();
};

} // namespace

TEST_F(StoryboardPanelTest, OrdersWhatWasJustTyped)
{
    EXPECT_EQ(panel.stills().title, u"Draw 2 Stills"_s);
    EXPECT_EQ(panel.clips().title, u"Animate Shots"_s);
    EXPECT_FALSE(panel.clips().ready);
    shots.setPicture(row(0).id, u"A pier"_s);
    panel.drawStills();
    // The second call comes while the first order is still beginning and must add nothing: only
    // two prompts arrive, one for each shot. The first has the text typed just before, although
    // nobody saved it.
    panel.drawStills();
    EXPECT_FALSE(panel.stills().ready);
    settle();
    QStringList prompts;
    for (const QueueProvider::Job &job : provider.jobs())
        prompts.append(job.input[u"prompt"].toString().section(u'\n', 0, 0));
    // Jobs may arrive in either order, so the prompts are sorted before they are compared.
    prompts.sort();
    EXPECT_EQ(prompts, QStringList({u"A pier"_s, u"The sea"_s}));
    EXPECT_EQ(panel.clips().title, u"Animate 2 Shots"_s);
    EXPECT_EQ(row(0).still.button, u"Draw Again"_s);
    EXPECT_TRUE(row(0).clip.ready);

    shots.show(row(1).still);
    EXPECT_EQ(studio.services.state.mode().id, row(1).still.assetID);
    EXPECT_EQ(studio.services.state.assetSequence().size(), 2);
}

TEST_F(StoryboardPanelTest, APlanningReplacesTheShotsAndUndoBringsThemBack)
{
    draw();
    const QUuid still = row(0).still.assetID;
    EXPECT_FALSE(panel.isPlannable()) << "there is no script";
    panel.setScript(u"A storm"_s);
    panel.planAgain();
    // Asking twice plans once: the 3 jobs counted below are two stills and one planning.
    panel.planAgain();
    EXPECT_TRUE(panel.isPlanning());
    EXPECT_FALSE(row(0).still.ready);
    // Typed while the plan is under way, into a shot that the plan will replace. It is saved apart
    // from the planning, so the single undo below brings back the old shots with this motion in
    // them.
    shots.setMotion(row(1).id, u"The sea rises"_s);
    settle();
    EXPECT_EQ(pictures(), QStringList({u"A gull"_s, u"A rock"_s}));
    EXPECT_EQ(provider.jobs().size(), 3);
    ASSERT_EQ(notices.size(), 1);
    EXPECT_TRUE(notices.first().startsWith(u"Shots planned · "_s)) << notices.first().toStdString();
    EXPECT_TRUE(row(0).still.ready);

    undo();
    EXPECT_EQ(pictures(), QStringList({u"A quay\n"_s, u"The sea"_s}));
    EXPECT_EQ(plan().shots[1].motion, u"The sea rises"_s);
    EXPECT_EQ(row(0).still.assetID, still);
}

TEST_F(StoryboardPanelTest, NothingTakesBackWhatIsBeingTyped)
{
    shots.setPicture(row(0).id, u"A pier"_s);
    panel.setScript(u"A storm"_s);
    Q_EMIT storyboards.orders().changed(); // as when prices arrive
    EXPECT_EQ(row(0).picture, u"A pier"_s);
    EXPECT_EQ(panel.script(), u"A storm"_s);
}

TEST_F(StoryboardPanelTest, AFailureStandsBesideTheOldStill)
{
    draw();
    const QUuid still = row(0).still.assetID;
    // Refuses submissions until it is called again with an empty text.
    provider.refuse(QueueProvider::Step::Submit, u"The prompt was refused."_s);
    shots.make(row(0).still);
    settle();
    provider.refuse(QueueProvider::Step::Submit, {});
    EXPECT_EQ(row(0).still.assetID, still);
    EXPECT_TRUE(row(0).still.failure.contains(u"refused"_s)) << row(0).still.failure.toStdString();
    EXPECT_EQ(row(1).still.failure, QString());
    // A still that succeeds clears the failure and takes the place of the old one.
    shots.make(row(0).still);
    settle();
    EXPECT_EQ(row(0).still.failure, QString());
    EXPECT_NE(row(0).still.assetID, still);
}

TEST_F(StoryboardPanelTest, MovesRemovesAndFillsShots)
{
    draw();
    choose(0, u"Move Up"_s); // is off
    choose(0, u"Move Down"_s);
    EXPECT_EQ(pictures(), QStringList({u"The sea"_s, u"A quay\n"_s}));
    const QUuid shown = row(0).still.assetID, other = row(1).still.assetID;
    choose(0, u"Use Existing Image…"_s);
    // Picking only marks the image; add() puts it into the shot, as one step that a single undo
    // reverts.
    storyboards.picker()->pick(other);
    storyboards.picker()->add();
    EXPECT_EQ(row(0).still.assetID, other);
    undo();
    EXPECT_EQ(row(0).still.assetID, shown);
    choose(0, u"Remove Shot"_s);
    EXPECT_EQ(pictures(), QStringList({u"A quay\n"_s}));
    undo();
    // The shot returns together with its still, not just with its text.
    EXPECT_EQ(row(0).still.assetID, shown);
}

TEST_F(StoryboardPanelTest, ALongFilmBeginsWithTheShotsInSight)
{
    Storyboard plan;
    for (int i = 0; i < 12; ++i)
        plan.shots.append({.id = QUuid::createUuid(), .picture = QString::number(i)});
    ClipSequence sequence({}, u"The Keeper"_s);
    sequence.storyboardData = encodeJson(plan);
    const QUuid longFilm = store.library()->edit([&](Edit &edit) { return edit.insert(sequence)->id; });
    const auto open = [&](const QUuid &id) { studio.services.state.openSequence(*store.tables().sequences.record(id)); };
    open(longFilm);
    // The first 3 of the 12 rows are there at once, and the others follow while the event loop
    // runs.
    EXPECT_EQ(shots.rows()->rowCount(), 3);
    Studio::runUntil([&] { return shots.rows()->rowCount() == 12; });
    EXPECT_EQ(row(11).picture, u"11"_s);

    open(filmID);
    EXPECT_EQ(shots.rows()->rowCount(), 2);
    open(longFilm);
    // Reopening starts with few rows again. Adding a shot has to fill in all that are missing
    // right away, 12 and the new one, because a row that doesn't exist can't take the keyboard.
    EXPECT_TRUE(panel.addShot());
    EXPECT_EQ(shots.rows()->rowCount(), 13) << "the keyboard goes to the new one";
}

TEST_F(StoryboardPanelTest, OffersTheLengthsOfTheClipModel)
{
    EXPECT_EQ(panel.clipModel(), u"Camera"_s);
    EXPECT_EQ(panel.length(), u"auto"_s);
    // The third length offered. At least three are there with the own key, and two remain with
    // credits.
    panel.lengths().at(2).choose();
    EXPECT_EQ(panel.length(), u"10 s"_s);
    payWith(Billing::credits);
    EXPECT_EQ(panel.lengths().size(), 2) << "credits pay only for a length that is known";
    // Stored text that is no complete JSON must leave the panel unreadable and without rows, not
    // break it.
    store.library()->edit([&](Edit &edit) { edit.set(&film(), &ClipSequence::storyboardData, std::optional<QByteArray>("{")); });
    EXPECT_FALSE(panel.isReadable());
    EXPECT_EQ(shots.rows()->rowCount(), 0);
}

namespace {

class StoryboardPanelView : public StoryboardPanelTest {
protected:
    // A member and not a second base, since the fixture already is a test through JobsTest.
    // TestBody is defined only so that the class can be created, and the using lines open the
    // helpers to the fixture.
    struct View : ViewTest {
        explicit View(QObject *notes)
            : ViewTest(notes)
        {
        }
        using ViewTest::hand;
        using ViewTest::show;
        using ViewTest::window;
        void TestBody() override { }
    };
    void show()
    {
        view.show("Component.onCompleted: height = 960\n"
                  "StoryboardPanel { anchors.fill: parent; view: (window.notes as Storyboards).panel }",
            "import Pelora.Storyboards");
    }

    View view{&storyboards};
};

} // namespace

TEST_F(StoryboardPanelView, ANewShotTakesTheKeyboard)
{
    show();
    // Puts the keyboard into an existing shot first, so that Add Shot has to move it.
    view.hand().click(u"What the still shows"_s);
    view.hand().click(u"Add Shot"_s);
    view.hand().type(u"A lamp"_s);
    view.hand().settles();
    const QQuickItem *text = view.window->activeFocusItem();
    const QRectF place = text->mapRectToScene(text->boundingRect());
    // Each surrounding item that clips must contain the whole field, in scene coordinates;
    // otherwise the new shot has the keyboard but lies partly scrolled out of sight.
    for (const QQuickItem *around = text->parentItem(); around; around = around->parentItem())
        EXPECT_TRUE(!around->clip() || around->mapRectToScene(around->boundingRect()).contains(place));
    // The keyboard is still in the field. The order must include "A lamp" nevertheless, hence
    // three jobs.
    panel.drawStills();
    settle();
    EXPECT_EQ(pictures(), QStringList({u"A quay\n"_s, u"The sea"_s, u"A lamp"_s}));
    EXPECT_EQ(provider.jobs().size(), 3);
    view.hand().click(u"Still of shot 1"_s);
    EXPECT_EQ(studio.services.state.mode().id, row(0).still.assetID);
    EXPECT_EQ(view.hand().tabFaults(), QStringList());
}
