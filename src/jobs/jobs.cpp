#include "jobs/jobs.h"

#include "store/workspace_state.h"

Jobs::Jobs(const Shell &shell, Payment &payment)
    : m_shell(shell)
    , m_payment(payment)
{
    connect(&shell.store, &LibraryStore::workChanged, this, &Jobs::showNewJobs);
    connect(&m_queue, &JobQueue::retried, this, [this](const QUuid &jobID) { m_clock.restart(jobID, Date::now()); });
}

// A new job's card is in the gallery, which an open item covers.
void Jobs::showNewJobs()
{
    const int before = std::exchange(m_activeJobs, m_shell.store.activeJobs());
    if (m_activeJobs > before && m_shell.state.mode().kind == WorkspaceMode::asset)
        m_shell.state.setMode({WorkspaceMode::gallery});
}
