/*
 * Runs the health check for a sheet and turns its report into sections with repairs. Opening leads
 * to check(), which stores the report; update() then builds the sections afresh and emits changed.
 * A repair goes through run(), which makes the view model busy, and when that ends endRepair()
 * announces the outcome and checks again. A running number for the checks keeps a late report from
 * replacing a newer one. Closing leaves the report and sections in place until forget() is called.
 */
#include "upkeep/workspace_health_view_model.h"

#include "base/text.h"
#include "shell/alerts.h"
#include "shell/commands.h"
#include "shell/sheets.h"
#include "ui/announcer.h"

WorkspaceHealthViewModel::WorkspaceHealthViewModel(const Shell &shell)
    : m_shell(shell)
    , m_health(shell.store)
{
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &WorkspaceHealthViewModel::close);
    connect(&shell.store, &LibraryStore::workChanged, this, &WorkspaceHealthViewModel::update);
    connect(&m_health, &WorkspaceHealth::changed, this, &WorkspaceHealthViewModel::update);
    connect(this, &ViewModel::errorChanged, this, &WorkspaceHealthViewModel::changed);
    // Becoming busy rebuilds the sections, so that their repairs are disabled meanwhile. Becoming
    // idle means that a repair has ended, well or not.
    connect(this, &ViewModel::busyChanged, this, [this] { busy() ? update() : endRepair(); });
    shell.sheets.add({"Upkeep/WorkspaceHealthView", this});
    shell.commands.add(
        AboutWorkspaceMenu::health, [this] { return Choice{.title = u"Workspace Health…"_s, .action = [this] { open(); }}; });
}

// Opening again while shown changes nothing, even with another preview. The report is set before
// checkAgain(), because a preview gets no other; without a preview it is cleared, so no old
// findings show.
void WorkspaceHealthViewModel::open(const std::optional<WorkspaceHealthReport> &previewReport)
{
    if (m_shown)
        return;
    m_shown = true;
    m_preview = previewReport.has_value();
    m_report = previewReport;
    checkAgain();
}

// What the sheet shows stays while it fades.
void WorkspaceHealthViewModel::close()
{
    if (!m_shown)
        return;
    m_shown = false;
    // A check that is still waiting finds its number outdated and returns early. It then won't
    // clear m_checking, so that is done here.
    ++m_checkID;
    m_checking = false;
    m_health.cancel();
    Q_EMIT changed();
}

// A report may name every item of the library.
void WorkspaceHealthViewModel::forget()
{
    close();
    m_report.reset();
    m_sections.clear();
}

void WorkspaceHealthViewModel::checkAgain()
{
    // The outcome of the last repair goes away when the user asks for a check. The check after a
    // repair calls check() directly, and so keeps it on show.
    m_done.clear();
    dismissError();
    check();
}

QCoro::Task<> WorkspaceHealthViewModel::check()
{
    const int id = ++m_checkID;
    m_checking = !m_preview;
    // Shows the checking state, and disables the repairs while the earlier report stays visible.
    update();
    if (m_preview)
        co_return;
    std::optional<WorkspaceHealthReport> report;
    QString problem = u"The check couldn’t finish. Choose Check Again to retry."_s;
    try {
        report = co_await m_whileAlive(m_health.workspaceHealthReport());
    } catch (const DiskGone &error) {
        problem = error.message();
    }
    // If checks 4 and 5 overlap, m_checkID is 5 when 4 returns, and 4 leaves the state alone.
    if (id != m_checkID)
        co_return;
    // Without a result this also removes the earlier report, so update() leaves no sections and
    // summary() gives the problem.
    m_report = std::move(report);
    m_problem = problem;
    m_checking = false;
    update();
    m_shell.announcer.say(summary());
}

// With the sheet closed, nothing would show a failure, so an alert tells it. Success then passes
// in silence.
void WorkspaceHealthViewModel::endRepair()
{
    if (m_shown) {
        m_shell.announcer.say(feedback());
        check();
    } else if (failed()) {
        m_shell.alerts.tell(error());
    }
}

QString WorkspaceHealthViewModel::subtitle() const
{
    return m_report ? u"%1 · %2 items, including Trash"_s.arg(m_report->workspace, QString::number(m_report->itemCount))
                    : u"Checking this workspace…"_s;
}

QString WorkspaceHealthViewModel::summary() const
{
    // The order of the cases matters: an earlier report may still be there during a new check, and
    // a deferred scan must not be passed off as a healthy workspace.
    if (!m_report)
        return m_checking ? u"Looking for missing files and information that can be recovered."_s : m_problem;
    if (m_checking)
        return u"Checking your files and saved information…"_s;
    if (m_report->promptScanDeferred)
        return u"Some checks are waiting"_s;
    return isHealthy() ? u"No repairs needed"_s : counted(m_report->attentionCount(), u"area"_s) + u" to review"_s;
}

QString WorkspaceHealthViewModel::summarySymbol() const
{
    if (m_checking || (m_report && m_report->promptScanDeferred))
        return u"clock"_s;
    return isHealthy() ? u"checkmark.circle.fill"_s : u"exclamationmark.circle.fill"_s;
}

bool WorkspaceHealthViewModel::lastTwoAreShort() const
{
    return m_report && m_report->recoverableResults == 0 && m_report->cleanupCount == 0 && m_report->cleanupIssue.isEmpty();
}

// An import or export blocks repairs but not checks, so this asks for more than canCheck().
bool WorkspaceHealthViewModel::canRepair() const
{
    return m_shown && canCheck() && !m_shell.store.importing() && !m_shell.store.exporting();
}

Choice WorkspaceHealthViewModel::repair(const QString &title, const std::function<QCoro::Task<QString>()> &work)
{
    // Tests again when pressed, because the choice may have been built earlier, as in the question
    // of askToStartAnew(), and the sheet closed or a check begun since.
    const auto begin = [this, work] {
        if (!m_shown || !canCheck())
            return;
        m_done.clear();
        run(work(), [this](const QString &done) { m_done = done; });
    };
    return {.title = title, .action = begin, .enabled = canRepair()};
}

// While the sheet is closed nothing is rebuilt, so the sections keep their last state as it fades.
// Without a report they are emptied.
void WorkspaceHealthViewModel::update()
{
    if (!m_shown)
        return;
    m_sections.clear();
    if (m_report)
        m_sections = {originals(*m_report), detailsToRepair(), savedInformationToRepair(), results(*m_report), cleanupToRepair()};
    Q_EMIT changed();
}

HealthSection WorkspaceHealthViewModel::detailsToRepair()
{
    HealthSection section = details(*m_report);
    // The section itself decides whether there is something to recover, by having text for an
    // offer.
    if (!section.offer.isEmpty())
        section.repair = repair(u"Recover Prompts from Imported Files"_s, [this] { return recoverPrompts(); });
    return section;
}

HealthSection WorkspaceHealthViewModel::savedInformationToRepair()
{
    HealthSection section = savedInformation(*m_report);
    for (qsizetype i = 0; i < section.rows.size(); ++i) {
        // Rows and saved infos are matched by position, so savedInformation() must keep their
        // order and may not add rows.
        const WorkspaceHealthReport::SavedInfo &info = m_report->savedInfo[i];
        // The info is captured as a copy, since a new report may replace m_report before the
        // button is pressed.
        if (info.unreadable)
            section.rows[i].repair = {
                .title = u"Start New File…"_s, .action = [this, info] { askToStartAnew(info); }, .enabled = canRepair()};
    }
    if (m_health.canRetryMetadataSave())
        section.repair = repair(u"Try Saving Again"_s, [this] { return saveAgain(); });
    return section;
}

HealthSection WorkspaceHealthViewModel::cleanupToRepair()
{
    HealthSection section = cleanup(*m_report);
    if (m_health.canRetryFileCleanup(*m_report))
        section.repair = repair(u"Retry File Cleanup"_s, [this] { return removeLeftovers(); });
    return section;
}

void WorkspaceHealthViewModel::askToStartAnew(const WorkspaceHealthReport::SavedInfo &info)
{
    // Built with repair(), so the confirmed action runs like the other repairs: busy, then
    // feedback and a new check.
    const Choice start = repair(u"Start New File"_s, [this, id = info.id] { return startAnew(id); });
    m_shell.alerts.ask({u"Start a new file for “%1”?"_s.arg(info.title),
        u"Pelora can’t open this saved information. The damaged files stay in the folder “.pelora” of this workspace, with "
        "“damaged” in their names.\n\n"
        "The new file begins with what you have added since opening this workspace. What was saved earlier won’t be shown. If "
        "you have a workspace backup that contains it, choose Cancel and open that backup instead."_s,
        {{.title = u"Cancel"_s, .action = [] {}}, start}});
}

QCoro::Task<QString> WorkspaceHealthViewModel::recoverPrompts()
{
    // A copy, because m_report may be replaced or cleared during the wait.
    const PromptRecovery::Prompts prompts = m_report->recoverablePrompts;
    const int count = co_await m_whileAlive(m_health.recoverPrompts(prompts));
    co_return u"Recovered prompts for %1."_s.arg(counted(count, u"imported image"_s));
}

QCoro::Task<QString> WorkspaceHealthViewModel::saveAgain()
{
    const bool saved = co_await m_whileAlive(m_health.retryMetadataSave());
    // The wording depends on the sheet as it is now, after the wait: details below can be pointed
    // to only while it is open.
    if (!saved)
        throw PeloraError(m_shown ? u"Some changes still couldn’t be saved. Check the details below before closing Pelora."_s
                                  : u"Some changes still couldn’t be saved. Open Workspace Health before closing Pelora."_s);
    co_return u"Your pending changes have been saved."_s;
}

QCoro::Task<QString> WorkspaceHealthViewModel::startAnew(QString savedInfoID)
{
    co_await m_whileAlive(m_health.startAnew(savedInfoID));
    co_return u"A new file has been started. The damaged files are still in this workspace’s folder."_s;
}

QCoro::Task<QString> WorkspaceHealthViewModel::removeLeftovers()
{
    co_await m_whileAlive(m_health.retryPendingPurge());
    co_return u"The leftover files have been removed."_s;
}
