#include "reports/cost_reports.h"

CostReports::CostReports(const Shell &shell, const BillingState &billing)
    : m_shell(shell)
    , m_billing(billing)
{
}
