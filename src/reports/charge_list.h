#pragma once

#include "shell/shell.h"
#include "ui/id_list.h"

#include <QUrl>
#include <QtQml/qqmlregistration.h>

class BillingState;

// One charge as its row shows it.
struct ChargeRow {
    Q_GADGET
    QML_VALUE_TYPE(chargeRow)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString detail MEMBER detail)
    Q_PROPERTY(QString payer MEMBER payer)
    Q_PROPERTY(QString cost MEMBER cost)
    Q_PROPERTY(QString note MEMBER note)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(QUrl picture MEMBER picture)
    Q_PROPERTY(QString type MEMBER type)

public:
    QString title;
    QString detail;
    QString payer;
    QString cost;
    QString note;
    QString symbol; // in place of a picture, which only an item of the library has
    QUrl picture;
    QString type;
};

// The charges of the report, newest first.
class ChargeList : public IdList {
    Q_OBJECT

public:
    ChargeList(const Shell &shell, const BillingState &billing);

    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return {{Qt::UserRole, "charge"}}; }

    void show(std::vector<QUuid> ids, bool anew);

private:
    const Shell &m_shell;
    const BillingState &m_billing;
};
