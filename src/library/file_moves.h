#pragma once

#include "base/database.h"
#include "base/files.h"

#include <QSet>

#include <functional>
#include <vector>

// Of a file below the workspace.
struct FileMove {
    QString from;
    QString to;
};

// Gives media files other names together with the rows that name them. Until those rows are safe on the disk a file has both
// names, and a note says so; whatever ends the process, the next opening leaves each file with the name that its row knows.
// For workers, one at a time.
class FileMoves {
public:
    // `sync` puts the library's last edits on the disk.
    FileMoves(const Folder &workspace, const std::function<void()> &sync);

    // False when a file is missing or a new name taken; nothing has changed then. Else, and when it throws, settle() comes next.
    bool start(const QList<FileMove> &moves);

    // Leaves each file with the names that rows know: those among the old and new ones that any row holds.
    void settle(const QSet<QString> &namesInRows);
    // The same for what another process left undone.
    bool hasOld() const { return m_library.integer("SELECT EXISTS (SELECT * FROM FileMove)") != 0; }
    void settleOld(const std::function<QSet<QString>(const QList<FileMove> &)> &namesInRows);

private:
    struct Note {
        qint64 number;
        FileMove move;
    };
    void begin(const FileMove &move) const;
    void settle(const std::vector<Note> &notes, const QSet<QString> &namesInRows);
    void syncFolders(const std::vector<Note> &notes) const;
    bool areNamesOfOneFile(const QString &one, const QString &other) const;

    const Folder m_workspace;
    const std::function<void()> m_sync;
    Database m_library;
    std::vector<Note> m_notes; // of the moves that are going on
};
