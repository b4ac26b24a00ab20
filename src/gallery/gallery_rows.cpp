#include "gallery/gallery_rows.h"

#include "base/task.h"
#include "base/text.h"

#include <algorithm>
#include <numeric>

QString AssetRow::name() const
{
    return generation && !generation->prompt.isEmpty() ? generation->prompt : asset->filename();
}

int NumberedTexts::number(const QString &text)
{
    const auto known = m_numbers.constFind(text);
    return known != m_numbers.cend() ? *known : *m_numbers.insert(text, int(m_numbers.size()) + 1);
}

namespace {

// Copies for the worker, which may not look into records.
struct ItemTexts {
    explicit ItemTexts(const AssetRow &row)
        : path(row.asset->localFilePath)
        , originalFilename(row.asset->originalFilename)
        , notes(row.asset->notes.value_or(QString()))
        , prompt(row.generation ? row.generation->prompt : QString())
    {
    }

    QString filename() const { return path.section(u'/', -1); }
    QString name() const { return prompt.isEmpty() ? filename() : prompt; }
    void addTo(GalleryTexts &searched, int row) const
    {
        const QByteArray name = folded(filename()).toUtf8();
        const QString others = QStringList{originalFilename, notes, prompt}.join(u'\n');
        searched.set(row, name + '\n' + folded(others).toUtf8(), name.size());
    }

    QString path;
    QString originalFilename;
    QString notes;
    QString prompt;
};

} // namespace

static void prepare(const std::vector<ItemTexts> &rows, GalleryTexts &searched, std::vector<int> &byName)
{
    std::vector<std::pair<QCollatorSortKey, int>> keys;
    keys.reserve(rows.size());
    for (const ItemTexts &texts : rows) {
        const int index = int(keys.size());
        texts.addTo(searched, index);
        keys.emplace_back(naturalSortKey(texts.name()), index);
    }
    std::sort(keys.begin(), keys.end(), [](const auto &a, const auto &b) {
        const int order = a.first.compare(b.first);
        return order != 0 ? order < 0 : a.second < b.second;
    });
    byName.reserve(keys.size());
    std::transform(keys.begin(), keys.end(), std::back_inserter(byName), [](const auto &key) { return key.second; });
}

GalleryRows::GalleryRows(const Tables &tables)
    : m_tables(tables)
{
    const Rows<Asset> &assets = tables.assets.rows();
    m_rows.reserve(assets.size());
    m_indexes.reserve(assets.size());
    std::vector<ItemTexts> texts;
    texts.reserve(assets.size());
    for (const Asset *asset : assets) {
        m_indexes.insert(asset->id, int(m_rows.size()));
        const AssetRow &row = m_rows.emplace_back(rowOf(*asset));
        count(row, 1);
        texts.emplace_back(row);
    }
    m_newestFirst.resize(m_rows.size());
    std::iota(m_newestFirst.begin(), m_newestFirst.end(), 0);
    m_preparation =
        onWorker([texts = std::move(texts), prepared = m_prepared] { prepare(texts, prepared->texts, prepared->byName); });
}

AssetRow GalleryRows::rowOf(const Asset &asset)
{
    const Generation *generation = m_tables.generationIndex.first(asset.id);
    AssetRow row{
        .asset = &asset,
        .generation = generation,
        .id = asset.id,
        .projectID = asset.projectID,
        .createdAt = asset.createdAt,
        .number = RecordTable<Asset>::rowOf(&asset)->number,
        .recentDate = asset.importedAt.value_or(asset.createdAt),
        .width = int(asset.width),
        .height = int(asset.height),
        .rating = int(asset.rating.value_or(0)),
        .mediaType = m_names.number(asset.mediaType),
        .status = m_names.number(asset.statusRaw),
        .trashed = isTrashed(&asset),
        .favorite = asset.favorite,
    };
    if (generation) {
        row.provider = m_names.number(generation->provider);
        row.model = m_models.number(generation->model);
        row.credits = generation->credits;
        if (!row.credits && generation->estimatedCost)
            row.credits = *generation->estimatedCost * 100;
    }
    return row;
}

void GalleryRows::count(const AssetRow &row, int change)
{
    if (row.projectID && !row.trashed)
        m_activeCounts[*row.projectID] += change;
}

// Whether the item may belong to another place in an order now, or be found by other texts.
static bool isRenamed(const RowChange &change)
{
    static const QList<int> ofAsset{columnOf(&Asset::createdAt), columnOf(&Asset::localFilePath),
        columnOf(&Asset::originalFilename), columnOf(&Asset::notes)};
    static const QList<int> ofGeneration{columnOf(&Generation::prompt)};
    const QList<int> &columns = change.as<Asset>() ? ofAsset : ofGeneration;
    const auto counts = [&](const auto &value) { return columns.contains(value.first); };
    return change.kind != RowChange::Changed || std::any_of(change.before.begin(), change.before.end(), counts);
}

std::vector<int> GalleryRows::follow(const Changes &changes)
{
    QHash<QUuid, bool> items; // touched, and whether renamed
    for (const RowChange &change : changes.rows) {
        if (const Asset *asset = change.as<Asset>())
            items[asset->id] |= isRenamed(change);
        else if (const Generation *generation = change.as<Generation>())
            items[generation->assetID] |= isRenamed(change);
    }

    std::vector<int> touched;
    std::vector<int> renamed;
    std::vector<int> removed;
    for (auto item = items.cbegin(); item != items.cend(); ++item) {
        const Asset *asset = m_tables.assets.record(item.key());
        int index = find(item.key());
        if (index < 0 && !asset)
            continue;
        if (index < 0) {
            index = newRow();
            m_indexes.insert(asset->id, index);
        } else if (!asset) {
            m_indexes.remove(item.key());
            removed.push_back(index);
        }
        AssetRow &row = m_rows[index];
        count(row, -1);
        row = asset ? rowOf(*asset) : AssetRow();
        count(row, 1);
        touched.push_back(index);
        if (item.value())
            renamed.push_back(index);
    }
    m_free.insert(m_free.end(), removed.begin(), removed.end());

    reorder(m_newestFirst, renamed, &GalleryRows::isNewer);
    if (m_isPrepared)
        refreshTexts(renamed);
    else
        m_renamed.insert(renamed.begin(), renamed.end());
    return touched;
}

int GalleryRows::newRow()
{
    if (m_free.empty()) {
        m_rows.emplace_back();
        return size() - 1;
    }
    const int index = m_free.back();
    m_free.pop_back();
    return index;
}

void GalleryRows::finishPreparation()
{
    m_isPrepared = true;
    refreshTexts({m_renamed.begin(), m_renamed.end()});
    m_renamed.clear();
}

void GalleryRows::refreshTexts(const std::vector<int> &rows)
{
    for (int index : rows) {
        if (m_rows[index].asset)
            ItemTexts(m_rows[index]).addTo(m_prepared->texts, index);
        else
            m_prepared->texts.set(index, {}, 0);
    }
    reorder(m_prepared->byName, rows, &GalleryRows::isBeforeByName);
}

// Takes the rows out of the order and puts those that still exist where they belong now.
void GalleryRows::reorder(std::vector<int> &order, const std::vector<int> &rows, Before before) const
{
    if (rows.empty())
        return;
    const auto isBefore = [&](int a, int b) { return (this->*before)(a, b); };
    std::vector<bool> taken(m_rows.size());
    std::vector<int> placed;
    for (int index : rows) {
        taken[index] = true;
        if (m_rows[index].asset)
            placed.push_back(index);
    }
    std::erase_if(order, [&](int index) { return taken[index]; });
    std::sort(placed.begin(), placed.end(), isBefore);

    std::vector<int> merged;
    merged.reserve(order.size() + placed.size());
    auto rest = order.cbegin();
    for (int index : placed) {
        const auto next = std::upper_bound(rest, order.cend(), index, isBefore);
        merged.insert(merged.end(), rest, next);
        merged.push_back(index);
        rest = next;
    }
    merged.insert(merged.end(), rest, order.cend());
    order = std::move(merged);
}

bool GalleryRows::isNewer(int a, int b) const
{
    const AssetRow &one = m_rows[a];
    const AssetRow &other = m_rows[b];
    return std::pair(one.createdAt, one.number) > std::pair(other.createdAt, other.number);
}

bool GalleryRows::isBeforeByName(int a, int b) const
{
    const int order = compareNaturally(m_rows[a].name(), m_rows[b].name());
    return order != 0 ? order < 0 : isNewer(a, b);
}
