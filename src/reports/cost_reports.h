#pragma once

#include "billing/billing_state.h"
#include "shell/part.h"
#include "shell/shell.h"

#include <QtQml/qqmlregistration.h>

// What the library's work has cost, and the page that tells it.
class CostReports : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    CostReports(const Shell &shell, const BillingState &billing);

private:
    const Shell &m_shell;
    const BillingState &m_billing;
};
