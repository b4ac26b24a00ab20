#include "providers/fal_provider.h"

#include "base/json.h"
#include "base/task.h"
#include "media/uploads.h"
#include "providers/fal_catalog.h"
#include "providers/fal_pricing.h"

static HttpRequest jsonPost(const QUrl &url, const QJsonObject &body)
{
    return {.method = "POST", .url = url, .headers = {{"Content-Type", "application/json"}}, .body = jsonText(body)};
}

FalProvider::FalProvider(ProviderSession session, FalCatalog &catalog, FalPricing &pricing, std::chrono::milliseconds pollEvery)
    : m_queue{std::move(session), catalog, pricing, pollEvery}
{
}

QList<ModelOption> FalProvider::listModels() const
{
    QList<ModelOption> options;
    for (const FalModel &model : m_queue.catalog.models())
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
        handle = co_await m_whileAlive(submit(run));
    }
    FalJob job(m_queue, run, handle);
    co_return co_await job.finish();
}

QCoro::Task<RemoteHandle> FalProvider::submit(GenerationRun run)
{
    run.request.validateResumed();
    const std::optional<FalModel> model = m_queue.catalog.model(run.request.model);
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
        co_await m_whileAlive(run.update(uploading));
        const QString address = co_await m_whileAlive(upload(reference, run.key, run.stop));
        addresses.append(address);
    }

    const QJsonObject input = model->body(inputsOf(run.request, addresses));
    throwIfStopped(run.stop);
    const ProviderUpdate sending{.message = u"Sending to fal.ai…"_s, .submitting = true};
    co_await m_whileAlive(run.update(sending));
    throwIfStopped(run.stop);
    co_return co_await submit(run.request.model, input, run.key);
}

// Whether the provider may have taken a request that got this answer: something on the way gave up, or it is there already.
static bool mayHaveArrived(int status)
{
    return status == 408 || status == 409 || status == 499 || status >= 500;
}

// Without a stop: a request that is cut off may be paid for, and then nobody could cancel or resume it.
QCoro::Task<RemoteHandle> FalProvider::submit(QString model, QJsonObject input, QString key)
{
    QUrl url = m_queue.session.hosts.queue;
    url.setPath(u'/' + model);
    const HttpRequest request = ProviderHTTP::withKey(jsonPost(url, input), key, m_queue.session.hosts);
    QString unclear;
    try {
        const QJsonObject reply = co_await ProviderHTTP::sendForObject(request, m_queue.session);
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
        if (!mayHaveArrived(error.status))
            throw;
        unclear = error.message();
    } catch (const PeloraError &error) {
        unclear = error.message();
    } catch (const Cancelled &) {
        throw SubmissionUnclear(); // the application is closing
    }
    throw SubmissionUnclear(unclear);
}

QCoro::Task<QString> FalProvider::fetchJobStatus(RemoteHandle handle, QString key, std::stop_token stop)
{
    return FalJob::status(m_queue, std::move(handle), std::move(key), std::move(stop));
}

QCoro::Task<QJsonObject> FalProvider::fetchAnswer(RemoteHandle handle, QString key, std::stop_token stop)
{
    return FalJob::answer(m_queue, std::move(handle), std::move(key), std::move(stop));
}

QCoro::Task<CancelOutcome> FalProvider::cancelJob(RemoteHandle handle, QString key)
{
    HttpRequest request{.method = "PUT", .url = handle.cancelURL};
    request = ProviderHTTP::withKey(request, key, m_queue.session.hosts);
    const HttpReply reply = co_await m_whileAlive(m_queue.session.http->send(request));
    if (decodeJsonIfValid<QJsonObject>(reply.body).value_or(QJsonObject()).value(u"status").toString() == u"ALREADY_COMPLETED")
        co_return CancelOutcome::TooLate;
    if (!reply.ok())
        throw ProviderError(reply, m_queue.session);
    co_return CancelOutcome::Accepted;
}

// A job that has nothing to deliver is bought anew, so the provider has to say it twice.
QCoro::Task<AfterCancel> FalProvider::afterCancel(RemoteHandle handle, QString key)
{
    const AfterCancel first = co_await m_whileAlive(lookAfterCancel(handle, key));
    if (first == AfterCancel::Running || first == AfterCancel::Finished)
        co_return first;
    co_await m_whileAlive(pause(m_queue.pollEvery));
    co_return co_await lookAfterCancel(handle, key);
}

// One that was stopped is forgotten, or counts as completed without a result.
QCoro::Task<AfterCancel> FalProvider::lookAfterCancel(RemoteHandle handle, QString key)
{
    const QList<QUrl> addresses{handle.statusURL, handle.resultURL};
    for (const QUrl &address : addresses) {
        HttpRequest request{.url = address};
        request = ProviderHTTP::withKey(request, key, m_queue.session.hosts);
        const HttpReply reply =
            co_await m_whileAlive(ProviderHTTP::sendPatiently(m_queue.session.http, request, m_queue.pollEvery));
        const Refusal refusal = refusalOf(reply);
        const bool noResult = address == handle.resultURL && reply.status == 400;
        if (refusal == Refusal::Unknown && (handle.cancelled != true || FalJob::mayBeForgotten(handle)))
            co_return AfterCancel::Forgotten;
        if (!reply.ok() && (refusal == Refusal::Final || refusal == Refusal::Unknown || noResult))
            co_return AfterCancel::Stopped;
        const QJsonObject told = ProviderHTTP::objectOf(reply, m_queue.session);
        if (address == handle.statusURL && told[u"status"] != u"COMPLETED"_s)
            co_return AfterCancel::Running;
    }
    co_return AfterCancel::Finished;
}

QCoro::Task<QString> FalProvider::upload(ReferenceInput reference, QString key, std::stop_token stop)
{
    const QFuture<PreparedReference> encoding = onWorker([reference, stop] { return ProviderHTTP::prepared(reference, stop); });
    const PreparedReference file = co_await m_whileAlive(encoding);
    throwIfStopped(stop);
    const QUrl url = ProviderHTTP::address(
        m_queue.session.hosts.storage, u"/storage/upload/initiate"_s, {{u"storage_type"_s, u"fal-cdn-v3"_s}});
    const QJsonObject description{{"file_name", u"reference."_s + file.extension()}, {"content_type", file.type}};
    const HttpRequest initiate = ProviderHTTP::withKey(jsonPost(url, description), key, m_queue.session.hosts);
    const QJsonObject reply = co_await ProviderHTTP::sendForObject(initiate, m_queue.session, stop);

    const QUrl target(reply[u"upload_url"].toString(), QUrl::StrictMode);
    const QString address = reply[u"file_url"].toString();
    const QString scheme = m_queue.session.hosts.storage.scheme();
    if (target.scheme() != scheme || QUrl(address, QUrl::StrictMode).scheme() != scheme)
        throw PeloraError(u"fal.ai did not accept the reference upload."_s);
    const HttpRequest put{.method = "PUT", .url = target, .headers = {{"Content-Type", file.type.toLatin1()}}, .body = file.data};
    co_await ProviderHTTP::send(put, m_queue.session, stop);
    co_return address;
}
