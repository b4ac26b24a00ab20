#include "inspector/parts_view_model.h"

PartsViewModel::PartsViewModel(const Shell &shell, Inspected &inspected)
    : m_shell(shell)
    , m_inspected(inspected)
{
    connect(&inspected, &Inspected::changed, this, &PartsViewModel::changed);
}
