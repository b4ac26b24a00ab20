#include "base/core_dumps.h"
#include "media/decoder/confinement.h"
#include "media/decoder/limits.h"
#include "media/media_process.h"

#include <QFile>
#include <QImageReader>

#include <malloc.h>
#include <poll.h>
#include <unistd.h>

#include <cstdlib>
#include <thread>

// pelora-media: carries out the operations that the application asks for. Its standard input is a socket that leads there.

namespace {

template<class... Arguments>
auto argumentsIn(QDataStream &request)
{
    std::tuple<std::remove_cvref_t<Arguments>...> arguments;
    std::apply([&](auto &...each) { ((request >> each), ...); }, arguments);
    return arguments;
}

// An operation with a result. The application first hears that it begins, and from then on won't ask for it again.
template<class Result, class... Arguments>
void carryOut(Result (*operation)(Arguments...), QDataStream &request, const Channel &channel, bool &)
{
    channel.send({});
    stillWorking();
    channel.send(packed(std::apply(operation, argumentsIn<Arguments...>(request))));
}

// An operation that lasts. It may change the process as it likes, so no other follows it.
template<class... Arguments>
void carryOut(void (*operation)(const Channel &, Arguments...), QDataStream &request, const Channel &channel, bool &isLast)
{
    isLast = true;
    std::apply([&](const auto &...each) { operation(channel, each...); }, argumentsIn<Arguments...>(request));
}

template<auto... each>
void carryOut(Operations::List<each...>, QDataStream &request, const Channel &channel, bool &isLast)
{
    int wanted = 0;
    request >> wanted;
    int number = 0;
    ((number++ == wanted ? carryOut(each, request, channel, isLast) : void()), ...);
}

// Waits for a request and carries it out. Returns whether another may follow.
bool serve(const Channel &channel)
{
    QDataStream request(channel.receive());
    bool isLast = false;
    try {
        carryOut(Operations::all, request, channel, isLast);
    } catch (const PeloraError &error) {
        channel.sendFailure(error.message());
    } catch (const std::exception &) { // of memory, as a rule
        channel.sendFailure(MediaProcess::unreadable());
    }
    liftLimits();
    return !isLast;
}

// Work that nobody waits for any more must not go on, however the application ended.
void endWithTheApplication()
{
    std::thread([] {
        pollfd application{STDIN_FILENO, POLLRDHUP, 0};
        while (poll(&application, 1, -1) <= 0) { }
        std::_Exit(0);
    }).detach();
}

void limit(decltype(RLIMIT_DATA) resource, rlim_t most)
{
    const rlimit limit{most, most};
    setrlimit(resource, &limit);
}

} // namespace

int main()
{
    constexpr std::chrono::seconds idleTime(30);

    preventCoreDumps();
#ifndef __SANITIZE_ADDRESS__ // which reserves far more
    limit(RLIMIT_DATA, rlim_t(4) << 30);
#endif
    // Where memory runs out all the same, the system ends this process and not the application.
    if (QFile score(u"/proc/self/oom_score_adj"_s); score.open(QIODevice::WriteOnly))
        score.write("1000");
    QImageReader::setAllocationLimit(1024); // MB

    // The next picture takes the memory of the last one, instead of asking the system again.
    mallopt(M_MMAP_THRESHOLD, 64 << 20);
    mallopt(M_TRIM_THRESHOLD, 64 << 20);

    confine();
    endWithTheApplication();
    const Channel channel{Descriptor(STDIN_FILENO)};
    try {
        // A spare helper waits for its first request without a limit.
        while (serve(channel) && channel.isReady(idleTime)) { }
    } catch (const Channel::Gone &) {
        // Nobody is left to tell.
    }
    std::_Exit(0);
}
