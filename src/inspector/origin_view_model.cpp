#include "inspector/origin_view_model.h"

OriginViewModel::OriginViewModel(const Shell &shell, Inspected &inspected)
    : m_shell(shell)
    , m_inspected(inspected)
{
    connect(&inspected, &Inspected::changed, this, &OriginViewModel::changed);
}
