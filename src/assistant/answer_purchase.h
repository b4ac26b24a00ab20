#pragma once

#include "billing/credits_client.h"
#include "model/remote_job.h"

#include <QPointer>

#include <memory>

class FalProvider;
class Gateway;

// How long a question may take, in looks at it.
struct Patience {
    std::chrono::milliseconds pollEvery{1000};
    int waiting = 1200; // an account runs only a few requests at a time, and jobs may be ahead
    int answering = 120;
};

// What is asked of the language model.
struct PurchaseInput {
    QString system; // tells the model what to do
    QString message;
    QString picture; // the path of one that goes along, or empty
    QString languageModel;
    std::optional<CommandContext> command = {}; // the message is one, and the gateway chooses who reads it

    QString model() const
    {
        if (command)
            return {};
        return picture.isEmpty() ? u"openrouter/router"_s : u"openrouter/router/vision"_s;
    }
};

struct PaidAnswer {
    QString text;
    QString error; // told by the model; what it did is paid for all the same
    std::optional<double> dollars;
    std::optional<double> credits;
    bool isLost = false; // it was paid, or may have been, and is no longer to be had
};

// One purchase of an answer. It remembers how far it has come, so that another try goes on there. It lives for as long as a try
// runs, also when nobody waits for it any more.
class AnswerPurchase : public std::enable_shared_from_this<AnswerPurchase> {
public:
    explicit AnswerPurchase(const Patience &patience);
    virtual ~AnswerPurchase();

    // After RemoteJobEnded and SubmissionUnclear only a new purchase can help. After any other failure this one can be tried
    // again.
    QCoro::Task<PaidAnswer> answer();
    virtual QCoro::Task<> takeBack() = 0; // throws RemoteJobEnded if it hadn't begun, and so is free
    bool waits() const { return m_waits; }
    std::function<void()> onWaits = [] {};

    // What resume() needs to go on with this purchase after a restart. It is awaited as soon as the answer will have to be paid,
    // and before that, with nothing, where the same request can be sent again.
    std::function<QCoro::Task<>(const QByteArray &purchase)> onKeep;
    virtual void resume(const QByteArray &purchase) = 0;

    // The user has just asked this, and waits for the answer. Until then it only fetches: a workspace may come from anybody, so
    // nothing that stands in a file of it is ever sent.
    void ask(const PurchaseInput &input) { m_asked = input; }
    bool isWanted() const { return m_asked.has_value(); }

protected:
    virtual QCoro::Task<PaidAnswer> attempt() = 0;
    QCoro::Task<> keep(QByteArray purchase);
    const PurchaseInput &asked() const; // throws ResultGone unless somebody asks
    void look(bool waits);              // counts the looks, and throws TooLong
    struct TooLong { };

    const Patience m_patience;
    std::optional<QString> m_address; // of the picture, once it is uploaded

private:
    std::optional<PurchaseInput> m_asked;
    bool m_waits = false;
    int m_waited = 0;
    int m_answering = 0;
};

// Paid with the user's own key, on the provider's queue.
class KeyPurchase : public AnswerPurchase {
public:
    KeyPurchase(const Patience &patience, std::shared_ptr<FalProvider> provider, const QString &key);

    QCoro::Task<> takeBack() override;
    void resume(const QByteArray &purchase) override;

protected:
    QCoro::Task<PaidAnswer> attempt() override;

private:
    QCoro::Task<QJsonObject> body(PurchaseInput input);
    QCoro::Task<PaidAnswer> answerOfJob();

    const std::shared_ptr<FalProvider> m_provider;
    const QString m_key;
    std::optional<RemoteHandle> m_job;
};

// Paid with credits, at the gateway.
class CreditsPurchase : public AnswerPurchase {
public:
    // By the id the gateway knows a repeat. Without a feature it isn't told what it is for.
    CreditsPurchase(const Patience &patience, Gateway &gateway, const QUuid &id, const QString &feature);

    QCoro::Task<> takeBack() override;
    void resume(const QByteArray &purchase) override;

protected:
    QCoro::Task<PaidAnswer> attempt() override;

private:
    QCoro::Task<QJsonObject> body(PurchaseInput input);

    const QPointer<Gateway> m_gateway;
    CreditsClient m_client;
    const QUuid m_id;
    const QString m_feature;
    std::optional<QString> m_operation;
};
