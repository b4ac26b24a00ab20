#include "inspector/overview_view_model.h"

OverviewViewModel::OverviewViewModel(const Shell &shell, Inspected &inspected)
    : m_shell(shell)
    , m_inspected(inspected)
{
    connect(&inspected, &Inspected::changed, this, &OverviewViewModel::changed);
}
