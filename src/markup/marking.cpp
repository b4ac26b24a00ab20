/*
 * Ties the marked areas to one item, and follows the user into and out of marking it. begin()
 * takes up the item's boxes and opens its picture; when the workspace's mode leaves that picture,
 * follow() ends the marking, through finish() or stop(). m_itemID says whose the boxes are, while
 * m_markedItem is set only during marking, so the boxes outlast it.
 */
#include "markup/marking.h"

#include "gallery/gallery_model.h"
#include "jobs/jobs.h"
#include "markup/marked_edits.h"
#include "shell/pages.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

Marking::Marking(const Shell &shell, Jobs &jobs, const GalleryModel &items)
    : m_shell(shell)
    , m_items(items)
{
    addMarkedEdits(jobs.steps());
    connect(&m_areas, &MarkedBoxes::changed, this, &Marking::changed);
    connect(&shell.state, &WorkspaceState::modeChanged, this, &Marking::follow);
}

// Whoever leaves the picture, but stays with the item, goes back to its edit, too.
void Marking::follow()
{
    const WorkspaceState &state = m_shell.state;
    if (!m_markedItem || state.mode() == WorkspaceMode{.kind = WorkspaceMode::asset, .id = *m_markedItem})
        return;
    const bool stays = state.inspectedID() == m_markedItem && m_shell.pages.shown().inspector;
    if (stays && isLive(m_shell.store.tables().assets.record(*m_markedItem)))
        finish();
    else
        stop();
}

void Marking::setBoxes(const QUuid &itemID, const QList<MarkupBox> &boxes)
{
    if (itemID != m_itemID) {
        m_areas.clear();
        m_itemID = itemID;
    }
    m_areas.setBoxes(boxes);
}

void Marking::begin(const QUuid &itemID)
{
    const Asset *item = m_shell.store.tables().assets.record(itemID);
    if (!item || item->type() != MediaType::image)
        return;
    // For another item boxes() is empty, so this clears the areas; for the same one it keeps them.
    setBoxes(itemID, boxes(itemID));
    m_shell.state.openAsset(itemID, m_items.ids());
    // Set after openAsset(), so that a follow() in between can end the marking of an earlier item,
    // but not this one.
    m_markedItem = itemID;
    Q_EMIT changed();
}

void Marking::finish()
{
    // Copied, because stop() empties m_markedItem before the signal needs it.
    const std::optional<QUuid> itemID = m_markedItem;
    stop();
    if (itemID)
        Q_EMIT finished(*itemID);
}

void Marking::stop()
{
    if (!std::exchange(m_markedItem, std::nullopt))
        return;
    m_areas.giveUp();
    Q_EMIT changed();
}

void Marking::turnTo(const QUuid &itemID)
{
    if (itemID != m_itemID && m_markedItem != m_itemID)
        m_areas.clear();
}
