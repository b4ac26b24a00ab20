/*
 * Keeps the rows of one kind, each known by a place: a number in m_list.m_places, where either its
 * record or its packed bytes are found. For loading, read() packs the rows of a statement into
 * parts, and load() joins these, sorts them and fills the order, the ids and the indexes. Lookups
 * go from an id or a key to a place; row() then turns a packed row into a record for good, while
 * copy() and the calls with chosen fields leave it packed. Edits come through admit(), forget()
 * and list(), and only list() changes the order and the indexes.
 */
#pragma once

#include "base/hashed_places.h"
#include "library/row_list.h"

#include <QHashFunctions>
#include <QVarLengthArray>

#include <numeric>
#include <ranges>

// The list doesn't own the records: they belong to the table.
template<class Record>
using Rows = QList<const Record *>;

// The ids under which an index finds a row, each once. There are rarely more than a few.
using IndexKeys = QVarLengthArray<QUuid, 8>;

// Rows by ids that several may share, each group in the order of the table. Rows without a key are left out.
template<class Record>
class Index {
public:
    using Keys = IndexKeys (*)(const Record &);
    // The function must give the same keys for the same fields, as list() calls it again on the
    // old state of a row to find the entries to take out.
    explicit Index(Keys keys)
        : m_keys(keys)
    {
    }

    // Turns the packed rows of the group into records, which stay.
    Rows<Record> of(const QUuid &id) const;
    const Record *first(const QUuid &id) const;                      // null when there is none
    std::optional<RowOf<Record>> copyOfFirst(const QUuid &id) const; // for passes over many rows, which it leaves packed
    // The same with a few fields: see RowList::each().
    template<auto... members, class Function>
    void each(const QUuid &id, Function function) const;
    template<auto... members, class Function>
    void lookAtFirst(const QUuid &id, Function function) const; // only calls it if there is one

private:
    friend class RecordTable<Record>;
    struct Entry {
        QUuid key;
        int place;
    };
    // Compares the bytes as they lie in memory. Only the sign counts, and that entries are sorted
    // and searched by the same rule.
    static int compare(const QUuid &a, const QUuid &b) { return std::memcmp(&a, &b, sizeof a); }
    // Finds the start of the group by halving and its end step by step, as groups are expected to
    // be short. With the keys A, A, B, C the group of A is entries 0 and 1; for a key that isn't
    // there both ends are the same. It looks at keys alone, so it works even while the ranks of
    // some rows have changed and their entries have not moved yet.
    auto group(const QUuid &key) const
    {
        const auto first =
            std::ranges::partition_point(m_entries, [&](const Entry &entry) { return compare(entry.key, key) < 0; });
        return std::pair(first, std::find_if(first, m_entries.end(), [&](const Entry &entry) { return entry.key != key; }));
    }

    const Keys m_keys;
    // Set by the table's constructor. Entries hold only places, so each needs the table to become
    // a row.
    const RecordTable<Record> *m_table = nullptr;
    // Within a key they are sorted by the rank of their rows, which makes the first entry of a
    // group the first row in the table's order.
    std::vector<Entry> m_entries; // by key
};

// All rows of one kind. Those that nobody has asked for since the library was opened lie packed: a pass over a large table goes
// through each(), which leaves them so.
template<class Record>
class RecordTable final : public AnyTable {
public:
    using Order = typename RowList<Record>::Order;
    // Goes through the private constructor because the columns are needed twice: for the base and
    // to find the source of the derived fields.
    explicit RecordTable(const Order &order, const QList<Index<Record> *> &indexes = {})
        : RecordTable(order, indexes, table_detail::columns<Record>())
    {
    }

    ~RecordTable() override
    {
        // Packed rows belong to the pages in m_list.m_packed. A free place holds 0, which counts
        // as not packed, and deleting null does nothing.
        for (int place = 0; place < int(m_list.m_places.size()); ++place) {
            if (!m_list.isPacked(place))
                delete m_list.recordAt(place);
        }
    }

    // The pointer stays the same from call to call, as the record takes the place of the packed
    // row.
    const Record *record(const QUuid &id) const
    {
        const int place = placeOf(id);
        return place < 0 ? nullptr : row(place);
    }

    bool contains(const QUuid &id) const { return placeOf(id) >= 0; }

    // For passes over many rows, which it leaves packed.
    std::optional<RowOf<Record>> copy(const QUuid &id) const
    {
        const int place = placeOf(id);
        return place < 0 ? std::nullopt : std::optional(copy(place));
    }

    qsizetype size() const { return qsizetype(m_list.m_order.size()); }
    bool isEmpty() const { return m_list.m_order.empty(); }
    const Record *at(qsizetype index) const { return row(m_list.m_order[index]); }
    // Searches the whole order. The record must be one of a table's rows, as its place is read
    // through a cast; for one that isn't listed the result is size(), not -1.
    qsizetype indexOf(const Record *record) const
    {
        return std::ranges::find(m_list.m_order, rowOf(record)->place) - m_list.m_order.begin();
    }
    // Every row as a record. With a large table that takes long, and much memory from then on. The list follows each edit.
    const Rows<Record> &rows() const
    {
        // The first call sets the flag, and from then on list() keeps m_rows up to date.
        if (!std::exchange(m_areRowsListed, true))
            listRows();
        return m_rows;
    }

    // The rows whose fields fit.
    //
    //   jobs.where<&GenerationJob::status>([](const QString &status) { … });
    template<auto... members, class Fits>
    Rows<Record> where(Fits fits) const
    {
        Rows<Record> found;
        for (const int place : m_list.m_order) {
            bool isFit = false;
            // The fields are judged without unpacking the row; only a row that fits becomes a
            // record.
            m_list.template tell<members...>(place, [&](const auto &...values) { isFit = fits(values...); });
            // A row can be marked as removed while it still stands in the order. It is left out
            // here.
            if (const RowOf<Record> *row = isFit ? this->row(place) : nullptr; row && !row->removed)
                found.append(row);
        }
        return found;
    }

    // See RowList::each().
    template<auto... members, class Function>
    void each(Function function) const
    {
        m_list.template each<members...>(std::move(function));
    }
    // The same with one row, if it is there.
    template<auto... members, class Function>
    void look(const QUuid &id, Function function) const
    {
        if (const int place = placeOf(id); place >= 0)
            m_list.template tell<members...>(place, std::move(function));
    }
    // The packed rows are shared with the table, which is possible because they don't change once
    // loaded. Records are edited in place, so the snapshot gets copies of them and its places
    // point to those. A row unpacked in the table later on doesn't affect it.
    TableSnapshot<Record> snapshot() const
    {
        TableSnapshot<Record> copy;
        static_cast<RowList<Record> &>(copy) = m_list;
        for (int place = 0; place < int(copy.m_places.size()); ++place) {
            if (!copy.isPacked(place) && copy.recordAt(place)) {
                const auto &record = copy.m_records.emplace_back(std::make_shared<const RowOf<Record>>(*copy.recordAt(place)));
                // The record lies on its own behind a shared pointer, so the address holds when
                // m_records grows.
                copy.m_places[place] = quintptr(record.get());
            }
        }
        return copy;
    }

    // The cast is right only for a record that is part of a RowOf, as the table's are. Null stays
    // null, which find() relies on for an unknown id.
    static RowOf<Record> *rowOf(const Record *record)
    {
        return const_cast<RowOf<Record> *>(static_cast<const RowOf<Record> *>(record));
    }

    const QUuid &idOf(const Row &row) const override { return static_cast<const RowOf<Record> &>(row).id; }
    Row *find(const QUuid &id) const override { return rowOf(record(id)); }
    std::unique_ptr<Row> newRow() const override { return std::make_unique<RowOf<Record>>(); }

    // Makes a row findable by its id, but not yet part of the order or the indexes: that is up to
    // list(). From here on the destructor deletes the row, unless release() empties its place
    // first.
    void admit(Row *row) override
    {
        // A row that was forgotten while listed still has its place, and only its id has to be
        // entered again.
        if (row->place < 0) {
            if (m_free.empty()) {
                m_free.push_back(int(m_list.m_places.size()));
                m_list.m_places.push_back(0);
            }
            row->place = m_free.back();
            m_free.pop_back();
            // hashAt() reads the id by way of m_places, so the place is filled before the id is
            // entered.
            m_list.m_places[row->place] = quintptr(static_cast<RowOf<Record> *>(row));
        }
        m_byID.insert(qHash(idOf(*row)), row->place, hashAt());
    }

    // The id is no longer found at once. A listed row keeps its place, since the order and the
    // indexes still name it, until list() gets its removal; one that was never listed gives its
    // place back here.
    void forget(Row *row) override
    {
        m_byID.remove(qHash(idOf(*row)), row->place, hashAt());
        if (!row->listed)
            release(row);
    }

    // Brings the order and the indexes up to date after edits that the records already show. The
    // earlier state of each row is rebuilt from its change, which tells where it stood and under
    // which keys.
    void list(const std::vector<RowChange> &changes) override
    {
        std::vector<Row *> gone;
        std::vector<int> left;
        std::vector<int> joined;
        std::vector<std::vector<Entry>> oldEntries(m_indexes.size());
        std::vector<std::vector<Entry>> newEntries(m_indexes.size());
        for (const RowChange &change : changes) {
            if (change.table != this)
                continue;
            auto *row = const_cast<RowOf<Record> *>(static_cast<const RowOf<Record> *>(change.row));
            // Starts as the row is now; putting the values from before the change back in gives
            // the old rank and keys.
            RowOf<Record> old = *row;
            for (const auto &[column, value] : change.before)
                columns[column].set(old, value);
            const bool was = change.kind != RowChange::Inserted;
            const bool is = change.kind != RowChange::Removed;
            // An edit that leaves the rank alone leaves the row where it is in the order.
            const bool moved = !was || !is || m_list.rank(old) != m_list.rank(*row);
            if (moved && was)
                left.push_back(row->place);
            if (moved && is)
                joined.push_back(row->place);
            for (qsizetype i = 0; i < m_indexes.size(); ++i) {
                const IndexKeys before = was ? m_indexes[i]->m_keys(old) : IndexKeys();
                const IndexKeys after = is ? m_indexes[i]->m_keys(*row) : IndexKeys();
                // The entries of a row that moved are renewed even if its keys are the same, since
                // each group follows the order of the table.
                if (!moved && before == after)
                    continue;
                for (const QUuid &key : before)
                    oldEntries[i].push_back({key, row->place});
                for (const QUuid &key : after)
                    newEntries[i].push_back({key, row->place});
            }
            row->listed = is;
            if (!is)
                gone.push_back(row);
        }
        // What stays is in order once all that moves is out.
        for (qsizetype i = 0; i < m_indexes.size(); ++i) {
            // Taking out comes first, because insert() searches by rank and an entry whose row has
            // a new rank would stand in the wrong spot.
            take(*m_indexes[i], std::move(oldEntries[i]));
            insert(m_indexes[i]->m_entries, std::move(newEntries[i]));
        }
        take(left);
        insert(m_list.m_order, joined);
        // By now neither the order nor an index names these places, so admit() may give them to
        // other rows.
        for (Row *row : gone)
            release(row);
        // Other edits show in the records themselves, to which the list already points.
        if (m_areRowsListed && !(left.empty() && joined.empty()))
            listRows();
    }

    // Leaves the table as it is and puts its result into a part. The number becomes the first byte
    // of each packed row and later chooses among the texts of the parts, so it must be the
    // position of this part in what load() gets, and no more than 255.
    std::unique_ptr<Part> read(Statement &rows, int number) const override
    {
        auto part = std::make_unique<Loaded>();
        part->entries.resize(m_indexes.size());
        RowPacker packer(number);
        RowOf<Record> row;
        const int date = dateColumn();
        while (rows.step()) {
            packer.begin();
            // The number and the date go first, as readHead() expects them. The values after them
            // must match what unpack() reads, in the same order.
            packer.add(rows.integer(0));
            if (date > 0)
                packer.copy<Date>(rows, date);
            int column = 0;
            table_detail::forEachMember<Record>([&]<class Value>(Value Record::*member) {
                if constexpr (!isStored<Value>) {
                    // The date in the head is counted too, though it isn't packed again, so the
                    // later columns keep their numbers.
                    ++column;
                    if (!m_list.isInHead(member))
                        packer.copy<Value>(rows, column);
                }
            });
            const char *const packed = packer.end();
            // Reading the row back gives the record from which its keys and rank are taken. The
            // same record serves for each row, as its fields are overwritten.
            m_list.unpack(RowUnpacker(packed, packer.rows.texts), row);
            for (qsizetype i = 0; i < m_indexes.size(); ++i) {
                for (const QUuid &key : m_indexes[i]->m_keys(row))
                    part->entries[i].push_back({key, int(part->rows.size())});
            }
            part->rows.push_back({m_list.rank(row), row.number, row.id, quintptr(packed)});
        }
        // Moving the pages doesn't move the rows on them, so the addresses in part->rows still
        // hold.
        part->packed = std::move(packer.rows);
        return part;
    }

    // Fills a table that has no rows yet: the order is numbered from 0, which fits only if the
    // places start there too.
    void load(std::vector<std::unique_ptr<Part>> parts) override
    {
        std::vector<std::pair<typename RowList<Record>::Rank, typename Loaded::Found *>> found;
        for (const auto &part : parts) {
            for (auto &row : static_cast<Loaded &>(*part).rows)
                found.emplace_back(row.rank, &row);
        }
        // Places are given out in sorted order. If the ranks are 7, 3 and 5, the row with 3 gets
        // place 0, that with 5 place 1 and that with 7 place 2, and the order is simply 0, 1, 2.
        std::ranges::sort(found);

        m_list.m_order.resize(found.size());
        std::iota(m_list.m_order.begin(), m_list.m_order.end(), 0);
        m_list.m_places.reserve(found.size());
        m_byID.reserve(found.size());
        for (const auto &[rank, row] : found) {
            lastNumber = std::max(lastNumber, row->number);
            row->place = int(m_list.m_places.size());
            m_list.m_places.push_back(row->packed);
        }
        std::vector<PackedRows> packed;
        for (const auto &part : parts) {
            auto &loaded = static_cast<Loaded &>(*part);
            for (qsizetype i = 0; i < m_indexes.size(); ++i) {
                // Turns the position in the part into the place in the table, which is known only
                // after sorting.
                for (const Entry &entry : loaded.entries[i])
                    m_indexes[i]->m_entries.push_back({entry.key, loaded.rows[entry.place].place});
            }
            packed.push_back(std::move(loaded.packed));
        }
        // Must come before the ids are entered and the indexes sorted: both read packed rows, for
        // which unpacker() needs the texts kept here.
        m_list.m_packed = std::make_shared<const std::vector<PackedRows>>(std::move(packed));
        // Of rows that share an id, which only a library from elsewhere can have, the last one is found by it.
        for (const auto &[rank, row] : found | std::views::reverse) {
            if (placeOf(row->id) < 0)
                m_byID.insert(qHash(row->id), row->place, hashAt());
        }
        for (Index<Record> *index : m_indexes) {
            std::ranges::sort(index->m_entries, [this](const Entry &a, const Entry &b) { return isBefore(a, b); });
            index->m_entries.shrink_to_fit();
        }
    }

private:
    friend class Index<Record>;
    using Entry = typename Index<Record>::Entry;

    // What read() hands to load(): the packed rows, and for each what is needed to sort it and to
    // find it by id without unpacking it.
    struct Loaded final : Part {
        struct Found {
            typename RowList<Record>::Rank rank;
            qint64 number;
            QUuid id;
            quintptr packed;
            int place = -1; // in the table
        };
        PackedRows packed;
        std::vector<Found> rows;
        std::vector<std::vector<Entry>> entries; // of each index; their places are those among `rows`
    };

    RecordTable(const Order &order, const QList<Index<Record> *> &indexes, const std::vector<Column> &columns)
        : AnyTable(describe<Record>.name, tableOf<Record>, columns, table_detail::derivedFrom<Record>(columns))
        , m_indexes(indexes)
    {
        // read() depends on this as well: the order decides whether a packed row has a date in its
        // head.
        m_list.m_sorting = order;
        for (Index<Record> *index : m_indexes)
            index->m_table = this;
    }

    // The place of the date by which the rows are sorted among the columns that read() gets; 0 without one.
    int dateColumn() const
    {
        int column = 0;
        int found = 0;
        table_detail::forEachMember<Record>([&]<class Value>(Value Record::*member) {
            // Stored members have no column in the statement, so they don't count. The first
            // column is number 1, as 0 is the row's number.
            column += !isStored<Value>;
            if constexpr (std::is_same_v<Value, Date>) {
                if (member == m_list.m_sorting.date)
                    found = column;
            }
        });
        return found;
    }

    // The hash is worked out anew from the row, so its id must not change while m_byID has it.
    auto hashAt() const
    {
        return [this](int place) { return qHash(m_list.idAt(place)); };
    }
    int placeOf(const QUuid &id) const
    {
        // Different ids may have the same hash, so the ids themselves are compared.
        return m_byID.find(qHash(id), [&](int place) { return m_list.idAt(place) == id; });
    }

    // Replaces the packed row by a record, though the method is const, so even plain lookups in a
    // table must not run on two threads at once; a worker takes a snapshot() instead. The packed
    // bytes stay in their page, where a snapshot may still read them.
    const RowOf<Record> *row(int place) const
    {
        if (m_list.isPacked(place)) {
            auto row = std::make_unique<RowOf<Record>>();
            m_list.unpack(place, *row);
            row->place = place;
            // Packed rows come only from load(), which puts each of them in the order.
            row->listed = true;
            m_list.m_places[place] = quintptr(row.release());
        }
        return m_list.recordAt(place);
    }

    // A copy made from a packed row has its number and fields, but place and listed are not filled
    // in.
    RowOf<Record> copy(int place) const
    {
        if (!m_list.isPacked(place))
            return *m_list.recordAt(place);
        RowOf<Record> row;
        m_list.unpack(place, row);
        return row;
    }

    // Gives up the place, not the record: that isn't deleted here, and the destructor no longer
    // finds it. With its place at -1 the row would get a new one from admit().
    void release(Row *row)
    {
        m_list.m_places[row->place] = 0;
        m_free.push_back(std::exchange(row->place, -1));
    }

    void listRows() const
    {
        m_rows.clear();
        m_rows.reserve(size());
        for (const int place : m_list.m_order)
            m_rows.append(row(place));
    }

    // Ranks go up in the order of the table. With the newest first they are negated, so a date at
    // 20 seconds counts as -20 and comes before one at 10.
    bool isBefore(int a, int b) const { return m_list.rank(a) < m_list.rank(b); }
    bool isBefore(const Entry &a, const Entry &b) const
    {
        const int order = Index<Record>::compare(a.key, b.key);
        return order != 0 ? order < 0 : isBefore(a.place, b.place);
    }

    // A few rows are looked for one by one; for many, one pass over the whole table is quicker.
    static constexpr std::size_t few = 16;

    // Doesn't use ranks to find a place, as the rows have their new ones already. Each place has
    // to stand in the order, since the result of the search is erased unchecked.
    void take(const std::vector<int> &left)
    {
        std::vector<int> &order = m_list.m_order;
        if (left.size() <= few) {
            for (const int place : left)
                order.erase(std::ranges::find(order, place));
        } else {
            std::vector<bool> isLeaving(m_list.m_places.size());
            for (const int place : left)
                isLeaving[place] = true;
            std::erase_if(order, [&](int place) { return isLeaving[place]; });
        }
    }

    void take(Index<Record> &index, std::vector<Entry> left) const
    {
        std::vector<Entry> &entries = index.m_entries;
        if (left.size() <= few) {
            for (const Entry &entry : left) {
                const auto [first, last] = index.group(entry.key);
                entries.erase(std::ranges::find(first, last, entry.place, &Entry::place));
            }
            return;
        }
        // Sorts by place within a key instead of by rank: it only serves to search `left`, and
        // places don't change with an edit.
        const auto isBefore = [](const Entry &a, const Entry &b) {
            const int order = Index<Record>::compare(a.key, b.key);
            return order != 0 ? order < 0 : a.place < b.place;
        };
        std::ranges::sort(left, isBefore);
        // Spares the search in `left` for entries of rows that aren't concerned, which is one look
        // at a bit.
        std::vector<bool> isTouched(m_list.m_places.size());
        for (const Entry &entry : left)
            isTouched[entry.place] = true;
        std::erase_if(entries,
            [&](const Entry &entry) { return isTouched[entry.place] && std::ranges::binary_search(left, entry, isBefore); });
    }

    // Serves the order and the entries of an index alike, by the fitting isBefore(). What `into`
    // holds must be sorted by the present ranks.
    template<class Item>
    void insert(std::vector<Item> &into, std::vector<Item> joined) const
    {
        const auto isBefore = [this](const Item &a, const Item &b) { return this->isBefore(a, b); };
        if (joined.size() <= few) {
            for (const Item &item : joined)
                into.insert(std::ranges::upper_bound(into, item, isBefore), item);
        } else {
            std::ranges::sort(joined, isBefore);
            // Kept as a number, since the insertion may move the vector and end its iterators.
            const auto old = qsizetype(into.size());
            into.insert(into.end(), joined.begin(), joined.end());
            std::inplace_merge(into.begin(), into.begin() + old, into.end(), isBefore);
        }
    }

    // The table fills these indexes but doesn't own them, so they have to live as long as it is
    // used.
    const QList<Index<Record> *> m_indexes;
    // Mutable because row() puts records in place of packed rows during lookups.
    mutable RowList<Record> m_list;
    // Used again by admit() before m_places grows, the last one given back first.
    std::vector<int> m_free; // places
    HashedPlaces m_byID;
    mutable bool m_areRowsListed = false;
    mutable Rows<Record> m_rows; // for rows(), from its first call on
};

template<class Record>
Rows<Record> Index<Record>::of(const QUuid &id) const
{
    const auto [first, last] = group(id);
    Rows<Record> rows;
    rows.reserve(last - first);
    for (auto entry = first; entry != last; ++entry)
        rows.append(m_table->row(entry->place));
    return rows;
}

template<class Record>
const Record *Index<Record>::first(const QUuid &id) const
{
    const auto [first, last] = group(id);
    return first == last ? nullptr : m_table->row(first->place);
}

template<class Record>
std::optional<RowOf<Record>> Index<Record>::copyOfFirst(const QUuid &id) const
{
    const auto [first, last] = group(id);
    return first == last ? std::nullopt : std::optional(m_table->copy(first->place));
}

template<class Record>
template<auto... members, class Function>
void Index<Record>::each(const QUuid &id, Function function) const
{
    // The function must not lead to a call of list(), which could move the entries under this
    // loop.
    const auto [first, last] = group(id);
    for (auto entry = first; entry != last; ++entry)
        m_table->m_list.template tell<members...>(entry->place, function);
}

template<class Record>
template<auto... members, class Function>
void Index<Record>::lookAtFirst(const QUuid &id, Function function) const
{
    const auto [first, last] = group(id);
    if (first != last)
        m_table->m_list.template tell<members...>(first->place, std::move(function));
}
