#pragma once

#include "support/http_server.h"
#include "support/model_outputs.h"

#include <QHash>
#include <QJsonObject>
#include <QMutex>

// The service that sells credits, on this computer, as docs/gateway.md describes it: it keeps accounts, holds credits for an
// operation, and charges once for each Idempotency-Key. For tests and the demo. Amounts are microcredits.
class StandInGateway {
public:
    enum class Step {
        Account,
        Packs,
        Mail,
        Exchange,
        SignOut,
        Revoke,
        Checkout,
        Subscribe,
        Prices,
        Upload,
        Submit,
        Interpret,
        Status,
        Cancel,
        Download
    };

    // What a model makes of its input.
    using Model = std::function<QList<ModelOutput>(const QString &id, const QJsonObject &input)>;

    struct Operation {
        QString id;
        QString token; // the token of the account that pays
        QString key;   // the Idempotency-Key
        QString feature;
        QString model;     // empty for an interpretation
        QJsonObject input; // or the text and its context
        QString state;
        qint64 reserved = 0;
        qint64 charged = 0;
        std::optional<QString> failure;
        QList<ModelOutput> outputs;
        QJsonValue action; // of an interpretation
        bool cancelAsked = false;
    };

    explicit StandInGateway(Model model = plainPictures);

    QString address() const;
    HttpServer &server() { return m_server; }
    const HttpServer &server() const { return m_server; }
    // The token of the account that is there from the start, with 1,000 credits and the right to pay with an own key.
    static QString token() { return u"the-users-token"_s; }
    void setAccount(const QString &token, qint64 balance, const QStringList &features = {u"byok"_s});
    // Other members of what accounts, and the offer of packs, are sent as.
    void describeAccounts(const QJsonObject &members);
    void describePacks(const QJsonObject &members);

    QString mailedLink() const; // the newest. It works once, for the account of the address that it was mailed to
    void signInElsewhere(const QString &computer);
    void expire(const QString &token); // whoever has it must sign in again
    static QStringList checkoutHosts() { return {u"pay.example"_s, u"test.pay.example"_s}; }
    void pay(const QUrl &page); // as the user does in the browser. A page can be paid once

    static constexpr qint64 credit = 1'000'000;
    static constexpr qint64 price = 4 * credit;                   // what one output costs, unless its model has another price
    void setPrice(const QString &model, const QJsonValue &price); // the price as it is sent; null if credits can't pay

    // What the commands are read as that end from now on.
    void interpretAs(const QJsonValue &action);

    // An operation is "queued" when it is submitted, and every look at it takes it one state on: "running", then "complete".
    // An operation that gets to this state stays in it; an empty state lets operations go on.
    void holdAt(const QString &state);
    // Operations that haven't ended will end so: "complete", "failed" or "uncertain". A cancel makes a queued one "failed" at
    // once, and leaves a running one to its end.
    void endAs(const QString &state, const std::optional<QString> &failure = {});
    void settle(const QString &id, const QString &state); // ends an operation now, also an uncertain one

    // Sees every answer before it is sent, on another thread, and may spoil it. What was asked has been done by then.
    void onAnswer(std::function<void(Step, HttpAnswer &)> spoil);

    QList<Operation> operations() const; // in the order they were submitted
    int charges() const;                 // how many operations were charged
    qint64 spent() const;
    qint64 held(const QString &token = StandInGateway::token()) const;
    QByteArray uploaded(const QString &address) const;
    void serveFilesElsewhere(); // results are then fetched from another origin
    bool tokenLeaked() const;   // whether the token reached that other origin

private:
    struct Account {
        qint64 balance = 0;
        QStringList features;
        QString email;
    };
    struct Device {
        QString token;
        QString account;
        QString name;
        QString id = QString::number(++devices);
        static inline int devices = 0;
    };
    struct Purchase {
        QString key;
        QString account;
        qint64 microcredits;
        bool paid = false;
    };

    HttpAnswer answer(const HttpSeen &request, bool elsewhere);
    HttpAnswer answerAllowed(Step step, const HttpSeen &request, const QString &token);
    HttpAnswer answerSignIn(Step step, const HttpSeen &request);
    HttpAnswer checkout(const HttpSeen &request, const QString &account);
    HttpAnswer account(const QString &account, const QString &token) const;
    QJsonObject packs() const;
    HttpAnswer submit(Step step, const HttpSeen &request, const QString &token);
    HttpAnswer download(const HttpSeen &request) const;
    HttpAnswer described(const Operation &operation) const;
    QJsonValue priceOf(const QString &model) const;
    void end(Operation &operation, const QString &state, const std::optional<QString> &failure);

    const Model m_model;
    mutable QRecursiveMutex m_mutex;
    std::shared_ptr<std::function<void(Step, HttpAnswer &)>> m_spoil; // which may count the steps
    QHash<QString, Account> m_accounts; // by their first token
    QList<Device> m_devices;
    QStringList m_codes; // of the mailed links, and the accounts that they are for
    QStringList m_codeAccounts;
    QList<Purchase> m_purchases;
    QJsonObject m_accountMembers;
    QJsonObject m_packMembers;
    QHash<QString, QJsonValue> m_prices;
    QList<Operation> m_operations;
    QHash<QString, QByteArray> m_uploads;
    QJsonValue m_action;
    QString m_heldAt;
    QString m_end = u"complete"_s;
    std::optional<QString> m_failure;
    bool m_filesElsewhere = false;

    HttpServer m_files;
    HttpServer m_server;
};
