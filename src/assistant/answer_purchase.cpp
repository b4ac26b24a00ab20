/*
 * Buys an answer from a language model, either on the user's key at the provider or with credits
 * at the gateway. answer() resets the counters and runs attempt(), which continues a known job or
 * submits a new one, passes what identifies it to keep(), and then polls. Each poll goes through
 * look(), which throws TooLong when patience runs out. What was learnt on the way, such as the job
 * and the picture's address, stays in the object, so a later answer() picks up there.
 */
#include "assistant/answer_purchase.h"

#include "base/task.h"
#include "billing/credits_provider.h"
#include "billing/gateway.h"
#include "media/uploads.h"
#include "providers/fal_provider.h"

static const auto tooLong = u"The assistant is taking too long. Try again."_s;

AnswerPurchase::AnswerPurchase(const Patience &patience)
    : m_patience(patience)
{
}

AnswerPurchase::~AnswerPurchase() = default;

QCoro::Task<PaidAnswer> AnswerPurchase::answer()
{
    // Keeps the purchase alive until this try has ended, even if its last owner lets go of it.
    const auto self = shared_from_this();
    m_waited = 0;
    m_answering = 0;
    bool waitedTooLong = false;
    try {
        co_return co_await attempt();
    } catch (const TooLong &) {
        // Only noted here, since a handler can't contain co_await. A job still waiting is taken
        // back below; one already being answered is left to run, and another try can fetch its
        // result.
        waitedTooLong = m_waits;
    }
    if (waitedTooLong)
        co_await takeBack();
    // Reached unless takeBack() has thrown RemoteJobEnded, which tells the caller that trying this
    // purchase again is useless.
    throw PeloraError(tooLong);
}

QCoro::Task<> AnswerPurchase::keep(QByteArray purchase)
{
    if (onKeep)
        co_await onKeep(purchase);
}

const PurchaseInput &AnswerPurchase::asked() const
{
    if (!m_asked)
        throw ResultGone();
    return *m_asked;
}

void AnswerPurchase::look(bool waits)
{
    if (std::exchange(m_waits, waits) != waits)
        onWaits();
    // Each look counts towards one limit only. With the defaults, the 1201st look at a waiting job
    // or the 121st at one being answered throws, which at one look a second is about 20 minutes or
    // 2 minutes.
    if (waits ? ++m_waited > m_patience.waiting : ++m_answering > m_patience.answering)
        throw TooLong();
}

KeyPurchase::KeyPurchase(const Patience &patience, std::shared_ptr<FalProvider> provider, const QString &key)
    : AnswerPurchase(patience)
    , m_provider(std::move(provider))
    , m_key(key)
{
}

// A job that the provider knows no more is asked for anew, if somebody waits for it.
QCoro::Task<PaidAnswer> KeyPurchase::attempt()
{
    if (m_job) {
        try {
            co_return co_await answerOfJob();
        } catch (const ResultGone &) {
            // With nobody asking, nothing may be submitted. A job that was cancelled passes the
            // exception on; any other may have been paid for and is reported as lost.
            if (!isWanted() && m_job->cancelled == true)
                throw;
            if (!isWanted())
                co_return {.isLost = true};
            m_job.reset();
        }
    }
    const PurchaseInput input = asked();
    const QJsonObject body = co_await this->body(input);
    RemoteHandle job = co_await m_provider->submit(input.model(), body, m_key);
    job.knownAt = Date::now();
    // Set before keep(), so that a failure to save doesn't make the next try submit and pay a
    // second time.
    m_job = job;
    // The signature is what AcceptedQuestion::isOrderedWith() checks after a restart.
    const QByteArray purchase = signedHandle(job, m_key);
    co_await keep(purchase);
    co_return co_await answerOfJob();
}

void KeyPurchase::resume(const QByteArray &purchase)
{
    m_job = decodeJsonIfValid<RemoteHandle>(purchase);
}

QCoro::Task<QJsonObject> KeyPurchase::body(PurchaseInput input)
{
    QJsonObject body{{"prompt", input.message}, {"system_prompt", input.system}, {"model", input.languageModel},
        {"temperature", 0.4}, {"reasoning", true}};
    if (!input.picture.isEmpty()) {
        const ReferenceInput picture{input.picture};
        // Uploaded once; a later try uses the same address.
        if (!m_address)
            m_address = co_await m_provider->upload(picture, m_key);
        body.insert(u"image_urls", QJsonArray{*m_address});
    }
    co_return body;
}

QCoro::Task<PaidAnswer> KeyPurchase::answerOfJob()
{
    for (;;) {
        const QString status = co_await m_provider->fetchJobStatus(*m_job, m_key);
        m_job->knownAt = Date::now();
        if (status == u"COMPLETED")
            break;
        if (status != u"IN_QUEUE" && status != u"IN_PROGRESS")
            throw PeloraError(u"Unexpected job state: "_s + status);
        look(status == u"IN_QUEUE");
        co_await pause(m_patience.pollEvery);
    }
    const QJsonObject reply = co_await m_provider->fetchAnswer(*m_job, m_key);
    const QJsonValue cost = reply[u"usage"][u"cost"];
    // A partial reply gives an empty text, so that half an answer isn't taken for a whole one. Its
    // cost is still reported.
    const bool isCutOff = reply[u"partial"].toBool();
    co_return {.text = isCutOff ? QString() : reply[u"output"].toString(),
        .error = reply[u"error"].toString(),
        .dollars = cost.isDouble() ? std::optional(cost.toDouble()) : std::nullopt};
}

QCoro::Task<> KeyPurchase::takeBack()
{
    const auto self = shared_from_this();
    if (!m_job)
        co_return;
    const CancelOutcome outcome = co_await m_provider->cancelJob(*m_job, m_key);
    if (outcome == CancelOutcome::TooLate)
        co_return;
    // Noted before the next request, so that attempt() knows of the cancellation even if that
    // request fails.
    m_job->cancelled = true;
    const AfterCancel after = co_await m_provider->afterCancel(*m_job, m_key);
    if (after == AfterCancel::Stopped)
        throw RemoteJobEnded(tooLong);
}

CreditsPurchase::CreditsPurchase(const Patience &patience, Gateway &gateway, const QUuid &id, const QString &feature)
    : AnswerPurchase(patience)
    , m_gateway(&gateway)
    , m_client(gateway.client())
    , m_id(id)
    , m_feature(feature)
{
}

QCoro::Task<PaidAnswer> CreditsPurchase::attempt()
{
    if (m_gateway)
        m_client = m_gateway->client(); // the user may have signed in anew since the last try
    // Announces a possible change of the credits on every way out, failures included, if the
    // gateway still exists.
    const auto settled = qScopeGuard([gateway = m_gateway] {
        if (gateway)
            Q_EMIT gateway->peloraCreditsChanged();
    });
    CreditsOperation operation;
    if (m_operation) {
        operation = co_await m_client.operation(*m_operation);
    } else {
        const PurchaseInput input = asked();
        const QJsonObject body = co_await this->body(input);
        // Kept empty before submitting. If the application ends before the gateway replies, the
        // question can be sent again under the same m_id, which the gateway recognises as a
        // repeat.
        const QByteArray unknown;
        co_await keep(unknown);
        const PaidWork work{input.model(), body, m_id, m_feature};
        operation = co_await submitOnce(m_gateway, m_client, work);
        m_operation = operation.id;
        if (m_gateway)
            Q_EMIT m_gateway->peloraCreditsChanged(); // its credits are held
        const QByteArray purchase = operation.id.toUtf8();
        co_await keep(purchase);
    }
    // Feeds look() with the states the client sees: "queued" counts as waiting, any other as
    // answering.
    const CreditsClient::Seen seen = [this](const CreditsOperation &now) -> QCoro::Task<> {
        look(now.state == u"queued");
        co_return;
    };
    operation = co_await m_client.wait(operation, std::numeric_limits<int>::max(), {}, seen);
    // Charges come in millionths of a credit, and a credit counts as one cent: 2500000 is 2.5
    // credits or 0.025 dollars.
    const double credits = double(operation.charged) / 1e6;
    PaidAnswer paid{.dollars = credits * 0.01, .credits = credits};
    const CreditsOperation::Result result = operation.result.value_or(CreditsOperation::Result());
    // An action takes precedence over plain output and is passed on as JSON text. With neither,
    // the text is empty.
    paid.text = result.action ? QString::fromUtf8(jsonText(*result.action)) : result.output.value_or(QString());
    co_return paid;
}

void CreditsPurchase::resume(const QByteArray &purchase)
{
    if (!purchase.isEmpty())
        m_operation = QString::fromUtf8(purchase);
}

QCoro::Task<QJsonObject> CreditsPurchase::body(PurchaseInput input)
{
    // A command goes with its context alone; system prompt and picture are left out.
    if (input.command) {
        const QJsonObject command{{"text", input.message}, {"context", toJson(*input.command)}};
        co_return command;
    }
    QJsonObject body{{"prompt", input.message}, {"system_prompt", input.system}};
    if (!input.picture.isEmpty()) {
        if (!m_address) {
            const QFuture<PreparedReference> preparing =
                onWorker([file = input.picture] { return ProviderHTTP::compact({file}, 8 << 20); });
            const PreparedReference picture = co_await preparing;
            m_address = co_await m_client.upload(picture.data, picture.type);
        }
        body.insert(u"image_urls", QJsonArray{*m_address});
    }
    co_return body;
}

QCoro::Task<> CreditsPurchase::takeBack()
{
    const auto self = shared_from_this();
    if (!m_operation)
        co_return;
    const CreditsOperation operation = co_await m_client.cancel(*m_operation);
    // Any other state leaves m_operation in place, so a later try can still fetch the answer.
    if (operation.state == u"failed")
        throw RemoteJobEnded(tooLong);
}
