#pragma once

#include "base/files.h"
#include "workspace/schema.h"

// The database in which a workspace keeps its library.
inline constexpr QLatin1String libraryFile(".pelora/library.store");

namespace WorkspaceMigration {

// Makes the library ready to be opened: creates a missing one, and brings one of an older version up to date after copying it
// to ".pelora/backups/". Anything else is refused and left as it was. This takes seconds for a large old library, so call it
// on a worker, holding the workspace's lease. Any workspace will do, not only the open one.
void prepare(const Folder &workspace);

} // namespace WorkspaceMigration

// The tables of a library as an older version had them.
std::vector<TableSchema> librarySchemaOf(int version);
