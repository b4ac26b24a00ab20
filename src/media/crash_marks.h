#pragma once

#include <QString>

#include <atomic>

// Decoders of foreign files can crash the application. The mark of a file that was being decoded then is kept, so that it
// costs one crash and no more. Marks tell contents apart, not places: a copy of the file is known too.

// Keeps marks in this file, and refuses what earlier runs left there. Call it once, before anything is decoded.
void keepCrashMarks(const QString &file);

// Notes a file for as long as it is being decoded.
class CrashMark {
public:
    // Throws PeloraError if the file crashed the application before.
    CrashMark(int descriptor, qint64 size);
    CrashMark(const CrashMark &) = delete;
    ~CrashMark();

private:
    std::atomic<int> *m_thread = nullptr;
};
