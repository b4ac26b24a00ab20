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
#include <QTimer>

#include <deque>
#include <memory>

// One open workspace: its records in memory, its database, and the one way to change them.
//
//   library.edit(u"Rating"_s, [&](Edit &edit) { edit.set(asset, &Asset::rating, 3); });
//
// An edit is one transaction, one notice to the views, and, with a name, one step of Undo. Edits inside another one join it. If
// the function throws, or the database fails, all of its own changes are taken back, and nobody else's.
//
// Used by one thread at a time, that of the object: workers get copies of values.
class Library : public QObject, public std::enable_shared_from_this<Library> {
    Q_OBJECT

public:
    // Opens a workspace. It blocks while it reads, so call it on a worker and hand the library over with moveToThread(). A folder
    // that is open already gives the same library. A worker may also keep it for work of its own: then its files are closed as
    // soon as the worker lets go of it.
    static std::shared_ptr<Library> open(const QString &path);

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

    // For an operation on any number of records. While thousands of them are saved the window would stand still, so a worker does
    // that, and memory follows once it has. Whoever edits meanwhile waits for it. Fewer change at once, as by edit().
    QCoro::Task<> editMany(UndoStep step, std::function<void(Edit &)> function);

    // An edit that must not be lost, such as the end of a job. Memory and views follow at once even if it can't be saved now: on
    // a full disk, with the folder gone, during a backup. It is held then, and saved as soon as that works, before any later
    // edit.
    void editOrHold(const std::function<void(Edit &)> &function);
    bool holdsEdits() const { return m_contents->database.holdsChanges(); }
    // Whether a sync has put another library in the place of this one, which can save nothing any more.
    bool isReplaced() const { return m_contents->database.isReplaced(); }

    // Gives files other names, on a worker, and then makes the edit that tells their rows. If that fails, the files are back.
    // Operations on files take turns in the order of their calls: each is asked for its moves when the names in the rows are sure
    // to be true. It returns a function with which the worker finds them, or none if there are no files to move. False when a
    // file is missing or a new name taken; nothing has changed then. A large edit is made as by editMany(), so it comes last in
    // its function.
    using FindMoves = std::function<QList<FileMove>()>;
    QCoro::Task<bool> moveFiles(std::function<FindMoves()> moves, std::function<void()> edit);
    // Like moveFiles(), for new files. The edit gets their paths and must put each into an asset. If it fails, the files are
    // gone. Features call addMedia() instead.
    QCoro::Task<> addFiles(std::function<QList<ArrivingFile>()> files, std::function<void(const QStringList &paths)> edit);
    QCoro::Task<> filesAtRest(); // ends when no file is being moved or added any more
    // Waits for its turn like an operation on files. Later ones wait until nobody holds the result any more.
    QCoro::Task<std::shared_ptr<void>> holdFiles();
    // Deletes the files in the purge journal that no row names, once their rows would be gone after a power failure too. Whoever
    // calls it holds the files.
    QCoro::Task<> purgeFiles();

    // Ends when all edits until now, and the files that came or moved with them, would survive a power failure; fails when they
    // wouldn't, a held edit among them. Wait for it before the next step depends on it: a file removed, a request sent, a result
    // taken from its server. Unasked, edits get there within a second or so.
    QFuture<void> durable();

    // A number that rises with every change of these tables.
    quint64 revision(LibraryTables tables = allTables) const;

    // With the disk unplugged, edits are refused or held, and reading a Stored value fails. Once the disk is back, the library
    // goes on with it by itself, after saving what was held. findDisk() looks for it at once. A disk that fails to save what it
    // had taken counts as unplugged until then.
    bool hasDisk() const { return m_contents->database.isConnected(); }
    bool checkDisk(); // the same, by trying: for work that has failed
    QCoro::Task<> findDisk();

    // During a backup every edit is refused, or held.
    bool backingUp() const { return m_backingUp; }
    void requireNoBackup() const; // throws PeloraError
    void setBackingUp(bool backingUp) { m_backingUp = backingUp; }

    LibraryHistory &history() { return m_history; }
    const LibraryHistory &history() const { return m_history; }

Q_SIGNALS:
    // Tells what an edit changed. A listener shouldn't edit at once: the others would see those rows before they hear of them.
    void changed(const Changes &changes);
    void edited(LibraryTables tables); // follows when every listener has had `changed`; its listeners may edit at once
    void diskGone(const QString &message);
    void diskBack(bool changedElsewhere);     // by another process; then this library is out of date, and saves nothing any more
    void diskRefused(const QString &message); // it is back, and the library can't go on with it

private:
    Library(const WorkspaceFiles &files, const std::shared_ptr<void> &place);
    static void end(Library *library); // which nobody holds any more
    void close();

    enum class IfUnsaved { Fail, Hold };
    // One call of edit(), outermost or nested. Its changes are taken back unless end() succeeds.
    class Level {
    public:
        Level(Library &library, const UndoStep &step, IfUnsaved ifUnsaved = IfUnsaved::Fail);
        ~Level();
        void end();

    private:
        Library &m_library;
        const bool m_outermost;
        const UndoStep m_step;
        const IfUnsaved m_ifUnsaved;
        Edit::Mark m_mark;
        bool m_ended = false;
    };
    void commit(const UndoStep &step, IfUnsaved ifUnsaved);
    void follow(const UndoStep &step, LibraryHistory::Patches patches, Changes changes); // once they are saved
    bool save(const std::vector<RowChange> &changes, IfUnsaved ifUnsaved); // returns false when the changes are held instead
    void tell(const UndoStep &step, LibraryHistory::Patches patches, Changes changes);
    struct LargeEdit;
    void saveOnWorker(const UndoStep &step, Changes changes);
    QCoro::Task<> saved(std::function<void()> edit); // lets a worker save the function's edit if it is large
    QCoro::Task<> largeEditEnded();
    void endLargeEdit(); // the same, for those who can't let the window go on meanwhile
    void saveSoon();
    QCoro::Task<> keepSaved();
    void copyLog(const std::function<void()> &copy); // on a worker

    // One operation's time with the files. It may begin when `before` has ended, and lasts as long as any copy of this.
    struct Turn {
        QFuture<void> before;
        std::shared_ptr<QPromise<void>> own;
        quint64 asked; // when the operation was called, by the history's clock
    };
    Turn nextTurn();
    QCoro::Task<> editInTurn(Turn turn, std::function<void()> edit);
    QFuture<void> settle(const Turn &turn, const QSet<QString> &namesInRows);

    struct Contents {
        Contents(const Folder &workspace, const std::shared_ptr<void> &place);
        std::shared_ptr<void> place; // keeps a second library from opening this workspace
        WorkspaceLease lease;
        LibraryDatabase database;
        const std::function<void()> sync; // puts the saved edits on the disk
        FileMoves fileMoves;
        Tables tables;
        std::shared_ptr<LargeEdit> largeEdit; // the one that a worker is saving
        bool mayWait = false;                 // whoever makes the next edit waits until it is saved
        bool changedElsewhere = false;        // while the disk was away
        QThreadPool workers;                  // they wait for the disk, and end before the members that they use
    };

    // The disk that is back.
    struct Found {
        std::shared_ptr<LibraryDatabase::Connections> connections;
        QList<FileMove> moves; // which the plug has interrupted
        Folder workspace;
    };
    Found openAgain(const Folder &found); // on a worker

    const WorkspaceFiles m_files;
    std::unique_ptr<Contents> m_contents;
    std::unique_ptr<Edit> m_edit; // the edit that is running, if any
    struct Notice {
        std::unique_ptr<Edit> edit; // keeps the rows that it removed
        Changes changes;
    };
    std::deque<Notice> m_notices; // the edits that listeners are being told of
    LibraryHistory m_history;
    std::array<quint64, 9> m_revisions{};
    QFuture<void> m_lastTurn;
    std::optional<quint64> m_asked; // Turn::asked of the operation whose edit is being made
    QTimer m_saving{this};
    QTimer m_copying{this};
    bool m_backingUp = false;
    QFuture<void> m_copied; // SQLite's log into the database
};
