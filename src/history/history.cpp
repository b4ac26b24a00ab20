/*
 * Registers the page for generations with the shell. The page, its search and its count refer to
 * m_view and shell, so both must outlive their use there.
 */
#include "history/history.h"

#include "shell/pages.h"

History::History(const Shell &shell, const BillingState &billing, Jobs &jobs, const GalleryModel &gallery)
    : m_view(shell, billing, jobs, gallery)
{
    shell.pages.add({.mode = WorkspaceMode::activity,
        .page = {"History/HistoryView", &m_view},
        .row = {{.rank = 10, .symbol = "clock.arrow.circlepath", .count = [&shell] { return shell.store.activeJobs(); }}},
        .everywhere = true,
        .search = {.placeholder = u"Search history"_s, .text = &m_view.search()}});
}
