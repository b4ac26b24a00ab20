#pragma once

#include "billing/payment_view_models.h"
#include "model/enums.h"
#include "providers/fal_catalog.h"
#include "shell/action_panels.h"

class JobOrders;

// A panel that has one of a few listed tools work on a picture.
class ToolPanel : public ActionPanel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Each opening of a panel has its own.")
    Q_PROPERTY(QList<Choice> tools READ tools CONSTANT)
    Q_PROPERTY(int chosen READ chosen NOTIFY changed) // the place of the chosen tool
    Q_PROPERTY(PayingWithViewModel *payingWith READ payingWith CONSTANT)
    Q_PROPERTY(bool ready READ isReady NOTIFY changed)

public:
    ToolPanel(Payment &payment, JobOrders &orders, const QList<FalListing> &tools, const QUuid &itemID);

    QList<Choice> tools();
    int chosen() const;
    PayingWithViewModel *payingWith() { return &m_payingWith; }
    virtual bool isReady() const { return m_payingWith.canPay(); }

Q_SIGNALS:
    void changed();

protected:
    virtual void choose(const QString &toolID) = 0;
    const QString &toolID() const { return m_toolID; }
    void setToolID(const QString &id); // one that isn't listed changes nothing
    const FalListing &tool() const { return m_tools[chosen()]; }

    // Orders it once, however often the button is pressed, and closes the panel. Does nothing unless that is ready.
    void order(RelationshipType relationship, const QString &prompt, const QMap<QString, QString> &options);

    const QUuid m_itemID;

private:
    JobOrders &m_orders;
    const QList<FalListing> &m_tools;
    QString m_toolID;
    PayingWithViewModel m_payingWith;
};
