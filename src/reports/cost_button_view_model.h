#pragma once

#include "reports/today.h"
#include "shell/shell.h"
#include "store/month_spend.h"

#include <QtQml/qqmlregistration.h>

class BillingState;

// The button that leads to the cost report, and tells what this month has cost.
class CostButtonViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool lit READ lit NOTIFY changed) // the report is shown
    Q_PROPERTY(QString tip READ tip NOTIFY changed)
    Q_PROPERTY(QString spoken READ spoken NOTIFY changed)

public:
    CostButtonViewModel(const Shell &shell, const BillingState &billing, const Today &today);

    bool lit() const;
    QString tip() const;
    QString spoken() const;
    Q_INVOKABLE void open() { Q_EMIT opened(); }

Q_SIGNALS:
    void changed();
    void opened();

private:
    void update();
    QString spent() const;

    const Shell &m_shell;
    const BillingState &m_billing;
    const Today &m_today;
    MonthSpend m_month;
    double m_usd = 0;
};
