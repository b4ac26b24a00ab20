#pragma once

#include "assistant/answer_purchase.h"
#include "base/lifetime.h"
#include "model/request.h"

#include <QFuture>
#include <QHash>
#include <QObject>

class Payment;
struct Shell;

// Asks the language model. Every answer is paid for, and stands in the ledger before anybody reads it. A question that was sent
// and got no answer goes on when it is asked again unchanged, so it is paid once.
class FalAssistant : public QObject {
    Q_OBJECT

public:
    FalAssistant(const Shell &shell, Payment &payment);
    ~FalAssistant() override;

    struct Question {
        QString system; // tells the model what to do
        QString message;
        QString picture = {}; // the path of one that goes along
        QString feature = {}; // for usage counts, if it is neither a review nor a rewrite

        // What the ledger says of it
        QString title;
        QString detail;
        std::optional<QUuid> projectID = {};
        std::optional<QUuid> assetID = {};
    };
    struct Reply {
        QString text;
        std::optional<double> cost;    // in dollars
        std::optional<double> credits; // none when the own key has paid

        std::optional<QString> costText() const;
    };
    // While it runs, the workspace can't be left. Throws PeloraError.
    QCoro::Task<Reply> ask(Question question);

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
        Question question; // in the words of who asked it first
        ProviderID payer;
        std::shared_ptr<AnswerPurchase> purchase;
        std::optional<QFuture<Reply>> running;
    };
    QCoro::Task<QByteArray> idOf(Question question, ProviderID payer, QString key);
    std::shared_ptr<AnswerPurchase> purchase(const Question &question, ProviderID payer, const QString &key);
    QCoro::Task<> run(QByteArray id, std::shared_ptr<QPromise<Reply>> promise);
    QCoro::Task<Reply> answer(QByteArray id);
    void record(const Open &open, const PaidAnswer &paid);
    void takeBackWaiting();

    const Shell &m_shell;
    Payment &m_payment;
    const std::shared_ptr<FalProvider> m_provider; // also of purchases that go on for a moment as the application ends
    QHash<QByteArray, Open> m_open;
    Lifetime m_whileAlive;
};
