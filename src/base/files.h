#pragma once

#include "base/date.h"
#include "base/error.h"

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <functional>
#include <memory>
#include <optional>
#include <stop_token>

// A failure of the file system, told in the system's own words unless the disk is full. `code` is its errno.
class FileError : public PeloraError {
public:
    FileError(const QString &what, int code);
    const int code;
};

struct FileInfo {
    enum class Kind { File, Folder, Other };
    Kind kind = Kind::Other; // a link has its target's kind, or Other if that is missing or outside the folder
    bool link = false;
    qint64 size = 0;
    quint64 device = 0;
    quint64 inode = 0;
    Date modified;
    bool operator==(const FileInfo &) const = default;
};

// A file that is still being written, in the folder where it will stand. It vanishes with this object unless it is placed.
class NewFile {
public:
    NewFile(NewFile &&other) noexcept;
    NewFile &operator=(NewFile &&other) noexcept;
    ~NewFile();

    // The file's absolute path, for libraries that write by name; they must keep the file, not replace it.
    QString path() const;
    // Syncs the disk every 16 MiB, so that a large file never piles up in memory.
    void write(QByteArrayView bytes);
    // Puts the contents on the disk. Placing does so too; a worker that calls this first spares the placing thread the wait.
    void sync();

private:
    friend class Folder;
    struct State;
    explicit NewFile(std::unique_ptr<State> state);
    std::unique_ptr<State> m_state;
};

// An open folder. Paths are relative to it, their parts joined by "/". No path leaves it, whatever ".." or links it holds.
// Every operation may run on any thread, and throws FileError, or PeloraError for a path that would leave.
class Folder {
public:
    // With `create`, missing folders are made.
    explicit Folder(const QString &path, bool create = false);

    QString path() const; // the folder's canonical path now; it may be renamed while it is open
    // The disk of a folder may be unplugged and come back. current() opens what stands at the path where this one was opened, and
    // become() has this object and all its copies use another folder from now on.
    Folder current() const { return Folder(firstPath()); }
    void become(const Folder &other) const;
    // For work that must end in the folder where it began: this one, whatever the others become.
    Folder remaining() const;
    // A file's absolute path, for libraries that open files by name. It is resolved now, so use it at once. The file may be
    // missing.
    QString absolute(const QString &relative) const;

    // What stands at a path; none when nothing does, or when the path would leave the folder.
    std::optional<FileInfo> info(const QString &relative) const;
    bool exists(const QString &relative) const { return info(relative).has_value(); }
    bool isFile(const QString &relative) const;
    QStringList names(const QString &relative) const; // what a folder holds, unsorted, without "." and ".."
    // Reads a whole regular file; a larger one than `limit` is refused.
    QByteArray read(const QString &relative, qint64 limit = 256 << 20) const;

    void makeFolder(const QString &relative) const; // also makes the missing folders above it
    // Replaces the file or leaves the old one, also when the power fails. A link at this place is replaced, not followed.
    void write(const QString &relative, const QByteArray &bytes) const;

    // Writing aside and placing: a finished file never replaces another one.
    NewFile newFile(const QString &folder) const;
    // A copy of a regular file from anywhere, or of what a link leads to, with its date. It shares the original's blocks where
    // the disk can do that. `checksum` receives what sha256() would give. A stop ends it with Cancelled.
    NewFile copy(const QString &source, const QString &folder, std::stop_token stop = {}, QString *checksum = nullptr) const;

    // When a placed file's contents go to the disk. Later suits many files of which none counts before syncAll().
    enum class Sync { Now, Later };
    bool place(NewFile &file, const QString &relative, Sync sync = Sync::Now) const; // false: the name is taken
    // Asks name(1), name(2), … until one is free, and returns it.
    QString placeNumbered(NewFile &file, const std::function<QString(int)> &name) const;
    bool move(const QString &from, const QString &to) const; // renames a file or folder; false: the name is taken
    bool link(const QString &from, const QString &to) const; // gives a file a second name; some disks can't
    // The same in place of whatever file has that name. False: it can't be done here, and nothing has changed.
    bool linkOver(const QString &from, const QString &to) const;

    void remove(const QString &relative) const;    // removes a file or link, if one is there
    void removeAll(const QString &relative) const; // removes a folder too, with all that is in it
    bool removeEmpty(const QString &folder) const; // false: it isn't empty, and stays
    // Why no file can be made in a folder, as an errno; 0 when one can. The system goes on showing an unplugged disk's folders
    // from memory, so only writing tells.
    int writingError(const QString &folder) const;

    void sync(const QString &folder = {}) const; // puts a folder's new and removed names on the disk
    void syncAll() const;                        // waits for all that any program wrote to this disk

    // Removes the unfinished files that a killed process left in a folder. Other processes must not be writing there.
    void removeLeftovers(const QString &folder) const;

private:
    QString firstPath() const;

    struct State;
    std::shared_ptr<const State> m_state;
};

// A relative path without empty and "." parts; none if it is absolute or holds "..".
std::optional<QString> normalizedPath(const QString &relative);

// Whether a location is the folder or lies in it, links resolved, compared by whole parts.
bool liesIn(const QString &location, const QString &folder);

// The path of a file in a folder whose canonical path is given, whatever links lead there; empty for a file elsewhere.
QString placeIn(const QString &folder, const QString &file);

// SHA-256 of a regular file from anywhere, as 64 lower-case hexadecimal digits.
QString sha256(const QString &path, std::stop_token stop = {});
