#include "media/media_process.h"

#include <QFile>
#include <QImageReader>

#include <malloc.h>
#include <poll.h>
#include <sys/resource.h>
#include <unistd.h>

#include <cstdlib>

// pelora-media: carries out the operations that the application asks for. Its standard input is a socket that leads there.

namespace {

template<class Result, class... Arguments>
void carryOut(Result (*operation)(Arguments...), QDataStream &request, QDataStream &answer)
{
    std::tuple<std::remove_cvref_t<Arguments>...> arguments;
    std::apply([&](auto &...each) { (request >> ... >> each); }, arguments);
    const Result result = std::apply(operation, arguments);
    answer << QString() << result;
}

QByteArray answerTo(const QByteArray &request)
{
    QByteArray bytes;
    QDataStream answer(&bytes, QIODevice::WriteOnly);
    try {
        QDataStream in(request);
        int wanted = 0;
        in >> wanted;
        int number = 0;
        std::apply([&](auto... each) { ((number++ == wanted ? carryOut(each, in, answer) : void()), ...); }, Operations::all);
    } catch (const PeloraError &error) {
        answer << error.message();
    } catch (const std::exception &) { // of memory, as a rule
        answer << MediaProcess::unreadable();
    }
    return bytes;
}

void limit(decltype(RLIMIT_DATA) resource, rlim_t most)
{
    const rlimit limit{most, most};
    setrlimit(resource, &limit);
}

} // namespace

int main()
{
    constexpr int idleTime = 30'000;      // milliseconds
    constexpr unsigned longestWork = 300; // seconds

    limit(RLIMIT_CORE, 0);
#ifndef __SANITIZE_ADDRESS__ // which reserves far more
    limit(RLIMIT_DATA, rlim_t(4) << 30);
#endif
    // Where memory runs out all the same, the system ends this process and not the application.
    if (QFile score(QStringLiteral("/proc/self/oom_score_adj")); score.open(QIODevice::WriteOnly))
        score.write("1000");
    QImageReader::setAllocationLimit(1024); // MB

    // The next picture takes the memory of the last one, instead of asking the system again.
    mallopt(M_MMAP_THRESHOLD, 64 << 20);
    mallopt(M_TRIM_THRESHOLD, 64 << 20);

    pollfd requests{STDIN_FILENO, POLLIN, 0};
    while (poll(&requests, 1, idleTime) > 0) {
        const auto request = MediaProcess::receive(STDIN_FILENO);
        if (!request)
            break;
        alarm(longestWork); // ends the process
        if (!MediaProcess::send(STDIN_FILENO, answerTo(*request)))
            break;
        alarm(0);
    }
    std::_Exit(0);
}
