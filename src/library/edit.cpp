/*
 * Changes rows in memory at once and logs each step, so that the edit can be undone, repeated or
 * summed up. A log entry holds the old value of one column, or marks an insertion or a removal.
 * rollBack() undoes the newest entries down to a mark and drops them. takeBack() and repeat() keep
 * the entries and swap values with them, so they must alternate, and repeated() fits only between
 * the two.
 */
#include "library/edit.h"

#include "library/library_database.h"

#include <QHash>

#include <stdexcept>

// A value that is in a database only belongs to the row from which it was copied.
static void requireHere(const FieldValue &value)
{
    if (std::holds_alternative<NotHere>(value))
        throw std::logic_error("A stored value must be read before it can be copied");
}

// Catches here so that one failing action stops neither the actions after it nor the rest of
// rollBack().
void Edit::attempt(const std::function<void()> &action)
{
    try {
        action();
    } catch (const std::exception &error) {
        qWarning("%s", error.what());
    }
}

Edit::~Edit()
{
    // A removed row has left its table but must outlive the log, which still points to it. Rows
    // that rollBack() brought back are not freed here, since their entries are gone.
    for (const Entry &entry : m_log) {
        if (entry.column == Entry::Removed)
            delete entry.row;
    }
}

void Edit::set(AnyTable &table, Row &row, int column, const FieldValue &value)
{
    requireHere(value);
    const Column &field = table.columns[column];
    FieldValue old = field.get(row);
    // An equal value leaves no entry and doesn't derive anything anew.
    if (old == value)
        return;
    // The entry comes first: if the field can't be set after that, rollBack() still knows the old
    // value.
    m_log.emplace_back(&table, &row, column, std::move(old));
    field.set(row, value);
    if (column == table.derivedFrom)
        setDerived(table, row);
}

void Edit::setDerived(AnyTable &table, Row &row)
{
    if (table.derivedFrom < 0)
        return;
    // Goes through set(), so derived values are logged and undone like others.
    for (const auto &[column, value] : m_database.derived(table, table.columns[table.derivedFrom].get(row)))
        set(table, row, column, value);
}

static void requireAll(const AnyTable &table, const Row &row)
{
    for (const Column &column : table.columns) {
        if (column.stored)
            requireHere(column.get(row));
    }
}

Row *Edit::insert(AnyTable &table, std::unique_ptr<Row> row)
{
    // Both checks come before the first change, so a refused row leaves no trace.
    requireAll(table, *row);
    if (table.find(table.idOf(*row)))
        throw PeloraError(u"This item is already in the library."_s);
    row->number = ++table.lastNumber;
    // Logged while the pointer still owns the row: if the log can't grow, the row is freed. From
    // then on rollBack() deletes it.
    m_log.push_back({&table, row.get(), Entry::Inserted, {}});
    Row *inserted = row.release();
    table.admit(inserted);
    if (!m_derivesLater)
        setDerived(table, *inserted);
    return inserted;
}

Row *Edit::put(AnyTable &table, const Row &given)
{
    requireAll(table, given);
    Row *row = table.find(table.idOf(given));
    if (!row) {
        std::unique_ptr<Row> copy = table.newRow();
        for (const Column &column : table.columns)
            column.set(*copy, column.get(given));
        return insert(table, std::move(copy));
    }
    // Derived columns are left out because set() derives them anew when the column they come from
    // changes.
    for (std::size_t column = 0; column < table.columns.size(); ++column) {
        if (!table.columns[column].derived)
            set(table, *row, int(column), table.columns[column].get(given));
    }
    return row;
}

void Edit::remove(AnyTable &table, Row &row)
{
    // A second entry for the same row would free it twice.
    if (row.removed)
        return;
    m_log.push_back({&table, &row, Entry::Removed, {}});
    row.removed = true;
    table.forget(&row);
}

AnyTable &Edit::table(LibraryTable flag)
{
    const auto all = m_tables.all();
    return **std::find_if(all.begin(), all.end(), [&](const AnyTable *table) { return table->flag == flag; });
}

// What became of each row.
std::vector<RowChange> Edit::changes() const
{
    // Folds the log into one change for each row, in the order in which the rows were first
    // touched.
    std::vector<RowChange> all;
    QHash<const Row *, std::size_t> places;
    places.reserve(qsizetype(m_log.size()));
    for (const Entry &entry : m_log) {
        const auto place = places.constFind(entry.row);
        if (place == places.cend()) {
            places.insert(entry.row, all.size());
            const auto kind = entry.column == Entry::Inserted ? RowChange::Inserted
                : entry.column == Entry::Removed              ? RowChange::Removed
                                                              : RowChange::Changed;
            all.push_back({kind, entry.table, entry.row, {}});
            if (kind == RowChange::Changed)
                all.back().before.emplace_back(entry.column, entry.old);
            continue;
        }
        RowChange &change = all[*place];
        if (entry.column == Entry::Removed) {
            // Without a table the change is dropped below, as nobody outside the edit has seen the
            // row.
            if (change.kind == RowChange::Inserted)
                change.table = nullptr; // came and went
            change.kind = RowChange::Removed;
        } else if (change.kind != RowChange::Inserted) {
            // Only the first old value counts. A column set from 1 to 2 and then to 3 is listed
            // with 1.
            const bool known = std::any_of(
                change.before.begin(), change.before.end(), [&](const auto &value) { return value.first == entry.column; });
            if (!known)
                change.before.emplace_back(entry.column, entry.old);
        }
    }
    // Columns that ended where they began are dropped, and so is a changed row with none left:
    // from 1 to 2 and back to 1 is no change.
    std::erase_if(all, [](RowChange &change) {
        if (change.kind != RowChange::Changed)
            return !change.table;
        std::erase_if(change.before,
            [&](const auto &value) { return change.table->columns[value.first].get(*change.row) == value.second; });
        return change.before.empty();
    });
    return all;
}

void Edit::list(const std::vector<RowChange> &changes)
{
    for (AnyTable *table : m_tables.all())
        table->list(changes);
}

void Edit::rollBack(const Mark &mark)
{
    for (; m_onRollback.size() > mark.onRollback; m_onRollback.pop_back())
        attempt(m_onRollback.back());
    m_afterCommit.resize(mark.afterCommit);

    // Newest first, so that a column set twice ends with its oldest value, and a row inserted and
    // then removed is admitted again before it is forgotten and deleted. Columns are set directly,
    // since set() would add to the log.
    for (; m_log.size() > mark.log; m_log.pop_back()) {
        const Entry &entry = m_log.back();
        if (entry.column == Entry::Removed) {
            entry.row->removed = false;
            entry.table->admit(entry.row);
        } else if (entry.column == Entry::Inserted) {
            entry.table->forget(entry.row);
            delete entry.row;
        } else {
            entry.table->columns[entry.column].set(*entry.row, entry.old);
        }
    }
}

// The value that an entry has set and the old one change places. A new row keeps its values, since it belongs to the edit alone.
void Edit::swap(Entry &entry, bool rowIsThere)
{
    if (entry.column >= 0) {
        if (!entry.row->listed)
            return;
        const Column &field = entry.table->columns[entry.column];
        FieldValue value = field.get(*entry.row);
        field.set(*entry.row, entry.old);
        entry.old = std::move(value);
        return;
    }
    entry.row->removed = !rowIsThere;
    if (rowIsThere)
        entry.table->admit(entry.row);
    else
        entry.table->forget(entry.row);
}

// Runs backwards. With a column set from 1 to 2 to 3, the entries hold 1 and 2; the row goes to 2,
// then 1, and the entries now hold 2 and 3. repeat() runs forwards through these and restores
// both.
void Edit::takeBack()
{
    for (auto entry = m_log.rbegin(); entry != m_log.rend(); ++entry)
        swap(*entry, entry->column == Entry::Removed);
}

void Edit::repeat()
{
    for (Entry &entry : m_log)
        swap(entry, entry.column == Entry::Inserted);
}

// New rows stay as they are, and of removed ones only the keys matter. So only changed rows need copies.
std::vector<RowChange> Edit::repeated(std::vector<RowChange> changes, std::vector<std::unique_ptr<Row>> &copies) const
{
    // Finds the copy by the original row, to which the log still points. The changes point into
    // copies, which must therefore live as long as they do.
    QHash<const Row *, Row *> changed;
    for (RowChange &change : changes) {
        if (change.kind != RowChange::Changed)
            continue;
        Row &copy = *copies.emplace_back(change.table->newRow());
        // The first column is taken to be the id. Besides it and the number, a copy gets only the
        // columns in the log.
        const Column &id = change.table->columns.front();
        id.set(copy, id.get(*change.row));
        copy.number = change.row->number;
        changed.insert(std::exchange(change.row, &copy), &copy);
    }
    // After takeBack() the entries hold the new values, and in log order the last one set wins.
    for (const Entry &entry : m_log) {
        if (Row *copy = changed.value(entry.row); copy && entry.column >= 0)
            entry.table->columns[entry.column].set(*copy, entry.old);
    }
    return changes;
}

void Edit::dropStoredValues()
{
    // An insertion, a removal or a set stored column clears all stored columns of the row. Other
    // entries can't have brought in a large value.
    for (const Entry &entry : m_log) {
        if (entry.column != Entry::Inserted && entry.column != Entry::Removed && !entry.table->columns[entry.column].stored)
            continue;
        for (const Column &column : entry.table->columns) {
            if (column.stored)
                column.set(*entry.row, NotHere());
        }
    }
}

void Edit::runAfterCommit()
{
    for (const auto &action : m_afterCommit)
        attempt(action);
}
