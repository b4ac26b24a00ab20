#pragma once

#include "reports/cost_button_view_model.h"
#include "reports/cost_report_view_model.h"
#include "shell/part.h"

// What the library's work has cost, and the page that tells it.
class CostReports : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    CostReports(const Shell &shell, const BillingState &billing);

    Today &today() { return m_today; }

private:
    const Shell &m_shell;
    const BillingState &m_billing;
    Today m_today;

    PART(CostReportViewModel, view, m_shell, m_billing, m_today)
    PART(CostButtonViewModel, button, m_shell, m_billing, m_today)
};
