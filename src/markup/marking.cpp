#include "markup/marking.h"

#include "jobs/jobs.h"
#include "markup/marked_edits.h"
#include "store/workspace_state.h"

QList<QRectF> areasOf(const QList<MarkupBox> &boxes)
{
    QList<QRectF> areas;
    for (const MarkupBox &box : boxes)
        areas.append({box.x, box.y, box.width, box.height});
    return areas;
}

Marking::Marking(const Shell &shell, Jobs &jobs)
    : m_shell(shell)
{
    addMarkedEdits(jobs.steps());
}

void Marking::setBoxes(const QUuid &itemID, const QList<MarkupBox> &boxes)
{
    if (this->boxes(itemID) == boxes)
        return;
    m_itemID = itemID;
    m_boxes = boxes;
    Q_EMIT changed();
}

void Marking::begin(const QUuid &itemID)
{
    m_markedItem = itemID;
    m_shell.state.openAsset(itemID, {});
    Q_EMIT changed();
}

void Marking::finish()
{
    const std::optional<QUuid> itemID = m_markedItem;
    stop();
    if (itemID)
        Q_EMIT finished(*itemID);
}

void Marking::stop()
{
    if (std::exchange(m_markedItem, std::nullopt))
        Q_EMIT changed();
}
