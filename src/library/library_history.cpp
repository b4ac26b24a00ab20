#include "library/library_history.h"

#include "base/task.h"
#include "library/library.h"

#include <algorithm>
#include <numeric>

static constexpr std::size_t mostSteps = 100;
static constexpr qint64 mostBytes = 16 << 20;

static qint64 bytesOf(const LibraryEdit &edit)
{
    qint64 size = 64 * edit.unlinked.size();
    for (const LibraryEdit::Patch &patch : edit.patches) {
        for (const auto *record : {&patch.before, &patch.after}) {
            if (!*record)
                continue;
            size += 256;
            for (const auto &[column, value] : (*record)->fields)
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

static FieldValue *fieldOf(LibraryRecord &record, int column)
{
    const auto field =
        std::find_if(record.fields.begin(), record.fields.end(), [&](const auto &field) { return field.first == column; });
    return field == record.fields.end() ? nullptr : &field->second;
}

static LibraryRecord wholeRecord(const RowChange &change)
{
    LibraryRecord record{change.table->flag, change.table->idOf(*change.row), {}};
    for (std::size_t column = 0; column < change.table->columns.size(); ++column) {
        if (isRecorded(*change.table, int(column)))
            record.fields.emplace_back(column, change.table->columns[column].get(*change.row));
    }
    for (const auto &[column, old] : change.before) {
        if (FieldValue *value = fieldOf(record, column))
            *value = old;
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
        before.fields.reserve(change.before.size());
        after.fields.reserve(change.before.size());
        for (const auto &[column, old] : change.before) {
            if (isRecorded(*change.table, column)) {
                before.fields.emplace_back(column, old);
                after.fields.emplace_back(column, change.table->columns[column].get(*change.row));
            }
        }
        if (before.fields.empty())
            return std::nullopt;
        return LibraryEdit::Patch{std::move(before), std::move(after)};
    }
    if (change.as<GenerationJob>())
        return std::nullopt; // it may have been paid for, and no step holds all of it
    if (change.kind == RowChange::Inserted && change.as<Asset>())
        return addedAsset(*change.as<Asset>());
    const LibraryRecord record = wholeRecord(change);
    if (record.fields.empty())
        return std::nullopt;
    return change.kind == RowChange::Inserted ? LibraryEdit::Patch{std::nullopt, record}
                                              : LibraryEdit::Patch{record, std::nullopt};
}

LibraryHistory::Patches LibraryHistory::patches(const UndoStep &step, const std::vector<RowChange> &changes)
{
    Patches patches;
    if (step.name.isEmpty())
        return patches;
    patches.reserve(changes.size());
    for (const RowChange &change : changes) {
        if (!step.recorded.testFlag(change.table->flag))
            continue;
        if (auto patch = patchOf(change))
            patches.push_back(std::move(*patch));
    }
    return patches;
}

void LibraryHistory::remember(const UndoStep &step, Patches patches, quint64 asked)
{
    if (!step.forEachRow || patches.size() > mostSteps)
        return remember({step.name, std::move(patches), asked, step.unlinked, step.gesture});
    for (const LibraryEdit::Patch &patch : patches)
        remember({step.name, {patch}, asked});
}

void LibraryHistory::rememberAddedAssets(const Rows<Asset> &assets, const QString &name)
{
    LibraryEdit edit{name, {}, tick()};
    for (const Asset *asset : assets)
        edit.patches.push_back(addedAsset(*asset));
    remember(std::move(edit));
}

// A step may hold thousands of values, which take a while to free.
static void drop(std::vector<LibraryEdit> steps)
{
    if (!steps.empty())
        onWorker([gone = std::move(steps)] {});
}

void LibraryHistory::remember(LibraryEdit edit)
{
    if (edit.patches.empty())
        return;
    drop(std::exchange(m_redo, {}));
    if (!join(edit))
        m_undo.push_back(std::move(edit));
    m_undo.back().bytes = bytesOf(m_undo.back());
    qint64 size = std::accumulate(
        m_undo.begin(), m_undo.end(), qint64(0), [](qint64 sum, const LibraryEdit &edit) { return sum + edit.bytes; });
    auto kept = m_undo.begin();
    for (; std::size_t(m_undo.end() - kept) > mostSteps || size > mostBytes; ++kept)
        size -= kept->bytes;
    drop({std::make_move_iterator(m_undo.begin()), std::make_move_iterator(kept)});
    m_undo.erase(m_undo.begin(), kept);
    Q_EMIT changed();
}

bool LibraryHistory::join(const LibraryEdit &edit)
{
    if (!edit.gesture || m_undo.empty() || m_undo.back().gesture != edit.gesture)
        return false;
    LibraryEdit joined = m_undo.back();
    for (const LibraryEdit::Patch &patch : edit.patches) {
        if (!patch.before || !patch.after)
            return false;
        const auto earlier = std::ranges::find_if(joined.patches, [&](const LibraryEdit::Patch &earlier) {
            return earlier.after && earlier.after->kind == patch.after->kind && earlier.after->id == patch.after->id;
        });
        if (earlier == joined.patches.end())
            return false;
        for (std::size_t i = 0; i < patch.after->fields.size(); ++i) {
            const auto &[column, value] = patch.after->fields[i];
            if (FieldValue *known = fieldOf(*earlier->after, column)) {
                *known = value;
            } else {
                earlier->before->fields.push_back(patch.before->fields[i]);
                earlier->after->fields.emplace_back(column, value);
            }
        }
    }
    joined.name = edit.name;
    m_undo.back() = std::move(joined);
    return true;
}

void LibraryHistory::clear()
{
    drop(std::exchange(m_undo, {}));
    drop(std::exchange(m_redo, {}));
    Q_EMIT changed();
}

namespace {

// What a row is to become: undoing an edit brings back how it was before, redoing it how it was afterwards.
const std::optional<LibraryRecord> &target(const LibraryEdit::Patch &patch, bool redo)
{
    return redo ? patch.after : patch.before;
}

template<class Record>
void detach(const RecordTable<Record> &table, const QSet<QUuid> &projects, bool redo, LibraryEdit &step)
{
    QSet<QUuid> known;
    for (const LibraryEdit::Patch &patch : step.patches)
        known.insert(patch.before ? patch.before->id : patch.after->id);
    const int projectID = columnOf(&Record::projectID);
    table.template each<&Record::id, &Record::projectID>([&](const QUuid &id, const std::optional<QUuid> &project) {
        if (!project || !projects.contains(*project) || known.contains(id))
            return;
        const LibraryRecord attached{tableOf<Record>, id, {{projectID, *project}}};
        const LibraryRecord detached{tableOf<Record>, id, {{projectID, FieldValue()}}};
        step.patches.push_back(redo ? LibraryEdit::Patch{attached, detached} : LibraryEdit::Patch{detached, attached});
    });
}

// Rows that joined a project since the step made it leave it with the project, and come back with it.
void detachFromRemovedProjects(const Tables &tables, bool redo, LibraryEdit &step)
{
    QSet<QUuid> projects;
    for (const LibraryEdit::Patch &patch : step.patches) {
        if (!target(patch, redo) && target(patch, !redo)->kind == LibraryTable::projects)
            projects.insert(target(patch, !redo)->id);
    }
    if (projects.isEmpty())
        return;
    detach(tables.assets, projects, redo, step);
    detach(tables.jobs, projects, redo, step);
    detach(tables.savedReferences, projects, redo, step);
    detach(tables.contactSheets, projects, redo, step);
    detach(tables.sequences, projects, redo, step);
}

using LostValues = std::vector<std::pair<FieldValue *, FieldValue>>; // and what they were

// A worker looks which thumbnails are still there: the others can be drawn again.
Library::FindMoves filesToMove(const Library &library, bool redo, LibraryEdit &step, LostValues &lost)
{
    static const int localFilePath = columnOf(&Asset::localFilePath);
    static const int thumbnailFilePath = columnOf(&Asset::thumbnailFilePath);
    QList<FileMove> moves;
    std::vector<std::pair<FieldValue *, QString>> thumbnails; // what the step makes of them, and where they are now
    for (LibraryEdit::Patch &patch : step.patches) {
        auto &record = redo ? patch.after : patch.before;
        const Asset *asset =
            record && record->kind == LibraryTable::assets ? library.tables().assets.record(record->id) : nullptr;
        if (!asset)
            continue;
        const FieldValue *file = fieldOf(*record, localFilePath);
        if (file && *file != FieldValue(asset->localFilePath))
            moves.append({asset->localFilePath, std::get<QString>(*file)});
        FieldValue *thumbnail = fieldOf(*record, thumbnailFilePath);
        if (thumbnail && asset->thumbnailFilePath && std::holds_alternative<QString>(*thumbnail))
            thumbnails.emplace_back(thumbnail, *asset->thumbnailFilePath);
    }
    if (moves.isEmpty() && thumbnails.empty())
        return {};
    return [workspace = library.workspace(), moves, thumbnails, &lost] {
        QList<FileMove> all = moves;
        for (const auto &[thumbnail, now] : thumbnails) {
            if (!workspace.isFile(now))
                lost.emplace_back(thumbnail, std::exchange(*thumbnail, FieldValue()));
            else if (*thumbnail != FieldValue(now))
                all.append({now, std::get<QString>(*thumbnail)});
        }
        return all;
    };
}

void write(Edit &edit, const LibraryRecord &record)
{
    AnyTable &table = edit.table(record.kind);
    if (Row *row = table.find(record.id)) {
        for (const auto &[column, value] : record.fields)
            edit.set(table, *row, column, value);
        return;
    }
    // Only a whole record makes a row again. Of an asset without a path, the file would be the workspace itself.
    if (record.fields.front().first != 0)
        throw PeloraError(u"The history item is no longer available."_s);
    std::unique_ptr<Row> row = table.newRow();
    for (const auto &[column, value] : record.fields)
        table.columns[column].set(*row, value);
    edit.insert(table, std::move(row));
}

} // namespace

QCoro::Task<> LibraryHistory::apply(std::shared_ptr<Library> library, HistoryAction action)
{
    const bool redo = action == HistoryAction::redo;
    std::vector<LibraryEdit> &source = redo ? m_redo : m_undo;
    std::optional<LibraryEdit> step; // off its stack: other edits may be remembered before the files have moved
    std::size_t remembered = 0;      // how many patches it had there
    LostValues lost;
    // This call may have to wait, and the user goes on editing. Those edits lie on top of the stack by then, but the one to be
    // undone is the newest that was there when this was called.
    const auto behindEarlier = [asked = tick()](std::vector<LibraryEdit> &steps) {
        return std::find_if(steps.rbegin(), steps.rend(), [&](const LibraryEdit &step) { return step.asked < asked; }).base();
    };
    const std::function<Library::FindMoves()> moves = [&]() -> Library::FindMoves {
        const auto behind = behindEarlier(source);
        if (behind == source.begin())
            return {};
        step = std::move(*(behind - 1));
        source.erase(behind - 1);
        remembered = step->patches.size();
        detachFromRemovedProjects(library->tables(), redo, *step);
        return filesToMove(*library, redo, *step, lost);
    };
    const std::function<void()> edit = [&] {
        if (!step)
            return; // the calls before this one took the last
        library->edit([&](Edit &edit) {
            for (const LibraryEdit::Patch &patch : step->patches) {
                if (const auto &record = target(patch, redo)) {
                    write(edit, *record);
                } else {
                    AnyTable &table = edit.table(target(patch, !redo)->kind);
                    if (Row *row = table.find(target(patch, !redo)->id))
                        edit.remove(table, *row);
                }
            }
        });
    };

    std::exception_ptr error;
    try {
        if (!co_await library->moveFiles(moves, edit))
            throw PeloraError(u"A file needed for Undo or Redo is missing, or its destination is occupied."_s);
    } catch (...) {
        error = std::current_exception();
    }
    if (step) {
        if (error) { // it is to be as it was
            for (auto &[field, value] : lost)
                *field = std::move(value);
            step->patches.resize(remembered);
        }
        std::vector<LibraryEdit> &steps = error ? source : redo ? m_undo : m_redo;
        const ProjectLinks::Projects unlinked = step->unlinked;
        steps.insert(behindEarlier(steps), std::move(*step));
        if (!error && !unlinked.isEmpty())
            Q_EMIT relinked(unlinked, action);
        Q_EMIT changed();
    }
    if (error)
        std::rethrow_exception(error);
}
