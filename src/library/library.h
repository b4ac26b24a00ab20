#pragma once

#include "library/changes.h"
#include "library/edit.h"
#include "library/file_moves.h"
#include "library/library_database.h"
#include "library/library_history.h"
#include "workspace/workspace_files.h"
#include "workspace/workspace_lease.h"

#include <QCoroTask>
#include <QFuture>
#include <QObject>
#include <QThreadPool>

#include <memory>

// One open workspace: its records in memory, its database, and the one way to change them.
//
//   library.edit(QStringLiteral("Rating"), [&](Edit &edit) { edit.set(asset, &Asset::rating, 3); });
//
// An edit is one transaction, one notice to the views, and, with a name, one step of Undo. Edits inside another one join it. If
// the function throws, or the database fails, all of its own changes are taken back, and nobody else's.
//
// Used by one thread at a time, that of the object: workers get copies of values.
class Library : public QObject, public std::enable_shared_from_this<Library> {
    Q_OBJECT

public:
    // Blocks for as long as it reads, so call it on a worker and hand the library over with moveToThread(). A folder that is
    // open already gives the same library.
    static std::shared_ptr<Library> open(const QString &path);
    ~Library() override;

    const Folder &workspace() const { return m_files.root; }
    const Tables &tables() const { return m_contents->tables; }

    template<class Record, class Value>
    Value read(const Record *row, Stored<Value> Record::*member) const
    {
        if (const Value *unsaved = (row->*member).unsaved())
            return *unsaved;
        return FieldForm<Value>::unwrap(
            m_contents->database.readStored(m_contents->tables.of<Record>(), *RecordTable<Record>::rowOf(row), columnOf(member)));
    }

    template<class Function>
    auto edit(const UndoStep &step, Function &&function)
    {
        Level level(*this, step);
        if constexpr (std::is_void_v<std::invoke_result_t<Function, Edit &>>) {
            function(*m_edit);
            level.end();
        } else {
            auto result = function(*m_edit);
            level.end();
            return result;
        }
    }
    template<class Function>
    auto edit(Function &&function)
    {
        return edit(UndoStep(), std::forward<Function>(function));
    }

    // Gives files other names, on a worker, and then makes the edit that tells their rows. If that fails, the files are back.
    // One operation at a time does so: it is asked for its moves when the names in the rows are sure to be true. False when a
    // file is missing or a new name taken; nothing has changed then.
    QCoro::Task<bool> moveFiles(std::function<QList<FileMove>()> moves, std::function<void()> edit);
    QCoro::Task<> filesAtRest(); // ends when none is being moved any more

    // Ends when all that was changed until now would survive a power failure. Wait for it before the next step depends on it:
    // a file removed, a request sent, a result taken from its server.
    QFuture<void> durable() const;

    // Rises with every change of these tables.
    quint64 revision(LibraryTables tables = allTables) const;

    // During a backup every edit is refused.
    bool backingUp() const { return m_backingUp; }
    void requireNoBackup() const; // throws PeloraError
    void setBackingUp(bool backingUp) { m_backingUp = backingUp; }

    LibraryHistory &history() { return m_history; }
    const LibraryHistory &history() const { return m_history; }

Q_SIGNALS:
    void changed(const Changes &changes); // answer it with another edit only later, never at once
    void filesMoved();

private:
    Library(const WorkspaceFiles &files, const std::shared_ptr<void> &place);

    // Ends an edit, or takes it back.
    class Level {
    public:
        Level(Library &library, const UndoStep &step);
        ~Level();
        void end();

    private:
        Library &m_library;
        const bool m_outermost;
        Edit::Mark m_mark;
        bool m_ended = false;
    };
    void commit();
    QCoro::Task<> finishMoving(std::shared_ptr<Library> self, QSet<QString> names);

    struct Contents {
        Contents(const Folder &workspace, const std::shared_ptr<void> &place);
        const std::shared_ptr<void> place; // among the open libraries
        WorkspaceLease lease;
        LibraryDatabase database;
        FileMoves fileMoves;
        Tables tables;
    };

    const WorkspaceFiles m_files;
    std::unique_ptr<Contents> m_contents;
    std::unique_ptr<Edit> m_edit; // while one runs
    UndoStep m_step;
    LibraryHistory m_history;
    std::array<quint64, 9> m_revisions{};
    bool m_movingFiles = false;
    QThreadPool m_mover;
    bool m_notifying = false;
    bool m_backingUp = false;
    QFuture<void> m_checkpoint;
};
