/*
 * Keeps a small row for each asset, along with the orders by date and by name and the texts to
 * search, all tied together by the row's index. The constructor fills the rows and the date order
 * itself, and leaves texts and name order to a worker, so texts() and byName() may be called only
 * once that is done. Edits come in through follow(), which mends the rows and the date order at
 * once but merely notes whose texts or names changed. texts() and byName() work off these notes
 * when they are next asked, though they are const.
 */
#include "gallery/gallery_rows.h"

#include "base/task.h"
#include "base/text.h"

#include <malloc.h>

#include <algorithm>
#include <numeric>

int NumberedTexts::number(const QString &text)
{
    const auto known = m_numbers.constFind(text);
    // The size is read before the insertion, so the first text gets 1 and the second 2, and 0 is
    // left for no text. Numbers are never given back, so those stored in rows stay right.
    return known != m_numbers.cend() ? *known : *m_numbers.insert(text, int(m_numbers.size()) + 1);
}

static void addTexts(GalleryRows::Prepared &texts, int row, const Asset &asset)
{
    texts.fileNames.set(row, folded(asset.filename()).toUtf8());
    QString others = asset.notes.value_or(QString());
    // The original name is added only if it differs, since otherwise fileNames already holds it. A
    // note "beach" on a file once called "IMG_1.png" gives two lines, folded together.
    if (asset.originalFilename != asset.filename())
        others += u'\n' + asset.originalFilename;
    texts.notes.set(row, folded(others).toUtf8());
}

// The rows have the order of the assets.
static void prepare(
    const TableSnapshot<Asset> &assets, const TableSnapshot<Generation> &generations, GalleryRows::Prepared &prepared)
{
    QHash<QUuid, int> indexes;
    int rows = 0;
    // The constructor numbers its rows by the same walk, so an index here means the same row
    // there. Of assets that share an id the last one stays in the hash, as in the constructor.
    assets.each<&Asset::id>([&](const QUuid &id) { indexes.insert(id, rows++); });
    // Many items have the name of their prompt in common, so their names are sorted, and not the items.
    QHash<QString, int> names; // numbered from 1
    std::vector<int> nameOf(rows);
    const auto setName = [&](int row, const QString &name) {
        // The lookup has already added a new name with 0, so the size counts it and the first name
        // gets 1.
        int &number = names[name];
        if (number == 0)
            number = int(names.size());
        nameOf[row] = number;
    };

    std::vector<bool> isMade(rows);
    generations.each<&Generation::assetID, &Generation::prompt>([&](const QUuid &assetID, const QString &prompt) {
        const int row = indexes.value(assetID, -1);
        if (row < 0 || isMade[row]) // the first generation tells
            return;
        // Marked before the prompt is looked at, so a first generation without a prompt isn't
        // replaced by a later one. The item then goes by its file name, as in name().
        isMade[row] = true;
        if (prompt.isEmpty())
            return;
        setName(row, prompt);
        prepared.prompts.set(row, folded(prompt).toUtf8());
    });
    int row = 0;
    assets.each([&](const Asset &asset) {
        addTexts(prepared, row, asset);
        // Still 0 means that no prompt gave the item a name.
        if (nameOf[row] == 0)
            setName(row, asset.filename());
        ++row;
    });
    for (GalleryTexts *texts : {&prepared.fileNames, &prepared.notes, &prepared.prompts})
        texts->squeeze();

    // A sort key is made once for each distinct name, which makes the many comparisons cheap.
    std::vector<std::pair<QCollatorSortKey, int>> keys;
    keys.reserve(names.size());
    for (auto name = names.cbegin(); name != names.cend(); ++name)
        keys.emplace_back(naturalSortKey(name.key()), name.value());
    const auto isBefore = [](const auto &a, const auto &b) { return a.first < b.first; };
    std::ranges::sort(keys, isBefore);
    // Names whose keys compare equal share a rank: if the second of three sorted keys equals the
    // first, the ranks are 0, 0, 1. The additional place is for number 0, which no name has.
    std::vector<int> ranks(keys.size() + 1);
    for (std::size_t i = 1; i < keys.size(); ++i)
        ranks[keys[i].second] = ranks[keys[i - 1].second] + int(isBefore(keys[i - 1], keys[i]));
    prepared.byName.resize(rows);
    std::iota(prepared.byName.begin(), prepared.byName.end(), 0);
    // Rows of equal rank keep the order of the assets. byName() later expects newest first among
    // them, so this relies on the table being walked newest first, as m_newestFirst does in the
    // constructor.
    std::ranges::stable_sort(prepared.byName, {}, [&](int row) { return ranks[nameOf[row]]; });
}

GalleryRows::GalleryRows(const Tables &tables)
    : m_tables(tables)
{
    // For 16,000 assets this makes room for 16,000 + 1,000 + 100 = 17,100 rows.
    m_rows.reserve(tables.assets.size() + tables.assets.size() / 16 + 100); // the next new item shouldn't move all of them
    tables.assets.each([&](const Asset &asset) { fill(m_rows.emplace_back(), asset); });
    // The index by id has to be complete before the generations are read, because they find their
    // rows through it.
    m_indexes.reserve(m_rows.size());
    for (int index = size() - 1; index >= 0; --index) { // of rows that share an id, the tables find the last one
        count(m_rows[index], 1);
        if (find(m_rows[index].id) < 0)
            m_indexes.insert(qHash(m_rows[index].id), index, [this](int other) { return qHash(m_rows[other].id); });
    }
    tables.generations.each([&](const Generation &generation) {
        const int index = find(generation.assetID);
        if (index >= 0 && m_rows[index].generatedAt.seconds == AssetRow::unknown) // the first generation tells
            fill(m_rows[index], generation);
    });
    m_newestFirst.resize(m_rows.size());
    std::iota(m_newestFirst.begin(), m_newestFirst.end(), 0);
    // The worker reads snapshots, so the tables can be edited meanwhile, and it shares ownership
    // of the result, so that outlives these rows if need be.
    m_preparation = onWorker(
        [assets = tables.assets.snapshot(), generations = tables.generations.snapshot(), prepared = m_prepared]() mutable {
            prepare(assets, generations, *prepared);
            // The snapshots are let go before trimming, or the memory they hold couldn't be given
            // back.
            assets = {};
            generations = {};
            malloc_trim(0); // opening a large library takes a lot of memory for a moment, and the process would keep it
        });
}

int GalleryRows::find(const QUuid &id) const
{
    return m_indexes.find(qHash(id), [&](int index) { return m_rows[index].id == id; });
}

void GalleryRows::fill(AssetRow &row, const Asset &asset)
{
    // Sets only what the asset itself tells. What came from a generation stays, so follow()
    // needn't read that again when only the asset changed.
    row.id = asset.id;
    row.projectID = asset.projectID;
    row.createdAt = asset.createdAt;
    row.number = RecordTable<Asset>::rowOf(&asset)->number;
    row.recentDate = asset.importedAt.value_or(asset.createdAt);
    row.width = int(asset.width);
    row.height = int(asset.height);
    row.rating = int(asset.rating.value_or(0));
    row.mediaType = quint16(m_names.number(asset.mediaType));
    row.status = quint16(m_names.number(asset.statusRaw));
    row.trashed = isTrashed(&asset);
    row.favorite = asset.favorite;
}

void GalleryRows::fill(AssetRow &row, const Generation &generation)
{
    row.generatedAt = generation.createdAt;
    row.provider = quint16(m_names.number(generation.provider));
    row.model = m_models.number(generation.model);
    // Without known credits the estimate counts, so a cost of 0.25 becomes 25 credits. With
    // neither, the field isn't written, which is why the row has to be fresh to end up as unknown.
    if (generation.credits)
        row.credits = *generation.credits;
    else if (generation.estimatedCost)
        row.credits = *generation.estimatedCost * 100;
}

void GalleryRows::count(const AssetRow &row, int change)
{
    if (row.projectID && !row.trashed)
        m_activeCounts[*row.projectID] += change;
}

namespace {

// What an edit may have changed of an item besides its row.
enum Touched {
    Time = 1,
    Texts = 2,
    FileName = 4,
    Prompt = 8,
    Origin = 16,
    All = 31,
};

QStringView nameIn(const QString &path)
{
    // Without a slash lastIndexOf() gives -1, so the slice starts at 0 and the whole path is the
    // name.
    return QStringView(path).sliced(path.lastIndexOf(u'/') + 1);
}

int touchedBy(const RowChange &change)
{
    if (change.as<Generation>()) {
        static const int prompt = columnOf(&Generation::prompt);
        // A changed generation keeps its prompt if that column isn't among the old values. An
        // added or removed one may bring another prompt to the front, so it counts as a change of
        // prompt.
        const bool keepsPrompt = change.kind == RowChange::Changed
            && std::ranges::none_of(change.before, [](const auto &value) { return value.first == prompt; });
        return keepsPrompt ? Origin : Origin | Prompt;
    }
    if (change.kind != RowChange::Changed)
        return All;
    static const int date = columnOf(&Asset::createdAt);
    static const int path = columnOf(&Asset::localFilePath);
    static const QList<int> texts{columnOf(&Asset::originalFilename), columnOf(&Asset::notes)};
    // Stays 0 for a column such as the rating: the row is then filled again, but no order or text
    // needs work.
    int touched = 0;
    for (const auto &[column, old] : change.before) {
        if (column == date)
            touched |= Time;
        else if (column == path && nameIn(std::get<QString>(old)) != nameIn(change.as<Asset>()->localFilePath))
            touched |= FileName; // it may also only have moved to another folder
        else if (texts.contains(column))
            touched |= Texts;
    }
    return touched;
}

} // namespace

std::vector<int> GalleryRows::follow(const Changes &changes)
{
    struct Item {
        QUuid id;
        int touched;
        const Asset *asset; // if it is known
    };
    std::vector<Item> items;
    items.reserve(changes.rows.size());
    for (const RowChange &change : changes.rows) {
        // A removed asset is noted without its pointer, so the row isn't filled from a record that
        // is gone.
        if (const Asset *asset = change.as<Asset>())
            items.push_back({asset->id, touchedBy(change), RecordTable<Asset>::rowOf(asset)->removed ? nullptr : asset});
        else if (const Generation *generation = change.as<Generation>())
            items.push_back({generation->assetID, touchedBy(change), nullptr});
    }
    std::ranges::sort(items, {}, &Item::id); // an item and its generations are one

    std::vector<int> touched;
    std::vector<int> moved;
    std::vector<int> removed;
    for (auto item = items.cbegin(); item != items.cend();) {
        const QUuid id = item->id;
        int what = 0;
        const Asset *asset = nullptr;
        for (; item != items.cend() && item->id == id; ++item) {
            what |= item->touched;
            asset = item->asset ? item->asset : asset;
        }
        // Either only generations changed or the asset was removed, and the table knows whether
        // there is a record for this id.
        if (!asset)
            asset = m_tables.assets.record(id);
        int index = find(id);
        // No row and no asset: an item that came and went within one edit, or a generation whose
        // item doesn't exist.
        if (index < 0 && !asset)
            continue;
        // Reads the id out of the row, so a new row gets its id before the insertion, and a
        // removed one is blanked only after it has left the index.
        const auto hashAt = [this](int other) { return qHash(m_rows[other].id); };
        if (index < 0) {
            index = newRow();
            m_rows[index].id = id;
            m_indexes.insert(qHash(id), index, hashAt);
            what = All;
        } else if (!asset) {
            m_indexes.remove(qHash(id), index, hashAt);
            // Freed only after the loop, so that newRow() can't give the index to another item of
            // the same edit.
            removed.push_back(index);
            what = All;
        }
        AssetRow &row = m_rows[index];
        // Takes the row out of its old project before it changes; the second count() adds it to
        // the new one. An item moved to the Trash is only taken out, as count() passes over
        // trashed rows.
        count(row, -1);
        // Starts afresh, or the provider and credits of a former generation would remain. Removed
        // rows stay blank, and their null id tells reorder() to leave them out.
        if (!asset || what & Origin)
            row = {};
        if (asset)
            fill(row, *asset);
        if (asset && what & Origin) {
            if (const auto generation = m_tables.generationIndex.copyOfFirst(asset->id))
                fill(row, *generation);
        }
        count(row, 1);
        touched.push_back(index);
        if (what & Time)
            moved.push_back(index);
        if (what & (Texts | FileName | Prompt))
            m_reworded.push_back(index);
        // A new date matters here too, because items of one name are ordered by age. Notes and
        // original names don't affect this order.
        if (what & (Time | FileName | Prompt))
            m_renamed.push_back(index);
    }
    m_free.insert(m_free.end(), removed.begin(), removed.end());
    // Runs after the loop, because isNewer() compares rows and needs them all filled.
    reorder(m_newestFirst, moved, [this](int a, int b) { return isNewer(a, b); });
    return touched;
}

int GalleryRows::newRow()
{
    // Adding a row may move all of them in memory, so follow() takes its reference to a row only
    // after this call.
    if (m_free.empty()) {
        m_rows.emplace_back();
        return size() - 1;
    }
    const int index = m_free.back();
    m_free.pop_back();
    return index;
}

static QString promptOf(const Tables &tables, const QUuid &assetID)
{
    QString found;
    tables.generationIndex.lookAtFirst<&Generation::prompt>(assetID, [&](const QString &prompt) { found = prompt; });
    return found;
}

const GalleryRows::Prepared &GalleryRows::texts() const
{
    // Emptying the list means that each edit is worked off once. An index may be in it twice,
    // which does no harm, since the texts come from the present tables. A removed row gets empty
    // texts.
    for (const int index : std::exchange(m_reworded, {})) {
        const Asset *asset = this->asset(index);
        addTexts(*m_prepared, index, asset ? *asset : Asset());
        m_prepared->prompts.set(index, asset ? folded(promptOf(m_tables, asset->id)).toUtf8() : QByteArray());
    }
    return *m_prepared;
}

const std::vector<int> &GalleryRows::byName() const
{
    const std::vector<int> renamed = std::exchange(m_renamed, {});
    QHash<int, QString> names; // those of the renamed rows are asked for again and again
    const auto nameOf = [&](int index) {
        const auto known = names.constFind(index);
        return known != names.cend() ? *known : name(index);
    };
    for (const int index : renamed)
        names.insert(index, name(index));
    reorder(m_prepared->byName, renamed, [&](int a, int b) {
        // This has to agree with the order made in prepare(), or the binary search in reorder()
        // would look in the wrong half.
        const int order = compareNaturally(nameOf(a), nameOf(b));
        return order != 0 ? order < 0 : isNewer(a, b);
    });
    return m_prepared->byName;
}

// The item's prompt, or else its file name.
QString GalleryRows::name(int index) const
{
    const QUuid &id = m_rows[index].id;
    QString name = promptOf(m_tables, id);
    if (name.isEmpty())
        m_tables.assets.look<&Asset::localFilePath>(id, [&](const QString &path) { name = path.section(u'/', -1); });
    return name;
}

// Takes the rows out of the order and puts those that still exist where they belong now.
void GalleryRows::reorder(std::vector<int> &order, const std::vector<int> &rows, const Before &isBefore) const
{
    if (rows.empty())
        return;
    std::vector<bool> taken(m_rows.size());
    std::vector<int> placed;
    for (int index : rows) {
        // A row named twice is placed once, and a removed one, whose id is null, isn't placed at
        // all.
        if (!taken[index] && !m_rows[index].id.isNull())
            placed.push_back(index);
        taken[index] = true;
    }
    // What is left must already be sorted by isBefore, so the caller has to name every row whose
    // place may have changed.
    std::erase_if(order, [&](int index) { return taken[index]; });
    std::ranges::sort(placed, isBefore);

    // The place of one tells where those before and after it may belong, which spares most comparisons.
    std::vector<std::size_t> places(placed.size());
    const auto find = [&](auto &self, std::size_t first, std::size_t last, std::size_t from, std::size_t to) -> void {
        if (first == last)
            return;
        // Putting 8, 6, 4 into 9, 7, 5, 3, newest first: 6 belongs at place 2, so 8 is sought only
        // among 9, 7 and lands at 1, and 4 only among 5, 3 and lands at 3.
        const std::size_t middle = (first + last) / 2;
        const auto begin = order.cbegin();
        const auto place = std::upper_bound(begin + qsizetype(from), begin + qsizetype(to), placed[middle], isBefore) - begin;
        places[middle] = std::size_t(place);
        self(self, first, middle, from, place);
        self(self, middle + 1, last, place, to);
    };
    find(find, 0, placed.size(), 0, order.size());

    // The places refer to the order without the new rows, so that isn't altered until all are
    // merged in one pass. The example gives 9, 8, 7, 6, 5, 4, 3.
    std::vector<int> merged;
    merged.reserve(order.size() + placed.size());
    auto rest = order.cbegin();
    for (std::size_t i = 0; i < placed.size(); ++i) {
        const auto next = order.cbegin() + qsizetype(places[i]);
        merged.insert(merged.end(), rest, next);
        merged.push_back(placed[i]);
        rest = next;
    }
    merged.insert(merged.end(), rest, order.cend());
    order = std::move(merged);
}

bool GalleryRows::isNewer(int a, int b) const
{
    const AssetRow &one = m_rows[a];
    const AssetRow &other = m_rows[b];
    // The number decides between items of one moment, so that their order doesn't depend on
    // chance.
    return std::pair(one.createdAt, one.number) > std::pair(other.createdAt, other.number);
}
