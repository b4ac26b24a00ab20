/*
 * Creates, renames, archives and deletes projects, and renames or moves the files of items, by
 * changing records inside edits of the Library. The short changes run one synchronous edit, and
 * deletion hands one callback to editMany(). Renaming and moving items give moveFiles() two
 * callbacks: the first checks the request and returns a function that plans the file moves, the
 * second writes the new paths to the records. Both share local variables of the coroutine, so the
 * plan must be complete before the second reads it.
 */
#include "store/projects.h"

#include "model/file_types.h"
#include "model/references.h"
#include "store/lookups.h"

#include <QFileInfo>

#include <algorithm>

// White space at the ends goes, so " Film " becomes "Film", while a name of nothing but spaces
// throws. Both callers run this before they open their edit, so a bad name leaves nothing to roll
// back.
static QString trimmedName(const QString &name)
{
    const QString trimmed = name.trimmed();
    if (trimmed.isEmpty())
        throw PeloraError(u"Give your project a name."_s);
    return trimmed;
}

QUuid Projects::createProject(const QString &name)
{
    Library &library = m_store.requireLibrary();
    const QString trimmed = trimmedName(name);
    return library.edit({u"Create Project"_s, LibraryTable::projects}, [&](Edit &edit) {
        const QString folder = WorkspaceFiles{library.workspace()}.createProjectFolder(trimmed);
        // The folder is on disk, where undoing the records doesn't reach it. Its removal is
        // registered before the insert, or a failed insert would leave a folder that no project
        // names. The path is captured by value, as the local variable may be gone by then.
        edit.onRollback([&library, folder] { library.workspace().removeAll(folder); });
        return edit.insert(Project(trimmed, folder))->id;
    });
}

void Projects::renameProject(const QUuid &projectID, const QString &name)
{
    const QString trimmed = trimmedName(name);
    m_store.requireLibrary().edit({u"Rename Project"_s, LibraryTable::projects}, [&](Edit &edit) {
        const Project *project = required(m_store.tables().projects, projectID);
        if (project->name == trimmed)
            return; // or it would be a step of Undo that changes nothing
        edit.set(project, &Project::name, trimmed);
        edit.set(project, &Project::updatedAt, Date::now());
    });
}

// Works both ways: false brings the project back. deleteArchivedProject() refuses a project unless
// this flag is set.
void Projects::archiveProject(const QUuid &projectID, bool archived)
{
    m_store.requireLibrary().edit({u"Archive Project"_s, LibraryTable::projects}, [&](Edit &edit) {
        const Project *project = required(m_store.tables().projects, projectID);
        edit.set(project, &Project::archived, archived);
        edit.set(project, &Project::updatedAt, Date::now());
    });
}

namespace {

// In lower case, so that names whose handles differ only in case clash in the set of taken ones.
QString handleOf(const QString &name)
{
    return ReferenceBinding::handle(name).toLower();
}

// Prompts call a reference by its handle, so what was unique in its project may not be so among those of all projects.
void shareReferences(Edit &edit, const Tables &tables, const Project &project, Date now)
{
    // One pass sorts the references: the global ones keep their names and fill the set, those of
    // the project have to give way to them.
    QSet<QString> taken;
    Rows<SavedReference> shared;
    for (const SavedReference *reference : tables.savedReferences.rows()) {
        if (!reference->projectID)
            taken.insert(handleOf(reference->name));
        else if (reference->projectID == project.id)
            shared.append(reference);
    }
    // The ID decides who chooses first, so which of two clashing references keeps its name doesn't
    // hang on the order of the rows.
    std::ranges::sort(shared, {}, [](const SavedReference *reference) { return uuidText(reference->id); });
    for (const SavedReference *reference : std::as_const(shared)) {
        QString name = reference->name;
        // The plain name is tried first, then the one with the project, then numbers from 2 up. If
        // "Hero" is taken, that of the project "Film" becomes "Hero Film", and if this is taken
        // too, "Hero Film 2". Each try starts from the stored name, so endings don't pile up.
        for (int number = 1; taken.contains(handleOf(name)); ++number) {
            name = reference->name + u' ' + project.name;
            if (number > 1)
                name += u' ' + QString::number(number);
        }
        // Counts for the references that follow in this loop, too.
        taken.insert(handleOf(name));
        edit.set(reference, &SavedReference::name, name);
        edit.set(reference, &SavedReference::projectID, std::nullopt);
        edit.set(reference, &SavedReference::updatedAt, now);
    }
}

// A condition for where(). An empty optional never equals an ID, so records without a project
// don't match.
auto isIn(const QUuid &projectID)
{
    return [projectID](const std::optional<QUuid> &place) { return place == projectID; };
}

// What lies in the Trash already keeps its date.
template<class Record>
void trashAll(Edit &edit, const RecordTable<Record> &table, const QUuid &projectID, Date now)
{
    for (const Record *row : table.template where<&Record::projectID>(isIn(projectID))) {
        // Rows in the Trash lose the project as well, since its record is about to be removed.
        edit.set(row, &Record::projectID, std::nullopt);
        if (isLive(row))
            edit.set(row, &Record::deletedAt, std::optional(now));
        // Lets the template also take records that have no updatedAt.
        if constexpr (requires { &Record::updatedAt; })
            edit.set(row, &Record::updatedAt, now);
    }
}

} // namespace

// The ID comes by value, since a reference might dangle once the coroutine has been suspended.
QCoro::Task<> Projects::deleteArchivedProject(QUuid projectID)
{
    m_store.requireLibrary();
    // The shared pointer keeps the library alive during the wait below, even if the store lets go
    // of it. The references to its tables depend on that.
    const std::shared_ptr<Library> library = m_store.library();
    library->requireNoBackup();
    const Tables &tables = library->tables();
    const Project *project = tables.projects.record(projectID);
    if (!project)
        throw PeloraError(u"Project unavailable."_s);
    if (!project->archived)
        throw PeloraError(u"Archive the project before deleting it."_s);
    // Asked before this deletion registers work of its own in the next step.
    if (m_store.isBusy())
        throw PeloraError(u"Wait for generations, imports and exports to finish before deleting a project."_s);

    const auto running = m_store.begin(LibraryStore::Work::Local);
    UndoStep step(u"Delete Project"_s);
    step.unlinked = m_store.linkedTo(projectID);
    const std::function<void(Edit &)> remove = [&](Edit &edit) {
        const Project *project = required(tables.projects, projectID);
        // One time for all rows, so that what this deletion puts in the Trash bears the same date.
        const Date now = Date::now();
        trashAll(edit, tables.assets, projectID, now);
        trashAll(edit, tables.contactSheets, projectID, now);
        trashAll(edit, tables.sequences, projectID, now);
        // Has to come before the project is removed, for a clashing reference takes the project's
        // name into its own.
        shareReferences(edit, tables, *project, now);
        // Jobs don't go to the Trash. They only lose the project, so that they don't name a record
        // that is gone.
        for (const GenerationJob *job : tables.jobs.where<&GenerationJob::projectID>(isIn(projectID)))
            edit.set(job, &GenerationJob::projectID, std::nullopt);
        edit.remove(project);
        // Runs only once the edit is committed, so a deletion that fails leaves the links as they
        // were. The list is captured by value, and the undo step holds its own copy.
        edit.afterCommit([&store = m_store, unlinked = step.unlinked] { store.unlink(unlinked); });
    };
    co_await library->editMany(step, remove);
}

// People type "Sunset.png", but also "Mr. Smith" and "Hero v1.2".
static QString withoutExtension(const QString &name)
{
    // Only the last dot counts, and only if fileType() knows what follows it: "Hero v1.2" is asked
    // about "2" and stays whole. Without a dot the index is -1 and the name is returned as it is.
    const qsizetype dot = name.lastIndexOf(u'.');
    return dot >= 0 && fileType(name.mid(dot + 1)) ? name.left(dot) : name;
}

// Two names that differ only in case may do here, but the workspace couldn't be copied to many other disks. withoutCase() would
// go too far for that: it takes a Turkish "ı" for an "i".
static void refuseAlike(const Folder &workspace, const FileMove &move)
{
    if (!workspace.isFile(move.from))
        return; // which is told otherwise
    // Section -1 is what follows the last slash, and 0 to -2 the folder before it:
    // "Film/imported/a.png" gives "a.png" and "Film/imported".
    const QString old = move.from.section(u'/', -1), renamed = move.to.section(u'/', -1);
    for (const QString &name : workspace.names(move.from.section(u'/', 0, -2))) {
        // The file's own old name doesn't count as a clash here, or a change of case alone would
        // be refused.
        if (name != old && name.compare(renamed, Qt::CaseInsensitive) == 0)
            refuseTakenName();
    }
}

QCoro::Task<> Projects::renameItem(QUuid assetID, QString name, std::shared_ptr<Library> library)
{
    // Settled before the first wait, so the item is renamed in the library it was found in, even
    // if another is opened meanwhile. With none open, nothing happens.
    if (!library)
        library = m_store.library();
    if (!library)
        co_return;
    const auto running = m_store.begin(LibraryStore::Work::Local);
    // Asked twice: a generation may begin while the file is being renamed.
    const auto refuseInUse = [&] {
        if (isReferenceInUse(*library, {assetID}))
            throw PeloraError(u"Wait for generations using this reference to finish before renaming it."_s);
    };
    // Set by the first callback and read by the second, so that record and file get the same path.
    QString renamed;
    const std::function<Library::FindMoves()> moves = [&]() -> Library::FindMoves {
        const QString old = required(library->tables().assets, assetID)->localFilePath;
        refuseInUse();
        const QString extension = QFileInfo(old).suffix();
        // Folder and extension are those of the old path, whatever was typed:
        // "Film/generated/a.png" renamed to "Sunset.png" or "Sunset" becomes
        // "Film/generated/Sunset.png".
        renamed = old.left(old.lastIndexOf(u'/') + 1) + WorkspaceFiles::safeName(withoutExtension(name))
            + (extension.isEmpty() ? QString() : u'.' + extension);
        // Must come before exists(), which would take the file itself for one that is in the way.
        if (renamed == old)
            return {};
        if (library->workspace().exists(renamed))
            refuseTakenName();
        // Holds copies only, since the search for moves runs on a worker, away from the records.
        return [move = FileMove{old, renamed}, workspace = library->workspace()] {
            refuseAlike(workspace, move);
            return QList{move};
        };
    };
    const std::function<void()> edit = [&] {
        refuseInUse();
        library->edit({u"Rename Item"_s, LibraryTable::assets},
            [&](Edit &edit) { edit.set(required(library->tables().assets, assetID), &Asset::localFilePath, renamed); });
    };
    if (!co_await library->moveFiles(moves, edit))
        throw PeloraError(u"The file of this item is missing."_s);
}

namespace {

// One item on its way: itemsToMove() sets the target folder, movesOf() makes it a full path, and
// the edit in moveItems() writes the result to the record.
struct MovedItem {
    QUuid id;
    FileMove file;                     // at first only to a folder
    std::optional<FileMove> thumbnail; // none if it is missing: it can be drawn again
};

// The items that aren't there yet.
std::vector<MovedItem> itemsToMove(const Library &library, const QList<QUuid> &assetIDs, std::optional<QUuid> projectID)
{
    const QString folder = projectID ? required(library.tables().projects, *projectID)->rootFolder : u"Inbox"_s;
    std::vector<MovedItem> items;
    QSet<QUuid> known;
    for (const QUuid &id : assetIDs) {
        const Asset *asset = required(library.tables().assets, id);
        // Passes over items that are there already, and repeated IDs: a file can't be moved a
        // second time from a place it has left.
        if (asset->projectID == projectID || known.contains(id))
            continue;
        known.insert(id);
        MovedItem item{id, {asset->localFilePath, folder + (asset->importedAt ? u"/imported"_s : u"/generated"_s)}, {}};
        // This path is made from the ID, so unlike the file it needs no search for a free name.
        if (asset->thumbnailFilePath)
            item.thumbnail = FileMove{*asset->thumbnailFilePath, thumbnailPath(folder, id)};
        items.push_back(item);
    }
    return items;
}

// Runs on a worker, and finds free names for the files.
QList<FileMove> movesOf(std::vector<MovedItem> &items, const Folder &workspace)
{
    UniqueNames names(workspace);
    QList<FileMove> moves;
    for (MovedItem &item : items) {
        // The name is parted at its last dot: "Hero v1.2.png" gives "Hero v1.2" and "png".
        const QFileInfo file(item.file.from);
        item.file.to = names.uniquePath(item.file.to, file.completeBaseName(), file.suffix());
        moves.append(item.file);
        // Dropped from the item and not just from the moves, so the record ends up without a
        // thumbnail instead of with a path to nothing.
        if (item.thumbnail && !workspace.isFile(item.thumbnail->from))
            item.thumbnail.reset();
        if (item.thumbnail)
            moves.append(*item.thumbnail);
    }
    return moves;
}

} // namespace

QCoro::Task<> Projects::moveItems(QList<QUuid> assetIDs, std::optional<QUuid> projectID)
{
    const std::shared_ptr<Library> library = m_store.library();
    if (!library)
        co_return;
    const auto running = m_store.begin(LibraryStore::Work::Local);
    const auto refuseInUse = [&] {
        if (isReferenceInUse(*library, assetIDs))
            throw PeloraError(u"Wait for generations using these references to finish."_s);
    };
    // Must outlive both callbacks and the worker, which completes the items through a reference.
    // The first callback assigns the list instead of adding to it, so a repeated call would leave
    // no doubles.
    std::vector<MovedItem> items;
    const std::function<Library::FindMoves()> moves = [&]() -> Library::FindMoves {
        refuseInUse();
        items = itemsToMove(*library, assetIDs, projectID);
        return [&items, workspace = library->workspace()] { return movesOf(items, workspace); };
    };
    const std::function<void()> edit = [&] {
        refuseInUse();
        library->edit({u"Move Items"_s, LibraryTable::assets}, [&](Edit &edit) {
            for (const MovedItem &item : items) {
                const Asset *asset = required(library->tables().assets, item.id);
                edit.set(asset, &Asset::localFilePath, item.file.to);
                edit.set(asset, &Asset::thumbnailFilePath, item.thumbnail ? std::optional(item.thumbnail->to) : std::nullopt);
                edit.set(asset, &Asset::projectID, projectID);
            }
            // Only the project that receives the items counts as updated, not those they leave.
            if (projectID)
                edit.set(required(library->tables().projects, *projectID), &Project::updatedAt, Date::now());
        });
    };
    if (!co_await library->moveFiles(moves, edit))
        throw PeloraError(u"The items can’t be moved: a file is missing, or its new place is taken."_s);
}
