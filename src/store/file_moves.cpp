#include "store/file_moves.h"

#include "store/library_database.h"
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
    // A record from elsewhere may name the library itself, by way of a link too.
    const QString own = m_workspace.absolute(QStringLiteral(".pelora")) + u'/';
    QSet<QString> folders;
    for (const FileMove &move : moves) {
        if (!m_workspace.isFile(move.from) || m_workspace.absolute(move.from).startsWith(own) || m_workspace.exists(move.to))
            return false;
        folders.insert(folderOf(move.to));
    }

    m_notes.clear();
    m_library.transaction([&] {
        Statement write = m_library.prepare("INSERT INTO FileMove (source, target) VALUES (?, ?) RETURNING n");
        for (const FileMove &move : moves) {
            write.bind(0, move.from);
            write.bind(1, move.to);
            write.step();
            m_notes.push_back({write.integer(0), move});
            write.run();
        }
    });
    try {
        for (const QString &folder : std::as_const(folders))
            m_workspace.makeFolder(folder);
        for (const FileMove &move : moves)
            begin(move);
    } catch (...) {
        undo();
        throw;
    }
    return true;
}

void FileMoves::begin(const FileMove &move) const
{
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

void FileMoves::undo()
{
    settle(m_notes, [](const FileMove &) { return false; });
}

void FileMoves::finish()
{
    m_sync();
    settle(m_notes, [](const FileMove &) { return true; });
}

void FileMoves::settleOld(const std::function<QSet<QString>()> &namesInRows)
{
    std::vector<Note> notes;
    Statement read = m_library.prepare("SELECT n, source, target FROM FileMove ORDER BY n");
    while (read.step())
        notes.push_back({read.integer(0), {read.text(1), read.text(2)}});
    if (notes.empty())
        return;
    const QSet<QString> names = namesInRows();
    settle(notes, [&](const FileMove &move) { return names.contains(move.to); });
}

// Leaves each file with one of its names. What fails is tried again at the next opening.
void FileMoves::settle(const std::vector<Note> &notes, const std::function<bool(const FileMove &)> &moved)
{
    std::vector<qint64> settled;
    for (const auto &[number, move] : notes) {
        try {
            keepOneName(moved(move) ? move.to : move.from, moved(move) ? move.from : move.to);
            settled.push_back(number);
        } catch (const PeloraError &error) {
            qWarning("%s", error.what());
        }
    }
    try {
        m_library.transaction([&] {
            Statement forget = m_library.prepare("DELETE FROM FileMove WHERE n = ?");
            for (const qint64 number : settled) {
                forget.bind(0, number);
                forget.run();
            }
        });
    } catch (const PeloraError &error) {
        qWarning("%s", error.what());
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
