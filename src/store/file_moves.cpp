#include "store/file_moves.h"

#include "workspace/schema_migration.h"

#include <QFileInfo>

static QString folderOf(const QString &path)
{
    return path.section(u'/', 0, -2);
}

FileMoves::FileMoves(const Folder &workspace, const std::function<void()> &sync)
    : m_workspace(workspace)
    , m_sync(sync)
    , m_notes(workspace.absolute(libraryFile), Database::Open::ToWrite)
{
    m_notes.run("PRAGMA busy_timeout = 10000; PRAGMA wal_autocheckpoint = 0");
    m_worker.setMaxThreadCount(1);
}

bool FileMoves::start(const QList<FileMove> &moves)
{
    m_worker.waitForDone();
    for (const FileMove &move : moves) {
        if (!m_workspace.isFile(move.from) || m_workspace.exists(move.to))
            return false;
    }

    m_notes.transaction([&] {
        Statement note = m_notes.prepare("INSERT INTO FileMove (source, target) VALUES (?, ?)");
        for (const FileMove &move : moves) {
            note.bind(0, move.from);
            note.bind(1, move.to);
            note.run();
        }
    });
    try {
        for (const FileMove &move : moves)
            begin(move);
    } catch (...) {
        undo(moves);
        throw;
    }
    return true;
}

void FileMoves::begin(const FileMove &move) const
{
    m_workspace.makeFolder(folderOf(move.to));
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

void FileMoves::undo(const QList<FileMove> &moves)
{
    settle(moves, [](const FileMove &) { return false; });
}

void FileMoves::finish(const QList<FileMove> &moves)
{
    m_worker.start([this, moves] {
        try {
            m_sync();
            settle(moves, [](const FileMove &) { return true; });
        } catch (const PeloraError &error) {
            qWarning("%s", error.what());
        }
    });
}

void FileMoves::settleOld(const std::function<QSet<QString>()> &namesInRows)
{
    QList<FileMove> moves;
    Statement notes = m_notes.prepare("SELECT source, target FROM FileMove ORDER BY n");
    while (notes.step())
        moves.append({notes.text(0), notes.text(1)});
    if (moves.isEmpty())
        return;
    const QSet<QString> names = namesInRows();
    settle(moves, [&](const FileMove &move) { return names.contains(move.to); });
}

// Leaves each file with one of its names. What fails is tried again at the next opening.
void FileMoves::settle(const QList<FileMove> &moves, const std::function<bool(const FileMove &)> &moved)
{
    for (const FileMove &move : moves) {
        try {
            keepOneName(moved(move) ? move.to : move.from, moved(move) ? move.from : move.to);
            Statement forget = m_notes.prepare("DELETE FROM FileMove WHERE source = ? AND target = ?");
            forget.bind(0, move.from);
            forget.bind(1, move.to);
            forget.run();
        } catch (const PeloraError &error) {
            qWarning("%s", error.what());
        }
    }
}

void FileMoves::keepOneName(const QString &right, const QString &wrong) const
{
    const auto kept = m_workspace.info(right);
    const auto other = m_workspace.info(wrong);
    if (!kept && other)
        m_workspace.move(wrong, right);
    else if (other && kept->link == other->link && kept->device == other->device && kept->inode == other->inode)
        m_workspace.remove(wrong);
}
