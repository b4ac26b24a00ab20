#include "providers/fal_provider.h"

#include "base/json.h"
#include "base/task.h"
#include "media/uploads.h"
#include "providers/fal_catalog.h"
#include "providers/fal_pricing.h"

#include <QFileInfo>

static HttpRequest jsonPost(const QUrl &url, const QJsonObject &body)
{
    return {.method = "POST", .url = url, .headers = {{"Content-Type", "application/json"}}, .body = jsonText(body)};
}

// The reports of one run on its remote job. A job that is paid doesn't end because its handle can't be stored, on a full disk
// say: the handle goes with every report until one succeeds. A failed run without any must not look as if it could be repeated.
class FalProvider::Reports {
public:
    Reports(const GenerationRun &run, const RemoteHandle &handle)
        : m_update(run.update)
        , m_handle(handle)
        , m_stored(run.resume.has_value())
    {
    }

    QCoro::Task<> report(QString message, std::optional<RemoteHandle> handle = {}, std::optional<GenerationCost> charge = {})
    {
        ProviderUpdate update{.message = message, .handle = handle, .requestID = m_handle.requestID, .charge = charge};
        if (!m_stored)
            update.handle = m_handle;
        try {
            co_await m_update(update);
            m_stored = true;
        } catch (const PeloraError &error) {
            if (m_stored)
                throw;
            m_problem = error.message();
        } catch (...) {
            if (m_stored)
                throw;
        }
    }

    // Ends the run with its failure.
    QCoro::Task<> fail(std::exception_ptr failure)
    {
        if (!m_stored)
            co_await report(u"Waiting for fal.ai"_s); // the failed run may have made room for it
        if (!m_stored)
            throw SubmissionUnclear(m_problem);
        std::rethrow_exception(failure);
    }

private:
    const GenerationRun::Update m_update;
    const RemoteHandle m_handle;
    bool m_stored;
    QString m_problem = u"This request could not be saved."_s;
};

FalProvider::FalProvider(ProviderSession session, FalCatalog &catalog, FalPricing &pricing, std::chrono::milliseconds pollEvery)
    : m_session(std::move(session))
    , m_catalog(catalog)
    , m_pricing(pricing)
    , m_pollEvery(pollEvery)
{
}

QList<ModelOption> FalProvider::listModels() const
{
    QList<ModelOption> options;
    for (const FalModel &model : m_catalog.models())
        options.append(model.option());
    return options;
}

QCoro::Task<QList<GeneratedOutput>> FalProvider::generateImage(GenerationRun run)
{
    RemoteHandle handle;
    if (run.resume) {
        // It is paid for, so it no longer matters whether its model is still offered.
        run.request.validateResumed();
        handle = *run.resume;
    } else {
        handle = co_await submit(run);
    }
    Reports reports(run, handle);
    co_await reports.report(u"Waiting for fal.ai"_s, handle);
    std::exception_ptr failure;
    try {
        co_await poll(run, handle, &reports);
        co_return co_await fetchResult(run, handle, &reports);
    } catch (...) {
        failure = std::current_exception();
    }
    co_await reports.fail(failure);
    co_return {};
}

QCoro::Task<RemoteHandle> FalProvider::submit(GenerationRun run)
{
    run.request.validateResumed();
    const std::optional<FalModel> model = m_catalog.model(run.request.model);
    if (!model)
        throw PeloraError(u"This fal.ai model is no longer in your model list. Add it again from Browse Models."_s);
    run.request.validate(&*model);
    // A trial: what the model can't take is refused before anything is uploaded.
    const qsizetype count = run.references.size();
    model->body(inputsOf(run.request, QStringList(count, u"pending"_s)));

    QStringList addresses;
    for (const ReferenceInput &reference : run.references) {
        const QString message = u"Uploading reference %1 of %2…"_s.arg(addresses.size() + 1).arg(count);
        const ProviderUpdate uploading{.message = message};
        co_await run.update(uploading);
        const QString address = co_await upload(reference, run.key, run.stop);
        addresses.append(address);
    }

    QUrl url = m_session.hosts.queue;
    url.setPath(u'/' + run.request.model);
    const QJsonObject body = model->body(inputsOf(run.request, addresses));
    const HttpRequest request = ProviderHTTP::withKey(jsonPost(url, body), run.key, m_session.hosts);
    throwIfStopped(run.stop);
    const ProviderUpdate sending{.message = u"Sending to fal.ai…"_s, .submitting = true};
    co_await run.update(sending);
    throwIfStopped(run.stop);
    co_return co_await post(request);
}

// Without a stop: a request that is cut off may be paid for, and then nobody could cancel or resume it.
QCoro::Task<RemoteHandle> FalProvider::post(HttpRequest request)
{
    QString unclear;
    try {
        const QJsonObject reply = co_await ProviderHTTP::sendForObject(request, m_session);
        try {
            co_return RemoteHandle{fromJson<QString>(reply[u"request_id"]), fromJson<QUrl>(reply[u"status_url"]),
                fromJson<QUrl>(reply[u"response_url"]), fromJson<QUrl>(reply[u"cancel_url"])};
        } catch (const JsonError &) {
            throw PeloraError(u"Missing provider job information."_s);
        }
    } catch (const HttpFailure &failure) {
        if (!failure.mayHaveArrived)
            throw;
        unclear = failure.message();
    } catch (const ProviderError &error) {
        if (error.status < 500 && error.refusal == Refusal::Final)
            throw RemoteJobEnded(error.message());
        if (error.status < 500)
            throw;
        unclear = error.message();
    } catch (const PeloraError &error) {
        unclear = error.message();
    } catch (const Cancelled &) {
        throw SubmissionUnclear(); // the application is closing
    }
    throw SubmissionUnclear(unclear);
}

// About a job. One that was refused counts as completed, and only its result tells; one that is too old is forgotten.
QCoro::Task<QJsonObject> FalProvider::ask(QUrl address, QString key, std::stop_token stop)
{
    HttpRequest request{.url = address};
    request = ProviderHTTP::withKey(request, key, m_session.hosts);
    const HttpReply reply = co_await ProviderHTTP::sendPatiently(m_session.http, request, m_pollEvery, stop);
    try {
        co_return ProviderHTTP::objectOf(reply, m_session);
    } catch (const ProviderError &error) {
        if (error.refusal == Refusal::Final || error.refusal == Refusal::Unknown)
            throw RemoteJobEnded(error.message());
        throw;
    }
}

QCoro::Task<> FalProvider::poll(GenerationRun run, RemoteHandle handle, Reports *reports)
{
    constexpr int mostRounds = 600;
    for (int round = 0; round < mostRounds; ++round) {
        throwIfStopped(run.stop);
        const QString status = co_await fetchJobStatus(handle, run.key, run.stop);
        if (status == u"COMPLETED")
            co_return;
        if (status != u"IN_QUEUE" && status != u"IN_PROGRESS")
            throw PeloraError(u"Unexpected fal.ai job state: "_s + status);
        const QString message = status == u"IN_QUEUE" ? u"Queued at fal.ai"_s : u"Generating…"_s;
        co_await reports->report(message);
        co_await pause(m_pollEvery, run.stop);
    }
    throw PeloraError(u"The request is taking longer than expected. Retry will reconnect to the existing fal.ai job."_s);
}

QCoro::Task<QString> FalProvider::fetchJobStatus(RemoteHandle handle, QString key, std::stop_token stop)
{
    const QJsonObject reply = co_await ask(handle.statusURL, key, stop);
    if (reply[u"error"].isString())
        throw RemoteJobEnded(reply[u"error"].toString());
    co_return reply[u"status"].toString(u"UNKNOWN"_s);
}

QCoro::Task<QList<GeneratedOutput>> FalProvider::fetchResult(GenerationRun run, RemoteHandle handle, Reports *reports)
{
    const QJsonObject reply = co_await ask(handle.resultURL, run.key, run.stop);
    const QList<FalModel::OutputFile> results = FalModel::outputs(reply, m_session.hosts.queue.scheme());
    std::optional<qint64> seed;
    if (const qint64 number = reply[u"seed"].toInteger(-1); number == reply[u"seed"].toInteger(0))
        seed = number;

    std::optional<GenerationCost> cost = co_await charge(run);
    if (cost) {
        co_await reports->report(u"Provider completed · downloading result"_s, {}, cost);
        cost->perImageUSD /= double(results.size());
    }

    std::vector<NewFile> files;
    QList<GeneratedOutput> outputs;
    for (const FalModel::OutputFile &result : results) {
        files.push_back(run.results.newFile());
        const HttpRequest download{.url = result.url, .downloadFile = files.back().path()};
        const HttpReply head = co_await ProviderHTTP::sendPatiently(m_session.http, download, m_pollEvery, run.stop);
        if (!head.ok() || QFileInfo(download.downloadFile).size() == 0)
            throw PeloraError(u"The completed result could not be downloaded. Retry reconnects to the saved "
                              "provider request."_s);
        outputs.append({.ext = result.ext, .seed = seed, .cost = cost, .label = result.label, .blocked = result.blocked});
    }
    const QFuture<QList<GeneratedOutput>> saving = onWorker(
        [results = run.results, files = std::move(files), outputs]() mutable { return results.save(std::move(files), outputs); });
    co_return co_await saving;
}

// What the whole request costs by the provider's list price, if that is known.
QCoro::Task<std::optional<GenerationCost>> FalProvider::charge(GenerationRun run)
{
    const QString id = run.request.model;
    const QStringList ids(id);
    co_await m_pricing.refresh(ids, run.key, m_session);
    const std::optional<FalModel> model = m_catalog.model(id);
    const std::optional<ModelPrice> price = m_pricing.price(id);
    const std::optional<double> estimate = model ? m_pricing.estimate(run.request, *model) : std::nullopt;
    if (!estimate || !price)
        co_return std::nullopt;

    QString unitPrice = QString::number(price->unitPrice, 'g', QLocale::FloatingPointShortest);
    if (!unitPrice.contains(u'.') && !unitPrice.contains(u'e'))
        unitPrice += u".0"_s;
    co_return GenerationCost{.perImageUSD = *estimate,
        .basis = u"falUnitPrice"_s,
        .note = u"Estimated from fal.ai's listed price of $%1 per %2. Your account's actual charge may differ."_s.arg(
            unitPrice, price->unit),
        .pricingDate = QDateTime::currentDateTimeUtc().date().toString(Qt::ISODate),
        .source = m_session.hosts.api.resolved(QUrl(u"/v1/models/pricing"_s)).toString()};
}

QCoro::Task<CancelOutcome> FalProvider::cancelJob(RemoteHandle handle, QString key)
{
    HttpRequest request{.method = "PUT", .url = handle.cancelURL};
    request = ProviderHTTP::withKey(request, key, m_session.hosts);
    const HttpReply reply = co_await m_session.http->send(request);
    if (decodeJsonIfValid<QJsonObject>(reply.body).value_or(QJsonObject()).value(u"status").toString() == u"ALREADY_COMPLETED")
        co_return CancelOutcome::TooLate;
    if (!reply.ok())
        throw ProviderError(reply, m_session);
    co_return CancelOutcome::Accepted;
}

QCoro::Task<QString> FalProvider::upload(ReferenceInput reference, QString key, std::stop_token stop)
{
    const QFuture<PreparedReference> encoding = onWorker([reference, stop] { return ProviderHTTP::prepared(reference, stop); });
    const PreparedReference file = co_await encoding;
    throwIfStopped(stop);
    const QUrl url =
        ProviderHTTP::address(m_session.hosts.storage, u"/storage/upload/initiate"_s, {{u"storage_type"_s, u"fal-cdn-v3"_s}});
    const QJsonObject description{{"file_name", u"reference."_s + file.extension()}, {"content_type", file.type}};
    const HttpRequest initiate = ProviderHTTP::withKey(jsonPost(url, description), key, m_session.hosts);
    const QJsonObject reply = co_await ProviderHTTP::sendForObject(initiate, m_session, stop);

    const QUrl target(reply[u"upload_url"].toString(), QUrl::StrictMode);
    const QString address = reply[u"file_url"].toString();
    const QString scheme = m_session.hosts.storage.scheme();
    if (target.scheme() != scheme || QUrl(address, QUrl::StrictMode).scheme() != scheme)
        throw PeloraError(u"fal.ai did not accept the reference upload."_s);
    const HttpRequest put{.method = "PUT", .url = target, .headers = {{"Content-Type", file.type.toLatin1()}}, .body = file.data};
    co_await ProviderHTTP::send(put, m_session, stop);
    co_return address;
}
