#pragma once

class Alerts;
class Announcer;
class AppBus;
class CentralPages;
class Commands;
class Curation;
class FalCatalog;
class FileChooser;
class HttpSession;
class ItemActions;
class LibraryClipboard;
class LibraryStore;
class MediaImport;
class ProjectActions;
class Projects;
class SavedReferences;
class SavedSequences;
class SavedSheets;
class Settings;
class SettingsTabs;
class Sheets;
class UnfinishedPrompt;
class WorkspaceState;

// What every feature gets of the application. The classes are only named here, so that a feature includes just those it uses.
struct Shell {
    Settings &settings;
    HttpSession &http;
    FalCatalog &catalog;

    // The open library, and operations on its records
    LibraryStore &store;
    Curation &curation;
    Projects &projects;
    SavedReferences &savedReferences;
    SavedSheets &savedSheets;
    SavedSequences &savedSequences;
    MediaImport &import;
    LibraryClipboard &clipboard;
    UnfinishedPrompt &unfinishedPrompt;

    // The window
    WorkspaceState &state;
    Announcer &announcer;
    Alerts &alerts;
    AppBus &bus;
    FileChooser &files;
    Commands &commands;
    ItemActions &itemActions;
    ProjectActions &projectActions;
    CentralPages &pages;
    SettingsTabs &settingsTabs;
    Sheets &sheets;
};
