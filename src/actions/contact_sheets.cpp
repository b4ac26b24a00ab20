#include "actions/contact_sheets.h"

#include "shell/pages.h"

ContactSheets::ContactSheets(const Shell &shell, const BillingState &billing, Gallery &gallery, Jobs &jobs)
    : m_shell(shell)
    , m_billing(billing)
    , m_gallery(gallery)
    , m_jobs(jobs)
{
    shell.pages.add({WorkspaceMode::contactSheet}, {"Actions/ContactSheetWorkspace", &m_sheet});
    shell.pages.add({WorkspaceMode::contactSheets}, {"Actions/SheetBrowserView", &m_browser});
}
