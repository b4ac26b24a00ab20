#pragma once

#include <QString>

#include <filesystem>
#include <functional>

// What goes wrong on people's computers, made to happen in tests.

// Until all other threads of this process wait for something: then nothing is going on in the background.
void waitUntilQuiet();

// Runs a function in a process of its own. The checks of GoogleTest work there.
class ChildProcess {
public:
    explicit ChildProcess(const std::function<void()> &work);
    ~ChildProcess() { kill(); }

    void kill();      // ends the process at once, as a crash would
    bool succeeded(); // waits for the process to end, and returns whether all its checks passed

private:
    int m_process;
};

// Mounts a small disk on a folder, for the calling child process only. Where that isn't allowed, no file may grow over the size.
void limitDisk(const QString &folder, qint64 size);

// A disk that can be unplugged, on a folder, for the calling process only; best made before other threads. Its contents are in a
// file, so another process can plug it in as well. What hadn't reached the disk is lost with the plug.
class UnpluggableDisk {
public:
    static bool isAllowed();
    UnpluggableDisk(const QString &file, const QString &folder);

    void unplug(bool noticed = true); // the system notices it, and takes the disk's folder away
    void plugIn();

private:
    const QString m_file;
    const QString m_folder;
    std::filesystem::path m_device;
};

// Files can't have two names, as on many memory sticks. For the calling child process only.
void refuseHardLinks();

// Files of other people are out of reach while this lives, for this thread, also if root runs the test.
class NoPrivileges {
public:
    NoPrivileges();
    ~NoPrivileges();

private:
    unsigned m_user;
};
