/*
 * Joins the parts that handle jobs, adds the generation page to the shell, and leaves an open item
 * for the gallery when work is added. The queue's signals keep the offers and the clock up to
 * date.
 */
#include "jobs/jobs.h"

#include "shell/pages.h"

Jobs::Jobs(const Shell &shell, Payment &payment)
    : m_shell(shell)
    , m_payment(payment)
{
    connect(&shell.store, &LibraryStore::workChanged, this, &Jobs::showNewJobs);
    shell.pages.add({.mode = WorkspaceMode::generation,
        .page = {"Jobs/GenerationFullView", this},
        .under = [] { return WorkspaceMode::gallery; },
        .strip = {"Jobs/GenerationBar", this}});
    connect(&m_queue, &JobQueue::runEnded, &m_offers, &JobOffers::lookAgain);
    connect(&m_queue, &JobQueue::retried, this, [this](const QUuid &jobID) { m_clock.restart(jobID, Date::now()); });
}

QList<Choice> Jobs::choices(const QUuid &jobID)
{
    const GenerationJob *job = m_shell.store.tables().jobs.record(jobID);
    const JobOffer offer = job ? m_offers.of(*job) : JobOffer::none;
    QList<Choice> choices;
    // retry() serves both titles, "Retry" and "Save Result". The action holds the id, not the
    // record pointer, which may not last until the user chooses.
    if (offer != JobOffer::none)
        choices.append({.title = titleOf(offer), .action = [this, jobID] { m_queue.retry(jobID); }});
    if (offer == JobOffer::save)
        choices.append({.title = u"Save Raw Result"_s, .action = [this, jobID] { m_queue.saveRawResult(jobID); }});
    return choices;
}

// A new job's card is in the gallery, which an open item covers. Work on that item shows over it.
void Jobs::showNewJobs()
{
    // The new count is stored at once, so each signal is compared with the one before: 2 to 3
    // switches, 3 to 2 doesn't.
    const int before = std::exchange(m_activeJobs, m_shell.store.activeJobs());
    const WorkspaceMode &mode = m_shell.state.mode();
    if (m_activeJobs > before && mode.kind == WorkspaceMode::asset && !m_inPlace.inPlaceWork(mode.id))
        m_shell.state.setMode({WorkspaceMode::gallery});
}
