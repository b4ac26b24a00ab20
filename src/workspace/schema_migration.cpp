#include "workspace/schema_migration.h"

#include "base/json.h"
#include "model/request.h"
#include "workspace/database_snapshot.h"
#include "workspace/disk.h"
#include "workspace/foreign_log.h"
#include "workspace/side_file.h"

#include <QFileInfo>
#include <QLocale>
#include <QMap>

#include <sqlite3.h>

namespace {

constexpr QLatin1String versionFile(".pelora/schema-version");
constexpr QLatin1String forgotten("0"); // the version of a missing library that the user has given up

// What the versions added. Rows from before get a new column's default, or nothing. The one other change: since version 2,
// assets and jobs may have no project.
constexpr struct {
    int version;
    const char *table;
    const char *column;
} additions[] = {
    {2, "Project", "archived"},
    {2, "Asset", "statusRaw"},
    {2, "Asset", "sourceTypeRaw"},
    {2, "Asset", "checksum"},
    {3, "ContactSheet", ""},
    {4, "SavedReference", ""},
    {5, "SavedReference", "subject"},
    {6, "Generation", "recipeData"},
    {6, "Generation", "copiedFromAssetID"},
    {6, "GenerationJob", "saveOriginal"},
    {7, "ClipSequence", ""},
    {7, "FileMove", ""},
    {7, "GenerationJob", "remoteStateRaw"},
    {7, "GenerationJob", "sheetDeleted"},
};

// What came after the first libraries of today's version were made. They lack these columns, and get them like older ones.
constexpr struct {
    const char *table;
    const char *column;
} lateColumns[] = {{"GenerationJob", "remoteStateRaw"}, {"GenerationJob", "sheetDeleted"}, {"FileMove", "stamp"}};

int addedIn(const QByteArray &table, const QByteArray &column = "")
{
    for (const auto &addition : additions) {
        if (table == addition.table && column == addition.column)
            return addition.version;
    }
    return 1;
}

[[noreturn]] void refuseNewer()
{
    throw PeloraError(u"This workspace was created by a newer version of Pelora."_s);
}

[[noreturn]] void refuseUnknown()
{
    throw PeloraError(u"This folder holds a library that this version of Pelora can’t read. Nothing was changed."_s);
}

[[noreturn]] void refuseDamaged()
{
    throw PeloraError(
        u"This workspace’s library is damaged. Your media files are untouched. Open a backup of this workspace instead."_s);
}

[[noreturn]] void refuseBusy()
{
    throw PeloraError(u"Workspace is busy. Close other Pelora windows and try again; no migration was started."_s);
}

// The columns of each table, sorted. Derived ones don't count: any release may have others.
using Columns = QMap<QByteArray, QByteArrayList>;

Columns columnsOf(const std::vector<TableSchema> &schema)
{
    Columns all;
    for (const TableSchema &table : schema) {
        QByteArrayList &columns = all[table.name];
        columns.append("n");
        for (const ColumnSchema &column : table.columns) {
            if (column.expression.isEmpty())
                columns.append(column.name);
        }
        std::sort(columns.begin(), columns.end());
    }
    return all;
}

// Triggers, views and all else that no library holds count as tables with a nameless column.
Columns columnsOf(const Database &library)
{
    Columns all;
    Statement things = library.prepare("SELECT name, sql FROM sqlite_schema WHERE sql IS NOT NULL "
                                       "AND sql NOT GLOB 'CREATE TABLE sqlite_*' AND sql NOT GLOB 'CREATE INDEX *'");
    Statement names = library.prepare("SELECT name FROM pragma_table_info(?) WHERE type <> 'ANY' ORDER BY name");
    while (things.step()) {
        const QByteArray name = things.bytes(0);
        QByteArrayList &columns = all[name];
        if (!things.bytes(1).startsWith("CREATE TABLE \"" + name + "\" (")) {
            columns.append("");
            continue;
        }
        names.bind(0, things.text(0));
        while (names.step())
            columns.append(names.bytes(0));
    }
    return all;
}

Columns withoutLateColumns(Columns all)
{
    for (const auto &late : lateColumns) {
        if (all.contains(late.table))
            all[late.table].removeAll(late.column);
    }
    return all;
}

// Another connection of this process may still be closing, which locks the database for a moment.
Database connect(const Folder &workspace, Database::Open mode)
{
    Database library(workspace.absolute(libraryFile), mode);
    library.run("PRAGMA busy_timeout = 10000");
    return library;
}

// To leave no trace: a connection that may write ends by removing the files that reading makes, but also by writing a log that
// a crash has left into the database.
Database connectToLook(const Folder &workspace)
{
    const bool hasLog = workspace.exists(libraryFile + u"-wal"_s);
    return connect(workspace, hasLog ? Database::Open::ToRead : Database::Open::ToWrite);
}

struct Found {
    bool upToDate;
    qint64 size;
};

// Throws unless this is a library of today's version or an older one.
Found inspect(const Folder &workspace)
{
    if (!workspace.isFile(libraryFile))
        refuseUnknown();
    setForeignLogAside(workspace);
    const Database library = connectToLook(workspace);
    const Columns columns = withoutLateColumns(columnsOf(library));
    if (library.integer("PRAGMA user_version") > schemaVersion && columns.contains("GenerationJob"))
        refuseNewer();
    for (int version = schemaVersion; version > 0; --version) {
        if (columns == withoutLateColumns(columnsOf(librarySchemaOf(version))))
            return {hasLibrarySchema(library), library.integer("PRAGMA page_count") * library.integer("PRAGMA page_size")};
    }
    // A file that was cut to nothing has no pages, and SQLite finds no fault with it.
    if (library.integer("PRAGMA page_count") == 0 || !library.faults().isEmpty())
        refuseDamaged();
    refuseUnknown();
}

[[noreturn]] void refuseFullDisk(qint64 needed)
{
    if (needed == 0) // for a new library
        throw PeloraError(u"The disk is full. Free some space and try again."_s);
    throw PeloraError(u"There isn’t enough free space to upgrade this workspace. Make sure that its disk has %1 "
                      "free, then open it again. Nothing was changed."_s.arg(
                          QLocale(QLocale::English).formattedDataSize(needed, 1, QLocale::DataSizeSIFormat)));
}

void create(const Folder &workspace)
{
    constexpr qint64 enough = 1 << 20; // with less, opening the new library could end the program
    if (freeRoom(workspace).value_or(enough) < enough)
        refuseFullDisk(0);
    NewFile file = workspace.newFile(u".pelora"_s);
    {
        Database library(file.path(), Database::Open::New);
        // Were the tables written with a log, nobody would hear that the last write has failed.
        library.run("PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = MEMORY; BEGIN");
        createLibraryTables(library);
        library.run("COMMIT; PRAGMA journal_mode = WAL");
    }
    {
        Database library(file.path(), Database::Open::ToWrite);
        library.run("PRAGMA locking_mode = EXCLUSIVE");
        if (!library.faults().isEmpty())
            refuseFullDisk(0);
    }
    // SQLite would take what is left of a lost library for changes to the new one.
    for (const char *kind : {"-wal", "-journal"}) {
        const QString rest = libraryFile + QLatin1String(kind);
        if (workspace.exists(rest))
            setAside(workspace, rest);
    }
    workspace.remove(libraryFile + u"-shm"_s); // the lost one may still be open, and be using it
    workspace.place(file, libraryFile);
}

// Whether some of a library's files are there. One that is still being copied or synced from another computer lacks the others:
// a new library in its place would soon replace it there, too.
bool holdsThumbnails(const Folder &workspace)
{
    for (const QString &folder : workspace.names({})) {
        try {
            const QString thumbnails = folder + u"/thumbnails"_s;
            const auto found = workspace.info(thumbnails);
            if (!found || found->kind != FileInfo::Kind::Folder)
                continue;
            for (const QString &name : workspace.names(thumbnails)) {
                if (name.endsWith(u".jpg"_s) && !QUuid::fromString(name.chopped(4)).isNull())
                    return true;
            }
        } catch (const FileError &) {
            // A disk's "lost+found" can't be read.
        }
    }
    return false;
}

void copyAside(const Folder &workspace)
{
    try {
        const QString folder = u".pelora/backups/pre-v7-"_s + uuidText(QUuid::createUuid());
        snapshotDatabase(workspace, workspace, folder + u"/library.store"_s);
    } catch (const DatabaseBusy &) {
        refuseBusy();
    } catch (const PeloraError &error) {
        qWarning("%s", qPrintable(error.message()));
        throw PeloraError(u"Could not back up the workspace before upgrading it."_s);
    }
}

bool isCurrent(const Database &library, const TableSchema &table)
{
    Statement made = library.prepare("SELECT group_concat(sql, ';') FROM sqlite_schema WHERE tbl_name = ?");
    made.bind(0, QString::fromLatin1(table.name));
    made.step();
    const QByteArray index = table.createIndex();
    return made.bytes(0) == table.create() + (index.isEmpty() ? "" : ';' + index);
}

// Each generation keeps the request that made it. Before version 6 only its job did.
void fillInRecipes(Database &library)
{
    Statement missing = library.prepare("SELECT Generation.n, requestData FROM Generation JOIN GenerationJob "
                                        "ON GenerationJob.id = Generation.jobID WHERE recipeData IS NULL");
    Statement fill = library.prepare("UPDATE Generation SET recipeData = ? WHERE n = ?");
    while (missing.step()) {
        if (const auto request = decodeJsonIfValid<GenerationRequest>(missing.bytes(1))) {
            fill.bind(0, encodeJson(request->recipe()));
            fill.bind(1, missing.integer(0));
            fill.run();
        }
    }
}

// Makes every table anew that today's statements don't describe. SQLite itself carries the rows over, all in one transaction.
void migrate(const Folder &workspace)
{
    Database library = connect(workspace, Database::Open::ToWrite);
    library.run("PRAGMA journal_mode = WAL; PRAGMA cache_size = -65536; BEGIN IMMEDIATE");
    const Columns old = columnsOf(library);
    for (const TableSchema &table : librarySchema()) {
        if (isCurrent(library, table))
            continue;
        library.run(table.create("Migrated"));
        if (old.contains(table.name)) {
            QByteArrayList columns{"n"};
            QByteArrayList values{"n"};
            for (const ColumnSchema &column : table.columns) {
                if (column.expression.isEmpty() && !old[table.name].contains(column.name))
                    continue;
                columns.append(column.name);
                values.append(column.expression.isEmpty() ? column.name : column.expression);
            }
            library.run("INSERT INTO Migrated (" + columns.join(", ") + ") SELECT " + values.join(", ") + " FROM " + table.name
                + " NOT INDEXED; DROP TABLE " + table.name);
        }
        library.run("ALTER TABLE Migrated RENAME TO " + table.name + ';' + table.createIndex());
    }
    if (!hasLibrarySchema(library))
        refuseUnknown();
    fillInRecipes(library);
    library.run("PRAGMA user_version = " + QByteArray::number(schemaVersion) + "; COMMIT");
}

} // namespace

std::vector<TableSchema> librarySchemaOf(int version)
{
    std::vector<TableSchema> schema = librarySchema();
    if (version == schemaVersion)
        return schema;
    std::erase_if(schema, [&](const TableSchema &table) { return addedIn(table.name) > version; });
    for (TableSchema &table : schema) {
        table.smallColumns.clear();
        std::erase_if(table.columns, [&](const ColumnSchema &column) {
            return !column.expression.isEmpty() || addedIn(table.name, column.name) > version;
        });
        for (ColumnSchema &column : table.columns) {
            if (version == 1 && column.name == "projectID")
                column.definition += " NOT NULL";
        }
    }
    return schema;
}

LibraryMissing::LibraryMissing(const QString &workspace)
    : PeloraError(
        u"The library of “%1”, with its projects, prompts and ratings, is missing. Your media files are "
        "untouched. If this folder is still being copied or synced, wait until that has finished. Otherwise open a backup of "
        "this workspace, or start again with an empty library."_s.arg(workspace.section(u'/', -1)))
    , workspace(workspace)
{
}

bool WorkspaceMigration::hasHadLibrary(const QString &path)
{
    return QFileInfo::exists(path + u'/' + libraryFile) || QFileInfo::exists(path + u'/' + versionFile);
}

void WorkspaceMigration::forgetMissingLibrary(const Folder &workspace)
{
    if (!workspace.exists(libraryFile))
        workspace.write(versionFile, forgotten.latin1());
}

void WorkspaceMigration::requireWhole(const Folder &workspace)
{
    if (connectToLook(workspace).faults().isEmpty())
        return;
    if (isGone(workspace)) // which makes its library look damaged
        throw PeloraError(u"The disk of this workspace can’t be reached."_s);
    refuseDamaged();
}

void WorkspaceMigration::requireWhole(const Database &library)
{
    if (!library.faults().isEmpty())
        refuseDamaged();
}

void WorkspaceMigration::refuseOpening(const DatabaseError &error)
{
    const int kind = error.code & 0xff;
    if (kind == SQLITE_BUSY)
        refuseBusy();
    if (kind == SQLITE_FULL || error.code == SQLITE_IOERR_SHMSIZE)
        refuseFullDisk(0);
    if (error.isDamaged())
        refuseDamaged();
    if (kind == SQLITE_CONSTRAINT)
        refuseUnknown();
    throw PeloraError(u"The library of this workspace couldn’t be opened: %1."_s.arg(error.message()));
}

void WorkspaceMigration::prepare(const Folder &workspace)
{
    const QString current = QString::number(schemaVersion);
    QString recorded;
    try {
        recorded = QString::fromUtf8(workspace.read(versionFile, 1000));
    } catch (const PeloraError &) {
        // Missing or unreadable: the library itself tells.
    }
    if (wholeNumber(recorded.trimmed()).value_or(0) > schemaVersion)
        refuseNewer();

    qint64 needed = 0;
    try {
        if (!workspace.exists(libraryFile)) {
            if (recorded != forgotten && (workspace.exists(versionFile) || holdsThumbnails(workspace)))
                throw LibraryMissing(workspace.path());
            create(workspace);
        } else if (const Found found = inspect(workspace); !found.upToDate || recorded != current) {
            requireWhole(workspace);
            // Room for the copy, the log with the new tables (half as large again), and these beside the old ones.
            needed = found.size * (found.upToDate ? 1 : 4);
            if (freeRoom(workspace).value_or(needed) < needed)
                refuseFullDisk(needed);
            copyAside(workspace);
            if (!found.upToDate)
                migrate(workspace);
        }
    } catch (const DatabaseError &error) {
        if ((error.code & 0xff) == SQLITE_FULL)
            refuseFullDisk(needed);
        refuseOpening(error);
    }
    if (recorded != current)
        workspace.write(versionFile, current.toLatin1());
}
