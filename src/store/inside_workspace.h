#pragma once

#include "base/error.h"

// Workspaces::chooseWorkspace() was given a folder without a library of its own inside a workspace. A library made there would be
// empty, as if everything were gone, so whoever shows this offers the workspace around it.
class InsideWorkspace : public PeloraError {
public:
    InsideWorkspace(const QString &folder, const QString &workspace);
    const QString folder;
    const QString workspace;
};
