#include "inspector/item_actions_view_model.h"

ItemActionsViewModel::ItemActionsViewModel(const Shell &shell, Inspected &inspected)
    : m_shell(shell)
    , m_inspected(inspected)
{
    connect(&inspected, &Inspected::changed, this, &ItemActionsViewModel::changed);
}
