#pragma once

#include <QString>

#include <functional>

// What goes wrong on people's computers, made to happen in tests.

// Runs a function in a process of its own. The checks of GoogleTest work there.
class ChildProcess {
public:
    explicit ChildProcess(const std::function<void()> &work);
    ~ChildProcess() { kill(); }

    void kill();      // at once, as in a crash
    bool succeeded(); // waits for its end: no check has failed

private:
    int m_process;
};

// Mounts a small disk on a folder, for the calling child process only. Where that isn't allowed, no file may grow over the size.
void limitDisk(const QString &folder, qint64 size);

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
