#pragma once

#include "store/library_store.h"

// Projects with their folders, and the names and places of items. Each call is one step of Undo.
class Projects {
public:
    explicit Projects(LibraryStore &store)
        : m_store(store)
    {
    }

    QUuid createProject(const QString &name);
    void renameProject(const QUuid &projectID, const QString &name); // its folder keeps its name
    void archiveProject(const QUuid &projectID, bool archived);
    // Its items, contact sheets and sequences go to the Inbox's Trash, its saved references to all projects. Files stay where
    // they are.
    QCoro::Task<> deleteArchivedProject(QUuid projectID);

    // Renames its file too, but for the extension. The open library is meant, unless the name was typed in one that the window
    // has left.
    QCoro::Task<> renameItem(QUuid assetID, QString name, std::shared_ptr<Library> library = {});
    // Items and their files go to a project, or to the Inbox.
    QCoro::Task<> moveItems(QList<QUuid> assetIDs, std::optional<QUuid> projectID);

private:
    LibraryStore &m_store;
};
