#pragma once

#include "app/media_drop.h"
#include "base/settings.h"
#include "providers/fal_catalog.h"
#include "store/curation.h"
#include "store/thumbnail_upkeep.h"
#include "store/undo.h"
#include "store/workspace_backup.h"
#include "store/workspace_state.h"
#include "store/workspaces.h"

// What views work with: the open library, its operations, and what the window shows of it. Each needs only those above it.
struct Services {
    explicit Services(const QString &settingsFolder)
        : settings(settingsFolder)
    {
    }

    Settings settings;
    HttpSession http;
    LibraryStore store;
    ThumbnailUpkeep thumbnails{store};
    Workspaces workspaces{store, settings};
    FalCatalog catalog{settings};
    Curation curation{store};
    Projects projects{store};
    Undo undo{store};
    WorkspaceState state{store, settings};
    GalleryModel items{store, state, catalog};
    GallerySelection selection{items, state};
    MediaImport import{store};
    MediaDrop drop{store, projects, import, selection};
    WorkspaceBackup backup{store, thumbnails};
};
