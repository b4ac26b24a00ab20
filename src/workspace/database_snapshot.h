#pragma once

#include "base/files.h"

// Another connection keeps the database busy. Trying again later may help.
class DatabaseBusy : public PeloraError {
public:
    using PeloraError::PeloraError;
};

// Copies a workspace's database as of one moment, while it is in use, to a path in the destination; missing folders are made.
// The copy gets its name only when it is whole and checked, and is on the disk when this returns. A failure leaves no file.
void snapshotDatabase(const Folder &workspace, const Folder &destination, const QString &path);
