#pragma once

#include "base/files.h"

#include <QHash>
#include <QSet>

// The folders of a workspace:
//
//   .pelora/                 the library and its side files
//   Inbox/, <project>/       with generated/, imported/, references/ and thumbnails/
//   Inbox/transfers/         copies from other workspaces
//
// Every operation may run on any thread.
struct WorkspaceFiles {
    Folder root;

    // Makes the folder a workspace, if it isn't one yet. Its lease comes next.
    static WorkspaceFiles prepare(const QString &path);
    void prepareInbox() const;
    QString createProjectFolder(const QString &name) const; // returns its path below the workspace

    // Removes what killed processes left half written. Only the holder of the lease may call this.
    void removeLeftovers() const;
    void emptyWorkFolder() const;

    // Text made fit for a file name: letters and digits of any script, "-" and "_"; never empty. What is too long is cut off,
    // before the suffix.
    static QString safeName(const QString &text, const QString &suffix = {});

private:
    void removeLeftoversIn(const QString &folder, bool deep = false) const;
};

// Names for new files: "Sunset-001.png", "Sunset-002.png" and so on. Files that are still to be purged keep theirs.
// No two differ only in case: the disk of the workspace, or one that it is copied to, may take them for one.
// One object serves one operation. It remembers how far it has counted: thousands of files of one name don't all start at 1,
// and no name is given twice.
class UniqueNames {
public:
    explicit UniqueNames(const Folder &workspace)
        : m_workspace(workspace)
    {
    }

    // A path where nothing stands. Another file may take it at any time, so move() and place() have the last word.
    QString uniquePath(const QString &folder, const QString &stem, const QString &extension);
    // Puts the file there at once, and returns the path.
    QString place(NewFile &file, const QString &folder, const QString &stem, const QString &extension);

    static void note(const Folder &workspace, const QString &path); // which a file has got in another way

private:
    template<class Take>
    QString first(const QString &folder, const QString &stem, const QString &extension, Take take);
    bool hasTwin(const QString &folder, const QString &name);

    Folder m_workspace;
    std::optional<QSet<QString>> m_toPurge;
    QSet<QString> m_listed; // folders
    QHash<QString, int> m_counted;
};
