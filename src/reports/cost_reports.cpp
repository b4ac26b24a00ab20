/*
 * Adds the cost page and its button to the window and the report to the project menu, all of which
 * lead to CostReportViewModel::open().
 */
#include "reports/cost_reports.h"

#include "shell/pages.h"
#include "shell/project_actions.h"

CostReports::CostReports(const Shell &shell, const BillingState &billing)
    : m_shell(shell)
    , m_billing(billing)
{
    shell.pages.add({.mode = WorkspaceMode::costs,
        .page = {"Reports/CostReportView", &m_view},
        .button = {"Reports/CostButton", &m_button},
        .everywhere = true,
        .search = {.offered = false}});
    shell.projectActions.add(ProjectMenu::costs, [this](const Project &project) {
        // Keeps only the id, since the reference to the project need not last until the choice is
        // taken.
        return Choice{.title = u"Cost Report"_s, .action = [this, id = project.id] { m_view.open(id); }};
    });
    // Of the project where the window is, or else of everything.
    connect(&m_button, &CostButtonViewModel::opened, this, [this] {
        const Place place = m_shell.state.filter().location;
        m_view.open(place.projectID() ? place : Place::all);
    });
}
