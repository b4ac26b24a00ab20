#pragma once

#include "base/files.h"

#include <QSet>

// The files that watched folders have brought into a workspace, or found to bring nothing. They are remembered there for good, so
// that none comes back after its item was deleted. Used by one thread at a time.
class SeenFiles {
public:
    explicit SeenFiles(const Folder &workspace);

    // A file as it was at one moment. When it changes it gets another stamp.
    struct Stamp {
        qint64 size = 0;
        qint64 modified = 0; // nanoseconds since 1970
        QString path;
        bool operator==(const Stamp &) const = default;
    };
    static std::optional<Stamp> stamp(const QString &path); // none when there is no such file
    bool contains(const Stamp &stamp) const { return m_stamps.contains(lineOf(stamp)); }
    // Whether some file had these contents. The size alone may tell that none had.
    bool containsSize(qint64 size) const { return m_sizes.contains(size); }
    bool containsContents(const QString &checksum) const { return m_checksums.contains(checksum.toLatin1()); }

    struct File {
        Stamp stamp;
        QString checksum; // as sha256() gives it; empty when the file couldn't be read
    };
    // Stands for the checksum of a file that mustn't be tried again, after a new start either, before it changes.
    static const QString never;
    // Puts them on the disk, too, but for those that couldn't be read: they get another chance after a new start. When that
    // fails, their contents are known all the same, and the files should be added again.
    void add(const QList<File> &files);

private:
    static QByteArray lineOf(const Stamp &stamp);
    void takeContents(const QByteArray &checksum, const QByteArray &stamp);

    Folder m_workspace;
    QSet<QByteArray> m_stamps;
    QSet<qint64> m_sizes;
    QSet<QByteArray> m_checksums;
};
