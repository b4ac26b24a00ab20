#include "history/history_model.h"

#include "base/task.h"
#include "billing/billing_state.h"
#include "providers/fal_catalog.h"

#include <algorithm>

HistoryModel::HistoryModel(const Shell &shell, const BillingState &billing, const JobOffers &offers)
    : m_shell(shell)
    , m_billing(billing)
    , m_offers(offers)
{
    connect(&shell.state, &WorkspaceState::modeChanged, this, &HistoryModel::open);
    connect(&m_search, &PageSearch::changed, this, &HistoryModel::refresh);
    connect(&shell.store, &LibraryStore::changed, this, &HistoryModel::follow);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] {
        m_jobs.reset();
        m_details.clear();
        setIds({}, true);
        open();
    });
    connect(&shell.catalog, &FalCatalog::changed, this, &HistoryModel::updateAll);
    connect(&billing, &BillingState::changed, this, &HistoryModel::updateAll);
    connect(&offers, &JobOffers::changed, this, &HistoryModel::update);
}

bool HistoryModel::isShown() const
{
    return m_shell.state.mode().kind == WorkspaceMode::activity;
}

void HistoryModel::open()
{
    if (m_jobs)
        updateAll();
    else if (isShown() && m_shell.store.library())
        begin();
}

void HistoryModel::begin()
{
    m_jobs = std::make_shared<HistoryJobs>(m_shell.store.library());
    m_isPrepared = false;
    refresh();
    prepare(m_jobs);
}

// In small steps, so that the window never waits.
QCoro::Task<> HistoryModel::prepare(std::shared_ptr<HistoryJobs> jobs)
{
    while (m_jobs == jobs && !jobs->prepare())
        co_await m_whileAlive(pause(std::chrono::milliseconds(1)));
    if (m_jobs != jobs)
        co_return;
    m_isPrepared = true;
    refresh();
}

void HistoryModel::follow(const Changes &changes)
{
    if (!m_jobs)
        return;
    constexpr qsizetype many = 500;
    const qsizetype moved = changes.inserted<GenerationJob>().size() + changes.removed<GenerationJob>().size();
    if (moved > many)
        return begin();
    m_jobs->follow(changes);
    const Rows<GenerationJob> changed = changes.changed<GenerationJob>();
    const auto comesOrGoes = [this](const GenerationJob *job) {
        return m_jobs->finds(job->id, m_query, m_shell.catalog) != (std::ranges::find(ids(), job->id) != ids().end());
    };
    if (moved > 0 || (!m_query.isEmpty() && std::ranges::any_of(changed, comesOrGoes)))
        refresh();
    if (changes.tables() & (LibraryTable::assets | LibraryTable::generations))
        return updateAll();
    for (const GenerationJob *job : changed)
        update(job->id);
}

void HistoryModel::refresh()
{
    const QString query = m_search.text().trimmed();
    if (!m_jobs || (!m_isPrepared && !query.isEmpty())) // what was shown stays until the texts are read
        return;
    std::vector<QUuid> shown = m_jobs->find(query, m_shell.catalog);
    const bool asked = std::exchange(m_query, query) != query;
    if (shown == ids())
        return;
    setIds(std::move(shown), asked);
    Q_EMIT shownChanged();
}

void HistoryModel::update(const QUuid &id)
{
    if (!isShown())
        return;
    const auto found = std::ranges::find(ids(), id);
    const QModelIndex row = index(int(found - ids().begin()));
    if (found != ids().end())
        Q_EMIT dataChanged(row, row);
}

void HistoryModel::updateAll()
{
    if (isShown())
        refreshRows();
}

JobFacts HistoryModel::facts(const QUuid &id) const
{
    const GenerationJob *row = job(id);
    return row && m_jobs ? m_jobs->facts(*row) : JobFacts();
}

QVariant HistoryModel::data(const QModelIndex &index, int) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const QUuid &id = ids()[index.row()];
    const auto row = m_shell.store.tables().jobs.copy(id); // who scrolls through all of them needs no more memory
    if (!row)
        return QVariant::fromValue(HistoryEntry());
    HistoryEntry entry(m_shell.store, *row, m_jobs->facts(*row), m_offers.of(*row), m_shell.catalog, m_billing.ownKeyAllowed());
    entry.compared &= m_shell.pages.offers(WorkspaceMode::contactSheet);
    entry.copied = id == m_copied;
    entry.open = m_details.contains(id);
    entry.details = m_details.value(id);
    return QVariant::fromValue(entry);
}

void HistoryModel::markCopied(const QUuid &id)
{
    const QUuid before = std::exchange(m_copied, id);
    update(before);
    update(id);
}

void HistoryModel::setDetails(const QUuid &id, const std::optional<QString> &details)
{
    if (details)
        m_details.insert(id, *details);
    else
        m_details.remove(id);
    update(id);
}
