#include "assistant/fal_assistant.h"

#include "base/task.h"
#include "base/text.h"
#include "billing/payment.h"
#include "providers/fal_provider.h"
#include "store/library_store.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QEventLoop>
#include <QFile>
#include <QTimer>

static const auto languageModel = u"google/gemini-3.8-flash"_s;

std::optional<QString> FalAssistant::Reply::costText() const
{
    if (credits)
        return counted(qint64(*credits), u"credit"_s);
    if (cost)
        return u"≈ $%1"_s.arg(*cost, 0, 'f', 4);
    return std::nullopt;
}

FalAssistant::FalAssistant(const Shell &shell, Payment &payment)
    : m_shell(shell)
    , m_payment(payment)
    , m_provider(std::make_shared<FalProvider>(payment.providerSession(), shell.catalog, payment.pricing(),
          payment.outside().pollEvery.value_or(std::chrono::seconds(2))))
{
    patience.pollEvery = payment.outside().pollEvery.value_or(patience.pollEvery);
    connect(qApp, &QCoreApplication::aboutToQuit, this, &FalAssistant::takeBackWaiting);
}

FalAssistant::~FalAssistant() = default;

FalAssistant::Progress FalAssistant::progress(const QString &title, const std::optional<QUuid> &assetID) const
{
    Progress progress = Progress::None;
    for (const Open &open : m_open) {
        if (open.running && open.question.title == title && open.question.assetID == assetID)
            progress = open.purchase->waits() ? Progress::Waiting : Progress::Answering;
    }
    return progress;
}

QString FalAssistant::priceText(int credits) const
{
    const std::optional<ProviderID> payer = m_payment.billing().questionPayer();
    if (!payer)
        return {};
    if (payer == ProviderID::credits)
        return u"Costs %1."_s.arg(counted(credits, u"credit"_s));
    return u"Costs a fraction of a cent, billed to your fal.ai key."_s;
}

static QByteArray hashOf(const QString &file)
{
    QFile picture(file);
    QCryptographicHash hash(QCryptographicHash::Sha256);
    if (!picture.open(QIODevice::ReadOnly) || !hash.addData(&picture))
        throw PeloraError(u"“%1” couldn’t be read."_s.arg(file.section(u'/', -1)));
    return hash.result().toHex();
}

// The same for a question that is asked again unchanged, of the same account.
QCoro::Task<QByteArray> FalAssistant::idOf(Question question, ProviderID payer, QString key)
{
    QString account = key;
    if (payer == ProviderID::credits && m_payment.account().info())
        account = m_payment.gateway().baseURL() + u' ' + m_payment.account().info()->email.value_or(key);
    QByteArray picture;
    if (!question.picture.isEmpty()) {
        const QFuture<QByteArray> hashing = onWorker([file = question.picture] { return hashOf(file); });
        picture = co_await hashing;
    }
    const QJsonArray all{question.system, question.message, QString::fromLatin1(picture), rawText(payer), account};
    co_return QCryptographicHash::hash(jsonText(all), QCryptographicHash::Sha256);
}

std::shared_ptr<AnswerPurchase> FalAssistant::purchase(const Question &question, ProviderID payer, const QString &key)
{
    const PurchaseInput input{question.system, question.message, question.picture, languageModel};
    std::shared_ptr<AnswerPurchase> purchase;
    if (payer == ProviderID::fal) {
        purchase = std::make_shared<KeyPurchase>(input, patience, m_provider, key);
    } else {
        const QString known = question.picture.isEmpty() ? u"improve-prompt"_s : u"analyze"_s;
        const QString feature = question.feature.isEmpty() ? known : question.feature;
        const bool isShared = m_payment.usage()->enabled();
        purchase = std::make_shared<CreditsPurchase>(input, patience, m_payment.gateway(), isShared ? feature : QString());
    }
    purchase->onWaits = [this, alive = m_whileAlive.witness()] {
        if (!alive.expired())
            Q_EMIT progressChanged();
    };
    return purchase;
}

QCoro::Task<FalAssistant::Reply> FalAssistant::ask(Question question)
{
    const LibraryStore::Running busy = m_shell.store.begin(LibraryStore::Work::Local);
    co_await m_whileAlive(m_payment.billing().keysReady());
    const ProviderID payer = m_payment.billing().checkQuestionPayer();
    const QString key = m_payment.billing().checkPayment(payer);
    const QByteArray id = co_await m_whileAlive(idOf(question, payer, key));
    if (!m_open.contains(id))
        m_open.insert(id, {question, payer, purchase(question, payer, key), {}});
    std::optional<QFuture<Reply>> running = m_open[id].running;
    if (!running) {
        const auto promise = std::make_shared<QPromise<Reply>>();
        promise->start();
        running = promise->future();
        m_open[id].running = running;
        run(id, promise);
        Q_EMIT progressChanged();
    }
    co_return co_await m_whileAlive(*running);
}

// It goes on when nobody waits for it any more, and holds the workspace that its charge belongs to.
QCoro::Task<> FalAssistant::run(QByteArray id, std::shared_ptr<QPromise<Reply>> promise)
{
    const LibraryStore::Running busy = m_shell.store.begin(LibraryStore::Work::Local);
    const auto finished = qScopeGuard([promise] { promise->finish(); });
    try {
        const Reply reply = co_await answer(id);
        promise->addResult(reply);
    } catch (...) {
        promise->setException(std::current_exception());
    }
}

QCoro::Task<FalAssistant::Reply> FalAssistant::answer(QByteArray id)
{
    const std::shared_ptr<AnswerPurchase> purchase = m_open[id].purchase;
    PaidAnswer paid;
    std::exception_ptr failure;
    bool isOver = true;
    try {
        paid = co_await m_whileAlive(purchase->answer());
    } catch (const RemoteJobEnded &) {
        failure = std::current_exception();
    } catch (const SubmissionUnclear &) { // the gateway knows a repeat, the provider doesn't
        failure = std::current_exception();
        isOver = m_open[id].payer == ProviderID::fal;
    } catch (const std::exception &) {
        failure = std::current_exception();
        isOver = false;
    }
    const Open open = m_open[id];
    if (isOver)
        m_open.remove(id);
    else
        m_open[id].running.reset();
    Q_EMIT progressChanged();
    if (failure)
        std::rethrow_exception(failure);

    record(open, paid);
    if (!paid.error.isEmpty())
        throw PeloraError(paid.error);
    if (paid.text.trimmed().isEmpty())
        throw PeloraError(u"The assistant returned nothing."_s);
    co_return {paid.text, paid.dollars, paid.credits};
}

void FalAssistant::record(const Open &open, const PaidAnswer &paid)
{
    const bool withCredits = open.payer == ProviderID::credits;
    const Question &question = open.question;
    m_shell.store.extraCharges().add({{.title = question.title,
        .detail = question.detail,
        .model = languageModel,
        .provider = withCredits ? u"Pelora Credits"_s : u"fal.ai"_s,
        .projectID = question.projectID,
        .assetID = question.assetID,
        .usd = paid.dollars,
        .credits = paid.credits,
        .basis = withCredits ? u"peloraCredits"_s : u"falUsage"_s,
        .note = withCredits ? u"Paid with Pelora Credits."_s : u"The cost fal.ai reported for this request."_s}});
}

static QCoro::Task<> takeBack(std::shared_ptr<AnswerPurchase> purchase, std::shared_ptr<void> waiting)
{
    try {
        co_await purchase->takeBack();
    } catch (const std::exception &) {
        // It is taken back, or can't be.
    }
    waiting.reset();
}

// What hasn't begun as the user quits would be paid for, and nobody would read it.
void FalAssistant::takeBackWaiting()
{
    QEventLoop loop;
    const auto quit = [loop = QPointer(&loop)](void *) {
        if (loop)
            QMetaObject::invokeMethod(loop, &QEventLoop::quit, Qt::QueuedConnection);
    };
    std::shared_ptr<void> waiting(nullptr, quit);
    bool any = false;
    for (const Open &open : std::as_const(m_open)) {
        if (open.running && open.purchase->waits()) {
            takeBack(open.purchase, waiting);
            any = true;
        }
    }
    waiting.reset();
    if (!any)
        return;
    QTimer::singleShot(std::chrono::seconds(2), &loop, &QEventLoop::quit);
    loop.exec();
}
