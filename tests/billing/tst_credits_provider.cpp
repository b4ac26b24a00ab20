#include "billing/payment_test.h"
#include "billing/request_feature.h"
#include "model/built_in_models.h"

#include <QImage>
#include <QSignalSpy>

#include <atomic>

namespace {

// Keeps one order alive over several run() calls. A test that wants a new order must replace
// creditRequestID and reset operation together: the first is the key the gateway sees, and a
// leftover operation would be resumed instead.
class Credits : public PaymentTest {
protected:
    Credits()
    {
        request.provider = ProviderID::credits;
        request.prompt = "a lighthouse";
        request.creditRequestID = QUuid::createUuid();
    }

    // How a run ends. It goes on with the operation that an earlier one has reported.
    std::string run(std::stop_token stop = {})
    {
        GenerationRun run{.request = request,
            .references = references,
            .results = ResultRecovery(Folder(folder.path()), QUuid::createUuid()),
            .stop = stop};
        if (operation)
            run.resume = RemoteHandle{.requestID = *operation};
        run.update = [this](const ProviderUpdate &update) { return store(update); };
        // RemoteJobEnded has to be caught before the wider PeloraError, or a final end would lose
        // its "ended: " and read like an error that can be retried.
        try {
            outputs = waited(payment.providers().provider(ProviderID::credits).generateImage(run));
            return "delivered";
        } catch (const RemoteJobEnded &error) {
            return "ended: " + error.message().toStdString();
        } catch (const SubmissionUnclear &) {
            return "unclear";
        } catch (const PeloraError &error) {
            return error.message().toStdString();
        } catch (const Cancelled &) {
            return "stopped";
        }
    }

    QCoro::Task<> store(ProviderUpdate update)
    {
        // The hook runs first: when it throws, neither the update nor the operation id is kept, as
        // if the disk had refused them.
        beforeStoring(update);
        updates.append(update);
        if (update.requestID)
            operation = update.requestID;
        co_return;
    }

    GenerationRequest request;
    QList<ReferenceInput> references;
    std::function<void(const ProviderUpdate &)> beforeStoring = [](const ProviderUpdate &) {};
    QList<ProviderUpdate> updates;
    std::optional<QString> operation;
    QList<GeneratedOutput> outputs;
};

} // namespace

TEST_F(Credits, UploadsPaysOnceAndDelivers)
{
    FalModel edit = builtIn().fluxSchnell;
    edit.id = "somebody/edit";
    edit.imageInput = {FalModel::ImageInput::Kind::single, "image_url", true};
    services.catalog.add(edit);
    QImage picture(8, 8, QImage::Format_RGB32);
    picture.fill(Qt::red);
    references = {{folder.filePath("reference.png")}};
    picture.save(references.first().file);
    request.model = edit.id;
    request.count = 2;
    request.referenceIDs = {QUuid::createUuid()};
    // The update that announces the submit has to be stored while the gateway still has no
    // operation. Otherwise a crash in between could leave a paid order without any trace in the
    // app.
    beforeStoring = [&](const ProviderUpdate &update) { EXPECT_TRUE(!update.submitting || gateway.operations().isEmpty()); };
    const QSignalSpy changes(&payment.gateway(), &Gateway::peloraCreditsChanged);

    ASSERT_EQ(run(), "delivered");

    const StandInGateway::Operation sent = gateway.operations().value(0);
    EXPECT_EQ(sent.key, uuidText(*request.creditRequestID));
    EXPECT_EQ(sent.feature, "image-with-references");
    EXPECT_EQ(QImage::fromData(gateway.uploaded(sent.input["image_url"].toString())).pixelColor(0, 0), QColor(Qt::red));
    EXPECT_EQ(gateway.spent(), 2 * StandInGateway::price);
    EXPECT_EQ(changes.count(), 2); // held, then charged

    QStringList messages;
    for (const ProviderUpdate &update : updates)
        messages.append(update.message);
    messages.removeDuplicates();
    EXPECT_EQ(messages,
        QStringList({"Uploading reference 1 of 1…", "Sending with Pelora Credits…", "Queued with Pelora Credits",
            "Generating with Pelora Credits", "Provider completed · downloading result"}));
    // The charge is for the whole order, the cost below for one output: 8 credits over 2 images
    // are 4 each, or $0.04.
    EXPECT_EQ(updates.last().charge->credits, 8);
    ASSERT_EQ(outputs.size(), 2);
    EXPECT_FALSE(QImage(outputs[1].file, "PNG").isNull());
    EXPECT_EQ(outputs[1].ext, "png");
    EXPECT_EQ(outputs[1].seed, 42);
    EXPECT_EQ(outputs[1].cost->credits, 4);
    EXPECT_DOUBLE_EQ(outputs[1].cost->perImageUSD, 0.04);
    EXPECT_EQ(outputs[1].cost->note, "Paid with 8 Pelora Credits.");
}

TEST_F(Credits, WhateverIsLostTheNextRunDeliversForOneCharge)
{
    struct Fault {
        Step step;
        HttpAnswer answer;
        bool unclear;
    };
    // A fault at the submit leaves open whether the order was taken, so the run ends unclear. From
    // the status on the operation is known, and the run ends in an error that must not read as
    // ended.
    const Fault faults[] = {{Step::Submit, {.cut = HttpAnswer::Cut::BeforeStatus}, true}, {Step::Submit, {.status = 502}, true},
        {Step::Submit, {.body = "<html>"}, true}, {Step::Status, {.status = 500}, false}, {Step::Status, {.status = 404}, false},
        {Step::Download, {.status = 404}, false}, {Step::Download, {}, false}};
    for (const Fault &fault : faults) {
        SCOPED_TRACE(&fault - faults);
        request.creditRequestID = QUuid::createUuid();
        operation.reset();
        const int before = gateway.charges();
        gateway.onAnswer([fault](Step step, HttpAnswer &answer) {
            if (step == fault.step)
                answer = fault.answer;
        });
        const std::string end = run();
        EXPECT_EQ(end == "unclear", fault.unclear) << end;
        EXPECT_FALSE(end.starts_with("ended") || end == "delivered") << end;
        gateway.onAnswer({});
        // The second run submits again under the same key or resumes the operation. Either way
        // there must be one further charge and no credits left on hold.
        EXPECT_EQ(run(), "delivered");
        EXPECT_EQ(gateway.charges(), before + 1);
        EXPECT_EQ(gateway.held(), 0);
    }
}

TEST_F(Credits, AStopDuringASubmitWhoseReplyIsLostStillLearnsTheOperation)
{
    std::stop_source stop;
    gateway.onAnswer([&](Step step, HttpAnswer &answer) {
        // request_stop() is true just for the call that makes the stop, so the first submit loses
        // its reply and a repeat gets through. Without the repeat the operation that holds the
        // credits would stay unknown and could not be cancelled.
        if (step == Step::Submit && stop.request_stop())
            answer.cut = HttpAnswer::Cut::BeforeStatus;
    });
    EXPECT_EQ(run(stop.get_token()), "stopped");
    ASSERT_TRUE(operation);
    EXPECT_EQ(gateway.operations().size(), 1);
    EXPECT_EQ(gateway.held(), StandInGateway::price);
    EXPECT_EQ(waited(payment.gateway().cancelCredits(*operation)), "failed");
    EXPECT_EQ(gateway.held(), 0);
}

TEST_F(Credits, ARefusalAfterALostReplyProvesNothing)
{
    std::atomic<int> submits = 0;
    // The first answer is 504, each later one 401. The 504 may hide an accepted order, so the
    // refusal after it cannot be taken as final.
    gateway.onAnswer([&](Step, HttpAnswer &answer) { answer.status = ++submits == 1 ? 504 : 401; });
    EXPECT_EQ(run(), "unclear");
    gateway.onAnswer({});

    // Here the gateway's id arrives but cannot be stored, so the run is unclear again. Both runs
    // used one key, hence the single operation.
    beforeStoring = [](const ProviderUpdate &update) {
        if (update.requestID)
            throw PeloraError("The disk is full.");
    };
    EXPECT_EQ(run(), "unclear");
    EXPECT_EQ(gateway.operations().size(), 1);
}

TEST_F(Credits, OnlyFailedAndARefusalAreFinal)
{
    gateway.setAccount(StandInGateway::token(), 0);
    EXPECT_EQ(run(), "ended: Insufficient Pelora Credits.");
    gateway.setAccount(StandInGateway::token(), 100 * StandInGateway::credit);

    gateway.endAs("uncertain");
    // An uncertain outcome does not read as ended: it can still turn out complete, as settle()
    // shows, and the next run then delivers.
    EXPECT_EQ(run(), "Request failed.");
    EXPECT_EQ(waited(payment.gateway().creditState(*operation)), "uncertain");
    // It is paid for, so its model may be gone.
    gateway.settle(*operation, "complete");
    EXPECT_EQ(waited(payment.gateway().creditState(*operation)), "completed");
    const QString model = std::exchange(request.model, "somebody/gone");
    EXPECT_EQ(run(), "delivered");

    request.model = model;
    request.creditRequestID = QUuid::createUuid();
    operation.reset();
    gateway.endAs("failed", "The model refused this prompt.");
    EXPECT_EQ(run(), "ended: The model refused this prompt.");
    EXPECT_EQ(gateway.charges(), 1);

    gateway.holdAt("running");
    const CreditsClient client = payment.gateway().client();
    try {
        // Gives up after 3 polls, counted below. The error is not a RemoteJobEnded, since the
        // operation still runs and can be picked up later.
        waited(client.wait(waited(client.submit(model, {}, "key")), 3));
        ADD_FAILURE();
    } catch (const PeloraError &error) {
        EXPECT_FALSE(dynamic_cast<const RemoteJobEnded *>(&error));
        EXPECT_EQ(error.message(), "This request is still processing. Retry reconnects using the same request ID.");
    }
    EXPECT_EQ(gateway.server().count("GET", "/v1/operations/" + gateway.operations().last().id), 3);
}

// The gateway would say the same for ever.
TEST_F(Credits, AnOperationWithoutAFileIsOver)
{
    for (const QJsonValue &result : {QJsonValue(), QJsonValue(QJsonObject{{"images", QJsonArray()}})}) {
        request.creditRequestID = QUuid::createUuid();
        operation.reset();
        // Puts the result into every answer, whatever the step. A null and an empty list of images
        // both have to end the order for good although it was charged, hence the 2 charges below.
        gateway.onAnswer([=](Step, HttpAnswer &answer) {
            QJsonObject body = decodeJson<QJsonObject>(answer.body);
            body.insert("result", result);
            answer.body = jsonText(body);
        });
        EXPECT_EQ(run(), "ended: The model returned nothing for this request.");
    }
    EXPECT_EQ(gateway.charges(), 2);
}

TEST_F(Credits, TheTokenStaysWithItsGateway)
{
    gateway.serveFilesElsewhere();
    EXPECT_EQ(run(), "delivered");
    EXPECT_FALSE(gateway.tokenLeaked());

    StandInGateway other;
    // A 307 asks the client to repeat its request elsewhere. Following it could show the token to
    // the other server, which must have seen no request at all by the end.
    gateway.onAnswer([&](Step, HttpAnswer &answer) {
        answer = {.status = 307, .headers = {{"Location", other.address().toUtf8() + "/v1/me"}}};
    });
    EXPECT_EQ(run(), "The Pelora gateway could not complete this request.");
    // The token belongs to the gateway it was saved for, so a changed address counts as signed out
    // before anything is sent.
    services.settings.set("creditsURL", other.address());
    EXPECT_EQ(run(), "Sign in under Settings → Account to use Pelora Credits.");
    EXPECT_TRUE(other.server().seen().isEmpty());
}

// failureOf() gives an empty text when nothing is thrown. HTTPS passes with a port or a final
// slash, plain HTTP just for this machine, and the host is compared whole, so
// localhost.example.com fails. A user name, path, query, fragment or leading blank is refused too.
TEST(CreditsClient, TrustsOnlyPlainSafeAddresses)
{
    for (const char *address : {"https://example.com", "https://example.com:8443/", "http://localhost:1", "http://[::1]:1"})
        EXPECT_EQ(failureOf([&] { CreditsClient::gateway(address); }), "") << address;
    for (const char *address : {"", "example.com", "http://example.com", "http://localhost.example.com", "https://me@example.com",
             "https://example.com/v1", "https://example.com?", "https://example.com#top", " https://example.com"})
        EXPECT_NE(failureOf([&] { CreditsClient::gateway(address); }), "") << address;
}

TEST(CreditsClient, ShowsUpToTwoDecimalsInTheUsersWay)
{
    // The default locale is shared by the whole process, so it is kept here and put back for the
    // tests that follow.
    const QLocale usual;
    QLocale::setDefault(QLocale(QLocale::German));
    // A credit is 1,000,000 units: 126,000 units are 0.126 credits, shown as 0,13, and 999,999
    // round up to 1.
    EXPECT_EQ(CreditsClient::display(1'234'500'000), "1.234,5");
    EXPECT_EQ(CreditsClient::display(999'999), "1");
    EXPECT_EQ(CreditsClient::display(126'000), "0,13");
    QLocale::setDefault(usual);
}

TEST_F(Credits, TheFirstSignNamesTheFeature)
{
    const BuiltInModels &models = builtIn();
    FalModel clips = models.fluxSchnell;
    clips.id = "somebody/clips";
    clips.output = MediaType::video;
    services.catalog.add(clips);
    const QUuid id = QUuid::createUuid();
    const QList<MarkupBox> marks(1);
    // Several signs can fit one request, and the order of the checks decides: a clip model with
    // marks is image-to-video, not edit-marked, a story shot outweighs the imageToVideo
    // relationship, and layUnder turns a voice into clip-sound.
    const std::pair<GenerationRequest, const char *> cases[] = {
        {{}, "text-to-image"},
        {{.comparisonID = id, .shot = "Low"}, "compare"},
        {{.relationship = RelationshipType::imageToVideo, .storyShot = id}, "storyboard-clip"},
        {{.model = FalCatalog::backgroundRemover().id}, "cut-out"},
        {{.model = models.speech.id}, "voice"},
        {{.model = models.speech.id, .layUnder = id}, "clip-sound"},
        {{.model = models.clipKling.id, .layUnder = id}, "clip-sound"},
        {{.model = models.clipMusic.id}, "clip-music"},
        {{.model = models.extendMirelo.id}, "sound-extend"},
        {{.model = models.splitParts.id}, "sound-split"},
        {{.model = clips.id, .referenceIDs = {id}, .markup = marks}, "image-to-video"},
        {{.markup = marks}, "edit-marked"},
        {{.relationship = RelationshipType::editedFrom, .markup = marks, .confineToMarks = false}, "edit"},
    };
    for (const auto &[asked, name] : cases)
        EXPECT_EQ(feature(asked, services.catalog).toStdString(), name);
}
