#include "media/media_process.h"

#include "base/task.h"

#include <QCoreApplication>
#include <QFile>
#include <QStandardPaths>

#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>

#include <mutex>
#include <thread>

namespace MediaProcess {

namespace {

// Starts pelora-media, and returns the socket that leads to its standard input.
Descriptor spawn(pid_t &id)
{
    const QString own = QCoreApplication::applicationDirPath();
    const QString program = QStandardPaths::findExecutable(u"pelora-media"_s, {own, own + u"/../libexec"_s});
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        throw PeloraError(qt_error_string(errno));
    Descriptor socket(ends[0]);
    const Descriptor other(ends[1]);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, other, STDIN_FILENO);
    QByteArray name = QFile::encodeName(program);
    char *const arguments[] = {name.data(), nullptr};
    const int error = posix_spawn(&id, name.constData(), &actions, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&actions);
    if (error)
        throw PeloraError(u"The program that reads media files doesn’t start: %1"_s.arg(qt_error_string(error)));
    return socket;
}

// The helpers that have no work.
class Waiting {
public:
    // Never destroyed: workers may ask until the last moment, and the helpers end with the application anyway.
    static Waiting &shared()
    {
        static auto *waiting = new Waiting;
        return *waiting;
    }

    void keepSpare()
    {
        const std::scoped_lock lock(m_mutex);
        if (!m_spare)
            m_spare = std::make_unique<Helper>();
    }

    std::unique_ptr<Helper> takeUnused()
    {
        auto helper = std::make_unique<Helper>();
        const std::scoped_lock lock(m_mutex);
        if (m_spare) {
            const bool hasEnded = m_spare->channel().isReady();
            std::swap(m_spare, helper);
            if (hasEnded)
                helper = std::make_unique<Helper>();
        }
        return helper;
    }

    // Null when there is none. The helper may have ended meanwhile, as it does after a while without work.
    std::unique_ptr<Helper> takeUsed()
    {
        const std::scoped_lock lock(m_mutex);
        if (m_used.empty())
            return nullptr;
        auto helper = std::move(m_used.back());
        m_used.pop_back();
        return helper;
    }

    void putBack(std::unique_ptr<Helper> helper)
    {
        const std::scoped_lock lock(m_mutex);
        std::erase_if(m_used, [](const auto &used) { return used->channel().isReady(); });
        m_used.push_back(std::move(helper));
    }

private:
    std::mutex m_mutex;
    std::unique_ptr<Helper> m_spare;
    std::vector<std::unique_ptr<Helper>> m_used;
};

} // namespace

Helper::Helper()
    : m_channel(spawn(m_id))
{
}

Helper::~Helper()
{
    end();
    // The system takes its time to clear away a large process, or one that waits for a disk.
    std::thread([id = m_id] { waitpid(id, nullptr, 0); }).detach();
}

void Helper::end() const
{
    kill(m_id, SIGKILL);
}

int Helper::waitForEnd() const
{
    siginfo_t ending{};
    while (waitid(P_PID, id_t(m_id), &ending, WEXITED | WNOWAIT) != 0 && errno == EINTR) { }
    return ending.si_code == CLD_EXITED ? 0 : ending.si_status;
}

void keepSpare()
{
    try {
        Waiting::shared().keepSpare();
    } catch (const PeloraError &) {
        // The operation that needs a helper will say why none starts.
    }
}

QString unreadable()
{
    return Channel::Gone().message();
}

void ask(const QByteArray &request, const std::function<void(const QByteArray &)> &read, const std::stop_token &stop)
{
    // A helper that waited may have ended, and so may the spare one. A new one that fails as well won't do better next time.
    for (int unusedLeft = 2;;) {
        throwIfStopped(stop);
        std::unique_ptr<Helper> helper = Waiting::shared().takeUsed();
        bool mayRepeat = helper || --unusedLeft > 0;
        if (!helper)
            helper = Waiting::shared().takeUnused();
        std::exception_ptr refusal;
        try {
            const std::stop_callback ending(stop, [&] { helper->end(); });
            helper->channel().send(request);
            helper->channel().receive(); // the helper's word that it begins
            mayRepeat = false;
            read(helper->channel().receive());
        } catch (const Channel::Gone &) {
            throwIfStopped(stop);
            if (mayRepeat)
                continue;
            helper->end(); // one that answers nonsense goes on
            if (helper->waitForEnd() == SIGXCPU)
                throw TookTooLong();
            throw;
        } catch (const PeloraError &) {
            refusal = std::current_exception();
        }
        throwIfStopped(stop);
        Waiting::shared().putBack(std::move(helper));
        if (refusal)
            std::rethrow_exception(refusal);
        return;
    }
}

std::unique_ptr<Helper> begin(const QByteArray &request)
{
    std::unique_ptr<Helper> helper = Waiting::shared().takeUnused();
    helper->channel().send(request);
    return helper;
}

} // namespace MediaProcess
