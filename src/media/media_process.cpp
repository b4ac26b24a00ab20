#include "media/media_process.h"

#include "base/descriptor.h"
#include "base/task.h"

#include <QCoreApplication>
#include <QFile>
#include <QStandardPaths>

#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>

#include <mutex>

namespace {

class Process {
public:
    Process()
    {
        const QString own = QCoreApplication::applicationDirPath();
        const QString program =
            QStandardPaths::findExecutable(QStringLiteral("pelora-media"), {own, own + QStringLiteral("/../libexec")});
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
            throw PeloraError(qt_error_string(errno));
        m_socket = Descriptor(ends[0]);
        const Descriptor other(ends[1]);
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, other, STDIN_FILENO);
        QByteArray name = QFile::encodeName(program);
        char *const arguments[] = {name.data(), nullptr};
        const int error = posix_spawn(&m_id, name.constData(), &actions, nullptr, arguments, environ);
        posix_spawn_file_actions_destroy(&actions);
        if (error)
            throw PeloraError(QStringLiteral("The program that reads media files doesn’t start: %1").arg(qt_error_string(error)));
    }
    Process(const Process &) = delete;
    ~Process()
    {
        end();
        waitpid(m_id, nullptr, 0);
    }

    void end() const { kill(m_id, SIGKILL); }

    std::optional<QByteArray> ask(const QByteArray &request) const
    {
        return MediaProcess::send(m_socket, request) ? MediaProcess::receive(m_socket) : std::nullopt;
    }

private:
    Descriptor m_socket;
    pid_t m_id = 0;
};

std::mutex idleMutex;
std::vector<std::unique_ptr<Process>> idle;

} // namespace

namespace MediaProcess {

QString unreadable()
{
    return QStringLiteral("This file could not be read.");
}

bool send(int socket, const QByteArray &message)
{
    const qint64 size = message.size();
    for (QByteArrayView rest : {QByteArrayView(reinterpret_cast<const char *>(&size), sizeof size), QByteArrayView(message)}) {
        while (!rest.isEmpty()) {
            const ssize_t count = ::send(socket, rest.data(), std::size_t(rest.size()), MSG_NOSIGNAL);
            if (count < 0 && errno != EINTR)
                return false;
            rest = rest.sliced(std::max<ssize_t>(0, count));
        }
    }
    return true;
}

static bool fill(int socket, char *to, qint64 size)
{
    while (size > 0) {
        const ssize_t count = recv(socket, to, std::size_t(size), 0);
        if (count == 0 || (count < 0 && errno != EINTR))
            return false;
        to += std::max<ssize_t>(0, count);
        size -= std::max<ssize_t>(0, count);
    }
    return true;
}

std::optional<QByteArray> receive(int socket)
{
    qint64 size = 0;
    if (!fill(socket, reinterpret_cast<char *>(&size), sizeof size))
        return std::nullopt;
    QByteArray message(size, Qt::Uninitialized);
    if (!fill(socket, message.data(), size))
        return std::nullopt;
    return message;
}

QByteArray ask(const QByteArray &request, const std::stop_token &stop)
{
    std::unique_ptr<Process> process;
    {
        const std::scoped_lock lock(idleMutex);
        if (!idle.empty()) {
            process = std::move(idle.back());
            idle.pop_back();
        }
    }
    std::optional<QByteArray> reply;
    const auto tryWith = [&] {
        throwIfStopped(stop);
        const std::stop_callback ending(stop, [&] { process->end(); });
        reply = process->ask(request);
    };
    if (process)
        tryWith();
    // One that waited may have ended by itself.
    if (!reply) {
        process = std::make_unique<Process>();
        tryWith();
    }
    throwIfStopped(stop);
    if (!reply)
        throw PeloraError(unreadable());
    const std::scoped_lock lock(idleMutex);
    idle.push_back(std::move(process));
    return *reply;
}

} // namespace MediaProcess
