#pragma once

#include "base/descriptor.h"
#include "media/crash_marks.h"

#include <QString>

#include <optional>

// A file of unknown origin, opened for a decoder. Decoders read through it instead of by name: so they can open nothing else,
// and a failing disk is an error and no crash.
class ForeignFile {
public:
    // Throws PeloraError for anything but a regular file, FileError, or the refusal of a file that crashed the application.
    explicit ForeignFile(const QString &path);

    int descriptor() const { return m_file; }
    qint64 size() const { return m_size; }

    // Reading and seeking work like read(2) and lseek(2).
    qint64 read(void *to, qint64 count) const;
    qint64 seek(qint64 offset, int whence) const;

private:
    Descriptor m_file;
    qint64 m_size = 0;
    std::optional<CrashMark> m_mark;
};
