#include "history/history_model.h"

#include "base/task.h"
#include "billing/billing_state.h"
#include "providers/fal_catalog.h"

#include <algorithm>

HistoryModel::HistoryModel(const Shell &shell, const BillingState &billing)
    : m_shell(shell)
    , m_billing(billing)
{
    connect(&shell.state, &WorkspaceState::modeChanged, this, &HistoryModel::open);
    connect(&m_search, &PageSearch::changed, this, &HistoryModel::refresh);
    connect(&shell.store, &LibraryStore::changed, this, &HistoryModel::follow);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] {
        beginResetModel();
        m_jobs.reset();
        m_shown.clear();
        m_details.clear();
        endResetModel();
        open();
    });
    connect(&shell.catalog, &FalCatalog::changed, this, &HistoryModel::updateAll);
    connect(&billing, &BillingState::changed, this, &HistoryModel::updateAll);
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
        return m_jobs->finds(job->id, m_query, m_shell.catalog) != (std::ranges::find(m_shown, job->id) != m_shown.end());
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
    if (shown == m_shown)
        return;
    if (asked || m_shown.empty()) {
        beginResetModel();
        m_shown = std::move(shown);
        endResetModel();
    } else {
        const auto head = std::ranges::mismatch(m_shown, shown).in1 - m_shown.begin();
        const auto tail = std::mismatch(m_shown.rbegin(), m_shown.rend() - head, shown.rbegin(), shown.rend() - head);
        const auto endBefore = m_shown.rend() - tail.first, end = shown.rend() - tail.second;
        if (head < endBefore) {
            beginRemoveRows({}, int(head), int(endBefore) - 1);
            m_shown.erase(m_shown.begin() + head, m_shown.begin() + endBefore);
            endRemoveRows();
        }
        if (head < end) {
            beginInsertRows({}, int(head), int(end) - 1);
            m_shown.insert(m_shown.begin() + head, shown.begin() + head, shown.begin() + end);
            endInsertRows();
        }
    }
    Q_EMIT shownChanged();
}

void HistoryModel::update(const QUuid &id)
{
    if (!isShown())
        return;
    const auto found = std::ranges::find(m_shown, id);
    const QModelIndex row = index(int(found - m_shown.begin()));
    if (found != m_shown.end())
        Q_EMIT dataChanged(row, row);
}

void HistoryModel::updateAll()
{
    if (isShown() && !m_shown.empty())
        Q_EMIT dataChanged(index(0), index(rowCount() - 1));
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
    const QUuid &id = m_shown[index.row()];
    const GenerationJob *row = job(id);
    if (!row)
        return QVariant::fromValue(HistoryEntry());
    HistoryEntry entry(m_shell.store, *row, m_jobs->facts(*row), m_shell.catalog, m_billing.ownKeyAllowed());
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
