#include "workspace/database_snapshot.h"

#include "base/database.h"
#include "workspace/foreign_log.h"

static Database open(const QString &path, Database::Open mode, const QString &failure)
{
    try {
        return Database(path, mode);
    } catch (const DatabaseError &error) {
        throw PeloraError(failure + error.message());
    }
}

static void copyDatabase(const QString &from, const QString &to)
{
    const Database source = open(from, Database::Open::ToRead, u"Cannot open the workspace database for backup: "_s);
    Database copy = open(to, Database::Open::New, u"Cannot create the backup database: "_s);
    // Alone with the file, SQLite shares no memory through another one, which network disks can't do.
    copy.run("PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = MEMORY");
    try {
        if (!source.copyTo(copy))
            throw DatabaseBusy(u"The workspace is busy. Backup was not completed."_s);
        renumber(copy); // or what a crash leaves of the workspace's log would count as that of a backup in its place
        copy.run("PRAGMA wal_checkpoint(TRUNCATE)"); // nobody would hear that it fails when the copy is closed
    } catch (const DatabaseError &error) {
        throw PeloraError(u"Cannot snapshot the workspace database: "_s + error.message());
    }
    if (!copy.faults().isEmpty())
        throw PeloraError(u"The backup database did not pass its integrity check."_s);
}

void snapshotDatabase(const Folder &workspace, const Folder &destination, const QString &path)
{
    NewFile copy = destination.newFile({});
    copyDatabase(workspace.absolute(u".pelora/library.store"_s), copy.path());
    destination.makeFolder(path.section(u'/', 0, -2));
    if (!destination.place(copy, path, Folder::Sync::Later))
        throw PeloraError(u"Cannot create the backup database: “%1” exists already."_s.arg(path));
    destination.syncAll(); // its new folders count too
}
