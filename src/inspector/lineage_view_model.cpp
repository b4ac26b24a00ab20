/*
 * Shows the family of the item that the workspace has opened in lineage mode. A change of mode,
 * workspace or relevant tables lays out the places anew, and the rows then look up names, prompts
 * and thumbnails when they are asked for data. The selection lives in the workspace state, so
 * inspecting a row changes it there and comes back as a signal.
 */
#include "inspector/lineage_view_model.h"

#include "providers/fal_catalog.h"
#include "store/generation_lookups.h"
#include "store/lookups.h"
#include "store/workspace_state.h"

#include <algorithm>

QVariant LineageItems::data(const QModelIndex &index, int) const
{
    // The role is ignored: a row has one value, the whole item.
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const LineagePlace &place = values()[index.row()];
    const Library &library = m_shell.store.requireLibrary();
    const Tables &tables = library.tables();
    // Without a record only the ID and depth are filled in, and `there` stays false.
    LineageItem item{.id = place.id, .depth = place.depth};
    if (const Asset *asset = tables.assets.record(place.id)) {
        const Generation *generation = tables.generationIndex.first(place.id);
        item.there = true;
        item.trashed = isTrashed(asset);
        item.name = asset->filename();
        item.detail =
            (place.relationship.isEmpty() ? u"Original"_s : relation(place.relationship, detailsOf(m_shell.store, generation)))
            + u" · "_s + sourceOf(*asset, generation, m_shell.catalog);
        // Cut before the white space is simplified, so a very long prompt costs little; the result
        // may be shorter than 500 characters.
        item.prompt = generation ? generation->prompt.left(500).simplified() : QString();
        item.thumbnail = thumbnailURL(library, *asset);
        item.type = rawText(asset->type());
    }
    return QVariant::fromValue(item);
}

void LineageItems::refresh()
{
    // Places hold no names or thumbnails, so they can be equal while the rows' contents differ. An
    // empty list has no first and last row to tell of.
    if (rowCount() > 0)
        Q_EMIT dataChanged(index(0), index(rowCount() - 1));
}

LineageViewModel::LineageViewModel(const Shell &shell)
    : m_shell(shell)
{
    connect(&shell.state, &WorkspaceState::modeChanged, this, &LineageViewModel::update);
    connect(&shell.state, &WorkspaceState::selectionChanged, this, &LineageViewModel::inspectedChanged);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &LineageViewModel::update);
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        // Generations count as well, since the detail and the prompt of a row come from them.
        // While no family is listed, these changes are passed over.
        if (isThere() && changes.tables() & (LibraryTable::assets | LibraryTable::relationships | LibraryTable::generations))
            update();
    });
}

void LineageViewModel::update()
{
    const WorkspaceMode &mode = m_shell.state.mode();
    const bool shown = mode.kind == WorkspaceMode::lineage;
    // Stores the new ID and keeps the old one, so that openedChanged() can be emitted later, when
    // the items are in place, and only if the ID differs.
    const QUuid before = std::exchange(m_opened, shown ? mode.id : QUuid());
    const Tables &tables = m_shell.store.tables();
    // lineage() gives at least the asked item itself, even if there is no record of it. Without
    // this test isThere() would be true for a deleted item.
    m_items.set(shown && tables.assets.record(m_opened) ? lineage(tables, m_opened) : QList<LineagePlace>());
    m_items.refresh();
    Q_EMIT changed();
    if (m_opened != before)
        Q_EMIT openedChanged();
    // Emitted each time because inspected() falls back to the opened item when nothing is
    // selected.
    Q_EMIT inspectedChanged();
}

int LineageViewModel::openedRow() const
{
    const QList<LineagePlace> &places = m_items.values();
    // An item stands in the list once, so the first match is the only one.
    const auto opened = std::ranges::find(places, m_opened, &LineagePlace::id);
    return opened == places.end() ? -1 : int(opened - places.begin());
}

QUuid LineageViewModel::inspected() const
{
    return m_shell.state.inspectedID().value_or(m_opened);
}

QString LineageViewModel::backTitle() const
{
    return u"Back to "_s + m_shell.state.lineageReturnMode().title();
}

void LineageViewModel::inspect(const QUuid &id)
{
    m_shell.state.select({id}, id);
}

void LineageViewModel::open(const QUuid &id)
{
    QList<QUuid> sequence;
    for (const LineagePlace &place : m_items.values()) {
        // Deleted items keep their row but can't be opened, so stepping passes over them. The
        // others follow in the order of the rows.
        if (m_shell.store.tables().assets.record(place.id))
            sequence.append(place.id);
    }
    m_shell.state.openAsset(id, sequence);
}

void LineageViewModel::back()
{
    m_shell.state.setMode(m_shell.state.lineageReturnMode());
}
