#include "library/file_moves.h"

#include "base/disk_names.h"
#include "library/library_database.h"
#include "workspace/schema_migration.h"
#include "workspace/workspace_files.h"

#include <algorithm>
#include <numeric>

static QString folderOf(const QString &path)
{
    return path.section(u'/', 0, -2);
}

static bool isThumbnail(const QString &path)
{
    return path.section(u'/', -2, -2) == u"thumbnails";
}

// The folders above them too, which may be new.
static QSet<QString> foldersOf(const QStringList &files)
{
    QSet<QString> folders;
    for (QString path : files) {
        do {
            path = folderOf(path);
            folders.insert(path);
        } while (!path.isEmpty());
    }
    return folders;
}

static void syncFolder(const Folder &workspace, const QString &folder)
{
    const auto found = workspace.info(folder);
    if (found && found->kind == FileInfo::Kind::Folder)
        workspace.sync(folder);
}

void refuseTakenName()
{
    throw PeloraError(u"A file with this name already exists."_s);
}

// Whether it worked.
static bool attempt(const std::function<void()> &action)
{
    try {
        action();
        return true;
    } catch (const std::exception &error) {
        qWarning("%s", error.what());
        return false;
    }
}

// A thumbnail can be drawn again, so one that was left behind never stands in the way of another. If a row still names it, it
// shows the same item, and serves both.
static void removeUnnamed(const Folder &workspace, const QStringList &thumbnails)
{
    if (thumbnails.isEmpty())
        return;
    const QSet<QString> named = LibraryDatabase::filesInRows(workspace);
    for (const QString &thumbnail : thumbnails) {
        if (!named.contains(thumbnail))
            attempt([&] { workspace.remove(thumbnail); });
    }
}

FileMoves::FileMoves(const Folder &workspace, const std::function<void()> &sync)
    : m_workspace(workspace)
    , m_sync(sync)
{
    connect();
}

void FileMoves::connect()
{
    m_library.emplace(connectToLibrary(m_workspace.absolute(libraryFile), Database::Open::ToWrite));
}

void FileMoves::disconnect()
{
    m_library.reset();
    m_notes.clear();
    m_settled.clear();
}

Database &FileMoves::library()
{
    if (!m_library)
        throw DiskGone();
    return *m_library;
}

bool FileMoves::start(const QList<FileMove> &moves)
{
    std::vector<Note> notes;
    QSet<QString> folders;
    QStringList takenThumbnails;
    for (const FileMove &move : moves) {
        const bool taken = m_workspace.exists(move.to) && !areNamesOfOneFile(move.from, move.to);
        if (!m_workspace.isFile(move.from) || !isMediaName(move.from) || !isMediaName(move.to)
            || (taken && !isThumbnail(move.to)))
            return false;
        if (taken)
            takenThumbnails.append(move.to);
        notes.push_back({move, stampOf(move.from, false)});
        folders.insert(folderOf(move.to));
    }
    write(std::move(notes));
    m_sync(); // or a power failure could leave a file with a name that nobody knows
    for (const QString &folder : std::as_const(folders))
        m_workspace.makeFolder(folder);
    removeUnnamed(m_workspace, takenThumbnails);
    std::for_each(m_notes.end() - moves.size(), m_notes.end(), [this](Note &note) { begin(note); });
    return true;
}

void FileMoves::begin(Note &note) const
{
    const FileMove &move = note.move;
    if (areNamesOfOneFile(move.from, move.to))
        return; // another row has kept the name
    bool free = false;
    try {
        free = m_workspace.link(move.from, move.to);
        note.linked = free;
    } catch (const FileError &) {
        // This disk knows no second names.
        free = m_workspace.move(move.from, move.to);
    }
    UniqueNames::note(m_workspace, move.to);
    if (!free && !isThumbnail(move.to))
        refuseTakenName();
}

// Notes reach the disk before the names, and these before the rows: a power failure leaves no file and no row alone.
QStringList FileMoves::add(const QList<ArrivingFile> &files)
{
    constexpr int mostRounds = 10;
    QStringList names(files.size());
    std::vector<qsizetype> waiting(files.size());
    std::iota(waiting.begin(), waiting.end(), 0);
    for (int round = 0; !waiting.empty(); ++round) {
        if (round == mostRounds)
            refuseTakenName();
        std::vector<Note> notes;
        for (const qsizetype at : waiting) {
            names[at] = files[at].freeName();
            if (!isMediaName(names[at]))
                throw PeloraError(u"“%1” is no place for media."_s.arg(folderOf(names[at])));
            // GCC 12 would release a FileMove without its name here twice if the file can't be read.
            notes.push_back({FileMove{{}, names[at]}, stampOf(files[at].file.name(), true)});
        }
        write(std::move(notes));
        m_sync();
        QStringList takenThumbnails;
        std::erase_if(waiting, [&](qsizetype at) {
            m_workspace.makeFolder(folderOf(names[at]));
            if (m_workspace.move(files[at].file.name(), names[at])) {
                UniqueNames::note(m_workspace, names[at]); // the folder may have been listed since the name was chosen
                return true;
            }
            if (!isThumbnail(names[at]))
                return false;
            if (round == 0)
                takenThumbnails.append(names[at]);
            return round > 0;
        });
        removeUnnamed(m_workspace, takenThumbnails);
    }
    syncFolders(names);
    return names;
}

void FileMoves::write(std::vector<Note> notes)
{
    saveChanges(library(), [&] {
        Statement write = library().prepare("INSERT INTO FileMove (source, target, stamp) VALUES (?, ?, ?) RETURNING n");
        for (Note &note : notes) {
            write.bind(0, note.move.from);
            write.bind(1, note.move.to);
            write.bind(2, note.stamp);
            write.step();
            note.number = write.integer(0);
            write.run();
        }
    });
    m_notes.insert(m_notes.end(), notes.begin(), notes.end());
}

QList<FileMove> FileMoves::takeUpOld()
{
    QList<FileMove> moves;
    Statement read = library().prepare("SELECT source, target, stamp, n FROM FileMove ORDER BY n");
    while (read.step()) {
        moves.append({read.text(0), read.text(1)});
        m_notes.push_back({moves.last(), read.text(2), read.integer(3)});
    }
    return moves;
}

void FileMoves::settle(const QSet<QString> &namesInRows)
{
    struct Restored {
        qint64 note;
        QStringList unsynced;             // names that may not be on the disk as they stand now
        std::optional<FileMove> twoNames; // the one that is to go, and the one that stays
        bool linked;                      // as in the note
    };
    std::vector<Restored> restored;
    QStringList unwanted;
    for (const Note &note : std::exchange(m_notes, {})) {
        QStringList unsynced;
        if (!note.isOfNewFile() || !namesInRows.contains(note.move.to))
            unsynced << note.move.from << note.move.to;
        attempt([&] { restored.push_back({note.number, unsynced, restore(note, namesInRows), note.linked}); });
        if (note.isOfNewFile() && !namesInRows.contains(note.move.to) && isMediaName(note.move.to))
            unwanted.append(note.move.to);
    }
    attempt([&] { removeEmptyFolders(unwanted); });
    // Each folder is synced once. One that fails keeps its own notes, and no others.
    const auto syncNames = [&] {
        QHash<QString, bool> synced;
        std::erase_if(restored, [&](const Restored &one) {
            return std::ranges::any_of(foldersOf(one.unsynced), [&](const QString &folder) {
                if (!synced.contains(folder))
                    synced.insert(folder, attempt([&] { syncFolder(m_workspace, folder); }));
                return !synced.value(folder);
            });
        });
    };
    // Some network folders number names instead of files. There only who gave a file its second name knows that both are its own.
    const auto removeOldName = [&](const Restored &one) {
        if (one.twoNames
            && (areNamesOfOneFile(one.twoNames->from, one.twoNames->to)
                || (one.linked && stampOf(one.twoNames->from, false) == stampOf(one.twoNames->to, false))))
            m_workspace.remove(one.twoNames->from);
    };

    // An old name may go once the rows and the new one would survive a power failure, and a note once the names would.
    if (!attempt(m_sync))
        return;
    syncNames();
    std::erase_if(restored, [&](const Restored &one) { return !attempt([&] { removeOldName(one); }); });
    syncNames();
    for (const Restored &one : restored)
        m_settled.append(one.note);
    attempt([&] { forgetSettled(); });
}

// Gives the note's file the name that rows know, and returns its two names if it has another one as well. A note may be old, or
// come from elsewhere: it acts on no file but its own, and takes no name away that a row holds.
std::optional<FileMove> FileMoves::restore(const Note &note, const QSet<QString> &namesInRows) const
{
    const bool moved = namesInRows.contains(note.move.to);
    const QString &right = moved ? note.move.to : note.move.from;
    const QString &wrong = moved ? note.move.from : note.move.to;
    if (note.stamp.isEmpty() || namesInRows.contains(wrong) || !isMediaName(wrong)
        || stampOf(wrong, note.isOfNewFile()) != note.stamp)
        return std::nullopt;
    if (moved && isMediaName(right))
        m_workspace.makeFolder(folderOf(right)); // a new one may not have reached the disk
    if (note.isOfNewFile())
        m_workspace.remove(wrong);
    else if (isMediaName(right) && (m_workspace.exists(right) || !m_workspace.move(wrong, right)))
        return FileMove{wrong, right};
    return std::nullopt;
}

// Copies come in folders of their own, below those that every project has.
void FileMoves::removeEmptyFolders(const QStringList &files) const
{
    const QSet<QString> all = foldersOf(files);
    QStringList folders(all.begin(), all.end());
    folders.removeIf([](const QString &folder) { return folder.count(u'/') < 2; });
    std::ranges::sort(folders, std::greater()); // what a folder holds comes before it
    for (const QString &folder : std::as_const(folders)) {
        if (m_workspace.exists(folder))
            m_workspace.removeEmpty(folder);
    }
}

void FileMoves::forgetSettled()
{
    library().transaction([&] {
        Statement forget = library().prepare("DELETE FROM FileMove WHERE n = ?");
        for (const qint64 note : std::as_const(m_settled)) {
            forget.bind(0, note);
            forget.run();
        }
    });
    m_settled.clear();
}

void FileMoves::syncFolders(const QStringList &files) const
{
    constexpr qsizetype many = 100; // thousands would take seconds one by one
    const QSet<QString> folders = foldersOf(files);
    if (folders.size() > many)
        return m_workspace.syncAll();
    for (const QString &folder : folders)
        syncFolder(m_workspace, folder);
}

// Empty when no file is there. Some disks number their files anew whenever they are plugged in, so only a new file, which its
// note may remove, is known by its number too: in doubt it stays.
QString FileMoves::stampOf(const QString &file, bool isNew) const
{
    const auto found = m_workspace.info(file);
    if (!found || found->kind != FileInfo::Kind::File)
        return {};
    return u"%1 %2 %3"_s.arg(found->size).arg(found->modified.seconds, 0, 'f', 3).arg(isNew ? found->inode : 0);
}

// A record from elsewhere may name the library itself, by way of a link too, or in capitals on a disk that ignores them.
bool FileMoves::isMediaName(const QString &name) const
{
    const QLatin1String own(".pelora");
    const auto path = normalizedPath(name);
    if (!path || path->isEmpty() || path->section(u'/', 0, 0).compare(own, Qt::CaseInsensitive) == 0)
        return false;
    const QString root = m_workspace.absolute({}) + u'/';
    return !liesIn(root + *path, root + own);
}

// Two names, not two ways to one, nor to write one where case is ignored.
bool FileMoves::areNamesOfOneFile(const QString &one, const QString &other) const
{
    if (withoutCase(one) == withoutCase(other) && ignoresCase(m_workspace, one))
        return false;
    const auto a = m_workspace.info(one);
    const auto b = m_workspace.info(other);
    return a && b && a->link == b->link && a->device == b->device && a->inode == b->inode
        && m_workspace.absolute(one) != m_workspace.absolute(other);
}
