/*
 * Checks the buttons and facts that the inspector offers for pictures, clips, sounds and jobs. The
 * helpers find a button by its title in a list model and press it, and the tests then look at what
 * the services hold: a draft, an open tool, the request or the job's record. Lists are read afresh
 * for each check, since what is offered changes with the item, its links and the filter. Work on
 * files goes on after a press, so those tests wait until it is over before they look at the
 * result.
 */
#include "inspector/inspector_test.h"
#include "inspector/request_facts.h"
#include "jobs/job_record.h"
#include "model/built_in_models.h"
#include "store/saved_references.h"
#include "support/media_files.h"

namespace {

class Actions : public InspectorTest {
protected:
    static std::string titles(QAbstractItemModel *links)
    {
        return lines<ActionButton>(links, [](const ActionButton &button) { return button.title; });
    }
    // Throws when no title matches, so a misspelt or missing button fails the test rather than
    // handing back an empty one to press. Titles are compared whole, with their "…".
    static ActionButton button(QAbstractItemModel *buttons, const QString &title)
    {
        for (int row = 0; row < buttons->rowCount(); ++row) {
            if (const auto button = buttons->index(row, 0).data(Qt::UserRole).value<ActionButton>(); button.title == title)
                return button;
        }
        throw std::runtime_error("There is no button " + title.toStdString());
    }
    // What comes back are the choices that the button still asks for. It is empty when the press
    // has already done everything.
    QList<Choice> press(QAbstractItemModel *buttons, const QString &title) { return actions.press(button(buttons, title)); }
    bool isEnabled(const QString &tool) { return button(actions.tools(), tool).enabled; }
    // Pressing only brings up the choices; the frame is saved by choosing one. A title that none
    // of them has would do nothing, and the waiting tests would show that by a missing note.
    void saveFrame(const QString &which)
    {
        for (const Choice &choice : press(actions.tools(), u"Save Frame"_s)) {
            if (choice.title == which)
                choice.choose();
        }
    }
    // Writes a real video to the path of the record. A clip from add() alone can't give a frame,
    // which the test of the saved frames uses for its damaged one.
    const Asset *addClip(const QString &name)
    {
        const Asset *clip = add(name, MediaType::video);
        makeClip(store.requireLibrary().workspace().absolute(clip->localFilePath));
        return clip;
    }
    const GenerationJob *addJob(const GenerationRequest &request, const char *status, const std::optional<QString> &error = {})
    {
        GenerationJob job(std::nullopt, request);
        job.status = QLatin1String(status);
        job.errorMessage = error;
        return insert(job);
    }
    void focus(const GenerationJob *job) { gallery.cells().focusCard(JobSlot{job->id, 0}); }

    // Both view models belong to the inspector, which is complete by now because the base class is
    // built first.
    ItemActionsViewModel &actions = *inspector.actions();
    JobInspectorViewModel &job = *inspector.job();
};

} // namespace

TEST_F(Actions, KeepTheirPanelWhenAResultArrives)
{
    const Asset *picture = add("fox.png"), *result = add("fox-2.png");
    services.state.openAsset(picture->id, {picture->id});
    ActionPanels &panels = services.itemActions.panels();
    // With a panel open, the finished result is accepted but the inspector stays at the old
    // picture, so that the panel doesn't lose its item. Closing lets the change through, a little
    // later, hence soon().
    panels.open(0, "", std::make_unique<ActionPanel>());
    ASSERT_TRUE(services.state.finishInPlace(picture->id, *result));
    EXPECT_EQ(panels.action(), 0);
    EXPECT_EQ(inspector.preview()->item().id, picture->id);
    panels.close();
    EXPECT_TRUE(soon([&] { return inspector.preview()->item().id == result->id; }));
}

TEST_F(Actions, LinkAnImageToThePromptBarAndItsReferences)
{
    const QUuid project = addProject("Forest");
    const Asset *picture = add("fox.png"), *clip = add("fox.mp4", MediaType::video), *sound = add("fox.wav", MediaType::audio);
    set(picture, &Asset::projectID, std::optional(project));
    made(clip, builtIn().fluxSchnell.id);
    made(sound, builtIn().audio.first().id);
    inspect(picture);
    EXPECT_EQ(titles(actions.links()), "Use as Reference\nSave as Reference…");
    press(actions.links(), "Save as Reference…");
    ASSERT_TRUE(services.savedReferences.draft());
    EXPECT_EQ(services.savedReferences.draft()->projectID, project);
    EXPECT_EQ(services.savedReferences.draft()->assetIDs, QList{picture->id});

    // One saved reference with this picture is named on the button and opens at once. With a
    // second one the button reads "Edit Reference…" and leads to a choice.
    insert(SavedReference("Red Fox", "Character", std::nullopt, {picture->id}, {}, {}));
    EXPECT_EQ(titles(actions.links()), "Use as Reference\nEdit Reference “Red Fox”…\nSave as New Reference…");
    EXPECT_TRUE(press(actions.links(), "Edit Reference “Red Fox”…").isEmpty());
    EXPECT_EQ(services.savedReferences.draft()->name, "Red Fox");

    insert(SavedReference("Old Fox", "Character", project, {picture->id}, {}, {}));
    const QList<Choice> choices = press(actions.links(), "Edit Reference…");
    ASSERT_EQ(choices.size(), 2);
    // Each choice adds where the reference belongs: the project's name, or "Global" for one saved
    // without a project. The one saved last is listed first here.
    EXPECT_EQ(choices[0].title, "Old Fox · Forest…");
    EXPECT_EQ(choices[1].title, "Red Fox · Global…");

    press(actions.links(), "Use as Reference");
    EXPECT_EQ(state.request().referenceIDs, QList{picture->id});

    inspect(clip);
    EXPECT_EQ(titles(actions.links()), "Reuse Settings");
    inspect(sound);
    EXPECT_EQ(titles(actions.links()), "Reuse Settings");
    services.curation.trash({picture->id});
    inspect(picture);
    EXPECT_FALSE(actions.isOffered());
}

TEST_F(Actions, OpenTheToolsForClipsAndSounds)
{
    const Asset *clip = add("fox.mp4", MediaType::video), *next = add("den.mp4", MediaType::video);
    const Asset *sound = add("fox.wav", MediaType::audio);
    // Gathers kind and items of each tool as it is opened, since the next press replaces the tool
    // in the sheets.
    std::vector<std::pair<ClipTool::Kind, QList<QUuid>>> opened;
    const auto follow = [&](const QString &title) {
        press(actions.tools(), title);
        opened.emplace_back(services.sheets.clipTool()->kind, services.sheets.clipTool()->assetIDs);
    };
    inspect(clip);
    EXPECT_EQ(titles(actions.tools()), "Trim…\nAdd Sound…\nJoin Scene…\nSave Frame\nLineage");
    EXPECT_FALSE(isEnabled("Join Scene…")) << "nothing continues it";
    const Asset *frame = add("frame.png");
    // A scene goes on through a frame: the clip gave the frame, and the next clip was made from
    // it. Both links are needed before Join Scene… finds {clip, next}.
    link(clip, frame, RelationshipType::frameOf);
    link(frame, next, RelationshipType::imageToVideo);
    EXPECT_TRUE(isEnabled("Join Scene…"));
    follow("Join Scene…");

    inspect(sound);
    EXPECT_EQ(titles(actions.tools()), "Add to Clip…\nTrim…\nJoin…\nClean Up…\nSplit into Parts…\nPull Out…\nExtend…\nLineage");
    follow("Add to Clip…");
    follow("Join…");
    // The sound's Join… opens with the sound alone, while Join Scene… brings both clips along.
    EXPECT_EQ(opened,
        (std::vector<std::pair<ClipTool::Kind, QList<QUuid>>>{
            {ClipTool::join, {clip->id, next->id}}, {ClipTool::layUnder, {sound->id}}, {ClipTool::join, {sound->id}}}));
}

TEST_F(Actions, TellOfASavedFrameOnlyAtItsOwnClip)
{
    const Asset *a = addClip("a.mp4"), *b = addClip("b.mp4"), *damaged = add("c.mp4", MediaType::video);
    inspect(a);
    saveFrame("Last Frame");
    EXPECT_TRUE(actions.isSaving());
    // The work for the first clip still runs here. isSaving() tells of the shown item only, while
    // busy() covers the work whichever item is shown, so the wait below goes by busy().
    inspect(b);
    EXPECT_FALSE(actions.isSaving());
    Studio::runUntil([&] { return !actions.busy(); });
    EXPECT_EQ(actions.note(), "");

    saveFrame("First Frame");
    Studio::runUntil([&] { return !actions.busy(); });
    EXPECT_FALSE(actions.isSaving());
    EXPECT_TRUE(actions.note().startsWith("Saved ")) << actions.note().toStdString();
    EXPECT_TRUE(actions.note().endsWith(". Find it in this clip's lineage or the gallery."));

    // The note of the clip before must not show up here, and the failure goes to an alert instead
    // of a note.
    inspect(damaged);
    saveFrame("First Frame");
    Studio::runUntil([&] { return !actions.busy(); });
    EXPECT_FALSE(actions.isSaving());
    EXPECT_EQ(actions.note(), "");
    EXPECT_FALSE(services.alerts.question().title.isEmpty()) << "the window tells what went wrong";
}

TEST_F(Actions, TellARequestInWords)
{
    const auto facts = [this](const GenerationRequest &request) {
        QStringList lines;
        for (const DetailLine &line : requestFacts(request, services.catalog))
            lines.append(line.id + u": "_s + line.value);
        return lines.join(u'\n').toStdString();
    };
    // A model that the catalog doesn't know is told by its ID. 1500 in a_ms becomes 1.5 s, and
    // "true" becomes Yes. " 8" keeps its space, hence the two after the colon, and "8s" is no
    // plain number and stays as it is. The seed comes last, after the options.
    EXPECT_EQ(
        facts({.model = "gone/model",
            .size = "7x7",
            .count = 4,
            .seed = 5,
            .options = {{{"a_ms", "1500"}, {"duration", "8"}, {"guidance_scale", " 8"}, {"hd", "true"}, {"x_duration", "8s"}}}}),
        "Model: gone/model\nPaid with: My fal.ai key\nRatio: 7x7\nOutputs: 4\nA Ms: 1.5 s\nLength: 8 s\nGuidance Scale:  8\n"
        "Hd: Yes\nX Duration: 8s\nSeed: 5");
    // Zero seconds before the sound give no line at all, and neither do the count and the seed
    // that are left out.
    EXPECT_EQ(
        facts({.model = builtIn().extendSound.id, .options = {{{"extend_seconds_after", "10"}, {"extend_seconds_before", "0"}}}}),
        "Model: Stable Audio 3\nPaid with: My fal.ai key\nAdded after: 10 s");
}

TEST_F(Actions, AreThoseOfAJobOnlyWhileItsCardIsShown)
{
    const GenerationJob *failed = addJob({.prompt = "A fox"}, "failed", "No.");
    // Nothing fits this search, so the card is hidden. The focus itself is kept: clearing the
    // filter brings the job back without focusing it again.
    services.state.setFilter({.location = Place::all, .search = "whale"});
    focus(failed);
    EXPECT_EQ(inspector.shown(), Inspector::Nothing);
    services.state.clearFilters();
    EXPECT_EQ(inspector.shown(), Inspector::Job);
    EXPECT_EQ(job.retryTitle(), "Retry");
    services.state.setFilter({.location = Place::all, .search = "whale"});
    EXPECT_EQ(inspector.shown(), Inspector::Nothing);
    services.state.clearFilters();
    studio.jobs.queue().dismiss(failed->id);
    EXPECT_EQ(inspector.shown(), Inspector::Nothing);
}

TEST_F(Actions, OfferWhatFitsAJob)
{
    const Asset *picture = add("fox.png");
    // The first reference has an ID without an asset. It is left out of the list of references,
    // but the job's picture still goes by it and so has no name.
    const GenerationRequest request{
        .model = builtIn().fluxSchnell.id, .prompt = "A fox", .referenceIDs = {QUuid::createUuid(), picture->id}};
    const GenerationJob *failed = addJob(request, "failed", "Insufficient Pelora credits. No credits were taken.");
    focus(failed);
    EXPECT_EQ(inspector.shown(), Inspector::Job);
    EXPECT_EQ(job.title(), "Did not finish");
    EXPECT_EQ(job.references().size(), 1);
    EXPECT_EQ(job.picture().name, "") << "the first reference is gone";
    EXPECT_EQ(job.accountTitle(), "Buy Credits…");
    EXPECT_FALSE(job.isKept());

    // The account has to be known before credits are picked. The same failure then offers the own
    // key for a picture, but not for a sound.
    waited(studio.payment.account().refresh());
    studio.payment.billing().setPicked(Billing::credits);
    EXPECT_TRUE(job.ownKeyWaits());
    focus(addJob({.model = builtIn().stableEffect.id}, "failed", "Insufficient Pelora credits. No credits were taken."));
    EXPECT_EQ(job.accountTitle(), "Buy Credits…");
    EXPECT_FALSE(job.ownKeyWaits()) << "sounds are paid with credits";

    // A lost sign-in alone doesn't change the button of the job in focus, which failed for want of
    // credits. The next job failed over the sign-in itself and gets "Sign In…".
    gateway.expire(StandInGateway::token());
    EXPECT_EQ(failureOf(studio.payment.account().reload()), "Sign in again.");
    EXPECT_EQ(job.accountTitle(), "Buy Credits…") << "This one doesn't name credits.";
    focus(addJob({.provider = ProviderID::credits}, "failed", "Sign in again."));
    EXPECT_EQ(job.accountTitle(), "Sign In…");
    focus(failed);

    // Only fills the prompt bar with the old request; the failed job stays until it is dismissed.
    job.editAndRetry();
    EXPECT_EQ(state.text(), "A fox");
    EXPECT_EQ(failed->status, "failed");

    // Dismissing keeps the record: its status becomes cancelled and the detail says why.
    job.dismiss();
    EXPECT_EQ(failed->status, "cancelled");
    EXPECT_EQ(failed->detail, "Dismissed");
    EXPECT_EQ(inspector.shown(), Inspector::Item) << "the next cell has the focus";

    // At full size, Dismiss leads back.
    const GenerationJob *other = addJob(request, "failed", "No.");
    services.state.openGeneration(other->id, 0, {});
    EXPECT_EQ(inspector.shown(), Inspector::Job);
    job.dismiss();
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::gallery);
    EXPECT_EQ(other->status, "cancelled");
}
