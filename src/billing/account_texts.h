#pragma once

#include "billing/account_info.h"

#include <QtQml/qqmlregistration.h>

// An amount with what it stands for.
struct CreditFigure {
    Q_GADGET
    QML_VALUE_TYPE(creditFigure)
    Q_PROPERTY(QString amount MEMBER amount)
    Q_PROPERTY(QString label MEMBER label)

public:
    QString amount;
    QString label;
    bool operator==(const CreditFigure &) const = default;
};

// What the settings say about the signed-in account.
struct AccountSummary {
    Q_GADGET
    QML_VALUE_TYPE(accountSummary)
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString initial MEMBER initial)
    Q_PROPERTY(QString plan MEMBER plan) // empty without a paid one
    Q_PROPERTY(QString period MEMBER period)
    Q_PROPERTY(QList<CreditFigure> figures MEMBER figures) // what the credits come from, and what they are held for
    Q_PROPERTY(QString reviewNote MEMBER reviewNote)
    Q_PROPERTY(QString priceNote MEMBER priceNote)
    Q_PROPERTY(QString limitNote MEMBER limitNote)

public:
    QString name;
    QString initial;
    QString plan;
    QString period;
    QList<CreditFigure> figures;
    QString reviewNote;
    QString priceNote;
    QString limitNote;
    bool operator==(const AccountSummary &) const = default;
};
AccountSummary summaryOf(const AccountInfo &info, const QString &support);

struct PackCard {
    Q_GADGET
    QML_VALUE_TYPE(packCard)
    Q_PROPERTY(QString id MEMBER id)
    Q_PROPERTY(QString credits MEMBER credits)
    Q_PROPERTY(QString price MEMBER price)
    Q_PROPERTY(QString extra MEMBER extra)
    Q_PROPERTY(bool chosen MEMBER chosen)

public:
    QString id;
    QString credits;
    QString price;
    QString extra;
    bool chosen = false;
    bool operator==(const PackCard &) const = default;
};
QList<PackCard> packCards(const QList<CreditPack> &packs, const QString &chosen); // the first one while none is
// How much more a pack gives than a credit for each hundredth: "20% extra", or nothing.
QString extra(qint64 microcredits, qint64 priceMinor);

// A plan on offer, or a computer that is signed in.
struct AccountRow {
    Q_GADGET
    QML_VALUE_TYPE(accountRow)
    Q_PROPERTY(QString id MEMBER id)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString detail MEMBER detail)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(bool active MEMBER active)

public:
    QString id;
    QString title;
    QString detail;
    QString symbol;
    bool active = true; // something can be done with it
    bool operator==(const AccountRow &) const = default;
};
QList<AccountRow> planRows(const AccountInfo &info);   // none while a plan renews
QList<AccountRow> deviceRows(const AccountInfo &info); // none while there is only one
