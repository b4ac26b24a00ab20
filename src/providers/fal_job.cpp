#include "providers/fal_job.h"

#include "base/task.h"
#include "providers/fal_catalog.h"
#include "providers/fal_pricing.h"
#include "providers/result_files.h"

namespace {

struct Status {
    QString name;
    QString error; // why the model failed
};

} // namespace

static const auto downloading = u"Provider completed · downloading result"_s;
static constexpr double knownFor = 600; // seconds until it is noted again that the provider knows a job

// About a job. An answer that there is no job, or no result, is asked for again.
static QCoro::Task<HttpReply> ask(FalQueue queue, QUrl address, QString key, std::stop_token stop)
{
    HttpRequest request{.url = address};
    request = ProviderHTTP::withKey(request, key, queue.session.hosts);
    const HttpReply reply = co_await ProviderHTTP::sendPatiently(queue.session.http, request, queue.pollEvery, stop);
    const Refusal refusal = refusalOf(reply);
    if (reply.ok() || (refusal != Refusal::Unknown && refusal != Refusal::Account))
        co_return reply;
    co_await pause(queue.pollEvery, stop);
    co_return co_await ProviderHTTP::sendPatiently(queue.session.http, request, queue.pollEvery, stop);
}

// Once and not for long, for what isn't worth waiting for. Without an answer the reply is empty.
static QCoro::Task<HttpReply> askBriefly(FalQueue queue, QUrl address, QString key, std::stop_token stop)
{
    HttpRequest request{.url = address, .total = std::chrono::seconds(10)};
    request = ProviderHTTP::withKey(request, key, queue.session.hosts);
    try {
        co_return co_await queue.session.http->send(request, stop);
    } catch (const HttpFailure &) {
        co_return {};
    }
}

bool FalJob::mayBeForgotten(const RemoteHandle &handle)
{
    constexpr double hour = 3600;
    return handle.knownAt && Date::now() - *handle.knownAt > hour + knownFor;
}

// Whether nothing can come of a job that got this refusal. One that the provider doesn't know, and can't have forgotten yet, may
// belong to another account, whose key is stored no more.
static bool isGone(const RemoteHandle &handle, const HttpReply &reply)
{
    return refusalOf(reply) == Refusal::Unknown && (handle.cancelled == true || FalJob::mayBeForgotten(handle));
}

static std::optional<double> billedUnits(const HttpReply &reply)
{
    bool isNumber = false;
    const double units = reply.header("x-fal-billable-units").toDouble(&isNumber);
    return isNumber && std::isfinite(units) && units >= 0 ? std::optional(units) : std::nullopt;
}

// A refusal here is never the model's own error: only the result tells that.
static QCoro::Task<Status> statusOf(FalQueue queue, RemoteHandle handle, QString key, std::stop_token stop)
{
    const HttpReply reply = co_await ask(queue, handle.statusURL, key, stop);
    if (isGone(handle, reply))
        throw ResultGone();
    const QJsonObject status = ProviderHTTP::objectOf(reply, queue.session);
    co_return {status[u"status"].toString(u"UNKNOWN"_s), status[u"error"].toString()};
}

QCoro::Task<QString> FalJob::status(FalQueue queue, RemoteHandle handle, QString key, std::stop_token stop)
{
    const Status status = co_await statusOf(queue, handle, key, stop);
    if (!status.error.isEmpty())
        throw RemoteJobEnded(status.error);
    co_return status.name;
}

QCoro::Task<QJsonObject> FalJob::answer(FalQueue queue, RemoteHandle handle, QString key, std::stop_token stop)
{
    const HttpReply reply = co_await ask(queue, handle.resultURL, key, stop);
    if (isGone(handle, reply))
        throw ResultGone();
    if (refusalOf(reply) == Refusal::Final && !reply.ok())
        throw RemoteJobEnded(ProviderError(reply, queue.session).message());
    co_return ProviderHTTP::objectOf(reply, queue.session);
}

FalJob::FalJob(const FalQueue &queue, GenerationRun run, RemoteHandle handle)
    : m_queue(queue)
    , m_run(std::move(run))
    , m_handle(std::move(handle))
    , m_stored(m_run.resume)
{
    if (!m_handle.knownAt || *m_handle.knownAt > Date::now())
        m_handle.knownAt = Date::now();
}

// What is new about the job goes along. One that is paid doesn't end because its handle can't be stored, on a full disk say: it
// is tried again with every report.
QCoro::Task<> FalJob::report(QString message, std::optional<GenerationCost> charge)
{
    ProviderUpdate update{.message = message, .requestID = m_handle.requestID, .charge = charge};
    if (m_stored != m_handle)
        update.handle = m_handle;
    try {
        co_await m_run.update(update);
        m_stored = m_handle;
    } catch (const PeloraError &error) {
        if (m_stored)
            throw;
        m_problem = error.message();
    } catch (...) {
        if (m_stored)
            throw;
    }
}

// Ends the run with its failure. Without a handle it must not look as if it could be repeated.
QCoro::Task<> FalJob::fail(std::exception_ptr failure)
{
    if (!m_stored)
        co_await report(u"Waiting for fal.ai"_s); // the failed run may have made room for it
    if (!m_stored)
        throw SubmissionUnclear(m_problem);
    std::rethrow_exception(failure);
}

QCoro::Task<QList<GeneratedOutput>> FalJob::finish()
{
    co_await report(u"Waiting for fal.ai"_s);
    std::exception_ptr failure;
    bool isLost = false;
    try {
        if (!m_handle.result) {
            co_await waitForModel();
            co_await fetchReply();
        }
        co_await recordCharge(m_handle.result->billedUnits);
        co_return co_await download();
    } catch (const ResultGone &) {
        isLost = m_handle.finished == true;
        failure = isLost || !mayBeForgotten(m_handle) ? std::current_exception() : std::make_exception_ptr(RemoteJobForgotten());
    } catch (...) {
        failure = std::current_exception();
    }
    if (isLost)
        co_await recordCharge({});
    co_await fail(failure);
    co_return {};
}

QCoro::Task<> FalJob::waitForModel()
{
    constexpr int mostRounds = 600;
    for (int round = 0; round < mostRounds; ++round) {
        throwIfStopped(m_run.stop);
        const Status status = co_await statusOf(m_queue, m_handle, m_run.key, m_run.stop);
        if (Date::now() - *m_handle.knownAt > knownFor)
            m_handle.knownAt = Date::now();
        if (status.name == u"COMPLETED") {
            m_error = status.error;
            // What was cancelled may have ended without being paid.
            if (m_error.isEmpty() && m_handle.cancelled != true) {
                m_handle.finished = true;
                co_await report(downloading);
            }
            co_return;
        }
        if (!status.error.isEmpty())
            throw RemoteJobEnded(status.error);
        if (status.name != u"IN_QUEUE" && status.name != u"IN_PROGRESS")
            throw PeloraError(u"Unexpected fal.ai job state: "_s + status.name);
        const QString message = status.name == u"IN_QUEUE" ? u"Queued at fal.ai"_s : u"Generating…"_s;
        co_await report(message);
        co_await pause(m_queue.pollEvery, m_run.stop);
    }
    throw PeloraError(u"The request is taking longer than expected. Retry will reconnect to the existing fal.ai job."_s);
}

QCoro::Task<> FalJob::fetchReply()
{
    HttpReply reply;
    if (m_error.isEmpty())
        reply = co_await ask(m_queue, m_handle.resultURL, m_run.key, m_run.stop);
    else // it only tells more about the failure
        reply = co_await askBriefly(m_queue, m_handle.resultURL, m_run.key, m_run.stop);
    if (reply.ok()) {
        m_handle.result = RemoteResult{ProviderHTTP::objectOf(reply, m_queue.session), billedUnits(reply)};
        m_handle.finished = true;
        co_await report(downloading);
        co_return;
    }
    const ProviderError error(reply, m_queue.session);
    // A cancelled job has ended, by its status, and has no result.
    const bool wasStopped = m_handle.cancelled == true && error.refusal == Refusal::Account && reply.status == 400;
    if (wasStopped || isGone(m_handle, reply))
        throw ResultGone();
    if (m_error.isEmpty() && error.refusal != Refusal::Final)
        throw error;
    const QString reason = m_error.isEmpty() ? error.message() : m_error;
    const double units = billedUnits(reply).value_or(0);
    if (units == 0)
        throw ModelFailed(reason);
    co_await recordCharge(units);
    throw RemoteJobEnded(reason);
}

static std::optional<qint64> seedIn(const QJsonObject &reply)
{
    const qint64 seed = reply[u"seed"].toInteger(-1);
    return seed == reply[u"seed"].toInteger(0) ? std::optional(seed) : std::nullopt;
}

// The picture, which may only show what was found, and behind it the mask of that.
static QList<FalModel::OutputFile> cutOutIn(const QJsonObject &reply, const QString &scheme)
{
    const QJsonValue mask = reply[u"masks"][0];
    QJsonArray files = reply[u"images"].toArray();
    for (const QJsonValue &file : {reply[u"image"], mask}) {
        if (file.isObject())
            files.append(file);
    }
    QList<FalModel::OutputFile> outputs = FalModel::outputs({{u"images"_s, files}}, scheme);
    if (mask.isObject())
        outputs.last().label = maskLabel;
    return outputs;
}

static QList<FalModel::OutputFile> filesIn(const QJsonObject &reply, const QString &scheme, const GenerationRequest &request)
{
    try {
        return request.model == FalCatalog::describedCutOut().id ? cutOutIn(reply, scheme) : FalModel::outputs(reply, scheme);
    } catch (const PeloraError &) {
        // A reply that names a file in a way of its own may be read by a later version.
        if (jsonText(reply).contains("\"url\":\"" + scheme.toLatin1() + ':'))
            throw;
        throw nothingMade(request);
    }
}

// Some models for the sound of a clip give back the sound, and with it the clip.
static QJsonObject withoutClip(QJsonObject reply)
{
    if (const QJsonValue sound = reply[u"audio"]; sound.isObject() || sound.isArray())
        reply.remove(u"video");
    return reply;
}

QCoro::Task<QList<GeneratedOutput>> FalJob::download()
{
    QJsonObject reply = m_handle.result->reply;
    if (const auto model = m_queue.catalog.model(m_run.request.model); model && model->output == MediaType::audio)
        reply = withoutClip(reply);
    QList<ResultFile> results;
    for (const FalModel::OutputFile &file : filesIn(reply, m_queue.session.hosts.queue.scheme(), m_run.request))
        results.append({file.url, {.ext = file.ext, .seed = seedIn(reply), .label = file.label, .blocked = file.blocked}});
    const auto download = [queue = m_queue, stop = m_run.stop](const QUrl &url, const QString &file) {
        return ProviderHTTP::sendPatiently(queue.session.http, {.url = url, .downloadFile = file}, queue.pollEvery, stop);
    };
    const ResultSource source{.download = download,
        .failure = u"The completed result could not be downloaded. Retry reconnects to the saved provider request."_s,
        .gone = ResultGone().message(),
        .pause = m_queue.pollEvery};
    FetchedFiles fetched = co_await fetchFiles(results, m_run.results, source, m_run.stop);

    if (!m_handle.result->billedUnits) { // it may come late
        const HttpReply again = co_await askBriefly(m_queue, m_handle.resultURL, m_run.key, m_run.stop);
        m_handle.result->billedUnits = billedUnits(again);
        if (m_handle.result->billedUnits)
            co_await recordCharge(m_handle.result->billedUnits);
    }
    if (m_cost) {
        GenerationCost share = *m_cost;
        share.perImageUSD /= double(results.size());
        for (GeneratedOutput &output : fetched.outputs)
            output.cost = share;
    }
    co_return co_await keepFiles(std::move(fetched), m_run.results);
}

// All its digits, but no exponent.
static QString written(double number)
{
    return QString::number(number, 'f', QLocale::FloatingPointShortest);
}

static QString writtenPrice(double dollars)
{
    const QString text = written(dollars);
    return text.contains(u'.') ? text : text + u".0"_s;
}

// By what the provider has billed, if it says so. Else it is worked out from the request and the list price.
QCoro::Task<> FalJob::recordCharge(std::optional<double> billedUnits)
{
    const QString id = m_run.request.model;
    const QStringList ids(id);
    co_await m_queue.pricing.refresh(ids, m_run.key, m_queue.session);
    const std::optional<ModelPrice> price = m_queue.pricing.price(id);
    const std::optional<FalModel> model = m_queue.catalog.model(id);
    std::optional<double> dollars;
    if (price && billedUnits)
        dollars = *billedUnits * price->unitPrice;
    else if (price && model)
        dollars = m_queue.pricing.estimate(m_run.request, *model);

    GenerationCost cost{.perImageUSD = dollars.value_or(NAN)};
    if (dollars) {
        const QString note = billedUnits
            ? u"fal.ai billed %1 × $%2 per %3."_s.arg(written(*billedUnits), writtenPrice(price->unitPrice), price->unit)
            : u"Estimated from fal.ai's listed price of $%1 per %2. Your account's actual charge may differ."_s.arg(
                writtenPrice(price->unitPrice), price->unit);
        cost.basis = u"falUnitPrice"_s;
        cost.note = note;
        cost.pricingDate = QDateTime::currentDateTimeUtc().date().toString(Qt::ISODate);
        cost.source = m_queue.session.hosts.api.resolved(QUrl(u"/v1/models/pricing"_s)).toString();
        m_cost = cost;
    }
    co_await report(downloading, cost);
}
