/*
 * Holds the shared objects by value, in an order that follows their dependence: first the settings
 * and the store, then what works on these, then the parts of the window, and last the bundle for
 * features. They are destroyed in reverse, so an object can still use those above it in its
 * destructor.
 */
#pragma once

#include "base/settings.h"
#include "intake/library_clipboard.h"
#include "providers/fal_catalog.h"
#include "shell/alerts.h"
#include "shell/app_bus.h"
#include "shell/commands.h"
#include "shell/file_chooser.h"
#include "shell/item_actions.h"
#include "shell/pages.h"
#include "shell/project_actions.h"
#include "shell/sheets.h"
#include "shell/shell.h"
#include "store/curation.h"
#include "store/projects.h"
#include "store/saved_references.h"
#include "store/saved_sequences.h"
#include "store/saved_sheets.h"
#include "store/thumbnail_upkeep.h"
#include "store/undo.h"
#include "store/unfinished_prompt.h"
#include "store/workspace_backup.h"
#include "store/workspace_state.h"
#include "store/workspaces.h"
#include "ui/announcer.h"

// Owns what features share. The application has one, and so has the test of a feature; the feature itself gets only `shell`.
// Each member needs only those above it.
struct Services {
    explicit Services(const QString &settingsFolder);
    ~Services();

    Settings settings;
    HttpSession http;
    // Many members below are made with a reference to it, so it has to come before them and
    // outlive them.
    LibraryStore store;
    ThumbnailUpkeep thumbnails;
    Workspaces workspaces;
    FalCatalog catalog;
    Curation curation;
    Projects projects;
    SavedReferences savedReferences;
    SavedSheets savedSheets;
    SavedSequences savedSequences;
    Undo undo;
    WorkspaceState state;
    // Stands above the clipboard, which is made with it.
    MediaImport import;
    LibraryClipboard clipboard;
    UnfinishedPrompt unfinishedPrompt;
    WorkspaceBackup backup;

    // Stands above the alerts, which are made with it.
    Announcer announcer;
    Alerts alerts;
    AppBus bus;
    FileChooser files;
    Commands commands;
    ItemActions itemActions;
    ProjectActions projectActions;
    CentralPages pages;
    SettingsTabs settingsTabs;
    Sheets sheets;

    // Stays last, since it is put together from the members above.
    const Shell shell;
};
