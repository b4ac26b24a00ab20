/*
 * Runs a generation that credits pay for, from the upload of its references to the files of its
 * result. generateImage() gets an operation from begun(), which either looks up an earlier one or
 * uploads, builds the input and submits it; then it waits for the end and hands the operation to
 * fetchResult(). Progress goes out through `run.update`, and these updates are awaited, so each
 * has been taken in before the next step. The gateway object may disappear during any wait, so it
 * is held by a QPointer, while the client is a copy. submitOnce() is the part that repeats a paid
 * request, always under one key.
 */
#include "billing/credits_provider.h"

#include "base/task.h"
#include "billing/gateway.h"
#include "billing/request_feature.h"
#include "media/uploads.h"
#include "providers/fal_catalog.h"
#include "providers/result_files.h"

namespace {

// The pointer is null once the gateway has been destroyed; a run that ends after that announces
// nothing.
void announceChange(const QPointer<Gateway> &gateway)
{
    if (gateway)
        Q_EMIT gateway->peloraCreditsChanged();
}

// Adds the full stop that a reason may lack, so "Connection lost" and "Connection lost." read the
// same before the second sentence.
SubmissionUnclear unclear(const QString &reason)
{
    return SubmissionUnclear(PeloraError((reason.endsWith(u'.') ? reason : reason + u'.')
        + u" The gateway may have accepted the request all the same. Retry reconnects using the same request ID."_s));
}

QCoro::Task<QJsonObject> inputFor(GenerationRun run, FalModel model, CreditsClient client)
{
    run.request.validate(&model);
    // A trial: what the model can't take is refused before anything is uploaded.
    const qsizetype count = run.references.size();
    // One placeholder stands for each reference, so the model sees the right number of inputs. The
    // body is thrown away; only an exception matters here.
    model.body(inputsOf(run.request, QStringList(count, u"pending"_s)));

    QStringList addresses;
    for (const ReferenceInput &reference : run.references) {
        const ProviderUpdate uploading{.message = u"Uploading reference %1 of %2…"_s.arg(addresses.size() + 1).arg(count)};
        co_await run.update(uploading);
        // The reference and the stop token are copied into the job, as it runs on another thread
        // and may outlast this coroutine.
        const QFuture<PreparedReference> preparing =
            onWorker([reference, stop = run.stop] { return ProviderHTTP::prepared(reference, stop); });
        const PreparedReference prepared = co_await preparing;
        throwIfStopped(run.stop);
        const QString address = co_await client.upload(prepared.data, prepared.type, run.stop);
        // The uploads run one after another, which keeps the addresses in the order of the
        // references.
        addresses.append(address);
    }
    co_return model.body(inputsOf(run.request, addresses));
}

ProviderUpdate progressOf(const CreditsOperation &operation)
{
    return {.message = operation.state == u"queued" ? u"Queued with Pelora Credits"_s : u"Generating with Pelora Credits"_s,
        .requestID = operation.id};
}

// The operation that pays for a run. The gateway has it when this ends.
QCoro::Task<CreditsOperation> begun(
    GenerationRun run, std::optional<FalModel> model, QString feature, QPointer<Gateway> gateway, CreditsClient client)
{
    // Its credits are held by then, or the user has to sign in again.
    const auto answered = qScopeGuard([=] { announceChange(gateway); });
    // Returns before the checks for a model and an ID, and sends nothing that could be paid for
    // twice.
    if (run.resume) // It is paid for, so it no longer matters whether its model is still offered.
        co_return co_await client.operation(run.resume->requestID, run.stop);
    if (!model)
        throw PeloraError(u"This fal.ai model is no longer in your model list. Add it again from Browse Models."_s);
    if (!run.request.creditRequestID)
        throw PeloraError(u"This request has no ID to pay it by. Create a new generation to run it."_s);
    // The checks above come first, so a request that can't be paid for uploads nothing.
    const QJsonObject input = co_await inputFor(run, *model, client);
    throwIfStopped(run.stop);
    const ProviderUpdate sending{.message = u"Sending with Pelora Credits…"_s, .submitting = true};
    co_await run.update(sending);
    // The last point at which a stop keeps the request from being sent. submitOnce() isn't given
    // the stop token.
    throwIfStopped(run.stop);
    const PaidWork work{run.request.model, input, *run.request.creditRequestID, feature};
    const CreditsOperation operation = co_await submitOnce(gateway, client, work);
    // This first update carries the operation's ID. If it can't be taken in, the operation exists
    // but its ID may be known to nobody here, so the failure is reported as an unclear submission
    // and not as an ordinary error.
    const ProviderUpdate accepted = progressOf(operation);
    try {
        co_await run.update(accepted);
    } catch (const PeloraError &error) {
        throw unclear(error.message()); // as far as anybody will know
    }
    co_return operation;
}

// The share of one of so many outputs.
std::optional<GenerationCost> costOf(const CreditsOperation &operation, qsizetype outputs)
{
    // Without a charge there is no cost to show, rather than a cost of 0.
    if (operation.charged <= 0)
        return std::nullopt;
    const QString total = CreditsClient::display(operation.charged);
    // 3,000,000 microcredits for 2 outputs are 1.5 credits each, or 0.015 dollars at a cent per
    // credit. The note still names the total, 3.
    const double credits = double(operation.charged) / 1e6 / double(outputs);
    return GenerationCost{.perImageUSD = credits * 0.01,
        .basis = u"peloraCredits"_s,
        .note = u"Paid with %1 Pelora Credit%2."_s.arg(total, total == u"1" ? QString() : u"s"_s),
        .pricingDate = QDateTime::currentDateTimeUtc().date().toString(Qt::ISODate),
        .source = u"Pelora Credits"_s,
        .credits = credits};
}

// The gateway lists every kind of output as an image, and doesn't say what it is. Told as the provider would, the same rules
// apply.
QString extensionOf(const HttpReply &download, MediaType expected)
{
    // "image/PNG; charset=binary" becomes "image/png": parameters are cut off and case is evened
    // out before the type is compared.
    const QString type = QString::fromLatin1(download.header("Content-Type")).section(u';', 0, 0).trimmed().toLower();
    const QJsonObject file{{"url", download.url.toString()}, {"content_type", type}};
    return FalModel::outputs({{rawText(expected), file}}, download.url.scheme()).first().ext;
}

QCoro::Task<QList<GeneratedOutput>> fetchResult(
    GenerationRun run, CreditsClient client, CreditsOperation operation, MediaType expected)
{
    // Reported before the result is looked at, so the charge is known even if there are no files
    // or a download fails. It is the whole charge, hence 1 output; the files get their shares
    // below.
    const ProviderUpdate paid{
        .message = u"Provider completed · downloading result"_s, .requestID = operation.id, .charge = costOf(operation, 1)};
    co_await run.update(paid);
    const CreditsOperation::Result result = operation.result.value_or(CreditsOperation::Result());
    const QList<CreditsOperation::File> images = result.images.value_or(QList<CreditsOperation::File>());
    if (images.isEmpty())
        throw nothingMade(run.request);

    QList<ResultFile> files;
    for (const CreditsOperation::File &image : images) {
        // The seed is the same for all files, as the operation has only one. The charge is divided
        // by the number of files listed.
        const GeneratedOutput output{.seed = result.seed, .cost = costOf(operation, images.size()), .label = image.label};
        files.append({client.fileAddress(image.url), output});
    }
    // The client is copied into the closure, so a download needs neither the provider nor the
    // Gateway.
    const ResultSource source{
        .download = [client, stop = run.stop](const QUrl &url, const QString &file) { return client.download(url, file, stop); },
        .extension = [expected](const HttpReply &head) { return extensionOf(head, expected); },
        .failure = u"The completed result could not be downloaded. Retry reconnects using the same request ID."_s,
        .pause = client.pollEvery};
    FetchedFiles fetched = co_await fetchFiles(files, run.results, source, run.stop);
    co_return co_await keepFiles(std::move(fetched), run.results);
}

} // namespace

QCoro::Task<CreditsOperation> submitOnce(QPointer<Gateway> gateway, CreditsClient client, PaidWork work)
{
    constexpr int mostTries = 3;
    // Made once, outside the loop: a new key for each try would let the gateway take a repeat for
    // new work and charge again.
    const QString key = uuidText(work.id);
    std::optional<QString> lost; // why an earlier try may have been accepted
    for (int tried = 0; tried < mostTries && gateway; ++tried) {
        try {
            if (lost)
                co_await pause(client.pollEvery);
            // Asked again, because the gateway may have been destroyed during the pause.
            if (!gateway)
                break;
            if (work.model.isEmpty())
                co_return co_await client.interpret(work.input, key);
            co_return co_await client.submit(work.model, work.input, key, work.feature);
        } catch (const GatewayError &error) {
            // These two are said only of a key that has no operation.
            if (error.status == 402 || error.status == 422)
                throw RemoteJobEnded(error.message());
            // A first try refused with, say, 401 has started nothing, and the error goes on as it
            // is. After a lost try the same 401 says nothing about the earlier one, so it only
            // replaces the reason, and the loop goes on until its tries are used up.
            if (error.status < 500 && !lost)
                throw;
            lost = error.message();
        } catch (const HttpFailure &failure) {
            // A request that certainly never arrived can be reported as a plain failure, but only
            // if no earlier try may have got through.
            if (!failure.mayHaveArrived && !lost)
                throw;
            lost = failure.message();
        } catch (const PeloraError &error) {
            // Catches what is left, such as a success whose reply can't be read. GatewayError
            // derives from PeloraError, so its handler has to stand before this one.
            lost = error.message();
        } catch (const Cancelled &) {
            break; // the application is closing
        }
    }
    // Reached when the tries are used up, the gateway is gone or the wait was cancelled. `lost` is
    // empty only if no try had failed before that.
    throw unclear(lost.value_or(u"Pelora ended while this request was being sent."_s));
}

CreditsImageProvider::CreditsImageProvider(Gateway &gateway, const FalCatalog &catalog)
    : m_gateway(gateway)
    , m_catalog(catalog)
{
}

QList<ModelOption> CreditsImageProvider::listModels() const
{
    QList<ModelOption> options;
    for (const FalModel &model : m_catalog.models())
        options.append(model.option());
    return options;
}

QCoro::Task<QList<GeneratedOutput>> CreditsImageProvider::generateImage(GenerationRun run)
{
    constexpr int mostSeconds = 1200; // as long as one with the own key
    // Everything needed from the members is copied before the first co_await, and no member is
    // used after it, so the run doesn't depend on this provider staying alive.
    const QPointer<Gateway> gateway(&m_gateway);
    const CreditsClient client = m_gateway.client();
    const std::optional<FalModel> model = m_catalog.model(run.request.model);
    const QString name = feature(run.request, m_catalog);
    run.request.validateResumed();

    CreditsOperation operation = co_await begun(run, model, name, gateway, client);

    {
        // The inner block ends before the download, so the change of credits is announced as soon
        // as the waiting is over, whether by success, failure or a stop.
        const auto settled = qScopeGuard([&] { announceChange(gateway); });
        const CreditsClient::Seen report = [update = run.update](
                                               const CreditsOperation &seen) { return update(progressOf(seen)); };
        operation = co_await client.wait(operation, mostSeconds, run.stop, report);
    }
    // A resumed run may name a model that has left the catalog; its output is then taken for an
    // image.
    const MediaType expected = model ? model->output : MediaType::image;
    co_return co_await fetchResult(run, client, operation, expected);
}

QCoro::Task<CancelOutcome> CreditsImageProvider::cancelJob(RemoteHandle handle, QString key)
{
    // One object serves all calls. The gateway isn't asked from here; an operation is cancelled
    // through Gateway::cancelCredits().
    static RetiredProvider withoutCancel;
    return withoutCancel.cancelJob(std::move(handle), std::move(key));
}
