#pragma once

#include "base/files.h"

// SQLite keeps the newest changes of a library in a log beside it, also after a crash, and takes them up at the next opening.
// What copies or syncs a folder may bring one of the two files without the other, and any log beside a library would be taken
// for its own, and damage it.
inline constexpr QLatin1String libraryLog(".pelora/library.store-wal");

// Sets a log aside that is surely of an earlier library, which the present one has replaced.
void setForeignLogAside(const Folder &workspace);

// Whether the log of a library only counts changes, and holds none.
bool logChangesNothing(const Folder &workspace);
