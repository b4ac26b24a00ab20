/*
 * Keeps the figures of the cost page in step with what the user asks and with the stored charges.
 * A change of scope, period, billing or day goes into m_query and is followed by update(), which
 * reads the charges if need be, lets a worker calculate, and publishes the result. m_shown holds
 * the query and the revision that the present figures answer, so comparing it tells whether work
 * is left. Entering or leaving the page drops the figures and the period, but keeps the scope. An
 * export makes its own text from the same book and query.
 */
#include "reports/cost_report_view_model.h"

#include "base/text.h"
#include "billing/billing_state.h"
#include "reports/cost_csv.h"
#include "shell/alerts.h"
#include "shell/file_chooser.h"
#include "shell/pages.h"
#include "store/lookups.h"

#include <QFileInfo>
#include <QStandardPaths>

// What a worker makes of the charges.
struct CostReportViewModel::Figures {
    CostBreakdown breakdown;
    // Ids instead of pointers, so the list does not depend on the book staying in memory.
    std::vector<QUuid> newestFirst;
};

std::optional<DateInterval> CostReportViewModel::Query::interval() const
{
    if (period == u"month")
        return calendarMonth(today);
    if (period == u"last")
        return calendarMonth(today.addMonths(-1));
    // Counts back from the present moment, not from midnight: 7,776,000 seconds are 90 days. The
    // end lies 60 seconds ahead. A period not named here, such as "all", gives no interval and
    // therefore no limit.
    if (period == u"quarter")
        return DateInterval{Date::now() + -7'776'000, Date::now() + 60};
    return std::nullopt;
}

CostReportViewModel::CostReportViewModel(const Shell &shell, const BillingState &billing, const Today &today)
    : m_shell(shell)
    , m_billing(billing)
    , m_today(today)
{
    connect(&shell.state, &WorkspaceState::modeChanged, this, &CostReportViewModel::followMode);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] { setScope(Place::all); });
    // The scope is put right first, so that update() does not calculate for a project that is
    // gone.
    connect(&m_source, &ChargeReader::changed, this, [this] {
        followProjects();
        update();
    });
    connect(&billing, &BillingState::changed, this, [this] {
        // interval() does not use this, but as a part of the query it makes m_shown differ, and so
        // update() makes the summary again.
        m_query.ownKeyAllowed = m_billing.ownKeyAllowed();
        Q_EMIT billingChanged();
        update();
    });
    connect(&today, &Today::changed, this, [this] {
        m_query.today = m_today.date();
        update();
    });
    shell.alerts.follow(*this);
}

bool CostReportViewModel::isShown() const
{
    return m_shell.state.mode().kind == WorkspaceMode::costs;
}

void CostReportViewModel::open(const Place &scope)
{
    // Comes before the mode: while the page is hidden, the update() within finds nothing to do,
    // and the work begins once the page is shown.
    setScope(scope);
    m_shell.state.setMode({WorkspaceMode::costs});
    m_shell.state.select({}, std::nullopt);
}

// Whoever comes back begins with this month, and finds no figures of before.
void CostReportViewModel::followMode()
{
    // Goes on only if the page has just appeared or disappeared; other changes of mode leave the
    // figures alone.
    if (std::exchange(m_open, isShown()) == isShown())
        return;
    m_query.period = Query().period;
    m_query.ownKeyAllowed = m_billing.ownKeyAllowed();
    m_query.today = m_today.date();
    m_showing = u"summary"_s;
    m_shown.reset();
    m_read = {};
    m_charges.show({}, true);
    Q_EMIT changed();
    Q_EMIT beganAnew();
    update();
}

void CostReportViewModel::followProjects()
{
    // The inbox and "all" have no project id, so they stay as they are.
    if (m_query.scope.projectID() && !m_shell.store.tables().projects.record(*m_query.scope.projectID()))
        setScope(Place::all);
}

QString CostReportViewModel::subtitle() const
{
    if (!m_billing.ownKeyAllowed())
        return u"The credits your generations and AI assistance have used."_s;
    return u"What your generations and AI assistance cost. "_s
        + (m_billing.hasGateway() ? u"Credits spending is exact; spending on your own key is an estimate."_s
                                  : u"Spending on your own key is an estimate."_s);
}

QString CostReportViewModel::scopeName() const
{
    if (m_query.scope == Place::all)
        return u"All projects"_s;
    const auto id = m_query.scope.projectID();
    const Project *project = id ? m_shell.store.tables().projects.record(*id) : nullptr;
    return project ? project->name : u"Inbox"_s;
}

QList<Choice> CostReportViewModel::scopes()
{
    const auto choice = [this](const QString &title, const Place &scope) {
        return Choice{.title = title, .action = [this, scope] { setScope(scope); }, .selected = m_query.scope == scope};
    };
    return QList<Choice>{choice(u"All projects"_s, Place::all)}
    + projectChoices(m_shell.store.tables(), u"Inbox"_s, Archived::listed,
        [&](const QString &title, const std::optional<QUuid> &id) { return choice(title, id ? Place(*id) : Place::inbox); });
}

void CostReportViewModel::setScope(const Place &scope)
{
    if (std::exchange(m_query.scope, scope) == scope)
        return;
    Q_EMIT changed();
    update();
}

QList<ChipChoice> CostReportViewModel::periods()
{
    return {{u"month"_s, u"This month"_s}, {u"last"_s, u"Last month"_s}, {u"quarter"_s, u"90 days"_s}, {u"all"_s, u"All time"_s}};
}

void CostReportViewModel::setPeriod(const QString &period)
{
    if (std::exchange(m_query.period, period) == period)
        return;
    Q_EMIT changed();
    update();
}

QList<ChipChoice> CostReportViewModel::views()
{
    return {{u"summary"_s, u"Summary"_s}, {u"charges"_s, u"Charges"_s}};
}

CostReportViewModel::Content CostReportViewModel::content() const
{
    // Has to be asked first, since m_hasCharges tells nothing about the present query until there
    // are figures.
    if (!m_shown)
        return Nothing;
    if (!m_hasCharges)
        return Empty;
    return m_showing == u"charges" ? List : Summary;
}

QString CostReportViewModel::emptyMessage() const
{
    return u"Generations you run in %1 will be added up here."_s.arg(scopeName());
}

QString CostReportViewModel::chargesDetail() const
{
    return counted(m_charges.rowCount(), u"charge"_s) + u", newest first"_s;
}

// Goes on until what is shown answers what is asked now.
QCoro::Task<> CostReportViewModel::update()
{
    // Only one run is under way at a time. A call that comes during its waits may return at once,
    // because the loop compares the query and the revision again after each round.
    if (std::exchange(m_updating, true))
        co_return;
    const auto end = m_whileAlive.atEnd([this] { m_updating = false; });
    while (isShown() && m_shown != std::pair(m_query, m_source.revision())) {
        // A new period or scope is answered from the book that was read before; only a new
        // revision needs another reading.
        if (!m_read.book || m_read.revision != m_source.revision()) {
            ChargeReader::Reading read = co_await m_whileAlive(m_source.read());
            m_read = std::move(read);
        }
        const Query query = m_query;
        // Takes along all it needs and touches no member, as those may change on the main thread
        // while the worker calculates.
        const auto work = [book = m_read.book, scope = query.scope, period = query.interval()] {
            const Charges charges = chargesOf(*book, scope, period);
            const auto figures = std::make_shared<Figures>(Figures{CostBreakdown(*book, charges, period), {}});
            figures->newestFirst.reserve(charges.size());
            for (auto charge = charges.rbegin(); charge != charges.rend(); ++charge)
                figures->newestFirst.push_back((*charge)->id);
            return figures; // not by value: on its way here it would be copied several times
        };
        // Noted before the wait, during which followMode() may empty m_read.
        const quint64 revision = m_read.revision;
        const std::shared_ptr<Figures> figures = co_await m_whileAlive(onWorker(work));
        // If the user goes from "month" to "last" during the calculation, the result for "month"
        // is dropped here and the next round calculates "last". An outdated revision is not
        // dropped: its figures are shown, and the loop then reads again.
        if (!isShown() || query != m_query)
            continue;
        // Has to be found out before m_shown is overwritten. Further charges for the same query do
        // not count as anew.
        const bool anew = !m_shown || m_shown->first != query;
        m_shown = {query, revision};
        m_hasCharges = !figures->breakdown.report.isEmpty();
        m_summary = CostSummary(figures->breakdown, query.scope, m_billing);
        m_bars.set(m_summary.chart.bars());
        m_charges.show(std::move(figures->newestFirst), anew);
        // The signals come after all members are set, so whoever reads them in response finds
        // figures that belong together.
        Q_EMIT summaryChanged();
        Q_EMIT changed();
    }
}

void CostReportViewModel::exportCharges()
{
    if (!canExport())
        return;
    // Scope and period are captured here, so choosing others while the file dialog is open does
    // not alter the export.
    const auto make = [book = m_read.book, scope = m_query.scope, period = m_query.interval(),
                          workspace = m_shell.store.requireLibrary().workspace()] {
        return costCSV(*book, chargesOf(*book, scope, period), costBases(workspace));
    };
    const QFuture<QByteArray> text = onWorker(make); // now, whatever happens while the user chooses a file
    const QString name = WorkspaceFiles::safeName(scopeName()) + u"-costs.csv"_s;
    m_shell.files.chooseName(
        {.title = u"Export CSV"_s,
            .nameFilters = {u"Comma-separated values (*.csv)"_s},
            .start = QUrl::fromLocalFile(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) + u'/' + name),
            .suffix = u"csv"_s},
        [this, text](const QString &path) { run(save(text, path)); });
}

QCoro::Task<> CostReportViewModel::save(QFuture<QByteArray> text, QString path)
{
    // The text and the path are parameters by value, so they live on in the coroutine while it
    // waits.
    const QByteArray bytes = co_await text;
    const auto write = [bytes, path] {
        const QFileInfo file(path);
        Folder(file.path()).write(file.fileName(), bytes);
    };
    const QFuture<void> writing = onWorker(write);
    co_await writing;
}
