#include "inspector/inspected.h"

#include "shell/item_actions.h"
#include "shell/pages.h"
#include "store/generation_lookups.h"
#include "store/workspace_state.h"

Inspected::Inspected(const Shell &shell, const BillingState &billing, GalleryCells &cells)
    : m_shell(shell)
    , m_billing(billing)
    , m_cells(cells)
{
    connect(&shell.state, &WorkspaceState::selectionChanged, this, &Inspected::update);
    connect(&shell.state, &WorkspaceState::modeChanged, this, &Inspected::update);
    connect(&cells, &GalleryCells::focusedCardChanged, this, &Inspected::update);
    connect(&cells, &GalleryCells::layoutChanged, this, &Inspected::update); // that card may have come or gone
    connect(&shell.itemActions.panels(), &ActionPanels::changed, this, &Inspected::update, Qt::QueuedConnection);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] { setVisible(true); });
    connect(&shell.itemActions, &ItemActions::inspectorAsked, this, [this] { setVisible(true); });
    connect(&billing, &BillingState::changed, this, &Inspected::changed);
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        // The progress of a job tells nothing new of an item.
        if (changes.tables() == LibraryTable::jobs && (m_jobID.isNull() || job()))
            return;
        m_details.reset();
        update();
        Q_EMIT changed();
    });
}

bool Inspected::isVisible() const
{
    return m_wanted && m_shell.pages.shown().inspector;
}

void Inspected::setVisible(bool visible)
{
    m_wanted = visible;
    update();
    Q_EMIT visibleChanged();
}

void Inspected::setTyping(bool typing)
{
    if (std::exchange(m_typing, typing) != typing)
        update();
}

bool Inspected::isHeld() const
{
    const bool isUsed = m_typing || m_shell.itemActions.panels().action() >= 0;
    return isUsed && m_shell.state.hasArrived() && isVisible() && asset();
}

void Inspected::update()
{
    if (isHeld())
        return;
    const Tables &tables = m_shell.store.tables();
    const WorkspaceMode &mode = m_shell.state.mode();
    QUuid jobID;
    if (mode.kind == WorkspaceMode::generation)
        jobID = mode.id;
    else if (const auto slot = mode.isGallery() ? m_cells.focusedJobSlot() : std::nullopt)
        jobID = slot->jobID;
    if (!tables.jobs.record(jobID))
        jobID = {};

    QUuid assetID;
    int selected = 0;
    for (const QUuid &id : m_shell.state.selection()) {
        if (tables.assets.record(id)) {
            assetID = id;
            ++selected;
        }
    }
    if (!jobID.isNull())
        selected = 0;
    if (selected != 1)
        assetID = {};
    if (!isVisible()) {
        jobID = {};
        assetID = {};
    }
    const bool counted = std::exchange(m_selected, selected) != selected;
    if (jobID == m_jobID && assetID == m_assetID) {
        if (counted)
            Q_EMIT changed();
        return;
    }
    if (assetID != m_assetID && !m_assetID.isNull())
        Q_EMIT leaving();
    m_jobID = jobID;
    m_assetID = assetID;
    m_details.reset();
    Q_EMIT switched();
    Q_EMIT changed();
}

const GenerationJob *Inspected::job() const
{
    return m_shell.store.tables().jobs.record(m_jobID);
}

const Asset *Inspected::asset() const
{
    return m_shell.store.tables().assets.record(m_assetID);
}

const Generation *Inspected::generation() const
{
    return m_shell.store.tables().generationIndex.first(m_assetID);
}

const GenerationDetails &Inspected::details() const
{
    if (!m_details)
        m_details = detailsOf(m_shell.store, generation());
    return *m_details;
}
