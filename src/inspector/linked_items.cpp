/*
 * Turns links into what their rows show. The model holds only IDs and labels, and data() looks up
 * the asset each time, so a renamed or trashed item shows correctly once the rows are told to read
 * again.
 */
#include "inspector/linked_items.h"

#include "store/library_store.h"
#include "store/lookups.h"

LinkedItem::LinkedItem(const Library &library, const Asset &asset, const QString &label)
    : asset(asset.id)
    , label(label)
    , name(asset.filename() + (isTrashed(&asset) ? u" (Trash)"_s : QString()))
    , thumbnail(thumbnailURL(library, asset))
    , type(rawText(asset.type()))
{
}

void LinkedItems::show(const QList<Link> &links)
{
    set(links);
    if (!links.isEmpty())
        Q_EMIT dataChanged(index(0), index(rowCount() - 1)); // the items themselves may have changed
}

QVariant LinkedItems::data(const QModelIndex &index, int) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const Link &link = values()[index.row()];
    LinkedItem item;
    // The label goes through the virtual label(), so a subclass can word it from the records.
    // Without a record the asset ID stays null and only the link's text for that case is shown.
    if (const Asset *asset = m_store.tables().assets.record(link.asset))
        item = LinkedItem(m_store.requireLibrary(), *asset, label(link));
    else
        item.label = link.gone;
    return QVariant::fromValue(item);
}
