#pragma once

#include "base/error.h"

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <functional>
#include <memory>
#include <optional>

// A system failure with files, in the system's own words. `code` is its errno.
class FileError : public PeloraError {
public:
    FileError(const QString &what, int code);
    const int code;
};

struct FileInfo {
    enum class Kind { File, Folder, Other };
    Kind kind = Kind::Other;
    qint64 size = 0;
    quint64 device = 0;
    quint64 inode = 0;
    double modified = 0; // seconds since 2001, like Date
};

// A file that is still being written, in the folder where it will stand. It vanishes with this object unless it is placed.
class NewFile {
public:
    NewFile(NewFile &&other) noexcept;
    NewFile &operator=(NewFile &&other) noexcept;
    ~NewFile();

    // Absolute, for libraries that write by name; they must keep the file, not replace it.
    QString path() const;
    // Syncs the disk every 16 MiB, so that a large file never piles up in memory.
    void write(QByteArrayView bytes);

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

    const QString &path() const; // canonical
    // For libraries that open files by name. Resolved now, so use it at once.
    QString absolute(const QString &relative) const;

    std::optional<FileInfo> info(const QString &relative) const; // nothing there: none
    bool exists(const QString &relative) const { return info(relative).has_value(); }
    QStringList names(const QString &relative) const; // of a folder, unsorted, without "." and ".."
    // A regular file, whole; a larger one than `limit` is refused.
    QByteArray read(const QString &relative, qint64 limit = 256 << 20) const;

    void makeFolder(const QString &relative) const; // with the missing ones above it
    // Replaces the file or leaves the old one, also when the power fails. A link at this place is replaced, not followed.
    void write(const QString &relative, const QByteArray &bytes) const;

    // Writing aside and placing: a finished file never replaces another one.
    NewFile newFile(const QString &folder) const;
    bool place(NewFile &file, const QString &relative) const; // false: the name is taken
    // Asks name(1), name(2), … until one is free, and returns it.
    QString placeNumbered(NewFile &file, const std::function<QString(int)> &name) const;
    bool move(const QString &from, const QString &to) const; // false: the name is taken

    void remove(const QString &relative) const;  // a file or link; nothing there is no failure
    void sync(const QString &folder = {}) const; // makes names placed, moved or removed in it durable

private:
    struct State;
    std::shared_ptr<const State> m_state;
};

// Whether a location is the folder or lies in it, links resolved, compared by whole parts.
bool liesIn(const QString &location, const QString &folder);
