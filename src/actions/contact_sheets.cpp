#include "actions/contact_sheets.h"

ContactSheets::ContactSheets(const Shell &shell, Gallery &gallery, Jobs &jobs)
    : m_shell(shell)
    , m_gallery(gallery)
    , m_jobs(jobs)
{
}
