#pragma once

#include "base/descriptor.h"

#include <QImage>
#include <QProcess>
#include <QSet>
#include <QTemporaryDir>

// Files whose every frame and sample tells where it is, and ways to watch who reads and plays them.

// A clip of 50 frames in two seconds, each a little brighter than the one before. Its header lies at the start of the file.
QString makeCountingClip(const QString &path, bool sound = true);
int frameNumber(const QImage &picture); // which frame of that clip this is; -1 for no picture

// A mono WAV file at 48 kHz whose samples count from 1 upwards, to at most half a second.
QString makeCountingSound(const QString &path, int samples);
QList<int> sampleNumbers(const QByteArray &stereoFloats); // which samples of that sound these are; 0 for silence

// Counts how often any process opens the files of a folder.
class OpenWatch {
public:
    explicit OpenWatch(const QString &folder);
    int opens(const QString &name); // how often this file has been opened so far

private:
    Descriptor m_events;
    QHash<QString, int> m_opens;
};

// A sound server of this process's own, without hardware, and a recording of what it plays. Qt looks for a server only once, so
// it must be there before the process plays anything.
class SoundServer {
public:
    SoundServer();
    ~SoundServer();

    const QByteArray &recorded(); // stereo floats at 48 kHz
    void signal(int number) const;

private:
    QTemporaryDir m_folder;
    QProcess m_server;
    QProcess m_recorder;
    QByteArray m_recorded;
};
