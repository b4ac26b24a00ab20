#include "history/history.h"

#include "shell/pages.h"

History::History(const Shell &shell, const BillingState &billing, Jobs &jobs, const GalleryModel &gallery)
    : m_view(shell, billing, jobs, gallery)
{
    shell.pages.add({WorkspaceMode::activity}, {"History/HistoryView", &m_view});
}
