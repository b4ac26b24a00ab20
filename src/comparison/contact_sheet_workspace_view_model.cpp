#include "comparison/contact_sheet_workspace_view_model.h"

#include "billing/billing_state.h"
#include "jobs/job_record.h"
#include "model/image_format.h"
#include "providers/fal_catalog.h"
#include "shell/alerts.h"
#include "shell/app_bus.h"
#include "store/lookups.h"

#include <QClipboard>
#include <QGuiApplication>

#include <algorithm>

ContactSheetWorkspaceViewModel::ContactSheetWorkspaceViewModel(
    const Shell &shell, const BillingState &billing, Gallery &gallery, Jobs &jobs)
    : m_shell(shell)
    , m_billing(billing)
    , m_gallery(gallery)
    , m_jobs(jobs)
{
    connect(&shell.state, &WorkspaceState::modeChanged, this, &ContactSheetWorkspaceViewModel::enterOrLeave);
    connect(&m_sheet, &OpenContactSheet::changed, this, &ContactSheetWorkspaceViewModel::update);
    connect(&shell.state, &WorkspaceState::selectionChanged, this, &ContactSheetWorkspaceViewModel::update);
    connect(&shell.store, &LibraryStore::changed, this, &ContactSheetWorkspaceViewModel::follow);
    connect(&shell.store, &LibraryStore::workChanged, this, [this] {
        if (isShown())
            Q_EMIT changed();
    });
    connect(&shell.catalog, &FalCatalog::changed, this, &ContactSheetWorkspaceViewModel::readAgain);
    connect(&billing, &BillingState::changed, this, &ContactSheetWorkspaceViewModel::readAgain);
    connect(&m_chooser, &MediaChooserModel::tickedByUser, this,
        [this](const QList<QUuid> &ids) { attempt([&] { m_sheet.show(ids); }); });
    shell.alerts.follow(*this);
}

// Each showing of a sheet begins with all clips at rest.
void ContactSheetWorkspaceViewModel::enterOrLeave()
{
    m_playAll = false;
    m_playing.clear();
    m_requests.clear();
    m_inspected.reset();
    if (isShown())
        return readAgain();
    QList<ContactSheetCells::Cell> cells = m_cells.cells();
    for (ContactSheetCells::Cell &cell : cells)
        cell.playing = false;
    m_cells.setCells(cells);
    Q_EMIT changed();
}

void ContactSheetWorkspaceViewModel::readAgain()
{
    m_assets.clear();
    update();
}

void ContactSheetWorkspaceViewModel::follow(const Changes &changes)
{
    for (const RowChange &change : changes.rows) {
        if (const Asset *asset = change.as<Asset>())
            m_assets.remove(asset->id);
        else if (const Generation *generation = change.as<Generation>())
            m_assets.remove(generation->assetID);
    }
    update();
}

const std::optional<ContactSheetWorkspaceViewModel::Request> &ContactSheetWorkspaceViewModel::requestOf(const GenerationJob &job)
{
    const auto known = m_requests.constFind(job.id);
    if (known != m_requests.cend())
        return *known;
    std::optional<Request> request;
    if (const auto stored = ::requestOf(m_shell.store.requireLibrary(), job)) {
        constexpr qint64 mostOutputs = 4; // a request for more is refused when it runs
        request = {stored->prompt, int(std::clamp<qint64>(stored->count, 1, mostOutputs)), shapeOf(stored->size).value_or(0)};
    }
    return *m_requests.insert(job.id, request);
}

const ComparedAsset &ContactSheetWorkspaceViewModel::comparedAsset(const QUuid &id)
{
    const auto known = m_assets.constFind(id);
    if (known != m_assets.cend())
        return *known;
    return *m_assets.insert(id, {m_shell, *m_shell.store.tables().assets.record(id), m_billing.ownKeyAllowed()});
}

void ContactSheetWorkspaceViewModel::update()
{
    if (!isShown())
        return;
    QList<ComparedJob> jobs;
    for (const GenerationJob *job : m_sheet.jobs()) {
        ComparedJob compared{job->id, job->status == JobStatus::completed, requestOf(*job).value_or(Request()).count, {}};
        for (const Asset *output : outputs(m_shell.store.tables(), *job))
            compared.outputs.append(output->id);
        jobs.append(compared);
    }
    const QList<QUuid> ids = m_sheet.assetIDs();
    QList<ContactSheetCells::Cell> cells;
    double narrowest = 0;
    for (const ComparisonSlot &slot : ComparisonSlot::make(jobs, ids)) {
        ContactSheetCells::Cell cell{.slot = slot};
        if (!slot.assetID.isNull()) {
            cell.asset = comparedAsset(slot.assetID);
            cell.selected = m_shell.state.selection().contains(slot.assetID);
            cell.playing = m_playing.contains(slot.assetID);
        }
        double shape = cell.asset.shape;
        if (const auto request = m_requests.constFind(slot.jobID); shape == 0 && request != m_requests.cend() && *request)
            shape = (*request)->shape;
        if (shape > 0)
            narrowest = narrowest > 0 ? std::min(narrowest, shape) : shape;
        cells.append(cell);
    }
    m_narrowest = narrowest;
    m_cells.setCells(cells);
    m_chooser.setTicked(ids);
    updateTexts();
    Q_EMIT changed();

    const std::optional<QUuid> inspected = m_shell.state.inspectedID();
    if (std::exchange(m_inspected, inspected) != inspected && focusedRow() >= 0)
        Q_EMIT reached(focusedRow());
}

void ContactSheetWorkspaceViewModel::updateTexts()
{
    const Rows<GenerationJob> jobs = m_sheet.jobs();
    const auto first = jobs.isEmpty() ? std::nullopt : requestOf(*jobs.first());
    m_prompt = first ? first->prompt : QString();
    const ContactSheet *saved = m_sheet.saved();
    m_title = saved && !(first && contactSheetTitle(m_prompt) == saved->title) ? saved->title : QString();
    m_counts = u"%1 items"_s.arg(m_chooser.ticked().size());
    if (!jobs.isEmpty()) {
        const auto done =
            std::ranges::count_if(jobs, [](const GenerationJob *job) { return job->status == JobStatus::completed; });
        m_counts += u" · %1/%2 models complete"_s.arg(done).arg(jobs.size());
    }
    m_running = std::ranges::any_of(jobs, [](const GenerationJob *job) { return job->isActive(); });
}

bool ContactSheetWorkspaceViewModel::hasClips() const
{
    return std::ranges::any_of(m_cells.cells(), [](const ContactSheetCells::Cell &cell) { return cell.asset.isClip(); });
}

QString ContactSheetWorkspaceViewModel::longestPrompt() const
{
    QString longest;
    for (const ContactSheetCells::Cell &cell : m_cells.cells()) {
        if (cell.asset.prompt.size() > longest.size())
            longest = cell.asset.prompt;
    }
    return longest;
}

int ContactSheetWorkspaceViewModel::focusedRow() const
{
    const std::optional<QUuid> inspected = m_shell.state.inspectedID();
    const auto cell = std::ranges::find_if(
        m_cells.cells(), [&](const ContactSheetCells::Cell &cell) { return cell.slot.assetID == inspected; });
    return cell == m_cells.cells().end() ? -1 : int(cell - m_cells.cells().begin());
}

void ContactSheetWorkspaceViewModel::setPlayAll(bool playAll)
{
    m_playAll = playAll;
    Q_EMIT changed();
}

void ContactSheetWorkspaceViewModel::togglePlaying(const QUuid &assetID)
{
    if (!m_playing.remove(assetID))
        m_playing.insert(assetID);
    update();
}

bool ContactSheetWorkspaceViewModel::isExportable() const
{
    return !m_sheet.assetIDs().isEmpty() && !m_shell.store.exporting();
}

void ContactSheetWorkspaceViewModel::exportMedia()
{
    Q_EMIT m_shell.bus.exportAsked(m_sheet.assetIDs());
}

void ContactSheetWorkspaceViewModel::goBack()
{
    m_shell.state.setMode({WorkspaceMode::contactSheets});
    m_shell.state.select({}, std::nullopt);
}

void ContactSheetWorkspaceViewModel::remove(const QUuid &assetID)
{
    attempt([&] { m_sheet.remove(assetID); });
    WorkspaceState &state = m_shell.state;
    if (state.selection().contains(assetID))
        state.select(state.selection() - QSet{assetID}, state.inspectedID() == assetID ? std::nullopt : state.inspectedID());
}

void ContactSheetWorkspaceViewModel::inspect(const QUuid &assetID)
{
    if (const Asset *asset = m_shell.store.tables().assets.record(assetID))
        m_shell.state.inspect(*asset);
}

void ContactSheetWorkspaceViewModel::open(const QUuid &assetID)
{
    QList<QUuid> ids;
    for (const ContactSheetCells::Cell &cell : m_cells.cells()) {
        if (!cell.slot.assetID.isNull())
            ids.append(cell.slot.assetID);
    }
    if (ids.contains(assetID))
        m_shell.state.openAsset(assetID, ids);
}

QList<Choice> ContactSheetWorkspaceViewModel::statuses(const QUuid &assetID)
{
    return m_gallery.controls()->statuses({assetID});
}

QList<Choice> ContactSheetWorkspaceViewModel::promptMenu(const QString &prompt) const
{
    return {{.title = u"Copy Prompt"_s, .action = [prompt] { QGuiApplication::clipboard()->setText(prompt); }}};
}

QList<Choice> ContactSheetWorkspaceViewModel::focusedMenu() const
{
    const ComparedAsset focused = m_cells.cells().value(focusedRow()).asset;
    return focused.generated ? promptMenu(focused.prompt) : QList<Choice>();
}

bool ContactSheetWorkspaceViewModel::press(int key, int columns, bool held)
{
    const QHash<int, int> steps{{Qt::Key_Left, -1}, {Qt::Key_Right, 1}, {Qt::Key_Up, -columns}, {Qt::Key_Down, columns}};
    if (const int step = steps.value(key)) {
        // Cards of jobs are passed over.
        int row = focusedRow() < 0 ? (step > 0 ? 0 : count() - 1) : focusedRow() + step;
        while (row >= 0 && row < count() && m_cells.cells()[row].slot.assetID.isNull())
            row += step;
        if (row >= 0 && row < count())
            inspect(m_cells.cells()[row].slot.assetID);
        return true;
    }
    if (key != Qt::Key_Return && key != Qt::Key_Enter)
        return false;
    if (!held && focusedRow() >= 0)
        open(*m_shell.state.inspectedID());
    return true;
}
