#pragma once

#include "ui/choice.h"

#include <variant>

// The menus of the library window, from top to bottom. A feature adds its entry at the place that has its name. Entries at the
// same place stand in the order in which they were added. A line separates names whose numbers begin with different hundreds.

enum class FileMenu {
    newProject,
    importMedia,
    importFolder,
    newAudio,
    copyToWorkspace,
    exportItems,
    focusPrompt,
    settings = 100,
    quit = 200
};

enum class EditMenu { aboutUndo, undo = 100, redo, cut = 200, copy, paste };

enum class WorkspaceMenu { focusPrompt, search, tabs = 100, inspector, openAnother = 200, openRecent };

// Opens at the foot of the sidebar
enum class AboutWorkspaceMenu {
    importMedia,
    importFolder,
    newAudio,
    newProject,
    health,
    backUp,
    reveal = 100,
    openAnother,
    openRecent,
    settings = 200
};

// Of an item. Its actions are offered elsewhere, too, in the same order.
enum class ItemMenu {
    open,
    quickLook,
    rename,
    favorite = 100,
    rating,
    status,
    compare,
    edit = 200, // these make something new of the item, with a model
    animate,
    variation,
    upscale,
    cutOut,
    shotSet,
    continueClip,
    analyze,
    useAsReference = 300,
    editReference,
    saveAsReference,
    addToReference,
    reuseSettings,
    exportItems = 400,
    copy,
    paste,
    copyToWorkspace,
    layUnder,
    trim,
    addSound,
    join,
    newSequence,
    addToSequence,
    saveFrame,
    soundTool,
    reveal,
    lineage,
    move,
    trash = 500
};

// Of a project in the sidebar
enum class ProjectMenu { rename, costs, archive, remove = 100 };

using MenuPlace = std::variant<FileMenu, EditMenu, WorkspaceMenu, AboutWorkspaceMenu>;

// A menu of these choices, with the lines between them. Each comes with the number of its place.
QList<Choice> grouped(const QList<std::pair<int, Choice>> &choices);
