/*
 * Shows the rows of a model with a pool of items that move to other rows as the view scrolls.
 * Changes of the model or layout go through change(), which computes the tops of the lines anew
 * and brings the anchor row back to its place; scrolling goes through scrolled(), which picks a
 * new anchor. Both ask for a polish, and updatePolish() then matches items to the rows in sight,
 * using the tops in m_tops. No tile is made before view, model, delegate and a cell size are set.
 */
#include "ui/tile_grid.h"

#include <QElapsedTimer>
#include <QQmlContext>
#include <QQuickWindow>
#include <QScopedValueRollback>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <ranges>

TileGrid::TileGrid(QQuickItem *parent)
    : QQuickItem(parent)
{
    connect(this, &TileGrid::layoutChanged, this, &TileGrid::change);
    connect(this, &TileGrid::focusedRowChanged, this, &TileGrid::polish);
}

void TileGrid::setView(QQuickItem *view)
{
    m_view = view;
    // The view is held as a plain QQuickItem, which has no contentY in C++, so signals and
    // properties of the Flickable are reached by name.
    connect(view, SIGNAL(contentYChanged()), this, SLOT(scrolled()));
    connect(view, SIGNAL(heightChanged()), this, SLOT(scrolled()));
}

void TileGrid::setModel(QAbstractItemModel *model)
{
    m_model = model;
    m_otherRoleNumber = -1;
    // Slots run in the order of their connection: the heights must be shifted before change() lays
    // out with them. Two rows inserted at 3 put two zeros there, and the old row 3 finds its
    // height at 5.
    connect(model, &QAbstractItemModel::modelReset, this, [this] { m_heights.clear(); });
    connect(model, &QAbstractItemModel::rowsInserted, this, [this](const QModelIndex &, int first, int last) {
        if (std::size_t(first) <= m_heights.size())
            m_heights.insert(m_heights.begin() + first, last - first + 1, 0);
    });
    connect(model, &QAbstractItemModel::rowsRemoved, this, [this](const QModelIndex &, int first, int last) {
        if (std::size_t(last) < m_heights.size())
            m_heights.erase(m_heights.begin() + first, m_heights.begin() + last + 1);
    });
    connect(model, &QAbstractItemModel::modelReset, this, &TileGrid::change);
    connect(model, &QAbstractItemModel::rowsInserted, this, &TileGrid::change);
    connect(model, &QAbstractItemModel::rowsRemoved, this, &TileGrid::change);
    connect(model, &QAbstractItemModel::layoutChanged, this, &TileGrid::change);
    connect(model, &QAbstractItemModel::rowsMoved, this, &TileGrid::change);
    connect(model, &QAbstractItemModel::dataChanged, this,
        [this](const QModelIndex &first, const QModelIndex &last, const QList<int> &roles) {
            for (const Tile &tile : m_tiles) {
                if (tile.index.isValid() && tile.index.row() >= first.row() && tile.index.row() <= last.row())
                    write(tile, roles);
            }
        });
    change();
}

QRectF TileGrid::place(int row) const
{
    const std::size_t line = row / m_columns;
    if (row < 0 || line + 1 >= m_tops.size())
        return {};
    return {row % m_columns * m_cell.width(), m_tops[line], m_cell.width(), m_tops[line + 1] - m_tops[line]};
}

// Of a place above or below all lines, the nearest.
int TileGrid::lineAt(qreal y) const
{
    if (m_tops.size() < 2)
        return 0;
    const auto below = std::upper_bound(m_tops.begin() + 1, m_tops.end() - 1, y);
    return int(below - m_tops.begin()) - 1;
}

void TileGrid::layOut()
{
    const int rows = m_model ? m_model->rowCount() : 0;
    if (std::exchange(m_count, rows) != rows)
        Q_EMIT countChanged();
    // Rounded up, plus one for the end: 10 rows in 3 columns make 4 lines and 5 tops. No rows
    // leave a single 0.
    m_tops.assign((rows + m_columns - 1) / m_columns + 1, 0);
    qreal expected = m_cell.height();
    if (m_ownHeights) {
        m_heights.resize(rows);
        const auto seen = std::ranges::count_if(m_heights, [](qreal height) { return height > 0; });
        // Unseen rows get the mean of the seen ones: heights 40, 0, 60 give tops 0, 40, 90, 150.
        if (seen > 0)
            expected = std::round(std::accumulate(m_heights.begin(), m_heights.end(), 0.) / qreal(seen));
    }
    for (std::size_t line = 0; line + 1 < m_tops.size(); ++line)
        m_tops[line + 1] = m_tops[line] + (m_ownHeights && m_heights[line] > 0 ? m_heights[line] : expected);
    setImplicitHeight(m_tops.back());
}

// Returns whether a tile has another height than was known.
bool TileGrid::measure()
{
    // The loop doesn't stop at the first difference, as each height is also stored here for the
    // next layout.
    bool differs = false;
    for (const Tile &tile : m_tiles) {
        if (tile.index.isValid() && std::exchange(m_heights[tile.index.row()], tile.item->height()) != tile.item->height())
            differs = true;
    }
    return differs;
}

void TileGrid::scrolled()
{
    // The anchor is chosen anew only by scrolling, or rows that come one by one would push it out of sight.
    if (!m_changing)
        remember();
    polish();
}

void TileGrid::change()
{
    // The new height or contentY can call scrolled() in the midst of this, which must not replace
    // the anchor yet.
    const QScopedValueRollback changing(m_changing, true);
    layOut();
    if (m_anchor.isValid())
        keepInSight();
    else
        remember();
    polish();
}

void TileGrid::keepInSight()
{
    const qreal lowest = std::max(m_view->property("contentHeight").toReal() - m_view->height(), 0.);
    const QRectF anchor = place(m_anchor.row());
    // The offset is cut to the anchor's present height, so that its line stays at the view's top
    // even if it shrank: an offset of 30 in a line now 20 high becomes 19.
    const qreal top = std::clamp(std::round(y() + anchor.top() + std::min(m_anchorOffset, anchor.height() - 1)), 0., lowest);
    if (top != m_view->property("contentY").toReal()) // or a view in motion would stop
        m_view->setProperty("contentY", top);
}

void TileGrid::remember()
{
    m_anchor = QModelIndex();
    // At the top, new rows are what the user waits for.
    if (!m_view || !m_model || m_cell.isEmpty() || m_view->property("contentY").toReal() <= 0)
        return;
    // contentY counts from the top of the view's contents, m_tops from the top of the grid.
    const qreal top = m_view->property("contentY").toReal() - y();
    const int line = lineAt(top);
    m_anchor = m_model->index(line * m_columns, 0);
    m_anchorOffset = top - m_tops[line];
}

void TileGrid::updatePolish()
{
    if (!m_view || !m_model || !m_delegate || m_cell.isEmpty())
        return;
    // This comes before contentY is read, since change() may move the view.
    if (m_ownHeights && measure())
        change();

    // One more line on each side: its pictures are there before it is seen.
    const qreal top = m_view->property("contentY").toReal() - y();
    const int first = std::max(lineAt(top) - 1, 0) * m_columns;
    const int end = std::min((lineAt(top + m_view->height()) + 2) * m_columns, m_model->rowCount());
    std::vector<bool> shown(std::max(end - first, 0));
    m_tiles.reserve(m_tiles.size() + shown.size()); // `free` points into it
    // One list for each delegate, as an item can only be used again for rows of its own kind.
    // Spare tiles count as row -1 and so land here too.
    std::vector<Tile *> free[2];
    for (Tile &tile : m_tiles) {
        const int row = tile.index.isValid() ? tile.index.row() : -1;
        if (row < first || row >= end) {
            free[tile.other].push_back(&tile);
            tile.item->setFocus(false);
        } else {
            shown[row - first] = true;
            tile.item->setPosition(place(row).topLeft());
        }
    }

    constexpr int mostMilliseconds = 10; // for new tiles: the others come with the next frame
    QElapsedTimer time;
    time.start();
    if (m_otherDelegate && m_otherRoleNumber < 0)
        m_otherRoleNumber = m_model->roleNames().key(m_otherRole.toLatin1());
    for (int row = first; row < end; ++row) {
        if (shown[row - first])
            continue;
        const QModelIndex index = m_model->index(row, 0);
        const bool other = m_otherDelegate && index.data(m_otherRoleNumber).toBool();
        if (!free[other].empty()) {
            Tile &tile = *free[other].back();
            free[other].pop_back();
            tile.index = index;
            // What the tile asks for, such as its picture, is on its way while the next one gets its values. Where heights
            // change, all tiles are measured at once.
            if (!m_ownHeights)
                polish();
            write(tile);
            tile.item->setPosition(place(row).topLeft());
            tile.item->setVisible(true);
            // One tile is refilled in each pass, and the polish asked for above goes on with the
            // next. Leftover tiles are hidden and the stacking order is set only in a pass that
            // gets through the loop.
            if (!m_ownHeights)
                return;
        } else if (time.elapsed() < mostMilliseconds) {
            m_tiles.push_back(make(index, other));
        } else {
            // Queued, because a direct polish() would be served in the same round and the frame
            // would still wait.
            QMetaObject::invokeMethod(this, &TileGrid::polish, Qt::QueuedConnection);
            break;
        }
    }
    for (Tile *tile : free | std::views::join) {
        tile->index = QModelIndex();
        tile->item->setVisible(false);
    }
    // Sorting moves the tiles within the vector, so this must come after the last use of the
    // pointers in `free`.
    followRows();
}

// A screen reader goes through the tiles in the order in which they are stacked, and reads the one that gets the focus.
void TileGrid::followRows()
{
    std::ranges::sort(m_tiles, {}, [](const Tile &tile) { return tile.index.row(); });
    const QQuickItem *before = nullptr;
    for (const Tile &tile : m_tiles) {
        if (!tile.index.isValid())
            continue;
        if (before)
            tile.item->stackAfter(before);
        before = tile.item;
        tile.item->setFocus(tile.index.row() == m_focusedRow);
    }
}

TileGrid::Tile TileGrid::make(const QModelIndex &index, bool other)
{
    QQmlComponent &delegate = other ? *m_otherDelegate : *m_delegate;
    // Creation is split so that the parent, position and role values are set before
    // completeCreate() finishes the item; required properties get their values this way.
    auto *item = qobject_cast<QQuickItem *>(delegate.beginCreate(delegate.creationContext()));
    if (!item)
        qFatal("%s", qPrintable(delegate.errorString()));
    item->setParent(this);
    item->setParentItem(this);
    item->setPosition(place(index.row()).topLeft());
    if (m_ownHeights)
        connect(item, &QQuickItem::heightChanged, this, &TileGrid::polish);

    QVariantMap values;
    const QHash<int, QByteArray> names = m_model->roleNames();
    for (auto name = names.begin(); name != names.end(); ++name) {
        if (const int property = item->metaObject()->indexOfProperty(name.value().constData()); property >= 0) {
            // An index found here holds for the other items of the same delegate, so write() needs
            // no search by name.
            m_properties[other].insert(name.key(), property);
            values.insert(QString::fromLatin1(name.value()), index.data(name.key()));
        }
    }
    delegate.setInitialProperties(item, values);
    delegate.completeCreate();
    return {item, index, other};
}

void TileGrid::write(const Tile &tile, const QList<int> &roles)
{
    const QHash<int, int> &properties = m_properties[tile.other];
    // An empty list, as dataChanged sends when anything may have changed, means the roles that
    // make() found properties for; a named role without a property is skipped.
    for (int role : roles.isEmpty() ? properties.keys() : roles) {
        if (const int property = properties.value(role, -1); property >= 0)
            tile.item->metaObject()->property(property).write(tile.item, m_model->data(tile.index, role));
    }
}
