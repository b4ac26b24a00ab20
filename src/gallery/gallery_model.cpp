/*
 * Offers the assets that pass the current filter as a list model, and turns each new query result
 * into row removals, moves and insertions, so that views needn't start afresh after an edit. A
 * workspace brings a new set of rows; a new filter brings a new query over them; edits, the
 * passing of time and catalog changes update the query in place. m_shown leads from a shown row to
 * the library's row and m_places leads back, so the two must agree whenever a change is complete.
 * Selection and focus are brought in line last, because they are looked up through m_places.
 */
#include "gallery/gallery_model.h"

#include "base/task.h"
#include "base/text.h"
#include "model/spend.h"
#include "providers/fal_catalog.h"
#include "store/clip_lookups.h"
#include "store/generation_lookups.h"
#include "store/lookups.h"
#include "store/sound_lookups.h"

#include <algorithm>

GalleryModel::GalleryModel(LibraryStore &store, WorkspaceState &state, const FalCatalog &catalog)
    : m_store(store)
    , m_state(state)
    , m_catalog(catalog)
{
    // The rows are built from the library that is opening and wait in m_openedRows until
    // workspaceChanged, so the model keeps working with the old ones until then.
    store.addReader([this](const Library &library) -> std::function<void()> {
        return [this, rows = std::make_shared<GalleryRows>(library.tables())] { m_openedRows = rows; };
    });
    connect(&store, &LibraryStore::workspaceChanged, this, [this] { open(std::move(m_openedRows)); });
    connect(&store, &LibraryStore::changed, this, &GalleryModel::follow);
    connect(&state, &WorkspaceState::filterChanged, this, &GalleryModel::ask);
    connect(&state, &WorkspaceState::selectionChanged, this, [this] {
        // The signal doesn't tell which items changed, so all rows are announced, but for the one
        // role only. With no rows there would be no valid first and last index.
        if (!m_shown.empty())
            Q_EMIT dataChanged(index(0), index(count() - 1), {Selected});
        updateFocus();
    });
    connect(&catalog, &FalCatalog::changed, this, [this] { refresh(); });
    m_minute.setInterval(60'000);
    connect(&m_minute, &QTimer::timeout, this, [this] { refresh(); });
    open(std::make_shared<GalleryRows>(store.tables()));
}

void GalleryModel::open(std::shared_ptr<GalleryRows> rows)
{
    // The query was made over the old rows, so it goes before they do. Emptying what is shown must
    // follow the exchange, as placesOf() takes its size from m_rows, and must not be left to
    // ask(): that may return without a result, and old indexes would then point into the new rows.
    m_query.reset();
    m_rows = std::move(rows);
    reset({});
    ask();
    prepare(m_rows);
    Q_EMIT rowsChanged();
    Q_EMIT activeAssetCountsChanged();
}

// Takes the pointer by value so that the rows live on in the coroutine while it waits, even if the
// model has moved on to others.
QCoro::Task<> GalleryModel::prepare(std::shared_ptr<GalleryRows> rows)
{
    co_await m_whileAlive(rows->preparation());
    // Another workspace was opened during the wait; its own call of prepare() sees to its rows.
    if (m_rows != rows)
        co_return;
    rows->finishPreparation();
    // A filter that had to wait for the preparation can be answered now. If a query for this
    // filter exists already, this does nothing.
    ask();
    Q_EMIT rowsChanged();
}

// A filter that the rows aren't ready for waits, and what was shown stays.
void GalleryModel::ask()
{
    const GalleryFilter &filter = m_state.filter();
    // When the new filter isn't possible yet, the old query stays in place and refresh() keeps it
    // up to date.
    if ((m_query && m_query->filter() == filter) || !GalleryQuery::isPossible(filter, *m_rows))
        return;
    m_query.emplace(filter, *m_rows, m_catalog);
    if (filter.followsTime())
        m_minute.start();
    else
        m_minute.stop();
    std::vector<int> shown = m_query->rows();
    // Two filters can show the same rows in the same order; views are then spared the reset and
    // keep their position.
    if (shown != m_shown)
        reset(std::move(shown));
}

void GalleryModel::follow(const Changes &changes)
{
    if (!(changes.tables() & (LibraryTable::assets | LibraryTable::generations | LibraryTable::projects)))
        return;
    // The rows take in the edit first, since the query reads them. What comes back are the indexes
    // of the rows touched.
    refresh(m_rows->follow(changes));
    // The tile of a clip tells of the generation of its sound.
    if (!changes.removed<Generation>().isEmpty() && count() > 0)
        Q_EMIT dataChanged(index(0), index(count() - 1), {Source, Cost, CostLabel});
    Q_EMIT rowsChanged();
    Q_EMIT activeAssetCountsChanged();
}

// Called without touched rows when only the time or the catalog has changed: items may then come
// or go though none was edited.
void GalleryModel::refresh(const std::vector<int> &touched)
{
    if (!m_query)
        return;
    m_query->update(touched);
    show(m_query->rows(), touched);
}

// Inverts a list of shown rows. With five library rows and {3, 0} shown, the result is {1, -1, -1,
// 0, -1}.
std::vector<int> GalleryModel::placesOf(const std::vector<int> &shown) const
{
    std::vector<int> places(m_rows->size(), -1);
    for (std::size_t row = 0; row < shown.size(); ++row)
        places[shown[row]] = int(row);
    return places;
}

void GalleryModel::reset(std::vector<int> shown)
{
    beginResetModel();
    m_shown = std::move(shown);
    // Must be done before endResetModel(), at which views begin to ask for rows again.
    m_places = placesOf(m_shown);
    endResetModel();
    finish();
}

// How many runs of rows have no place.
static int runsWithout(const std::vector<int> &places, const std::vector<int> &rows)
{
    // With places {-1, -1, 0, -1} and rows 0 to 3, rows 0 and 1 form one run and row 3 another,
    // which gives 2. Each run costs views one signal, however long it is.
    int runs = 0;
    bool inRun = false;
    for (int index : rows) {
        const bool without = places[index] < 0;
        runs += without && !inRun;
        inRun = without;
    }
    return runs;
}

// Until the end, m_places holds the old places and the local places the new ones. A row with only
// an old place leaves, one with only a new place comes, and one with both stays.
void GalleryModel::show(const std::vector<int> &shown, const std::vector<int> &touched)
{
    constexpr int manyChanges = 500;
    const std::vector<int> places = placesOf(shown);
    // Rows that the library has gained get the old place -1, which marks them as new and keeps the
    // lookups below within bounds.
    m_places.resize(places.size(), -1);

    std::vector<int> staying;
    // The staying rows in their old order. If their new places ascend as well, nothing has to
    // move.
    std::copy_if(m_shown.begin(), m_shown.end(), std::back_inserter(staying), [&](int index) { return places[index] >= 0; });
    const bool inOrder = std::is_sorted(staying.begin(), staying.end(), [&](int a, int b) { return places[a] < places[b]; });
    // Only what the edit touched may have another place among the others.
    std::vector<int> changed;
    std::copy_if(touched.begin(), touched.end(), std::back_inserter(changed),
        [&](int index) { return places[index] >= 0 && m_places[index] >= 0; });

    // Three runs leaving, two coming and four touched rows out of order make 9 changes. Exactly
    // 500 are still carried out one by one; 501 lead to a reset, which needs no dataChanged
    // because views then read everything again.
    const int changes = runsWithout(places, m_shown) + runsWithout(m_places, shown) + (inOrder ? 0 : int(changed.size()));
    if (changes > manyChanges)
        return reset(shown);
    // The order matters. Moving expects that only staying rows are left, and inserting expects
    // these in their final order, since it takes positions in the new list as positions in
    // m_shown.
    removeAllBut(places);
    if (!inOrder)
        move(changed, shown, places);
    insert(shown);
    // Not before this point, because move() and insert() tell new rows from staying ones by their
    // old places.
    m_places = places;
    if (!changed.empty()) {
        // Views look again only at those among them that they draw.
        const auto [first, last] =
            std::minmax_element(changed.begin(), changed.end(), [&](int a, int b) { return places[a] < places[b]; });
        Q_EMIT dataChanged(index(places[*first]), index(places[*last]));
    }
    // An edit that only changed values has hidden nothing and moved nothing, so selection and
    // focus stand.
    if (changes > 0)
        finish();
}

void GalleryModel::removeAllBut(const std::vector<int> &places)
{
    // Runs from the end so that a removal doesn't shift the rows still to be examined. If the
    // middle two of four rows leave, row 3 stays, then rows 1 and 2 go in one step, and the loop
    // goes on at row 0.
    for (int last = count() - 1; last >= 0; --last) {
        int first = last + 1;
        while (first > 0 && places[m_shown[first - 1]] < 0)
            --first;
        if (first > last)
            continue;
        beginRemoveRows({}, first, last);
        m_shown.erase(m_shown.begin() + first, m_shown.begin() + last + 1);
        endRemoveRows();
        last = first;
    }
}

void GalleryModel::insert(const std::vector<int> &shown)
{
    // Runs from the front, so everything before first is already final and first is the right
    // position in m_shown too. With {7, 9} shown and {7, 2, 5, 9} wanted, 2 and 5 go in together
    // as rows 1 and 2.
    for (int first = 0; first < int(shown.size()); ++first) {
        int end = first;
        while (end < int(shown.size()) && m_places[shown[end]] < 0)
            ++end;
        if (end == first)
            continue;
        beginInsertRows({}, first, end - 1);
        m_shown.insert(m_shown.begin() + first, shown.begin() + first, shown.begin() + end);
        endInsertRows();
        // The row at end is known to stay, so the loop's own step may pass over it.
        first = end;
    }
}

// Puts each row before the one that follows it in the end, from the last to the first.
void GalleryModel::move(std::vector<int> rows, const std::vector<int> &shown, const std::vector<int> &places)
{
    std::sort(rows.begin(), rows.end(), [&](int a, int b) { return places[a] > places[b]; });
    for (int index : rows) {
        // Rows that are yet to be inserted aren't in m_shown and can't serve as a neighbour, so
        // they are skipped. If no staying row follows, the row goes to the end.
        const auto next =
            std::find_if(shown.begin() + places[index] + 1, shown.end(), [&](int other) { return m_places[other] >= 0; });
        const auto from = std::find(m_shown.begin(), m_shown.end(), index);
        const auto to = next == shown.end() ? m_shown.end() : std::find(m_shown.begin(), m_shown.end(), *next);
        // It stands in the right place already, and beginMoveRows() refuses a move of a row to
        // just behind itself.
        if (from + 1 == to)
            continue;
        const int row = int(from - m_shown.begin());
        // Qt counts the destination as rows stand before the move. Moving the first of {4, 1, 6}
        // to the end is therefore a move to 3, not 2, and gives {1, 6, 4}.
        beginMoveRows({}, row, row, {}, int(to - m_shown.begin()));
        if (from < to)
            std::rotate(from, from + 1, to);
        else
            std::rotate(to, from, from + 1);
        endMoveRows();
    }
}

// Needs m_places to be up to date, since rowOf() decides what is still shown.
void GalleryModel::finish()
{
    Q_EMIT shownChanged();
    // What a filter or an edit hides isn't selected any more. Other views show what they show, and leave the selection alone.
    if (m_state.mode().isGallery()) {
        QSet<QUuid> selection = m_state.selection();
        selection.removeIf([this](const QUuid &id) { return rowOf(id) < 0; });
        m_state.select(selection, m_state.inspectedID());
    }
    updateFocus();
}

void GalleryModel::updateFocus()
{
    const int row = m_state.inspectedID() ? rowOf(*m_state.inspectedID()) : -1;
    // The new row is stored before the signal, and repeated calls with the same result stay
    // silent.
    if (std::exchange(m_focusedRow, row) != row)
        Q_EMIT focusedRowChanged();
}

int GalleryModel::rowOf(const QUuid &id) const
{
    const int index = m_rows->find(id);
    return index < 0 ? -1 : m_places[index];
}

QList<QUuid> GalleryModel::ids() const
{
    QList<QUuid> ids;
    ids.reserve(count());
    for (int index : m_shown)
        ids.append((*m_rows)[index].id);
    return ids;
}

// The title of a part comes first, then the prompt of the item's first generation, then its shot,
// and the file name when none of these exists.
QString GalleryModel::nameOf(const Asset &asset) const
{
    if (const QString part = partTitle(m_store.tables(), asset); !part.isEmpty())
        return part;
    if (const auto generation = m_store.tables().generationIndex.copyOfFirst(asset.id)) {
        if (!generation->prompt.isEmpty())
            return generation->prompt;
        if (const auto shot = detailsOf(m_store, &*generation).shot)
            return u"Shot Set · "_s + *shot;
    }
    return asset.filename();
}

static bool isMounted(const AssetRow &row)
{
    // A size that isn't known counts as square. 1920 by 1080 gives 1.78 and is mounted, 1200 by
    // 800 gives 1.5 and isn't, and 832 by 1216 gives 0.68 and is.
    const double ratio = row.width > 0 && row.height > 0 ? double(row.width) / row.height : 1;
    return ratio < 0.95 || ratio > 1.6;
}

static QString lengthOf(const Asset &asset)
{
    if (asset.type() == MediaType::image)
        return {};
    // A duration of 7.6 becomes "8s"; without a duration the media type stands in.
    return asset.duration ? QString::number(std::nearbyint(*asset.duration), 'f', 0) + u's' : asset.mediaType;
}

// Drafts, and texts that are no known status, give an empty string, by which marksOf() also knows
// to leave the status out.
static QString statusOf(const Asset &asset)
{
    const auto status = fromRawText<AssetStatus>(asset.statusRaw);
    return status && *status != AssetStatus::draft ? asset.statusRaw.toUpper() : QString();
}

static QString marksOf(const Asset &asset)
{
    QStringList marks{nounOf(asset.type())};
    if (asset.duration)
        marks.append(counted(qRound(*asset.duration), u"second"_s));
    if (asset.favorite)
        marks.append(u"favorite"_s);
    if (asset.rating.value_or(0) > 0)
        marks.append(counted(*asset.rating, u"star"_s));
    if (!statusOf(asset).isEmpty())
        marks.append(asset.statusRaw);
    return marks.join(u", "_s);
}

static QString costOf(const Generation *generation, bool ownKeyAllowed)
{
    // Without an estimate nothing is shown, even if the generation has credits.
    if (!generation || !generation->estimatedCost)
        return {};
    return Spend::cost(generation->estimatedCost, generation->credits, ownKeyAllowed);
}

void GalleryModel::setOwnKeyAllowed(bool allowed)
{
    if (std::exchange(m_ownKeyAllowed, allowed) != allowed && count() > 0)
        Q_EMIT dataChanged(index(0), index(count() - 1), {Cost, CostLabel});
}

QVariant GalleryModel::data(const QModelIndex &index, int role) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const AssetRow &row = at(index.row());
    const Tables &tables = m_store.tables();
    const auto asset = tables.assets.copy(row.id); // who scrolls through all of them needs no more memory
    // An asset can be gone from the tables while its row is still shown, until the model has
    // followed the edit.
    if (!asset)
        return {};
    switch (role) {
    case AssetID:
        return row.id;
    case Selected:
        return m_state.selection().contains(row.id);
    case Title:
    case Qt::DisplayRole:
        // Cutting comes first, so only 200 characters have to be tidied; the result can be shorter
        // than that.
        return nameOf(*asset).left(200).simplified(); // a prompt may be long and have many lines
    case MediaType:
        return asset->mediaType;
    case Thumbnail:
        return thumbnailURL(m_store.requireLibrary(), *asset);
    case Mounted:
        return isMounted(row);
    case Length:
        return lengthOf(*asset);
    case Favorite:
        return row.favorite;
    case Rating:
        return row.rating;
    case Status:
        return statusOf(*asset);
    case Marks:
        return marksOf(*asset);
    case Source:
    case Cost:
    case CostLabel: {
        // A clip's sound takes precedence over its own generation for all three roles. Only here
        // do Cost and CostLabel differ.
        if (const auto sound = soundMaking(tables, *asset, m_catalog, m_ownKeyAllowed))
            return role == Source ? sound->model : role == Cost ? sound->cost : u"Its sound cost "_s + sound->cost;
        const auto found = tables.generationIndex.copyOfFirst(row.id);
        // Points into found, which therefore has to live until the return. Null stands for an item
        // without a generation.
        const Generation *generation = found ? &*found : nullptr;
        return role == Source ? sourceOf(*asset, generation, m_catalog) : costOf(generation, m_ownKeyAllowed);
    }
    }
    return {};
}

QHash<int, QByteArray> GalleryModel::roleNames() const
{
    // Delegates reach roles by these names, so a new role needs an entry here as well as in the
    // enum.
    return {{AssetID, "assetID"}, {Selected, "selected"}, {Title, "title"}, {MediaType, "mediaType"}, {Thumbnail, "thumbnail"},
        {Mounted, "mounted"}, {Length, "length"}, {Favorite, "favorite"}, {Rating, "rating"}, {Status, "status"},
        {Source, "source"}, {Cost, "cost"}, {CostLabel, "costLabel"}, {Marks, "marks"}};
}
