#include "support/queue_provider.h"

#include "base/json.h"

#include <QBuffer>
#include <QImage>

using Step = QueueProvider::Step;

static HttpAnswer json(const QJsonObject &body, int status = 200)
{
    return {.status = status, .headers = {{"Content-Type", "application/json"}}, .body = jsonText(body)};
}

QueueProvider::QueueProvider(Model model)
    : m_model(std::move(model))
    , m_files([this](const HttpSeen &request) { return answerFiles(request); })
    , m_queue([this](const HttpSeen &request) { return answerQueue(request); })
    , m_storage([this](const HttpSeen &request) {
        return answer(Step::Initiate, request, [this] {
            const QString address = fileAddress(QStringLiteral("upload-%1").arg(m_uploads.size()));
            m_uploads.insert(address, {});
            return json({{"upload_url", address}, {"file_url", address}});
        });
    })
    , m_api([this](const HttpSeen &request) {
        if (request.path != u"/v1/models/pricing")
            return HttpAnswer{.status = 404};
        return answer(Step::Prices, request, [&] {
            QJsonArray prices;
            for (const QString &id : request.query.allQueryItemValues(QStringLiteral("endpoint_id")))
                prices.append(QJsonObject{{"endpoint_id", id}, {"unit_price", price}, {"unit", "request"}, {"currency", "USD"}});
            return json({{"prices", prices}});
        });
    })
{
}

ProviderHosts QueueProvider::hosts() const
{
    return {m_queue.url(), m_storage.url(), m_api.url(), m_files.url(), {QStringLiteral("127.0.0.1")}};
}

void QueueProvider::onAnswer(std::function<void(Step, HttpAnswer &)> spoil)
{
    const QMutexLocker lock(&m_mutex);
    m_spoil = std::move(spoil);
}

QList<QueueProvider::Job> QueueProvider::jobs() const
{
    const QMutexLocker lock(&m_mutex);
    return m_jobs;
}

double QueueProvider::spent() const
{
    const auto all = jobs();
    return price * double(std::count_if(all.begin(), all.end(), [](const Job &job) { return !job.cancelled; }));
}

QByteArray QueueProvider::uploaded(const QString &address) const
{
    const QMutexLocker lock(&m_mutex);
    return m_uploads.value(address);
}

bool QueueProvider::keyLeaked() const
{
    const auto requests = m_files.seen();
    return std::any_of(
        requests.begin(), requests.end(), [](const HttpSeen &request) { return request.headers.contains("authorization"); });
}

QList<QueueProvider::Output> QueueProvider::pictures(const QString &, const QJsonObject &input)
{
    QList<Output> outputs;
    for (int i = 0; i < input[u"num_images"].toInt(1); ++i) {
        QImage image(64, 48, QImage::Format_RGB32);
        image.fill(QColor::fromHsv(i * 90, 200, 200));
        QByteArray bytes;
        QBuffer buffer(&bytes);
        image.save(&buffer, "PNG");
        outputs.append({bytes, "image/png"});
    }
    return outputs;
}

// Everything is done before the answer goes out, so that a spoilt answer finds the provider as a lost one would.
HttpAnswer QueueProvider::answer(Step step, const HttpSeen &request, const std::function<HttpAnswer()> &make)
{
    std::function<void(Step, HttpAnswer &)> spoil;
    HttpAnswer answer;
    {
        const QMutexLocker lock(&m_mutex);
        const bool open = step == Step::Upload || step == Step::Download;
        const bool allowed = open || request.headers.value("authorization") == "Key " + key().toUtf8();
        answer = allowed ? make() : json({{"detail", "Cannot access application"}}, 401);
        spoil = m_spoil;
    }
    if (spoil)
        spoil(step, answer);
    return answer;
}

QString QueueProvider::fileAddress(const QString &path) const
{
    return m_files.url(u'/' + path).toString();
}

HttpAnswer QueueProvider::submit(const HttpSeen &request)
{
    const QString model = request.path.sliced(1);
    const QJsonObject input = decodeJson<QJsonObject>(request.body);
    const QString id = QString::number(m_jobs.size());
    const QString address = m_queue.url(QStringLiteral("/requests/") + id).toString();
    m_jobs.append({model, input, m_model(model, input)});
    return json({{"request_id", id}, {"response_url", address}, {"status_url", address + QStringLiteral("/status")},
        {"cancel_url", address + QStringLiteral("/cancel")}});
}

HttpAnswer QueueProvider::resultOf(const QString &id, const Job &job) const
{
    QJsonArray files;
    for (qsizetype i = 0; i < job.outputs.size(); ++i) {
        const QString address = fileAddress(QStringLiteral("result/%1/%2").arg(id).arg(i));
        files.append(QJsonObject{{"url", address}, {"content_type", QString::fromLatin1(job.outputs[i].contentType)}});
    }
    const QString kind = QString::fromLatin1(job.outputs.value(0).contentType).section(u'/', 0, 0);
    QJsonObject reply{{"seed", 42}};
    if (kind == u"image")
        reply.insert(u"images", files);
    else
        reply.insert(kind, files.first());
    return json(reply);
}

HttpAnswer QueueProvider::answerQueue(const HttpSeen &request)
{
    if (request.method == "POST")
        return answer(Step::Submit, request, [&] { return submit(request); });

    const QStringList parts = request.path.split(u'/', Qt::SkipEmptyParts); // requests, the id, what is asked for
    const QString id = parts.value(1);
    const QString what = parts.value(2);
    const Step step = what == u"status" ? Step::Status : what == u"cancel" ? Step::Cancel : Step::Result;
    return answer(step, request, [&] {
        if (id.toInt() >= m_jobs.size())
            return json({{"detail", "Request not found"}}, 404);
        Job &job = m_jobs[id.toInt()];
        if (step == Step::Cancel) {
            job.cancelled = true;
            return json({{"status", "CANCELLATION_REQUESTED"}}, 202);
        }
        if (step == Step::Result)
            return resultOf(id, job);
        const int polls = job.polls++;
        return json({{"status", polls == 0 ? "IN_QUEUE" : polls == 1 ? "IN_PROGRESS" : "COMPLETED"}});
    });
}

HttpAnswer QueueProvider::answerFiles(const HttpSeen &request)
{
    if (request.method == "PUT")
        return answer(Step::Upload, request, [&] {
            m_uploads.insert(fileAddress(request.path.sliced(1)), request.body);
            return HttpAnswer();
        });
    const QStringList parts = request.path.split(u'/', Qt::SkipEmptyParts); // result, the job, the number
    return answer(Step::Download, request, [&] {
        const Output output = m_jobs.value(parts.value(1).toInt()).outputs.value(parts.value(2).toInt());
        HttpAnswer answer = fileAnswer(request, output.bytes, "\"result\"");
        answer.headers.append({"Content-Type", output.contentType});
        return answer;
    });
}
