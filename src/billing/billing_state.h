#pragma once

#include "base/lifetime.h"
#include "base/uptime.h"
#include "billing/credit_price.h"
#include "billing/credits_client.h"
#include "model/request.h"

#include <QHash>
#include <QJsonObject>
#include <QObject>

#include <chrono>

class AccountStore;
class Gateway;
class Secrets;
class Settings;

// Who pays for a request.
enum class Billing { credits, ownKey };
template<>
inline constexpr auto rawValues<Billing> = std::to_array<const char *>({"credits", "ownKey"});

// Who pays, with what, and how many credits it would take. Every answer already holds for a build without a gateway, so others
// ask hasGateway() only to leave out what is about credits.
class BillingState : public QObject {
    Q_OBJECT

public:
    using Price = CreditPrice;

    BillingState(Settings &settings, Secrets &secrets, Gateway &gateway, const AccountStore &account,
        std::function<double()> now = uptime);

    bool hasGateway() const;
    bool ownKeyAllowed() const; // also whether amounts are shown in dollars
    bool hasFalKey() const;
    // The keyring holds no key or token for it. False also while the keyring is locked: then nobody knows.
    bool lacksKey(ProviderID provider) const;
    bool mustSignInAgain() const; // as AccountStore tells it
    bool canGenerate() const; // the user is signed in, or, without a gateway, has stored a key

    Billing picked() const; // until the user has picked: the own key if one is stored
    void setPicked(Billing billing);
    Billing current() const; // what pays now
    bool creditsChosen() const;
    // Who pays for a new request that names this provider.
    ProviderID payer(ProviderID named) const;

    // Work that pays awaits this first: the keyring may have to be unlocked.
    QCoro::Task<> keysReady();
    // The own key, or the sign-in token for credits. Throws PeloraError while the keyring is unreadable.
    std::optional<QString> key(ProviderID provider) const;
    // The same, but throws PeloraError with what the user has to do when there is none.
    QString checkPayment(ProviderID provider) const;

    // Who pays for a question to the language model, which any of the two can pay for; none while nobody can.
    std::optional<ProviderID> questionPayer() const;
    ProviderID checkQuestionPayer() const; // throws PeloraError as checkPayment() does

    // Asks for the prices that aren't known, or are old. Never fails.
    QCoro::Task<> refresh(QStringList ids, double oldest = 3600);
    // For an order that is about to be placed: it goes by newer prices, but doesn't wait long for them.
    QCoro::Task<> refreshForOrder(QStringList ids);
    std::chrono::milliseconds orderPatience{2000};
    std::optional<Price> price(const QString &id) const;
    bool accepts(const QString &id) const; // false once the gateway has said that it has no price for it
    std::optional<QString> label(const QString &id) const;
    std::optional<qint64> estimate(const GenerationRequest &request, const FalModel *model) const;

Q_SIGNALS:
    void changed(); // anything but prices
    void pricesChanged();

private:
    std::optional<QString> keyOrUnlock(ProviderID provider) const;
    QCoro::Task<> refreshUntil(std::stop_source answered, QStringList ids);
    QCoro::Task<> fetch(QStringList ids);
    QCoro::Task<QJsonObject> pricesOf(QStringList ids, CreditsClient client);
    void learn(const QStringList &ids, const QJsonObject &answer);

    Settings &m_settings;
    Secrets &m_secrets;
    Gateway &m_gateway;
    const AccountStore &m_account;
    const std::function<double()> m_now;

    QHash<QString, std::optional<Price>> m_prices; // what the gateway has answered
    QHash<QString, double> m_answered;             // when that was
    QHash<QString, QFuture<void>> m_fetching;
    bool m_tokenRefused = false; // when prices were last asked for with it
    Lifetime m_whileAlive;
};
