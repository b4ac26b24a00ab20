/*
 * Asks a language model, has the answer paid by credits or by the user's own key, and notes the
 * charge. ask() gives a question an ID made from its content and account, open() sets up a
 * purchase under it, and begin() starts run(), which waits for answer(). m_open holds the
 * purchases at hand and m_accepted what was put on disk for them, both by that ID, so a repeated
 * question joins or continues the earlier one. When a workspace opens, takeOver() fills m_accepted
 * and takeUp() goes on with what it finds.
 */
#include "assistant/fal_assistant.h"

#include "base/task.h"
#include "billing/payment.h"
#include "providers/fal_provider.h"
#include "store/library_store.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QEventLoop>
#include <QFile>
#include <QTimer>

static const auto languageModel = u"google/gemini-3.8-flash"_s;

FalAssistant::FalAssistant(const Shell &shell, Payment &payment)
    : m_shell(shell)
    , m_payment(payment)
    , m_provider(std::make_shared<FalProvider>(payment.providerSession(), shell.catalog, payment.pricing(),
          payment.outside().pollEvery.value_or(std::chrono::seconds(2))))
{
    patience.pollEvery = payment.outside().pollEvery.value_or(patience.pollEvery);
    // A single thread keeps saving and removing in the order they were handed over. With more,
    // removing a question's file could overtake the save before it, and the file would stay.
    m_writer.setMaxThreadCount(1);
    // Works in two steps: the questions are read when the reader is called, and taken over when
    // the function it returns is called. The assistant may be gone by then, so the witness is
    // asked first.
    shell.store.addReader([this, alive = m_whileAlive.witness()](const Library &library) -> std::function<void()> {
        return [=, this, found = AcceptedQuestion::in(library.workspace())] {
            if (!alive.expired())
                takeOver(found);
        };
    });
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &FalAssistant::takeUp);
    connect(qApp, &QCoreApplication::aboutToQuit, this, &FalAssistant::takeBackWaiting);
}

FalAssistant::~FalAssistant() = default;

FalAssistant::Progress FalAssistant::progress(const QString &title, const std::optional<QUuid> &assetID) const
{
    Progress progress = Progress::None;
    // A purchase that failed may stay in m_open without running, and doesn't count. If several
    // with the same title and asset run, the last one looked at decides.
    for (const Open &open : m_open) {
        if (open.running && open.asked.question.title == title && open.asked.question.assetID == assetID)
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
    // With credits the account is the gateway and the e-mail address, so the ID doesn't hang on
    // the token. The token stands in where the account or its address isn't known.
    QString account = key;
    if (payer == ProviderID::credits && m_payment.account().info())
        account = m_payment.gateway().baseURL() + u' ' + m_payment.account().info()->email.value_or(key);
    // The picture counts by its content, not its path: a changed file under the same name gives a
    // new ID. Hashing is done on a worker, as the file may be large.
    QByteArray picture;
    if (!question.picture.isEmpty()) {
        const QFuture<QByteArray> hashing = onWorker([file = question.picture] { return hashOf(file); });
        picture = co_await hashing;
    }
    // Title, project and asset aren't part of the ID, so the same message asked from two places is
    // one question. The array keeps the parts apart: "ab" and "c" differ from "a" and "bc".
    QJsonArray all{question.system, question.message, QString::fromLatin1(picture), rawText(payer), account};
    if (question.command)
        all.append(toJson(*question.command));
    co_return QCryptographicHash::hash(jsonText(all), QCryptographicHash::Sha256);
}

// Goes on with what was accepted, if it was.
void FalAssistant::open(const QByteArray &id, const Question &question, ProviderID payer, const QString &key)
{
    if (m_open.contains(id))
        return;
    // For a new question this is an empty entry, so resume() below gets an empty purchase;
    // otherwise it gets what was kept.
    AcceptedQuestion asked = m_accepted.value(id);
    asked.asked = id;
    asked.question = question;
    asked.payer = payer;
    std::shared_ptr<AnswerPurchase> purchase;
    if (payer == ProviderID::fal) {
        purchase = std::make_shared<KeyPurchase>(patience, m_provider, key);
    } else {
        const QString known = question.picture.isEmpty() ? u"improve-prompt"_s : u"analyze"_s;
        const QString feature = question.feature.isEmpty() ? known : question.feature;
        // The feature's name is passed on only if usage is enabled and the question is no command;
        // otherwise the purchase gets an empty name.
        const bool isShared = m_payment.usage()->enabled() && !question.command;
        purchase = std::make_shared<CreditsPurchase>(patience, m_payment.gateway(), asked.id, isShared ? feature : QString());
    }
    purchase->onWaits = [this, alive = m_whileAlive.witness()] {
        if (!alive.expired())
            Q_EMIT progressChanged();
    };
    // A purchase can outlive the assistant, as a coroutine may still hold it. Once the assistant
    // is gone nothing can be kept, so this throws instead of letting the purchase go on as if it
    // were.
    purchase->onKeep = [this, id, alive = m_whileAlive.witness()](const QByteArray &purchase) {
        if (alive.expired())
            throw Cancelled();
        return keep(id, purchase);
    };
    purchase->resume(asked.purchase);
    m_open.insert(id, {asked, purchase, {}});
}

QCoro::Task<FalAssistant::Reply> FalAssistant::ask(Question question)
{
    const LibraryStore::Running busy = m_shell.store.begin(LibraryStore::Work::Local);
    // Who pays is settled after this wait, since the keys may not be there before. Each wait goes
    // through m_whileAlive, as the code after it uses members.
    co_await m_whileAlive(m_payment.billing().keysReady());
    const ProviderID payer = question.command ? ProviderID::credits : m_payment.billing().checkQuestionPayer();
    const bool withCredits = payer == ProviderID::credits;
    const QString key = withCredits ? m_payment.gateway().client().token : m_payment.billing().checkPayment(payer);
    const QByteArray id = co_await m_whileAlive(idOf(question, payer, key));
    // An answer that came when nobody waited is handed over here, without another purchase. It is
    // a copy, so forget() may drop the entry first.
    if (const std::optional<Reply> late = m_accepted.value(id).reply) {
        forget(id);
        co_return *late;
    }
    open(id, question, payer, key);
    m_open[id].purchase->ask({question.system, question.message, question.picture, languageModel, question.command});
    const QFuture<Reply> running = begin(id);
    co_return co_await m_whileAlive(running);
}

QFuture<FalAssistant::Reply> FalAssistant::begin(const QByteArray &id)
{
    // Whoever asks the same while it runs gets the same future, and so the same answer or failure.
    if (const std::optional<QFuture<Reply>> running = m_open[id].running)
        return *running;
    const auto promise = std::make_shared<QPromise<Reply>>();
    promise->start();
    const QFuture<Reply> running = promise->future();
    // Must be set before run(), which starts at once and may end before it returns: answer() then
    // clears or removes the entry, and setting it afterwards would bring back one that is over.
    m_open[id].running = running;
    run(id, promise);
    Q_EMIT progressChanged();
    return running;
}

// It goes on when nobody waits for it any more, and holds the workspace that its charge belongs to.
QCoro::Task<> FalAssistant::run(QByteArray id, std::shared_ptr<QPromise<Reply>> promise)
{
    const LibraryStore::Running busy = m_shell.store.begin(LibraryStore::Work::Local);
    // Ends the future on each way out, after the result or the exception was put in; those who
    // wait for it would otherwise hang.
    const auto finished = qScopeGuard([promise] { promise->finish(); });
    try {
        const Reply reply = co_await answer(id);
        promise->addResult(reply);
    } catch (...) {
        promise->setException(std::current_exception());
    }
}

// Why an answer is of no use; else null.
static std::exception_ptr problemOf(const PaidAnswer &paid, const AssistantQuestion &question)
{
    if (paid.isLost)
        return std::make_exception_ptr(ResultGone());
    if (!paid.error.isEmpty())
        return std::make_exception_ptr(PeloraError(paid.error));
    if (paid.text.isEmpty() && question.command)
        return std::make_exception_ptr(PeloraError(u"No action returned by interpreter."_s));
    if (paid.text.trimmed().isEmpty())
        return std::make_exception_ptr(PeloraError(u"The assistant returned nothing."_s));
    return nullptr;
}

QCoro::Task<FalAssistant::Reply> FalAssistant::answer(QByteArray id)
{
    // Held here because the entry in m_open may be removed below, while the purchase is still
    // needed.
    const std::shared_ptr<AnswerPurchase> purchase = m_open[id].purchase;
    PaidAnswer paid;
    std::exception_ptr failure;
    // Tells whether this purchase is done with. An answer or an ended job finishes it, an unclear
    // submission does so with the user's key only. After other failures the entry stays in m_open
    // and on disk, so asking again continues the same purchase.
    bool isOver = true;
    try {
        paid = co_await m_whileAlive(purchase->answer());
    } catch (const RemoteJobEnded &) {
        failure = std::current_exception();
    } catch (const SubmissionUnclear &) { // the gateway knows a repeat, the provider doesn't
        failure = std::current_exception();
        isOver = m_open[id].asked.payer == ProviderID::fal;
    } catch (const std::exception &) {
        failure = std::current_exception();
        isOver = false;
    }
    AcceptedQuestion answered = m_open[id].asked;
    if (isOver)
        m_open.remove(id);
    else
        m_open[id].running.reset();
    Q_EMIT progressChanged();

    if (!failure) {
        // Noted before the answer is judged: an empty or lost one, or one with an error, still
        // gets its charge entry.
        record(answered, paid);
        failure = problemOf(paid, answered.question);
    }
    const Reply reply{paid.text, paid.dollars, paid.credits};
    // An answer that the purchase no longer reports as wanted is saved with its question before it
    // is offered, so that it outlasts the application if no use takes it. In other cases the entry
    // goes once the purchase is over.
    if (!failure && !purchase->isWanted()) {
        answered.reply = reply;
        m_accepted.insert(id, answered);
        co_await m_whileAlive(save(answered));
        offer(answered);
    } else if (isOver) {
        forget(id);
    }
    if (failure)
        std::rethrow_exception(failure);
    co_return reply;
}

void FalAssistant::record(const AcceptedQuestion &answered, const PaidAnswer &paid)
{
    const bool withCredits = answered.payer == ProviderID::credits;
    const Question &question = answered.question;
    const QString note = withCredits ? u"Paid with Pelora Credits."_s : u"The cost fal.ai reported for this request."_s;
    m_shell.store.extraCharges().add({{.id = answered.id,
        .title = question.title,
        .detail = question.detail,
        .model = question.command ? u"DeepSeek"_s : languageModel,
        .provider = withCredits ? u"Pelora Credits"_s : u"fal.ai"_s,
        .projectID = question.projectID,
        .assetID = question.assetID,
        .usd = paid.dollars,
        .credits = paid.credits,
        .basis = withCredits ? u"peloraCredits"_s : u"falUsage"_s,
        .note = paid.isLost ? u"The answer was no longer to be had."_s : note}});
}

QCoro::Task<> FalAssistant::save(AcceptedQuestion question)
{
    // The workspace is fetched here, before the worker starts, and the question is copied into the
    // function, so the worker touches no member.
    const QFuture<void> saving =
        onWorker([=, workspace = m_shell.store.requireLibrary().workspace()] { question.save(workspace); }, &m_writer);
    try {
        co_await m_whileAlive(saving);
    } catch (const PeloraError &error) {
        qWarning("%s", error.what()); // the answer may come all the same, before the application ends
    }
}

QCoro::Task<> FalAssistant::keep(QByteArray id, QByteArray purchase)
{
    // This reference is not used after the wait, when m_open may have changed; save() has its own
    // copy.
    AcceptedQuestion &asked = m_open[id].asked;
    asked.purchase = purchase;
    m_accepted.insert(id, asked);
    co_await m_whileAlive(save(asked));
}

// Its file goes when the charge, and whatever was made of the answer at once, is on the disk.
QCoro::Task<> FalAssistant::forget(QByteArray id)
{
    if (!m_accepted.contains(id))
        co_return;
    const LibraryStore::Running busy = m_shell.store.begin(LibraryStore::Work::Local);
    // Taken out before the first wait, so callers that don't wait for this find the entry gone at
    // once, and a second call returns above.
    const AcceptedQuestion over = m_accepted.take(id);
    const Folder workspace = m_shell.store.requireLibrary().workspace();
    try {
        co_await m_whileAlive(m_shell.store.extraCharges().saved());
        co_await m_whileAlive(m_shell.store.metadataWritten());
        const QFuture<void> removing = onWorker([=] { over.remove(workspace); }, &m_writer);
        co_await m_whileAlive(removing);
    } catch (const PeloraError &error) {
        qWarning("%s", error.what()); // the next start finds it, and writes its charge once
    }
}

// Those of the workspace before are kept there. But what the gateway may have goes under its old ID wherever it is asked again.
void FalAssistant::takeOver(const QList<AcceptedQuestion> &questions)
{
    // Covers the questions of the old workspace and of the new one. Those with a purchase leave
    // m_open, so that open() later builds them from what m_accepted holds then.
    for (const AcceptedQuestion &each : m_accepted.values() + questions) {
        if (!each.purchase.isEmpty())
            m_open.remove(each.asked);
    }
    m_accepted.clear();
    for (const AcceptedQuestion &each : questions)
        m_accepted.insert(each.asked, each);
}

// Fetches what was asked before the application ended.
QCoro::Task<> FalAssistant::takeUp()
{
    const QList<AcceptedQuestion> found = m_accepted.values();
    if (found.isEmpty())
        co_return;
    // Another workspace may be opened during the wait. The questions found above then belong to
    // the old one, and this call gives up.
    const std::weak_ptr<Library> opened = m_shell.store.library();
    co_await m_whileAlive(m_payment.billing().keysReady());
    if (opened.lock() != m_shell.store.library())
        co_return;
    for (const AcceptedQuestion &each : found) {
        if (!m_accepted.contains(each.asked) || m_open.contains(each.asked))
            continue; // it was asked again meanwhile
        if (each.reply) {
            offer(each);
            continue;
        }
        try {
            const QString key = m_payment.billing().checkPayment(each.payer);
            if (!each.isOrderedWith(key))
                continue; // it waits until the same is asked again
            // The purchase goes on from what was kept: nothing is asked anew here, and nobody
            // waits for the future.
            open(each.asked, each.question, each.payer, key);
            begin(each.asked);
        } catch (const PeloraError &) {
            // Whoever has paid isn't signed in. A later start tries again.
        }
    }
}

void FalAssistant::offer(const AcceptedQuestion &late)
{
    for (const LateUse &use : m_lateUses) {
        try {
            // Looked up again for each use, because forget() takes the entry out: the first use
            // that accepts the answer ends it for the others. If one throws, the next still gets
            // its turn.
            if (m_accepted.contains(late.asked) && use(late.question, *late.reply))
                forget(late.asked);
        } catch (const PeloraError &error) {
            qWarning("%s", error.what()); // whoever asks again learns it, too
        }
    }
}

QCoro::Task<> FalAssistant::takeBack(QByteArray id, std::shared_ptr<void> waiting)
{
    const std::shared_ptr<AnswerPurchase> purchase = m_open[id].purchase;
    try {
        co_await m_whileAlive(purchase->takeBack());
    } catch (const RemoteJobEnded &) {
        forget(id);
    } catch (const std::exception &) {
        // It can't be taken back, so the next start fetches it.
    }
    waiting.reset();
}

// What hasn't begun as the user quits would be paid for, and nobody would read it.
void FalAssistant::takeBackWaiting()
{
    QEventLoop loop;
    // Runs when the last copy of `waiting` goes, even though the pointer is null. That may be
    // before exec(), so the call is queued; a direct quit would be lost. It may also be after the
    // loop is gone, which QPointer tells.
    const auto quit = [loop = QPointer(&loop)](void *) {
        if (loop)
            QMetaObject::invokeMethod(loop, &QEventLoop::quit, Qt::QueuedConnection);
    };
    std::shared_ptr<void> waiting(nullptr, quit);
    bool any = false;
    // Goes over a copy of the keys, since takeBack() starts at once and could change m_open.
    for (const QByteArray &id : m_open.keys()) {
        if (m_open[id].running && m_open[id].purchase->waits()) {
            takeBack(id, waiting);
            any = true;
        }
    }
    // Without this the function's own copy would keep the loop running until the timer ends it.
    waiting.reset();
    if (!any)
        return;
    // Quitting waits two seconds at most; what isn't taken back by then is left to the next start.
    QTimer::singleShot(std::chrono::seconds(2), &loop, &QEventLoop::quit);
    loop.exec();
}
