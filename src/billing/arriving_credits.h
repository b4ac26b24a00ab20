#pragma once

#include "base/lifetime.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

#include <chrono>
#include <stop_token>

class AccountStore;
class CreditCheckout;

// The balance, into which bought credits roll as soon as the user looks.
class ArrivingCredits : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The account's settings have one.")
    Q_PROPERTY(double balance READ balance NOTIFY balanceChanged) // in microcredits
    Q_PROPERTY(bool revealed READ isRevealed NOTIFY revealedChanged)
    Q_PROPERTY(QString text READ text NOTIFY revealedChanged)  // "500 credits added"; it stays while it fades
    Q_PROPERTY(bool watched MEMBER m_watched WRITE setWatched) // the balance is in sight

public:
    using Milliseconds = std::chrono::milliseconds;
    ArrivingCredits(const AccountStore &account, CreditCheckout &checkout, Milliseconds before = Milliseconds(900),
        Milliseconds shown = Milliseconds(10'000));
    ~ArrivingCredits() override;

    double balance() const;
    bool isRevealed() const { return m_revealed; }
    const QString &text() const { return m_text; }
    void setWatched(bool watched);

    // The figure at a moment of the rolling: whole credits until it has come to rest.
    Q_INVOKABLE static QString shown(double microcredits);

Q_SIGNALS:
    void balanceChanged();
    void revealedChanged();

private:
    void begin();
    QCoro::Task<> reveal(std::stop_token stop);
    void setRevealed(bool revealed);

    const AccountStore &m_account;
    CreditCheckout &m_checkout;
    const Milliseconds m_before; // they arrive
    const Milliseconds m_shown;  // for so long
    std::stop_source m_run;
    bool m_watched = false;
    bool m_running = false;
    bool m_revealed = false;
    QString m_text;
    Lifetime m_whileAlive;
};
