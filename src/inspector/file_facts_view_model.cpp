#include "inspector/file_facts_view_model.h"

FileFactsViewModel::FileFactsViewModel(const Shell &shell, Inspected &inspected)
    : m_shell(shell)
    , m_inspected(inspected)
{
    connect(&inspected, &Inspected::changed, this, &FileFactsViewModel::changed);
}
