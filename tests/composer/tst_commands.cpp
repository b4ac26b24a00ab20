#include "composer/composer_test.h"

using Step = StandInGateway::Step;

namespace {

class TypedCommands : public ComposerTest {
protected:
    TypedCommands() { state.setMode(ComposerMode::command); }

    // Runs a command, and returns what the bar says of it.
    QString run(const QString &text)
    {
        // An empty text leaves the draft alone, so run({}) submits what already stands there. The
        // tests use this to confirm a reviewed action or to try again.
        if (!text.isEmpty())
            state.updateLiveDraft(text);
        submit.run();
        // The submit may finish only in a later turn of the event loop; reading the message before
        // that would return an earlier state.
        Studio::runUntil([this] { return !submit.busy(); });
        return state.message().value_or(QString());
    }
    // The id must belong to an asset in the store, because the record is dereferenced unchecked.
    const Asset &item(const QUuid &id) const { return *store.tables().assets.record(id); }
    const GalleryFilter &filter() const { return services.state.filter(); }

    SubmitViewModel &submit = *composer.submit();
};

} // namespace

TEST_F(TypedCommands, WorkOnTheSelectedItems)
{
    const QUuid one = addItem("one.png");
    const QUuid other = addItem("other.png");
    // A deletion date is what makes this item trashed. Alone it counts as no selection; beside
    // others it is passed over.
    const QUuid trashed = addItem("trashed.png", [](Asset &asset) { asset.deletedAt = Date::now(); });
    const std::pair<const char *, const char *> withoutSelection[] = {
        {"mark these as final", "Select media to change its status."},
        {"favorite these", "Select the media you want to favorite first."},
        {"move these to Campaign", "Select the media you want to move first."},
    };
    services.state.select({trashed}, trashed);
    for (const auto &[command, refusal] : withoutSelection) {
        EXPECT_EQ(run(command), refusal);
        EXPECT_TRUE(state.isError());
        // A refused command stays in the field so that it can be corrected, while a successful one
        // clears it.
        EXPECT_EQ(state.text(), command);
    }

    services.state.select({one, other, trashed}, one);
    EXPECT_EQ(run("mark these as final"), "Marked selected media as Final.");
    EXPECT_FALSE(state.isError());
    EXPECT_EQ(state.text(), "");
    EXPECT_EQ(item(one).statusRaw, "final");
    EXPECT_EQ(item(other).statusRaw, "final");
    EXPECT_EQ(item(trashed).statusRaw, "draft");
    EXPECT_EQ(run("favorite these"), "Selected media added to Favorites.");
    EXPECT_TRUE(item(one).favorite && item(other).favorite && !item(trashed).favorite);
    EXPECT_EQ(run("remove favorites"), "Selected media removed from Favorites.");
    EXPECT_FALSE(item(one).favorite);

    EXPECT_EQ(run("compare these"), "Comparing 2 assets.");
    const ContactSheet &sheet = *store.tables().contactSheets.rows().first();
    // Compared as sets, so the order of the assets on the sheet doesn't matter. The trashed item
    // was selected too but must not be on it.
    EXPECT_EQ(QSet<QUuid>(sheet.assetIDs.begin(), sheet.assetIDs.end()), QSet<QUuid>({one, other}));
    EXPECT_EQ(services.state.mode().sheet, (ContactSheetSource{ContactSheetSource::saved, {sheet.id}}));
    EXPECT_EQ(run("show lineage"), "Select a single asset to view its lineage.");
    // Only one of these two counts, which is too few for a sheet of 2–8 but exactly right for
    // lineage.
    services.state.select({one, trashed}, one);
    EXPECT_EQ(run("compare these"), "Select 2–8 assets to open a contact sheet.");
    EXPECT_EQ(run("show lineage"), "Showing generation history.");
    EXPECT_EQ(services.state.mode(), (WorkspaceMode{.kind = WorkspaceMode::lineage, .id = one}));
}

TEST_F(TypedCommands, MoveToTheOneProjectOfThatName)
{
    const QUuid id = addItem("one.png");
    store.library()->workspace().write(item(id).localFilePath, "x");
    EXPECT_EQ(run("create a project called “Été”"), "Created Été.");
    const QUuid projectID = *state.projectID();
    // Creating a project also makes it the composer's project and opens it in the gallery.
    EXPECT_EQ(filter().location, Place(projectID));

    services.state.select({id}, id);
    EXPECT_EQ(run("move these to Campaign"), "No project named “Campaign”.");
    // Moves both the gallery and the composer away from the project, so that the checks below can
    // hold only if the move itself brings them back.
    services.state.setFilter({.location = Place::all, .search = "x"});
    state.setProjectID({});
    // Names match regardless of case and of how accents are encoded: here each é is a letter plus
    // a combining mark. The answer uses the project's own spelling.
    EXPECT_EQ(run(u"move these to éTÉ"_s.normalized(QString::NormalizationForm_D)), "Moved selected media to Été.");
    EXPECT_EQ(item(id).projectID, projectID);
    // The filter is replaced as a whole, so the search for “x” is gone as well.
    EXPECT_EQ(filter(), (GalleryFilter{.location = projectID}));
    EXPECT_EQ(state.projectID(), projectID);

    // Differs from the first project only in case, so the name no longer picks out one project and
    // the command must refuse to choose.
    addProject("ÉTÉ");
    EXPECT_EQ(run("move these to Été"), "Several projects have that name. Use Move to Project in the inspector.");
}

TEST_F(TypedCommands, SearchAndFilterTheWholeLibrary)
{
    services.state.setFilter({.location = Place::inbox, .minimumRating = 3, .sort = GallerySort::name});
    EXPECT_EQ(run("find temple images"), "Searching your workspace for “temple”.");
    // A search starts over from the whole library: the inbox and the minimum rating are dropped,
    // and only the sort order survives.
    EXPECT_EQ(filter(), (GalleryFilter{.location = Place::all, .search = "temple", .sort = GallerySort::name}));
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::searchResults);
    EXPECT_EQ(run("show final images"), "Library filter applied.");
    // The next filter command replaces the last one, so “temple” isn't combined with the status.
    EXPECT_EQ(filter(), (GalleryFilter{.location = Place::all, .status = "final", .sort = GallerySort::name}));

    run("find images I generated last week");
    ASSERT_TRUE(filter().generatedInterval);
    const auto [start, end] = *filter().generatedInterval;
    const QDate first = start.toDateTime().toLocalTime().date();
    // Weeks begin on different days in different regions, so the expected start is taken from the
    // system locale.
    EXPECT_EQ(first.dayOfWeek(), QLocale::system().firstDayOfWeek());
    // Compared as local dates because a week in which the clocks change isn't 7 × 24 hours long.
    EXPECT_EQ(end.toDateTime().toLocalTime().date(), first.addDays(7));
    // Holds on whatever day the test runs: if today is the third day of this week, seven days ago
    // was the third day of the last one.
    EXPECT_TRUE(filter().generatedInterval->contains(Date::from(QDateTime::currentDateTime().addDays(-7))));

    EXPECT_EQ(run("back to gallery"), "Back to the gallery.");
    EXPECT_EQ(filter(), (GalleryFilter{.location = Place::all, .sort = GallerySort::name}));
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::gallery);
}

namespace {

// Adds a gateway that reads every instruction as “set the status to final” unless a test tells it
// otherwise.
class Interpretation : public TypedCommands {
protected:
    Interpretation()
    {
        services.settings.set("interpretWithAI", true);
        gateway.interpretAs(QJsonObject{{"action", "status"}, {"status", "final"}});
    }
    // How often commands were paid for.
    int paid() const { return gateway.charges(); }
    const QList<ExtraCharge> &charges() const { return store.extraCharges().entries; }
};

} // namespace

TEST_F(Interpretation, IsCarriedOutOnceItWasReviewed)
{
    const QUuid one = addItem("one.png");
    const QUuid other = addItem("other.png");
    state.setProjectID(addProject("Campaign"));
    // An archived project must not be sent: the context below lists “Campaign” alone.
    services.projects.archiveProject(addProject("Old"), true);
    services.state.select({one}, one);

    EXPECT_EQ(run("these are done"), "Interpreted · 4 credits. Review the action, then press Run or Generate.");
    const QJsonObject context{{"projects", QJsonArray{"Campaign"}}, {"selectionCount", 1}, {"currentProject", "Campaign"}};
    EXPECT_EQ(gateway.operations().first().input, (QJsonObject{{"text", "these are done"}, {"context", context}}));
    EXPECT_EQ(submit.review(), "Review: status · final");
    EXPECT_EQ(submit.title(), "Run");
    // Interpreting only proposes the action; the item is untouched until the second submit.
    EXPECT_EQ(item(one).statusRaw, "draft");

    services.state.select({other}, other);
    // A review holds only for the selection it was made for. The refusal keeps it, though, so with
    // the first selection back the next run carries it out.
    EXPECT_EQ(run({}), "The selection changed. Re-enter the instruction to review it for this selection.");
    services.state.select({one}, one);
    EXPECT_EQ(run({}), "Marked selected media as Final.");
    EXPECT_EQ(item(one).statusRaw, "final");
    EXPECT_EQ(submit.review(), "");
    // Three submits, one charge: neither the refusal nor the confirmation asks the gateway again.
    EXPECT_EQ(paid(), 1);
    ASSERT_EQ(charges().size(), 1);
    EXPECT_EQ(charges().first().detail, "these are done");
    EXPECT_EQ(charges().first().credits, 4);

    // An edit takes it back.
    gateway.setPrice({}, QJsonObject{{"credits", 1}});
    // The same words are asked and paid for anew, since their earlier review was used up when it
    // was carried out.
    EXPECT_EQ(run("these are done"), "Interpreted · 1 credit. Review the action, then press Run or Generate.");
    state.updateLiveDraft("these are done not");
    EXPECT_EQ(submit.review(), "");
}

TEST_F(Interpretation, IsPaidOnceWhenItsAnswerGetsLost)
{
    // The gateway has taken the instruction by then; only its answer is replaced, so the composer
    // sees a failure for something that was accepted.
    gateway.onAnswer([](Step step, HttpAnswer &answer) {
        if (step == Step::Interpret)
            answer = {.status = 502};
    });
    run("these are done");
    EXPECT_TRUE(state.isError());
    EXPECT_EQ(state.text(), "these are done");
    const QList<AcceptedQuestion> kept = AcceptedQuestion::in(store.library()->workspace());
    ASSERT_EQ(kept.size(), 1) << "The next start needs the key.";
    // The key kept on disk is the one the gateway got, which lets a retry refer to the same
    // operation instead of starting a second one.
    EXPECT_EQ(uuidText(kept.first().id), gateway.operations().first().key);
    gateway.onAnswer({});
    // Submits the unchanged text again, which fetches the result of the first operation; the count
    // stays at one.
    run({});
    EXPECT_EQ(submit.review(), "Review: status · final");
    EXPECT_EQ(gateway.operations().size(), 1);

    // What has ended is asked anew.
    gateway.endAs("failed", "Too hard.");
    EXPECT_EQ(run("these are done, too"), "Too hard.");
    gateway.endAs("complete");
    // The failed operation can't be resumed, so even the same text starts a new one: one lost, one
    // failed and one complete make three.
    run({});
    EXPECT_EQ(submit.review(), "Review: status · final");
    EXPECT_EQ(gateway.operations().size(), 3);
}

TEST_F(Interpretation, IsWorthlessOnceAnythingHasChanged)
{
    // Holds the operation unfinished, which leaves time to change the context while the answer is
    // still due.
    gateway.holdAt("running");
    state.updateLiveDraft("these are done");
    submit.run();
    EXPECT_TRUE(submit.isInterpreting());
    EXPECT_EQ(submit.title(), "Interpreting…");
    // A submit during interpretation must do nothing; the single operation at the end proves it.
    submit.run();
    // The project may change only after the gateway has the question, or the new project would
    // already be part of the context sent.
    Studio::runUntil([this] { return !gateway.operations().isEmpty(); });
    state.setProjectID(addProject("Campaign"));
    gateway.holdAt({});
    Studio::runUntil([this] { return !submit.busy(); });
    EXPECT_EQ(state.message(), "Context changed during interpretation. No action was executed. Re-enter your instruction.");
    EXPECT_EQ(submit.review(), "");
    EXPECT_EQ(gateway.operations().size(), 1);
}

TEST_F(Interpretation, RefusesWhatItCannotTrust)
{
    // No action at all, an action the app doesn't know, and one that is known but belongs to the
    // other mode. Each is refused without leaving a review that a second submit could run.
    const std::pair<QJsonValue, const char *> cases[] = {
        {QJsonValue(), "No action returned by interpreter."},
        {QJsonObject{{"action", "erase"}}, "The interpreter returned an unsupported action. Nothing was executed."},
        {QJsonObject{{"action", "generate"}, {"prompt", "a fox"}},
            "This describes media generation. Switch to Generate to submit it to your selected models."},
    };
    for (const auto &[action, refusal] : cases) {
        gateway.interpretAs(action);
        EXPECT_EQ(run("these are done"), refusal);
        EXPECT_EQ(submit.review(), "");
    }
    EXPECT_EQ(charges().size(), paid()) << "They are paid for all the same.";
    // What this computer understands is never sent.
    const int asked = int(gateway.operations().size());
    run("show gallery");
    run("animate this");
    services.settings.remove("interpretWithAI");
    EXPECT_EQ(run("these are done"), "Enter an app command, or switch to Generate to create an image.");
    EXPECT_EQ(gateway.operations().size(), asked);
}
