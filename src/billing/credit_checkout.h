#pragma once

#include "base/lifetime.h"

#include <QObject>

#include <optional>
#include <stop_token>

class AccountStore;
class Gateway;
struct Outside;

// Buys credits and plans, on a page that opens in the browser. Bought credits are awaited, and announced once they are there.
class CreditCheckout : public QObject {
    Q_OBJECT

public:
    CreditCheckout(Gateway &gateway, AccountStore &account, const Outside &outside);
    ~CreditCheckout() override;

    bool isOffered() const; // whether this build knows where anything may be paid for

    // They end when the page is open. They throw PeloraError, or Cancelled when the user has signed in or out meanwhile.
    QCoro::Task<> buy(QString packID);
    QCoro::Task<> subscribe(QString planID);

    // The purchase that has arrived, until the user has seen it.
    const QString &arrived() const { return m_arrived; } // "500 credits added"
    qint64 arrivedCredits() const { return m_arrivedCredits; }
    void setSeen();

    static QString arrival(qint64 microcredits);

Q_SIGNALS:
    void arrivedChanged();

private:
    QCoro::Task<> checkout(QString path, QJsonObject body, QString key);
    QUrl checkoutURL(const QJsonValue &reply) const;
    void watchForPurchase();
    QCoro::Task<> watch(std::stop_token stop);
    void landed();
    void forget();

    Gateway &m_gateway;
    AccountStore &m_account;
    const Outside &m_outside;

    int m_signIns = 0;
    QString m_purchaseKey; // the gateway knows by it that a pack is wanted once, however often its page is opened
    bool m_awaiting = false;
    std::optional<qint64> m_before; // the bought credits that the account had; none until that is known
    std::stop_source m_watch;
    QString m_arrived;
    qint64 m_arrivedCredits = 0;
    Lifetime m_whileAlive;
};
