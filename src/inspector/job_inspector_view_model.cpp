#include "inspector/job_inspector_view_model.h"

JobInspectorViewModel::JobInspectorViewModel(const Shell &shell, Inspected &inspected)
    : m_shell(shell)
    , m_inspected(inspected)
{
    connect(&inspected, &Inspected::changed, this, &JobInspectorViewModel::changed);
}
