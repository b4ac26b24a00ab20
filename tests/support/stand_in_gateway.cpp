#include "support/stand_in_gateway.h"

#include "base/json.h"

using Step = StandInGateway::Step;

static HttpAnswer json(const QJsonObject &body, int status = 200)
{
    return {.status = status, .headers = {{"Content-Type", "application/json"}}, .body = jsonText(body)};
}

static HttpAnswer refusal(int status, const char *error)
{
    return json({{"error", error}}, status);
}

static std::optional<Step> stepOf(const HttpSeen &request)
{
    static const QHash<QString, Step> fixed{{"GET /v1/me", Step::Account}, {"GET /v1/credit-packs", Step::Packs},
        {"POST /v1/prices", Step::Prices}, {"POST /v1/uploads", Step::Upload}, {"POST /v1/images", Step::Submit},
        {"POST /v1/interpret", Step::Interpret}};
    const QString line = QString::fromLatin1(request.method) + u' ' + request.path;
    if (fixed.contains(line))
        return fixed.value(line);
    if (line.startsWith(u"GET /v1/operations/"))
        return Step::Status;
    if (line.startsWith(u"POST /v1/operations/") && line.endsWith(u"/cancel"))
        return Step::Cancel;
    return line.startsWith(u"GET /v1/files/") ? std::optional(Step::Download) : std::nullopt;
}

static bool isUnderWay(const StandInGateway::Operation &operation)
{
    return operation.state == u"queued" || operation.state == u"running";
}

StandInGateway::StandInGateway(Model model)
    : m_model(std::move(model))
    , m_files([this](const HttpSeen &request) { return answer(request, true); })
    , m_server([this](const HttpSeen &request) { return answer(request, false); })
{
    setAccount(token(), 1000 * credit);
}

QString StandInGateway::address() const
{
    return m_server.url().adjusted(QUrl::RemovePath).toString();
}

void StandInGateway::setAccount(const QString &token, qint64 balance, const QStringList &features)
{
    const QMutexLocker lock(&m_mutex);
    m_accounts.insert(token, {balance, features});
}

void StandInGateway::setPrice(const QString &model, const QJsonValue &price)
{
    const QMutexLocker lock(&m_mutex);
    m_prices.insert(model, price);
}

void StandInGateway::interpretAs(const QJsonValue &action)
{
    const QMutexLocker lock(&m_mutex);
    m_action = action;
}

void StandInGateway::holdAt(const QString &state)
{
    const QMutexLocker lock(&m_mutex);
    m_heldAt = state;
}

void StandInGateway::endAs(const QString &state, const std::optional<QString> &failure)
{
    const QMutexLocker lock(&m_mutex);
    m_end = state;
    m_failure = failure;
}

void StandInGateway::settle(const QString &id, const QString &state)
{
    const QMutexLocker lock(&m_mutex);
    for (Operation &operation : m_operations) {
        if (operation.id == id && operation.reserved > 0)
            end(operation, state, {});
    }
}

void StandInGateway::onAnswer(std::function<void(Step, HttpAnswer &)> spoil)
{
    const QMutexLocker lock(&m_mutex);
    m_spoil = std::move(spoil);
}

QList<StandInGateway::Operation> StandInGateway::operations() const
{
    const QMutexLocker lock(&m_mutex);
    return m_operations;
}

int StandInGateway::charges() const
{
    return int(std::ranges::count_if(operations(), [](const Operation &operation) { return operation.charged > 0; }));
}

qint64 StandInGateway::spent() const
{
    qint64 sum = 0;
    for (const Operation &operation : operations())
        sum += operation.charged;
    return sum;
}

qint64 StandInGateway::held(const QString &token) const
{
    qint64 sum = 0;
    for (const Operation &operation : operations())
        sum += operation.token == token ? operation.reserved : 0;
    return sum;
}

QByteArray StandInGateway::uploaded(const QString &address) const
{
    const QMutexLocker lock(&m_mutex);
    return m_uploads.value(address);
}

void StandInGateway::serveFilesElsewhere()
{
    const QMutexLocker lock(&m_mutex);
    m_filesElsewhere = true;
}

bool StandInGateway::tokenLeaked() const
{
    return std::ranges::any_of(m_files.seen(), [](const HttpSeen &request) { return request.headers.contains("authorization"); });
}

// Everything is done before the answer goes out, so that a spoilt answer finds the gateway as a lost one would.
HttpAnswer StandInGateway::answer(const HttpSeen &request, bool elsewhere)
{
    const std::optional<Step> step = stepOf(request);
    if (!step || (elsewhere && step != Step::Download))
        return refusal(404, "There is no such path.");
    QMutexLocker lock(&m_mutex);
    const QString token = QString::fromUtf8(request.headers.value("authorization")).section(QStringLiteral("Bearer "), 1);
    const bool allowed = elsewhere || step == Step::Prices || m_accounts.contains(token);
    HttpAnswer answer = allowed ? answerAllowed(*step, request, token) : refusal(401, "Sign in again.");
    const auto spoil = m_spoil;
    lock.unlock();
    if (spoil)
        spoil(*step, answer);
    return answer;
}

HttpAnswer StandInGateway::answerAllowed(Step step, const HttpSeen &request, const QString &token)
{
    switch (step) {
    case Step::Account:
        return account(token);
    case Step::Packs: {
        const QJsonObject pack{
            {"id", "small"}, {"title", "500 credits"}, {"microcredits", 500 * credit}, {"price_minor", 500}, {"currency", "USD"}};
        return json({{"packs", QJsonArray{pack}}, {"test_mode", true}});
    }
    case Step::Prices: {
        QJsonObject prices;
        for (const QString &model : fromJson<QStringList>(parseJson(request.body)[u"models"])) {
            if (!priceOf(model).isNull())
                prices.insert(model, priceOf(model));
        }
        return json({{"prices", prices}});
    }
    case Step::Upload: {
        const QString url = address() + QStringLiteral("/v1/uploads/%1").arg(m_uploads.size());
        m_uploads.insert(url, request.body);
        return json({{"url", url}});
    }
    case Step::Submit:
    case Step::Interpret:
        return submit(step, request, token);
    case Step::Download:
        return download(request);
    case Step::Status:
    case Step::Cancel:
        break;
    }

    const QString id = request.path.section(u'/', 3, 3);
    const auto found = std::ranges::find(m_operations, id, &Operation::id);
    if (found == m_operations.end() || found->token != token)
        return refusal(404, "There is no such operation.");
    if (step == Step::Cancel) {
        found->cancelAsked = true;
        if (found->state == u"queued")
            end(*found, QStringLiteral("failed"), QStringLiteral("Cancelled."));
    } else if (isUnderWay(*found) && found->state != m_heldAt) {
        if (found->state == u"queued")
            found->state = QStringLiteral("running");
        else
            end(*found, m_end, m_failure);
    }
    return described(*found);
}

HttpAnswer StandInGateway::account(const QString &token) const
{
    const Account account = m_accounts.value(token);
    const QJsonObject credits{
        {"included", 0}, {"purchased", account.balance}, {"reserved", held(token)}, {"available", account.balance - held(token)}};
    return json({{"email", "you@example.com"}, {"plan", "free"}, {"plan_status", "active"}, {"renews", false},
        {"features", toJson(account.features)}, {"credits", credits}, {"plans", QJsonArray()}, {"devices", QJsonArray()}});
}

QJsonValue StandInGateway::priceOf(const QString &model) const
{
    return m_prices.value(model, QJsonObject{{"credits", price / credit}});
}

HttpAnswer StandInGateway::submit(Step step, const HttpSeen &request, const QString &token)
{
    const QString key = QString::fromUtf8(request.headers.value("idempotency-key"));
    if (key.isEmpty())
        return refusal(400, "An Idempotency-Key is required.");
    for (const Operation &earlier : std::as_const(m_operations)) {
        if (earlier.token == token && earlier.key == key)
            return described(earlier);
    }

    const QJsonValue body = parseJson(request.body);
    Operation operation{.id = QStringLiteral("op-%1").arg(m_operations.size()),
        .token = token,
        .key = key,
        .feature = QString::fromUtf8(request.headers.value("x-pelora-feature")),
        .model = body[u"model"].toString(),
        .input = (step == Step::Interpret ? body : body[u"input"]).toObject(),
        .state = QStringLiteral("queued")};
    const QJsonValue cost = priceOf(operation.model);
    if (cost.isNull())
        return refusal(422, "Credits cannot pay for this model yet.");
    operation.reserved = cost[u"credits"].toInteger() * credit * operation.input.value(u"num_images").toInt(1);
    if (operation.reserved > m_accounts.value(token).balance - held(token))
        return refusal(402, "Insufficient Pelora Credits.");
    m_operations.append(operation);
    return described(operation);
}

void StandInGateway::end(Operation &operation, const QString &state, const std::optional<QString> &failure)
{
    operation.state = state;
    operation.failure = failure;
    if (state == u"complete") {
        if (operation.model.isEmpty())
            operation.action = m_action;
        else
            operation.outputs = m_model(operation.model, operation.input);
        operation.charged = operation.reserved;
        m_accounts[operation.token].balance -= operation.charged;
    }
    if (state != u"uncertain")
        operation.reserved = 0;
}

HttpAnswer StandInGateway::described(const Operation &operation) const
{
    QJsonObject reply{{"id", operation.id}, {"kind", "image"}, {"state", operation.state}, {"reserved", operation.reserved},
        {"charged", operation.charged}, {"failure", toJson(operation.failure)}};
    QJsonArray images;
    for (const ModelOutput &output : operation.outputs) {
        const QString path = QStringLiteral("/v1/files/%1/%2").arg(operation.id).arg(images.size());
        QJsonObject image{{"url", (m_filesElsewhere ? m_files : m_server).url(path).toString()}};
        if (!output.label.isEmpty())
            image.insert(u"label", output.label);
        images.append(image);
    }
    if (operation.state == u"complete" && operation.model.isEmpty())
        reply.insert(u"result", QJsonObject{{"action", operation.action}});
    else if (operation.state == u"complete")
        reply.insert(u"result", QJsonObject{{"images", images}, {"seed", 42}});
    return json(reply);
}

HttpAnswer StandInGateway::download(const HttpSeen &request) const
{
    const auto found = std::ranges::find(m_operations, request.path.section(u'/', 3, 3), &Operation::id);
    if (found == m_operations.end())
        return refusal(404, "There is no such file.");
    const ModelOutput output = found->outputs.value(request.path.section(u'/', 4).toInt());
    HttpAnswer answer = fileAnswer(request, output.bytes, "\"result\"");
    answer.headers.append({"Content-Type", output.contentType});
    return answer;
}
