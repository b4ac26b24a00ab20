#include "gallery/gallery_rows.h"

#include "base/task.h"
#include "base/text.h"

#include <malloc.h>

#include <algorithm>
#include <numeric>

int NumberedTexts::number(const QString &text)
{
    const auto known = m_numbers.constFind(text);
    return known != m_numbers.cend() ? *known : *m_numbers.insert(text, int(m_numbers.size()) + 1);
}

static void addTexts(GalleryTexts &searched, int row, const Asset &asset, const QByteArray &foldedPrompt)
{
    const QByteArray name = folded(asset.filename()).toUtf8();
    QByteArray text = name;
    const auto add = [&](const QByteArray &other) {
        if (!other.isEmpty() && other != name)
            text.append('\n').append(other);
    };
    add(folded(asset.originalFilename).toUtf8());
    if (asset.notes)
        add(folded(*asset.notes).toUtf8());
    add(foldedPrompt);
    searched.set(row, text, name.size());
}

// The rows have the order of the assets.
static void prepare(const TableSnapshot<Asset> &assets, const TableSnapshot<Generation> &generations,
    const QHash<QUuid, int> &indexes, GalleryRows::Prepared &prepared)
{
    std::vector<std::pair<QCollatorSortKey, int>> keys;
    keys.reserve(indexes.size());
    std::vector<bool> hasName(indexes.size());
    std::vector<bool> isMade(indexes.size());
    GalleryTexts prompts;
    generations.each<&Generation::assetID, &Generation::prompt>([&](const QUuid &assetID, const QString &prompt) {
        const int index = indexes.value(assetID, -1);
        if (index < 0 || isMade[index]) // the first generation tells
            return;
        isMade[index] = true;
        hasName[index] = !prompt.isEmpty();
        if (prompt.isEmpty())
            return;
        prompts.set(index, folded(prompt).toUtf8(), 0);
        keys.emplace_back(naturalSortKey(prompt), index);
    });
    int index = 0;
    assets.each([&](const Asset &asset) {
        addTexts(prepared.texts, index, asset, prompts.text(index));
        if (!hasName[index])
            keys.emplace_back(naturalSortKey(asset.filename()), index);
        ++index;
    });
    prepared.texts.squeeze();
    std::sort(keys.begin(), keys.end(), [](const auto &a, const auto &b) {
        const int order = a.first.compare(b.first);
        return order != 0 ? order < 0 : a.second < b.second;
    });
    prepared.byName.reserve(keys.size());
    std::ranges::transform(keys, std::back_inserter(prepared.byName), &std::pair<QCollatorSortKey, int>::second);
}

GalleryRows::GalleryRows(const Tables &tables)
    : m_tables(tables)
{
    m_rows.reserve(tables.assets.size() + tables.assets.size() / 16 + 100); // the next new item shouldn't move all of them
    m_indexes.reserve(tables.assets.size());
    tables.assets.each([&](const Asset &asset) {
        m_indexes.insert(asset.id, int(m_rows.size()));
        count(m_rows.emplace_back(rowOf(asset)), 1);
    });
    tables.generations.each([&](const Generation &generation) {
        const int index = find(generation.assetID);
        if (index >= 0 && !m_rows[index].generatedAt) // the first generation tells
            add(generation, m_rows[index]);
    });
    m_newestFirst.resize(m_rows.size());
    std::iota(m_newestFirst.begin(), m_newestFirst.end(), 0);
    m_preparation = onWorker([assets = tables.assets.snapshot(), generations = tables.generations.snapshot(), indexes = m_indexes,
                                 prepared = m_prepared]() mutable {
        prepare(assets, generations, indexes, *prepared);
        assets = {};
        generations = {};
        malloc_trim(0); // opening a large library takes a lot of memory for a moment, and the process would keep it
    });
}

AssetRow GalleryRows::rowOf(const Asset &asset)
{
    return {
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
}

void GalleryRows::add(const Generation &generation, AssetRow &row)
{
    row.generatedAt = generation.createdAt;
    row.provider = m_names.number(generation.provider);
    row.model = m_models.number(generation.model);
    row.credits = generation.credits;
    if (!row.credits && generation.estimatedCost)
        row.credits = *generation.estimatedCost * 100;
}

void GalleryRows::count(const AssetRow &row, int change)
{
    if (row.projectID && !row.trashed)
        m_activeCounts[*row.projectID] += change;
}

// Whether the item may belong to another place in an order now, or be found by other texts.
static bool isRenamed(const RowChange &change)
{
    static const QList<int> ofAsset{columnOf(&Asset::createdAt), columnOf(&Asset::originalFilename), columnOf(&Asset::notes)};
    static const QList<int> ofGeneration{columnOf(&Generation::prompt)};
    static const int path = columnOf(&Asset::localFilePath);
    const Asset *asset = change.as<Asset>();
    const auto counts = [&](const std::pair<int, FieldValue> &value) {
        if (asset && value.first == path) // the file may only have moved to another folder
            return std::get<QString>(value.second).section(u'/', -1) != asset->filename();
        return (asset ? ofAsset : ofGeneration).contains(value.first);
    };
    return change.kind != RowChange::Changed || std::ranges::any_of(change.before, counts);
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
        if (const Generation *generation = asset ? m_tables.generationIndex.first(asset->id) : nullptr)
            add(*generation, row);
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
        if (const Asset *asset = this->asset(index))
            addTexts(m_prepared->texts, index, *asset, folded(promptOf(*asset)).toUtf8());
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
        if (!m_rows[index].id.isNull())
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

QString GalleryRows::promptOf(const Asset &asset) const
{
    const Generation *generation = m_tables.generationIndex.first(asset.id);
    return generation ? generation->prompt : QString();
}

QString GalleryRows::name(int index) const
{
    const Asset *asset = this->asset(index);
    if (!asset) // rows from elsewhere may share an id, and only one of them is found by it
        return {};
    const QString prompt = promptOf(*asset);
    return prompt.isEmpty() ? asset->filename() : prompt;
}

bool GalleryRows::isBeforeByName(int a, int b) const
{
    const int order = compareNaturally(name(a), name(b));
    return order != 0 ? order < 0 : isNewer(a, b);
}
