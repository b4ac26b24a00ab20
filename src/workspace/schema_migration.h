#pragma once

#include "base/files.h"
#include "workspace/schema.h"

// The database in which a workspace keeps its library.
inline constexpr QLatin1String libraryFile(".pelora/library.store");

// A workspace has had a library, and that file is gone. An empty one in its place would look as if all items were lost, so
// whoever shows this asks first, and then calls WorkspaceMigration::forgetMissingLibrary().
class LibraryMissing : public PeloraError {
public:
    explicit LibraryMissing(const QString &workspace);
    const QString workspace;
};

namespace WorkspaceMigration {

// Makes the library ready to be opened: creates the first one, and brings one of an older version up to date after copying it
// to ".pelora/backups/". Anything else is refused and left as it was. This takes seconds for a large old library, so call it
// on a worker, holding the workspace's lease. Any workspace will do, not only the open one.
void prepare(const Folder &workspace);
bool hasHadLibrary(const QString &path);
void forgetMissingLibrary(const Folder &workspace);

// Reads every page, and refuses a damaged library. Nothing may be written to one before it has passed.
void requireWhole(const Folder &workspace);
void requireWhole(const Database &library);
// Throws the sentence for a failure of SQLite while a library is being opened.
[[noreturn]] void refuseOpening(const DatabaseError &error);

} // namespace WorkspaceMigration

// The tables of a library as an older version had them.
std::vector<TableSchema> librarySchemaOf(int version);
