#pragma once

#include "billing/payment_texts.h"
#include "ui/choice.h"

class AccountStore;
class SettingsTabs;

// The balance in the window's header.
class CreditBalanceViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QString balance READ balance NOTIFY changed) // empty: there is none to show
    Q_PROPERTY(QString tip READ tip NOTIFY changed)
    Q_PROPERTY(QString spoken READ spoken NOTIFY changed)

public:
    CreditBalanceViewModel(const BillingState &billing, const AccountStore &account, SettingsTabs &tabs);

    QString balance() const;
    QString tip() const;
    QString spoken() const;
    Q_INVOKABLE void open();

Q_SIGNALS:
    void changed();

private:
    const AccountStore &m_account;
    SettingsTabs &m_tabs;
};

// The button that names who pays, and its menu.
class PayWithViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool offered READ isOffered NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString symbol READ symbol NOTIFY changed)
    Q_PROPERTY(QString tip READ tip NOTIFY changed)

public:
    explicit PayWithViewModel(BillingState &billing);

    bool isOffered() const { return m_billing.hasGateway(); }
    QString title() const;
    QString symbol() const;
    QString tip() const { return payerExplanation(m_billing.current()); }
    Q_INVOKABLE QList<Choice> menu();

Q_SIGNALS:
    void changed();

private:
    BillingState &m_billing;
};

// The line beside a button that spends money. Each panel has its own, and tells it what it would buy. While it can't be paid for
// the button is disabled.
class PayingWithViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Panels have theirs.")
    Q_PROPERTY(QString text READ text NOTIFY changed)
    Q_PROPERTY(QString tip READ tip NOTIFY changed)
    Q_PROPERTY(QString shortfall READ shortfall NOTIFY changed) // that the credits won't do; else empty

public:
    explicit PayingWithViewModel(Payment &payment);

    void setPurchase(const Purchase &purchase); // asks for its price, too
    QString text() const { return payingWithText(m_purchase, m_payment); }
    QString tip() const;
    bool canPay() const; // false for a model that credits can't pay for
    QString shortfall() const;

Q_SIGNALS:
    void changed(); // also when the user has another payer or the gateway other prices

private:
    void askForPrice();

    Payment &m_payment;
    Purchase m_purchase;
};
