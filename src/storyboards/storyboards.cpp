/*
 * Registers the sheet for new storyboards and passes on each change in planning as a change of the
 * orders, whose listeners then look again.
 */
#include "storyboards/storyboards.h"

#include "shell/sheets.h"

Storyboards::Storyboards(const Shell &shell, Payment &payment, Assistant &assistant, Gallery &gallery, Jobs &jobs)
    : m_shell(shell)
    , m_payment(payment)
    , m_assistant(assistant)
    , m_gallery(gallery)
    , m_jobs(jobs)
{
    shell.sheets.add({"Storyboards/NewStoryboardSheet", &m_newStoryboard});
    connect(&m_plans, &StoryPlans::changed, &m_orders, &ShotOrders::changed); // meanwhile nothing can be ordered
}
