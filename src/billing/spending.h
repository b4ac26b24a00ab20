#pragma once

#include "base/lifetime.h"
#include "model/request.h"

#include <QDeadlineTimer>
#include <QLocale>

#include <functional>

class Alerts;
class FalCatalog;
class Payment;
enum class Billing;

// What an order costs, in what pays for it.
struct OrderCost {
    struct Credits {
        qint64 total = 0;
        QStringList missing; // names of the models for which nothing is known
    };
    std::optional<Credits> credits; // none while the own key pays
    std::optional<double> dollars;  // with the own key; none when they can't be told
    bool held = false;              // the credits are the most that it can cost: what isn't used comes back

    // None, too, while the price of a model is missing.
    std::optional<qint64> allCredits() const
    {
        return credits && credits->missing.isEmpty() ? std::optional(credits->total) : std::nullopt;
    }
};

// That the account has too few credits for an order.
struct Shortfall {
    qint64 needed = 0;
    QString balance;

    QString text() const { return u"This needs %1 credits and you have %2."_s.arg(QLocale().toString(needed), balance); }
};

// How the user is asked about an order that takes many credits.
struct SpendingQuestion {
    QString answer;              // the title of the button that was pressed
    QString subject = u"This"_s; // "This sound", say, costs more than so many credits
    bool tellsBalance = false;
};

// What orders cost, and the user's consent to those that cost much. Every request that is paid for goes through here.
class Spending {
public:
    static constexpr qint64 creditsWithoutAsking = 500;

    Spending(Alerts &alerts, const FalCatalog &catalog, Payment &payment);

    // Asks for the prices that aren't known, or are old. The requests will name this provider.
    void askForPrices(const QStringList &modelIDs, ProviderID named = ProviderID::fal);
    Billing payer(const QList<GenerationRequest> &requests) const;  // of the requests, which all name one provider
    bool canPay(const QList<GenerationRequest> &requests) const;    // false when one is for a model that credits can't pay for
    OrderCost cost(const QList<GenerationRequest> &requests) const; // of the requests as they will be sent
    std::optional<Shortfall> shortfall(const OrderCost &cost) const;
    // Asks for credit prices that may have changed. Throws PeloraError if the requests take more credits than the user knows of,
    // and again if they are ordered anew before anybody can have read that.
    QCoro::Task<> holdPrice(QList<GenerationRequest> requests, std::optional<qint64> known);

    // Calls `order`: at once, or, when it takes more credits than that, as soon as the user has agreed. It isn't called when
    // `asker` is gone by then.
    void confirm(
        const QObject *asker, const OrderCost &cost, const SpendingQuestion &question, const std::function<void()> &order) const;

private:
    Alerts &m_alerts;
    const FalCatalog &m_catalog;
    Payment &m_payment;
    QStringList m_refused;   // the models of the last order that was refused for its price
    QDeadlineTimer m_unread; // until then whoever presses twice by habit can't have read that
    Lifetime m_whileAlive;
};
