#include "store/library_history.h"

#include <numeric>

static constexpr std::size_t mostSteps = 100;
static constexpr qint64 mostBytes = 16 << 20;

qint64 LibraryEdit::size() const
{
    qint64 size = 0;
    for (const Patch &patch : patches) {
        for (const auto &record : {patch.before, patch.after}) {
            if (!record)
                continue;
            size += 256;
            for (const auto &[column, value] : record->fields)
                size += sizeOf(value);
        }
    }
    return size;
}

// Generations and links are never taken back, and of a job only where its outputs go.
static bool isRecorded(const AnyTable &table, int column)
{
    constexpr LibraryTables whole = LibraryTable::projects | LibraryTable::assets | LibraryTable::savedReferences
        | LibraryTable::contactSheets | LibraryTable::sequences;
    return whole.testFlag(table.flag) || (table.flag == LibraryTable::jobs && column == columnOf(&GenerationJob::projectID));
}

static LibraryRecord wholeRecord(const RowChange &change)
{
    LibraryRecord record{change.table->flag, change.table->idOf(*change.row), {}};
    for (std::size_t column = 0; column < change.table->columns.size(); ++column) {
        if (isRecorded(*change.table, int(column)))
            record.fields.emplace_back(column, change.table->columns[column].get(*change.row));
    }
    for (const auto &[column, old] : change.before) {
        const auto field = std::find_if(
            record.fields.begin(), record.fields.end(), [column = column](const auto &field) { return field.first == column; });
        if (field != record.fields.end())
            field->second = old;
    }
    return record;
}

// An asset that an edit made isn't removed by Undo: it goes to the Trash.
static LibraryEdit::Patch addedAsset(const Asset &asset)
{
    const int deletedAt = columnOf(&Asset::deletedAt);
    return {LibraryRecord{LibraryTable::assets, asset.id, {{deletedAt, Date::now()}}},
        LibraryRecord{LibraryTable::assets, asset.id, {{deletedAt, FieldForm<std::optional<Date>>::wrap(asset.deletedAt)}}}};
}

static std::optional<LibraryEdit::Patch> patchOf(const RowChange &change)
{
    if (change.kind == RowChange::Changed) {
        LibraryRecord before{change.table->flag, change.table->idOf(*change.row), {}};
        LibraryRecord after = before;
        for (const auto &[column, old] : change.before) {
            if (isRecorded(*change.table, column)) {
                before.fields.emplace_back(column, old);
                after.fields.emplace_back(column, change.table->columns[column].get(*change.row));
            }
        }
        if (before.fields.empty())
            return std::nullopt;
        return LibraryEdit::Patch{before, after};
    }
    if (change.kind == RowChange::Inserted && change.as<Asset>())
        return addedAsset(*change.as<Asset>());
    const LibraryRecord record = wholeRecord(change);
    if (record.fields.empty())
        return std::nullopt;
    return change.kind == RowChange::Inserted ? LibraryEdit::Patch{std::nullopt, record}
                                              : LibraryEdit::Patch{record, std::nullopt};
}

void LibraryHistory::remember(const UndoStep &step, const std::vector<RowChange> &changes)
{
    if (step.name.isEmpty())
        return;
    LibraryEdit edit{step.name, {}};
    for (const RowChange &change : changes) {
        if (!step.recorded.testFlag(change.table->flag))
            continue;
        if (const auto patch = patchOf(change))
            edit.patches.push_back(*patch);
    }
    remember(std::move(edit));
}

void LibraryHistory::rememberAddedAssets(const Rows<Asset> &assets, const QString &name)
{
    LibraryEdit edit{name, {}};
    for (const Asset *asset : assets)
        edit.patches.push_back(addedAsset(*asset));
    remember(std::move(edit));
}

void LibraryHistory::remember(LibraryEdit edit)
{
    if (edit.patches.empty())
        return;
    m_redo.clear();
    m_undo.push_back(std::move(edit));
    qint64 size = std::accumulate(
        m_undo.begin(), m_undo.end(), qint64(0), [](qint64 sum, const LibraryEdit &edit) { return sum + edit.size(); });
    while (m_undo.size() > mostSteps || size > mostBytes) {
        size -= m_undo.front().size();
        m_undo.erase(m_undo.begin());
    }
    Q_EMIT changed();
}

void LibraryHistory::clear()
{
    m_undo.clear();
    m_redo.clear();
    Q_EMIT changed();
}
