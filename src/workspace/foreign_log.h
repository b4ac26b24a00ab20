#pragma once

#include "base/database.h"
#include "base/files.h"

// SQLite keeps the newest changes of a library in a log beside it, also after a crash, and takes them up at the next opening.
// What copies or syncs a folder may bring one of the two files without the other, and any log beside a library would be taken
// for its own, and damage it.
inline constexpr QLatin1String libraryLog(".pelora/library.store-wal");

// Changes only the number by which a library knows its log, in one commit. Before SQLite copies the log into the library, this
// tells the result from what it was when another computer, or a backup, got the first part of that log.
void renumber(Database &library);

// Sets a log aside that is surely not the library's own.
void setForeignLogAside(const Folder &workspace);

// Keeps a log that nothing may play into the library, or delete. Unless it is without changes, it gets the name of another
// version.
void setLogAside(const Folder &workspace);

// Whether a log, given its path, only counts changes to the library, and holds none.
bool logChangesNothing(const Folder &workspace, const QString &log);
