#pragma once

#include "store/library_store.h"

class Settings;

// The folders in which the user keeps libraries: which one to open, and which were open before.
class Workspaces : public QObject {
    Q_OBJECT

public:
    Workspaces(LibraryStore &store, Settings &settings);

    // Opens the folder, also at the next start.
    QCoro::Task<> openWorkspace(QString path, LibraryStore::Unsaved unsaved = LibraryStore::Unsaved::Keep);
    // The same for a folder that the user has just chosen. One that the system empties is refused.
    QCoro::Task<> chooseWorkspace(QString path, LibraryStore::Unsaved unsaved = LibraryStore::Unsaved::Keep);
    // After LibraryMissing, with the user's consent: opens the folder with an empty library.
    QCoro::Task<> startAnew(QString path, LibraryStore::Unsaved unsaved = LibraryStore::Unsaved::Keep);
    QString chooserFolder() const; // where choosing begins

    // At the start: the folder that PELORA_WORKSPACE names, or else the last one.
    QCoro::Task<> restoreLastWorkspace();

    const QStringList &recentWorkspaces() const { return m_recent; } // newest first
    QStringList otherRecentWorkspaces() const;                       // without the open one
    // One that isn't there any more is taken off the list.
    QCoro::Task<> openRecent(QString path, LibraryStore::Unsaved unsaved = LibraryStore::Unsaved::Keep);
    void clearRecentWorkspaces();

    static QString defaultWorkspace(); // suggested for a first library
    static bool isTemporary(const QString &path);
    bool workspaceIsTemporary() const; // the user should know

Q_SIGNALS:
    void recentWorkspacesChanged();

private:
    void setRecent(const QStringList &paths);

    LibraryStore &m_store;
    Settings &m_settings;
    QStringList m_recent;
};
