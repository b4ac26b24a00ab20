#pragma once

#include "assistant/accepted_question.h"
#include "assistant/answer_purchase.h"
#include "base/lifetime.h"

#include <QFuture>
#include <QHash>
#include <QObject>
#include <QThreadPool>

class Payment;
struct Shell;

// Asks the language model. Every answer is paid for, and stands in the ledger before anybody reads it. A question that was sent
// and got no answer goes on when it is asked again unchanged, so it is paid once. If the application ends meanwhile, the next
// start fetches the answer.
class FalAssistant : public QObject {
    Q_OBJECT

public:
    FalAssistant(const Shell &shell, Payment &payment);
    ~FalAssistant() override;

    using Question = AssistantQuestion;
    using Reply = AssistantReply;
    // While it runs, the workspace can't be left. Throws PeloraError.
    QCoro::Task<Reply> ask(Question question);

    // Gets the answers that come after a restart, and returns whether it has used them. What nobody uses is kept until the same
    // is asked again, and costs nothing then.
    using LateUse = std::function<bool(const Question &question, const Reply &reply)>;
    void addLateUse(const LateUse &use) { m_lateUses.push_back(use); }

    // How the question with this title stands, which is about this item.
    enum class Progress { None, Waiting, Answering };
    Progress progress(const QString &title, const std::optional<QUuid> &assetID = {}) const;

    // "Costs 2 credits.", say, for a question that takes so many; empty while nobody can pay.
    QString priceText(int credits) const;

    Patience patience;

Q_SIGNALS:
    void progressChanged();

private:
    // A question that has no final answer yet.
    struct Open {
        AcceptedQuestion asked; // in the words of who asked it first
        std::shared_ptr<AnswerPurchase> purchase;
        std::optional<QFuture<Reply>> running;
    };
    QCoro::Task<QByteArray> idOf(Question question, ProviderID payer, QString key);
    void open(const QByteArray &id, const Question &question, ProviderID payer, const QString &key);
    QFuture<Reply> begin(const QByteArray &id);
    QCoro::Task<> run(QByteArray id, std::shared_ptr<QPromise<Reply>> promise);
    QCoro::Task<Reply> answer(QByteArray id);
    void record(const AcceptedQuestion &answered, const PaidAnswer &paid);

    QCoro::Task<> save(AcceptedQuestion question);
    QCoro::Task<> keep(QByteArray id, QByteArray purchase);
    QCoro::Task<> forget(QByteArray id);
    void takeOver(const QList<AcceptedQuestion> &questions);
    QCoro::Task<> takeUp();
    void offer(const AcceptedQuestion &late);
    QCoro::Task<> takeBack(QByteArray id, std::shared_ptr<void> waiting);
    void takeBackWaiting();

    const Shell &m_shell;
    Payment &m_payment;
    const std::shared_ptr<FalProvider> m_provider; // also of purchases that go on for a moment as the application ends
    QHash<QByteArray, Open> m_open;
    QHash<QByteArray, AcceptedQuestion> m_accepted; // as the workspace keeps them
    std::vector<LateUse> m_lateUses;
    QThreadPool m_writer; // one file after the other
    Lifetime m_whileAlive;
};
