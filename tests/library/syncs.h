#pragma once

#include "base/files.h"

#include <QDir>
#include <QFile>
#include <QMutex>
#include <QSet>
#include <QWaitCondition>

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <filesystem>
#include <functional>

// Lists the files and folders that this program puts on the disk while it lives, and makes that fail. One at a time.
class Syncs {
public:
    explicit Syncs(const Folder &workspace)
    {
        const QMutexLocker lock(&mutex);
        root = workspace.path();
        names.clear();
        listening = true;
    }
    ~Syncs()
    {
        listening = false;
        refuse({});
        atRead({}, {});
        hold(false);
    }

    QSet<QString> take() const
    {
        const QMutexLocker lock(&mutex);
        return std::exchange(names, {});
    }

    // Syncing these fails from now on.
    static void refuse(const QSet<QString> &paths)
    {
        const QMutexLocker lock(&mutex);
        refused = paths;
    }
    // The next sync of this file fails with an errno. As on a real disk, what it was to save is lost, and later syncs succeed all
    // the same: only who opens the file anew saves something.
    static void lose(const QString &path, int error)
    {
        const QMutexLocker lock(&mutex);
        losing = path;
        losingBy = error;
    }
    // The next write to this file fails, and so does the next sync after that, whatever it is of.
    static void interrupt(const QString &path)
    {
        const QMutexLocker lock(&mutex);
        interrupted = path;
    }
    // Calls this before anything of the second half of a file is read, once.
    static void atRead(const QString &path, const std::function<void()> &call)
    {
        const QMutexLocker lock(&mutex);
        awaited = path;
        whenRead = call;
    }
    // Whoever syncs waits, until this is called with false.
    static void hold(bool hold)
    {
        const QMutexLocker lock(&mutex);
        held = hold;
        released.wakeAll();
    }

    static int sync(long call, int file)
    {
        if (!listening)
            return int(syscall(call, file));
        {
            const QMutexLocker lock(&mutex);
            const QString name = nameOf(file);
            while (held)
                released.wait(&mutex);
            if (refused.contains(name) || std::exchange(isInterrupted, false))
                return failure(EIO);
            if (losingBy != 0 && name == losing) {
                for (const QString &open : QDir(u"/proc/self/fd"_s).entryList(QDir::Files | QDir::System)) {
                    if (nameOf(open.toInt()) == name)
                        fcntl(open.toInt(), F_SETOWN, getpid()); // a mark that lasts as long as it is open
                }
                return failure(std::exchange(losingBy, 0));
            }
            names.insert(name);
            if (fcntl(file, F_GETOWN) == getpid())
                return 0;
        }
        return int(syscall(call, file));
    }
    static ssize_t write(int file, const void *bytes, std::size_t size, off64_t at)
    {
        if (listening) {
            const QMutexLocker lock(&mutex);
            if (!interrupted.isEmpty() && nameOf(file) == interrupted) {
                interrupted.clear();
                isInterrupted = true;
                return failure(EIO);
            }
        }
        return syscall(SYS_pwrite64, file, bytes, size, at);
    }

    static ssize_t read(int file, void *bytes, std::size_t size, off64_t at)
    {
        std::function<void()> call;
        if (listening) {
            const QMutexLocker lock(&mutex);
            struct stat status;
            if (whenRead && nameOf(file) == awaited && fstat(file, &status) == 0 && at + off64_t(size) > status.st_size / 2)
                call = std::exchange(whenRead, {});
        }
        if (call)
            call();
        return syscall(SYS_pread64, file, bytes, size, at);
    }

private:
    static QString nameOf(int file)
    {
        std::error_code error;
        const auto path = std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file), error);
        return QFile::decodeName(path.c_str()).mid(root.size() + 1);
    }
    static int failure(int error)
    {
        errno = error;
        return -1;
    }

    static inline std::atomic<bool> listening = false;
    static inline QMutex mutex;
    static inline QWaitCondition released;
    static inline QString root;
    static inline QSet<QString> names;
    static inline QSet<QString> refused;
    static inline QString losing;
    static inline int losingBy = 0;
    static inline QString interrupted;
    static inline bool isInterrupted = false;
    static inline QString awaited;
    static inline std::function<void()> whenRead;
    static inline bool held = false;
};
