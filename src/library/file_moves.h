#pragma once

#include "base/database.h"
#include "workspace/work_file.h"

#include <QSet>

#include <functional>
#include <vector>

// The old and the new name of a file below the workspace.
struct FileMove {
    QString from;
    QString to;
};

[[noreturn]] void refuseTakenName();

// A finished file on its way into the library.
struct ArrivingFile {
    WorkFile file;
    std::function<QString()> freeName; // asked on a worker, and again if another program is quicker to take the name
};

// Gives media files their names together with the rows that hold them. Until those rows are safe on the disk, a note says what
// was done to which file; whatever ends the process, the next opening leaves each file with the name that its row knows, and no
// new file without a row. Only workers use it, one at a time.
class FileMoves {
public:
    // `sync` puts the library's last edits on the disk.
    FileMoves(const Folder &workspace, const std::function<void()> &sync);

    // Gives the files their new names. False when a file is missing or a new name taken; nothing has changed then. Otherwise, and
    // when it throws, settle() must come next.
    bool start(const QList<FileMove> &moves);
    // Returns the names that the files have got, and would keep if the power failed. settle() comes next, also when it throws.
    QStringList add(const QList<ArrivingFile> &files);

    // Leaves each file with the names that rows know: those among the old and new ones that any row holds. It never fails: what
    // can't be done is tried again at the next opening.
    void settle(const QSet<QString> &namesInRows);
    // Takes up the notes that another process left, and returns their moves. settle() comes next.
    QList<FileMove> takeUpOld();

    // For a disk that was unplugged: what isn't settled by then is in the notes.
    void disconnect();
    void connect();

private:
    struct Note {
        FileMove move; // `from` is empty for a new file
        QString stamp; // tells the file from others that come to have its names
        qint64 number = 0;
        bool linked = false; // this process has given the file its second name

        bool isOfNewFile() const { return move.from.isEmpty(); }
    };
    Database &library();
    void write(std::vector<Note> notes);
    void begin(Note &note) const;
    std::optional<FileMove> restore(const Note &note, const QSet<QString> &namesInRows) const;
    void removeEmptyFolders(const QStringList &files) const;
    void forgetSettled();
    void syncFolders(const QStringList &files) const;
    QString stampOf(const QString &file, bool isNew) const;
    bool isMediaName(const QString &name) const;
    bool areNamesOfOneFile(const QString &one, const QString &other) const;

    const Folder m_workspace;
    const std::function<void()> m_sync;
    std::optional<Database> m_library; // none while the disk is gone
    std::vector<Note> m_notes;         // the notes that are still to be settled
    QList<qint64> m_settled;           // numbers of notes that are still to be deleted
};
