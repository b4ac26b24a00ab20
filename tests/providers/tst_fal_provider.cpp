#include "media/inspect.h"
#include "providers/runner.h"
#include "support/faults.h"
#include "support/media_files.h"

#include <QCoreApplication>
#include <QImage>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <csignal>

using namespace std::chrono_literals;
using Cut = HttpAnswer::Cut;
using Step = QueueProvider::Step;

namespace {

QList<QByteArray> contents(const QList<GeneratedOutput> &outputs)
{
    QList<QByteArray> all;
    for (const GeneratedOutput &output : outputs) {
        QFile file(output.file);
        EXPECT_TRUE(file.open(QFile::ReadOnly));
        all.append(file.readAll());
    }
    return all;
}

QList<QByteArray> made(const QueueProvider &remote)
{
    QList<QByteArray> all;
    for (const QueueProvider::Output &output : remote.jobs().value(0).outputs)
        all.append(output.bytes);
    return all;
}

class Generation : public testing::Test {
protected:
    Generation()
    {
        request.model = u"somebody/animate"_s;
        request.prompt = u"@First in the rain"_s;
        request.count = 2;
        attach("First");
    }

    void attach(const char *name, std::optional<QString> role = {})
    {
        const QString label = QString::fromLatin1(name);
        references.append(makePicture(folder.filePath(label + u".png"_s)));
        request.referenceIDs.append(QUuid::createUuid());
        m_bindings.append({.assetID = request.referenceIDs.last(), .label = label, .role = role});
        request.referenceBindings = m_bindings;
    }

    // The run that follows on another one, perhaps on its death.
    void expectResult(const QueueProvider &provider, const QString &workspace) const
    {
        const QList<GeneratedOutput> outputs = Runner(provider.hosts(), workspace).run(request, references);
        EXPECT_TRUE(contents(outputs) == made(provider));
        EXPECT_EQ(provider.jobs().size(), 1);
        EXPECT_FALSE(provider.keyLeaked());
    }

    QString newWorkspace() { return folder.filePath(QString::number(++m_workspaces)); }

    const QTemporaryDir folder;
    GenerationRequest request;
    QStringList references;
    QueueProvider remote;

private:
    QList<ReferenceBinding> m_bindings;
    int m_workspaces = 0;
};

} // namespace

TEST_F(Generation, RunsFromUploadToFile)
{
    attach("Last", u"End frame"_s);
    attach("Third");
    Runner runner(remote.hosts(), newWorkspace());
    const QList<GeneratedOutput> outputs = runner.run(request, references);
    ASSERT_EQ(outputs.size(), 2);
    EXPECT_EQ(contents(outputs), made(remote));
    EXPECT_EQ(outputs[1].ext, u"png"_s);
    EXPECT_EQ(outputs[1].seed, 42);
    EXPECT_EQ(runner.results.load(), outputs);

    ASSERT_EQ(remote.jobs().size(), 1);
    const QueueProvider::Job sent = remote.jobs().first();
    EXPECT_EQ(sent.model, request.model);
    EXPECT_EQ(sent.input[u"prompt"].toString(), request.submittedPrompt());
    EXPECT_EQ(sent.input[u"image_urls"].toArray().size(), 2);
    EXPECT_FALSE(QImage::fromData(remote.uploaded(sent.input[u"end_image_url"].toString())).isNull());

    QStringList messages;
    for (const ProviderUpdate &update : runner.updates)
        messages.append(update.message);
    messages.removeDuplicates();
    const QStringList expected{u"Uploading reference 1 of 3…"_s, u"Uploading reference 2 of 3…"_s,
        u"Uploading reference 3 of 3…"_s, u"Sending to fal.ai…"_s, u"Waiting for fal.ai"_s, u"Queued at fal.ai"_s,
        u"Generating…"_s, u"Provider completed · downloading result"_s};
    EXPECT_EQ(messages, expected);
    const std::optional<GenerationCost> charge = runner.updates.last().charge;
    ASSERT_TRUE(charge && outputs[0].cost);
    EXPECT_DOUBLE_EQ(charge->perImageUSD, 2 * outputs[0].cost->perImageUSD);
    EXPECT_FALSE(remote.keyLeaked());
}

TEST_F(Generation, RefusesBeforeAnythingIsSent)
{
    Runner runner(remote.hosts(), newWorkspace());
    const auto refusal = [&](const GenerationRequest &refused) { return failureOf([&] { runner.run(refused, references); }); };
    GenerationRequest unknown = request;
    unknown.model = u"somebody/else"_s;
    EXPECT_EQ(refusal(unknown), u"This fal.ai model is no longer in your model list. Add it again from Browse Models."_s);
    GenerationRequest many = request;
    many.count = 5;
    EXPECT_EQ(refusal(many), u"Choose between 1 and 4 outputs."_s);
    EXPECT_TRUE(runner.updates.isEmpty());
}

// Whatever fails on the way, a request is submitted once, and the next run brings its result.
TEST_F(Generation, NoFaultSubmitsTwice)
{
    const QList<std::pair<const char *, std::function<void(HttpAnswer &)>>> faults{
        {"cut off", [](HttpAnswer &answer) { answer.cut = Cut::BeforeStatus; }},
        {"cut off in the body", [](HttpAnswer &answer) { answer.cut = Cut::InBody; }},
        {"no HTTP", [](HttpAnswer &answer) { answer.nonsense = "What?\r\n\r\n"; }},
        {"failed", [](HttpAnswer &answer) { answer = {.status = 503}; }},
        {"empty", [](HttpAnswer &answer) { answer = {}; }},
        {"no object",
            [](HttpAnswer &answer) {
                if (answer.body.startsWith('{'))
                    answer.body = "[]";
            }},
    };
    for (const Step step :
        {Step::Initiate, Step::Upload, Step::Submit, Step::Status, Step::Result, Step::Prices, Step::Download}) {
        for (const auto &[name, spoil] : faults) {
            SCOPED_TRACE(testing::Message() << "step " << int(step) << ": " << name);
            QueueProvider provider;
            std::atomic<bool> spoilt = false;
            provider.onAnswer([&](Step at, HttpAnswer &answer) {
                if (at == step && !spoilt.exchange(true))
                    spoil(answer);
            });
            const QString workspace = newWorkspace();
            try {
                Runner(provider.hosts(), workspace).run(request, references);
            } catch (const PeloraError &) {
            }
            // The user has to decide.
            if (step == Step::Submit)
                EXPECT_THROW(Runner(provider.hosts(), workspace).run(request, references), SubmissionUnclear);
            else
                expectResult(provider, workspace);
            EXPECT_EQ(provider.jobs().size(), 1);
        }
    }
}

TEST_F(Generation, ARefusalGivesItsReasonAndIsFinal)
{
    for (const Step step : {Step::Submit, Step::Result}) {
        QueueProvider provider;
        provider.refuse(step, u"The prompt is too long"_s);
        const QString workspace = newWorkspace();
        const auto run = [&] { Runner(provider.hosts(), workspace).run(request, references); };
        EXPECT_EQ(failureOf(run), u"Provider error 422: The prompt is too long"_s);
        EXPECT_THROW(run(), RemoteJobEnded);
    }
}

// To take a passing failure for the end would make Retry pay again.
TEST_F(Generation, OnlyTheModelsOwnErrorEndsAJobForGood)
{
    const std::tuple<Step, HttpAnswer, bool> cases[] = {
        {Step::Result, QueueProvider::error(500, "The model crashed"), true},
        {Step::Result, {.status = 500}, false},
        {Step::Result, QueueProvider::error(401, "Cannot access application"), false},
        {Step::Result, QueueProvider::error(429, QJsonArray{QJsonObject{{"msg", "Slow down"}}}), false},
        {Step::Result, QueueProvider::error(504, "Too slow", "request_timeout"), true},
        {Step::Result, QueueProvider::error(403, "User is locked. Reason: Exhausted balance."), false},
        {Step::Status, QueueProvider::error(404, "Request not found"), false},
        {Step::Result, QueueProvider::error(404, "Request not found"), false},
        {Step::Status, {.status = 503}, false},
        {Step::Status, QueueProvider::error(500, "Internal Server Error"), false},
        {Step::Download, {.status = 503}, false},
        {Step::Download, {.status = 403}, false},
    };
    for (const auto &[at, spoilt, final] : cases) {
        SCOPED_TRACE(testing::Message() << int(at) << ' ' << spoilt.status << spoilt.body.constData());
        QueueProvider provider;
        provider.onAnswer([at = at, spoilt = spoilt](Step step, HttpAnswer &answer) {
            if (step == at)
                answer = spoilt;
        });
        const QString workspace = newWorkspace();
        try {
            Runner(provider.hosts(), workspace).run(request, references);
            ADD_FAILURE();
        } catch (const PeloraError &error) {
            EXPECT_EQ(dynamic_cast<const RemoteJobEnded *>(&error) != nullptr, final) << error.what();
        }
        provider.onAnswer({});
        if (!final)
            expectResult(provider, workspace);
    }
}

TEST_F(Generation, AJobIsGoneOnlyAnHourAfterTheProviderLastKnewIt)
{
    const auto hoursLater = [&](Runner &runner) {
        runner.kept.handle->knownAt = *runner.kept.handle->knownAt + -2. * 3600;
        return failureOf([&] { runner.run(request, references); });
    };
    for (const bool finished : {false, true}) {
        QueueProvider provider;
        provider.onAnswer([&](Step step, HttpAnswer &answer) {
            if (step == (finished ? Step::Result : Step::Status))
                answer = {.status = 503};
        });
        const QString workspace = newWorkspace();
        EXPECT_THROW(Runner(provider.hosts(), workspace).run(request, references), PeloraError);
        provider.onAnswer({});
        provider.finishAll();
        provider.forgetJobs();

        Runner soon(provider.hosts(), workspace);
        EXPECT_EQ(failureOf([&] { soon.run(request, references); }), u"Provider error 404: Request not found"_s);
        Runner late(provider.hosts(), workspace);
        EXPECT_EQ(hoursLater(late), u"fal.ai no longer has this result."_s);
        // What was seen finished is paid.
        EXPECT_EQ(late.updates.last().charge.has_value(), finished);
        EXPECT_EQ(provider.jobs().size(), 1);
    }
}

TEST_F(Generation, OfACancelledJobNothingNeedBeWaitedFor)
{
    for (const bool queued : {true, false}) {
        QueueProvider provider;
        provider.hold(true);
        Runner runner(provider.hosts(), newWorkspace());
        std::stop_source stop;
        runner.afterStoring = [&] {
            if (runner.updates.last().message == (queued ? u"Waiting for fal.ai"_s : u"Generating…"_s))
                stop.request_stop();
        };
        EXPECT_THROW(runner.run(request, references, stop.get_token()), Cancelled);
        EXPECT_EQ(waited(runner.provider.cancelJob(*runner.kept.handle, QueueProvider::key())), CancelOutcome::Accepted);
        runner.kept.handle->cancelled = true;
        EXPECT_THROW(runner.run(request, references), RemoteJobEnded);
        EXPECT_FALSE(runner.updates.last().charge);
    }
}

// The provider forgets its answer after an hour, and the files only after a week.
TEST_F(Generation, AFileThatPassinglyFailsIsFetchedLaterWithoutTheProvidersHelp)
{
    std::atomic<int> downloads = 0;
    remote.onAnswer([&](Step step, HttpAnswer &answer) {
        if (step == Step::Download && downloads++ > 0)
            answer = {.status = 503};
    });
    const QString workspace = newWorkspace();
    EXPECT_THROW(Runner(remote.hosts(), workspace).run(request, references), PeloraError);
    remote.onAnswer({});
    remote.forgetJobs();
    expectResult(remote, workspace);
}

TEST_F(Generation, AFileThatIsRefusedForGoodCostsOnlyItself)
{
    std::atomic<int> downloads = 0;
    remote.onAnswer([&](Step step, HttpAnswer &answer) {
        if (step == Step::Download && downloads++ < 2)
            answer = {.status = 404};
    });
    Runner runner(remote.hosts(), newWorkspace());
    const QList<GeneratedOutput> outputs = runner.run(request, references);
    ASSERT_EQ(outputs.size(), 2);
    EXPECT_EQ(outputs[0].file, QString());
    EXPECT_EQ(contents({outputs[1]}), made(remote).mid(1));
    EXPECT_EQ(runner.results.load(), outputs);

    remote.forgetFiles();
    Runner late(remote.hosts(), newWorkspace());
    EXPECT_THROW(late.run(request, references), RemoteJobEnded);
    EXPECT_TRUE(late.updates.last().charge);
}

TEST_F(Generation, ItsCostIsWhatTheProviderBills)
{
    using Billing = QueueProvider::Billing;
    for (const auto &[price, billing, dollars, note] :
        {std::tuple("0.25", Billing::AtOnce, 16., "fal.ai billed 64 × $0.25 per image."),
            std::tuple("0.25", Billing::Late, 16., "fal.ai billed 64 × $0.25 per image."),
            std::tuple("7e-05", Billing::AtOnce, 0.00448, "fal.ai billed 64 × $0.00007 per image."),
            std::tuple("0.25", Billing::Never, 0.5,
                "Estimated from fal.ai's listed price of $0.25 per image. Your account's actual charge may differ.")}) {
        remote.onAnswer([price = QByteArray(price)](Step step, HttpAnswer &answer) {
            if (step == Step::Prices)
                answer.body.replace("0.25", price);
        });
        remote.bill(billing, 64);
        Runner runner(remote.hosts(), newWorkspace());
        const GenerationCost cost = runner.run(request, references).first().cost.value();
        EXPECT_DOUBLE_EQ(cost.perImageUSD, dollars / 2);
        EXPECT_EQ(cost.note, QString::fromUtf8(note));
        EXPECT_EQ(cost.basis, u"falUnitPrice"_s);
        EXPECT_DOUBLE_EQ(runner.updates.last().charge->perImageUSD, dollars);
    }
}

TEST_F(Generation, AnEmptyReplyIsPaidAndFinal)
{
    const QueueProvider provider([](const QString &, const QJsonObject &) { return QList<QueueProvider::Output>(); });
    Runner runner(provider.hosts(), newWorkspace());
    try {
        runner.run(request, references);
        ADD_FAILURE();
    } catch (const RemoteJobEnded &error) {
        EXPECT_EQ(error.message(), u"The model returned nothing for this request."_s);
    }
    EXPECT_TRUE(runner.updates.last().charge);
}

TEST_F(Generation, APaidJobOutlastsABusyServer)
{
    QMap<Step, int> asked;
    remote.onAnswer([&](Step step, HttpAnswer &answer) {
        const bool isPolled = step == Step::Status || step == Step::Result || step == Step::Download;
        const HttpAnswer faults[] = {{.status = 429}, {.status = 502}, {.nonsense = "What?\r\n\r\n"}, {.status = 504}};
        if (const int turn = asked[step]++; isPolled && turn < 4)
            answer = faults[turn];
    });
    expectResult(remote, newWorkspace());
}

TEST_F(Generation, ABlockedPictureIsKeptAndSaysSo)
{
    const QueueProvider provider([](const QString &model, const QJsonObject &input) {
        QList<ModelOutput> outputs = plainPictures(model, input);
        outputs[1].blocked = true;
        return outputs;
    });
    Runner runner(provider.hosts(), newWorkspace());
    const QList<GeneratedOutput> outputs = runner.run(request, references);
    ASSERT_EQ(outputs.size(), 2);
    EXPECT_FALSE(outputs[0].blocked);
    EXPECT_TRUE(outputs[1].blocked);
    EXPECT_EQ(runner.results.load(), outputs);
}

TEST_F(Generation, SendsASoundAndKeepsTheNamesOfItsParts)
{
    const QueueProvider provider(pleasantOutputs);
    Runner runner(provider.hosts(), newWorkspace());
    const GenerationRequest split{.model = builtIn().splitParts.id, .referenceIDs = {QUuid::createUuid()}};
    const QList<GeneratedOutput> outputs = runner.run(split, {makeSound(folder.filePath("song.opus"))});
    EXPECT_TRUE(provider.uploaded(provider.jobs().first().input[u"audio_url"].toString()).startsWith("RIFF"));
    ASSERT_EQ(outputs.size(), 6);
    EXPECT_EQ(outputs[1].label, u"drums"_s);
    EXPECT_EQ(runner.results.load(), outputs);
}

TEST_F(Generation, TheDemoMakesPicturesClipsAndSounds)
{
    const std::tuple<QString, const char *, MediaType> cases[] = {{builtIn().nanoBanana2.id, "a.png", MediaType::image},
        {"somebody/image-to-video", "a.mp4", MediaType::video}, {builtIn().clipSound.id, "a.wav", MediaType::audio}};
    for (const auto &[model, name, type] : cases) {
        const QJsonObject input =
            type == MediaType::image ? QJsonObject{{"aspect_ratio", "1:1"}} : QJsonObject{{"duration", "1s"}};
        Folder(folder.path()).write(name, pleasantOutputs(model, input).first().bytes);
        const MediaMetadata found = inspect(folder.filePath(name));
        EXPECT_EQ(found.type, type);
        EXPECT_NEAR(found.duration.value_or(1), 1, 0.1);
    }
}

// A run in a process of its own, which dies or has little room on its disk.
struct Apart {
    QList<QUrl> hosts;
    QString workspace;
    GenerationRequest request;
    QStringList references;
    int killAt = -1; // 0 and 1: before and after the first update is stored, and so on
    qint64 disk = 0; // for results

    void start(QProcess &process) const
    {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(u"PELORA_TEST_JOB"_s, QString::fromUtf8(encodeJson(*this)));
        process.setProcessEnvironment(environment);
        process.start(QCoreApplication::applicationFilePath(), {u"--gtest_filter=JobProcess.DoesWhatItIsTold"_s});
    }
};
template<>
inline constexpr auto describe<Apart> = table("Apart", field("hosts", &Apart::hosts), field("workspace", &Apart::workspace),
    field("request", &Apart::request), field("references", &Apart::references), field("killAt", &Apart::killAt),
    field("disk", &Apart::disk));

// The other side of Apart::start().
TEST(JobProcess, DoesWhatItIsTold)
{
    if (!qEnvironmentVariableIsSet("PELORA_TEST_JOB"))
        GTEST_SKIP() << "Other tests start it.";
    const auto task = decodeJson<Apart>(qgetenv("PELORA_TEST_JOB"));
    if (task.disk > 0) {
        const QString recovery = task.workspace + u"/.pelora/recovery"_s;
        QDir().mkpath(recovery);
        limitDisk(recovery, task.disk);
    }
    Runner runner({task.hosts[0], task.hosts[1], task.hosts[2], task.hosts[3]}, task.workspace);
    int moment = 0;
    runner.beforeStoring = [&](const ProviderUpdate &) {
        if (moment++ == task.killAt)
            raise(SIGKILL);
    };
    runner.afterStoring = [&] { runner.beforeStoring({}); };
    runner.run(task.request, task.references);
}

TEST_F(Generation, AKilledProcessLosesAndPaysNothing)
{
    constexpr int updates = 6;
    constexpr int sending = 1;
    constexpr int steps = int(Step::Download) + 1;
    for (int moment = 0; moment < 2 * updates + steps; ++moment) {
        const int step = moment - 2 * updates;
        SCOPED_TRACE(testing::Message() << "killed at " << moment << ", step " << step);
        QueueProvider provider;
        std::atomic<qint64> process = 0;
        provider.onAnswer([&](Step at, HttpAnswer &) {
            if (int(at) == step && process != 0)
                kill(pid_t(process.exchange(0)), SIGKILL);
        });
        const ProviderHosts hosts = provider.hosts();
        const QString workspace = newWorkspace();
        QProcess application;
        Apart{{hosts.queue, hosts.storage, hosts.api, hosts.web}, workspace, request, references, step < 0 ? moment : -1}.start(
            application);
        process = application.processId();
        ASSERT_TRUE(application.waitForFinished(-1));
        EXPECT_EQ(application.exitStatus(), QProcess::CrashExit) << application.readAll().constData();

        // Nobody can know whether a request has arrived that was being sent when the process died.
        const bool unclear = step == int(Step::Submit) || moment == 2 * sending + 1 || moment == 2 * sending + 2;
        if (unclear)
            EXPECT_THROW(Runner(hosts, workspace).run(request, references), SubmissionUnclear);
        else
            expectResult(provider, workspace);
        EXPECT_LE(provider.jobs().size(), 1);
    }
}

TEST_F(Generation, AFullDiskKeepsThePaidJob)
{
    QueueProvider provider([](const QString &, const QJsonObject &) {
        return QList<QueueProvider::Output>{{QByteArray(5'000'000, 'x'), "video/mp4"}};
    });
    const ProviderHosts hosts = provider.hosts();
    const QString workspace = newWorkspace();
    QProcess application;
    Apart{.hosts = {hosts.queue, hosts.storage, hosts.api, hosts.web},
        .workspace = workspace,
        .request = request,
        .references = references,
        .disk = 1'000'000}
        .start(application);
    ASSERT_TRUE(application.waitForFinished(-1));
    const QByteArray said = application.readAll();
    EXPECT_TRUE(said.contains("The disk is full.") || said.contains("save a download")) << said.constData();
    expectResult(provider, workspace);
}

TEST_F(Generation, APaidJobRunsOnWhileItsHandleCannotBeStored)
{
    Runner runner(remote.hosts(), newWorkspace());
    int failures = 0;
    runner.beforeStoring = [&](const ProviderUpdate &update) {
        if (update.handle && failures++ < 2)
            throw PeloraError(u"The disk is full."_s);
    };
    EXPECT_EQ(runner.run(request, references).size(), 2);
    EXPECT_GE(failures, 3);
    EXPECT_TRUE(runner.kept.handle);
}

TEST_F(Generation, APaidJobWhoseHandleIsLostIsNotSentAgain)
{
    remote.onAnswer([](Step step, HttpAnswer &answer) {
        if (step == Step::Download)
            answer = {.status = 404};
    });
    const QString workspace = newWorkspace();
    Runner runner(remote.hosts(), workspace);
    runner.beforeStoring = [](const ProviderUpdate &update) {
        if (update.handle)
            throw PeloraError(u"The disk is full."_s);
    };
    EXPECT_THROW(runner.run(request, references), SubmissionUnclear);
    EXPECT_THROW(Runner(remote.hosts(), workspace).run(request, references), SubmissionUnclear);
    EXPECT_EQ(remote.jobs().size(), 1);
}

TEST_F(Generation, AStopEndsARunAtOnceAndLeavesTheRemoteJobAlone)
{
    Runner runner(remote.hosts(), newWorkspace());
    std::stop_source stop;
    remote.onAnswer([&](Step step, HttpAnswer &answer) {
        if (step != Step::Status)
            return;
        answer.late = 1min;
        stop.request_stop();
    });
    EXPECT_THROW(runner.run(request, references, stop.get_token()), Cancelled);
    EXPECT_FALSE(remote.jobs().first().cancelled);
    EXPECT_EQ(waited(runner.provider.cancelJob(*runner.kept.handle, QueueProvider::key())), CancelOutcome::Accepted);
    EXPECT_EQ(remote.spent(), 0);
}

TEST_F(Generation, ACancelThatComesTooLateLeavesTheResult)
{
    const QString workspace = newWorkspace();
    Runner runner(remote.hosts(), workspace);
    std::stop_source stop;
    runner.afterStoring = [&] {
        if (runner.kept.handle)
            stop.request_stop();
    };
    EXPECT_THROW(runner.run(request, references, stop.get_token()), Cancelled);
    remote.finishAll();
    EXPECT_THROW(waited(runner.provider.cancelJob(*runner.kept.handle, "another key")), ProviderError);
    EXPECT_EQ(waited(runner.provider.cancelJob(*runner.kept.handle, QueueProvider::key())), CancelOutcome::TooLate);
    expectResult(remote, workspace);
}

TEST_F(Generation, AStopWhileTheRequestIsSentWaitsForItsHandle)
{
    std::stop_source stop;
    remote.onAnswer([&](Step step, HttpAnswer &answer) {
        if (step != Step::Submit)
            return;
        stop.request_stop();
        answer.late = 50ms;
    });
    Runner runner(remote.hosts(), newWorkspace());
    EXPECT_THROW(runner.run(request, references, stop.get_token()), Cancelled);
    ASSERT_TRUE(runner.kept.handle);
    EXPECT_EQ(waited(runner.provider.cancelJob(*runner.kept.handle, QueueProvider::key())), CancelOutcome::Accepted);
    EXPECT_EQ(remote.spent(), 0);
}

// As when the application closes: just before the request is sent, and once its handle is kept.
TEST_F(Generation, AStoppedRunCanGoOnLater)
{
    for (const bool sent : {false, true}) {
        QueueProvider provider;
        const QString workspace = newWorkspace();
        std::stop_source stop;
        Runner runner(provider.hosts(), workspace);
        runner.afterStoring = [&] {
            if (sent ? runner.kept.handle.has_value() : runner.kept.submitting)
                stop.request_stop();
        };
        EXPECT_THROW(runner.run(request, references, stop.get_token()), Cancelled);
        EXPECT_EQ(provider.jobs().size(), sent);
        expectResult(provider, workspace);
        EXPECT_FALSE(provider.jobs().first().cancelled);
    }
}

TEST_F(Generation, ResumesWithoutTheModel)
{
    const QString workspace = newWorkspace();
    Runner first(remote.hosts(), workspace);
    first.beforeStoring = [&](const ProviderUpdate &update) {
        if (first.kept.handle)
            throw PeloraError(update.message);
    };
    EXPECT_THROW(first.run(request, references), PeloraError);

    Runner second(remote.hosts(), workspace);
    second.catalog.remove(request.model);
    EXPECT_EQ(second.run(request, references).size(), 2);
    EXPECT_EQ(second.kept.handle->requestID, first.kept.handle->requestID);
    EXPECT_EQ(remote.jobs().size(), 1);
}

TEST_F(Generation, AHandleCannotSendTheKeyElsewhere)
{
    HttpServer stranger([](const HttpSeen &) { return HttpAnswer{.body = R"({"status": "COMPLETED"})"}; });
    Runner runner(remote.hosts(), newWorkspace());
    const RemoteHandle handle{u"1"_s, stranger.url(), stranger.url(), stranger.url()};
    runner.kept.handle = handle;
    EXPECT_THROW(runner.run(request, references), PeloraError);
    EXPECT_THROW(waited(runner.provider.cancelJob(handle, QueueProvider::key())), PeloraError);
    EXPECT_TRUE(stranger.seen().isEmpty());
}

TEST_F(Generation, TellsWhatIsWrongWithAJob)
{
    const std::pair<const char *, const char *> cases[] = {
        {R"({"status": "IN_PROGRESS", "error": "Out of memory"})", "Out of memory"},
        {R"({"status": "LOST"})", "Unexpected fal.ai job state: LOST"},
        {"{}", "Unexpected fal.ai job state: UNKNOWN"},
        {"[]", "Invalid provider response."},
        {R"({"status": "IN_QUEUE"})",
            "The request is taking longer than expected. Retry will reconnect to the existing fal.ai job."},
    };
    for (const auto &[status, message] : cases) {
        remote.onAnswer([status = QByteArray(status)](Step step, HttpAnswer &answer) {
            if (step == Step::Status)
                answer.body = status;
        });
        EXPECT_EQ(
            failureOf([&] { Runner(remote.hosts(), newWorkspace()).run(request, references); }), QString::fromUtf8(message));
    }
}

// The result's own answer decides: it may be there all the same, or say what is billed.
TEST_F(Generation, AStatusWithAnErrorIsNotTheLastWord)
{
    for (const bool broken : {true, false}) {
        QueueProvider provider;
        provider.breakModels(broken ? std::optional(QueueProvider::error(422, "No")) : std::nullopt);
        provider.onAnswer([&](Step step, HttpAnswer &answer) {
            if (step == Step::Status)
                answer.body = R"({"status": "COMPLETED", "error": "Out of memory"})";
            if (step == Step::Status)
                provider.finishAll();
            if (step == Step::Result && broken)
                answer.headers.append(std::pair<QByteArray, QByteArray>("x-fal-billable-units", "3"));
        });
        Runner runner(provider.hosts(), newWorkspace());
        EXPECT_EQ(failureOf([&] { runner.run(request, references); }), broken ? u"Out of memory"_s : QString());
        EXPECT_EQ(runner.updates.last().charge->perImageUSD, QueueProvider::price * (broken ? 3 : 2));
    }
}

TEST_F(Generation, EachRequestFindsItsProvider)
{
    ProviderRegistry registry;
    EXPECT_THROW(registry.provider(ProviderID::fal), PeloraError);
    GenerationProvider &retired = registry.provider(ProviderID::openAI);
    EXPECT_TRUE(retired.listModels().isEmpty());
    const ResultRecovery results(Folder(folder.path()), QUuid::createUuid());
    EXPECT_EQ(failureOf(retired.generateImage({.request = request, .results = results})),
        u"This request used an OpenAI key, which Pelora no longer uses. Choose a model in the composer and "
        "generate again."_s);
    EXPECT_EQ(failureOf(retired.cancelJob({}, {})), u"This provider does not support remote cancellation."_s);

    const Runner runner(remote.hosts(), newWorkspace());
    const QList<ModelOption> models = runner.provider.listModels();
    EXPECT_EQ(models.size(), builtIn().all.size() + 1);
    EXPECT_EQ(models.last().id, request.model);
}
