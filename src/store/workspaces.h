#pragma once

#include "store/library_store.h"

class Settings;

// The folders in which the user keeps libraries: which one to open, and which were open before.
class Workspaces : public QObject {
    Q_OBJECT

public:
    Workspaces(LibraryStore &store, Settings &settings);

    // Opens a workspace, and remembers it for the next start.
    QCoro::Task<> openWorkspace(QString path, LibraryStore::Unsaved unsaved = LibraryStore::Unsaved::Keep);
    // Like openWorkspace(), for a folder that the user has just chosen. A folder that the system empties is refused.
    QCoro::Task<> chooseWorkspace(QString path, LibraryStore::Unsaved unsaved = LibraryStore::Unsaved::Keep);
    // Opens the folder with an empty library. Call it only after LibraryMissing, when the user has agreed.
    QCoro::Task<> startAnew(QString path, LibraryStore::Unsaved unsaved = LibraryStore::Unsaved::Keep);
    QString chooserFolder() const; // the folder in which the file dialog opens

    // Opens the workspace at the start: the folder that PELORA_WORKSPACE names, or else the last one.
    QCoro::Task<> restoreLastWorkspace();

    const QStringList &recentWorkspaces() const { return m_recent; } // newest first
    QStringList otherRecentWorkspaces() const;                       // the recent workspaces without the open one
    // Opens a recent workspace. If its folder is gone, it is taken off the list.
    QCoro::Task<> openRecent(QString path, LibraryStore::Unsaved unsaved = LibraryStore::Unsaved::Keep);
    void clearRecentWorkspaces();

    static QString defaultWorkspace();            // the folder that is suggested for a first library
    static bool isTemporary(const QString &path); // whether the system empties that folder
    bool workspaceIsTemporary() const;            // whether it empties that of the open workspace

    // What is asked of a folder. Tests live in temporary folders, so one that needs a lasting one replaces it.
    std::function<bool(const QString &)> asksIfTemporary = isTemporary;

private:
    void setRecent(const QStringList &paths);

    LibraryStore &m_store;
    Settings &m_settings;
    QStringList m_recent;
    Lifetime m_whileAlive;
};
