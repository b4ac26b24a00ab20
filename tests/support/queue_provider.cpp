/*
 * Acts as a provider with a job queue, on separate local servers for queue, storage, API and
 * files. The requests it knows go through `answer`, which locks, checks the key, does the work and
 * lets the test change the reply. `submit` makes a job's outputs at once; after that the job
 * advances as its status is polled, and `resultOf` names addresses that `answerFiles` turns back
 * into bytes. A job's id is its index in `m_jobs`, so jobs are marked as cancelled or forgotten
 * but not removed. The switches for tests share the same mutex.
 */
#include "support/queue_provider.h"

#include "base/json.h"
#include "providers/result_files.h"
#include "support/hosted_models.h"

#include <QImage>

#include <cmath>

using Step = QueueProvider::Step;

static HttpAnswer json(const QJsonObject &body, int status = 200)
{
    return {.status = status, .headers = {{"Content-Type", "application/json"}}, .body = jsonText(body)};
}

// Here "detail" is a list of objects, while the other errors below give a plain sentence, so a
// client meets both forms.
static HttpAnswer objection(const QString &reason, int status = 422)
{
    const QJsonObject detail{{"loc", QJsonArray{"body"}}, {"msg", reason}, {"type", "value_error"}};
    return QueueProvider::error(status, QJsonArray{detail});
}

HttpAnswer QueueProvider::error(int status, const QJsonValue &detail, const QString &type)
{
    QJsonObject body{{"detail", detail}};
    if (!type.isEmpty())
        body.insert(u"error_type", type);
    return json(body, status);
}

QueueProvider::QueueProvider(Model model)
    : m_model(std::move(model))
    , m_files([this](const HttpSeen &request) { return answerFiles(request); })
    , m_queue([this](const HttpSeen &request) { return answerQueue(request); })
    , m_storage([this](const HttpSeen &request) {
        return answer(Step::Initiate, request, [this] {
            // The number of uploads so far makes the address unique. The empty entry is inserted
            // at once, so that a second upload gets another address even before the first has sent
            // its bytes.
            const QString address = fileAddress(u"upload-%1"_s.arg(m_uploads.size()));
            m_uploads.insert(address, {});
            return json({{"upload_url", address}, {"file_url", address}});
        });
    })
    , m_api([this](const HttpSeen &request) { return answerApi(request); })
{
}

ProviderHosts QueueProvider::hosts() const
{
    return {m_queue.url(), m_storage.url(), m_api.url(), m_files.url(), {u"127.0.0.1"_s}};
}

void QueueProvider::onAnswer(std::function<void(Step, HttpAnswer &)> spoil)
{
    const QMutexLocker lock(&m_mutex);
    m_spoil = std::move(spoil);
}

void QueueProvider::hold(bool held)
{
    const QMutexLocker lock(&m_mutex);
    m_held = held;
}

void QueueProvider::holdInQueue(bool held)
{
    const QMutexLocker lock(&m_mutex);
    m_heldInQueue = held;
}

void QueueProvider::finishAll()
{
    const QMutexLocker lock(&m_mutex);
    // Works while `hold` is on too, which only keeps `statusOf` from finishing jobs by itself.
    // Cancelled jobs stay unfinished, so their result remains an error.
    for (Job &job : m_jobs)
        job.finished = !job.cancelled;
}

// For `Submit` the request itself is turned down and no job comes about; for any other step the
// job is accepted and its result is the error. An empty reason lifts this again.
void QueueProvider::refuse(Step step, const QString &reason)
{
    const QMutexLocker lock(&m_mutex);
    (step == Step::Submit ? m_refusal : m_failure) = reason.isEmpty() ? std::nullopt : std::optional(objection(reason));
}

void QueueProvider::breakModels(const std::optional<HttpAnswer> &failure)
{
    const QMutexLocker lock(&m_mutex);
    // The same field as `refuse` sets, so the later call wins. `submit` copies it into the job,
    // and jobs that are already there keep their outcome.
    m_failure = failure;
}

void QueueProvider::ignoreCancels(bool ignored)
{
    const QMutexLocker lock(&m_mutex);
    m_cancelsIgnored = ignored;
}

void QueueProvider::forgetJobs()
{
    const QMutexLocker lock(&m_mutex);
    // Jobs that still run are spared, and those forgotten earlier stay so.
    for (Job &job : m_jobs)
        job.forgotten |= job.finished;
}

void QueueProvider::forgetFiles()
{
    const QMutexLocker lock(&m_mutex);
    m_filesForgotten = true;
}

// The units are fixed when a job is submitted and thus apply to later jobs. The time of billing is
// looked up at each fetch and applies to earlier ones too. Without units, `unitsOf` counts them.
void QueueProvider::bill(Billing billing, std::optional<double> units)
{
    const QMutexLocker lock(&m_mutex);
    m_billing = billing;
    m_units = units;
}

QList<QueueProvider::Job> QueueProvider::jobs() const
{
    const QMutexLocker lock(&m_mutex);
    return m_jobs;
}

double QueueProvider::spent() const
{
    double units = 0;
    // Cancelled and failed jobs are free; one that still runs already counts in full.
    for (const Job &job : jobs())
        units += job.cancelled || job.failure ? 0 : job.units;
    return price * units;
}

QByteArray QueueProvider::uploaded(const QString &address) const
{
    const QMutexLocker lock(&m_mutex);
    return m_uploads.value(address);
}

bool QueueProvider::keyLeaked() const
{
    // Looks at all that the file server has seen, uploads as well as downloads, since none of
    // these requests needs the key.
    const auto requests = m_files.seen();
    return std::any_of(
        requests.begin(), requests.end(), [](const HttpSeen &request) { return request.headers.contains("authorization"); });
}

// Everything is done before the answer goes out, so that a spoilt answer finds the provider as a lost one would.
HttpAnswer QueueProvider::answer(Step step, const HttpSeen &request, const std::function<HttpAnswer()> &make)
{
    std::function<void(Step, HttpAnswer &)> spoil;
    HttpAnswer answer;
    {
        const QMutexLocker lock(&m_mutex);
        const bool open = step == Step::Upload || step == Step::Download || step == Step::Models || step == Step::Document;
        const QByteArray sent = request.headers.value("authorization");
        const bool allowed = open || sent == "Key " + key().toUtf8() || sent == "Key " + otherKey().toUtf8();
        // Without a valid key `make` isn't called, so a rejected request leaves no job or upload
        // behind.
        answer = allowed ? make() : error(401, "Cannot access application");
        spoil = m_spoil;
    }
    // Called after the lock is released, so that the test's function may itself call methods that
    // lock. It sees rejections too.
    if (spoil)
        spoil(step, answer);
    return answer;
}

QString QueueProvider::fileAddress(const QString &path) const
{
    return m_files.url(u'/' + path).toString();
}

HttpAnswer QueueProvider::answerApi(const HttpSeen &request)
{
    if (request.path == u"/v1/models")
        return answer(Step::Models, request, [&] { return json(hostedModels(request.query)); });
    if (request.path == u"/v1/models/pricing")
        return answer(Step::Prices, request, [&] { return prices(request); });
    return {.status = 404};
}

HttpAnswer QueueProvider::prices(const HttpSeen &request) const
{
    const QStringList ids = request.query.allQueryItemValues(u"endpoint_id"_s);
    // Too many ids fail the whole request instead of being cut to 50, so a client has to split its
    // list.
    if (ids.size() > 50)
        return objection(u"At most 50 endpoint ids"_s, 400);
    QJsonArray prices;
    for (const QString &id : ids)
        prices.append(
            QJsonObject{{"endpoint_id", id}, {"unit_price", price}, {"unit", hostedModelUnit(id)}, {"currency", "USD"}});
    return json({{"prices", prices}});
}

// Of "/fal-ai/flux/schnell" only the owner and the application are part of a job's address.
static QString jobPath(const QString &model, const QString &id)
{
    // Job 3 of "fal-ai/flux/schnell" gets "/fal-ai/flux/requests/3".
    return u"/%1/requests/%2"_s.arg(model.section(u'/', 0, 1), id);
}

static double minutesOf(const QList<ModelOutput> &sounds)
{
    constexpr double bytesPerMinute = 60 * 2 * 22'050; // as `pleasantOutputs` makes them
    double minutes = 0;
    // The longest sound counts, not the sum: the parts of a song run side by side. Half a minute
    // is 1,323,000 bytes of samples and gives 0.5.
    for (const ModelOutput &sound : sounds)
        minutes = std::max(minutes, double(sound.bytes.size()) / bytesPerMinute);
    return minutes;
}

// As the list price counts: pictures, what they measure, seconds of a clip, minutes of a sound, or what is spoken.
static double unitsOf(const QString &model, const QJsonObject &input, const QList<ModelOutput> &outputs)
{
    if (hostedModelUnit(model) == u"minute")
        return minutesOf(outputs);
    if (hostedModelUnit(model) == u"1000 characters")
        return double(input[u"prompt"].toString(input[u"text"].toString()).size()) / 1000;
    if (hostedModelUnit(model) == u"megapixel" && !outputs.isEmpty()) {
        const QSize size = QImage::fromData(outputs.first().bytes).size();
        // Started megapixels count in full, and at least one: 1024x1024 is 1.05 million points and
        // costs 2. Only the first picture is measured.
        return std::max(1.0, std::ceil(double(size.width()) * size.height() / 1e6));
    }
    const QString length = input[u"duration"].toVariant().toString();
    // Takes 5, "5" and "5s" alike. Anything else gives 0, and the number of pictures is billed
    // instead.
    const double seconds = length.chopped(length.endsWith(u's')).toDouble();
    return hostedModelUnit(model) == u"second" && seconds > 0 ? seconds : input[u"num_images"].toDouble(1);
}

HttpAnswer QueueProvider::submit(const HttpSeen &request)
{
    if (m_refusal)
        return *m_refusal;
    const QString model = request.path.sliced(1);
    const QJsonObject input = decodeJson<QJsonObject>(request.body);
    // The index that the job will have, so it must be taken before the job is appended.
    const QString id = QString::number(m_jobs.size());
    const QString address = m_queue.url(jobPath(model, id)).toString();
    // The model and the bill see the usual length filled in, while the job keeps the input as it
    // was sent.
    QJsonObject completed = input;
    if (!input.contains(u"duration"))
        completed.insert(u"duration", hostedModelLength(model)); // which does nothing without one
    // Runs with the mutex held, and even if the job is going to fail or be cancelled.
    const QList<Output> outputs = m_model(model, completed);
    const bool isAnswer = !outputs.isEmpty() && outputs.first().isAnswer();
    // An answer in text has a fixed price: dividing by the price of a unit here makes units times
    // price come out as `answerPrice` again. The key is kept because later requests must show the
    // same one.
    m_jobs.append({.model = model,
        .input = input,
        .outputs = outputs,
        .failure = m_failure,
        .units = m_units.value_or(isAnswer ? answerPrice / price : unitsOf(model, completed, outputs)),
        .key = request.headers.value("authorization")});
    return json({{"status", "IN_QUEUE"}, {"request_id", id}, {"response_url", address}, {"status_url", address + u"/status"_s},
        {"cancel_url", address + u"/cancel"_s}});
}

HttpAnswer QueueProvider::statusOf(Job &job) const
{
    // A cancelled job reports completion like any other; only its result tells that it was
    // cancelled.
    if (job.cancelled)
        return json({{"status", "COMPLETED"}});
    // Before the count, so that polls during this hold don't bring the job forward.
    if (m_heldInQueue && job.isQueued())
        return json({{"status", "IN_QUEUE"}}, 202);
    // The polls serve as the clock: the first says queued, the second in progress, the third
    // completed. Under `hold` they still count, so that the first poll after three or more
    // finishes the job on release.
    if (++job.polls >= 3 && !m_held)
        job.finished = true;
    if (job.finished)
        return json({{"status", "COMPLETED"}});
    return json({{"status", job.polls == 1 ? "IN_QUEUE" : "IN_PROGRESS"}}, 202);
}

HttpAnswer QueueProvider::cancel(Job &job) const
{
    if (job.finished)
        return json({{"status", "ALREADY_COMPLETED"}}, 400);
    // When cancels are ignored the reply is the same, but the job goes on, finishes and is billed.
    if (!m_cancelsIgnored) {
        job.cancelled = true;
        // A job cancelled in the queue is gone, and later requests for it get 404. One that was
        // running stays known.
        job.forgotten = job.isQueued();
    }
    return json({{"status", "CANCELLATION_REQUESTED"}}, 202);
}

HttpAnswer QueueProvider::resultOf(const QString &id, Job &job) const
{
    if (!job.finished)
        return error(400, job.cancelled ? "Request was cancelled" : "Request is still in progress");
    if (job.failure)
        return *job.failure;

    if (!job.outputs.isEmpty() && job.outputs.first().isAnswer()) {
        return json({{"output", QString::fromUtf8(job.outputs.first().bytes)}, {"partial", false}, {"error", {}},
            {"usage", QJsonObject{{"cost", job.units * price}}}});
    }

    QJsonObject reply{{"seed", 42}};
    QJsonArray files;
    QJsonArray blocked;
    // The index goes into the address and leads `answerFiles` to the same output, so it counts
    // labelled outputs too.
    for (qsizetype i = 0; i < job.outputs.size(); ++i) {
        const Output &output = job.outputs[i];
        const QJsonObject file{
            {"url", fileAddress(u"result/%1/%2"_s.arg(id).arg(i))}, {"content_type", QString::fromLatin1(output.contentType)}};
        if (output.label == maskLabel)
            reply.insert(u"masks", QJsonArray{file});
        else if (output.label.isEmpty())
            files.append(file);
        else
            reply.insert(output.label, file);
        blocked.append(output.blocked);
    }
    // "image/png" gives "image", which for sounds and clips also names the field. Without outputs
    // it is empty, and the reply then holds nothing but the seed.
    const QString kind = QString::fromLatin1(job.outputs.value(0).contentType).section(u'/', 0, 0);
    // With a mask, the unlabelled picture is a single "image" and not a list.
    if (reply.contains(u"masks")) {
        reply.insert(u"image", files.at(0));
    } else if (kind == u"image") {
        reply.insert(u"images", files);
        reply.insert(u"has_nsfw_concepts", blocked);
    } else if (!files.isEmpty()) {
        reply.insert(kind, files.size() == 1 ? files.at(0) : QJsonValue(files));
    }
    HttpAnswer answer = json(reply);
    // `Late` leaves the header out of the first fetch and adds it from the second on, so the count
    // may only go up afterwards.
    if (m_billing == Billing::AtOnce || (m_billing == Billing::Late && job.fetches > 0))
        answer.headers.append({"x-fal-billable-units", QByteArray::number(job.units)});
    ++job.fetches;
    return answer;
}

HttpAnswer QueueProvider::answerQueue(const HttpSeen &request)
{
    if (request.method == "POST")
        return answer(Step::Submit, request, [&] { return submit(request); });

    // In "/fal-ai/flux/requests/3/status" the leading slash makes part 0 empty, so part 4 is the
    // id and part 5 what is wanted. With nothing there, it is the result.
    const QString id = request.path.section(u'/', 4, 4);
    const QString what = request.path.section(u'/', 5);
    const Step step = what == u"status" ? Step::Status : what == u"cancel" ? Step::Cancel : Step::Result;
    return answer(step, request, [&] {
        Job *job = id.toInt() < m_jobs.size() ? &m_jobs[id.toInt()] : nullptr;
        // A job that was forgotten or belongs to another key looks exactly like one that never
        // existed.
        const bool known = job && !job->forgotten && request.path.startsWith(jobPath(job->model, id))
            && request.headers.value("authorization") == job->key;
        if (!known)
            return error(404, "Request not found");
        return step == Step::Status ? statusOf(*job) : step == Step::Cancel ? cancel(*job) : resultOf(id, *job);
    });
}

HttpAnswer QueueProvider::answerFiles(const HttpSeen &request)
{
    if (request.method == "PUT")
        return answer(Step::Upload, request, [&] {
            // Removing the slash gives back the very address under which the storage has entered
            // the upload.
            m_uploads.insert(fileAddress(request.path.sliced(1)), request.body);
            return HttpAnswer();
        });
    if (request.path == u"/api/openapi/queue/openapi.json") {
        return answer(Step::Document, request, [&] {
            const auto document = hostedModelDocument(request.query.queryItemValue(u"endpoint_id"_s, QUrl::FullyDecoded));
            return document ? json(*document) : json({{"detail", "Not found"}}, 404);
        });
    }
    const QStringList parts = request.path.split(u'/', Qt::SkipEmptyParts); // result, the job, the number
    return answer(Step::Download, request, [&] {
        if (m_filesForgotten)
            return HttpAnswer{.status = 404};
        // Numbers out of range give an empty output. The job's marks aren't looked at, so files
        // can still be fetched after `forgetJobs`, until `forgetFiles`.
        const Output output = m_jobs.value(parts.value(1).toInt()).outputs.value(parts.value(2).toInt());
        HttpAnswer answer = fileAnswer(request, output.bytes, "\"result\"");
        answer.headers.append({"Content-Type", output.contentType});
        return answer;
    });
}
