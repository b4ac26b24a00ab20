/*
 * Checks what the history tells about generation jobs: status, cost, outputs, search and the
 * actions offered. Jobs are written as plain rows with add(), or run by the queue against a test
 * provider. The history turns them into HistoryEntry values in a list model, and the tests read
 * these back by row or by id. The fixture switches to the history first, since the list holds back
 * its updates while another mode is shown. Text and amounts are compared exactly, so a change of
 * wording fails here.
 */
#include "gallery/gallery.h"
#include "history/history.h"
#include "history/history_cost.h"
#include "jobs/jobs_test.h"
#include "model/built_in_models.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QSignalSpy>

namespace {

class HistoryList : public JobsTest {
protected:
    HistoryList() { services.state.setMode({WorkspaceMode::activity}); }

    // A job that is only a row.
    QUuid add(
        const GenerationRequest &request, QLatin1String status, const QString &detail = {},
        const std::optional<QString> &error = {}, const std::function<void(GenerationJob &)> &change = [](GenerationJob &) {})
    {
        GenerationJob job(std::nullopt, request);
        // Each job is 60 seconds later than the one before, so the last one added is row 0. The
        // clock starts about eleven and a half days in the past, which leaves jobs run by the
        // queue newer than these.
        job.createdAt = m_time = m_time + 60.;
        change(job);
        store.requireLibrary().edit([&](Edit &edit) { setStatus(edit, edit.insert(job), status, detail, error); });
        return job.id;
    }
    void addOutput(const QUuid &jobID, const QString &name, std::optional<double> dollars, std::optional<double> credits = {})
    {
        Asset asset(std::nullopt, MediaType::image, u"Inbox/generated/"_s + name, name, {});
        Generation generation(asset.id, job(jobID), request(jobID), nullptr, 1, {});
        if (dollars)
            generation.recordCost({.perImageUSD = *dollars, .credits = credits});
        store.requireLibrary().edit([&](Edit &edit) {
            edit.insert(asset);
            edit.insert(generation);
        });
    }
    // Waits until the search has been answered.
    std::string found(const QString &query)
    {
        view.search().setText(query);
        QStringList prompts;
        for (int row = 0; row < jobs.rowCount(); ++row)
            prompts.append(entry(row).prompt);
        return prompts.join(u' ').toStdString();
    }
    HistoryEntry entry(int row) const { return jobs.index(row, 0).data(Qt::UserRole).value<HistoryEntry>(); }
    // The job has to be in the list as it is searched at the moment, for the loop ends on a match
    // and not at the last row.
    HistoryEntry entry(const QUuid &id) const
    {
        int row = 0;
        while (entry(row).id != id)
            ++row;
        return entry(row);
    }

    Services &services = studio.services;
    // The order matters: the history takes its items from the gallery, and view and jobs refer
    // into the history, so each is built after what it uses.
    Gallery gallery{services.shell, studio.payment.billing(), studio.jobs};
    History history{services.shell, studio.payment.billing(), studio.jobs, gallery.items()};
    HistoryViewModel &view = history.view();
    QAbstractItemModel &jobs = *view.jobs();

private:
    Date m_time = Date::now() + -1e6;
};

} // namespace

TEST(HistoryCost, ExactLines)
{
    using Amounts = QList<std::optional<double>>;
    const struct {
        // One entry stands for one output, and an empty entry for an amount that was not recorded.
        // Recorded credits are added up, as in 4 + 4 + 4 = 12. Where there are none, they are
        // worked out from the dollars at one cent a credit, so 0.035 gives 3.5, and the dollars
        // are marked as approximate. Without any dollars the line is "Not recorded", even with 5
        // credits known.
        Amounts dollars, credits;
        const char *withKey;
        const char *withoutKey;
    } cases[] = {
        {{0.04}, {4}, "4 credits ($0.04)", "4 credits"},
        {{0.04, 0.04, 0.04}, {4, 4, 4}, "12 credits ($0.12) for 3 outputs", "12 credits for 3 outputs"},
        {{0.01}, {1}, "1 credit ($0.01)", "1 credit"},
        {{0.025}, {2.5}, "2.50 credits ($0.03)", "2.50 credits"},
        {{15}, {1500}, "1500 credits ($15.00)", "1500 credits"},
        {{0.035}, {{}}, "≈ $0.035", "3.5 credits"},
        {{0.25}, {{}}, "≈ $0.25", "25 credits"},
        {{0}, {{}}, "≈ $0.000", "0 credits"},
        {{0.0003}, {{}}, "< $0.001", "< 0.1 credits"},
        {{0.004}, {0.4}, "0.40 credits (< $0.01)", "0.40 credits"},
        {{0.05, {}}, {{}, {}}, "≈ $0.050 for 2 outputs", "5 credits for 2 outputs"},
        {{0.05, {}}, {5, 5}, "10 credits ($0.05) for 2 outputs", "10 credits for 2 outputs"},
        {{{}}, {5}, "Not recorded", "Not recorded"},
        {{}, {}, "Not recorded", "Not recorded"},
    };
    for (const auto &each : cases) {
        EXPECT_EQ(historyCost(each.dollars, each.credits, true), QString(each.withKey));
        EXPECT_EQ(historyCost(each.dollars, each.credits, false), QString(each.withoutKey));
    }
}

TEST_F(HistoryList, EveryJobTellsItsStory)
{
    EXPECT_EQ(view.emptyTitle(), u"No generations yet"_s);
    const QUuid comparison = QUuid::createUuid();
    const QUuid done = add(
        {.provider = ProviderID::credits, .prompt = "A fox", .comparisonID = comparison}, JobStatus::completed, u"Completed"_s);
    // Number 10 is added first but comes last when names are sorted by their numbers, so fox-2
    // leads. Four outputs are shown and the fifth becomes +1.
    for (const char *name : {"fox-10.png", "fox-2.png", "fox-3.png", "fox-4.png", "fox-5.png"})
        addOutput(done, QString::fromLatin1(name), 0.04, 4);
    const QUuid failed = add({.model = "somebody/else"}, JobStatus::failed, {}, u"No more"_s);
    // A request that cannot be parsed costs the entry its prompt, model and payer, but the job can
    // still be retried.
    const QUuid unreadable = add({.prompt = "A hare"}, JobStatus::cancelled, u"Cancelled"_s, {},
        [](GenerationJob &job) { job.requestData = QByteArray("{"); });
    const QUuid running = add({.prompt = "An owl"}, JobStatus::generating, u"Almost there"_s);

    ASSERT_EQ(jobs.rowCount(), 4);
    EXPECT_EQ(view.emptyTitle(), QString());
    EXPECT_EQ(entry(0).id, running);
    EXPECT_TRUE(entry(0).active && entry(0).offer == JobOffer::none);
    EXPECT_EQ(entry(0).cost, u"Pending"_s);
    EXPECT_EQ(entry(0).status, u"Generating"_s);

    const HistoryEntry lost = entry(unreadable);
    EXPECT_EQ(lost.prompt, u"Request unavailable"_s);
    EXPECT_EQ(lost.model + lost.paidWith, u"UnknownUnknown"_s);
    EXPECT_TRUE(lost.offer == JobOffer::retry && !lost.hasPrompt);

    const HistoryEntry wrong = entry(failed);
    EXPECT_EQ(wrong.prompt, u"None"_s);
    EXPECT_EQ(wrong.outcomeTitle + wrong.outcome, u"ErrorNo more"_s);
    EXPECT_EQ(wrong.paidWith, u"My fal.ai key"_s);
    EXPECT_EQ(wrong.modelID, u"somebody/else"_s);

    const HistoryEntry made = entry(done);
    EXPECT_EQ(made.cost, u"20 credits ($0.20) for 5 outputs"_s);
    EXPECT_EQ(made.paidWith, u"Pelora Credits"_s);
    EXPECT_EQ(made.outputs.size(), 4);
    EXPECT_EQ(made.outputs.first().tip, u"Show fox-2.png"_s);
    EXPECT_EQ(made.moreOutputs, u"+1"_s);
    EXPECT_EQ(made.offer, JobOffer::none);

    view.openOutput(made.outputs.first().id);
    EXPECT_EQ(services.state.mode().id, made.outputs.first().id);
    view.openComparison(done);
    EXPECT_EQ(services.state.mode().sheet, (ContactSheetSource{ContactSheetSource::batch, {comparison}}));
}

TEST_F(HistoryList, NothingIsCalledFreeThatWasPaid)
{
    // The remote state tells how far the work got at the provider, and the cost line follows from
    // it: accepted work may have been charged, paid work was, and a failed job that was unsent or
    // ended shows no charge.
    const auto stopped = [&](ProviderID provider, QLatin1String status, RemoteState state, const char *detail = "") {
        return add({.provider = provider, .prompt = "A fox"}, status, QString::fromLatin1(detail), {},
            [&](GenerationJob &job) { job.remoteStateRaw = rawText(state); });
    };
    const auto cost = [&](const QUuid &id) { return entry(id).cost.toStdString(); };
    EXPECT_EQ(cost(stopped(ProviderID::credits, JobStatus::failed, RemoteState::ended)), "Nothing charged");
    EXPECT_EQ(cost(stopped(ProviderID::fal, JobStatus::failed, RemoteState::unsent)), "None recorded");
    EXPECT_EQ(cost(stopped(ProviderID::credits, JobStatus::cancelled, RemoteState::accepted)), "May have been charged");
    const QUuid paid = stopped(ProviderID::credits, JobStatus::cancelled, RemoteState::paid);
    EXPECT_EQ(cost(paid), "Charged");
    ExtraCharge charge;
    // The charge carries the id of the job, which is how its amount comes to replace the plain
    // "Charged".
    charge.id = paid;
    charge.usd = 0.12;
    charge.credits = 12;
    store.extraCharges().add({charge});
    EXPECT_EQ(cost(paid), "12 credits ($0.12)");
}

TEST_F(HistoryList, AllWordsOfASearchOccurSomewhere)
{
    add({.provider = ProviderID::credits, .model = builtIn().fluxSchnell.id, .prompt = "café"}, JobStatus::completed);
    const QUuid owl = add({.model = "old/one", .prompt = "owl"}, JobStatus::generating, u"Step 1"_s);
    add({.model = builtIn().fluxSchnell.id, .prompt = "Fox\nasleep"}, JobStatus::failed, {}, u"Too dark"_s);
    Studio::runUntil([&] { return found(u"zebra"_s).empty(); });
    EXPECT_EQ(view.emptyTitle(), u"Nothing in your history matches"_s);
    EXPECT_TRUE(view.isSearching());

    // Every word has to occur, and the words may lie in different fields: "gen step" takes
    // Generating and Step 1. Case is ignored but accents are not, so cafe misses café, while an e
    // followed by a combining accent equals é. A blank search finds everything, newest first.
    const std::pair<const char *, const char *> answers[] = {{" \n", "Fox\nasleep owl café"}, {"FLUX failed", "Fox\nasleep"},
        {"dark asleep fox", "Fox\nasleep"}, {"cafe", ""}, {"CAFÉ", "café"}, {"cafe\u0301", "café"}, {"credits", "café"},
        {"key", "Fox\nasleep owl"}, {"gen step", "owl"}, {"old/o", "owl"}, {"asleep too", "Fox\nasleep"}};
    for (const auto &[query, answer] : answers)
        EXPECT_EQ(found(QString::fromUtf8(query)), answer) << query;

    // Jobs come, change and go while their list is searched.
    found(u"step"_s);
    // The owl matched by its detail, Step 1. The new detail drops it from the list without a new
    // search.
    const JobRecord record{store.library(), owl};
    record.setStatus(JobStatus::completed, u"Done"_s);
    EXPECT_EQ(jobs.rowCount(), 0);
    add({.prompt = "stepping stones"}, JobStatus::queued);
    add({.prompt = "a fox"}, JobStatus::queued);
    EXPECT_EQ(jobs.rowCount(), 1);
    EXPECT_EQ(found({}), "a fox stepping stones Fox\nasleep owl café");
    add({.prompt = "Işık, İstanbul"}, JobStatus::queued);
    EXPECT_EQ(found(u"ışık istanbul"_s), "Işık, İstanbul");
}

TEST_F(HistoryList, NothingIsToldAnewWhileNobodyLooks)
{
    const QUuid id = add({.prompt = "A fox"}, JobStatus::generating);
    services.state.setMode({});
    const QSignalSpy changes(&jobs, &QAbstractItemModel::dataChanged);
    // The list stays silent about this while hidden and catches up with one signal on return.
    JobRecord{store.library(), id}.setStatus(JobStatus::completed, u"Done"_s);
    EXPECT_EQ(changes.size(), 0);
    services.state.setMode({WorkspaceMode::activity});
    EXPECT_EQ(changes.size(), 1);
}

TEST_F(HistoryList, PromptsAreCopiedAndRequestsShown)
{
    const QUuid a = add({.prompt = "A fox"}, JobStatus::failed), b = add({.prompt = "An owl"}, JobStatus::failed);
    // An hour keeps the mark on a from running out, so it is the copy of b that clears it. A
    // millisecond then lets the mark on b expire.
    view.copiedTime = std::chrono::hours(1);
    view.copyPrompt(a);
    EXPECT_TRUE(entry(a).copied);
    view.copiedTime = std::chrono::milliseconds(1);
    view.menu(b).first().choose();
    EXPECT_EQ(QGuiApplication::clipboard()->text(), u"An owl"_s);
    EXPECT_TRUE(entry(b).copied && !entry(a).copied);
    Studio::runUntil([&] { return !entry(b).copied; });

    view.toggleDetails(a);
    EXPECT_TRUE(entry(a).open && entry(a).details.contains(u"1024x1024"_s));
    view.toggleDetails(a);
    EXPECT_FALSE(entry(a).open);
}

TEST_F(HistoryList, KeptResultsAreSavedFromThereAfterDismiss)
{
    const QUuid id = runWithoutSaving();
    Studio::runUntil([&] { return entry(id).isKept(); });
    EXPECT_EQ(entry(id).retryTitle(), u"Save Result"_s);
    // Dismissing the job leaves its kept result, so saving needs no second job at the provider,
    // whose count stays 1.
    queue.dismiss(id);
    EXPECT_TRUE(entry(id).isKept());
    EXPECT_EQ(view.menu(id).last().title, u"Save Raw Result"_s);
    view.saveRawResult(id);
    Studio::runUntil([&] { return entry(id).outputs.size() == 1; });
    EXPECT_EQ(entry(id).offer, JobOffer::none);
    EXPECT_EQ(provider.jobs().size(), 1);
}

TEST_F(HistoryList, JobsAreCancelledAndRetriedFromThere)
{
    // Held work cannot finish before it is cancelled. The hold is lifted before the retry, which
    // runs under the same id.
    provider.hold(true);
    const QUuid id = enqueue();
    EXPECT_EQ(jobs.rowCount(), 1);
    view.cancel(id);
    studio.runUntilIdle();
    EXPECT_EQ(entry(id).status, u"Cancelled"_s);
    provider.hold(false);
    view.menu(id).last().choose();
    Studio::runUntil([&] { return entry(id).outputs.size() == 1; });
    EXPECT_EQ(entry(id).status, u"Completed"_s);
}
