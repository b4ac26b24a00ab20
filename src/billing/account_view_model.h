#pragma once

#include "billing/account_texts.h"
#include "billing/arriving_credits.h"
#include "shell/part.h"
#include "ui/value_list.h"
#include "ui/view_model.h"

class BillingState;
class Gateway;
class Secrets;
class SignIn;
struct Outside;
struct Shell;

// The tab of the settings in which the user signs in, sees the balance, and buys credits.
class AccountViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The settings window has one.")
    Q_PROPERTY(Face face READ face NOTIFY changed)
    Q_PROPERTY(QString message READ message NOTIFY changed)
    Q_PROPERTY(bool refreshing READ isRefreshing NOTIFY changed)

    Q_PROPERTY(QString otherService READ otherService NOTIFY changed) // its address, when it isn't the built-in one
    Q_PROPERTY(bool canUseBuiltIn READ canUseBuiltIn CONSTANT)

    Q_PROPERTY(bool mustSignIn READ mustSignIn NOTIFY changed) // also who was signed out from another computer
    Q_PROPERTY(QString introduction READ introduction NOTIFY changed)
    Q_PROPERTY(QString email READ email WRITE setEmail NOTIFY changed) // as it is being typed
    Q_PROPERTY(bool canSend READ canSend NOTIFY changed)
    Q_PROPERTY(bool awaitingLink READ isAwaitingLink NOTIFY changed)

    Q_PROPERTY(AccountSummary summary READ summary NOTIFY infoChanged)
    Q_PROPERTY(QAbstractItemModel *packs READ packs CONSTANT)     // PackCard
    Q_PROPERTY(QAbstractItemModel *plans READ plans CONSTANT)     // AccountRow
    Q_PROPERTY(QAbstractItemModel *devices READ devices CONSTANT) // AccountRow
    Q_PROPERTY(QString packsNote READ packsNote NOTIFY infoChanged)

public:
    enum class Face { SignedOut, Locked, NotLoaded, SignedIn };
    Q_ENUM(Face)

    AccountViewModel(const Shell &shell, const Outside &outside, Secrets &secrets, Gateway &gateway, AccountStore &account,
        const BillingState &billing, SignIn &signIn, CreditCheckout &checkout);

    static QString title() { return u"Account"_s; }
    Face face() const;
    const QString &message() const { return m_message; }
    bool isRefreshing() const;
    QString otherService() const;
    bool canUseBuiltIn() const;
    bool mustSignIn() const;
    QString introduction() const;
    const QString &email() const { return m_email; }
    void setEmail(const QString &email);
    bool canSend() const { return !busy() && m_email.contains(u'@'); }
    bool isAwaitingLink() const;
    AccountSummary summary() const;
    QAbstractItemModel *packs() { return &m_packs; }
    QAbstractItemModel *plans() { return &m_plans; }
    QAbstractItemModel *devices() { return &m_devices; }
    QString packsNote() const;

    Q_INVOKABLE void shown();   // each time the tab comes into sight
    Q_INVOKABLE void refresh(); // asks for a locked keyring, too
    Q_INVOKABLE void useBuiltIn();
    Q_INVOKABLE void send(); // the e-mail with the link
    Q_INVOKABLE void finish(const QString &link);
    Q_INVOKABLE void signOut();
    Q_INVOKABLE void revoke(const QString &deviceID);
    Q_INVOKABLE void choose(const QString &packID);
    Q_INVOKABLE void buy();
    Q_INVOKABLE void subscribe(const QString &planID);

    // A link that the system gave to the application. Only one that was asked for signs in without a question.
    void openLink(const QString &link);

Q_SIGNALS:
    void changed();
    void infoChanged();

private:
    template<class Task, class Then>
    void start(Task task, Then then);
    void say(const QString &text);
    void saySignedIn(const QString &email);
    void askToSignIn(const QString &account, const std::function<void()> &signIn); // that the link leads to
    QString planText() const;
    void followAccount();
    void update();
    void updateMessage();

    const Shell &m_shell;
    const Outside &m_outside;
    Secrets &m_secrets;
    Gateway &m_gateway;
    AccountStore &m_account;
    const BillingState &m_billing;
    SignIn &m_signIn;
    CreditCheckout &m_checkout;

    QString m_email;
    QString m_said; // what the last operation has done
    std::optional<QString> m_planBefore; // while that says that a new plan is awaited
    QString m_message;
    QString m_link; // that it signs in with
    QString m_chosenPack;
    ValueList<PackCard> m_packs;
    ValueList<AccountRow> m_plans;
    ValueList<AccountRow> m_devices;
    PART(ArrivingCredits, arriving, m_account, m_checkout)
};
