#include "library/file_moves.h"

#include "library/library_database.h"
#include "workspace/schema_migration.h"

#include <QFileInfo>

static QString folderOf(const QString &path)
{
    return path.section(u'/', 0, -2);
}

FileMoves::FileMoves(const Folder &workspace, const std::function<void()> &sync)
    : m_workspace(workspace)
    , m_sync(sync)
    , m_library(connectToLibrary(workspace.absolute(libraryFile), Database::Open::ToWrite))
{
}

bool FileMoves::start(const QList<FileMove> &moves)
{
    m_notes.clear();
    // A record from elsewhere may name the library itself, by way of a link too.
    const QString own = m_workspace.absolute(QStringLiteral(".pelora")) + u'/';
    QSet<QString> folders;
    for (const FileMove &move : moves) {
        const bool taken = m_workspace.exists(move.to) && !areNamesOfOneFile(move.from, move.to);
        if (!m_workspace.isFile(move.from) || m_workspace.absolute(move.from).startsWith(own) || taken)
            return false;
        folders.insert(folderOf(move.to));
    }

    saveChanges(m_library, [&] {
        Statement write = m_library.prepare("INSERT INTO FileMove (source, target) VALUES (?, ?) RETURNING n");
        for (const FileMove &move : moves) {
            write.bind(0, move.from);
            write.bind(1, move.to);
            write.step();
            m_notes.push_back({write.integer(0), move});
            write.run();
        }
    });
    for (const QString &folder : std::as_const(folders))
        m_workspace.makeFolder(folder);
    for (const FileMove &move : moves)
        begin(move);
    return true;
}

void FileMoves::begin(const FileMove &move) const
{
    if (areNamesOfOneFile(move.from, move.to))
        return; // another row has kept the name
    bool free = false;
    try {
        free = m_workspace.link(move.from, move.to);
    } catch (const FileError &) {
        // This disk knows no second names, so the note must be safe before the first one goes.
        m_sync();
        free = m_workspace.move(move.from, move.to);
    }
    if (!free)
        throw PeloraError(QStringLiteral("A file with this name already exists."));
}

void FileMoves::settle(const QSet<QString> &namesInRows)
{
    settle(m_notes, namesInRows);
}

void FileMoves::settleOld(const std::function<QSet<QString>(const QList<FileMove> &)> &namesInRows)
{
    std::vector<Note> notes;
    QList<FileMove> moves;
    Statement read = m_library.prepare("SELECT n, source, target FROM FileMove ORDER BY n");
    while (read.step()) {
        notes.push_back({read.integer(0), {read.text(1), read.text(2)}});
        moves.append(notes.back().move);
    }
    if (!notes.empty())
        settle(notes, namesInRows(moves));
}

// What fails is tried again at the next opening.
void FileMoves::settle(const std::vector<Note> &notes, const QSet<QString> &namesInRows)
{
    std::vector<Note> found;
    for (const auto &[number, move] : notes) {
        const bool moved = namesInRows.contains(move.to);
        const QString &right = moved ? move.to : move.from;
        const QString &wrong = moved ? move.from : move.to;
        try {
            if (!m_workspace.exists(right) && m_workspace.exists(wrong))
                m_workspace.move(wrong, right);
            found.push_back({number, {wrong, right}});
        } catch (const std::exception &error) {
            qWarning("%s", error.what());
        }
    }
    // An old name may go once the rows and the new one would survive a power failure, and a note once the names would.
    try {
        m_sync();
        syncFolders(found);
        for (const Note &note : found) {
            if (!namesInRows.contains(note.move.from) && areNamesOfOneFile(note.move.from, note.move.to))
                m_workspace.remove(note.move.from);
        }
        syncFolders(found);
        m_library.transaction([&] {
            Statement forget = m_library.prepare("DELETE FROM FileMove WHERE n = ?");
            for (const Note &note : found) {
                forget.bind(0, note.number);
                forget.run();
            }
        });
    } catch (const std::exception &error) {
        qWarning("%s", error.what());
    }
}

void FileMoves::syncFolders(const std::vector<Note> &notes) const
{
    QSet<QString> folders;
    for (const Note &note : notes)
        folders << folderOf(note.move.from) << folderOf(note.move.to);
    for (const QString &folder : std::as_const(folders)) {
        const auto found = m_workspace.info(folder);
        if (found && found->kind == FileInfo::Kind::Folder)
            m_workspace.sync(folder);
    }
}

// Two names, not two ways to one.
bool FileMoves::areNamesOfOneFile(const QString &one, const QString &other) const
{
    const auto a = m_workspace.info(one);
    const auto b = m_workspace.info(other);
    return a && b && a->link == b->link && a->device == b->device && a->inode == b->inode
        && m_workspace.absolute(one) != m_workspace.absolute(other);
}
