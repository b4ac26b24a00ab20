#include "inspector/lineage_links_view_model.h"

LineageLinksViewModel::LineageLinksViewModel(const Shell &shell, Inspected &inspected)
    : m_shell(shell)
    , m_inspected(inspected)
{
    connect(&inspected, &Inspected::changed, this, &LineageLinksViewModel::changed);
}
